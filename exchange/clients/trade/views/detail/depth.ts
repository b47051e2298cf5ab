/*
 * Renders the market depth card: best prices, buying against selling pressure, both sides of the
 * book and the account's own orders. renderDepthAnalytics passes the same depth object to each
 * section, and each section picks out its own parts. Everything shown comes from that argument; no
 * state is read or kept here.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber, clamp } from '../../../shared/numbers.ts';
import type { Depth } from '../../answers.ts';
import { figures, progressBar, statusChip } from '../../kit/blocks.ts';
import { compactUnits } from '../../kit/format.ts';
import { bookSide, depthLevelMarkup } from './books.ts';

/**
 * Any part may be absent, so each reader needs optional access and a fallback of its own.
 */
type KnownDepth = Partial<Depth>;

const PRESSURE_TONES: Record<string, string> = {
  BUY_HEAVY: 'buy',
  BUY_ONLY: 'buy',
  SELL_HEAVY: 'sell',
  SELL_ONLY: 'sell',
};

/**
 * Tests truthiness, so null, undefined and an empty string give the dash, while the string 0 is
 * still formatted as a price.
 */
const priceOrDash = (price: string | null | undefined) => (price ? yuan(price) : '—');

function heading({ pressure, liquidity }: KnownDepth): Markup {
  // A missing pressure is looked up as EMPTY, which has no entry in the table, so it ends as
  // balanced like any other unlisted code.
  const tone = PRESSURE_TONES[pressure?.code ?? 'EMPTY'] ?? 'balanced';
  return html`
    <header class="list-row">
      <div><small class="kicker">MARKET DEPTH</small><h2>盘口流动性</h2></div>
      <div class="trailing">
        ${statusChip({ label: pressure?.label ?? '暂无深度', tone })}
        <small>${liquidity?.label ?? '暂无流动性'}</small>
      </div>
    </header>`;
}

function spreadNote({ best }: KnownDepth): string {
  // Without a numeric spread the book is described as one-sided. Otherwise 1.234 becomes 1.23%,
  // with the crossing note added when best.crossed is set.
  if (typeof best?.spread_percent !== 'number') return '单边盘口';
  return `${best.spread_percent.toFixed(2)}%${best.crossed ? ' · 价格交叉' : ''}`;
}

function bestPrices(depth: KnownDepth): Markup {
  const { best } = depth;
  const prices = [
    { label: '买一', value: priceOrDash(best?.bid_price), tone: 'rise' },
    { label: '卖一', value: priceOrDash(best?.ask_price), tone: 'fall' },
    { label: '买卖价差', value: priceOrDash(best?.spread), note: spreadNote(depth) },
  ];
  return figures(prices, 'boxed');
}

function pressureGauge({ pressure, totals }: KnownDepth): Markup {
  // With no pressure figure the gauge sits at 50. Clamping keeps the sell share, computed as 100
  // minus this, from going below zero or above 100.
  const buyShare = clamp(pressure?.buy_share_percent ?? 50, 0, 100);
  // A negative value brings its own minus from toFixed, so only the plus has to be added: 12.34
  // shows as +12.3%.
  const imbalance = asNumber(pressure?.imbalance_percent);
  return html`
    <div class="depth-pressure">
      <header class="split">
        <b class="rise">买盘力量 ${buyShare.toFixed(0)}%</b>
        <b class="fall">卖盘 ${(100 - buyShare).toFixed(0)}%</b>
      </header>
      ${progressBar(buyShare)}
      <footer class="split">
        <small>委买 ${compactUnits(totals?.buy.amount)}</small>
        <small>力量差 ${imbalance > 0 && '+'}${imbalance.toFixed(1)}%</small>
        <small>委卖 ${compactUnits(totals?.sell.amount)}</small>
      </footer>
    </div>`;
}

function levels({ books, totals }: KnownDepth): Markup {
  const orders = (count: number | undefined) => `${asNumber(count)} 笔`;
  // Missing books become empty lists, which depthLevelMarkup answers with the no-orders line.
  return html`
    <div class="book-grid">
      ${bookSide('卖方深度', 'fall', orders(totals?.sell.order_count), depthLevelMarkup(books?.sells ?? [], 'SELL'))}
      ${bookSide('买方深度', 'rise', orders(totals?.buy.order_count), depthLevelMarkup(books?.buys ?? [], 'BUY'))}
    </div>`;
}

function ownOrdersNote({ own_orders: own }: KnownDepth): string {
  const count = own ? own.buy_order_count + own.sell_order_count : 0;
  // A missing own already gives a count of 0, but TypeScript needs the !own test before own can be
  // read below.
  if (!own || count === 0) return '当前账户未占用此盘口';
  return `当前账户自有挂单 ${count} 笔，共 ${compactUnits(own.buy_amount + own.sell_amount)}`;
}

export function renderDepthAnalytics(depth: KnownDepth = {}): Markup {
  // These amounts arrive already computed; nothing is deducted here, and the notes only explain
  // them.
  const executable = [
    { label: '买入可摘牌', value: compactUnits(depth.executable?.buy_amount), tone: 'rise', note: '卖盘扣除自有委托' },
    { label: '卖出可成交', value: compactUnits(depth.executable?.sell_amount), tone: 'fall', note: '买盘扣除自有委托' },
  ];
  return html`
    <section class="card depth-card">
      ${heading(depth)}
      ${bestPrices(depth)}
      ${pressureGauge(depth)}
      ${levels(depth)}
      ${figures(executable, 'boxed')}
      <footer class="stack">
        <span>${ownOrdersNote(depth)}</span>
        <small>聚合同价活动委托 · 实时更新 · 已排除自成交</small>
      </footer>
    </section>`;
}
