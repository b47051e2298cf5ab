/*
 * Checks how web interfaces such as `fetch`, `URL` and `AbortSignal` behave inside the engine,
 * including where the video and the workbench differ. A `prepare` callback sets up the driver's
 * network before the function runs, by cutting, holding or intercepting an address. The expected
 * values record the exact behaviour a client sees, even where a browser would act otherwise.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { probe, resultOf } from './probe.ts';

// The workbench writes as browsers do: `a` keeps its first place, a space becomes `+`, and
// brackets are escaped. The video moves the changed key to the end, writes `%20` and leaves
// brackets alone.
test.each([
  ['video', 'b=%E4%B9%B0%20(1)&a=3'],
  ['workbench', 'a=3&b=%E4%B9%B0+%281%29'],
] as const)('the %s writes a changed query its own way', async (kind, expected) => {
  const text = await resultOf(kind, () => {
    const query = new URLSearchParams('?a=1&&b=%E4%B9%B0+(1)&a=2');
    query.set('a', '3');
    return String(query);
  });
  expect(text).toBe(expected);
});

test('a changed parameter shows in the text of an address, not in its fields', async () => {
  const result = await resultOf('video', () => {
    const url = new URL('/list?page=1#top', 'https://a.example');
    url.searchParams.set('page', '2');
    return [String(url), url.search];
  });
  // In a browser `search` would follow the change. Here only the whole address does, so code that
  // needs the new query must read that.
  expect(result).toEqual(['https://a.example/list?page=2#top', '?page=1']);
});

test('an error status is an answer; a transport failure rejects', async () => {
  const prepare = (app: AppDriver) => app.network.cut('/down');
  const result = await resultOf(
    'video',
    async () => {
      const missing = await fetch('/missing');
      return [missing.status, missing.ok, await missing.json(), await fetch('/down').catch((error) => error.message)];
    },
    { prepare },
  );
  expect(result).toEqual([404, false, { error: 'Unknown route GET /missing' }, '网络连接失败']);
});

test.each([
  ['video', 'Request cancelled', 0],
  ['workbench', '请求已取消', 1],
] as const)('a timed signal ends a hanging request of the %s', async (kind, message, cancellations) => {
  const prepare = (app: AppDriver) => app.network.hold('/slow');
  const { app, result } = await probe(kind, () => fetch('/slow', { signal: AbortSignal.timeout(5000) }), { prepare });
  // Still pending at this point, the request is really being held, and the failure below comes
  // from the signal alone.
  expect(result()).toBe('pending');
  await app.advance(5000);
  expect(result()).toEqual({ failed: message });
  // Both kinds reject the promise, but only the workbench tells the host to cancel the request.
  expect(app.host.sent('cancelRequest')).toHaveLength(cancellations);
});

test('a picture reaches the video client as a handle, which is also its object address', async () => {
  const picture = () => new Response(new Uint8Array([1, 2, 3]), { headers: { 'content-type': 'image/png' } });
  const result = await resultOf(
    'video',
    async ({ host }) => {
      const blob = await (await fetch('/picture.png')).blob();
      // `AQID` is the base64 of bytes 1, 2 and 3, so the host has found the picture's content from
      // the object address alone.
      return [blob.type, blob.size, host('readMedia', { source: URL.createObjectURL(blob) })];
    },
    { prepare: (app) => app.network.intercept('/picture.png', picture) },
  );
  expect(result).toEqual(['image/png', 3, 'data:image/png;base64,AQID']);
});
