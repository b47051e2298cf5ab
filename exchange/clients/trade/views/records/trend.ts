/*
 * Sums the filtered records up by day and draws them as a bar chart with totals and a peak day.
 * The records are grouped by the timeline's own day rule, turned into one bucket per day and
 * sorted by date. The insight built from the buckets carries the chosen measure and scale, and the
 * bars and the peak text read them from there, so they agree on whether amounts or counts are
 * shown.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { proofClass } from '../../../../shared/record-filter.ts';
import { yuan } from '../../../shared/format.ts';
import { sumOf } from '../../../shared/numbers.ts';
import type { TradingTimelineItem } from '../../answers.ts';
import { figures } from '../../kit/blocks.ts';
import { compactNumber } from '../../kit/format.ts';
import { state } from '../../state.ts';
import { dayName, recordsByDay, UNDATED } from './timeline.ts';

/**
 * Counts dates that have records, not calendar days, so a day without records leaves no gap in the
 * chart.
 */
const DAYS_SHOWN = 14;
/** Heights in percent of the tallest bar, so that a small day can still be seen and tapped. */
const LOWEST_BAR = 9;
const EMPTY_BAR = 3;

/**
 * Both types are inferred from the functions that build the values, so a field added there is in
 * the type at once.
 */
export type DayBucket = ReturnType<typeof dayBucket>;
type Insight = ReturnType<typeof recordInsightData>;

/** A batch's turnover is that of its trades, so it counts only in the tab that hides them. */
const countsAsTurnover = ({ type }: TradingTimelineItem) =>
  type === 'TRADE' || (type === 'EXECUTION_BATCH' && state.recordTab === 'BATCHES');

function dayBucket(date: string, records: TradingTimelineItem[]) {
  // Orders never pass this test. They add to the day's count and proofs but not to its amounts.
  const traded = records.filter(countsAsTurnover);
  // The other side adds zero. A record that is neither BUY nor SELL would be in tradeAmount but in
  // neither of the two side totals.
  const turnover = (side: string) => sumOf(traded, (record) => (record.side === side ? record.amount : 0));
  const proofs = records.map(proofClass);
  return {
    date,
    records,
    count: records.length,
    tradeAmount: sumOf(traded, (record) => record.amount),
    buyAmount: turnover('BUY'),
    sellAmount: turnover('SELL'),
    ready: proofs.filter((proof) => proof === 'READY').length,
    attention: proofs.filter((proof) => proof === 'ATTENTION').length,
  };
}

/** The chart shows the latest days; the totals and the peak cover them all. */
export function recordInsightData(records: readonly TradingTimelineItem[]) {
  // Year-first dates sort correctly as text. UNKNOWN sorts after them, since letters follow
  // digits, so the undated bucket comes last and stays among the days shown. Dates are unique
  // here, so the comparison never meets a tie.
  const buckets = recordsByDay(records)
    .map(([date, day]) => dayBucket(date, day))
    .sort((one, other) => (one.date < other.date ? -1 : 1));
  const shown = buckets.slice(-DAYS_SHOWN);
  const hasAmounts = buckets.some((bucket) => bucket.tradeAmount > 0);
  // With no turnover at all the chart falls back to counts. The chosen metric stays in state and
  // applies again once there are amounts.
  const byAmount = hasAmounts && state.recordChartMetric === 'AMOUNT';
  const measure = (bucket: DayBucket) => (byAmount ? bucket.tradeAmount : bucket.count);
  // Taken over all buckets, so the peak day may lie outside the chart. When days tie, find returns
  // the earliest. With no records there is no bucket to find and the peak is undefined.
  const highest = Math.max(...buckets.map(measure));
  // The scale uses the shown days only, so a higher day that is not drawn cannot flatten the bars.
  // Its floor of 1 keeps the height calculation from dividing by zero.
  return {
    shown,
    hasAmounts,
    byAmount,
    measure,
    scale: Math.max(1, ...shown.map(measure)),
    totalAmount: sumOf(buckets, (bucket) => bucket.tradeAmount),
    ready: sumOf(buckets, (bucket) => bucket.ready),
    peak: buckets.find((bucket) => measure(bucket) === highest),
  };
}

function bar(bucket: DayBucket, { byAmount, measure, scale }: Insight): Markup {
  const value = measure(bucket);
  // With a scale of 2000, a value of 1000 gives 50 percent, 100 gives 5 and is raised to 9, and 0
  // gets the stub of 3.
  const height = value > 0 ? Math.max(LOWEST_BAR, (value / scale) * 100) : EMPTY_BAR;
  const spoken = byAmount ? `成交额 ${yuan(value)}` : `${value} 条记录`;
  return html`
    <button class="trend-bar ${bucket.attention > 0 && 'attention'}" data-record-insight-day="${bucket.date}"
      aria-label="${dayName(bucket.date)}，${spoken}">
      <small>${byAmount ? compactNumber(value) : value}</small>
      <span><i style="height:${height.toFixed(1)}%"></i></span>
      <small>${bucket.date === UNDATED ? '待确认' : bucket.date.slice(5)}</small>
    </button>`;
}

/**
 * Reads the same measure as the bars, so switching the metric can change both the day named and
 * the unit.
 */
function peakText({ peak, byAmount }: Insight): string {
  if (!peak) return '暂无';
  return `${dayName(peak.date)} · ${byAmount ? yuan(peak.tradeAmount) : `${peak.count} 条`}`;
}

/**
 * Returning early on an empty list also keeps the receipt percentage below from dividing by zero.
 */
export function renderRecordInsights(records: readonly TradingTimelineItem[]): Markup | false {
  if (records.length === 0) return false;
  const insight = recordInsightData(records);
  const { shown, byAmount, hasAmounts } = insight;
  // These cover all filtered records, not just the days drawn. One ready proof among three records
  // reads 33%.
  const totals = [
    { label: '当前记录', value: `${records.length} 条` },
    { label: '累计成交', value: yuan(insight.totalAmount) },
    { label: '凭证可核验', value: `${((insight.ready / records.length) * 100).toFixed(0)}%` },
  ];
  return html`
    <section class="card record-insights">
      <header class="split">
        <div><small>当前筛选洞察</small><h3>每日交易趋势</h3><small>最近 ${shown.length} 个有记录日期</small></div>
        <div class="filter-chips">
          <button class="${byAmount ? 'active' : ''}" data-record-chart-metric="AMOUNT" ${!hasAmounts && 'disabled'}>
            成交额
          </button>
          <button class="${byAmount ? '' : 'active'}" data-record-chart-metric="COUNT">记录数</button>
        </div>
      </header>
      ${figures(totals, 'boxed')}
      <div class="trend-bars">${shown.map((bucket) => bar(bucket, insight))}</div>
      <footer class="card-footer">
        <small>峰值日期</small><strong>${peakText(insight)}</strong><small>点击柱形查看当天构成</small>
      </footer>
    </section>`;
}
