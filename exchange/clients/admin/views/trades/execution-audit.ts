/*
 * Lists the execution batches that match a set of filters, with summary cards above the table and
 * a CSV export. The filter controls are the source of each query: the query button, the Enter key,
 * the reset and the status cards all end in the same load, which reads the controls. The answer
 * goes into the store, and rendering works from the store alone, apart from the status control
 * that decides which card is lit. The query is stored too, for the trades view to repeat.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import {
  clearControls,
  controlValue,
  controlValues,
  draw,
  setControlValue,
  setText,
  whileBusy,
} from '../../../shared/elements.ts';
import { delegateClicks, onClick, onEnter } from '../../../shared/events.ts';
import { number } from '../../../shared/format.ts';
import {
  attributes,
  type Metric,
  metricContent,
  pill,
  rowButton,
  statusPill,
  twoLines,
} from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { api } from '../../frame/api.ts';
import type { AdminContext } from '../../frame/context.ts';
import { datedCsvName, downloadFile } from '../../frame/exports.ts';
import { dateTime, money } from '../../frame/format.ts';
import { can } from '../../frame/gating.ts';
import { readRecord } from '../../frame/newest.ts';
import { attempt, toast } from '../../frame/toast.ts';
import { type Batch, type BatchReport, fillPath, PLAN_STATUSES, takerSide, turnoverCell } from './batches.ts';

const SHOWN_HASH_LENGTH = 18;

/**
 * The keys are the names of the query parameters, and the values are the ids of the controls that
 * supply them.
 */
const FILTERS = {
  query: 'execution-audit-search',
  status: 'execution-audit-status',
  side: 'execution-audit-side',
  startDate: 'execution-audit-start',
  endDate: 'execution-audit-end',
};

const executionAuditParams = () => controlValues(FILTERS);

/**
 * Shows the first 18 characters of the hash and keeps the whole of it in the title. Issue codes
 * follow only when the batch has some.
 */
function fingerprintCell({ plan_status, plan_hash, issue_codes }: Batch): MarkupValue {
  return [
    statusPill(PLAN_STATUSES, plan_status),
    html`<code title="${plan_hash}">${plan_hash ? `${plan_hash.slice(0, SHOWN_HASH_LENGTH)}…` : '无计划元数据'}</code>`,
    issue_codes.length > 0 && html`<small>${issue_codes.join(' · ')}</small>`,
  ];
}

const COLUMNS: Columns<Batch> = {
  '执行批次 / 时间': (batch) => twoLines(batch.execution_no, dateTime(batch.executed_at)),
  '主动账户 / 方向': (batch) => html`<strong>${batch.taker_account}</strong>${pill(...takerSide(batch))}`,
  拍品: (batch) => twoLines(batch.stock_name, batch.stock_code),
  成交路径: (batch) => twoLines(fillPath(batch), `${number(batch.counterparty_count)} 个对手方`),
  '成交额 / 结算额': turnoverCell,
  价格边界: (batch) =>
    twoLines(
      `${money(batch.best_price)} – ${money(batch.worst_price)}`,
      batch.plan_available ? `边界 ${money(batch.boundary_price)}` : '旧批次无边界',
    ),
  计划指纹: fingerprintCell,
  主动方账本: (batch) => (batch.ledger_complete ? pill('凭证完整', 'success') : pill('凭证缺失', 'denied')),
  操作: (batch) => [
    rowButton('证据详情', { 'data-execution-detail': batch.execution_no }),
    rowButton('成交下钻', { 'data-execution-drill': batch.execution_no }),
  ],
};

/** A card with a status selects it; the one without is only a figure. */
function statusCard(metric: Metric, status?: string): Markup {
  // The card for all batches passes an empty status, so it is lit when the filter is cleared. A
  // card without a status passes undefined, which equals no control's text, and so is never lit.
  const isChosen = status === controlValue(FILTERS.status);
  // A disabled button fires no click, which keeps the card without a status from acting as a
  // filter.
  const control = attributes({ 'data-execution-status': status, disabled: status === undefined });
  return html`<button type="button" class="metric-card ${isChosen && 'active'}"${control}>${metricContent(metric)}</button>`;
}

