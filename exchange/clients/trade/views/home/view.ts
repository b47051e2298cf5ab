/*
 * Renders the home page as a stack of sections under the top bar. Each data section takes what it
 * needs from the shared state at render time, and the buttons name their destination in data
 * attributes instead of attaching handlers. The stock and auction sections are short excerpts,
 * each with a button to the full list.
 */
import { html, type Markup } from '#runtime/markup.ts';
import type { Stock } from '../../answers.ts';
import { emptyState, figures, sectionHeading } from '../../kit/blocks.ts';
import { artifactCover, auctionCard } from '../../kit/covers.ts';
import { changeOf, signedPercent, stockPrice } from '../../kit/format.ts';
import { ICONS } from '../../kit/icons.ts';
import { marketStatus } from '../../kit/live-status.ts';
import { badge, page, riskTip, topbar } from '../../kit/shell.ts';
import { maskable } from '../../lookups.ts';
import { state } from '../../state.ts';

const HOT_STOCKS = 6;
const FEATURED_ACTIVITIES = 2;
const ENDED = '3';

function hero(): Markup {
  return html`
    <section class="hero home-hero">
      <small>AUCTION EXCHANGE</small>
      <h1>东方艺术，<br>一键入藏</h1>
      <p>拍品信息、实时行情与资产交割全程可追溯。</p>
      <footer class="split">
        <span class="market-pill">${marketStatus()}</span>
        <button data-nav="market">进入行情 →</button>
      </footer>
    </section>`;
}

function assetStrip(): Markup {
  // The amounts go through maskable before display; the account in the note does not.
  const { total_asset, available_balance, market_value } = state.funds;
  const amounts = [
    { label: '总资产（元）', value: maskable(total_asset), note: state.account },
    { label: '可用资金', value: maskable(available_balance) },
    { label: '持仓市值', value: maskable(market_value) },
  ];
  return figures(amounts, 'card asset-strip');
}

function quickActions(): Markup {
  // The trade records button names an asset tab, while the other three name a quick action, so
  // they depend on different click attributes.
  return html`
    <section class="card quick-grid">
      <button data-quick="DEPOSIT">${ICONS.deposit}<span>银商转账</span></button>
      <button data-quick="PICKUP">${ICONS.delivery}<span>提货交割</span></button>
      <button data-asset-tab="TRADES">${ICONS.receipt}<span>成交记录</span></button>
      <button data-quick="MESSAGES">${ICONS.message}<span>消息</span>${badge(state.unread)}</button>
    </section>`;
}

function hotCard(stock: Stock): Markup {
  const { percent, tone } = changeOf(stock);
  return html`
    <button class="hot-card" data-stock="${stock.stock_code}">
      ${artifactCover(stock)}
      <strong>${stock.stock_name}</strong>
      <div class="split">
        <b class="${tone}">¥${stockPrice(stock)}</b>
        <small class="${tone}">${signedPercent(percent)}</small>
      </div>
    </button>`;
}

function hotStocks(): Markup {
  // Sorting works in place, so it runs on a copy. Sorting state.stocks itself would change the
  // loaded order that the market list keeps when its filter has no ranking.
  const busiest = [...state.stocks].sort((one, other) => other.business_amount - one.business_amount);
  const seeAll = html`<button class="text-button" data-nav="market">查看全部</button>`;
  return html`
    ${sectionHeading('活跃拍品', '按实时成交活跃度排序', seeAll)}
    <div class="scroller hot-scroll">${busiest.slice(0, HOT_STOCKS).map(hotCard)}</div>`;
}

function auctions(): Markup {
  // Ended activities are dropped before the cut, so they take up no place: with statuses 3, 1, 2
  // and 1, the second and third activities are shown. The cards get a second argument of true,
  // which the discovery page leaves out.
  const cards = state.activities
    .filter((activity) => activity.activity_status !== ENDED)
    .slice(0, FEATURED_ACTIVITIES)
    .map((activity) => auctionCard(activity, true));
  const seeAll = html`<button class="text-button" data-open-discover="AUCTIONS">查看全部</button>`;
  // The heading and its button stay when no activity is left; the placeholder replaces only the
  // cards.
  return html`
    ${sectionHeading('拍卖专场', '限时拍卖与定向预约', seeAll)}
    ${cards.length > 0 ? cards : emptyState('拍', '暂无进行中的专场', '新专场将在这里展示')}`;
}

export function renderHome(): Markup {
  return page(topbar(), html`${hero()}${assetStrip()}${quickActions()}${hotStocks()}${auctions()}${riskTip()}`);
}
