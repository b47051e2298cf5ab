/*
 * Runs the admin risk dashboard: it loads a report for a chosen date range and draws the audit
 * banner, tiles, charts and three exposure and event tables from it. The report is kept in the
 * store, and a render reads it from there, so changing a search box or level redraws without a new
 * request. Changing the range does load again. The CSV export uses the same date parameters, and
 * row buttons lead on to the account and instrument views.
 */
import type { Markup } from '#runtime/markup.ts';
import { draw } from '../../../shared/elements.ts';
import { delegateClicks, on, onClick } from '../../../shared/events.ts';
import { fixedPercent, number } from '../../../shared/format.ts';
import { drawMetrics, type Metric } from '../../../shared/pieces.ts';
import { DAY_MS, dateTimeLocal } from '../../../shared/time.ts';
import { api } from '../../frame/api.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { bindRange, chosenRange, type DateRange, showRange, showRangeRefusal } from '../../frame/date-range.ts';
import { downloadFile } from '../../frame/exports.ts';
import { dateTime, money } from '../../frame/format.ts';
import { readRecord } from '../../frame/newest.ts';
import { auditVerdict } from '../../frame/records.ts';
import { showSearch } from '../../frame/render.ts';
import type { Store } from '../../frame/store.ts';
import { toast } from '../../frame/toast.ts';
import { renderRejectionCodes, renderRiskTrend } from './charts.ts';
import type { RiskReport } from './report.ts';
import { renderAccountExposure, renderProductExposure, renderRiskEvents } from './tables.ts';

const DEFAULT_RANGE_DAYS = 30;

/** The prefixes of the three tables' search boxes and level selects. */
const FILTERS = ['risk-account', 'risk-product', 'risk-event'];

/**
 * A function and not a constant, so that the view's load query, the reload and the export each
 * read the range controls at the moment they run.
 */
const riskDashboardParams = () => chosenRange('risk');

function auditBanner({ audit }: RiskReport): Markup {
  const cash = audit.cashReserveMatched ? '已覆盖全部举牌委托' : '存在缺口';
  const positions = audit.positionReserveCovered ? '已覆盖委拍及提货' : '存在缺口';
  // `audit.ok` alone decides the verdict. Warnings are counted beside it but do not turn it into a
  // failure.
  return auditVerdict(
    audit.ok ? ['冻结与资产账本一致', 'success'] : [`${number(audit.issues.length)} 项审计异常`, 'denied'],
    `${number(audit.warnings.length)} 项风险提示`,
    `资金冻结 ${cash} · 持仓冻结 ${positions} · ${dateTime(audit.checkedAt)}`,
  );
}

function metricsOf({ summary }: RiskReport): Metric[] {
  const suspended = `${number(summary.suspendedAccountCount)} 户完全暂停`;
  const events = `${number(summary.eventCount)} 条期间事件`;
  // Basis points are hundredths of a percent: 2537 is passed on as 25.37, to be shown with one
  // decimal.
  const largestShare = fixedPercent(summary.largestAccountConcentrationBps / 100, 1);
  const reserve = `应冻结 ${money(summary.requiredCashReserve)}`;
  return [
    { label: '限制账户', value: number(summary.restrictedAccountCount), note: suspended, icon: '限' },
    { label: '高风险拒绝', value: number(summary.highEventCount), note: events, icon: '拒' },
    { label: '最大账户集中度', value: largestShare, note: `${number(summary.accountCount)} 个资金账户`, icon: '集' },
    { label: '冻结资金覆盖', value: money(summary.cashFrozen), note: reserve, icon: '冻' },
  ];
}

function renderRiskDashboard({ store: { riskDashboard: report } }: AdminContext): void {
  // Until a report has been stored there is nothing to draw, and the filter handlers can also get
  // here that early.
  if (!report) return;
  showRange('risk', report.range);
  draw('risk-audit-status', auditBanner(report));
  drawMetrics('risk-metric-grid', metricsOf(report));
  renderRiskTrend(report);
  renderRejectionCodes(report);
  renderAccountExposure(report);
  renderProductExposure(report);
  renderRiskEvents(report);
}

/**
 * The request is started first and its promise handed to readRecord under the store key
 * `riskDashboard`. The callback then renders from the store, so it relies on the new report having
 * been put there.
 */
function loadRiskDashboard(admin: AdminContext): Promise<void> {
  const read = api(admin, 'GET /api/admin/risk-dashboard', { query: riskDashboardParams() });
  return readRecord(admin, 'riskDashboard', read, ({ summary }) => {
    renderRiskDashboard(admin);
    toast(`风控报告已生成：${summary.eventCount} 条拒绝事件`);
  });
}

/** The file is named after the range that it holds, so an empty bound is filled in as the backend does. */
function riskFileName({ health }: Store, { startDate, endDate }: DateRange): string {
  // An empty end falls through to the trading schedule's date, and then to the browser's local
  // date.
  const end = endDate || health?.trading_schedule?.date || dateTimeLocal().slice(0, 10);
  // Both ends of the range count, so 30 days means going back 29: an end on the 30th of a month
  // gives a start on the 1st. Parsing a plain date and `toJSON` both work in UTC, so the browser's
  // time zone cannot shift the day.
  const defaultStart = new Date(Date.parse(end) - (DEFAULT_RANGE_DAYS - 1) * DAY_MS);
  // `toJSON`, unlike `toISOString`, survives a malformed date; the backend then refuses the export.
  return `风险事件-${startDate || defaultStart.toJSON()?.slice(0, 10)}-${end}.csv`;
}

function downloadRiskEvents(admin: AdminContext): void {
  // The range is read once, so the query and the file name describe the same period.
  const query = riskDashboardParams();
  downloadFile(admin, {
    button: 'risk-export-button',
    route: 'GET /api/admin/risk-events.csv',
    query,
    fileName: riskFileName(admin.store, query),
    success: '风险事件 CSV 已导出',
  });
}

export const riskView: AdminView = {
  id: 'risk',
  render: renderRiskDashboard,
  loadQueries: { riskDashboard: riskDashboardParams },
  onQueryRead: (refusal) => showRangeRefusal('risk', refusal),
  bind(admin) {
    // Each prefix stands for two controls, as in `risk-account-search` and `risk-account-level`.
    // The table functions read their filters by these same ids, so a renamed control has to change
    // in both places.
    for (const prefix of FILTERS) {
      on(`${prefix}-search`, 'input', () => renderRiskDashboard(admin));
      on(`${prefix}-level`, 'change', () => renderRiskDashboard(admin));
    }
    bindRange('risk', () => loadRiskDashboard(admin));
    onClick('risk-export-button', () => downloadRiskEvents(admin));
    // The attribute value is the row's account number, which is passed to the search of the
    // accounts view; the product table below does the same with its stock code.
    delegateClicks('risk-account-table', {
      'data-risk-account': (account) => showSearch(admin, 'accounts', 'account-search', account),
    });
    delegateClicks('risk-product-table', {
      'data-risk-product': (stockCode) => showSearch(admin, 'instruments', 'instrument-search', stockCode),
    });
  },
};
