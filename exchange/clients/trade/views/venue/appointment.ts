/*
 * Opens the sheet on which a member confirms a visit to one session of the loaded hall, and books
 * it on confirmation.
 */
import { html } from '#runtime/markup.ts';
import { post } from '../../api.ts';
import { loadVenueData } from '../../data/services.ts';
import { runMutation } from '../../frame/mutation.ts';
import { openSheet } from '../../frame/sheet.ts';
import { refuse, toast } from '../../frame/toast.ts';
import { rows, warning } from '../../kit/blocks.ts';
import { openingHours } from '../../kit/dates.ts';
import { state } from '../../state.ts';

export function openVenueAppointment(sessionId: string) {
  // A hall without a session list ends in the same refusal as an unknown id.
  const session = state.hallDetail.session_list?.find(({ id }) => id === sessionId);
  if (!session) return refuse('未找到开放场次');
  // Tested before the capacity, so that a member who holds a place in a full session hears of the
  // booking and not that it is full.
  if (session.reserved) return toast('当前账户已经预约该场次');
  if (session.remaining_capacity < 1) return refuse('当前场次名额已满');

  const book = () => post('/314023.htm', { id: sessionId, fund_account: state.account }, { idempotent: true });
  openSheet({
    kicker: '线下展厅预约',
    title: `预约 ${session.name}`,
    body: html`
      ${rows([
        ['展厅', state.venueDetail.name],
        ['展览', state.hallDetail.name],
        ['开放时段', openingHours(session)],
        ['剩余容量', `${session.remaining_capacity} / ${session.capacity} 人`],
        ['预约账户', state.account],
      ])}
      ${warning('提交后将占用 1 个到场名额。到场预约不锁定拍品，也不代表竞拍资格或成交承诺。')}`,
    confirm: '确认到场预约',
    tone: 'green',
    // After booking, loadVenueData is the reload to use, as the remaining places have changed.
    onConfirm: () => runMutation(book, '展厅到场预约已提交', { reloadOwn: loadVenueData }),
  });
}
