import { nowIso } from '../../domain/dates.ts';
import type { OutboxEventView } from '../../ledger/outbox.ts';
import { createHmac } from '../../system/node-services/crypto.ts';

export type WebRequest = (url: string, init: RequestInit) => Promise<{ status: number }>;

export interface Webhook {
  url: string;
  /** Empty for unsigned requests. */
  secret: string;
  timeoutMs: number;
  send: WebRequest;
}

function deliveryBody(event: OutboxEventView): string {
  return JSON.stringify({
    event_no: event.event_no,
    topic: event.topic,
    aggregate_type: event.aggregate_type,
    aggregate_id: event.aggregate_id,
    payload: event.payload,
    payload_hash: event.payload_hash,
    occurred_at: event.created_at,
  });
}

/** The signature covers the time of the attempt too, so that a receiver can refuse a replayed request. */
function deliveryHeaders(event: OutboxEventView, body: string, secret: string): Record<string, string> {
  const timestamp = nowIso();
  const headers = {
    'content-type': 'application/json',
    'user-agent': 'kvt-exchange-outbox/1.0',
    'x-kvt-event-id': event.event_no,
    'x-kvt-event-topic': event.topic,
    'x-kvt-timestamp': timestamp,
  };
  if (!secret) return headers;
  const signature = createHmac('sha256', secret).update(`${timestamp}.${body}`).digest('hex');
  return { ...headers, 'x-kvt-signature': `sha256=${signature}` };
}

/** One attempt: resolves when the receiver has accepted the event, and rejects with the reason otherwise. */
export async function deliver({ url, secret, timeoutMs, send }: Webhook, event: OutboxEventView): Promise<void> {
  if (!event.hash_valid) throw new Error('Outbox payload hash mismatch');
  const body = deliveryBody(event);
  const headers = deliveryHeaders(event, body, secret);
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(), timeoutMs);
  try {
    // The signed event is for the configured address only, wherever the receiver may point.
    const request = { method: 'POST', headers, body, redirect: 'manual', signal: controller.signal } as const;
    const { status } = await send(url, request);
    if (status < 200 || status > 299) throw new Error(`Webhook responded with HTTP ${status}`);
  } finally {
    clearTimeout(timer);
  }
}
