import type { AdminAnswers } from '../../../backend/api/answers.ts';
import { appFetch } from '../../shared/account.ts';
import { REQUEST_TIMEOUT_MS, type Refusal, RefusalError, withOneRetry } from '../../shared/refusals.ts';
import { type RouteArguments, resolveRoute } from '../../shared/requests.ts';
import type { AdminContext } from './context.ts';

/** A method and a path pattern, such as "POST /api/admin/pickups/:pickupNo/status". */
export type Route = keyof AdminAnswers;
export type Answer<Name extends Route> = AdminAnswers[Name];

export interface RequestOptions extends RouteArguments {
  body?: object;
  idempotencyKey?: string;
  headers?: Record<string, string>;
  signal?: AbortSignal;
  retry?: boolean;
}

export const codeOf = (error: unknown): string => (error instanceof RefusalError ? error.code : 'REQUEST_FAILED');

/** Whether the backend refused what a read asked for, such as a reversed date range. */
export const isRefusedQuery = (error: unknown): error is RefusalError =>
  error instanceof RefusalError && error.status === 400;

const bodyOf = (response: Response) => response.json().catch(() => ({}));

function headersOf(admin: AdminContext, { body, idempotencyKey, headers }: RequestOptions): Record<string, string> {
  return {
    'x-admin-key': admin.key,
    ...(body && { 'content-type': 'application/json' }),
    ...(idempotencyKey && { 'x-idempotency-key': idempotencyKey }),
    ...headers,
  };
}

/** Calls an administrator route. A read that fails for a passing reason is sent once more; a command never is. */
export async function api<Name extends Route>(
  admin: AdminContext,
  route: Name,
  options: RequestOptions = {},
): Promise<Answer<Name>> {
  const { method, address } = resolveRoute(route, options);

  async function send(): Promise<Answer<Name>> {
    const response = await appFetch(address, {
      method,
      headers: headersOf(admin, options),
      body: options.body && JSON.stringify(options.body),
      signal: options.signal ?? AbortSignal.timeout(REQUEST_TIMEOUT_MS),
    });
    const body = await bodyOf(response);
    if (!response.ok) throw new RefusalError(response.status, body);
    return body;
  }

  return method === 'GET' && options.retry !== false ? withOneRetry(send) : send();
}

/** Reads a route that answers with a file. */
export async function fetchFile(admin: AdminContext, route: Route, routeArguments: RouteArguments): Promise<Blob> {
  const response = await appFetch(resolveRoute(route, routeArguments).address, {
    headers: { 'x-admin-key': admin.key },
  });
  if (response.ok) return response.blob();
  const { message, error }: Refusal = await bodyOf(response);
  throw new Error(message || error || `导出失败（${response.status}）`);
}
