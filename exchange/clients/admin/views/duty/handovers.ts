/*
 * Lists shift handovers with their metrics and filters, and wires up the handover dialog. Each
 * render filters the stored handovers for the table and the row count, while the metrics are
 * computed from the full list. A row button carries the handover number in data-open-handover,
 * which the click handler passes to openHandover. Accepting and cancelling then happen in the
 * dialog, not in the table.
 */
import { html, type MarkupValue } from '#runtime/markup.ts';
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { number } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import { sumOf } from '../../../shared/numbers.ts';
import { drawMetrics, longText, pill, rowButton, statusPill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { bindFilters } from '../../frame/render.ts';
import { HANDOVER_SHIFT, WORK_ITEM_ROLE } from '../../frame/work-labels.ts';
import { HANDOVER_STATUS, type Handover } from './duty-records.ts';
import { bindHandoverDialog, openHandover } from './handover-dialog.ts';

const FILTERS = ['handover-search', 'handover-status', 'handover-role'];

/** An escalated task is usually overdue as well, so the two counts are not added. */
const tasksAtRisk = (sheet: Handover) => Math.max(sheet.overdue_task_count, sheet.escalated_task_count);

/**
 * The pill counts open tasks but takes its colour from the risk: 5 open tasks with none overdue or
 * escalated are success, while 5 with one overdue are danger.
 */
function snapshotCell(sheet: Handover): MarkupValue {
  return [
    pill(`${number(sheet.open_task_count)} 项`, tasksAtRisk(sheet) > 0 ? 'danger' : 'success'),
    html`<small>逾期 ${number(sheet.overdue_task_count)} · 升级 ${number(sheet.escalated_task_count)}</small>`,
  ];
}

/**
 * Both variants carry the same marker and so open the same dialog. The 接班 label only signals that
 * this user may accept; clicking it accepts nothing yet.
 */
function openButton({ can_accept, handover_no }: Handover): MarkupValue {
  const marker = { 'data-open-handover': handover_no };
  return can_accept ? rowButton('接班', marker, 'approve') : rowButton('查看', marker);
}

const COLUMNS: Columns<Handover> = {
  '班次 / 交接单': (sheet) =>
    twoLines(sheet.shift_label, `${sheet.handover_no} · ${labelOf(HANDOVER_SHIFT, sheet.shift_code)}`),
  角色: (sheet) => pill(labelOf(WORK_ITEM_ROLE, sheet.owner_role)),
  '交班人 → 接班人': (sheet) => twoLines(sheet.from_user, `→ ${sheet.to_user || '同角色接班人'}`),
  任务快照: snapshotCell,
  交接摘要: (sheet) => longText(sheet.summary),
  状态: (sheet) => statusPill(HANDOVER_STATUS, sheet.status, 'pending'),
  // Shows when the handover was closed, by acceptance or cancellation, and the creation time while
  // it is still open.
  时间: (sheet) => dateTime(sheet.accepted_at || sheet.cancelled_at || sheet.created_at),
  操作: openButton,
};

/**
 * Risk and 待我接班 are counted over OPEN sheets only, so closed handovers stop raising attention.
 * With two open sheets, one with 3 overdue and 2 escalated tasks and one with 1 overdue, the risk
 * figure is 3 + 1 = 4.
 */
function renderHandoverMetrics(sheets: readonly Handover[]): void {
  const open = sheets.filter((sheet) => sheet.status === 'OPEN');
  const accepted = sheets.filter((sheet) => sheet.status === 'ACCEPTED');
  const mine = open.filter((sheet) => sheet.can_accept).length;
  const atRisk = sumOf(open, tasksAtRisk);
  drawMetrics('handover-metric-grid', [
    { label: '开放交接', value: number(open.length), note: '等待同角色异人确认', icon: '交' },
    { label: '待我接班', value: number(mine), note: mine > 0 ? '请核对冻结任务快照' : '当前没有指定事项', icon: '接' },
    { label: '已完成交接', value: number(accepted.length), note: '保留接班人和确认说明', icon: '成' },
    {
      label: '风险任务快照',
      value: number(atRisk),
      note: atRisk > 0 ? '包含逾期或升级任务' : '开放交接无风险项',
      icon: '险',
      attention: atRisk > 0,
    },
  ]);
}

function renderShiftHandovers({ store }: AdminContext): void {
  const rows = filterRows(store.shiftHandovers, {
    search: ['handover-search', (row) => [row.handover_no, row.shift_label, row.summary, row.from_user, row.to_user]],
    selects: { 'handover-status': (row) => row.status, 'handover-role': (row) => row.owner_role },
  });
  // Takes the unfiltered list, so typing in the search box changes the table but not the metrics.
  renderHandoverMetrics(store.shiftHandovers);
  setText('handover-count', `${number(rows.length)} 项交接`);
  drawTable('handover-table', { columns: COLUMNS, rows, empty: '没有匹配的交接记录' });
}

export const handoversView: AdminView = {
  id: 'handovers',
  render: renderShiftHandovers,
  bind(admin) {
    bindFilters(admin, FILTERS, renderShiftHandovers);
    // The listener sits on the table rather than on the buttons, since the rows are redrawn on
    // each render.
    delegateClicks('handover-table', { 'data-open-handover': (handoverNo) => openHandover(admin, handoverNo) });
    bindHandoverDialog(admin);
  },
};
