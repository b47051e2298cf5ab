/*
 * Holds the arithmetic on amounts, rates and periods that the ledgers share. Amounts are in minor
 * units and rates in basis points. Times are compared as text, which is chronological as long as
 * they share the fixed UTC format that the time reader enforces.
 */
import type { PeriodBounds } from '#business-model/domain/common-fields.ts';
import { DAY_MS } from '../../context.ts';
import { ensure } from '../../refusal.ts';

export function total<Row>(rows: readonly Row[], figureOf: (row: Row) => number): number {
  return rows.reduce((sum, row) => sum + figureOf(row), 0);
}

export function amountOf(rows: readonly { amountMinor: number }[]): number {
  return total(rows, (row) => row.amountMinor);
}

/** Whole units, rounded down. */
export function share(amount: number, bps: number): number {
  // 12,345 at 250 bps is 308.625, so 308.
  return Math.floor((amount * bps) / 10_000);
}

/** `part` in basis points of `whole`; 0 of nothing. */
export function ratioBps(part: number, whole: number): number {
  // Rounds to the nearest unit, unlike share, so 8,999.5 meets a target of 9,000.
  return whole > 0 ? Math.round((part * 10_000) / whole) : 0;
}

export function daysAfter(time: string, days: number): string {
  return new Date(Date.parse(time) + days * DAY_MS).toISOString();
}

/** A period includes its start and excludes its end. */
export function within({ periodStart, periodEnd }: PeriodBounds, time: string): boolean {
  return periodStart <= time && time < periodEnd;
}

export function overlap(one: PeriodBounds, other: PeriodBounds): boolean {
  // Periods that merely touch do not overlap, since the end is excluded.
  return one.periodStart < other.periodEnd && other.periodStart < one.periodEnd;
}

export function samePeriod(one: PeriodBounds, other: PeriodBounds): boolean {
  return one.periodStart === other.periodStart && one.periodEnd === other.periodEnd;
}

export function checkPeriod({ periodStart, periodEnd }: PeriodBounds): void {
  // Equal bounds are refused too, as such a period could contain no time.
  ensure(periodStart < periodEnd, '周期结束时间必须晚于开始时间', 400);
}
