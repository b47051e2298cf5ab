/*
 * Fixes the shape of what `/api/` paths send back: version and request-id headers, JSON error
 * bodies, and a document listing the routes. `installApiContract` puts two hooks and two fallback
 * handlers on the router. The route hook fills a registry that the returned `document` function
 * reads later, so a route counts from the moment it is added. Failures under `/api/` flow through
 * `sendApiError`, which takes the status and the body from the same error and options. Other paths
 * get plain answers.
 */
import { failureOf } from '../domain/errors.ts';
import type { Reply, RouteRequest } from '../system/http.ts';
import { type Router, sendPlainError } from '../system/router.ts';

const API_VERSION = '1.0';
const API_CONTRACT_ID = 'kvt-auction-api-v1';
/**
 * These add the 4xx codes worth repeating, such as 429, to the rule in `apiErrorPayload` that
 * already marks any status from 500 up as retryable.
 */
const RETRYABLE_STATUS_CODES = new Set([408, 425, 429, 502, 503, 504]);
/**
 * The anchors make the whole value match, so an id with a space or one of 7 characters is replaced
 * as a whole, not shortened or cleaned.
 */
const REQUEST_ID_PATTERN = /^[A-Za-z0-9._:-]{8,128}$/;

export interface ContractRoute {
  method: string;
  path: string;
  profile: 'mobile-json' | 'team-json' | 'admin-json';
}

interface ApiErrorOptions {
  fallbackCode?: string;
  fallbackMessage?: string;
  statusCode?: number;
}

export type ApiErrorPayload = ReturnType<typeof apiErrorPayload>;

const CONTRACT_TERMS = {
  contract_id: API_CONTRACT_ID,
  api_version: API_VERSION,
  compatibility: {
    current: '/api/* uses contract v1',
    legacy: '/*.htm keeps the original H5 envelope',
    breaking_changes: 'publish under /api/v2 and keep v1 during the migration window',
  },
  conventions: {
    field_case: 'snake_case for new JSON fields; frozen legacy fields remain compatible',
    money: 'decimal strings at API boundaries; integer minor units inside the database',
    time: 'UTC ISO-8601 strings',
    pagination: 'limit and offset',
    idempotency: 'X-Idempotency-Key for commands with financial or state-changing effects',
    tracing: 'X-Request-ID request/response header and request_id in error bodies',
  },
  error_contract: {
    required_fields: ['ok', 'error_code', 'message', 'retryable', 'request_id', 'api_version'],
    compatibility_fields: ['error'],
    status_classes: {
      400: 'invalid request or business precondition',
      401: 'authentication required',
      403: 'identity or permission denied',
      404: 'resource or route not found',
      409: 'idempotency, state, approval or concurrency conflict',
      429: 'rate limited',
      500: 'unexpected internal failure',
      503: 'temporarily unavailable or readiness failed',
    },
  },
};

const isApiPath = (path: string) => path.startsWith('/api/');

/** The caller's own id when it is well-formed, else the one the router drew for the request. */
function apiRequestId(request: RouteRequest): string {
  const supplied = request.headers['x-request-id']?.trim() ?? '';
  return REQUEST_ID_PATTERN.test(supplied) ? supplied : request.id;
}

/**
 * A status set in the options wins over the one the error carries, and 500 covers errors with
 * neither. Header and body both use this function, so `retryable` agrees with the HTTP status
 * sent.
 */
const statusOf = (error: unknown, options: ApiErrorOptions) => options.statusCode ?? failureOf(error).statusCode ?? 500;

/**
 * Builds the error body from whatever `failureOf` reads out of the error. The code falls back when
 * it is undefined, the message also when it is empty. A 409 gives `retryable: false`, a 429 or 500
 * gives true. `error` repeats `error_code` because the contract lists it as a compatibility field.
 */
export function apiErrorPayload(request: RouteRequest, error: unknown, options: ApiErrorOptions = {}) {
  const { fallbackCode = 'REQUEST_FAILED', fallbackMessage = '请求处理失败' } = options;
  const { code = fallbackCode, message, details = null } = failureOf(error);
  const status = statusOf(error, options);
  return {
    ok: false as const,
    error: code,
    error_code: code,
    message: message || fallbackMessage,
    details,
    retryable: status >= 500 || RETRYABLE_STATUS_CODES.has(status),
    request_id: apiRequestId(request),
    api_version: API_VERSION,
  };
}

export function sendApiError(reply: Reply, error: unknown, options: ApiErrorOptions = {}): void {
  reply.code(statusOf(error, options)).send(apiErrorPayload(reply.request, error, options));
}

/** Must be installed before anything else, so that its registry sees every route and its hook runs first. */
export function installApiContract(router: Router) {
  const registry: ContractRoute[] = [];
  router.addHook('onRoute', ({ method, url }) => {
    // HEAD is left out so that the published count holds no HEAD entries.
    if (isApiPath(url) && method !== 'HEAD') registry.push({ method, path: url, profile: profileOf(url) });
  });
  router.addHook('onRequest', (request, reply) => {
    // Set before the handler runs, so a successful answer carries the id too; an error body
    // computes the same id again from the same request.
    if (isApiPath(request.path)) reply.headers({ 'X-API-Version': API_VERSION, 'X-Request-ID': apiRequestId(request) });
  });
  router.setErrorHandler(sendUnhandledError);
  router.setNotFoundHandler(sendRouteNotFound);

  return {
    registry,
    // The list is copied before sorting because `sort` works in place and the registry itself is
    // handed out in order of registration. Sorting by path, then method, keeps the document
    // independent of that order.
    document: () => ({
      ...CONTRACT_TERMS,
      route_count: registry.length,
      routes: [...registry].sort((a, b) => a.path.localeCompare(b.path) || a.method.localeCompare(b.method)),
    }),
  };
}

/**
 * Whatever is neither mobile nor team falls to `admin-json`, so `/api/meta/contract` is listed
 * with that profile as well.
 */
function profileOf(path: string): ContractRoute['profile'] {
  if (path.startsWith('/api/mobile/')) return 'mobile-json';
  return path.startsWith('/api/team/') ? 'team-json' : 'admin-json';
}

function sendUnhandledError(error: unknown, request: RouteRequest, reply: Reply): void {
  request.log.warn('api request rejected', { error });
  if (!isApiPath(request.path)) {
    sendPlainError(error, request, reply);
  } else if (error instanceof Error && 'validation' in error && error.validation) {
    // A validation failure without a status of its own becomes 400 here; left to `statusOf` it
    // would turn into 500 and be reported as retryable.
    sendApiError(reply, error, {
      fallbackCode: 'VALIDATION_FAILED',
      fallbackMessage: '请求字段不符合接口契约',
      statusCode: failureOf(error).statusCode ?? 400,
    });
  } else {
    sendApiError(reply, error, { fallbackCode: 'INTERNAL_ERROR', fallbackMessage: '服务器内部错误' });
  }
}

function sendRouteNotFound(request: RouteRequest, reply: Reply): void {
  if (isApiPath(request.path)) {
    // A plain object serves as the error here, with its code, message and status read through
    // `failureOf` like those of a thrown one.
    sendApiError(reply, { code: 'API_ROUTE_NOT_FOUND', message: '接口不存在或版本不受支持', statusCode: 404 });
  } else {
    reply.code(404).type('text/plain; charset=utf-8').send('Not Found');
  }
}
