export type Figure = number | string | null | undefined;
export type Instant = number | string | null | undefined;

const MINUTE_MS = 60_000;

const numeric = (value: Figure) => Number(value) || 0;

/** Grouped, with exactly two decimals. */
export function decimal(value: Figure): string {
  return numeric(value).toLocaleString('zh-CN', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
}

/** An amount in fen, shown in yuan. */
export const money = (fen: Figure): string => `¥${decimal(numeric(fen) / 100)}`;

/** A count, grouped. */
export const number = (count: Figure): string => numeric(count).toLocaleString('zh-CN');

export const percent = (value: Figure, decimals: number): string => `${numeric(value).toFixed(decimals)}%`;

export function dateTime(instant: Instant): string {
  const date = new Date(instant || Number.NaN);
  return Number.isNaN(date.getTime()) ? '—' : date.toLocaleString('zh-CN', { hour12: false });
}

/** The local time as HH:mm:ss. The host's formatting is not asked, since its form varies with the device. */
export function timeOfDay(instant: number | string = Date.now()): string {
  return new Date(instant).toTimeString().slice(0, 8);
}

/** Local wall time to the minute, as a date-and-time field holds it. */
export function dateTimeLocal(instant: number | string = Date.now()): string {
  const date = new Date(instant);
  return new Date(date.getTime() - date.getTimezoneOffset() * MINUTE_MS).toISOString().slice(0, 16);
}

export function sumOf<Row>(rows: readonly Row[], value: (row: Row) => Figure): number {
  return rows.reduce((total, row) => total + numeric(value(row)), 0);
}
