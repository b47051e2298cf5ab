import { cutText } from '#runtime/text.ts';
import { invariant } from '../domain/errors.ts';
import { isOneOf, trimmed } from '../domain/input.ts';

const MAX_CODE_LENGTH = 30;
const MAX_KEYWORD_LENGTH = 120;

/** The code and the message of a refusal. */
export type Refusal = readonly [code: string, message: string];

/** Trimmed and cut. Null, 0 and false read as the empty text. */
export const cleanText = (value: unknown, maxLength = 500): string => cutText(trimmed(value || ''), maxLength);

export const cleanCode = (value: unknown): string => cleanText(value, MAX_CODE_LENGTH).toUpperCase();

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

/** A setting in hours: at least one, and the fallback when it is unset, zero or not a number. */
export const readHours = (value: unknown, fallback: number): number => Math.max(1, Number(value) || fallback);
