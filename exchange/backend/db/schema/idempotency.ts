/**
 * Stores the response to a request under its scope and key, with a hash of the request to compare
 * a repeat against; the primary key lets one insert per pair succeed.
 */
export const IDEMPOTENCY_SCHEMA = `
  CREATE TABLE IF NOT EXISTS idempotency_records (
    scope TEXT NOT NULL,
    request_key TEXT NOT NULL,
    request_hash TEXT NOT NULL,
    response_json TEXT NOT NULL,
    created_at TEXT NOT NULL,
    PRIMARY KEY (scope, request_key)
  );
`;

export interface IdempotencyRecordRow {
  scope: string;
  request_key: string;
  request_hash: string;
  response_json: string;
  created_at: string;
}
