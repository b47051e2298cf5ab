/*
 * Shows the waybills of pickup applications with their latest tracking event, some metrics and the
 * result of the logistics audit. Until a shipment is delivered its row offers a further tracking
 * event; once it is delivered, and while its pickup is still approved, the row offers to complete
 * the pickup. That last step goes through the same status action as the pickup table, so both ask
 * for the same confirmation. The view also carries the same id as the pickup list.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { encodePart } from '#runtime/text.ts';
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { drawMetrics, rowButton, type Status, setPill, statusPill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { auditStatus } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { StateRow } from '../../frame/store.ts';
import { openLogisticsEvent, updatePickupStatus } from './actions.ts';

type Shipment = StateRow<'logisticsShipments'>;

const TRACKING_PAGE = '/apps/exchange/index.html#/packageA/pages/logistics/logistics';

const STATUSES: Record<string, Status> = {
  PREPARING: ['待出库', 'pending'],
  SHIPPED: ['已发货', 'active'],
  IN_TRANSIT: ['运输中', 'active'],
  DELIVERING: ['派送中', 'success'],
  DELIVERED: ['已签收', 'done'],
  EXCEPTION: ['物流异常', 'denied'],
};

function waybillCell({ courier_no, carrier_name }: Shipment): Markup {
  // The courier number is encoded because it becomes a query value. The query stands after the
  // hash sign and so belongs to the fragment: the tracking page has to read it in the browser, as
  // it is not sent with the page request.
  const address = `${TRACKING_PAGE}?courier_no=${encodePart(courier_no)}`;
  return twoLines(html`<a href="${address}" target="_blank" rel="noopener">${courier_no}</a>`, carrier_name);
}

/**
 * A shipment may have no event yet, and the placeholder then keeps the cell in its two-line form.
 */
function latestEventCell({ latest_event: event }: Shipment): Markup {
  if (!event) return twoLines('尚无轨迹', '');
  return twoLines(event.event_status, `${event.location} ${dateTime(event.event_time)}`);
}

/**
 * Delivery and completion are separate steps. A delivered waybill whose pickup is still APPROVED
 * gets the completion button, which carries the pickup number and not the courier number; with any
 * other pickup status nothing is left to do here.
 */
function controls({ shipping_status, pickup_status, courier_no, pickup_no }: Shipment): MarkupValue {
  if (shipping_status !== 'DELIVERED') return rowButton('更新轨迹', { 'data-logistics-event': courier_no });
  return pickup_status === 'APPROVED' ? rowButton('完成交割', { 'data-complete-shipment': pickup_no }) : '—';
}

const COLUMNS: Columns<Shipment> = {
  '运单 / 承运商': waybillCell,
  '提货单 / 账户': (row) => twoLines(row.pickup_no, `${row.fund_account} · ${row.user_name}`),
  '拍品 / 数量': (row) => twoLines(row.otc_name, `${row.stock_code} · ${number(row.occur_amount)} 件`),
  收件信息: (row) =>
    twoLines(`${row.recipient_name} · ${row.recipient_mobile}`, row.shipping_address, row.shipping_address),
  物流状态: (row) => statusPill(STATUSES, row.shipping_status),
  最新轨迹: latestEventCell,
  更新时间: (row) => twoLines(dateTime(row.updated_at), `${number(row.events.length)} 个轨迹节点`),
  操作: controls,
};

/**
 * Shipments in PREPARING appear only in the total, so the other figures need not add up to it. One
 * PREPARING, two SHIPPED, one DELIVERING and one DELIVERED give 5 in total, 3 under way, 1
 * delivered and no exceptions.
 */
function renderMetrics(shipments: readonly Shipment[]): void {
  const countOf = (...statuses: Shipment['shipping_status'][]) =>
    shipments.filter((shipment) => statuses.includes(shipment.shipping_status)).length;
  const underWay = countOf('SHIPPED', 'IN_TRANSIT', 'DELIVERING');
  const troubled = countOf('EXCEPTION');
  drawMetrics('logistics-metric-grid', [
    { label: '配送运单', value: number(shipments.length), note: '已关联审核通过的提货单', icon: '运' },
    { label: '运输途中', value: number(underWay), note: '发货、转运与末端派送', icon: '途' },
    { label: '已签收', value: number(countOf('DELIVERED')), note: '可确认完成实物交割', icon: '签' },
    { label: '异常件', value: number(troubled), note: troubled ? '需要运营立即跟进' : '当前无异常配送', icon: '异' },
  ]);
}

const searchedFields = (row: Shipment) => [
  row.courier_no,
  row.pickup_no,
  row.fund_account,
  row.user_name,
  row.stock_code,
  row.otc_name,
  row.carrier_name,
  row.recipient_name,
  row.recipient_mobile,
  row.shipping_address,
];

function renderShipments({ store: { state, logisticsAudit } }: AdminContext): void {
  const rows = filterRows(state.logisticsShipments, {
    search: ['logistics-search', searchedFields],
    selects: { 'logistics-status': (row) => row.shipping_status },
  });
  renderMetrics(state.logisticsShipments);
  setText('logistics-count', `${rows.length} 张配送运单`);
  // The pill depends on the stored audit and not on the rows, so searching or filtering the table
  // does not change it.
  setPill('logistics-audit-status', ...auditStatus(logisticsAudit, '物流完整性正常'));
  drawTable('logistics-table', { columns: COLUMNS, rows, empty: '没有匹配的配送运单' });
}

export const shipmentsView: AdminView = {
  id: 'pickups',
  render: renderShipments,
  bind(admin) {
    bindFilters(admin, ['logistics-search', 'logistics-status'], renderShipments);
    // The names must match the attributes that controls writes. The completion button needs no
    // status attribute, since its decision is fixed here.
    delegateClicks('logistics-table', {
      'data-logistics-event': (courierNo) => openLogisticsEvent(admin, courierNo),
      'data-complete-shipment': (pickupNo) => updatePickupStatus(admin, pickupNo, 'COMPLETED'),
    });
  },
};
