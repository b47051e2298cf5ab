/*
 * Draws the filterable table of pre-auction orders and offers two actions on it, cancelling one
 * order and exporting the list as CSV. Rows come from the store's state and pass through the
 * search and status controls on every draw. A cancel button carries its order number in a data
 * attribute, which the delegated click handler turns back into a live store row before the form
 * opens. The export sends the raw filter values to the backend instead of the rows on screen.
 */
import { html, type MarkupValue } from '#runtime/markup.ts';
import { ORDER_ACTIVE, ORDER_CANCELLED, orderStatusName } from '../../../../shared/pre-auction-status.ts';
import { controlValues, setText } from '../../../shared/elements.ts';
import { delegateClicks, onClick } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { pill, rowButton, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { openRecordForm } from '../../forms/form-dialog.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { datedCsvName, downloadFile } from '../../frame/exports.ts';
import { dateTime, money } from '../../frame/format.ts';
import { bindFilters } from '../../frame/render.ts';
import type { StateRow } from '../../frame/store.ts';

type Reservation = StateRow<'preAuctionOrders'>;

/**
 * Decides the pill's tone, whether a cancel button is drawn, and whether a click may still open
 * the cancel form, so the three agree.
 */
export const isValidReservation = (order: Reservation): boolean => order.trade_status === ORDER_ACTIVE;
export const isCancelledReservation = (order: Reservation): boolean => order.trade_status === ORDER_CANCELLED;

function statusCell(order: Reservation): MarkupValue {
  const { trade_status, cancel_reason } = order;
  // The reason follows the pill only when one is set; its title repeats the full text in case the
  // cell cuts it.
  return [
    pill(orderStatusName(trade_status), isValidReservation(order) ? 'success' : 'done'),
    cancel_reason && html`<small title="${cancel_reason}">${cancel_reason}</small>`,
  ];
}

const COLUMNS: Columns<Reservation> = {
  '预拍时间 / 单号': (order) => twoLines(dateTime(order.created_at), order.pre_auction_no),
  活动: (order) => twoLines(order.activity_name, order.activity_id),
  账户: (order) => order.fund_account,
  拍品: (order) => order.stock_code,
  数量: (order) => number(order.trade_num),
  预拍价: (order) => money(order.trade_price),
  总金额: (order) => money(order.trade_amount),
  状态: statusCell,
  操作: (order) =>
    isValidReservation(order)
      ? rowButton('取消预约', { 'data-cancel-pre-auction': order.pre_auction_no }, 'danger')
      : '—',
};

function renderReservations({ store }: AdminContext): void {
  const rows = filterRows(store.state.preAuctionOrders, {
    search: [
      'pre-auction-search',
      (order) => [order.pre_auction_no, order.activity_id, order.activity_name, order.fund_account, order.stock_code],
    ],
    selects: { 'pre-auction-status': (order) => order.trade_status },
  });
  // Counts the rows left after filtering, not all orders in the store.
  setText('pre-auction-count', `${rows.length} 笔记录`);
  drawTable('pre-auction-table', { columns: COLUMNS, rows, empty: '尚无预拍记录' });
}

function openPreAuctionOrder(admin: AdminContext, preAuctionNo: string): void {
  // Looks the order up again at click time, because the store may have changed since the button
  // was drawn. An order that is gone or no longer active gives undefined, which is passed on with
  // the message for that case.
  const order = admin.store.state.preAuctionOrders.find(
    (row) => row.pre_auction_no === preAuctionNo && isValidReservation(row),
  );
  openRecordForm(admin, 'cancelPreAuction', 'selectedPreAuction', order, '该预拍记录已无法取消，请刷新后重试');
}

function downloadPreAuctionOrders(admin: AdminContext): void {
  downloadFile(admin, {
    button: 'pre-auction-export-button',
    route: 'GET /api/admin/pre-auction-orders.csv',
    query: controlValues({ query: 'pre-auction-search', status: 'pre-auction-status' }),
    fileName: datedCsvName('预拍预约'),
    success: '已导出当前筛选条件下的预约明细',
  });
}

export const reservationsView: AdminView = {
  id: 'activities',
  render: renderReservations,
  bind(admin) {
    bindFilters(admin, ['pre-auction-search', 'pre-auction-status'], renderReservations);
    delegateClicks('pre-auction-table', { 'data-cancel-pre-auction': (no) => openPreAuctionOrder(admin, no) });
    onClick('pre-auction-export-button', () => downloadPreAuctionOrders(admin));
  },
};
