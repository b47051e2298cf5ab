/*
 * Builds the page of trading records and keeps its list in step with the search field. A full
 * render filters the records once and hands the same array to the count, the export panel, the
 * insights and the timeline, while the overview, proof summary and counts on tabs and chips come
 * from the period summary in state. Typing a keyword takes a shorter path: it stores the keyword,
 * filters again, and updates the timeline, the visible count and the clear mark in place.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { draw, setText } from '../../../shared/elements.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber, clamp } from '../../../shared/numbers.ts';
import type { TradingRecordsSummary } from '../../answers.ts';
import { type Choice, chips, figures, mark, ring, searchBox, tabs } from '../../kit/blocks.ts';
import { periodPicker } from '../../kit/period.ts';
import { riskTip, servicePage } from '../../kit/shell.ts';
import { state } from '../../state.ts';
import { renderRecordExportReceipt } from './export-receipt.ts';
import { PROOF_NAMES, SIDE_NAMES } from './filter-names.ts';
import { filteredTradingTimeline, renderTradingTimeline, tradingTimelineContent } from './timeline.ts';
import { renderRecordInsights } from './trend.ts';

/**
 * Accepts only summary keys that end in _count, so a misspelt key or an amount field fails to
 * compile.
 */
type Count = Extract<keyof TradingRecordsSummary, `${string}_count`>;

const RISK_TIP =
  '时间线由服务端按当前资金账户聚合；原子批次只向主动成交账户展示。凭证可继续核对委托冻结、逐笔成交、资金持仓分录和计划指纹。';

/** The summary covers the whole period, whatever the filters. */
const countOf = (count: Count) => state.recordSummary[count] ?? 0;

/**
 * Builds a choice whose label carries a number from the summary. The value comes first and is what
 * gets compared with the selected one in state.
 */
const counted = (value: string, label: string, count: Count): Choice => [
  value,
  html`${label}<em class="count">${countOf(count)}</em>`,
];

/**
 * Counts go through countOf, which turns a missing number into 0. The trade balance is money and
 * is formatted as yuan instead.
 */
function overview(): Markup {
  const items = [
    { label: '期间委托', value: countOf('order_count'), note: `${countOf('active_order_count')} 笔活动中` },
    { label: '期间成交', value: countOf('trade_count'), note: `${countOf('execution_batch_count')} 个原子批次` },
    { label: '成交金额', value: yuan(state.recordSummary.trade_balance), note: '按当前查询账期汇总' },
  ];
  return figures(items, 'hero overview');
}

function proofSummary(): Markup {
  const { receipt_coverage_rate, buy_trade_balance, sell_trade_balance } = state.recordSummary;
  // The rate is a fraction: 0.873 becomes 87.3, drawn as that share of the ring and printed as
  // 87%. Clamping keeps an odd rate from giving the ring a value outside 0 to 100.
  const coverage = clamp(asNumber(receipt_coverage_rate) * 100, 0, 100);
  return html`
    <section class="card proof-summary ${countOf('proof_attention_count') > 0 && 'attention'}">
      <div class="coverage">${ring(coverage, '#26756a', '#e5e3df')}<b>${coverage.toFixed(0)}%</b></div>
      <div>
        <small>可信凭证覆盖</small>
        <strong>${countOf('receipt_ready_count')} / ${countOf('receipt_eligible_count')} 笔可直接验账</strong>
        <small>买入 ${yuan(buy_trade_balance)} · 卖出 ${yuan(sell_trade_balance)}</small>
      </div>
      <aside>
        <span class="status-chip muted">${countOf('proof_pending_count')} 待补录</span>
        <span class="status-chip">${countOf('proof_attention_count')} 需关注</span>
      </aside>
    </section>`;
}

/**
 * The codes are more than labels: BATCHES also decides what counts as turnover in the trend chart,
 * and ENTRUSTS whether the order status chips appear. Rename them in all these places together.
 */
function typeTabs(): Markup {
  const options = [
    counted('ALL', '全部', 'timeline_count'),
    counted('ENTRUSTS', '委托', 'order_count'),
    counted('TRADES', '成交', 'trade_count'),
    counted('BATCHES', '原子批次', 'execution_batch_count'),
  ];
  return tabs('data-record-tab', options, state.recordTab);
}

/**
 * With no record left after filtering there is nothing to export, so the button is disabled.
 */
function exportPanel(visible: number): Markup {
  return html`
    <section class="card list-row record-export-panel">
      ${mark('CSV', 'done')}
      <div><strong>导出当前查询</strong><small>服务端按账户和筛选条件重新生成</small></div>
      <button class="small-button" data-export-records ${visible === 0 && 'disabled'}>导出 ${visible} 条</button>
    </section>`;
}

/**
 * The proof counts describe the whole period, so a chip can show a number larger than the list
 * under the other filters.
 */
function filters(): Markup {
  const proofs = [
    counted('ALL', PROOF_NAMES.ALL, 'timeline_count'),
    counted('READY', PROOF_NAMES.READY, 'proof_ready_count'),
    counted('PENDING', PROOF_NAMES.PENDING, 'proof_pending_count'),
    counted('ATTENTION', PROOF_NAMES.ATTENTION, 'proof_attention_count'),
  ];
  // Only the active status carries a number here, and it is part of the plain text rather than a
  // styled count.
  const statuses: Choice[] = [
    ['ALL', '全部状态'],
    ['ACTIVE', `活动中 ${countOf('active_order_count')}`],
    ['FILLED', '全部成交'],
    ['CANCELLED', '已撤单'],
  ];
  // Order status is offered in the orders tab only, while search, side and proof are there in
  // every tab.
  return html`
    ${searchBox('data-record-search', 'data-clear-record-search', state.recordSearch, '搜索拍品、代码、委托号或成交号')}
    ${chips('data-record-direction', Object.entries(SIDE_NAMES), state.recordDirectionFilter)}
    ${chips('data-record-proof', proofs, state.recordProofFilter)}
    ${state.recordTab === 'ENTRUSTS' && chips('data-record-order-filter', statuses, state.recordOrderFilter)}`;
}

/**
 * Filtering once and passing the array on makes the visible count, the export button, the chart
 * and the list agree within one render.
 */
export function renderRecords(): Markup {
  const records = filteredTradingTimeline();
  return servicePage(
    '交易记录',
    html`
      ${overview()}
      ${proofSummary()}
      ${typeTabs()}
      ${periodPicker('record', html`<b data-record-visible-count>${records.length} 条</b>`)}
      ${exportPanel(records.length)}
      ${renderRecordExportReceipt()}
      ${filters()}
      ${renderRecordInsights(records)}
      ${renderTradingTimeline(records)}
      ${riskTip(RISK_TIP)}`,
  );
}

/** Follows the keyword without touching the field that it is typed into. */
export function searchRecords(keyword: string): void {
  // The keyword is stored as typed, and recordFilter trims it on reading. The search box is given
  // this raw value on a full render, so blanks the user typed are not lost.
  state.recordSearch = keyword;
  const records = filteredTradingTimeline();
  // Draws the content only. Using renderTradingTimeline here would nest a second element with the
  // same id inside the first.
  draw('record-timeline', tradingTimelineContent(records));
  // Both stand above the timeline, so a search for the first never walks its records.
  const count = document.querySelector('[data-record-visible-count]');
  const clear = document.querySelector('[data-clear-record-search]');
  if (count) setText(count, `${records.length} 条`);
  // Depends on the raw keyword, so the mark also appears for blanks, which filter nothing but can
  // still be cleared.
  if (clear) setText(clear, keyword ? '×' : '');
}
