/**
 * The canonical JSON over which hashes are taken: keys sorted, no white space, absent values written as null.
 * Stored hashes depend on every byte of it.
 */
export function stableJson(value: unknown): string {
  if (Array.isArray(value)) return `[${Array.from(value, stableJson).join(',')}]`;
  if (value === null || typeof value !== 'object') return JSON.stringify(value) ?? 'null';
  const members = Object.keys(value)
    .sort()
    .map((key) => `${JSON.stringify(key)}:${stableJson(Reflect.get(value, key))}`);
  return `{${members.join(',')}}`;
}

/** Reads a JSON column that this backend wrote. A text that was cut short or tampered with gives the fallback. */
export function parseStoredJson<Value>(text: string | null | undefined, fallback: Value): Value {
  try {
    return JSON.parse(text ?? '');
  } catch {
    return fallback;
  }
}
