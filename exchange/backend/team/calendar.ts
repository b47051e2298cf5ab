import { DAY_MS, type Instant, isoDate, isoTime } from '../domain/dates.ts';

// Team days and months are UTC, unlike the market's.

/** "YYYY-MM" */
export function periodOf(instant: Instant = Date.now()): string {
  return isoTime(instant).slice(0, 7);
}

export function addDays(instant: Instant, days: number): Date {
  return new Date(new Date(instant).getTime() + days * DAY_MS);
}

function firstDayOf(period: string, monthsLater: number): number {
  return Date.UTC(Number(period.slice(0, 4)), Number(period.slice(5, 7)) - 1 + monthsLater, 1);
}

export function addMonths(period: string, months: number): string {
  return periodOf(firstDayOf(period, months));
}

export function daysInPeriod(period: string): number {
  return (firstDayOf(period, 1) - firstDayOf(period, 0)) / DAY_MS;
}

/** The days of a month that have begun; a month other than the current one counts whole. */
export function elapsedDays(period: string): number {
  return period === periodOf() ? new Date().getUTCDate() : daysInPeriod(period);
}

/** Statistics dates from one to another, both included. */
export interface DateRange {
  from: string;
  to: string;
}

function monthUpTo(period: string, day: number): DateRange {
  return { from: `${period}-01`, to: `${period}-${String(day).padStart(2, '0')}` };
}

export function wholeMonth(period: string): DateRange {
  return monthUpTo(period, daysInPeriod(period));
}

/** The month before `period`, as far as `period` itself has come. */
export function previousMonthToDate(period: string): DateRange {
  const previous = addMonths(period, -1);
  return monthUpTo(previous, Math.min(elapsedDays(period), daysInPeriod(previous)));
}

/** Today and the 29 days before it; figures dated ahead count too. */
export function last30Days(): DateRange {
  return { from: isoDate(addDays(Date.now(), -29)), to: '9999-12-31' };
}

const DUE_SOON_MS = 2 * DAY_MS;

/** How near the due time of a record is; a closed record is never due. */
export function dueFlags(isOpen: boolean, dueAt: string, now: number) {
  const remainingMs = Date.parse(dueAt) - now;
  return {
    is_overdue: isOpen && remainingMs < 0,
    is_due_today: isOpen && isoDate(dueAt) === isoDate(now),
    is_due_soon: isOpen && remainingMs >= 0 && remainingMs <= DUE_SOON_MS,
  };
}

export type DueFlags = ReturnType<typeof dueFlags>;
