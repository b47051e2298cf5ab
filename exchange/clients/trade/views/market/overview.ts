/** The market at a glance, above the quote list. */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber } from '../../../shared/numbers.ts';
import type { MarketOverview } from '../../answers.ts';
import { type Choice, emptyLine, figures, sectionHeading, tabs } from '../../kit/blocks.ts';
import { compactTime } from '../../kit/dates.ts';
import { changeTone, compactUnits, signedPercent, signTone } from '../../kit/format.ts';
import { liveStatusMarkup } from '../../kit/live-status.ts';
import { state } from '../../state.ts';

/**
 * Fields may be absent, so the sections read them through optional chaining or defaults and can
 * render without them.
 */
type Overview = Partial<MarketOverview>;
/**
 * Taken from the gainers list but used for the rows of all three rankings, so their elements have
 * to share this shape.
 */
type RankedStock = MarketOverview['rankings']['gainers'][number];

const RANKED_SHOWN = 5;
const TAPE_LENGTH = 3;
/** The average change, in percent, within which the market counts as calm. */
const CALM_BAND = 0.5;

/**
 * The keys are the tab values held in state.marketRankTab, and list names the matching field of
 * overview.rankings. The const assertion keeps those names as literal types, which the indexing in
 * rankings relies on.
 */
const RANKINGS = {
  ACTIVE: { label: '成交热门', list: 'most_active', whenEmpty: '今日暂无活跃拍品' },
  GAINERS: { label: '领涨排行', list: 'gainers', whenEmpty: '当前暂无上涨拍品' },
  LOSERS: { label: '跌幅排行', list: 'losers', whenEmpty: '当前暂无下跌拍品' },
} as const;
/**
 * Derived from the table, so a ranking added there gets its tab without a second edit, in the
 * order of the table.
 */
const RANKING_TABS = Object.entries(RANKINGS).map(([value, { label }]): Choice => [value, label]);

/**
 * The cockpit and the temperature card both take their counts from here, so they treat an absent
 * breadth alike: asNumber then receives undefined for each figure.
 */
function breadthOf({ breadth }: Overview) {
  return {
    enabled: asNumber(breadth?.enabled_count),
    rising: asNumber(breadth?.rising_count),
    flat: asNumber(breadth?.flat_count),
    falling: asNumber(breadth?.falling_count),
    average: asNumber(breadth?.average_change_percent),
  };
}

function cockpit(overview: Overview): Markup {
  const { market, totals } = overview;
  const { enabled, rising, flat, falling, average } = breadthOf(overview);
  // The rising and falling counts share one figure, so its value is markup with a tone on each
  // number instead of plain text.
  const metrics = [
    { label: '活动委托', value: asNumber(totals?.active_order_count), note: compactUnits(totals?.active_order_amount) },
    {
      label: '上涨 / 下跌',
      value: html`<b class="rise">${rising}</b><span>/</span><b class="fall">${falling}</b>`,
      note: `${flat} 家平盘`,
    },
    { label: '平均涨跌', value: signedPercent(average), tone: signTone(average), note: `${enabled} 件交易中` },
  ];
  return html`
    <section class="hero market-cockpit">
      <header class="list-row">
        <i class="market-dot ${market?.open && 'open'}"></i>
        <div>
          <strong>${market?.open ? '交易进行中' : '当前休市'}</strong>
          <small>${market?.business_date} · ${market?.current_time}</small>
        </div>
        ${liveStatusMarkup()}
      </header>
      <div class="stack">
        <small>今日成交额</small>
        <strong class="headline">${yuan(totals?.trade_balance)}</strong>
        <small>${asNumber(totals?.trade_count)} 笔 · ${compactUnits(totals?.trade_amount)}</small>
      </div>
      ${figures(metrics)}
    </section>`;
}

/**
 * Both comparisons are strict, so the edges count as calm: 0.6 gives 偏强, while 0.5 and -0.5 give
 * 平稳 and -0.6 gives 偏弱.
 */
