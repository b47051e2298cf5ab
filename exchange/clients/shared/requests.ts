export type Query = Record<string, string | number | null | undefined>;

/** Appends the query's values that are set, in their order. */
export function withQuery(path: string, query: Query = {}): string {
  const parameters = new URLSearchParams();
  for (const [name, value] of Object.entries(query)) {
    if (value || value === 0) parameters.set(name, String(value));
  }
  const text = parameters.toString();
  return text ? `${path}?${text}` : path;
}

/** Made once per command: a command that is sent again is a new command. */
export const newIdempotencyKey = (prefix: string): string => `${prefix}-${crypto.randomUUID()}`;

export const pause = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, milliseconds));
