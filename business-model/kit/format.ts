import { resolveBusinessLocale } from '../domain/display-locale.ts';

/** The host answers a refusal with a record instead of raising, and a record in the tree would crash the page. */
function hostText(format: () => unknown, fallback: string): string {
  try {
    const text = format();
    return typeof text === 'string' ? text : fallback;
  } catch {
    return fallback;
  }
}

/** Minor units as an amount of `currency`; without `maximumFractionDigits`, with the currency's own decimals. */
export function formatMoney(minor: number, currency: string, maximumFractionDigits?: number): string {
  const amount = minor / 100;
  const options = { style: 'currency', currency, maximumFractionDigits } as const;
  const format = () => new Intl.NumberFormat(resolveBusinessLocale(), options).format(amount);
  return hostText(format, `${currency} ${amount.toFixed(2)}`);
}

/** An amount as the governance screens show it. */
export function formatMinor(minor: number, currency: string): string {
  return formatMoney(minor, currency, 2);
}

/** A number with digit grouping; without `locale`, in the host's default form. */
export function formatNumber(value: number, locale?: string): string {
  return hostText(() => new Intl.NumberFormat(locale).format(value), String(value));
}

/** 1250 gives "12.50%". */
export function formatBps(bps: number): string {
  return `${(bps / 100).toFixed(2)}%`;
}

const dateStyles = {
  date: { year: 'numeric', month: '2-digit', day: '2-digit' },
  dateTime: { year: 'numeric', month: '2-digit', day: '2-digit', hour: '2-digit', minute: '2-digit' },
  monthDay: { month: '2-digit', day: '2-digit' },
  monthDayTime: { month: '2-digit', day: '2-digit', hour: '2-digit', minute: '2-digit' },
  shortDay: { month: 'short', day: 'numeric' },
} satisfies Record<string, Intl.DateTimeFormatOptions>;

/** An ISO time in the device's time zone. A text that is no time is shown as it is. */
export function formatDate(time: string, style: keyof typeof dateStyles = 'date'): string {
  const date = new Date(time);
  const fallback = String(time ?? '');
  if (Number.isNaN(date.getTime())) return fallback;
  return hostText(() => new Intl.DateTimeFormat(resolveBusinessLocale(), dateStyles[style]).format(date), fallback);
}

/** The letter of an avatar. */
export function initialOf(name: string): string {
  return [...name][0] ?? '';
}
