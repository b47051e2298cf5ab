/*
 * Answers requests on the device in place of the network. A request passes a check of its host,
 * then the table of fixed platform answers, and only then is its path translated and handed to the
 * router through `inject`. The backend is looked up anew for each request, so the function can be
 * made before the backend exists, and the fixed answers work even without it.
 */
import { host } from '#runtime/bridge.ts';
import { PLATFORM_ORIGIN } from '#runtime/settings.ts';
import { HeaderMap, type HeaderSource } from '#runtime/web/headers.ts';
import { HostResponse } from '#runtime/web/response.ts';
import { isFields } from '../domain/input.ts';
import { parseStoredJson } from '../domain/json.ts';
import { LOCAL_BASE_ORIGIN, type Router } from '../system/router.ts';
import { IN_APP_CONFIG } from './config.ts';
import { parseJsonBody } from './json-body.ts';

interface LocalRequestOptions {
  method?: string;
  headers?: HeaderSource;
  body?: unknown;
}

const APP_ROOT = '/api/apps/exchange/';
const LOCAL_USER = { id: 'local-exchange-user', displayName: 'IXU', role: 'super' };

/** The platform's questions about the user, which have one fixed answer on a single device. */
const LOCAL_ANSWERS = new Map<string, object>([
  [`${APP_ROOT}session`, { authenticated: true, user: LOCAL_USER }],
  [
    `${APP_ROOT}identity`,
    {
      authenticated: true,
      user: LOCAL_USER,
      business: { available: true },
      bindings: [{ scope: { type: 'platform' }, roles: ['SUPER_ADMIN'] }],
    },
  ],
  [
    `${APP_ROOT}account-binding`,
    { userId: LOCAL_USER.id, accountId: IN_APP_CONFIG.defaultUserId, businessAvailable: true },
  ],
  [`${APP_ROOT}wallet`, { wallet: { balance: 0 } }],
]);

/** Makes the engine's `fetch`: nothing leaves the device, and the backend answers once it has started. */
export function createLocalRequest(startedBackend: () => Router | undefined) {
  const localHosts = [new URL(PLATFORM_ORIGIN).hostname, new URL(LOCAL_BASE_ORIGIN).hostname, '127.0.0.1'];

  return async function request(input: unknown, init?: LocalRequestOptions | null): Promise<HostResponse> {
    // Takes a string, a URL or an object with a `url`. A relative address is resolved against the
    // platform's origin and so passes the host check.
    const url = new URL(String(isFields(input) && input.url ? input.url : input), PLATFORM_ORIGIN);
    if (!localHosts.includes(url.hostname || url.host)) throw new Error('此功能仅使用本机数据');
    // Matched by path alone: neither the method nor the query makes a difference.
    const localAnswer = LOCAL_ANSWERS.get(url.pathname);
    if (localAnswer) return new HostResponse({ status: 200, body: JSON.stringify(localAnswer) });

    const path = backendPath(url.pathname);
    const method = (init?.method || 'GET').toUpperCase();
    const headers = new HeaderMap(init?.headers);
    headers.set('host', url.host);
    // JSON that does not parse throws here, so the promise rejects and no route sees the request.
    const payload = parseBody(init?.body, headers.get('content-type') ?? '');
    const backend = startedBackend();
    if (!backend) throw new Error('本地业务尚未准备完成');

    const answer = await backend.inject({ url: path + url.search, method, headers: headers.record, payload });
    host('route', { path, method, status: answer.status, businessError: businessErrorOf(answer.body) });
    return new HostResponse(answer);
  };
}

/** Undoes the app boundary's mapping of paths. */
function backendPath(path: string): string {
  // For example, `/api/apps/exchange/compat/619014.htm` becomes `/619014.htm`, and
  // `/api/apps/exchange/mobile/market-stream` becomes `/api/mobile/market-stream`. A path outside
  // the prefix stays as it is.
  if (!path.startsWith(APP_ROOT)) return path;
  const subPath = path.slice(APP_ROOT.length);
  if (subPath === 'capabilities') return '/health';
  // Only the word `compat` is cut off: the slash after it becomes the start of the new path.
  return subPath.startsWith('compat/') ? subPath.slice('compat'.length) : `/api/${subPath}`;
}

/**
 * Text counts as a form unless its content type mentions json. In a form that repeats a name, the
 * last value wins. Whatever is neither text nor a form passes through, undefined included.
 */
function parseBody(body: unknown, contentType: string): unknown {
  if (body instanceof URLSearchParams) return Object.fromEntries(body);
  if (typeof body !== 'string') return body;
  return contentType.includes('json') ? parseJsonBody(body) : Object.fromEntries(new URLSearchParams(body));
}

function businessErrorOf(body: string): string {
  // Most answers are successes, some of them large: only a possible failure is worth parsing.
  if (!body.includes('"is_success":"false"')) return '';
  // The text searched for may also sit in a nested record, so the top level of the parsed answer
  // decides.
  const answer = parseStoredJson<unknown>(body, null);
  return isFields(answer) && answer.is_success === 'false' ? String(answer.error_no || 'BUSINESS_ERROR') : '';
}
