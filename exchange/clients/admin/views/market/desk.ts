/*
 * Draws the market desk for one instrument: quote strip, price chart, depth chart, both order
 * books and latest trades. renderDesk fills these areas from a snapshot, and renderEmptyDesk puts
 * placeholders into the same areas when there is none. Each call replaces every area, so switching
 * instruments leaves nothing old on screen; an area added to one function belongs in the other
 * too. Nothing is kept between calls.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { draw, setText } from '../../../shared/elements.ts';
import { number, signed } from '../../../shared/format.ts';
import { shareOfLargest, sumOf } from '../../../shared/numbers.ts';
import { bar, chartEmpty } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { money } from '../../frame/format.ts';
import type { MarketSnapshot } from '../../frame/store.ts';
import { priceChart } from './price-chart.ts';

type Book = MarketSnapshot['buyBook'];
type Side = 'buy' | 'sell';

const DEPTH_LEVELS = 4;
const BOOK_ENTRIES = 7;
const LATEST_TRADES = 9;
const SHORTEST_BAR_PERCENT = 3;
const SIDE_NAMES = { buy: '买', sell: '卖' };

const TRADE_COLUMNS: Columns<MarketSnapshot['trades'][number]> = {
  时间: (trade) => trade.business_time || '—',
  价格: (trade) => `¥${trade.business_price}`,
  数量: (trade) => number(trade.business_amount),
  成交额: (trade) => `¥${trade.business_balance}`,
};

function quoteMain(name: string, price: string, line: string, tone = ''): Markup {
  return html`<div class="quote-main"><span>${name}</span><strong class="${tone}">${price}</strong><small>${line}</small></div>`;
}

function quoteFigure(label: string, value: string, tone = ''): Markup {
  return html`<div class="quote-figure"><span>${label}</span><strong class="${tone}">${value}</strong></div>`;
}

function renderQuoteStrip({ instrument, buyBook, sellBook, trades }: MarketSnapshot): void {
  const { last_price: last, last_close_price: close } = instrument;
  // A missing or zero previous close gives 0 instead of a division by zero. With last 1050 and
  // close 1000 the change is 5%.
  const change = close ? ((last - close) / close) * 100 : 0;
  // No change counts as rising, so 0% takes the positive tone.
  const isRising = change >= 0;
  // Adds up the whole book, not just the levels or entries drawn further down.
  const volumeOf = (book: Book) => number(sumOf(book, (order) => order.amount));
  draw('quote-strip', [
    quoteMain(
      `${instrument.otc_name} · ${instrument.stock_code}`,
      money(last),
      `${signed(change)}% · 昨收 ${money(close)}`,
      isRising ? 'positive' : 'negative',
    ),
    quoteFigure('买盘数量', volumeOf(buyBook), 'positive'),
    quoteFigure('卖盘数量', volumeOf(sellBook), 'negative'),
    quoteFigure('累计成交量', number(instrument.total_amount)),
    quoteFigure('最近成交额', money(sumOf(trades, (trade) => Number(trade.business_balance) * 100))),
  ]);
}

/**
 * The caption and the chart are set in both branches, so the waiting text disappears once there
 * are trades.
 */
function renderPriceChart({ quotePoints, instrument }: MarketSnapshot): void {
  if (quotePoints.length === 0) {
    setText('price-chart-caption', '等待首笔成交');
    draw('price-chart', chartEmpty(`暂无成交轨迹 · 当前基准价 ${money(instrument.last_price)}`));
    return;
  }
  setText('price-chart-caption', `${quotePoints.length} 个真实成交点`);
  draw('price-chart', priceChart(quotePoints, instrument.otc_name));
}

/** One level for each price, best first. */
function aggregateDepth(book: Book): { price: string; amount: number }[] {
  // A Map keeps keys in the order they were first added, so the levels are best first only because
  // the book already is. Orders of 5 and 3 at 10.00 followed by 2 at 9.90 give 10.00 with 8, then
  // 9.90 with 2. Prices are compared as text.
  const amounts = new Map<string, number>();
  for (const { level_price, amount } of book)
    amounts.set(level_price, (amounts.get(level_price) ?? 0) + Number(amount));
  return [...amounts].map(([price, amount]) => ({ price, amount }));
}

function renderDepthChart({ buyBook, sellBook }: MarketSnapshot): void {
  // Merging comes before the cut to four: slicing the raw orders first could leave fewer levels
  // with incomplete amounts. The label counts from 1, so the best bid is 买 1.
  const levelsOf = (book: Book, side: Side) =>
    aggregateDepth(book)
      .slice(0, DEPTH_LEVELS)
      .map((level, index) => ({ ...level, side, label: `${SIDE_NAMES[side]} ${index + 1}` }));
  const levels = [...levelsOf(buyBook, 'buy'), ...levelsOf(sellBook, 'sell')];
  // Both sides share one scale, which makes a buy bar comparable with a sell bar.
  const widthOf = shareOfLargest(levels, ({ amount }) => amount);
  const rows = levels.map(
    (level) => html`<div class="depth-row ${level.side}">
      <span>${level.label}</span><strong>¥${level.price}</strong>
      ${bar(Math.max(SHORTEST_BAR_PERCENT, widthOf(level)), level.side)}<span>${number(level.amount)}</span>
    </div>`,
  );
  draw('depth-chart', rows.length > 0 ? rows : chartEmpty('暂无盘口深度'));
}

/**
 * Shows single orders, not merged levels, so two orders at one price take two rows. Each row
 * carries its order number in data-book-order.
 */
function renderBook(side: Side, book: Book): void {
  const entries = book.slice(0, BOOK_ENTRIES).map(
    (order) => html`<button type="button" class="book-row ${side}" data-book-order="${order.entrust_no}">
      <strong>¥${order.level_price}</strong><span>${number(order.amount)} 份</span><small>${order.fund_account}</small>
    </button>`,
  );
  draw(`${side}-book`, entries.length > 0 ? entries : chartEmpty(side === 'buy' ? '暂无买盘' : '暂无卖盘'));
}

/**
 * Passing empty books reuses renderBook's own placeholders for the two sides.
 */
export function renderEmptyDesk(): void {
  draw('quote-strip', quoteMain('拍卖行情', '请选择拍品', '读取实时订单簿与成交数据'));
  setText('price-chart-caption', '');
  draw('price-chart', chartEmpty('正在等待行情数据'));
  draw('depth-chart', chartEmpty('暂无盘口数据'));
  renderBook('buy', []);
  renderBook('sell', []);
  drawTable('market-trades', { columns: TRADE_COLUMNS, rows: [], empty: '暂无成交' });
}

export function renderDesk(market: MarketSnapshot): void {
  renderQuoteStrip(market);
  renderPriceChart(market);
  renderDepthChart(market);
  renderBook('buy', market.buyBook);
  renderBook('sell', market.sellBook);
  // Limits the table only; the turnover in the quote strip is summed over all trades in the
  // snapshot.
  const rows = market.trades.slice(0, LATEST_TRADES);
  drawTable('market-trades', { columns: TRADE_COLUMNS, rows, empty: '该拍品暂无成交' });
}
