import { wellFormed } from '#runtime/text.ts';

/** No field comes near it, and whatever walks a body afterwards (hashing, the audit) has stack enough for it. */
const MAX_DEPTH = 64;

/**
 * Parses a request's body without the three things that JSON can say and no reader of a field expects: half of a
 * character, which the database would store as something other than what was hashed; a `toString` of a record's own,
 * which keeps it from being read as text; and nesting without end.
 */
export const parseJsonBody = (text: string): unknown => usable(JSON.parse(text), 0);

function usable(value: unknown, depth: number): unknown {
  if (typeof value === 'string') return wellFormed(value);
  if (typeof value !== 'object' || value === null) return value;
  if (depth >= MAX_DEPTH) return null;
  if (Array.isArray(value)) return value.map((item) => usable(item, depth + 1));
  const fields = Object.entries(value).filter(([name]) => name !== 'toString');
  return Object.fromEntries(fields.map(([name, field]) => [name, usable(field, depth + 1)]));
}
