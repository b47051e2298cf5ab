/*
 * Draws the two bar charts of the risk report: rejected events per day, split by level, and the
 * first rejection codes of the list. Both scale their bars to the largest count on display, build
 * them with the same helper, and show a placeholder when there is nothing to draw.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { draw, setText } from '../../../shared/elements.ts';
import { number } from '../../../shared/format.ts';
import { chartEmpty } from '../../../shared/pieces.ts';
import { trendDays } from '../../frame/date-range.ts';
import { levelPill, type RiskReport } from './report.ts';

const LISTED_CODES = 8;

/**
 * The width is a percentage of the scale with at most two decimals: 1 of 3 gives 33.33, 3 of 8
 * gives 37.5. Lowercasing gives a level such as `HIGH` the same class as the trend chart's `high`.
 */
function segment(level: string, count: number, scale: number): Markup {
  return html`<i class="${level.toLowerCase()}" style="width:${Number(((count / scale) * 100).toFixed(2))}%"></i>`;
}

export function renderRiskTrend({ days }: RiskReport): void {
  const shown = trendDays(days, (day) => day.event_count > 0);
  // The 1 keeps the scale above zero when no day is shown, so the division in `segment` stays
  // valid.
  const scale = Math.max(1, ...shown.map((day) => day.event_count));
  const rows = shown.map(({ business_date, high_count: high, medium_count: medium, low_count: low, ...day }) => {
    const segments = [segment('high', high, scale), segment('medium', medium, scale), segment('low', low, scale)];
    return html`
      <div class="risk-trend-row">
        <span>${business_date.slice(5)}</span>
        <div class="risk-track" title="高 ${number(high)} / 中 ${number(medium)} / 低 ${number(low)}">${segments}</div>
        <strong>${number(day.event_count)} 条</strong><small>${number(day.unique_account_count)} 户</small>
      </div>`;
  });
  draw('risk-trend-chart', rows.length > 0 ? rows : chartEmpty('当前日期范围暂无风控拒绝事件'));
}

export function renderRejectionCodes({ codes }: RiskReport): void {
  // The codes are taken in the order of the report, without sorting here, while the count below
  // covers the full list.
  const shown = codes.slice(0, LISTED_CODES);
  const scale = Math.max(1, ...shown.map((code) => code.count));
  const rows = shown.map(
    ({ level, error_code, message, count }) => html`
      <div class="risk-code-row">
        ${levelPill(level)}<strong>${error_code}</strong>
        <small title="${message}">${message}</small>
        <div class="risk-track">${segment(level, count, scale)}</div><b>${number(count)}</b>
      </div>`,
  );
  setText('risk-code-count', `${number(codes.length)} 类拒绝码`);
  draw('risk-code-list', rows.length > 0 ? rows : chartEmpty('暂无风险拒绝码'));
}