/**
 * Partial because the cards are also drawn before the first report, when the caller passes an
 * empty object and each figure is undefined.
 */
function summaryCards(summary: Partial<BatchReport['summary']>): Markup[] {
  const { total, trade_count, verified, invalid, legacy, ledger_incomplete, balance } = summary;
  return [
    statusCard({ label: '全部批次', value: number(total), note: `${number(trade_count)} 笔逐笔成交`, icon: '批' }, ''),
    statusCard({ label: '指纹有效', value: number(verified), note: '成交路径与提交计划一致', icon: '验' }, 'VERIFIED'),
    statusCard({ label: '指纹异常', value: number(invalid), note: '需要审计人员立即查证', icon: '警' }, 'INVALID'),
    statusCard({ label: '历史批次', value: number(legacy), note: '缺少旧版计划元数据', icon: '旧' }, 'LEGACY'),
    statusCard({
      label: '账本缺口',
      value: number(ledger_incomplete),
      note: `筛选成交额 ${money(balance)}`,
      icon: '账',
    }),
  ];
}

/**
 * Works without a report as well: the cards, the caption and the table then show their empty
 * state.
 */
export function renderExecutionBatchAudit({ store }: AdminContext): void {
  const report = store.executionBatchAudit;
  draw('execution-audit-metrics', summaryCards(report?.summary ?? {}));
  setText(
    'execution-audit-generated',
    report ? `${number(report.total)} 个批次 · ${dateTime(report.generated_at)} 核验` : '暂无原子批次',
  );
  const rows = report?.batches ?? [];
  drawTable('execution-audit-table', { columns: COLUMNS, rows, empty: '当前筛选范围没有原子执行批次' });
}

/**
 * Returns without a message when the permission is missing, since callers run it without checking.
 * The quiet option drops only the success toast, for loads that are a step of something larger.
 */
export async function loadExecutionBatchAudit(admin: AdminContext, { quiet = false } = {}): Promise<void> {
  if (!can(admin, 'EXECUTION_AUDIT')) return;
  // Fixed before the request starts, so the query stored after the answer is the one that was
  // sent, even if the filters were edited in between.
  const query = { ...executionAuditParams(), limit: 500 };
  await whileBusy('execution-audit-query', '核验中…', () =>
    attempt(() => {
      const read = api(admin, 'GET /api/admin/execution-batches', { query });
      return readRecord(admin, 'executionBatchAudit', read, () => {
        // Only a query that was answered is repeated: a refused one would fail every full load.
        admin.store.executionAuditQuery = query;
        // Drawn from the store, so the report must be in place before this callback runs.
        renderExecutionBatchAudit(admin);
        if (!quiet) toast('原子执行批次已按真实账本重新核验');
      });
    }),
  );
}

/**
 * Reads the filters as they stand at the click, which may differ from those behind the table, and
 * sends no limit, whereas the table's query asks for at most 500.
 */
function downloadExecutionBatchAudit(admin: AdminContext): void {
  downloadFile(admin, {
    button: 'execution-audit-export',
    route: 'GET /api/admin/execution-batches.csv',
    query: executionAuditParams(),
    fileName: datedCsvName('原子执行审计'),
    success: '原子执行审计 CSV 已导出，并写入管理操作回执',
  });
}

export function bindExecutionAudit(admin: AdminContext): void {
  const load = () => loadExecutionBatchAudit(admin);
  onClick('execution-audit-query', load);
  onEnter(FILTERS.query, load);
  onClick('execution-audit-export', () => downloadExecutionBatchAudit(admin));
  onClick('execution-audit-reset', () => {
    // Cleared before loading, because the load reads its filters from these controls.
    clearControls(Object.values(FILTERS));
    load();
  });
  delegateClicks('execution-audit-metrics', {
    'data-execution-status': (status) => {
      // The card works through the status control, so the select, the lit card and the query
      // agree.
      setControlValue(FILTERS.status, status);
      load();
    },
  });
}
