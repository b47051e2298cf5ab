/*
 * Tests the event stream through a fake channel that collects what is written to it. Events go in
 * on the app's own bus and are read back out of the collected text, which covers the way from bus
 * to frame. Timers are counted too, since each open stream has an interval that must end with it.
 */
import { expect, it, vi } from 'vitest';
import type { MarketStreamMessage } from './market-stream.ts';
import { createTestApp, MEMBER, type TestApp } from './testing/test-app.ts';

const STREAM = '/api/mobile/market-stream';

/**
 * The returned record goes on changing after this resolves, because the channel's functions write
 * into it.
 */
async function openStream({ app }: TestApp) {
  const stream = { text: '', ended: false, disconnect: () => {} };
  await app.inject({
    url: STREAM,
    channel: {
      writeHead: (_status, headers) => expect(headers['content-type']).toContain('text/event-stream'),
      write: (text) => Object.assign(stream, { text: stream.text + text }),
      end: () => Object.assign(stream, { ended: true }),
      // Keeps the listener that the stream registers for `close`, so calling `disconnect` plays a
      // client that leaves.
      once: (_event, disconnect) => Object.assign(stream, { disconnect }),
    },
  });
  return stream;
}

/**
 * Heartbeats have no `id:` line and are therefore left out.
 */
const messagesIn = (text: string): MarketStreamMessage[] =>
  [...text.matchAll(/^id: \d+\nretry: 3000\ndata: (.*)\n\n/gm)].map(([, data = '']) => JSON.parse(data));

it("carries the market's events and the member's own, and nobody else's", async () => {
  const test = await createTestApp();
  const stream = await openStream(test);
  const { eventBus } = test.app;
  // The transfer belongs to another account, and `venue.updated` is in neither set of streamed
  // events. Both still use up a number, so 5 follows 2.
  eventBus.publish('trade.executed', { buyer_account: 'A', seller_account: 'B', stock_code: 'DDD' });
  eventBus.publish('fund.transfer.completed', { fund_account: 'A' });
  eventBus.publish('venue.updated', { fund_account: MEMBER });
  eventBus.publish('pickup.approved', { fund_account: MEMBER, position: { stock_code: 'LTX' } });

  expect(
    messagesIn(stream.text).map(({ sequence, type, scope, stock_code }) => [sequence, type, scope, stock_code]),
  ).toEqual([
    [1, 'stream.ready', 'ACCOUNT', ''],
    [2, 'trade.executed', 'MARKET', 'DDD'],
    [5, 'pickup.approved', 'ACCOUNT', 'LTX'],
  ]);
  // Exactly one heartbeat interval.
  vi.advanceTimersByTime(15_000);
  expect(stream.text).toMatch(/\n: heartbeat 2026-03-13T02:00:15.000Z\n\n$/);
});

it('cleans up when the client leaves and when the backend closes', async () => {
  const test = await createTestApp();
  const [leaving, staying] = [await openStream(test), await openStream(test)];
  leaving.disconnect();
  test.app.eventBus.publish('instrument.updated', {});
  // The one who left has only its opening message.
  expect([messagesIn(leaving.text).length, messagesIn(staying.text).length]).toEqual([1, 2]);

  await test.app.close();
  expect([staying.ended, test.app.marketStream.size, vi.getTimerCount()]).toEqual([true, 0, 0]);
});

it('fails without a streaming channel and leaves nothing behind', async () => {
  const { app, send } = await createTestApp();
  // Counted after the start, so that the app's own timers are included and only a timer left by
  // the failed stream would show.
  const timers = vi.getTimerCount();
  expect(await send(`GET ${STREAM}`)).toMatchObject({
    status: 500,
    json: { error_code: 'INTERNAL_ERROR', retryable: true },
  });
  expect([app.marketStream.size, vi.getTimerCount()]).toEqual([0, timers]);
});
