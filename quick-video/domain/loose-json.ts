/** Readers for JSON whose shape nobody has promised. */

/** The parsed value, or undefined for a text that is not JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The value at the end of a path of members, or undefined where the path leaves the objects. */
export function memberAt(value: unknown, ...path: (string | number)[]): unknown {
  return path.reduce(
    (parent, name) => (parent && typeof parent === 'object' ? Reflect.get(parent, name) : undefined),
    value,
  );
}

/**
 * The first value that is not absent, null, false, zero or empty, as text; else the empty text. A record or a list has
 * no text that a user could read, and is passed over.
 */
export function firstText(...values: unknown[]): string {
  return String(values.find((value) => value && typeof value !== 'object') ?? '');
}

export function failureMessage(failure: unknown, fallback: string): string {
  return firstText(memberAt(failure, 'message'), fallback);
}
