/** How the dispatcher moves events. Each write names the status it expects, so a retry made meanwhile is kept. */

import { cutText } from '#runtime/text.ts';
import { execute, queryAll, updateRows } from '../../db/query.ts';
import type { IntegrationOutboxRow } from '../../db/schema/outbox.ts';
import { fromNow, minutesAgo, nowIso } from '../../domain/dates.ts';
import { failureOf } from '../../domain/errors.ts';
import type { OutboxEventView } from '../../ledger/outbox.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';

const DUE_SQL = "status IN ('PENDING', 'FAILED') AND next_attempt_at <= ?";
const STALE_AFTER_MINUTES = 5;
const FIRST_RETRY_SECONDS = 5;
const LONGEST_RETRY_SECONDS = 3600;

const retryDelayMs = (attempts: number) =>
  1000 * Math.min(LONGEST_RETRY_SECONDS, FIRST_RETRY_SECONDS * 2 ** (attempts - 1));

function endAttempt(db: DatabaseSync, event: OutboxEventView, outcome: Partial<IntegrationOutboxRow>): void {
  updateRows<IntegrationOutboxRow>(
    db,
    'integration_outbox',
    { ...outcome, attempt_count: event.attempt_count + 1, processing_started_at: null },
    { event_no: event.event_no, status: 'PROCESSING' },
  );
}

/** Puts back the events whose delivery was cut off before its outcome was stored. No attempt is counted. */
export function recoverStuck(db: DatabaseSync): number {
  const sql = `
    UPDATE integration_outbox
    SET status = 'FAILED', next_attempt_at = ?, processing_started_at = NULL,
      last_error = 'Recovered stale PROCESSING event'
    WHERE status = 'PROCESSING' AND processing_started_at < ?`;
  return execute(db, sql, nowIso(), minutesAgo(STALE_AFTER_MINUTES)).changes;
}

export function dueEventNumbers(db: DatabaseSync, limit: number): string[] {
  const sql = `SELECT event_no FROM integration_outbox WHERE ${DUE_SQL} ORDER BY created_at, event_no LIMIT ?`;
  return queryAll<{ event_no: string }>(db, sql, nowIso(), limit).map((row) => row.event_no);
}

/** Takes an event for delivery, unless it has stopped being due since it was selected. */
export function claimEvent(db: DatabaseSync, eventNo: string): boolean {
  const now = nowIso();
  const sql = `
    UPDATE integration_outbox SET status = 'PROCESSING', processing_started_at = ?
    WHERE event_no = ? AND ${DUE_SQL}`;
  return execute(db, sql, now, eventNo, now).changes > 0;
}

export function markDelivered(db: DatabaseSync, event: OutboxEventView): void {
  endAttempt(db, event, { status: 'DELIVERED', delivered_at: nowIso(), last_error: null });
}

/** Records a failed attempt and tells whether it was the last. No retry can mend a payload that fails its hash. */
export function markFailure(db: DatabaseSync, event: OutboxEventView, error: unknown, maxAttempts: number): boolean {
  const attempts = event.attempt_count + 1;
  const dead = attempts >= maxAttempts || !event.hash_valid;
  endAttempt(db, event, {
    status: dead ? 'DEAD' : 'FAILED',
    next_attempt_at: fromNow(retryDelayMs(attempts)),
    last_error: cutText(failureOf(error).message ?? 'Webhook delivery failed', 1000),
  });
  return dead;
}
