import { encodePart } from '#runtime/text.ts';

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

export interface RouteArguments {
  /** The values of the pattern's `:names`, in their order. */
  params?: readonly (string | number)[];
  query?: Query;
}

/** A route is a method and a path pattern, such as "POST /api/admin/pickups/:pickupNo/status". */
export function resolveRoute(route: string, { params = [], query }: RouteArguments) {
  const [method = 'GET', pattern = ''] = route.split(' ');
  const values = [...params];
  const path = pattern.replace(/:\w+/g, () => encodePart(values.shift() ?? ''));
  return { method, address: withQuery(path, query) };
}

/** Made once per command: a command that is sent again is a new command. */
export const newIdempotencyKey = (prefix: string): string => `${prefix}-${crypto.randomUUID()}`;
