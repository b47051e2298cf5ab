/*
 * Pins the line path for an empty, a single-value and a rising series, coordinates included.
 */
import { expect, test } from 'vitest';
import { lineChart } from './chart.ts';

test.each([
  [[], 'M6.0,126.0 L334.0,126.0'],
  [[5], 'M6.0,126.0 L334.0,126.0'],
  [[1, 2, 3], 'M6.0,126.0 L170.0,75.0 L334.0,24.0'],
])('the closes %j are drawn as %s', (closes, line) => {
  expect(String(lineChart(closes))).toContain(`class="chart-line" d="${line}"`);
});
