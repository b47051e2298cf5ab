/*
 * Pins down the wording of amounts, dates, goals and deadlines, and the geometry of the line
 * chart. The chart is tested through its SVG text, from which chartOf picks the labels.
 */
import { expect, test } from 'vitest';
import { dividendDelta, formatDateTime, formatMoney, initials, signedYuan, toIsoTime } from './format.ts';
import { lineChart } from './kit/line-chart.ts';
import { actionDueLabel, goalDisplay } from './wording.ts';

// Compact form starts at 万 (10,000), so 9999.5 keeps its full digits. Amounts may be numbers or
// decimal strings, and null reads as zero.
test.each([
  [123_456_789, true, '1.23亿'],
  [123_456, true, '12.3万'],
  [12_340, true, '1.23万'],
  [-123_456, true, '-12.35万'],
  [9999.5, true, '9,999.50'],
  ['1234567.80', false, '1,234,567.80'],
  [null, true, '0.00'],
])('the amount %s (compact: %s) reads %s', (amount, compact, text) => {
  expect(formatMoney(amount, compact)).toBe(text);
});

test('a flow of nothing has a plus sign, but a change of nothing has none', () => {
  expect([signedYuan('0.00'), signedYuan('-1234.50')]).toEqual(['+¥0.00', '−¥1,234.50']);
  expect([dividendDelta('0.00'), dividendDelta('5.00')]).toEqual(['¥0.00', '+¥5.00']);
});

test('missing and malformed values are not mistaken for real ones', () => {
  expect([formatDateTime(null), formatDateTime('soon'), initials('')]).toEqual(['—', '—', '成员']);
  // A time without a zone is taken as UTC+8, so 10:00 becomes 02:00 UTC. Text that is no date
  // comes back unchanged.
  expect([toIsoTime('2026-03-12T10:00'), toIsoTime('soon')]).toEqual(['2026-03-12T02:00:00.000Z', 'soon']);
});

// Turnover is in fen and the rate in hundredths of a percent, while new members are a plain count.
test.each([
  ['TURNOVER', 12_345_600, '¥12.3万'],
  ['ACTIVE_RATE', 8550, '85.5%'],
  ['NEW_MEMBER', 12, '12 人'],
] as const)('a %s goal of %d reads %s', (goal_type, value, text) => {
  expect(goalDisplay({ goal_type }, value)).toBe(text);
});

// Part days round away from zero: 1.2 days late reads as 2, and 1.1 days left as 2. Exactly 1 day
// left still counts as today.
test.each([
  [-1.2, '已逾期 2 天'],
  [-0.3, '已逾期 1 天'],
  [1, '今日到期'],
  [1.1, '2 天后到期'],
])('a task with %d days left is %s', (days_remaining, text) => {
  const task = { status: 'TODO', completed_at: null, is_overdue: days_remaining < 0, days_remaining } as const;
  expect(actionDueLabel(task)).toBe(text);
});

/**
 * Tells the labels apart by their text anchor: levels end at the axis, dates are centred. The
 * pattern expects the anchor to be the tag's last attribute.
 */
function chartOf(values: number[]) {
  const rows = values.map((value, index) => ({ stat_date: `2026-03-${String(index + 1).padStart(2, '0')}`, value }));
  const svg = String(lineChart(rows, { primary: 'value' }));
  const labels = (anchor: string) => [...svg.matchAll(RegExp(`"${anchor}">([^<]+)`, 'g'))].map(([, text]) => text);
  return { svg, levels: labels('end'), dates: labels('middle') };
}

test('a chart keeps zero in its range and thins out its dates', () => {
  // With nothing but zeros the scale runs from 0 to 1, listed from the top down.
  const flat = chartOf(Array(30).fill(0));
  expect(flat.levels).toEqual(['1.00', '0.75', '0.50', '0.25', '0.00']);
  // Thirty days are labelled every fifth day, and the last day is added.
  expect(flat.dates).toEqual(['03/01', '03/06', '03/11', '03/16', '03/21', '03/26', '03/30']);

  // The last two days stand too close for both of their dates.
  expect(chartOf(Array(14).fill(0)).dates).toEqual(['03/01', '03/03', '03/05', '03/07', '03/09', '03/11', '03/14']);

  // The plot runs from y 22 to 268. With 100 and -100 zero lies halfway, at 145, and the area
  // starts and ends there; with 5 alone, zero is the bottom edge.
  expect(chartOf([100, -100]).svg).toContain('points="42,145 42.0,22.0 742.0,268.0 742,145"');
  expect(chartOf([5]).svg).toContain('points="42,268 42.0,22.0 42,268"');
  expect(chartOf([]).svg).toContain('暂无趋势数据');
});
