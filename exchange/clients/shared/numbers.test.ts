/*
 * Pins the rounding of typed decimals at its edges: exact halves, values just under a half,
 * exponents and empty text.
 */
import { expect, test } from 'vitest';
import { toStoredUnits } from './numbers.ts';

test.each([
  ['1.005', 100, 101],
  ['4.015', 100, 402],
  ['0.125', 100, 13],
  ['6.0049', 100, 600],
  ['1.004999999999999', 100, 100],
  ['1005e-3', 100, 101],
  ['0.0000001', 100, 0],
  ['', 100, 0],
  ['2.5', 1, 3],
])('"%s" at %i to the unit is stored as %i', (typed, storedPerUnit, stored) => {
  expect(toStoredUnits(typed, storedPerUnit)).toBe(stored);
});
