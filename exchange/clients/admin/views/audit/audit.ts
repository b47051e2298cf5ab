/*
 * Shows the audit trail of admin operations: outcome cards, filter choices, the state of the
 * evidence chain and a table of receipts. The filter controls are the single source of the query,
 * so each handler that changes them does so before it starts a load. A load replaces the
 * auditCenter record and then redraws the whole view from it. Clicking a receipt hands its id to
 * the receipt dialog, which searches the events loaded here.
 */
import { html, type Markup } from '#runtime/markup.ts';
import {
  byId,
  clearControls,
  controlValue,
  controlValues,
  draw,
  setControlValue,
  setShown,
  setText,
  setTexts,
  whileBusy,
} from '../../../shared/elements.ts';
import { delegateClicks, onClick, onEnter } from '../../../shared/events.ts';
import { number } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import { longText, metricContent, pill, rowButton, twoLines } from '../../../shared/pieces.ts';
import { type Choice, refillSelect } from '../../../shared/select.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { api } from '../../frame/api.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { datedCsvName, downloadFile } from '../../frame/exports.ts';
import { dateTime } from '../../frame/format.ts';
import { AUDIT_ACTION_NAMES } from '../../frame/labels.ts';
import { readRecord } from '../../frame/newest.ts';
import { attempt, toast } from '../../frame/toast.ts';
import { bindReceiptDialog, openAdminAuditReceipt } from './receipt-dialog.ts';
import { type AuditCenter, outcomeOf, type Receipt, routeOf } from './receipts.ts';

/** The filter controls, by their query keys. */
const FILTERS = {
  query: 'operation-audit-search',
  outcome: 'operation-audit-outcome',
  action: 'operation-audit-action',
  actor: 'operation-audit-actor',
  startDate: 'operation-audit-start',
  endDate: 'operation-audit-end',
};

/**
 * Each count names a field of the backend's summary, and each outcome is the value a click puts
 * into the outcome filter.
 */
const OUTCOME_METRICS = [
  { outcome: '', count: 'total', label: '全部操作', note: '当前日期、动作和关键字范围', icon: '总' },
  { outcome: 'SUCCESS', count: 'success', label: '执行成功', note: '后端已接受并完成', icon: '成' },
  { outcome: 'REJECTED', count: 'rejected', label: '业务拒绝', note: '规则校验或状态冲突', icon: '拒' },
  { outcome: 'DENIED', count: 'denied', label: '鉴权拒绝', note: '身份无效或权限不足', icon: '权' },
] as const;

/**
 * Both checks must hold, the receipt's own hash and its link in the chain; if either fails the
 * button is marked invalid. The dialog opens in both cases.
 */
function receiptButton({ id, hash_valid, chain_valid }: Receipt): Markup {
  const marker = { 'data-audit-receipt': id };
  return hash_valid && chain_valid ? rowButton('验签回执', marker) : rowButton('查验异常', marker, 'invalid');
}

const COLUMNS: Columns<Receipt> = {
  '时间 / 回执': (row) => twoLines(dateTime(row.created_at), `回执 #${row.id}`),
  结果: (row) => pill(...outcomeOf(row)),
  操作者: (row) => row.actor,
  动作: (row) => twoLines(labelOf(AUDIT_ACTION_NAMES, row.action), row.action),
  '目标 / 接口': (row) => twoLines(row.target || '—', routeOf(row)),
  '请求摘要 / 拒绝原因': (row) => longText(row.error_message || JSON.stringify(row.detail ?? {})),
  查证: receiptButton,
};

/**
 * Reads the controls at the moment of the call. The view's load query, the query button and the
 * export share it, so they send the same filters.
 */
const adminAuditParams = () => ({ limit: 200, ...controlValues(FILTERS) });

function renderMetrics({ summary }: AuditCenter): void {
  // Taken from the control rather than the loaded data, so the highlighted card follows the filter
  // as it is set now.
  const chosen = controlValue(FILTERS.outcome);
  const buttons = OUTCOME_METRICS.map(
    ({ outcome, count, ...texts }) =>
      html`<button type="button" class="metric-card ${outcome === chosen && 'active'}" data-audit-outcome="${outcome}">
        ${metricContent({ ...texts, value: number(summary[count]) })}
      </button>`,
  );
  draw('operation-audit-metrics', buttons);
}

/**
 * Fills the two selects from the actions and actors the backend reports, with their counts. Unless
 * the scope is ALL, the actor field is hidden and the scope's own actor is handed to the select.
 */
