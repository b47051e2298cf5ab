/*
 * Renders the market page: the overview, the member's own counts, the search box, the filter chips
 * and the quote list. Keyword and filter both live in the shared state, and filteredStocks applies
 * them together whenever the rows are built. The rows sit in their own container, so a search can
 * redraw them without rendering the rest of the page.
 */
import { html, type Markup, rowList } from '#runtime/markup.ts';
import { draw } from '../../../shared/elements.ts';
import { matchesKeyword } from '../../../shared/filters.ts';
import { signed } from '../../../shared/format.ts';
import type { Stock } from '../../answers.ts';
import { type Choice, chips, emptyState, figures, searchBox } from '../../kit/blocks.ts';
import { changeOf, compactUnits, signedPercent, stockPrice } from '../../kit/format.ts';
import { badge, page, riskTip, topbar } from '../../kit/shell.ts';
import { alertsForStock, isFavorite } from '../../lookups.ts';
import { type State, state } from '../../state.ts';
import { marketOverviewMarkup } from './overview.ts';

/**
 * Both parts are optional, so a filter may select, rank, do both or do neither.
 */
interface Filter {
  keeps?(stock: Stock): boolean;
  /** Highest first; without it the loaded order stays. */
  rankBy?(stock: Stock): number;
}

const percentOf = (stock: Stock) => changeOf(stock).percent;

/**
 * The Record type demands an entry for each value of marketFilter, so a new filter value does not
 * compile until it is added here. RISE leaves out unchanged stocks, since 0 is not above 0.
 */
const FILTERS: Record<State['marketFilter'], Filter> = {
  ALL: {},
  FAVORITES: { keeps: (stock) => isFavorite(stock.stock_code) },
  ACTIVE: { rankBy: (stock) => stock.business_amount },
  RISE: { keeps: (stock) => percentOf(stock) > 0, rankBy: percentOf },
  PRICE: { rankBy: (stock) => stock.match_price },
};

function filteredStocks(): Stock[] {
  // A missing part becomes neutral: each stock is kept, and each gets rank 0.
  const { keeps = () => true, rankBy = () => 0 } = FILTERS[state.marketFilter];
  // The filter call returns a new array, so the sort leaves state.stocks alone. Sorting is stable,
  // so equal ranks keep the loaded order: ranks 2, 5, 5 become 5, 5, 2 with the fives in their old
  // sequence, and all-zero ranks change nothing.
  return state.stocks
    .filter((stock) => matchesKeyword(state.marketSearch, [stock.stock_code, stock.stock_name]) && keeps(stock))
    .sort((one, other) => rankBy(other) - rankBy(one));
}

function quoteRow(stock: Stock): Markup {
  const code = stock.stock_code;
  const { amount, percent, tone } = changeOf(stock);
  const favorite = isFavorite(code);
  // The star is a sibling of the row button, not inside it, because HTML does not allow a button
  // within a button.
  return html`
    <div class="market-row ${favorite && 'favorite'}">
      <button class="list-row" data-stock="${code}">
        <div>
          <strong>${stock.stock_name}</strong>
          <small>${code} · 成交 ${compactUnits(stock.business_amount)}</small>
        </div>
        <div class="trailing"><b class="${tone}">${stockPrice(stock)}</b><small>${signed(amount)}</small></div>
        <span class="change-badge ${tone}">${signedPercent(percent)}</span>
      </button>
      <button class="watch-star" data-watchlist-toggle="${code}" aria-label="${favorite ? '取消自选' : '加入自选'}">
        ${favorite ? '★' : '☆'}${badge(alertsForStock(code).length)}
      </button>
    </div>`;
}

function marketRowsMarkup(): Markup {
  const stocks = filteredStocks();
  if (stocks.length > 0) return html`<div class="card row-list market-list">${rowList(stocks.map(quoteRow))}</div>`;
  // Reached when no row is left, so an empty favourites list gets a hint about the star instead of
  // advice on keywords.
  if (state.marketFilter === 'FAVORITES') return emptyState('☆', '暂无自选拍品', '在行情列表或拍品详情中点亮星标');
  return emptyState('行', '没有匹配的拍品', '请调整搜索关键词或筛选条件');
}

function preferences(): Markup {
  // Alerts that were triggered or cancelled stay in state.priceAlerts, so they are filtered out
  // before counting.
  const activeAlerts = state.priceAlerts.filter((alert) => alert.status === 'ACTIVE');
  const counts = [
    { label: '我的自选', value: `${state.watchlist.length} 件拍品` },
    { label: '有效提醒', value: `${activeAlerts.length} 条` },
  ];
  return html`<section class="card">${figures(counts)}<small>星标与提醒仅在账户 ${state.account} 下生效</small></section>`;
}

export function renderMarket(): Markup {
  // Built at each render because one label contains the current watchlist size.
  const filters: Choice[] = [
    ['ALL', '全部'],
    ['FAVORITES', `自选 ${state.watchlist.length}`],
    ['ACTIVE', '活跃'],
    ['RISE', '领涨'],
    ['PRICE', '价格'],
  ];
  const content = html`
    ${marketOverviewMarkup()}
    ${preferences()}
    ${searchBox('data-market-search', 'data-clear-search', state.marketSearch, '搜索拍品名称或代码')}
    ${chips('data-market-filter', filters, state.marketFilter)}
    <div id="market-rows">${marketRowsMarkup()}</div>
    ${riskTip('行情价格仅代表当前本地测试交易环境；价格提醒由本地成交价触发，不构成任何投资建议。')}`;
  return page(topbar('行情中心'), content);
}

export function searchMarket(text: string): void {
  // Stored before drawing, because the rows read the keyword from the state. Only the rows
  // container is redrawn, so the search box being typed in is not replaced and keeps its focus.
  state.marketSearch = text;
  draw('market-rows', marketRowsMarkup());
}