function temperatureWord(average: number): string {
  if (average > CALM_BAND) return '偏强';
  return average < -CALM_BAND ? '偏弱' : '平稳';
}

function temperature(overview: Overview): Markup {
  const { enabled, rising, flat, falling, average } = breadthOf(overview);
  // The width is the count's share of the enabled stocks: 30 of 120 gives 25.00%. The divisor is
  // at least 1, so with no enabled stocks a count of 0 gives 0.00% instead of NaN.
  const segment = (tone: string, count: number) =>
    html`<i class="${tone}" style="width:${((count / Math.max(1, enabled)) * 100).toFixed(2)}%"></i>`;
  // The word depends on the calm band, but the tone is worked out from the average itself, so the
  // two are chosen by separate rules.
  const word = html`<strong class="${signTone(average)}">${temperatureWord(average)}</strong>`;
  return html`
    <section class="card">
      ${sectionHeading('市场温度', '最新价相对昨收的全市场分布', word)}
      <div class="breadth-track">${segment('rise', rising)}${segment('flat', flat)}${segment('fall', falling)}</div>
      <footer class="split">
        <small class="rise">上涨 ${rising}</small><small>平盘 ${flat}</small><small class="fall">下跌 ${falling}</small>
      </footer>
    </section>`;
}

/**
 * The index comes from map and starts at 0, so the shown rank adds 1. It is the position in the
 * displayed list, not a rank sent with the stock.
 */
function rankRow(stock: RankedStock, index: number): Markup {
  return html`
    <button class="rank-row" data-stock="${stock.stock_code}">
      <i class="ordinal">${index + 1}</i>
      <div class="stack">
        <strong>${stock.otc_name || stock.stock_code}</strong>
        <small>${stock.stock_code} · ${stock.today_trade_count} 笔成交</small>
      </div>
      <div class="rank-price">
        <b>${yuan(stock.last_price)}</b>
        <small>成交额 ${yuan(stock.today_trade_balance)}</small>
      </div>
      <em class="${changeTone(stock.change_percent)}">${signedPercent(stock.change_percent)}</em>
    </button>`;
}

function rankings(overview: Overview): Markup {
  const { list, whenEmpty } = RANKINGS[state.marketRankTab];
  // An absent ranking becomes an empty list and ends in the placeholder of the chosen tab. The
  // order is kept as received; only the length is cut here.
  const ranked = (overview.rankings?.[list] ?? []).slice(0, RANKED_SHOWN);
  return html`
    <section class="card">
      ${sectionHeading('实时排行', '按本地账本当日成交与行情排序')}
      ${tabs('data-market-rank', RANKING_TABS, state.marketRankTab)}
      <div class="row-list">${ranked.length > 0 ? ranked.map(rankRow) : emptyLine(whenEmpty)}</div>
    </section>`;
}

/**
 * The default turns an absent list into an empty one, which leads to the placeholder. Otherwise
 * the first three trades are shown in the order received.
 */
function tape({ recent_trades = [] }: Overview): Markup {
  const lines = recent_trades.slice(0, TAPE_LENGTH).map(
    (trade) => html`
      <button class="list-row" data-stock="${trade.stock_code}">
        <small>${compactTime(trade.business_time)}</small>
        <div>${trade.otc_name || trade.stock_code}</div>
        <b>${yuan(trade.business_price)} × ${trade.business_amount}</b>
      </button>`,
  );
  return html`
    <section class="card market-tape">
      ${sectionHeading('最新成交', undefined, html`<span class="status-chip rise">LIVE</span>`)}
      <div class="row-list">${lines.length > 0 ? lines : emptyLine('今日成交产生后将在这里实时滚动')}</div>
    </section>`;
}

export function marketOverviewMarkup(): Markup {
  // Read once and handed to all four sections, so they describe the same data.
  const overview = state.marketOverview;
  return html`${cockpit(overview)}${temperature(overview)}${rankings(overview)}${tape(overview)}`;
}
