import type { ExchangeContext, Input } from '../../domain/context.ts';
import { DAY_MS, normalizeBusinessDate, shiftDate } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { marketClock } from '../../trading/market-clock.ts';
import type { Refusal } from '../input.ts';

export type PeriodInput = Input<'startDate' | 'endDate'>;

interface ReportRange {
  startDate: string;
  endDate: string;
  dayCount: number;
  timezone: string;
}

/** A run of business dates, all as YYYY-MM-DD. */
export interface Period {
  range: ReportRange;
  /** Newest first. */
  dates: string[];
  /** UTC bounds, the second exclusive, that hold the period in any time zone. They let SQL narrow the rows. */
  utcWindow: [from: string, until: string];
  /** The business date that a UTC timestamp falls on. */
  dateOf(timestamp: string): string;
  /** Whether a row was created on one of the dates. */
  includes(row: { created_at: string }): boolean;
}

/** Each report refuses a bad range in its own words. */
export interface PeriodRefusals {
  reversed: Refusal;
  tooLong: Refusal;
}

const DEFAULT_DAYS = 30;
const MAX_DAYS = 366;
const QUARTER_HOUR_MS = 900_000;

/** Midnight falls on a quarter-hour of UTC in every time zone, so the clock is asked once for each, not for each row. */
function businessDateReader(exchange: ExchangeContext): (timestamp: string) => string {
  const dates = new Map<number, string>();
  return (timestamp) => {
    const instant = new Date(timestamp);
    const quarterHour = Math.floor(instant.getTime() / QUARTER_HOUR_MS);
    const date = dates.get(quarterHour) ?? marketClock(exchange, instant).date;
    dates.set(quarterHour, date);
    return date;
  };
}

/** Without dates, the thirty days that end on the market's today. */
export function readPeriod(exchange: ExchangeContext, input: PeriodInput, refusals: PeriodRefusals): Period {
  const { date: today, control } = marketClock(exchange);
  const endDate = normalizeBusinessDate(input.endDate || today);
  const startDate = normalizeBusinessDate(input.startDate || shiftDate(endDate, 1 - DEFAULT_DAYS));
  const dayCount = (Date.parse(endDate) - Date.parse(startDate)) / DAY_MS + 1;
  invariant(dayCount >= 1, ...refusals.reversed);
  invariant(dayCount <= MAX_DAYS, ...refusals.tooLong);

  const dateOf = businessDateReader(exchange);
  return {
    range: { startDate, endDate, dayCount, timezone: control.timezone },
    dates: Array.from({ length: dayCount }, (_, daysBack) => shiftDate(endDate, -daysBack)),
    utcWindow: [shiftDate(startDate, -1), shiftDate(endDate, 2)],
    dateOf,
    includes(row) {
      const date = dateOf(row.created_at);
      return date >= startDate && date <= endDate;
    },
  };
}
