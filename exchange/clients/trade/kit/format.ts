import { decimal, fixedPercent, signed, yuan } from '../../shared/format.ts';
import { asNumber, clamp, type Figure } from '../../shared/numbers.ts';
import type { Stock } from '../answers.ts';

type Tone = 'rise' | 'fall' | 'flat';

/** The value when it is one of those allowed. */
export function oneOf<Value extends string>(allowed: readonly Value[], value: unknown): Value | undefined {
  return allowed.find((candidate) => candidate === value);
}

/** Yuan, grouped and without a currency sign. */
export const money = (value: Figure) => decimal(value);

/** Fen, shown as yuan. */
export const moneyMinor = (value: Figure) => money(asNumber(value) / 100);

export const yuanMinor = (value: Figure) => `¥${moneyMinor(value)}`;

export const signOf = (value: Figure) => (asNumber(value) >= 0 ? '+' : '-');

export const signedYuan = (value: Figure) => signOf(value) + yuan(Math.abs(asNumber(value)));

export const signedPercent = (percent: Figure) => `${signed(asNumber(percent))}%`;

/** A fraction, such as a rate of return, as a signed percentage. */
export const signedRate = (fraction: Figure) => signedPercent(asNumber(fraction) * 100);

/** A fraction of a whole, as a percentage with one decimal. */
export const share = (fraction: Figure) => fixedPercent(clamp(asNumber(fraction), 0, 1) * 100);

export const units = (quantity: Figure) => `${asNumber(quantity)} 份`;

export function compactNumber(value: Figure): string {
  const number = asNumber(value);
  if (Math.abs(number) >= 100_000_000) return `${(number / 100_000_000).toFixed(2)}亿`;
  if (Math.abs(number) >= 10_000) return `${(number / 10_000).toFixed(2)}万`;
  return number.toLocaleString('zh-CN');
}

export const compactUnits = (quantity: Figure) => `${compactNumber(quantity)} 份`;

/** The end of an order or batch number, which is enough to tell it from its neighbours. */
export const shortNumber = (reference: string | null | undefined) => (reference ?? '').slice(-8);

/** Rise from 0 up, else fall. */
export const signTone = (value: Figure): Tone => (asNumber(value) >= 0 ? 'rise' : 'fall');

/** As `signTone`, but flat at 0. */
export const changeTone = (value: Figure): Tone => (asNumber(value) === 0 ? 'flat' : signTone(value));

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
