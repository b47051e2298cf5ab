/** How figures are written. */
import { asNumber, type Figure } from './numbers.ts';

/** Grouped, with exactly two decimals. */
export function decimal(value: Figure): string {
  return asNumber(value).toLocaleString('zh-CN', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
}

/** An amount that is given in yuan. */
export const yuan = (amount: Figure): string => `¥${decimal(amount)}`;

/** A count, grouped. */
export const number = (count: Figure): string => asNumber(count).toLocaleString('zh-CN');

export const fixedPercent = (percent: Figure, decimals = 1): string => `${asNumber(percent).toFixed(decimals)}%`;

/** With a plus from 0 up. */
export const signed = (value: number, decimals = 2): string => `${value >= 0 ? '+' : ''}${value.toFixed(decimals)}`;

export const twoDigits = (value: number): string => String(value).padStart(2, '0');
