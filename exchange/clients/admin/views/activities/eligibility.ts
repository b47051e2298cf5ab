/*
 * Lists which accounts may take part in which auction activity, and lets an administrator edit or
 * remove an entry. An entry has no number of its own here: activity and account together identify
 * it, so both travel with the buttons and into the lookups and the request. Editing opens the
 * shared record form, while removal goes through a confirmation before the server is called.
 * Rendering draws on two lists of the state, the activities for the filter and the entries for the
 * table.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { longText, pill, rowButton, twoLines } from '../../../shared/pieces.ts';
import { type Choice, refillSelect } from '../../../shared/select.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { openRecordForm } from '../../forms/form-dialog.ts';
import { api } from '../../frame/api.ts';
import { confirmedCommand } from '../../frame/commands.ts';
import type { ConfirmationRequest } from '../../frame/confirmation.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { accountCell } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { StateRow } from '../../frame/store.ts';

type Entry = StateRow<'auctionEligibility'>;

/**
 * The mode is tested first, because the whitelist switch has no bearing on the pill of an open
 * activity. Even a disabled entry reads as open mode there.
 */
function listingPill({ participation_mode, whitelist_enabled }: Entry): Markup {
  if (participation_mode !== 'DIRECTIONAL') return pill('开放模式', 'pending');
  return whitelist_enabled ? pill('资格有效', 'success') : pill('资格停用', 'denied');
}

const COLUMNS: Columns<Entry> = {
  活动: (entry) => twoLines(entry.activity_name, entry.activity_id),
  账户: accountCell,
  // The two parts answer different questions. An entry can be enabled on the list and still have
  // `can_buy` false, in which case the valid pill stands above the reason.
  名单状态: (entry) => html`${listingPill(entry)}<small>${entry.can_buy ? '当前可参与' : entry.reason}</small>`,
  // The number shown is `account_limit` in both cases, and `configured_max_quantity` only decides
  // the suffix. With a limit of 10 and a configured quantity of 0, the cell says 10 and names the
  // activity's default as its source.
  账户上限: (entry) =>
    `${number(entry.account_limit)} 份${entry.configured_max_quantity > 0 ? '（独立）' : '（活动默认）'}`,
  '已预约 / 可预约': (entry) => `${number(entry.reserved_num)} / ${number(entry.trade_num)} 份`,
  备注: (entry) => longText(entry.note),
  // A click handler receives the value of one attribute, the activity. The account is therefore
  // put in a second attribute and read from the button itself.
  操作: ({ activity_id, fund_account }) => [
    rowButton('编辑', { 'data-edit-eligibility': activity_id, 'data-eligibility-account': fund_account }),
    rowButton('移除', { 'data-delete-eligibility': activity_id, 'data-eligibility-account': fund_account }, 'danger'),
  ],
};

function renderEligibility({ store: { state } }: AdminContext): void {
  // Built from the activities and not from the entries, so an activity without any entry can be
  // chosen too and then shows an empty table.
  const activities = state.auctionActivities.map((activity): Choice => [activity.activity_id, activity.activity_name]);
  refillSelect('eligibility-activity', [['', '全部活动'], ...activities]);
  const rows = filterRows(state.auctionEligibility, {
    search: ['eligibility-search', (row) => [row.activity_id, row.activity_name, row.fund_account, row.user_name]],
    selects: { 'eligibility-activity': (row) => row.activity_id },
  });
  setText('eligibility-count', `${rows.length} 个资格账户`);
  drawTable('eligibility-table', { columns: COLUMNS, rows, empty: '尚未配置活动资格账户' });
}

function openAuctionEligibility(admin: AdminContext, activityId: string, fundAccount: string): void {
  // Both parts must match: by activity alone, the first account on its list would be opened in
  // place of the one clicked.
  const entry = admin.store.state.auctionEligibility.find(
    (row) => row.activity_id === activityId && row.fund_account === fundAccount,
  );
  openRecordForm(admin, 'eligibility', 'selectedEligibility', entry, '活动资格记录已变化，请刷新后重试');
}

function deleteAuctionEligibility(admin: AdminContext, activityId: string, fundAccount: string): void {
  // Needed only for the name in the dialog. If the activity is no longer loaded, its id takes that
  // place and the removal can still go ahead.
  const activity = admin.store.state.auctionActivities.find(({ activity_id }) => activity_id === activityId);
  const confirmation: ConfirmationRequest = {
    kicker: 'ELIGIBILITY REMOVAL',
    title: '移除活动参与资格',
    summary: '该账户将不再满足此拍卖活动的定向参与条件。',
    objects: [
      ['拍卖活动', activity?.activity_name ?? activityId],
      ['活动编号', activityId],
      ['资金账户', fundAccount],
    ],
    impact: '仅移除资格配置，不会撤销已经提交的委托或预约。',
    tone: 'danger',
    confirmLabel: '确认移除',
  };
  confirmedCommand(admin, confirmation, async () => {
    // The order follows the placeholders of the route. Both are strings, so the compiler would not
    // notice a swap.
    const params = [activityId, fundAccount];
    await api(admin, 'DELETE /api/admin/auction-eligibility/:activityId/:fundAccount', { params });
    return '活动资格账户已移除';
  });
}

export const eligibilityView: AdminView = {
  id: 'activities',
  render: renderEligibility,
  bind(admin) {
    // `dataset` turns `data-eligibility-account` into `eligibilityAccount`, so the two spellings
    // have to be changed together.
    const accountOf = (control: HTMLElement) => control.dataset.eligibilityAccount ?? '';
    bindFilters(admin, ['eligibility-search', 'eligibility-activity'], renderEligibility);
    delegateClicks('eligibility-table', {
      'data-edit-eligibility': (id, control) => openAuctionEligibility(admin, id, accountOf(control)),
      'data-delete-eligibility': (id, control) => deleteAuctionEligibility(admin, id, accountOf(control)),
    });
  },
};
