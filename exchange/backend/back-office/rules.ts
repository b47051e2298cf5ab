import type { Filter } from '../db/filter.ts';
import { HOUR_MS, MINUTE_MS } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { cutText, isOneOf, trimmed } from '../domain/input.ts';
import { randomUUID } from '../system/node-services/crypto.ts';

const MAX_KEYWORD_LENGTH = 120;

/** The code and the message of a refusal. */
export type Refusal = readonly [code: string, message: string];

/** Trimmed and cut. Null, 0 and false read as the empty text. */
export const cleanText = (value: unknown, maxLength = 500): string => cutText(trimmed(value || ''), maxLength);

export const cleanCode = (value: unknown, maxLength = 30): string => cleanText(value, maxLength).toUpperCase();

export const cleanKeyword = (value: unknown): string => cleanText(value, MAX_KEYWORD_LENGTH).toLowerCase();

/** Reads one of a fixed list of codes, in any letter case. */
export function readCode<Code extends string>(value: unknown, codes: readonly Code[], refusal: Refusal): Code {
  const code = cleanCode(value);
  invariant(isOneOf(codes, code), ...refusal);
  return code;
}

/** As `readCode`, for a list filter: an empty value filters nothing. */
export function readCodeFilter<Code extends string>(value: unknown, codes: readonly Code[], refusal: Refusal) {
  return cleanCode(value) ? readCode(value, codes, refusal) : undefined;
}

/** The number of a work item, a shift or a handover sheet. */
export function backOfficeNo(prefix: 'WK' | 'SH' | 'HO'): string {
  return `${prefix}-${Date.now().toString(36)}-${randomUUID().slice(0, 8)}`.toUpperCase();
}

/** A missing or unreadable base counts as now. */
export function minutesAfter(base: string | null | undefined, minutes: number): string {
  const start = Date.parse(base ?? '');
  return new Date((Number.isNaN(start) ? Date.now() : start) + minutes * MINUTE_MS).toISOString();
}

export const minutesAgo = (minutes: number): string => new Date(Date.now() - minutes * MINUTE_MS).toISOString();

export const ageInHours = (time: string): number => (Date.now() - Date.parse(time)) / HOUR_MS;

/** A setting in hours: at least one, and the fallback when it is unset, zero or not a number. */
export const readHours = (value: unknown, fallback: number): number => Math.max(1, Number(value) || fallback);

/** Checks a guarded update: when it changed no row, someone else got to the record since it was read. */
export function ensureChanged(changedRows: number, code: string, message: string): void {
  invariant(changedRows > 0, code, message, 409);
}

/** An ORDER BY term that puts the listed values first, in their order. Both come from code. */
export function rankSql(column: string, values: readonly string[]): string {
  const ranks = values.map((value, rank) => `WHEN '${value}' THEN ${rank}`);
  return `CASE ${column} ${ranks.join(' ')} ELSE ${values.length} END`;
}

/** Narrows to the rows whose columns, read as one text, contain the keyword. "%" and "_" in it are wildcards. */
export function matchKeyword(filter: Filter, columns: readonly string[], keyword: string): Filter {
  return filter.when(keyword, `LOWER(${columns.join(" || ' ' || ")}) LIKE ?`, `%${keyword}%`);
}
