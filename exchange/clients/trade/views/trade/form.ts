/** The values of the trade form, and the requests that they stand for. */

import { asNumber, type Figure } from '../../../shared/numbers.ts';
import { own, type Payload } from '../../api.ts';
import { stockPrice } from '../../kit/format.ts';
import { selectedDetail, selectedListing, stockByCode } from '../../lookups.ts';
import { state } from '../../state.ts';

/** A whole number of at least 1, whatever was typed. */
export const wholeQuantity = (value: Figure) => Math.max(1, Math.floor(asNumber(value)));

export const isSelling = () => state.tradeMode === 'SELL';

export const formQuantity = () => (isSelling() ? state.sellAmount : state.tradeAmount);

const shownPrice = () => stockPrice(stockByCode());

/** Price times quantity of a single trade, before fees. */
export function grossValue(): number {
  return asNumber(isSelling() ? state.sellPrice : selectedListing()?.level_price) * formQuantity();
}

export function clearPreflights(): void {
  state.tradePreflight = null;
  state.sweepPreflight = null;
}

/** Selects an instrument. Prices and checks belong to the one before; the quantities and modes are kept. */
export function resetTradeForm(code: string): void {
  clearPreflights();
  state.preflightLoading = false;
  state.sweepPreflightLoading = false;
  state.selectedCode = code;
  state.selectedOrderNo = '';
  state.sellPrice = '';
  state.sweepMaxPrice = '';
  state.sweepMinPrice = '';
}

/** Lets go of a chosen listing that has left the book. */
export function chooseListing(): void {
  state.selectedOrderNo = selectedListing()?.entrust_no ?? '';
}

export function fillEmptyPrices(): void {
  const best = selectedDetail().depth?.best;
  state.sellPrice ||= shownPrice();
  state.sweepMaxPrice ||= best?.ask_price || shownPrice();
  state.sweepMinPrice ||= best?.bid_price || shownPrice();
}

function orderFields(): Payload {
  return own({ stock_code: stockByCode().stock_code, side: state.tradeMode, amount: formQuantity() });
}

export function preflightPayload(): Payload {
  if (isSelling()) return { ...orderFields(), price: state.sellPrice || shownPrice() };
  const listing = selectedListing();
  return { ...orderFields(), price: listing?.level_price ?? shownPrice(), entrust_no: listing?.entrust_no };
}

export function sweepPreflightPayload(): Payload {
  if (isSelling()) return { ...orderFields(), min_price: state.sweepMinPrice || shownPrice() };
  return { ...orderFields(), max_price: state.sweepMaxPrice || shownPrice() };
}
