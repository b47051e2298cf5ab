import { isBlank } from '../domain/input.ts';
import type { RouteRequest } from '../system/http.ts';

/** Fields as a client sent them: no value has been checked yet. */
export type Fields = Record<string, unknown>;

export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const bodyOf = (request: RouteRequest): Fields => (isFields(request.body) ? request.body : {});

/** The first candidate that is present. "0" and "false" are present; null and the empty text are not. */
export const first = (...candidates: unknown[]): unknown => candidates.find((value) => !isBlank(value));

/** The request key of an administrator or team command. The numbered endpoints have names of their own. */
export function idempotencyKeyOf(request: RouteRequest): unknown {
  const body = bodyOf(request);
  return first(request.headers['x-idempotency-key'], body.idempotencyKey, body.idempotency_key, body.request_id);
}
