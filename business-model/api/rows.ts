// The tables in operations/ are written in rows: each function marked "Row" makes one operation out of a path.
import { isObject, malformedReply, request } from './request.ts';

/** Puts `id` in the place of the pattern's one `{name}`, as a single path segment. */
export function fillPath(pattern: string, id: string): string {
  return pattern.replace(/\{\w+\}/, () => encodeURIComponent(id));
}

/** Required parameters are always sent, optional ones only when they are not empty. */
export function withQuery(
  path: string,
  required: Record<string, string>,
  optional: Record<string, string | undefined> = {},
): string {
  const parameters = [...Object.entries(required), ...Object.entries(optional).filter(([, value]) => value)];
  return `${path}?${parameters.map(([name, value = '']) => `${name}=${encodeURIComponent(value)}`).join('&')}`;
}

/** A list of records. A server may leave an empty one out; anything else must not pass for "no records". */
export async function getList<Item = unknown>(path: string): Promise<Item[]> {
  const data = (await request<Item[] | null>(path)) ?? [];
  if (!Array.isArray(data) || !data.every(isObject)) throw malformedReply();
  return data;
}

/** For an answer that a screen shows as it comes. It may be left out, but not be a text or a number. */
export async function asRecord<Result>(answer: Promise<Result>): Promise<Result> {
  const data = await answer;
  if (data !== undefined && data !== null && !isObject(data)) throw malformedReply();
  return data;
}

export function send<Result = unknown>(method: 'POST' | 'PUT', path: string, body: object): Promise<Result> {
  return request<Result>(path, { method, body: JSON.stringify(body) });
}

function named<Value>(names: readonly string[], values: readonly Value[]): Record<string, Value | undefined> {
  return Object.fromEntries(names.map((name, index) => [name, values[index]]));
}

/** Row: a list of one project. Each further argument fills the optional query parameter of the same position. */
export function list<Item = unknown>(path: string, ...filters: string[]) {
  return (tenantId: string, projectId: string, ...values: (string | undefined)[]) =>
    getList<Item>(withQuery(path, { tenantId, projectId }, named(filters, values)));
}

/** Row: a list of the tenant, or of one of its projects. */
export function tenantList<Item = unknown>(path: string) {
  return (tenantId: string, projectId?: string) => getList<Item>(withQuery(path, { tenantId }, { projectId }));
}

/** Row: one record that describes a project. */
export function summary<Result = unknown>(path: string) {
  return (tenantId: string, projectId: string) => asRecord(request<Result>(withQuery(path, { tenantId, projectId })));
}

/** Row: posts the caller's body. */
export function create<Body extends object, Result = unknown>(path: string) {
  return (body: Body) => send<Result>('POST', path, body);
}

/** Row: posts the caller's body to one record. */
export function command<Body extends object, Result = unknown>(pattern: string) {
  return (id: string, body: Body) => send<Result>('POST', fillPath(pattern, id), body);
}

/** Row: moves one record a step on; the body holds only the scope. */
export function step(pattern: string) {
  return (id: string, tenantId: string, projectId: string) =>
    send('POST', fillPath(pattern, id), { tenantId, projectId });
}

/** Row of the commercial models: scope first, then the record; each further argument fills one body field. */
export function scopedCommand<Values extends unknown[] = []>(
  pattern: string,
  ...fields: { [Index in keyof Values]: string }
) {
  return (tenantId: string, projectId: string, id: string, ...values: Values) =>
    send('POST', fillPath(pattern, id), { tenantId, projectId, ...named(fields, values) });
}
