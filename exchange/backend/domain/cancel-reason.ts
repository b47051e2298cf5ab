import { invariant } from './errors.ts';
import { textField } from './input.ts';

const MIN_REASON_LENGTH = 2;

/** How one kind of cancellation reads its reason: the default, and the refusal of a reason that is too short. */
interface ReasonRule {
  fallback: string;
  code: string;
  message: string;
}

/** A member may leave the reason out, but may not give an empty or one-character one. */
export function readCancelReason(value: unknown, { fallback, code, message }: ReasonRule): string {
  const reason = textField(value, fallback).trim();
  invariant(reason.length >= MIN_REASON_LENGTH, code, message);
  return reason;
}
