import { html, type Markup } from '#runtime/markup.ts';
import { draw, whileBusy } from '../../../shared/elements.ts';
import { delegateClicks, on, onClick } from '../../../shared/events.ts';
import { dateTime, dateTimeLocal, money, number } from '../../../shared/format.ts';
import { drawMetrics, type Metric, pill } from '../../../shared/pieces.ts';
import { api } from '../../frame/api.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { chosenRange, type DateRange, showRange } from '../../frame/date-range.ts';
import { downloadFile } from '../../frame/exports.ts';
import { showSearch } from '../../frame/render.ts';
import { attempt, toast } from '../../frame/toast.ts';
import { renderRejectionCodes, renderRiskTrend } from './charts.ts';
import type { RiskReport } from './report.ts';
import { renderAccountExposure, renderProductExposure, renderRiskEvents } from './tables.ts';

const DAY_MS = 86_400_000;
const DEFAULT_RANGE_DAYS = 30;

/** By the prefix of its search box and its level select. */
const TABLES = {
  'risk-account': renderAccountExposure,
  'risk-product': renderProductExposure,
  'risk-event': renderRiskEvents,
};

const riskDashboardParams = () => chosenRange('risk');

function auditBanner({ audit }: RiskReport): Markup {
  const cash = audit.cashReserveMatched ? '已覆盖全部举牌委托' : '存在缺口';
  const positions = audit.positionReserveCovered ? '已覆盖委拍及提货' : '存在缺口';
  return html`
    ${audit.ok ? pill('冻结与资产账本一致', 'success') : pill(`${number(audit.issues.length)} 项审计异常`, 'denied')}
    <strong>${number(audit.warnings.length)} 项风险提示</strong>
    <small>资金冻结 ${cash} · 持仓冻结 ${positions} · ${dateTime(audit.checkedAt)}</small>`;
}

function metricsOf({ summary }: RiskReport): Metric[] {
  const suspended = `${number(summary.suspendedAccountCount)} 户完全暂停`;
  const events = `${number(summary.eventCount)} 条期间事件`;
  const largestShare = `${(summary.largestAccountConcentrationBps / 100).toFixed(1)}%`;
  const reserve = `应冻结 ${money(summary.requiredCashReserve)}`;
  return [
    { label: '限制账户', value: number(summary.restrictedAccountCount), note: suspended, icon: '限' },
    { label: '高风险拒绝', value: number(summary.highEventCount), note: events, icon: '拒' },
    { label: '最大账户集中度', value: largestShare, note: `${number(summary.accountCount)} 个资金账户`, icon: '集' },
    { label: '冻结资金覆盖', value: money(summary.cashFrozen), note: reserve, icon: '冻' },
  ];
}

function renderRiskDashboard({ store: { riskDashboard: report } }: AdminContext): void {
  if (!report) return;
  showRange('risk', report.range);
  draw('risk-audit-status', auditBanner(report));
  drawMetrics('risk-metric-grid', metricsOf(report));
  renderRiskTrend(report);
  renderRejectionCodes(report);
  for (const renderTable of Object.values(TABLES)) renderTable(report);
}

async function loadRiskDashboard(admin: AdminContext): Promise<void> {
  const report = await api(admin, 'GET /api/admin/risk-dashboard', { query: riskDashboardParams() });
  admin.store.riskDashboard = report;
  renderRiskDashboard(admin);
  toast(`风控报告已生成：${report.summary.eventCount} 条拒绝事件`);
}

/** The file is named after the range that it holds, so an empty bound is filled in as the backend does. */
function riskFileName({ startDate, endDate }: DateRange): string {
  const end = endDate || dateTimeLocal().slice(0, 10);
  const defaultStart = new Date(Date.parse(end) - (DEFAULT_RANGE_DAYS - 1) * DAY_MS);
  // `toJSON`, unlike `toISOString`, survives a malformed date; the backend then refuses the export.
  return `风险事件-${startDate || defaultStart.toJSON()?.slice(0, 10)}-${end}.csv`;
}

function downloadRiskEvents(admin: AdminContext): void {
  const query = riskDashboardParams();
  downloadFile(admin, {
    button: 'risk-export-button',
    route: 'GET /api/admin/risk-events.csv',
    query,
    fileName: riskFileName(query),
    success: '风险事件 CSV 已导出',
  });
}

export const riskView: AdminView = {
  id: 'risk',
  render: renderRiskDashboard,
  loadQueries: { riskDashboard: riskDashboardParams },
  bind(admin) {
    for (const [prefix, renderTable] of Object.entries(TABLES)) {
      const refilter = () => admin.store.riskDashboard && renderTable(admin.store.riskDashboard);
      on(`${prefix}-search`, 'input', refilter);
      on(`${prefix}-level`, 'change', refilter);
    }
    onClick('risk-refresh-button', () =>
      whileBusy('risk-refresh-button', '生成中…', () => attempt(() => loadRiskDashboard(admin))),
    );
    onClick('risk-export-button', () => downloadRiskEvents(admin));
    delegateClicks('risk-account-table', {
      'data-risk-account': (account) => showSearch(admin, 'accounts', 'account-search', account),
    });
    delegateClicks('risk-product-table', {
      'data-risk-product': (stockCode) => showSearch(admin, 'instruments', 'instrument-search', stockCode),
    });
  },
};
