import type { PeriodBounds } from '../domain/common-fields.ts';

/** Two days, each "YYYY-MM-DD". */
export interface DayRange {
  start: string;
  end: string;
}

export const END_OF_DAY = '23:59:59.000';

/** The day of an ISO time, as it is written there. */
export const dayOf = (time: string) => time.slice(0, 10);

/** The UTC day of a time, as "YYYY-MM-DD". */
export function utcDay(date = new Date()): string {
  return dayOf(date.toISOString());
}

/** The day on the device's calendar, `offset` days from today. */
export function localDate(offset = 0): string {
  const now = new Date();
  return utcDay(new Date(Date.UTC(now.getFullYear(), now.getMonth(), now.getDate() + offset)));
}

/** The current UTC month: from its first day to the first day of the next. */
export function monthRange(): DayRange {
  const now = new Date();
  const firstDay = (offset: number) => utcDay(new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + offset)));
  return { start: firstDay(0), end: firstDay(1) };
}

/** Engines roll a day like 30 February over into March, so the day is read back and compared. */
function isValidDay(day: string): boolean {
  const date = new Date(`${day}T00:00:00.000Z`);
  return !Number.isNaN(date.getTime()) && utcDay(date) === day;
}

/** Both are days, and the start lies before the end. */
export function isValidRange({ start, end }: DayRange): boolean {
  return isValidDay(start) && isValidDay(end) && start < end;
}

/** A day as an ISO time in UTC, at midnight unless `time` is given. An empty or impossible day fails. */
export function isoDate(day: string, time = '00:00:00.000'): string {
  if (!isValidDay(day)) throw new RangeError('日期无效，请重新选择');
  return `${day}T${time}Z`;
}

/** The last second of the UTC year that lies `yearsAhead` after this one. */
export function yearEnd(yearsAhead: number): string {
  return isoDate(`${new Date().getUTCFullYear() + yearsAhead}-12-31`, END_OF_DAY);
}

/** The members `periodStart` and `periodEnd` of a request body, both at UTC midnight. */
export function periodBounds(range: DayRange): PeriodBounds {
  return { periodStart: isoDate(range.start), periodEnd: isoDate(range.end) };
}

/** Orders ISO times, the earlier one first. */
export function compareTimes(a: string, b: string): number {
  return Number(a > b) - Number(a < b);
}
