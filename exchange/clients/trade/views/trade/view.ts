/*
 * Draws the trade page as markup from the shared state. renderTrade lets the form settle its
 * listing, looks up the current stock once and hands it to the stock strip and the quote card. The
 * tabs and the trade panel take the side and mode from the state themselves. No clicks are handled
 * here: the data attributes on the buttons and tabs carry the values that a handler needs.
 */
import { html, type Markup } from '#runtime/markup.ts';
import type { Stock } from '../../answers.ts';
import { type Choice, tabs } from '../../kit/blocks.ts';
import { changeOf, compactUnits, signedPercent, stockPrice } from '../../kit/format.ts';
import { page, riskTip, topbar } from '../../kit/shell.ts';
import { sideOf } from '../../kit/vocabulary.ts';
import { stockByCode } from '../../lookups.ts';
import { state } from '../../state.ts';
import { chooseListing, isSelling } from './form.ts';
import { renderTradePanel } from './panels.ts';

/**
 * The strip takes this many stocks from the front of the list. A current stock further down has no
 * button there, but still gets its quote card.
 */
const SWITCHABLE_STOCKS = 12;

const mode = (value: string, title: string, note: string): Choice => [
  value,
  html`<strong>${title}</strong><small>${note}</small>`,
];

const SIDES: Choice[] = [
  ['BUY', '买入摘牌'],
  ['SELL', '卖出'],
];
/**
 * 'SWEEP' occurs on both sides, while the other mode is 'SINGLE' for buying and 'LIST' for
 * selling, so one list cannot serve both.
 */
const BUY_MODES = [mode('SINGLE', '单笔摘牌', '指定一笔挂牌'), mode('SWEEP', '多档连续', '按最优价跨档成交')];
const SELL_MODES = [mode('LIST', '卖出挂牌', '冻结持仓等待摘牌'), mode('SWEEP', '多档即时', '按最优买价跨档成交')];

/**
 * The active button is found by object identity, so `current` has to be the very object held in
 * `state.stocks`; a copy with the same code would leave every button unmarked.
 */
function switcher(current: Stock): Markup {
  const entries = state.stocks.slice(0, SWITCHABLE_STOCKS).map(
    (stock) => html`
      <button class="stack ${stock === current && 'active'}" data-trade-stock="${stock.stock_code}">
        <strong>${stock.stock_name}</strong>
        <small class="${changeOf(stock).tone}">${stockPrice(stock)}</small>
      </button>`,
  );
  return html`<div class="scroller stock-switcher">${entries}</div>`;
}

function quoteCard(stock: Stock): Markup {
  const { percent, tone } = changeOf(stock);
  return html`
    <section class="hero trade-quote">
      <div class="stack">
        <small>${stock.stock_code} · 最新价</small>
        <strong class="headline">¥${stockPrice(stock)}</strong>
      </div>
      <span class="${tone}">${signedPercent(percent)}<br>成交 ${compactUnits(stock.business_amount)}</span>
    </section>`;
}

/**
 * Each side keeps its mode in a field of its own, so drawing one side leaves the other's choice as
 * it was.
 */
function modeTabs(): Markup {
  if (isSelling()) return tabs('data-sell-execution', SELL_MODES, state.sellExecutionMode);
  return tabs('data-buy-execution', BUY_MODES, state.buyExecutionMode);
}

export function renderTrade(): Markup {
  // Called for its effect alone, and therefore before any markup is built from the state.
  chooseListing();
  const stock = stockByCode();
  const content = html`
    ${switcher(stock)}
    ${quoteCard(stock)}
    <section class="card trade-form ${sideOf(state.tradeMode).variant}">
      ${tabs('data-trade-mode', SIDES, state.tradeMode)}
      ${modeTabs()}
      ${renderTradePanel()}
    </section>
    ${riskTip()}`;
  return page(topbar('交易中心'), content);
}
