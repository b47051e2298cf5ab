/*
 * Shows the pickup applications with the buttons that move each one through its states, and hands
 * the clicks to the actions module. A pending application can be approved or rejected. An approved
 * one is completed directly when the customer collects it, or after its waybill has been created
 * and delivered. The buttons carry the record number and the decision in data attributes, and the
 * handlers in bind read them back, so the attribute names must agree in both places.
 */
import { html, type MarkupValue } from '#runtime/markup.ts';
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { sumOf } from '../../../shared/numbers.ts';
import { drawMetrics, pill, rowButton, type Status, statusPill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { accountCell, instrumentCell } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { StateRow } from '../../frame/store.ts';
import { type Decision, openLogisticsEvent, openShipment, updatePickupStatus } from './actions.ts';

type Pickup = StateRow<'pickupApplications'>;

const STATUSES: Record<string, Status> = {
  PENDING: ['待审核', 'pending'],
  APPROVED: ['审核通过', 'success'],
  COMPLETED: ['已完成', 'done'],
  REJECTED: ['审核不通过', 'denied'],
  REVOKED: ['已撤销', 'done'],
};

/**
 * Eight digits become a dashed date, so 20260311 reads 2026-03-11. Text in another form passes
 * through unchanged.
 */
const pickingDate = (date: string) => date.replace(/^(\d{4})(\d{2})(\d{2})$/, '$1-$2-$3') || '—';

/**
 * The order of the checks matters: each line relies on the cases before it having returned. By the
 * last line the application is approved, is for dispatch, has a waybill and is not yet delivered.
 */
function controls({ pickup_no, status, picking_type, courier_no, shipping_status }: Pickup): MarkupValue {
  const decide = (label: string, decision: Decision) => {
    const data = { 'data-pickup-status': decision, 'data-pickup-no': pickup_no };
    return rowButton(label, data, decision === 'REJECTED' ? 'danger' : undefined);
  };

  if (status === 'PENDING') return [decide('审核通过', 'APPROVED'), decide('驳回', 'REJECTED')];
  if (status !== 'APPROVED') return '—';
  // Ending an approved application sends the same REJECTED decision as refusing a pending one. For
  // dispatch it is offered only until a courier number exists; after that the row leads on to
  // delivery.
  const release = decide('终止并释放', 'REJECTED');
  if (picking_type === 'SELF') return [decide('完成自提交割', 'COMPLETED'), release];
  if (!courier_no) return [rowButton('创建运单', { 'data-create-shipment': pickup_no }), release];
  if (shipping_status === 'DELIVERED') return decide('完成签收交割', 'COMPLETED');
  return rowButton('更新物流', { 'data-logistics-event': courier_no });
}

const COLUMNS: Columns<Pickup> = {
  '申请时间 / 单号': (row) => twoLines(row.pickup_no, dateTime(row.created_at)),
  账户: accountCell,
  拍品: instrumentCell,
  // Whatever is not SELF is shown as dispatch, which matches the way controls chooses its buttons.
  方式: (row) => (row.picking_type === 'SELF' ? pill('自提', 'buy') : pill('配送', 'sell')),
  数量: (row) => html`<strong>${number(row.occur_amount)} 件</strong>`,
  '提货日期 / 地址': (row) => twoLines(pickingDate(row.picking_date), row.picking_address, row.picking_address),
  联系人: (row) => twoLines(row.picking_name, row.phone_code),
  状态: (row) => [statusPill(STATUSES, row.status), row.review_note && html`<small>${row.review_note}</small>`],
  操作: controls,
};

/**
 * Works on all applications, not on the filtered rows. The first two figures count applications,
 * but the frozen figure adds up pieces: pending applications for 2 and 3 pieces and an approved
 * one for 4 give 9.
 */
function renderMetrics(pickups: readonly Pickup[]): void {
  const inStatus = (status: Pickup['status']) => pickups.filter((pickup) => pickup.status === status);
  const pieces = (rows: Pickup[]) => number(sumOf(rows, (pickup) => pickup.occur_amount));
  const pending = inStatus('PENDING');
  const approved = inStatus('APPROVED');
  const completed = inStatus('COMPLETED');
  drawMetrics('pickup-metric-grid', [
    { label: '待审核', value: number(pending.length), note: '等待运营核验', icon: '审' },
    { label: '审核通过', value: number(approved.length), note: '等待仓库交付', icon: '通' },
    { label: '已完成', value: number(completed.length), note: `${pieces(completed)} 件已出库`, icon: '完' },
    { label: '交割冻结', value: pieces([...pending, ...approved]), note: '计入持仓冻结数量', icon: '冻' },
  ]);
}

const searchedFields = (row: Pickup) => [
  row.pickup_no,
  row.fund_account,
  row.user_name,
  row.stock_code,
  row.otc_name,
  row.picking_name,
  row.phone_code,
];

function renderPickups({ store: { state } }: AdminContext): void {
  const rows = filterRows(state.pickupApplications, {
    search: ['pickup-search', searchedFields],
    selects: { 'pickup-status': (row) => row.status },
  });
  renderMetrics(state.pickupApplications);
  setText('pickup-count', `${rows.length} 笔提货申请`);
  drawTable('pickup-table', { columns: COLUMNS, rows, empty: '没有匹配的提货申请' });
}

export const pickupsView: AdminView = {
  id: 'pickups',
  render: renderPickups,
  bind(admin) {
    bindFilters(admin, ['pickup-search', 'pickup-status'], renderPickups);
    // A decision button has two attributes: the status arrives as the handler's argument, and the
    // pickup number is read from the clicked control. The cast to Decision holds because controls
    // writes only values of that type into the attribute.
    delegateClicks('pickup-table', {
      'data-pickup-status': (status, control) =>
        updatePickupStatus(admin, control.dataset.pickupNo ?? '', status as Decision),
      'data-create-shipment': (pickupNo) => openShipment(admin, pickupNo),
      'data-logistics-event': (courierNo) => openLogisticsEvent(admin, courierNo),
    });
  },
};
