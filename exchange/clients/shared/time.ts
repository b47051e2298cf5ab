export type Instant = number | string | null | undefined;

export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;

const DAY_AND_MINUTE = { month: '2-digit', day: '2-digit', hour: '2-digit', minute: '2-digit', hour12: false } as const;

/** MM/DD HH:mm, on the device's clock unless a zone is named. `toLocaleString` would add the year. */
export function dayAndMinute(date: Date, timeZone?: string): string {
  return new Intl.DateTimeFormat('zh-CN', { ...DAY_AND_MINUTE, ...(timeZone && { timeZone }) }).format(date);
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
