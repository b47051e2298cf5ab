/*
 * Shows the operating report for a chosen date range and offers it as a CSV download. The range
 * controls supply the query for the view's own loading, for a reload and for the export, so all of
 * them ask for the period chosen at that moment. The answer is kept in store.operatingReport, and
 * one render function draws the metrics, charts and tables from that record. Until a report is
 * there, rendering leaves the page as it is.
 */
import { html } from '#runtime/markup.ts';
import { draw, setTexts } from '../../../shared/elements.ts';
import { onClick } from '../../../shared/events.ts';
import { number } from '../../../shared/format.ts';
import { drawMetrics, type Metric, setPill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { api } from '../../frame/api.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { bindRange, chosenRange, showRange, showRangeRefusal } from '../../frame/date-range.ts';
import { downloadFile } from '../../frame/exports.ts';
import { money } from '../../frame/format.ts';
import { readRecord } from '../../frame/newest.ts';
import { accountCell } from '../../frame/records.ts';
import { toast } from '../../frame/toast.ts';
import { productRanking, trendChart } from './charts.ts';
import { netInflow, type OperatingReport, type ReportDay, signedMoney } from './figures.ts';

/**
 * A function and not a constant, so that the range is read anew for each request; loadQueries is
 * given the function itself for the same reason.
 */
const operatingReportParams = () => chosenRange('report');

const countOverMoney = (count: number, fen: number) => twoLines(`${number(count)} 笔`, money(fen));
/**
 * The sign here and in withdrawn is written out and not derived from the amount, so both expect
 * the size of the movement as a positive figure.
 */
const deposited = (fen: number) => html`<span class="positive">+${money(fen)}</span>`;
const withdrawn = (fen: number) => html`<span class="negative">−${money(fen)}</span>`;

/**
 * The columns are built for each render because the timezone comes with the report; it stands
 * under the date to say which day boundaries apply.
 */
const dayColumns = (timezone: string): Columns<ReportDay> => ({
  业务日期: (row) => twoLines(row.business_date, timezone),
  '成交笔数 / 数量': (row) => twoLines(`${number(row.trade_count)} 笔`, `${number(row.traded_quantity)} 份`),
  成交额: (row) => money(row.turnover),
  交易手续费: (row) => money(row.trade_fee),
  '退货笔数 / 总额': (row) => countOverMoney(row.return_count, row.return_balance),
  退货服务费: (row) => money(row.return_service_fee),
  '充值 / 提现': (row) => twoLines(deposited(row.deposit_amount), withdrawn(row.withdrawal_amount)),
  资金净流入: netInflow,
  '活跃 / 新增账户': (row) =>
    twoLines(`${number(row.active_account_count)} 活跃`, `${number(row.new_account_count)} 新增`),
  平台服务费: (row) => money(row.platform_fee),
});

const ACCOUNT_COLUMNS: Columns<OperatingReport['accounts'][number]> = {
  资金账户: accountCell,
  '买入笔数 / 金额': (row) => countOverMoney(row.buy_count, row.buy_turnover),
  '卖出笔数 / 金额': (row) => countOverMoney(row.sell_count, row.sell_turnover),
  交易手续费: (row) => money(row.trade_fee),
  '退货笔数 / 实际退款': (row) => countOverMoney(row.return_count, row.return_net_refund),
  充值: (row) => deposited(row.deposit_amount),
  提现: (row) => withdrawn(row.withdrawal_amount),
  业务活跃规模: (row) => money(row.gross_activity),
};

/**
 * The amounts are taken from the summary as they come, and nothing is added up here. The net
 * inflow alone goes through signedMoney, so that an inflow shows its plus as clearly as an outflow
 * its minus.
 */
function metricsOf({ summary }: OperatingReport): Metric[] {
  const trades = `${number(summary.tradeCount)} 笔 / ${number(summary.tradedQuantity)} 份`;
  const fees = `交易 ${money(summary.tradeFee)} · 退货 ${money(summary.returnServiceFee)}`;
  const returns = `${number(summary.returnCount)} 笔退货 · ${money(summary.returnBalance)}`;
  const funds = `充值 ${money(summary.depositAmount)} · 提现 ${money(summary.withdrawalAmount)}`;
  return [
    { label: '成交总额', value: money(summary.turnover), note: trades, icon: '交' },
    { label: '平台服务费', value: money(summary.platformFee), note: fees, icon: '费' },
    { label: '净交易额', value: money(summary.netTransactionAmount), note: returns, icon: '净' },
    { label: '资金净流入', value: signedMoney(summary.netFundInflow), note: funds, icon: '资' },
  ];
}

function renderOperatingReport({ store: { operatingReport: report } }: AdminContext): void {
  if (!report) return;
  const { range, summary, audit, days, products, accounts } = report;

  // The range comes from the report and not from the controls, so that it belongs to the figures
  // drawn below.
  showRange('report', range);
  // A failed audit does not hold the report back: the figures are drawn either way, and the pill
  // gives the number of issues.
  if (audit.ok) setPill('report-audit-status', '报表口径已核对', 'success');
  else setPill('report-audit-status', `${number(audit.issues.length)} 项口径异常`, 'denied');
  setTexts({
    'report-product-count': `${products.length} 个成交拍品`,
    'report-day-count': `${number(days.length)} 个自然日 · ${number(summary.activeAccountCount)} 个活跃账户`,
    'report-account-count': `${number(accounts.length)} 个业务账户`,
  });
  drawMetrics('report-metric-grid', metricsOf(report));
  draw('report-trend-chart', trendChart(report));
  draw('report-product-ranking', productRanking(report));
  drawTable('report-day-table', { columns: dayColumns(range.timezone), rows: days, empty: '暂无经营日报' });
  drawTable('report-account-table', { columns: ACCOUNT_COLUMNS, rows: accounts, empty: '当前日期范围暂无活跃账户' });
}

function loadOperatingReport(admin: AdminContext): Promise<void> {
  const read = api(admin, 'GET /api/admin/operating-report', { query: operatingReportParams() });
  // The render function takes the report from the store and not from this callback's argument, so
  // it depends on the record being stored before the callback runs.
  return readRecord(admin, 'operatingReport', read, ({ range }) => {
    renderOperatingReport(admin);
    toast(`经营报表已生成：${number(range.dayCount)} 个自然日`);
  });
}

function downloadOperatingReport(admin: AdminContext): void {
  // Read once, so that the request and the file name speak of the same range. With neither date
  // chosen the file is called 经营日报-最近30日-当前.csv.
  const query = operatingReportParams();
  downloadFile(admin, {
    button: 'report-export-button',
    route: 'GET /api/admin/operating-report.csv',
    query,
    fileName: `经营日报-${query.startDate || '最近30日'}-${query.endDate || '当前'}.csv`,
    success: '经营日报 CSV 已导出',
  });
}

export const reportsView: AdminView = {
  id: 'reports',
  render: renderOperatingReport,
  loadQueries: { operatingReport: operatingReportParams },
  onQueryRead: (refusal) => showRangeRefusal('report', refusal),
  bind(admin) {
    // A change of range goes through loadOperatingReport, which redraws the page and confirms the
    // number of days by itself.
    bindRange('report', () => loadOperatingReport(admin));
    onClick('report-export-button', () => downloadOperatingReport(admin));
  },
};
