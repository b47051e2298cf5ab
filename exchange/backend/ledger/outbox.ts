/*
 * Stores events for outside systems in a table, with a delivery state and a hash that shows
 * whether an event is still as it was written. Writing goes through one function, which trims the
 * names, makes the payload canonical and hashes both; reading goes through one view, which parses
 * the payload and hashes it again. Delivery columns are outside the hash, so an event can change
 * status and be retried without losing its validity.
 */
import { Filter } from '../db/filter.ts';
import type { RowCheck } from '../db/proven-rows.ts';
import { insertRow, queryAll, queryList, queryOne, updateRows } from '../db/query.ts';
import type { IntegrationOutboxRow, OutboxStatus } from '../db/schema/outbox.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { sha256Hex } from '../domain/hashing.ts';
import { textOf, trimmed, upperCased } from '../domain/input.ts';
import { parseStoredJson, stableJson } from '../domain/json.ts';
import { sumOf } from '../domain/money.ts';
import { type PageInput, readPage } from '../domain/paging.ts';
import { makeId } from '../domain/record-numbers.ts';

export interface IntegrationEvent {
  topic: string;
  aggregateType: string;
  aggregateId: string;
  payload: unknown;
}

export interface OutboxEventView extends IntegrationOutboxRow {
  /** Null when the stored text is not JSON. */
  payload: unknown;
  /**
   * Also false when the stored payload cannot be parsed.
   */
  hash_valid: boolean;
}

/**
 * The keys are derived from the statuses, so a new status does not compile until the summary
 * counts it.
 */
export type OutboxSummary = Record<Lowercase<OutboxStatus> | 'total', number>;

type Envelope = Pick<IntegrationOutboxRow, 'event_no' | 'topic' | 'aggregate_type' | 'aggregate_id' | 'created_at'>;

/** The hash of the event's canonical JSON. The field names are a file format: stored records were hashed with them. */
function envelopeHash(envelope: Envelope, canonicalPayload: string): string {
  // The keys stand in sorted order, so the payload, which is most of the text, need not be written a second time.
  const opening = JSON.stringify({
    aggregateId: envelope.aggregate_id,
    aggregateType: envelope.aggregate_type,
    createdAt: envelope.created_at,
    eventNo: envelope.event_no,
  }).slice(0, -1);
  // The slice took off the closing brace, so the text goes on as
  // `,"payload":{"value":42},"topic":"trade.executed"}`. A new field must keep the sorted order,
  // and would change the hash of events already stored.
  return sha256Hex(`${opening},"payload":${canonicalPayload},"topic":${JSON.stringify(envelope.topic)}}`);
}

export function outboxEventView(row: IntegrationOutboxRow): OutboxEventView {
  const payload = parseStoredJson<unknown>(row.payload_json, null);
  // The payload is made canonical again before hashing, so a difference in spacing passes and a
  // changed value does not. Null can stand for a failed parse because stored payloads are objects
  // or arrays.
  const hashValid = payload !== null && envelopeHash(row, stableJson(payload)) === row.payload_hash;
  return { ...row, payload, hash_valid: hashValid };
}

/** Whether an event is as it was written. */
export const OUTBOX_HASHES: RowCheck<IntegrationOutboxRow> = {
  table: 'integration_outbox',
  key: 'event_no',
  unread: ['status', 'attempt_count', 'next_attempt_at', 'processing_started_at', 'last_error', 'delivered_at'],
  // None of the columns listed as unread enters the hash. A column that is added to the envelope
  // must not be listed there.
  passes: (row) => outboxEventView(row).hash_valid,
};

