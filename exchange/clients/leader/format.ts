import { dateTimeLocal, decimal, type Figure, type Instant } from '../shared/format.ts';

export const HOUR_MS = 3_600_000;
export const DAY_MS = 24 * HOUR_MS;

const TEN_THOUSAND = 10_000;
const HUNDRED_MILLION = 100_000_000;

const DAY_AND_MINUTE: Intl.DateTimeFormatOptions = {
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  hour12: false,
};

/** An amount in yuan, without a currency sign. The compact form counts large amounts in 万 and 亿. */
export function formatMoney(value: Figure, compact = false): string {
  const amount = Number(value) || 0;
  const magnitude = Math.abs(amount);
  if (!compact || magnitude < TEN_THOUSAND) return decimal(amount);
  if (magnitude >= HUNDRED_MILLION) return `${(amount / HUNDRED_MILLION).toFixed(2)}亿`;
  return `${(amount / TEN_THOUSAND).toFixed(amount >= 10 * TEN_THOUSAND ? 1 : 2)}万`;
}

export const yuan = (value: Figure): string => `¥${formatMoney(value)}`;
export const compactYuan = (value: Figure): string => `¥${formatMoney(value, true)}`;

/** The sign stands before the currency sign, and zero counts as a gain. */
export function signedYuan(value: Figure, show: (amount: number) => string = yuan): string {
  const amount = Number(value) || 0;
  return (amount < 0 ? '−' : '+') + show(Math.abs(amount));
}

export const dividendDelta = (value: Figure): string => (Number(value) ? signedYuan(value) : yuan(0));

export const signedPercent = (value: number): string => `${value >= 0 ? '+' : ''}${value}%`;

/** A configured rate, which always has two decimals. */
export const ratePercent = (percent: number): string => `${percent.toFixed(2)}%`;
export const basisPointPercent = (basisPoints: number): string => ratePercent(basisPoints / 100);

export const twoDigits = (place: number): string => String(place).padStart(2, '0');

export const initials = (name: string | null | undefined): string => [...(name || '成员')].slice(-2).join('');

/** Local time as MM/DD HH:mm. */
export function formatDateTime(instant: Instant): string {
  const date = new Date(instant || Number.NaN);
  return Number.isNaN(date.getTime()) ? '—' : new Intl.DateTimeFormat('zh-CN', DAY_AND_MINUTE).format(date);
}

/** YYYY-MM-DD as MM/DD. */
export const formatDate = (date: string | null | undefined): string => (date ?? '').slice(5).replace('-', '/');

export const toDateTimeLocal = (instant: number | string = Date.now() + DAY_MS): string => dateTimeLocal(instant);

/** A date-and-time field's value in UTC. A text that is no time passes unchanged, for the server to refuse. */
export function toIsoTime(localTime: string): string {
  const date = new Date(localTime);
  return Number.isNaN(date.getTime()) ? localTime : date.toISOString();
}
