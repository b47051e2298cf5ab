import { invariant } from './errors.ts';
import { trimmed } from './input.ts';

const DECIMAL_AMOUNT = /^(0|[1-9]\d*)(?:\.(\d{1,2}))?$/;

export function withinRange(amount: number, field: string): number {
  invariant(Number.isSafeInteger(amount), 'MONEY_OVERFLOW', `${field} 超出安全范围`);
  return amount;
}

/** Reads decimal yuan as whole fen. The digits are joined as text, so no fraction ever passes through a float. */
export function toMinorUnits(value: unknown, field = 'amount'): number {
  const match = DECIMAL_AMOUNT.exec(trimmed(value));
  invariant(match, 'INVALID_MONEY', `${field} 必须是最多两位小数的非负金额`, 400, { field, value });
  const [, whole, fraction = ''] = match;
  return withinRange(Number(`${whole}${fraction.padEnd(2, '0')}`), field);
}

export function fromMinorUnits(minorUnits: number): string {
  const digits = String(Math.abs(minorUnits)).padStart(3, '0');
  return `${minorUnits < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`;
}

/** A stored amount as decimal text. A missing amount, such as the sum of no rows, is "0.00". */
export const money = (minorUnits: number | string | null | undefined): string =>
  fromMinorUnits(Number(minorUnits ?? 0));

export function positiveInteger(value: unknown, field = 'quantity'): number {
  const number = Number(value);
  const valid = Number.isSafeInteger(number) && number > 0;
  invariant(valid, 'INVALID_INTEGER', `${field} 必须是正整数`, 400, { field, value });
  return number;
}

/** A count that may be 0. Each field that takes one has its own refusal. */
export function nonNegativeInteger(value: unknown, code: string, message: string): number {
  const number = Number(value);
  invariant(Number.isSafeInteger(number) && number >= 0, code, message);
  return number;
}

export const checkedMultiply = (left: number, right: number, field = 'amount'): number =>
  withinRange(left * right, field);

/** A non-negative quotient to the nearest whole number, halves upward. The dividend may pass 2^53. */
export const divideHalfUp = (dividend: bigint, divisor: bigint): number =>
  Number((2n * dividend + divisor) / (2n * divisor));

export const sumOf = <Item>(items: readonly Item[], amountOf: (item: Item) => number): number =>
  items.reduce((sum, item) => sum + amountOf(item), 0);

/** For shares and percentages, never for amounts. Halves go away from zero. */
export const roundTo = (value: number, places: number): number => Number(value.toFixed(places));
