import type { Figure } from '../shared/numbers.ts';
import type { Address, Listing, PriceAlert, Stock } from './answers.ts';
import { money } from './kit/format.ts';
import { type StockDetail, state } from './state.ts';

const NO_STOCK: Stock = {
  stock_code: '',
  stock_name: '',
  otc_name: '',
  last_price: '',
  match_price: 0,
  close_price: 0,
  open_price: 0,
  high_price: 0,
  low_price: 0,
  change_price: 0,
  business_amount: 0,
  status: 0,
};
export const NO_DETAIL: StockDetail = { sellBook: [], buyBook: [], trades: [], closes: [] };

const isSameCode = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/** The instrument of a code, else the first one listed. */
export function stockByCode(code = state.selectedCode): Stock {
  return state.stocks.find((stock) => stock.stock_code === code) ?? state.stocks[0] ?? NO_STOCK;
}

/** The code itself for an instrument that is not listed. */
export function instrumentName(code: string): string {
  return state.stocks.find((stock) => stock.stock_code === code)?.stock_name || code;
}

export function selectedDetail(): StockDetail {
  return state.stockDetails.get(stockByCode().stock_code) ?? NO_DETAIL;
}

/** The sell listing that a single buy would take. */
export function selectedListing(): Listing | undefined {
  const { sellBook } = selectedDetail();
  return sellBook.find((listing) => listing.entrust_no === state.selectedOrderNo) ?? sellBook[0];
}

export function availablePosition(code = state.selectedCode): { enable_amount: number; current_amount: number } {
  return state.positions.find((position) => position.stock_code === code) ?? { enable_amount: 0, current_amount: 0 };
}

export function isFavorite(stockCode: string): boolean {
  return state.watchlist.some((item) => isSameCode(item.stock_code, stockCode));
}

export function alertsForStock(stockCode: string, status = 'ACTIVE'): PriceAlert[] {
  return state.priceAlerts.filter(
    (alert) => isSameCode(alert.stock_code, stockCode) && (status === 'ALL' || alert.status === status),
  );
}

export function isSweepMode(): boolean {
  return (state.tradeMode === 'BUY' ? state.buyExecutionMode : state.sellExecutionMode) === 'SWEEP';
}

/** Whether the current view is one that shows the selected instrument's books. */
export const showsInstrument = () => state.view === 'detail' || state.view === 'trade';

export function teamWorkspaceData() {
  return state.teamWorkspace?.available ? state.teamWorkspace.workspace : undefined;
}

export const contactOf = (address?: Address) => address?.contector || address?.contactor || '';

/** The names of the regions chosen in the address editor. */
export function addressRegionPath(): string {
  const { provinces, cities, counties, streets } = state.regionCatalog;
  const { province, city, county, street } = state.addressRegion;
  return [provinces[province], cities[city], counties[county], streets[street]].filter(Boolean).join(' / ');
}

/** One of the account's totals, which the member can hide from onlookers. */
export const maskable = (amount: Figure) => (state.assetVisible ? money(amount) : '****');
