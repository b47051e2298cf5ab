import { cutText } from '#runtime/text.ts';

const ABSOLUTE_ADDRESS = /^\s*[a-z][a-z\d+.-]*:\/\/[^/?#\s]/i;
const DECIMAL_NUMBER = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

export const formatMinor = (minor: number) => (minor / 100).toLocaleString('en-US', { maximumFractionDigits: 2 });

/** Product fees are shown in dollars, whatever the product settles in. */
export const formatUsd = (minor: number) => `$${formatMinor(minor)}`;

export const formatRate = (basisPoints: number) => `${basisPoints / 100}%`;

/** A typed amount as a number: 0 when it is blank, NaN when it is anything but decimal. */
export function readDecimal(text: string): number {
  const trimmed = text.trim();
  if (!trimmed) return 0;
  return DECIMAL_NUMBER.test(trimmed) ? Number(trimmed) : Number.NaN;
}

/** A typed amount in minor units, or a typed percentage in basis points. */
export const toHundredths = (text: string) => Math.round(readDecimal(text) * 100);

/** A time with exactly the given fields; `invalid` stands in for a text that is no time. */
export function formatTime(time: string, fields: Intl.DateTimeFormatOptions, invalid = time): string {
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? invalid : new Intl.DateTimeFormat('zh-CN', fields).format(date);
}

export const formatShortTime = (time: string) =>
  formatTime(time, { month: '2-digit', day: '2-digit', hour: '2-digit', minute: '2-digit' });

export const formatDate = (time: string) => formatTime(time, { year: 'numeric', month: '2-digit', day: '2-digit' });

export function hostnameOf(address: string | null | undefined, missing: string, unusable: string): string {
  if (!address) return missing;
  // The host resolves anything relative against the platform's origin instead of refusing it.
  if (!ABSOLUTE_ADDRESS.test(address)) return unusable;
  try {
    return new URL(address.trim()).hostname;
  } catch {
    return unusable;
  }
}

export const initialsOf = (name: string) => cutText(name.trim(), 2).toUpperCase();

/** The letter of an avatar; the product's own when there is no name. */
export const initialOf = (name: string | undefined) => ([...(name ?? '')][0] ?? 'P').toUpperCase();

/** "01" for the first of a list. */
export const ordinalOf = (index: number) => String(index + 1).padStart(2, '0');

export const indentedJson = (value: unknown) => JSON.stringify(value, null, 2);
