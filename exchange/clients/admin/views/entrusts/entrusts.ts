/*
 * Lists orders with search and filters, and lets an administrator cancel an active one. The test
 * isActive decides three things in a row: the status filter value, the pill's tone and whether a
 * cancel button appears. Cancelling asks for confirmation, then posts the request with an
 * idempotency key.
 */
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { pill, rowButton, twoLines } from '../../../shared/pieces.ts';
import { newIdempotencyKey } from '../../../shared/requests.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { api } from '../../frame/api.ts';
import { confirmedCommand } from '../../frame/commands.ts';
import type { ConfirmationRequest } from '../../frame/confirmation.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime, money } from '../../frame/format.ts';
import { isActive } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { StateRow } from '../../frame/store.ts';

/**
 * Partial on purpose: a code without a name reads as undefined, and statusName then shows the
 * number itself, so 3 becomes 状态 3.
 */
const STATUS_NAMES: Partial<Record<number, string>> = {
  2: '已报',
  5: '部成已撤',
  6: '已撤',
  7: '部分成交',
  8: '全部成交',
};

const statusName = (status: number) => STATUS_NAMES[status] ?? `状态 ${status}`;
/**
 * The filter compares against these two words, not against the numeric codes, so the options of
 * entrust-status must use active and done.
 */
const stageOf = (order: StateRow<'entrusts'>) => (isActive(order) ? 'active' : 'done');

const COLUMNS: Columns<StateRow<'entrusts'>> = {
  '委托号 / 时间': (order) => twoLines(order.entrust_no, dateTime(order.created_at)),
  账户: (order) => order.fund_account,
  拍品: (order) => order.stock_code,
  方向: (order) => (order.side === 'BUY' ? pill('举牌（购）', 'buy') : pill('委拍（售）', 'sell')),
  价格: (order) => money(order.price),
  '委托 / 剩余': (order) => `${number(order.entrust_amount)} / ${number(order.remaining_amount)}`,
  状态: (order) => pill(statusName(order.entrust_status), stageOf(order)),
  操作: (order) => (isActive(order) ? rowButton('撤单', { 'data-cancel-order': order.entrust_no }, 'danger') : '—'),
};

function renderEntrusts({ store }: AdminContext): void {
  // toReversed returns a copy; an in-place reverse would flip the stored list again on each
  // render.
  const rows = filterRows(store.state.entrusts.toReversed(), {
    search: ['entrust-search', (order) => [order.entrust_no, order.fund_account, order.stock_code]],
    selects: { 'entrust-side': (order) => order.side, 'entrust-status': stageOf },
  });
  setText('entrust-count', `${rows.length} 笔委托`);
  drawTable('entrust-table', { columns: COLUMNS, rows, empty: '没有匹配的委托' });
}

/**
 * The order is looked up only to fill in the confirmation. If it has left the loaded list, the
 * dialog shows dashes and the cancellation can still be sent, because the request needs nothing
 * but the order number.
 */
function cancelOrder(admin: AdminContext, entrustNo: string): void {
  const order = admin.store.state.entrusts.find(({ entrust_no }) => entrust_no === entrustNo);
  const confirmation: ConfirmationRequest = {
    kicker: 'ORDER CANCELLATION',
    title: '撤销活动委托',
    summary: '撤单成功后，尚未成交部分将停止参与撮合。',
    objects: [
      ['委托编号', entrustNo],
      ['资金账户', order?.fund_account ?? '—'],
      // An order's row has no instrument name, so the code stands in for it.
      ['拍品', order ? `${order.stock_code} · ${order.stock_code}` : '—'],
      ['未成交数量', order ? `${number(order.remaining_amount)} 份` : '—'],
    ],
    impact: '委托已成交部分不受影响，剩余冻结资金或持仓会按账本规则释放。',
    tone: 'warning',
    confirmLabel: '确认撤单',
  };
  // The callback's text is the success message, and it is returned only once the request has
  // resolved.
  confirmedCommand(admin, confirmation, async () => {
    await api(admin, 'POST /api/admin/entrusts/:entrustNo/cancel', {
      params: [entrustNo],
      body: {},
      idempotencyKey: newIdempotencyKey('cancel'),
    });
    return '委托已撤销，冻结资产已释放';
  });
}

export const entrustsView: AdminView = {
  id: 'entrusts',
  render: renderEntrusts,
  bind(admin) {
    bindFilters(admin, ['entrust-search', 'entrust-side', 'entrust-status'], renderEntrusts);
    delegateClicks('entrust-table', { 'data-cancel-order': (entrustNo) => cancelOrder(admin, entrustNo) });
  },
};
