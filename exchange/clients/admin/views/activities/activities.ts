/*
 * Shows the auction activities with their stock, reservation figures and the result of the
 * inventory check, and lets an administrator edit, pause or resume one. A render reads only the
 * store, and the filters narrow the table but not the figures or the check. Clicks bring back an
 * activity id, which is looked up afresh before a form or a confirmation opens. The status change
 * is sent from the callback given to `confirmedCommand`.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { byId, draw, setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { sumOf } from '../../../shared/numbers.ts';
import { bar, drawMetrics, pill, rowButton, type Tone, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { openRecordForm } from '../../forms/form-dialog.ts';
import { api } from '../../frame/api.ts';
import { confirmedCommand } from '../../frame/commands.ts';
import type { ConfirmationRequest } from '../../frame/confirmation.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime, money } from '../../frame/format.ts';
import { instrumentNames } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { State, StateRow, Store } from '../../frame/store.ts';
import { toastError } from '../../frame/toast.ts';
import { isCancelledReservation, isValidReservation } from './reservations.ts';

type Activity = StateRow<'auctionActivities'>;

const ACTIVITY_GONE = '拍卖活动已变化，请刷新后重试';

const STATUS_TONES: Record<Activity['activity_status_name'], Tone> = {
  ACTIVE: 'success',
  SCHEDULED: 'pending',
  ENDED: 'done',
  PAUSED: 'denied',
};

/**
 * Undefined when a reload has removed the activity since its row was drawn, so both callers have
 * an answer ready for that case.
 */
const findActivity = ({ store }: AdminContext, activityId: string) =>
  store.state.auctionActivities.find(({ activity_id }) => activity_id === activityId);

function statusCell(activity: Activity): Markup {
  // Any mode other than `DIRECTIONAL` is shown as open to all.
  const mode = activity.participation_mode === 'DIRECTIONAL' ? '白名单定向' : '开放参与';
  // A limit of 5 adds ` · 每户 5`. A limit of 0 gives false in place of a text, so that no limit of
  // zero is announced.
  const limit = activity.per_account_limit > 0 && ` · 每户 ${number(activity.per_account_limit)}`;
  const status = pill(activity.activity_status_label, STATUS_TONES[activity.activity_status_name] ?? 'done');
  return html`${status}<small>${mode}${limit}</small>`;
}

function stockCell({ share_num, trade_success_num, remaining_num }: Activity): Markup {
  const figures = `${number(share_num)} / ${number(trade_success_num)} / ${number(remaining_num)}`;
  // With 200 in total and 50 reserved the bar stands at 25. The `Math.max` covers a total of 0,
  // where 0 / 0 would give NaN: it divides by 1 instead and the bar stays at 0.
  return html`<strong>${figures}</strong>${bar((trade_success_num / Math.max(1, share_num)) * 100)}`;
}

/**
 * The name lookup is passed in, so one render makes it once and uses it for both the search and
 * the cells.
 */
function columnsOf(nameOf: (stockCode: string) => string): Columns<Activity> {
  return {
    '活动 / 编号': (row) => twoLines(row.activity_name, row.activity_id),
    拍品: (row) => twoLines(nameOf(row.stock_code), `${row.stock_code} · ${row.sort_name}`),
    状态: statusCell,
    活动时间: (row) => twoLines(dateTime(row.gmt_start), `至 ${dateTime(row.gmt_end)}`),
    预拍价: (row) => money(row.share_price),
    '总量 / 已预拍 / 剩余': stockCell,
    订单: (row) => twoLines(`${number(row.active_order_count)} 笔有效`, `累计 ${number(row.order_count)} 笔`),
    // The wording of the second button follows `enabled` and not the displayed status, because
    // `enabled` is the value the button changes.
    操作: (row) => [
      rowButton('编辑', { 'data-edit-activity': row.activity_id }),
      rowButton(row.enabled ? '暂停' : '恢复', { 'data-toggle-activity': row.activity_id }),
    ],
  };
}

/**
 * Works on the whole state, so the figures stay the same while the table is being filtered.
 */
