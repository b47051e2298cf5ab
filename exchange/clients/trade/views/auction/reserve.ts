/*
 * Lets the member reserve shares of the activity on the auction page. openPreAuctionReservation
 * either refuses or opens a sheet, and confirming it runs reserve, which checks the quantity,
 * posts the order and has the auction data reloaded. The terms are read once at opening and handed
 * to reserve, so the check uses the same limit the sheet showed.
 */
import { html } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { post } from '../../api.ts';
import { loadAuctionData } from '../../data/services.ts';
import { runMutation } from '../../frame/mutation.ts';
import { openSheet } from '../../frame/sheet.ts';
import { refuse } from '../../frame/toast.ts';
import { rows, warning } from '../../kit/blocks.ts';
import { field, quantityInput, wholeFieldValue } from '../../kit/fields.ts';
import { units } from '../../kit/format.ts';
import { state } from '../../state.ts';
import { reservationTerms, type Terms } from './terms.ts';

function reserve({ activity, limit }: Terms): Promise<unknown> {
  const quantity = wholeFieldValue('pre-auction-quantity');
  // Checked again at confirmation because min and max on an input don't stop other values being
  // typed. The throw comes before runMutation, so nothing is posted.
  if (quantity < 1 || quantity > limit) throw new Error(`预约数量应为 1-${limit} 份`);
  const order = {
    activity_id: activity.activity_id,
    trade_account: state.account,
    trade_num: quantity,
    paid_account: state.account,
  };
  return runMutation(() => post('/319223.htm', order, { idempotent: true }), `已预约 ${quantity} 份活动份额`, {
    reloadOwn: () => loadAuctionData(activity.activity_id),
  });
}

export function openPreAuctionReservation() {
  const terms = reservationTerms();
  const { activity, limit } = terms;
  if (!terms.running) return refuse('当前专场暂不可预约');
  if (!terms.eligible) return refuse('当前账户未通过参与资格校验');
  // reservationTerms floors the limit and never lets it go negative, so zero is the one value left
  // to refuse.
  if (limit === 0) return refuse('当前账户已无可预约额度');

  openSheet({
    kicker: '专场预拍',
    title: `预约 ${activity.activity_name}`,
    body: html`
      ${rows([
        ['关联拍品', terms.instrument],
        ['预约单价', `${yuan(activity.share_price)} / 份`],
        ['账户可预约', units(limit)],
        ['参与方式', terms.admission],
      ])}
      ${field({
        label: '预约数量',
        hint: `1-${limit} 份`,
        control: quantityInput({ id: 'pre-auction-quantity', min: 1, max: limit, value: 1 }, '份额'),
      })}
      ${warning('本次预拍只登记活动份额，不扣款、不冻结资金，也不会立即形成持仓或正式委托。')}`,
    confirm: '确认预约份额',
    onConfirm: () => reserve(terms),
  });
}
