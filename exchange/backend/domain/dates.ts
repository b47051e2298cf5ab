import { invariant } from './errors.ts';
import { trimmed, upperCased } from './input.ts';

export type Instant = Date | number | string;

export interface TimeParts {
  /** The instant in UTC, with milliseconds. */
  iso: string;
  /** YYYYMMDD */
  date: string;
  /** HHMMSS */
  time: string;
  /** YYYY-MM-DD HH:MM:SS */
  display: string;
}

export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;

const DASHED_DATE = /^\d{4}-\d{2}-\d{2}$/;
const CLOCK = /^([01]\d|2[0-3]):[0-5]\d$/;
const DATE_TIME =
  /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d)(?::([0-5]\d)(?:\.(\d+))?)? ?(Z|[+-](?:[01]\d|2[0-3]):?[0-5]\d)?)?$/;
const END_OF_DAY = '24:00:00.000';

const twoDigits = (value: number) => String(value).padStart(2, '0');

export const nowIso = (): string => new Date().toISOString();

export const isoTime = (instant: Instant): string => new Date(instant).toISOString();

/** The UTC date, as YYYY-MM-DD. */
export const isoDate = (instant: Instant = Date.now()): string => isoTime(instant).slice(0, 10);

export const fromNow = (milliseconds: number): string => isoTime(Date.now() + milliseconds);

/** The parts of an instant whose wall clock reads `date` (YYYY-MM-DD) and `time` (HH:MM:SS). */
export function timeParts(instant: Date, date: string, time: string): TimeParts {
  return {
    iso: instant.toISOString(),
    date: compactDate(date),
    time: time.replaceAll(':', ''),
    display: `${date} ${time}`,
  };
}

/** The parts on the device's clock. Record numbers use them; business dates use the market's clock. */
export function nowParts(instant = new Date()): TimeParts {
  const date = `${twoDigits(instant.getFullYear())}-${twoDigits(instant.getMonth() + 1)}-${twoDigits(instant.getDate())}`;
  const time = `${twoDigits(instant.getHours())}:${twoDigits(instant.getMinutes())}:${twoDigits(instant.getSeconds())}`;
  return timeParts(instant, date, time);
}

/** YYYY-MM-DD as YYYYMMDD. */
export const compactDate = (date: string): string => date.replaceAll('-', '');

/** YYYYMMDD as YYYY-MM-DD; any other text is left alone. */
export const dashedDate = (date: string): string => date.replace(/^(\d{4})(\d{2})(\d{2})$/, '$1-$2-$3');

/** Whether a text has the form YYYY-MM-DD, be there such a day or not. */
export const isDashedDate = (text: string): boolean => DASHED_DATE.test(text);

/** The date, as YYYY-MM-DD, that lies some days after another. */
export const shiftDate = (date: string, days: number): string => isoDate(Date.parse(date) + days * DAY_MS);

/** Whether a text is YYYY-MM-DD and names a day that exists. */
export function isCalendarDate(date: string): boolean {
  if (!isDashedDate(date)) return false;
  const midnight = new Date(`${date}T00:00:00Z`);
  return !Number.isNaN(midnight.getTime()) && isoDate(midnight) === date;
}

/** Whether a text is HH:mm on the 24-hour clock. */
export const isClock = (text: string): boolean => CLOCK.test(text);

/**
 * An ISO-8601 date or date-time as UTC text, or nothing when the value is neither. A bare date is midnight UTC; a time
 * without an offset is on the device's clock.
 */
export function parseInstant(value: unknown): string | undefined {
  const match = typeof value === 'string' && DATE_TIME.exec(upperCased(value));
  if (!match) return undefined;
  const [, date = '', clock, seconds = '00', fraction = '', offset = ''] = match;
  const time = `${clock}:${seconds}.${fraction.padEnd(3, '0').slice(0, 3)}`;
  if (!isCalendarDate(date) || (clock && !isClock(clock) && time !== END_OF_DAY)) return undefined;

  // Engines agree on this one form only. In any other they guess, and find a day even in "lot 12".
  const instant = isoTime(clock ? `${date}T${time}${offset.replace(/(\d\d)(\d\d)/, '$1:$2')}` : date);
  // Stored times are compared as text, and a year beyond four digits would sort first.
  return isDashedDate(isoDate(instant)) ? instant : undefined;
}

/** Takes YYYYMMDD or YYYY-MM-DD and gives YYYY-MM-DD. */
export function normalizeBusinessDate(value: unknown): string {
  const date = dashedDate(trimmed(value));
  invariant(isDashedDate(date), 'INVALID_BUSINESS_DATE', '交易日必须使用 YYYY-MM-DD 格式');
  invariant(isCalendarDate(date), 'INVALID_BUSINESS_DATE', `无效交易日 ${date}`);
  return date;
}

export function normalizeActivityDateTime(value: unknown, field: string): string {
  const instant = parseInstant(value);
  invariant(instant, 'INVALID_ACTIVITY_TIME', `${field} 必须是有效日期时间`);
  return instant;
}

export function normalizeVenueClock(value: unknown, field: string): string {
  const clock = trimmed(value);
  invariant(isClock(clock), 'INVALID_VENUE_CLOCK', `${field} 必须使用 HH:mm 格式`);
  return clock;
}

/** A missing or unreadable base counts as now. */
export function minutesAfter(base: string | null | undefined, minutes: number): string {
  const start = Date.parse(base ?? '');
  return isoTime((Number.isNaN(start) ? Date.now() : start) + minutes * MINUTE_MS);
}

export const minutesAgo = (minutes: number): string => fromNow(-minutes * MINUTE_MS);

export const ageInHours = (time: string): number => (Date.now() - Date.parse(time)) / HOUR_MS;
