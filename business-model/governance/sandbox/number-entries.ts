// The attributes of entries whose value is held as a number.

import { numberEntry, readNumber, toBps } from '../../kit/entries.ts';
import { percentEntry } from '../shared/fields.tsx';
import { readWholeNumber } from './execution-profile.ts';

/**
 * The minimum is applied after rounding: with a minimum of 1, "0.4" becomes 0 and then 1.
 */
export function wholeEntry(value: number, store: (value: number) => void, min = 0) {
  return { ...numberEntry(value, store, (typed) => Math.max(min, readWholeNumber(typed))), min };
}

/**
 * Goes through basis points, the unit that is stored, and back to percent.
 */
const readPercent = (typed: string) => toBps(readNumber(typed)) / 100;

/**
 * Shows 250 as 2.5 and stores 2.5 as 250.
 */
export function bpsEntry(bps: number, store: (bps: number) => void) {
  return { ...numberEntry(bps / 100, (percent) => store(toBps(percent)), readPercent), ...percentEntry, max: 100 };
}
