import type { InstrumentRow } from '../db/schema/instruments.ts';
import { invariant } from '../domain/errors.ts';
import { divideHalfUp, money } from '../domain/money.ts';

/** The prices at which an instrument may trade, both ends included. */
interface PriceBand {
  lower: number;
  upper: number;
}

type BandTerms = Pick<InstrumentRow, 'last_close_price' | 'otc_percent'>;
export type FeeTerms = Pick<InstrumentRow, 'commission_rate_ppm' | 'min_fee'>;

const MILLION = 1_000_000n;

/** ⌊amount × fraction⌋, with the fraction taken as the decimal that was typed: as doubles, 6600 × 1.15 is below 7590. */
function wholeShareOf(amount: number, fraction: number): number {
  const [mantissa = '', exponent = '0'] = String(fraction).split('e');
  const [whole = '', decimals = ''] = mantissa.split('.');
  const scale = 10n ** BigInt(decimals.length - Number(exponent));
  return Number((BigInt(amount) * BigInt(whole + decimals)) / scale);
}

export function priceBand({ last_close_price: close, otc_percent: fraction }: BandTerms): PriceBand {
  const reach = wholeShareOf(close, fraction);
  return { lower: Math.max(1, close - reach), upper: close + reach };
}

/** The band as money text when the price lies outside it; otherwise nothing. */
export function breachedBand(terms: BandTerms, price: number): { lower: string; upper: string } | undefined {
  const { lower, upper } = priceBand(terms);
  return price < lower || price > upper ? { lower: money(lower), upper: money(upper) } : undefined;
}

export function ensureWithinOrderLimit({ max_order_amount: limit }: InstrumentRow, quantity: number): void {
  invariant(quantity <= limit, 'ORDER_AMOUNT_LIMIT', `单笔数量不能超过 ${limit}`, 409);
}

export function validateOrderRisk(instrument: InstrumentRow, quantity: number, price: number): void {
  ensureWithinOrderLimit(instrument, quantity);
  const band = breachedBand(instrument, price);
  invariant(!band, 'PRICE_OUT_OF_RANGE', `委托价格必须在 ${band?.lower} 至 ${band?.upper} 之间`, 409, band);
}

/** What one side pays on one fill. */
export function calculateFee(notional: number, terms: FeeTerms): number {
  return Math.max(terms.min_fee, divideHalfUp(BigInt(notional) * BigInt(terms.commission_rate_ppm), MILLION));
}

/** The largest quantity up to `most` whose notional and fee fit the cash. */
export function affordableQuantity(cash: number, price: number, most: number, terms: FeeTerms): number {
  let low = 0;
  let high = Math.min(most, Math.floor(cash / price));
  while (low < high) {
    const middle = low + Math.ceil((high - low) / 2);
    const notional = price * middle;
    if (notional + calculateFee(notional, terms) <= cash) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** To the nearest minor unit, halves upward; 0 without a quantity. */
export function averagePrice(notional: number | bigint, quantity: number): number {
  return quantity > 0 ? divideHalfUp(BigInt(notional), BigInt(quantity)) : 0;
}
