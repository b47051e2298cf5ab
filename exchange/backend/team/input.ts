import type { Input } from '../domain/context.ts';
import { parseInstant } from '../domain/dates.ts';
import { upperCased } from '../domain/input.ts';

/** One of `codes`, whatever its case and surrounding blanks; nothing for any other value. */
export function readCode<Code extends string>(value: unknown, codes: readonly Code[]): Code | undefined {
  const given = upperCased(value);
  return codes.find((code) => code === given);
}

/** A number or numeric text; null and empty text count as 0, anything else is not a number. */
export function readNumber(value: unknown): number {
  return value === null || typeof value === 'number' || typeof value === 'string' ? Number(value) : Number.NaN;
}

/** The nearest whole number, halves up. */
export function readRounded(value: unknown): number {
  return Math.round(readNumber(value)) + 0; // Adding 0 turns -0 into 0.
}

/** ISO-8601 text or epoch milliseconds as the stored form of a time; nothing when it is not a time. */
export function readTime(value: unknown): string | undefined {
  return parseInstant(typeof value === 'number' ? new Date(value).toJSON() : value);
}

export function readFutureTime(value: unknown): string | undefined {
  const time = readTime(value);
  return time && Date.parse(time) > Date.now() ? time : undefined;
}

/** The fields of a record or the entries of a list; any other value has none. */
export function readFields<Name extends string>(value: unknown): Input<Name> {
  return typeof value === 'object' && value !== null ? value : {};
}

export function isBetween(value: number, min: number, max: number): boolean {
  return value >= min && value <= max;
}

/** The limit of every note, result and reason. */
export const MAX_NOTE_LENGTH = 500;

/** Who gives a command, and in whose network. */
export interface CommandContext {
  scopeId?: string;
  actorId?: string;
}

/** The scope of a command is the actor's own network unless another was chosen. */
export function readCommandContext({ scopeId, actorId }: CommandContext): Required<CommandContext> {
  return { scopeId: scopeId || actorId || '', actorId: actorId || '' };
}

/** The context of a member acting in their own network. */
export function actingAs(memberId: string): CommandContext {
  return { scopeId: memberId, actorId: memberId };
}

/** What a command that moves a record to another status takes. */
export type StatusInput = Input<'status' | 'note'>;
