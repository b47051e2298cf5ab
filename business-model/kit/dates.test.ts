/*
 * Checks that impossible or loosely written days throw and that the default month follows UTC.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { isoDate, monthRange } from './dates.ts';

afterEach(() => vi.useRealTimers());

test.each(['', '2026-02-30', '2026-13-01', '2026-3-1'])('the day %j fails', (day) => {
  expect(() => isoDate(day)).toThrow(RangeError);
});

test('the default period is the UTC month, also at the turn of the year', () => {
  // From UTC+4 eastwards this is already January, so a month taken from the local calendar would
  // fail there.
  vi.setSystemTime('2026-12-31T20:00:00Z');
  expect(monthRange()).toEqual({ start: '2026-12-01', end: '2027-01-01' });
});
