/*
 * Sends waiting outbox events to the webhook, one after another, and records how each attempt
 * ended. A pass in `dispatchOnce` recovers events that were cut off, selects those that are due,
 * then claims and attempts each in turn. The status in the database decides who may send an event,
 * while the `running` flag merely keeps passes of one dispatcher from overlapping.
 */
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { textOf, trimmed } from '../../domain/input.ts';
import { clampInteger } from '../../domain/paging.ts';
import { outboxEvent, outboxSummary } from '../../ledger/outbox.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { claimEvent, dueEventNumbers, markDelivered, markFailure, recoverStuck } from './delivery-states.ts';
import { deliver, type Webhook, type WebRequest } from './webhook.ts';

export interface OutboxDispatcherOptions
  extends Input<'webhookUrl' | 'webhookSecret' | 'maxAttempts' | 'requestTimeoutMs'> {
  db: DatabaseSync;
  service: ExchangeContext;
  fetchImpl?: WebRequest | undefined;
}

interface DispatchRun {
  /**
   * `claimed` is the sum of `delivered` and `failed`; `dead` events are counted in `failed` as
   * well.
   */
  claimed: number;
  delivered: number;
  failed: number;
  dead: number;
  recovered: number;
}

type DispatchSummary = ReturnType<OutboxDispatcher['summary']>;

type DispatchResult =
  | { skipped: true; reason: 'DISABLED' | 'ALREADY_RUNNING'; run: null; summary: DispatchSummary }
  | { skipped: false; run: DispatchRun; summary: DispatchSummary };

/** Delivers the integration outbox to one webhook, at least once, trying events in the order they were written. */
export class OutboxDispatcher {
  private readonly db: DatabaseSync;
  private readonly service: ExchangeContext;
  private readonly webhook: Webhook;
  private readonly maxAttempts: number;
  private running = false;
  private lastRunAt: string | null = null;

  constructor(options: OutboxDispatcherOptions) {
    this.db = options.db;
    this.service = options.service;
    this.maxAttempts = clampInteger(options.maxAttempts, 10, 1);
    // The address is trimmed, so a blank one disables delivery, but the secret keeps its spaces
    // because they are part of the key.
    this.webhook = {
      url: trimmed(options.webhookUrl),
      secret: textOf(options.webhookSecret),
      timeoutMs: clampInteger(options.requestTimeoutMs, 10_000, 500),
      send: options.fetchImpl ?? ((url, init) => fetch(url, init)),
    };
  }

  get enabled(): boolean {
    return this.webhook.url !== '';
  }

  get signed(): boolean {
    return this.webhook.secret !== '';
  }

  /** Only the receiver's origin is ever shown: its path or query may hold a token. */
  get target(): string {
    if (!this.enabled) return '';
    try {
      return new URL(this.webhook.url).origin;
    } catch {
      return 'invalid-url';
    }
  }

  summary() {
    return {
      enabled: this.enabled,
      signed: this.signed,
      target: this.target,
      max_attempts: this.maxAttempts,
      request_timeout_ms: this.webhook.timeoutMs,
      last_run_at: this.lastRunAt,
      ...outboxSummary(this.service),
    };
  }

  async dispatchOnce({ limit }: Input<'limit'> = {}): Promise<DispatchResult> {
    if (!this.enabled) return { skipped: true, reason: 'DISABLED', run: null, summary: this.summary() };
    if (this.running) return { skipped: true, reason: 'ALREADY_RUNNING', run: null, summary: this.summary() };
    // Set before the first `await`, so a call made while this pass is waiting sees it.
    this.running = true;
    try {
      // Recovery comes before the selection and makes its events due at once, so this same pass
      // can retry them.
      const run = { claimed: 0, delivered: 0, failed: 0, dead: 0, recovered: recoverStuck(this.db) };
      for (const eventNo of dueEventNumbers(this.db, clampInteger(limit, 20, 1, 100))) {
        // An event that stopped being due since the selection cannot be claimed; it is passed over
        // and not counted.
        if (claimEvent(this.db, eventNo)) await this.attempt(eventNo, run);
      }
      this.lastRunAt = nowIso();
      return { skipped: false, run, summary: this.summary() };
    } finally {
      // Also reached when a pass throws; otherwise each later pass would be skipped as
      // ALREADY_RUNNING.
      this.running = false;
    }
  }

  private async attempt(eventNo: string, run: DispatchRun): Promise<void> {
    run.claimed += 1;
    // Its `attempt_count` does not include this attempt yet; the outcome is stored with one added.
    const event = outboxEvent(this.service, eventNo);
    try {
      await deliver(this.webhook, event);
    } catch (error) {
      run.failed += 1;
      if (markFailure(this.db, event, error, this.maxAttempts)) run.dead += 1;
      return;
    }
    // Kept outside the `try`, so an error in storing the success is not recorded as a failed
    // delivery. The event then stays in PROCESSING until it is recovered and sent again, which is
    // why a receiver may get it twice.
    markDelivered(this.db, event);
    run.delivered += 1;
  }
}
