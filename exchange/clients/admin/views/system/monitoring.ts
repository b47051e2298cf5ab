/** The open alerts and the request metrics. */

import type { MarkupValue } from '#runtime/markup.ts';
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { number } from '../../../shared/format.ts';
import { pill, rowButton, type Status, statusPill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import type { Answer } from '../../frame/api.ts';
import type { AdminContext } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { showWorkItem } from '../../frame/navigation.ts';
import type { Store } from '../../frame/store.ts';

/**
 * An alert joined with the work item raised for it, if the store holds one. The join is made on
 * each render and is not stored.
 */
type AlertRow = Store['operationalAlerts'][number] & { workItem: Store['workItems'][number] | undefined };
type RouteDuration = Answer<'GET /api/admin/metrics'>['durations'][number];

const SLOWEST_ROUTES_SHOWN = 20;

/**
 * Maps a severity to its label and tone for the pill.
 */
const SEVERITIES: Record<string, Status> = {
  CRITICAL: ['严重', 'denied'],
  WARNING: ['警告', 'pending'],
  INFO: ['提示', 'active'],
};

/**
 * The figures belong to the server process, as the note under each route says: they accumulate
 * from its start.
 */
const DURATION_COLUMNS: Columns<RouteDuration> = {
  方法: (row) => pill(row.method, 'active'),
  接口: (row) => twoLines(row.route, '进程启动后累计'),
  请求数: (row) => number(row.count),
  平均耗时: (row) => `${number(row.averageMs)} ms`,
  最大耗时: (row) => `${number(row.maxMs)} ms`,
};

/**
 * Without a matching work item there is nothing to open, so a dash is shown. A completed item is
 * offered for viewing, any other for handling; both buttons lead to the same place.
 */
function workItemButton({ workItem: item }: AlertRow): MarkupValue {
  if (!item) return '—';
  return rowButton(item.status === 'COMPLETED' ? '查看工单' : '处置工单', { 'data-open-alert-task': item.work_no });
}

const ALERT_COLUMNS: Columns<AlertRow> = {
  级别: (row) => statusPill(SEVERITIES, row.severity),
  告警代码: (row) => twoLines(row.alert_code, `#${row.id}`),
  说明: (row) => row.message,
  目标: (row) => row.target || '—',
  首次发现: (row) => dateTime(row.first_seen_at),
  最近确认: (row) => dateTime(row.last_seen_at),
  处置: workItemButton,
};

export function renderAlerts({ operationalAlerts, workItems }: Store): void {
  const rows = operationalAlerts.map((alert) => {
    // This must match the `source_key` of the work item exactly. An alert with code DISK_LOW and
    // no target gives ALERT:DISK_LOW:GLOBAL, so changing the format here would silently lose the
    // link between the two.
    const sourceKey = `ALERT:${alert.alert_code}:${alert.target || 'GLOBAL'}`;
    return { ...alert, workItem: workItems.find(({ source_key }) => source_key === sourceKey) };
  });
  setText('operational-alert-count', `${rows.length} 条开放告警`);
  drawTable('operational-alert-table', { columns: ALERT_COLUMNS, rows, empty: '当前没有开放的运行告警' });
}

export function renderRequestMetrics({ requestMetrics: metrics }: Store): void {
  // The list is copied first because sort works in place and would otherwise reorder the array in
  // the store. Missing metrics give an empty list.
  const slowestFirst = [...(metrics?.durations ?? [])].sort((a, b) => b.averageMs - a.averageMs);
  // The totals cover all requests, though the table below is cut to the slowest routes after
  // sorting.
  setText('request-metric-count', `${number(metrics?.totalRequests)} 次请求 · ${number(metrics?.inFlight)} 个处理中`);
  drawTable('request-metric-table', {
    columns: DURATION_COLUMNS,
    rows: slowestFirst.slice(0, SLOWEST_ROUTES_SHOWN),
    empty: '尚无接口耗时数据',
  });
}

/**
 * The button holds the work number, not the alert's id, so navigation goes straight to the work
 * item.
 */
export function bindAlerts(admin: AdminContext): void {
  delegateClicks('operational-alert-table', {
    'data-open-alert-task': (workNo) => showWorkItem(admin, workNo),
  });
}
