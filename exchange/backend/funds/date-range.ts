import type { Filter } from '../db/filter.ts';
import type { Input } from '../domain/context.ts';
import { dashedDate, isCalendarDate, shiftDate } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { trimmed } from '../domain/input.ts';

export type DateRangeInput = Input<'startDate' | 'endDate'>;

/** Business dates as YYYYMMDD, both inclusive; an empty one leaves that end open. */
interface DateRange {
  start: string;
  end: string;
}

function readDate(value: unknown, label: string): string {
  const date = trimmed(value).replace(/[-/]/g, '');
  invariant(/^(\d{8})?$/.test(date), 'INVALID_BUSINESS_DATE', `${label} 必须使用 YYYYMMDD 格式`);
  return date;
}

export function readDateRange({ startDate, endDate }: DateRangeInput): DateRange {
  const start = readDate(startDate, '开始日期');
  const end = readDate(endDate, '结束日期');
  invariant(!start || !end || start <= end, 'INVALID_DATE_RANGE', '开始日期不能晚于结束日期');
  return { start, end };
}

export const isInRange = (date: string, { start, end }: DateRange): boolean =>
  (!start || date >= start) && (!end || date <= end);

/** The UTC date some days away, or nothing when there is no such date to compare stored times with. */
function utcBound(date: string, days: number): string | undefined {
  if (!isCalendarDate(dashedDate(date))) return undefined;
  const shifted = shiftDate(dashedDate(date), days);
  return isCalendarDate(shifted) ? shifted : undefined;
}

/**
 * Drops the rows whose UTC time lies outside the range in every time zone. SQL does not know the market's zone,
 * so the caller still tests each row with `isInRange`.
 */
export function narrowToRange(filter: Filter, timeColumn: string, { start, end }: DateRange): Filter {
  const from = utcBound(start, -1);
  const before = utcBound(end, 2);
  return filter.when(from, `${timeColumn} >= ?`, from).when(before, `${timeColumn} < ?`, before);
}
