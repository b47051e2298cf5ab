/**
 * Creates the store of outgoing events with the state needed to deliver and retry them, and types
 * its rows. The delivery index starts with status and next_attempt_at, so the events due in a
 * given status can be read without scanning delivered ones. A second index gives the events of one
 * aggregate in order of creation.
 */
export const OUTBOX_SCHEMA = `
  CREATE TABLE IF NOT EXISTS integration_outbox (
    event_no TEXT PRIMARY KEY,
    topic TEXT NOT NULL,
    aggregate_type TEXT NOT NULL,
    aggregate_id TEXT NOT NULL,
    payload_json TEXT NOT NULL,
    payload_hash TEXT NOT NULL,
    status TEXT NOT NULL CHECK (status IN ('PENDING', 'PROCESSING', 'FAILED', 'DELIVERED', 'DEAD')),
    attempt_count INTEGER NOT NULL DEFAULT 0,
    next_attempt_at TEXT NOT NULL,
    processing_started_at TEXT,
    last_error TEXT,
    created_at TEXT NOT NULL,
    delivered_at TEXT
  );
  CREATE INDEX IF NOT EXISTS idx_integration_outbox_delivery
    ON integration_outbox (status, next_attempt_at, created_at);
  CREATE INDEX IF NOT EXISTS idx_integration_outbox_aggregate
    ON integration_outbox (aggregate_type, aggregate_id, created_at);
`;

export type OutboxStatus = 'PENDING' | 'PROCESSING' | 'FAILED' | 'DELIVERED' | 'DEAD';

export interface IntegrationOutboxRow {
  event_no: string;
  topic: string;
  aggregate_type: string;
  aggregate_id: string;
  payload_json: string;
  payload_hash: string;
  status: OutboxStatus;
  attempt_count: number;
  /**
   * Required for a new event too, so the insert must say from when it may be sent.
   */
  next_attempt_at: string;
  /**
   * With a start time on the row, an event left in PROCESSING can be recognised by its age.
   */
  processing_started_at: string | null;
  last_error: string | null;
  created_at: string;
  delivered_at: string | null;
}