function renderFacets({ facets, scope }: AuditCenter): void {
  const actions = facets.actions.map(
    ({ action, count }): Choice => [action, `${labelOf(AUDIT_ACTION_NAMES, action)} · ${number(count)}`],
  );
  const actors = facets.actors.map(({ actor, count }): Choice => [actor, `${actor} · ${number(count)}`]);
  const seesAll = scope.mode === 'ALL';
  refillSelect(FILTERS.action, [['', '全部动作'], ...actions]);
  refillSelect(FILTERS.actor, [['', '全部操作者'], ...actors], seesAll ? undefined : (scope.actor ?? ''));
  setShown('operation-audit-actor-field', seesAll);
}

function renderIntegrity({ integrity: { ok, eventCount, firstBrokenId, headHash, issues } }: AuditCenter): void {
  const badge = byId('operation-audit-integrity');
  // Falls back to the code for an issue without a message. The joined text becomes the tooltip of
  // a broken chain; an intact one shows its head hash there.
  const faults = issues.map(({ message, code }) => message || code).join('；');
  badge.className = ok ? 'chain-badge valid' : 'chain-badge invalid';
  badge.setAttribute('title', ok ? `链头 ${headHash || '—'}` : faults);
  setText(badge, ok ? `证据链正常 · ${number(eventCount)} 条` : `证据链断裂 · #${firstBrokenId}`);
}

function renderAdminAuditCenter({ store: { auditCenter: center } }: AdminContext): void {
  // Nothing is drawn until a first answer is in the store.
  if (!center) return;
  renderMetrics(center);
  renderFacets(center);
  renderIntegrity(center);
  // The count line sets matches against loaded rows: with a total of 350 and 200 events in the
  // answer it reads 350 条匹配 · 已载入 200 条.
  setTexts({
    'operation-audit-scope': center.scope.mode === 'ALL' ? '全局审计范围' : `仅本人 · ${center.scope.actor}`,
    'operation-audit-count': `${number(center.total)} 条匹配 · 已载入 ${number(center.events.length)} 条`,
  });
  drawTable('operation-audit-table', {
    columns: COLUMNS,
    rows: center.events,
    empty: '当前筛选范围内没有管理操作回执',
  });
}

/**
 * The query button shows its busy text for the whole read. Drawing and the toast sit in the
 * callback given to readRecord, so they work on the answer and not on the record it replaces.
 */
function loadAdminAuditCenter(admin: AdminContext): Promise<boolean> {
  return whileBusy('operation-audit-query', '查询中…', () =>
    attempt(() => {
      const read = api(admin, 'GET /api/admin/audit-center', { query: adminAuditParams() });
      return readRecord(admin, 'auditCenter', read, ({ total }) => {
        renderAdminAuditCenter(admin);
        toast(`已载入 ${number(total)} 条匹配操作回执`);
      });
    }),
  );
}

function clearAdminAuditFilters({ store }: AdminContext): void {
  clearControls(Object.values(FILTERS));
  // Dropping the selection also discards a chain check still under way: the receipt dialog shows a
  // verdict only while its receipt is the selected one.
  store.selectedAuditEvent = undefined;
}

function resetAdminAuditFilters(admin: AdminContext): void {
  // Must come before the load, which reads its query from the controls.
  clearAdminAuditFilters(admin);
  loadAdminAuditCenter(admin);
}

function downloadAdminAudit(admin: AdminContext): void {
  downloadFile(admin, {
    button: 'operation-audit-export',
    route: 'GET /api/admin/audit-events.csv',
    query: adminAuditParams(),
    fileName: datedCsvName('管理操作回执'),
    success: '当前权限与筛选范围的操作回执已导出',
  });
}

export const auditView: AdminView = {
  id: 'system',
  render: renderAdminAuditCenter,
  loadQueries: { auditCenter: adminAuditParams },
  bind(admin) {
    onClick('operation-audit-query', () => loadAdminAuditCenter(admin));
    onEnter(FILTERS.query, () => loadAdminAuditCenter(admin));
    onClick('operation-audit-reset', () => resetAdminAuditFilters(admin));
    onClick('operation-audit-export', () => downloadAdminAudit(admin));
    delegateClicks('operation-audit-metrics', {
      'data-audit-outcome': (outcome) => {
        // The card only sets the filter control; the load then picks the outcome up from there
        // like any other filter.
        setControlValue(FILTERS.outcome, outcome);
        loadAdminAuditCenter(admin);
      },
    });
    delegateClicks('operation-audit-table', { 'data-audit-receipt': (id) => openAdminAuditReceipt(admin, id) });
    bindReceiptDialog();
  },
};
