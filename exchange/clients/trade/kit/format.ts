import { decimal } from '../../shared/format.ts';
import type { Stock } from '../answers.ts';

export type Tone = 'rise' | 'fall' | 'flat';
/** A number, or the decimal text of one. Anything missing counts as 0. */
export type Amount = number | string | null | undefined;

export function asNumber(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}

export const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

/** The value when it is one of those allowed. */
export function oneOf<Value extends string>(allowed: readonly Value[], value: unknown): Value | undefined {
  return allowed.find((candidate) => candidate === value);
}

/** Yuan, grouped and without a currency sign. */
export const money = (value: Amount) => decimal(asNumber(value));

/** Fen, shown as yuan. */
export const moneyMinor = (value: Amount) => money(asNumber(value) / 100);

export const yuan = (value: Amount) => `¥${money(value)}`;

export const yuanMinor = (value: Amount) => `¥${moneyMinor(value)}`;

export const signOf = (value: Amount) => (asNumber(value) >= 0 ? '+' : '-');

export const signedYuan = (value: Amount) => signOf(value) + yuan(Math.abs(asNumber(value)));

/** Two decimals, with a plus from 0 up. */
export const signed = (value: number) => `${value >= 0 ? '+' : ''}${value.toFixed(2)}`;

export const fixedPercent = (percent: Amount, digits = 1) => `${asNumber(percent).toFixed(digits)}%`;

export const signedPercent = (percent: Amount) => `${signed(asNumber(percent))}%`;

/** A fraction, such as a rate of return, as a signed percentage. */
export const signedRate = (fraction: Amount) => signedPercent(asNumber(fraction) * 100);

/** A fraction of a whole, as a percentage with one decimal. */
export const share = (fraction: Amount) => fixedPercent(clamp(asNumber(fraction), 0, 1) * 100);

export const units = (quantity: Amount) => `${asNumber(quantity)} 份`;

export function compactNumber(value: Amount): string {
  const number = asNumber(value);
  if (Math.abs(number) >= 100_000_000) return `${(number / 100_000_000).toFixed(2)}亿`;
  if (Math.abs(number) >= 10_000) return `${(number / 10_000).toFixed(2)}万`;
  return number.toLocaleString('zh-CN');
}

export const compactUnits = (quantity: Amount) => `${compactNumber(quantity)} 份`;

/** The end of an order or batch number, which is enough to tell it from its neighbours. */
export const shortNumber = (reference: string | null | undefined) => (reference ?? '').slice(-8);

/** Rise from 0 up, else fall. */
export const signTone = (value: Amount): Tone => (asNumber(value) >= 0 ? 'rise' : 'fall');

/** As `signTone`, but flat at 0. */
export const changeTone = (value: Amount): Tone => (asNumber(value) === 0 ? 'flat' : signTone(value));

/** The change against the previous close; the amount is in yuan. */
export function changeOf({ change_price, close_price }: Stock) {
  const percent = close_price ? (change_price / close_price) * 100 : 0;
  return { amount: change_price / 100, percent, tone: changeTone(percent) };
}

export const stockPrice = (stock: Stock) => stock.last_price || moneyMinor(stock.match_price);

/** One of six cover colours, always the same for a code. */
export function toneOfCode(code: string): number {
  return [...code].reduce((sum, character) => sum + character.charCodeAt(0), 0) % 6;
}

export const firstCharacter = (text: string) => [...text][0] ?? '';
