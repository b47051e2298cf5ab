import { type Fields, isBlank, isFields } from '../domain/input.ts';
import type { RouteRequest } from '../system/http.ts';

export const bodyOf = (request: RouteRequest): Fields => (isFields(request.body) ? request.body : {});

/** The first candidate that is present. "0" and "false" are present; null and the empty text are not. */
export const first = (...candidates: unknown[]): unknown => candidates.find((value) => !isBlank(value));

/** The request key of an administrator or team command. The numbered endpoints have names of their own. */
export function idempotencyKeyOf(request: RouteRequest): unknown {
  const body = bodyOf(request);
  return first(request.headers['x-idempotency-key'], body.idempotencyKey, body.idempotency_key, body.request_id);
}
