/*
 * Runs the dispatcher against a real HTTP server on the local machine and checks both sides: the
 * requests that arrived and the state stored for the event. `openOutbox` builds an office, a
 * receiver and one waiting event; the test chooses the receiver's answers and moves the clock to
 * make retries due.
 */
import { createHmac } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { describe, expect, it, onTestFinished } from 'vitest';
import { enqueueIntegrationEvent, outboxEvent } from '../../ledger/outbox.ts';
import { passMinutes, setClock } from '../../testing/clock.ts';
import { createTestOffice, START } from '../testing/office-fixture.ts';
import { OutboxDispatcher, type OutboxDispatcherOptions } from './outbox-dispatcher.ts';

/** A webhook on a local port. `answer` gives the status, of a redirect too; with none the request is left hanging. */
async function startReceiver(answer: () => number | undefined) {
  const requests: { headers: IncomingHttpHeaders; body: string }[] = [];
  const server = createServer(async (request, response) => {
    requests.push({ headers: request.headers, body: await text(request) });
    const status = answer();
    // The location header goes out with every status but matters to redirects alone. It points
    // back to this server, so a redirect that was followed would show up as a second request.
    if (status) response.writeHead(status, { location: '/elsewhere' }).end();
  });
  // Port 0 lets the system pick a free one, which `address()` can tell only once the server is
  // listening.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  // Requests left hanging would otherwise hold their connections open after the test.
  onTestFinished(() => server.close().closeAllConnections());
  return { requests, origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}` };
}

async function openOutbox(answer: () => number | undefined, options: Partial<OutboxDispatcherOptions> = {}) {
  const { db, service } = createTestOffice();
  const receiver = await startReceiver(answer);
  // The path and token are there to show that the summary gives the origin alone. `options` comes
  // last, so a test can replace the address.
  const dispatcher = new OutboxDispatcher({ db, service, webhookUrl: `${receiver.origin}/hook?token=t`, ...options });
  // The keys are out of order on purpose: the body delivered has `a` before `z`.
  const enqueue = () =>
    enqueueIntegrationEvent(service, {
      topic: 'a.b',
      aggregateType: 'A',
      aggregateId: '1',
      payload: { z: 1, a: '玉' },
    });
  const event = enqueue();
  const stored = () => outboxEvent(service, event.event_no);
  return { db, service, ...receiver, dispatcher, enqueue, event, stored };
}

describe('a delivery', () => {
  it('is signed over its time and its body, and made once, oldest event first', async () => {
    // The spaces belong to the secret, which is used untrimmed; the expected signature is made
    // with them too.
    const { dispatcher, requests, origin, enqueue, event, stored } = await openOutbox(() => 204, {
      webhookSecret: ' s ',
    });
    enqueue();
    expect(await dispatcher.dispatchOnce({ limit: 1 })).toMatchObject({
      run: { claimed: 1, delivered: 1, failed: 0 },
      summary: { signed: true, target: origin, last_run_at: START, pending: 1, delivered: 1 },
    });
    // Written out as text because the signature covers the exact characters; another key order
    // would break it.
    const body =
      `{"event_no":"${event.event_no}","topic":"a.b","aggregate_type":"A","aggregate_id":"1",` +
      `"payload":{"a":"玉","z":1},"payload_hash":"${event.payload_hash}","occurred_at":"${START}"}`;
    const signature = `sha256=${createHmac('sha256', ' s ').update(`${START}.${body}`).digest('hex')}`;
    expect(requests).toMatchObject([{ body, headers: { 'x-kvt-timestamp': START, 'x-kvt-signature': signature } }]);
    expect(stored()).toMatchObject({ status: 'DELIVERED', attempt_count: 1, delivered_at: START });
    // Two events were written and one is delivered, so just the second is left to claim.
    expect((await dispatcher.dispatchOnce()).run?.claimed).toBe(1);
  });

  it('backs off up to an hour, and ends as a dead letter', async () => {
    const { dispatcher, requests, stored } = await openOutbox(() => 503, { maxAttempts: 11 });
    const delays: number[] = [];
    while (stored().status !== 'DEAD') {
      await dispatcher.dispatchOnce();
      // The next attempt lies in the future, so a pass made at once finds nothing due.
      expect((await dispatcher.dispatchOnce()).run?.claimed).toBe(0);
      delays.push((Date.parse(stored().next_attempt_at) - Date.now()) / 1000);
      setClock(stored().next_attempt_at);
    }
    // The delay doubles from 5 seconds: the tenth is 5 × 2^9 = 2560, and the eleventh would be
    // 5120 but is cut to 3600.
    expect(delays).toEqual([5, 10, 20, 40, 80, 160, 320, 640, 1280, 2560, 3600]);
    expect(stored()).toMatchObject({ attempt_count: 11, last_error: 'Webhook responded with HTTP 503' });
    expect(requests[0]?.headers).not.toHaveProperty('x-kvt-signature');
  });

  it.each([302, 307])('fails at a redirect with %i, which is not followed', async (status) => {
    // Had the redirect been followed, the second request would get the 200 and the event would
    // count as delivered.
    const answers = [status, 200];
    const { dispatcher, requests, stored } = await openOutbox(() => answers.shift());
    expect((await dispatcher.dispatchOnce()).run).toMatchObject({ delivered: 0, failed: 1 });
    expect(stored()).toMatchObject({ status: 'FAILED', last_error: `Webhook responded with HTTP ${status}` });
    expect(requests).toHaveLength(1);
  });

  it('is never made of an altered event', async () => {
    const { db, dispatcher, requests, stored } = await openOutbox(() => 200);
    // The stored hash no longer fits the payload. Retrying cannot change that, so the first
    // failure is final even though ten attempts are allowed by default.
    db.exec("UPDATE integration_outbox SET payload_json = '{}'");
    expect((await dispatcher.dispatchOnce()).run).toMatchObject({ failed: 1, dead: 1 });
    expect(stored()).toMatchObject({ status: 'DEAD', last_error: 'Outbox payload hash mismatch' });
    expect(requests).toEqual([]);
  });

  it('times out, and no second pass starts meanwhile', async () => {
    // A timeout of 1 is raised to the minimum of 500 milliseconds, as the summary shows.
    const { dispatcher, stored } = await openOutbox(() => undefined, { requestTimeoutMs: 1 });
    // Not awaited: the call runs up to its first wait, so the pass is already marked as running
    // when the next one is tried.
    const pass = dispatcher.dispatchOnce();
    expect(await dispatcher.dispatchOnce()).toMatchObject({ skipped: true, reason: 'ALREADY_RUNNING', run: null });
    expect(await pass).toMatchObject({ run: { failed: 1, dead: 0 }, summary: { request_timeout_ms: 500 } });
    expect(stored()).toMatchObject({ status: 'FAILED', last_error: expect.stringMatching(/abort/i) });
  });

  it('that was cut off is recovered after five minutes', async () => {
    const { db, dispatcher, stored } = await openOutbox(() => 200);
    db.exec(`UPDATE integration_outbox SET status = 'PROCESSING', processing_started_at = '${START}'`);
    // At exactly five minutes the event is not yet stale, because the comparison is strict; a
    // minute later it is recovered and delivered in the same pass.
    passMinutes(5);
    expect((await dispatcher.dispatchOnce()).run?.recovered).toBe(0);
    passMinutes(1);
    expect((await dispatcher.dispatchOnce()).run).toMatchObject({ recovered: 1, delivered: 1 });
    expect(stored()).toMatchObject({ attempt_count: 1, last_error: null });
  });

  it('does not overwrite a retry that was asked for while it was in flight', async () => {
    const { dispatcher, service, event, stored } = await openOutbox(() => 200);
    // The event is claimed before this call returns, so the retry below meets it in PROCESSING.
    // The outcome is then written only to a row still in that status, and the retry's PENDING
    // stays.
    const pass = dispatcher.dispatchOnce();
    service.retryOutboxEvent(event.event_no);
    await pass;
    expect(stored()).toMatchObject({ status: 'PENDING', attempt_count: 0 });
  });

  it('is skipped without an address', async () => {
    const { dispatcher } = await openOutbox(() => 200, { webhookUrl: '  ' });
    expect(await dispatcher.dispatchOnce()).toMatchObject({ reason: 'DISABLED', summary: { target: '', pending: 1 } });
  });
});
