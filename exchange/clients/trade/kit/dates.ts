import { twoDigits } from '../../shared/format.ts';
import { dayAndMinute } from '../../shared/time.ts';
import { state } from '../state.ts';

type Text = string | number | null | undefined;

/** YYYYMMDD as YYYY-MM-DD; other text stays as it is. */
export const compactDate = (value: Text) => String(value || '—').replace(/^(\d{4})(\d\d)(\d\d)$/, '$1-$2-$3');

/** HHMMSS as HH:MM:SS; other text stays as it is. */
export const compactTime = (value: Text) => String(value || '—').replace(/^(\d\d)(\d\d)(\d\d)$/, '$1:$2:$3');

export const compactDateTime = (date: Text, time: Text) => `${compactDate(date)} ${compactTime(time)}`;

export const openingHours = (session: { start_time_str: string; end_time_str: string }) =>
  `${session.start_time_str} — ${session.end_time_str}`;

/** An instant, given as date text or in milliseconds, as "MM-DD HH:MM" on the market's clock. */
export function dateTime(value: Text): string {
  if (!value) return '—';
  const text = String(value);
  // The engine would read a short run of digits as a year.
  if (/^\d{5,11}$/.test(text)) return text;
  const instant = new Date(/^\d{12,}$/.test(text) ? Number(text) : text);
  if (Number.isNaN(instant.getTime())) return text;
  return dayAndMinute(instant, state.schedule.timezone || 'Asia/Shanghai').replaceAll('/', '-');
}

/** A date on the device's clock, in the form of a date input. */
function inputDate(): string {
  const date = new Date();
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

export const defaultPickupDate = () => shiftInputDate(inputDate(), 1);

export function businessInputDate(): string {
  const day = state.schedule.current_trade_day ?? '';
  return /^\d{8}$/.test(day) ? compactDate(day) : inputDate();
}

/** Moves a YYYY-MM-DD date by whole days, on the UTC calendar so that no clock change can shift it. */
export function shiftInputDate(date: string, days: number): string {
  const [year, month, day] = date.split('-').map(Number);
  if (!year || !month || !day) return date;
  return new Date(Date.UTC(year, month - 1, day + days)).toISOString().slice(0, 10);
}

/** The day that a record is listed under. */
export function recordBusinessDate(row: { business_date: string }): string {
  const digits = row.business_date.replaceAll('-', '');
  return /^\d{8}$/.test(digits) ? compactDate(digits) : 'UNKNOWN';
}
