/*
 * Draws the two bar charts of the operating report, the daily trend and the product ranking. Both
 * return a notice for an empty list before any bar is scaled.
 */
import { html, type MarkupValue } from '#runtime/markup.ts';
import { number } from '../../../shared/format.ts';
import { shareOfLargest } from '../../../shared/numbers.ts';
import { bar, chartEmpty, twoLines } from '../../../shared/pieces.ts';
import { trendDays } from '../../frame/date-range.ts';
import { money } from '../../frame/format.ts';
import { netInflow, type OperatingReport, type ReportDay, signedMoney } from './figures.ts';

const RANKED_PRODUCTS = 7;

/**
 * Deposits and withdrawals are tested one by one because equal amounts cancel out in the net
 * inflow, and such a day still had business.
 */
const hadBusiness = (day: ReportDay) =>
  Boolean(day.turnover || day.return_balance || day.deposit_amount || day.withdrawal_amount);

export function trendChart(report: OperatingReport): MarkupValue {
  const days = trendDays(report.days, hadBusiness);
  if (days.length === 0) return chartEmpty('当前日期范围暂无经营流水');

  // Both bars of a day share one scale across all days. Turnover of 2000 and a flow of -500 give
  // widths of 100 and 25 when 2000 is the largest value. The floor of 1 avoids dividing by zero.
  const scale = Math.max(1, ...days.flatMap((day) => [day.turnover, Math.abs(day.net_fund_inflow)]));
  return days.map((day) => {
    const { business_date, turnover, net_fund_inflow: flow } = day;
    return html`<div class="report-trend-row" title="成交额 ${money(turnover)}；资金净流入 ${signedMoney(flow)}">
      <span>${business_date.slice(5)}</span>
      <div class="report-bars">
        ${bar((turnover / scale) * 100, 'trade')}
        ${bar((Math.abs(flow) / scale) * 100, flow < 0 ? 'outflow' : 'inflow')}
      </div>
      <div>${twoLines(money(turnover), netInflow(day))}</div>
    </div>`;
  });
}

export function productRanking(report: OperatingReport): MarkupValue {
  // Nothing is sorted here: the ranking relies on the order in which the report lists its
  // products.
  const products = report.products.slice(0, RANKED_PRODUCTS);
  if (products.length === 0) return chartEmpty('当前日期范围暂无成交拍品');

  const widthOf = shareOfLargest(products, ({ turnover }) => turnover);
  return products.map(
    (product) => html`<div class="report-product-row">
      <div>${twoLines(product.otc_name, `${product.stock_code} · ${number(product.trade_count)} 笔`)}</div>
      ${bar(widthOf(product))}
      <div>${twoLines(money(product.turnover), `费 ${money(product.platform_fee)}`)}</div>
    </div>`,
  );
}
