/*
 * Checks the chart's geometry by reading coordinates and labels back out of the rendered SVG text,
 * so the patterns depend on the attribute order and the fixed label height that priceChart writes.
 */
import { expect, test } from 'vitest';
import { priceChart } from './price-chart.ts';

function chartOf(...prices: number[]) {
  const points = prices.map((price) => ({ price, amount: 1, occurred_at: '2026-03-11T02:00:00.000Z' }));
  const svg = String(priceChart(points, '长城'));
  const captured = (pattern: RegExp) => [...svg.matchAll(pattern)].map((match) => match.slice(1).join(' '));
  return {
    dots: captured(/cx="(.+?)" cy="(.+?)"/g),
    prices: captured(/text-anchor="end">(\d+\.\d\d)</g),
    times: captured(/y="248" text-anchor="(\w+)">(.+?)</g),
  };
}

test('a single point stands in the middle, with one time label', () => {
  expect(chartOf(8800)).toEqual({
    dots: ['380.0 122.0'],
    prices: ['89.00', '88.50', '88.00', '87.50', '87.00'],
    times: ['start 10:00:00'],
  });
});

// The headroom is 100 here, so the range is 0 to 400 instead of starting at -50. The price 50 then
// lies at 18 + 350 / 400 × 208 = 200.
test('the range never goes below zero, and the last label is anchored at its end', () => {
  expect(chartOf(50, 300)).toEqual({
    dots: ['58.0 200.0', '702.0 70.0'],
    prices: ['4.00', '3.00', '2.00', '1.00', '0.00'],
    times: ['start 10:00:00', 'end 10:00:00'],
  });
});

test('the plot makes room for long prices', () => {
  const { dots, prices } = chartOf(1234567800, 1234567900);
  expect([dots[0]?.split(' ')[0], prices[0]]).toEqual(['158.0', '12345680.00']);
});