function renderMetrics({ auctionActivities, preAuctionOrders }: State): void {
  const running = auctionActivities.filter((activity) => activity.activity_status_name === 'ACTIVE');
  // Quantity and amount are summed over valid reservations only. Cancelled ones appear merely as a
  // count in the note, so a valid order of 10 and a cancelled one of 4 give a quantity of 10.
  const valid = preAuctionOrders.filter(isValidReservation);
  const cancelled = preAuctionOrders.filter(isCancelledReservation);
  const quantity = sumOf(valid, (order) => order.trade_num);
  const amount = sumOf(valid, (order) => order.trade_amount);
  drawMetrics('activity-metric-grid', [
    { label: '进行中活动', value: number(running.length), note: `共 ${auctionActivities.length} 个活动`, icon: '活' },
    { label: '有效预约', value: number(valid.length), note: `${cancelled.length} 笔已取消`, icon: '预' },
    { label: '已预约数量', value: number(quantity), note: '取消后实时恢复库存', icon: '量' },
    { label: '预约名义金额', value: money(amount), note: '不计入交易资金账本', icon: '额' },
  ]);
}

function renderInventoryAudit({ auctionAudit: audit }: Store): void {
  // The audit is an optional part of a load. Without it the box is left exactly as it is.
  if (!audit) return;
  const checked = `已核对 ${number(audit.activityCount)} 个活动、${number(audit.activeOrderCount)} 笔有效预约，共 ${number(audit.reservedQuantity)} 份库存`;
  const issues = audit.issues.map(({ message }) => html`<small>${message}</small>`);
  // The second argument sets the class or removes it, so the error look of an earlier check goes
  // away once a later one passes.
  byId('activity-audit').classList.toggle('error', !audit.ok);
  draw(
    'activity-audit',
    audit.ok
      ? html`<span>✓</span><div>${twoLines('活动库存一致性校验通过', checked)}</div>`
      : html`<div><strong>活动库存发现 ${issues.length} 项异常</strong>${issues}</div>`,
  );
}

function renderAuctionActivities({ store }: AdminContext): void {
  const nameOf = instrumentNames(store);
  const rows = filterRows(store.state.auctionActivities, {
    search: ['activity-search', (row) => [row.activity_id, row.activity_name, row.stock_code, nameOf(row.stock_code)]],
    selects: { 'activity-status': (row) => row.activity_status_name },
  });
  renderMetrics(store.state);
  renderInventoryAudit(store);
  setText('activity-count', `${rows.length} 个活动`);
  drawTable('activity-table', { columns: columnsOf(nameOf), rows, empty: '没有匹配的拍卖活动' });
}

function openAuctionActivity(admin: AdminContext, activityId: string): void {
  openRecordForm(admin, 'activity', 'selectedActivity', findActivity(admin, activityId), ACTIVITY_GONE);
}

function toggleAuctionActivity(admin: AdminContext, activityId: string): void {
  const activity = findActivity(admin, activityId);
  // The dialog below needs the name and the current switch of the activity, so a missing record
  // has to end here.
  if (!activity) {
    toastError(ACTIVITY_GONE);
    return;
  }

  // Fixed when the dialog is prepared and sent as the wanted value, not as a request to flip. If
  // someone else has paused the activity meanwhile, confirming a pause still leaves it paused.
  const enabled = !activity.enabled;
  const verb = enabled ? '恢复' : '暂停';
  const confirmation: ConfirmationRequest = {
    kicker: 'ACTIVITY CONTROL',
    title: `${verb}拍卖活动`,
    summary: enabled ? '恢复后，满足资格与时段条件的账户可继续参与。' : '暂停后，活动入口和新的参与操作将受到限制。',
    objects: [
      ['活动名称', activity.activity_name],
      ['活动编号', activityId],
      ['当前状态', enabled ? '已暂停' : '进行中'],
      ['目标状态', enabled ? '进行中' : '已暂停'],
    ],
    impact: '活动开关不会自动撤销既有委托；如需清理委托，请在委托管理中单独处理。',
    tone: enabled ? 'standard' : 'warning',
    confirmLabel: `确认${verb}`,
  };
  // The text is returned only after the request has gone through. If `api` throws, no success text
  // is produced.
  confirmedCommand(admin, confirmation, async () => {
    await api(admin, 'POST /api/admin/auction-activities/:activityId/status', {
      params: [activityId],
      body: { enabled },
    });
    return `活动已${verb}`;
  });
}

export const activitiesView: AdminView = {
  id: 'activities',
  render: renderAuctionActivities,
  bind(admin) {
    bindFilters(admin, ['activity-search', 'activity-status'], renderAuctionActivities);
    // The handlers sit on the table, so they outlive the row buttons that each render replaces.
    delegateClicks('activity-table', {
      'data-edit-activity': (id) => openAuctionActivity(admin, id),
      'data-toggle-activity': (id) => toggleAuctionActivity(admin, id),
    });
  },
};
