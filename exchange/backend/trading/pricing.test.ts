/*
 * Pins the band, fee and average arithmetic to exact values and tests the affordable quantity
 * against random cash, prices and fees.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { affordableQuantity, averagePrice, calculateFee, priceBand } from './pricing.ts';

// The reach is cut down to a whole number: 10% of 1234 gives 123. A reach equal to the close would
// put the lower end at 0, so it is raised to 1.
test.each([
  [10_000, 0.03, 9700, 10_300],
  [1234, 0.1, 1111, 1357],
  [6600, 0.15, 5610, 7590],
  [10_000, 1, 1, 20_000],
  [10_000, 0, 10_000, 10_000],
  [100_000_000, 1.5e-7, 99_999_985, 100_000_015],
  [0, 0.03, 1, 0],
])('the band around %i at %f is exactly %i to %i', (last_close_price, otc_percent, lower, upper) => {
  expect(priceBand({ last_close_price, otc_percent })).toEqual({ lower, upper });
});

// At 3000 ppm, 500 yields 1.5 and rounds up to 2, while 499 yields 1.497 and gives 1.
test.each([
  [100_000, 100, 300],
  [100, 100, 100],
  [500, 0, 2],
  [499, 0, 1],
  [9_007_199_254_740_833, 0, 27_021_597_764_222],
])('the fee on %i with a minimum of %i is %i', (notional, min_fee, fee) => {
  expect(calculateFee(notional, { commission_rate_ppm: 3000, min_fee })).toBe(fee);
});

test('an average price rounds halves upward', () => {
  expect([averagePrice(302, 3), averagePrice(201, 2), averagePrice(301, 3), averagePrice(5, 0)]).toEqual([
    101, 101, 100, 0,
  ]);
});

test('the affordable quantity fits the cash, and one more does not', () => {
  const terms = fc.record({ commission_rate_ppm: fc.nat(100_000), min_fee: fc.nat(500) });
  const positive = fc.integer({ min: 1, max: 5000 });
  fc.assert(
    fc.property(fc.nat(1_000_000), positive, positive, terms, (cash, price, most, fees) => {
      const cost = (quantity: number) => price * quantity + calculateFee(price * quantity, fees);
      const quantity = affordableQuantity(cash, price, most, fees);
      expect(quantity).toBeLessThanOrEqual(most);
      // Zero is exempt because the minimum fee applies even to no quantity, so its cost can exceed
      // the cash.
      if (quantity > 0) expect(cost(quantity)).toBeLessThanOrEqual(cash);
      if (quantity < most) expect(cost(quantity + 1)).toBeGreaterThan(cash);
    }),
  );
});
