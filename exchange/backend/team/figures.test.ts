/*
 * Checks the rounding of shares and percentages, with random amounts and with ties.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { percentage, share } from './figures.ts';

test('a share is exact even where turnover times rate passes 2^53', () => {
  fc.assert(
    fc.property(fc.maxSafeNat(), fc.integer({ min: 0, max: 2000 }), (cents, rateBp) => {
      // Adding 5000 before the truncating division rounds halves up.
      expect(BigInt(share(cents, rateBp))).toBe((BigInt(cents) * BigInt(rateBp) + 5000n) / 10_000n);
    }),
  );
});

// 29 of 2000 is 1.45 percent, a tie that goes to 1.5, or to -1.5 when negative.
test.each([
  [1, 3, 33.3],
  [5, 0, 0],
  [29, 2000, 1.5],
  [-29, 2000, -1.5],
  [-1, 1_000_000, 0],
])('%d of %d is %d percent', (part, total, percent) => {
  expect(percentage(part, total)).toBe(percent);
});
