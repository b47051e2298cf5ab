// The attributes of entries whose value is held as a number.

import { toBps } from '../../kit/entries.ts';
import { percentEntry } from '../shared/fields.tsx';
import { readWholeNumber } from './execution-profile.ts';

export function wholeEntry(value: number, store: (value: number) => void) {
  return { type: 'number', min: 0, value, onChange: (typed: string) => store(readWholeNumber(typed)) };
}

export function bpsEntry(bps: number, store: (bps: number) => void) {
  return { ...percentEntry, max: 100, value: bps / 100, onChange: (typed: string) => store(toBps(typed) || 0) };
}
