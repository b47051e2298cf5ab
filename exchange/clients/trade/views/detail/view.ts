/*
 * Renders the detail page of the selected stock as markup, from the quote at the top down to the
 * trade buttons. renderDetail looks up the stock and its detail once and hands the sections the
 * parts they need, while favourites, alerts and market status are looked up where they are shown.
 * The watchlist, alert and trade buttons carry the stock code in data attributes, as no click
 * handler is attached here.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { signed } from '../../../shared/format.ts';
import type { Stock, Trade } from '../../answers.ts';
import { emptyLine, figures, sectionHeading } from '../../kit/blocks.ts';
import { compactTime } from '../../kit/dates.ts';
import { changeOf, compactNumber, money, moneyMinor, signedPercent, stockPrice, units } from '../../kit/format.ts';
import { marketStatus } from '../../kit/live-status.ts';
import { riskTip, servicePage } from '../../kit/shell.ts';
import { alertsForStock, isFavorite, selectedDetail, stockByCode } from '../../lookups.ts';
import type { StockDetail } from '../../state.ts';
import { bookMarkup, bookSide } from './books.ts';
import { lineChart } from './chart.ts';
import { renderDepthAnalytics } from './depth.ts';

const TRADES_SHOWN = 8;
/**
 * A trade whose otc_prop equals this is shown in the rise tone; every other value gets the fall
 * tone.
 */
const BOUGHT = '0B0';

function quote(stock: Stock): Markup {
  // One calculation supplies both figures and the tone, so the price and its change share a
  // colour.
  const { amount, percent, tone } = changeOf(stock);
  return html`
    <section class="list-row detail-quote">
      <div>
        <strong class="headline ${tone}">${stockPrice(stock)}</strong>
        <span class="${tone}">${signed(amount)} ${signedPercent(percent)}</span>
      </div>
      <small>${stock.stock_code}<br>最新成交价（元）</small>
    </section>`;
}

function tools(code: string): Markup {
  // This flag drives the class, the star and the wording together, so the three cannot disagree.
  const favorite = isFavorite(code);
  const alerts = alertsForStock(code).length;
  return html`
    <div class="button-row detail-tools">
      <button class="${favorite ? 'active' : ''}" data-watchlist-toggle="${code}">
        <i>${favorite ? '★' : '☆'}</i><span>${favorite ? '已加入自选' : '加入自选'}</span>
      </button>
      <button data-price-alert="${code}"><i>♢</i><span>价格提醒${alerts > 0 && ` · ${alerts}`}</span></button>
    </div>`;
}

function chartCard(stock: Stock, closes: number[]): Markup {
  // The tones of the day's high and low are fixed; they do not come from a comparison with the
  // opening price.
  const day = [
    { label: '今开', value: moneyMinor(stock.open_price) },
    { label: '最高', value: moneyMinor(stock.high_price), tone: 'rise' },
    { label: '最低', value: moneyMinor(stock.low_price), tone: 'fall' },
    { label: '成交量', value: compactNumber(stock.business_amount) },
  ];
  return html`
    <section class="card">
      <div class="tabs"><button class="active">日线</button><button>周线</button><button>月线</button></div>
      ${lineChart(closes)}
      ${figures(day)}
    </section>`;
}

function books({ sellBook, buyBook }: StockDetail): Markup {
  const status = html`<span class="market-pill" data-market-status>${marketStatus()}</span>`;
  // The side passed to bookMarkup has to match its book: sellBook goes with SELL and the rise
  // tone, buyBook with BUY and the fall tone.
  return html`
    ${sectionHeading('实时盘口', '价格优先、同价时间优先', status)}
    <section class="card book-grid">
      ${bookSide('卖方挂牌', 'rise', '价格 / 数量', bookMarkup(sellBook, 'SELL'))}
      ${bookSide('买方求购', 'fall', '价格 / 数量', bookMarkup(buyBook, 'BUY'))}
    </section>`;
}

function latestTrades(trades: Trade[]): Markup {
  // Takes the first eight in the order given without sorting, so the wanted trades have to arrive
  // at the front.
  const lines = trades.slice(0, TRADES_SHOWN).map(
    (trade) => html`
      <div class="split">
        <small>${compactTime(trade.business_time)}</small>
        <b class="${trade.otc_prop === BOUGHT ? 'rise' : 'fall'}">${money(trade.business_price)}</b>
        <span>${units(trade.business_amount)}</span>
      </div>`,
  );
  return html`
    ${sectionHeading('最新成交', '今日实时成交记录')}
    <section class="card row-list">${lines.length > 0 ? lines : emptyLine('今日暂无成交')}</section>`;
}

export function renderDetail(): Markup {
  // No code is passed, so the lookup decides which stock is meant. The buttons then use that
  // stock's own code, which keeps them on the item shown.
  const stock = stockByCode();
  const code = stock.stock_code;
  const detail = selectedDetail();
  const content = html`
    ${quote(stock)}
    ${tools(code)}
    ${chartCard(stock, detail.closes)}
    ${renderDepthAnalytics(detail.depth)}
    ${books(detail)}
    ${latestTrades(detail.trades)}
    ${riskTip()}
    <div class="trade-dock">
      <button class="primary-button green" data-open-trade="SELL" data-code="${code}">卖出挂牌</button>
      <button class="primary-button red" data-open-trade="BUY" data-code="${code}">买入摘牌</button>
    </div>`;
  // An empty name falls back to a general title, so the header is not blank.
  return servicePage(stock.stock_name || '拍品详情', content, 'market');
}
