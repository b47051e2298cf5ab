import { afterEach, expect, test, vi } from 'vitest';
import { api, type Route } from './api.ts';
import type { AdminContext } from './context.ts';
import { createStore } from './store.ts';

const admin: AdminContext = { store: createStore(), views: [], key: 'the-key', loads: new Set() };

/** The in-process backend never fails in passing, so these answers stand in for it. */
function answerWith(answer: () => Response) {
  const fetch = vi.fn(async (_address: string, _options: RequestInit) => answer());
  vi.stubGlobal('fetch', fetch);
  return fetch;
}

afterEach(() => vi.unstubAllGlobals());

test.each<[Route, number, string, number, string]>([
  ['GET /api/admin/state', 503, 'not JSON', 2, '请求失败（503）'],
  ['GET /api/admin/state', 400, '{"message":"稍后再试","retryable":true}', 2, '稍后再试'],
  ['GET /api/admin/state', 400, '{"error_code":"BAD","retryable":false}', 1, 'BAD'],
  ['POST /api/admin/delist', 503, '{"message":"繁忙"}', 1, '繁忙'],
])('%s answered %i with %s is sent %i time(s)', async (route, status, body, attempts, message) => {
  const fetch = answerWith(() => new Response(body, { status }));
  await expect(api(admin, route)).rejects.toMatchObject({ message, status });
  expect(fetch).toHaveBeenCalledTimes(attempts);
});

test('encodes path parameters, leaves out empty filters and sends the key', async () => {
  const fetch = answerWith(() => new Response('{}'));
  await api(admin, 'GET /api/admin/market/:stockCode', { params: ['../a b'], query: { side: '', limit: 5 } });
  const [address, options] = fetch.mock.calls[0] ?? [];
  expect(address).toMatch(/\/admin\/market\/\.\.%2Fa%20b\?limit=5$/);
  expect(new Headers(options?.headers).get('x-admin-key')).toBe('the-key');
});
