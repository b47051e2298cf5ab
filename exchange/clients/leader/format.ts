import { decimal, fixedPercent, yuan } from '../shared/format.ts';
import { asNumber, type Figure } from '../shared/numbers.ts';
import { DAY_MS, dateTimeLocal, dayAndMinute, type Instant } from '../shared/time.ts';

const TEN_THOUSAND = 10_000;
const HUNDRED_MILLION = 100_000_000;

/** An amount in yuan, without a currency sign. The compact form counts large amounts in 万 and 亿. */
export function formatMoney(value: Figure, compact = false): string {
  const amount = asNumber(value);
  const magnitude = Math.abs(amount);
  if (!compact || magnitude < TEN_THOUSAND) return decimal(amount);
  if (magnitude >= HUNDRED_MILLION) return `${(amount / HUNDRED_MILLION).toFixed(2)}亿`;
  return `${(amount / TEN_THOUSAND).toFixed(amount >= 10 * TEN_THOUSAND ? 1 : 2)}万`;
}

export const compactYuan = (value: Figure): string => `¥${formatMoney(value, true)}`;

/** The sign stands before the currency sign, and zero counts as a gain. */
export function signedYuan(value: Figure, show: (amount: number) => string = yuan): string {
  const amount = asNumber(value);
  return (amount < 0 ? '−' : '+') + show(Math.abs(amount));
}

export const dividendDelta = (value: Figure): string => (Number(value) ? signedYuan(value) : yuan(0));

export const signedPercent = (value: number): string => `${value >= 0 ? '+' : ''}${value}%`;

/** A configured rate, which always has two decimals. */
export const ratePercent = (percent: number): string => fixedPercent(percent, 2);
export const basisPointPercent = (basisPoints: number): string => ratePercent(basisPoints / 100);

export const initials = (name: string | null | undefined): string => [...(name || '成员')].slice(-2).join('');

/** Local time as MM/DD HH:mm. */
export function formatDateTime(instant: Instant): string {
  const date = new Date(instant || Number.NaN);
  return Number.isNaN(date.getTime()) ? '—' : dayAndMinute(date);
}

/** YYYY-MM-DD as MM/DD. */
export const formatDate = (date: string | null | undefined): string => (date ?? '').slice(5).replace('-', '/');

export const toDateTimeLocal = (instant: number | string = Date.now() + DAY_MS): string => dateTimeLocal(instant);

/** A date-and-time field's value in UTC. A text that is no time passes unchanged, for the server to refuse. */
export function toIsoTime(localTime: string): string {
  const date = new Date(localTime);
  return Number.isNaN(date.getTime()) ? localTime : date.toISOString();
}
