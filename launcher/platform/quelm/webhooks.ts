/*
 * Receives card provider events, in the standard shape or in a provider's own shape, and books
 * them into a shadow ledger. Both routes first identify the sender from the connection id and the
 * hash of the bearer token, then produce a standard event and pass it to the same receiving step.
 * That step looks for an earlier processed copy, checks refunds against the ledger, and writes to
 * the inbox and the ledger. All records are kept and looked up per application.
 */
import type { Context, Hono } from 'hono';
import type { ProviderEventType, ReceivedEvent, ShadowLedgerEntry } from '#quelm/lib/webhooks.ts';
import { bodyOf } from '../body.ts';
import { refusal } from '../refusal.ts';
import { conflict } from './answers.ts';
import { normalize, readStandardEvent, type StandardEvent } from './provider-events.ts';
import { bearerHashOf } from './secrets.ts';
import { type CardStore, type Owned, ownedBy } from './store.ts';

/**
 * The direction is the sign of the effect on the balance: settling 5000 books -5000, refunding
 * 2000 books +2000, and an authorization books 0.
 */
const BOOKINGS: Record<ProviderEventType, { status: ShadowLedgerEntry['status']; direction: number }> = {
  'authorization.approved': { status: 'authorized', direction: 0 },
  'transaction.settled': { status: 'settled', direction: -1 },
  'refund.completed': { status: 'refunded', direction: 1 },
};

type Sender = Owned<Pick<ReceivedEvent, 'verificationStatus'>>;

/** A webhook carries no user: its sender holds the connection's sandbox token, or an active key of its application. */
function verifySender(store: CardStore, connectionId: unknown, hash: string): Sender {
  // One error serves both an unknown connection and a wrong or inactive key, so the answer does
  // not tell which it was.
  const unverified = refusal(401, { code: 'INVALID_WEBHOOK_TOKEN', message: '沙盒令牌或API密钥无效' });
  const connection = store.connections.find(({ id }) => id === connectionId);
  if (!connection) throw unverified;
  const { applicationId } = connection;
  if (hash === connection.tokenHash) return { applicationId, verificationStatus: 'sandbox_verified' };

  const key = ownedBy(store.credentials, applicationId).find(({ keyHash }) => keyHash === hash);
  // The optional chaining also covers a hash that matches no key of this application.
  if (key?.status !== 'active') throw unverified;
  key.lastUsedAt = store.time();
  return { applicationId, verificationStatus: 'api_key_verified' };
}

function refundsTooMuch(store: CardStore, applicationId: string, { eventType, transaction }: StandardEvent): boolean {
  if (eventType !== 'refund.completed') return false;
  // Impacts are negated, so the sum is what is still refundable: 5000 settled and 2000 refunded
  // leave 3000, and a further refund of 3500 is refused. Only entries of the same transaction and
  // currency count, so a refund without a settlement has 0 to draw on.
  const spent = ownedBy(store.shadowLedger, applicationId)
    .filter((entry) => entry.providerTransactionId === transaction.id && entry.currency === transaction.currency)
    .reduce((sum, entry) => sum - entry.balanceImpactMinor, 0);
  return transaction.amountMinor > spent;
}

function book(store: CardStore, applicationId: string, { eventType, transaction }: StandardEvent): void {
  const { id: providerTransactionId, ...details } = transaction;
  const { status, direction } = BOOKINGS[eventType];
  store.shadowLedger.push({
    id: store.nextId('ledger'),
    applicationId,
    eventType,
    providerTransactionId,
    ...details,
    balanceImpactMinor: direction * transaction.amountMinor,
    status,
  });
}

/** Books an event once. One that cannot be booked stays in the inbox as failed, and may be sent again. */
function receive(c: Context, store: CardStore, sender: Sender, event: StandardEvent): Response {
  const { eventType, externalEventId } = event;
  // Only processed events count as known. A refund that failed because it came before its
  // settlement can therefore succeed when it is sent again.
  const known = ownedBy(store.webhookEvents, sender.applicationId).find(
    (other) => other.externalEventId === externalEventId && other.processingStatus === 'processed',
  );
  if (known) return c.json({ data: { event: known, duplicate: true } }, 200);

  const received = { ...sender, id: store.nextId('event'), eventType, externalEventId, receivedAt: store.time() };
  if (refundsTooMuch(store, sender.applicationId, event)) {
    const errorMessage = '退款金额超过了这笔交易已入账的金额';
    // The failed event is stored before the throw, so the inbox keeps a record of it although the
    // request ends in a conflict.
    store.webhookEvents.push({ ...received, processingStatus: 'failed', errorMessage });
    throw conflict(errorMessage);
  }
  const processed = { ...received, processingStatus: 'processed' as const };
  store.webhookEvents.push(processed);
  book(store, sender.applicationId, event);
  return c.json({ data: { event: processed, duplicate: false } }, 201);
}

export function webhookRoutes(api: Hono, store: CardStore): void {
  api.post('/webhooks/provider', async (c) => {
    const body = await bodyOf(c);
    // Arguments are evaluated from left to right, so the sender is verified before the event is
    // read from the body.
    return receive(c, store, verifySender(store, body.connectionId, bearerHashOf(c)), readStandardEvent(body));
  });

  api.post('/webhooks/provider/raw', async (c) => {
    const payload = await bodyOf(c);
    // The raw body is in the provider's own format, so the connection id comes from a header
    // instead.
    const sender = verifySender(store, c.req.header('x-pamu-connection-id'), bearerHashOf(c));
    // Mappings belong to an application, which is known only after the sender is verified. The
    // first one found is used.
    const [mapping] = ownedBy(store.mappings, sender.applicationId);
    if (!mapping) throw conflict('请先发布Adapter映射');
    return receive(c, store, sender, normalize(mapping, payload));
  });
}
