/**
 * The failure's own message, or `fallback` when it carries none for the user. A `TypeError` is the engine's
 * complaint about an answer that lacked what was read from it.
 */
export function failureText(failure: unknown, fallback: string): string {
  const hasMessage = failure instanceof Error && !(failure instanceof TypeError) && failure.message;
  return hasMessage ? failure.message : fallback;
}