function writeEvent({ db }: ExchangeContext, event: IntegrationEvent): string {
  // Names are trimmed before they are hashed, so the hash covers the text that is stored.
  const envelope: Envelope = {
    event_no: makeId('OUT'),
    topic: trimmed(event.topic),
    aggregate_type: trimmed(event.aggregateType),
    aggregate_id: trimmed(event.aggregateId),
    created_at: nowIso(),
  };
  const named = envelope.topic && envelope.aggregate_type && envelope.aggregate_id;
  invariant(named, 'INVALID_OUTBOX_EVENT', '集成事件主题和聚合标识不能为空');

  // A bare value is wrapped, 42 as {"value":42} and null as {"value":null}; objects and arrays are
  // stored without a wrapper.
  const payload = stableJson(
    typeof event.payload === 'object' && event.payload ? event.payload : { value: event.payload },
  );
  insertRow<IntegrationOutboxRow>(db, 'integration_outbox', {
    ...envelope,
    payload_json: payload,
    payload_hash: envelopeHash(envelope, payload),
    status: 'PENDING',
    next_attempt_at: envelope.created_at,
  });
  return envelope.event_no;
}

/** Runs in the producer's transaction, so an event exists exactly when its change does. */
export function enqueueIntegrationEvent(exchange: ExchangeContext, event: IntegrationEvent): OutboxEventView {
  // Reads the row back, so the caller also sees columns that the insert did not set.
  return outboxEvent(exchange, writeEvent(exchange, event));
}

/** Tells outside systems through the outbox, then listeners in the app through the bus, under the same topic. */
export function announce(exchange: ExchangeContext, event: IntegrationEvent, busData = event.payload): void {
  // The write comes first: if it throws, for example on a blank topic, listeners hear nothing.
  // They get the payload as given, without the wrapper for bare values.
  writeEvent(exchange, event);
  exchange.eventBus?.publish(event.topic, busData);
}

export function outboxEvent({ db }: ExchangeContext, eventNo: unknown): OutboxEventView {
  const number = textOf(eventNo);
  const row = queryOne<IntegrationOutboxRow>(db, 'SELECT * FROM integration_outbox WHERE event_no = ?', number);
  invariant(row, 'OUTBOX_EVENT_NOT_FOUND', `集成事件 ${number} 不存在`, 404);
  return outboxEventView(row);
}

export function listOutbox({ db }: ExchangeContext, input: PageInput & Input<'status'> = {}): OutboxEventView[] {
  const status = upperCased(input.status);
  // ALL lifts the filter instead of looking for a status of that name.
  return queryList<IntegrationOutboxRow>(db, {
    select: 'SELECT * FROM integration_outbox',
    filter: new Filter().equals('status', status === 'ALL' ? '' : status),
    orderBy: 'created_at DESC, event_no DESC',
    page: readPage(input, 100, 1000),
  }).map(outboxEventView);
}

export function outboxSummary({ db }: ExchangeContext): OutboxSummary {
  const groups = queryAll<{ status: OutboxStatus; count: number }>(
    db,
    'SELECT status, COUNT(*) AS count FROM integration_outbox GROUP BY status',
  );
  // GROUP BY returns no row for a status without events, hence the 0.
  const countOf = (status: OutboxStatus) => groups.find((group) => group.status === status)?.count ?? 0;
  return {
    pending: countOf('PENDING'),
    processing: countOf('PROCESSING'),
    failed: countOf('FAILED'),
    delivered: countOf('DELIVERED'),
    dead: countOf('DEAD'),
    total: sumOf(groups, (group) => group.count),
  };
}

/** Puts an undelivered event back in line, due now and with all of its attempts ahead. */
export function retryOutboxEvent(exchange: ExchangeContext, eventNo: unknown): OutboxEventView {
  // An unknown number is refused with 404 here, before anything is updated.
  const { event_no, status } = outboxEvent(exchange, eventNo);
  invariant(status !== 'DELIVERED', 'OUTBOX_ALREADY_DELIVERED', '已送达事件不能重新投递', 409);
  updateRows<IntegrationOutboxRow>(
    exchange.db,
    'integration_outbox',
    {
      status: 'PENDING',
      attempt_count: 0,
      next_attempt_at: nowIso(),
      processing_started_at: null,
      last_error: null,
      delivered_at: null,
    },
    { event_no },
  );
  return outboxEvent(exchange, event_no);
}
