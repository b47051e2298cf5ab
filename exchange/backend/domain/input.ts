import { cutText } from '#runtime/text.ts';
import { invariant } from './errors.ts';

const FALSE_WORDS = ['0', 'false', 'off', 'no', 'disabled'];
const MAX_MASKED_LENGTH = 80;
const MAX_MASK_STARS = 10;

/** The text of any value; absent and null give the empty text. */
export const textOf = (value: unknown): string => String(value ?? '');

export const trimmed = (value: unknown): string => textOf(value).trim();

/** Trimmed and upper-cased, as statuses and other codes are read. */
export const upperCased = (value: unknown): string => trimmed(value).toUpperCase();

/** Absent, null or the empty text: what a form sends for a field that was left alone. */
export const isBlank = (value: unknown): value is undefined | null | '' =>
  value === undefined || value === null || value === '';

/** Fields as a client sent them: no value has been checked yet. */
export type Fields = Record<string, unknown>;

export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const isOneOf = <Member>(members: readonly Member[], value: unknown): value is Member =>
  members.includes(value as Member);

/** An absent value keeps the fallback as it is; null, unlike absent, empties the field. */
export function textField(value: unknown, fallback: unknown = '', maxLength = 500): string {
  return value === undefined ? textOf(fallback) : cutText(trimmed(value), maxLength);
}

export function booleanFlag(value: unknown, fallback = true): boolean {
  return isBlank(value) ? fallback : !FALSE_WORDS.includes(trimmed(value).toLowerCase());
}

/** A boolean as the database stores it. */
export const toFlag = (value: boolean): 0 | 1 => (value ? 1 : 0);

export function normalizeCode(value: unknown): string {
  const code = trimmed(value);
  invariant(code, 'MISSING_STOCK_CODE', '藏品代码不能为空');
  return code;
}

/** Hides the middle of an identity or bank number. A text that is already masked is left as it is. */
export function maskSensitive(value: unknown, visibleStart = 3, visibleEnd = 4): string {
  const text = trimmed(value);
  if (!text || text.includes('*')) return cutText(text, MAX_MASKED_LENGTH);
  if (text.length <= visibleStart + visibleEnd) return '*'.repeat(text.length);
  const start = cutText(text, visibleStart);
  // A character that lies across either edge is hidden whole.
  const end = text.slice(text.length - visibleEnd).replace(/^[\udc00-\udfff]/, '');
  return start + '*'.repeat(Math.min(text.length - start.length - end.length, MAX_MASK_STARS)) + end;
}

/** Tests whether texts, joined by blanks, contain a search word in any letter case. There are no wildcards. */
export function keywordMatcher(query: unknown): (texts: readonly unknown[]) => boolean {
  const keyword = trimmed(query).toLowerCase();
  return (texts) => !keyword || texts.join(' ').toLowerCase().includes(keyword);
}

/** Stock codes compare without regard to letter case. */
export const sameCode = (left: string, right: string): boolean => left.toLowerCase() === right.toLowerCase();
