import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { trimmed } from '../domain/input.ts';
import type { DatabaseSync } from '../system/node-services/database.ts';
import { insertRow, queryOne } from './query.ts';
import type { IdempotencyRecordRow } from './schema/idempotency.ts';

const MAX_KEY_LENGTH = 200;

export interface CommandReceipt<Answer> {
  scope: string;
  /** Empty when the command came without a key and runs unrecorded. */
  key: string;
  hash: string;
  /** Set when the command has run before. */
  earlier?: { answer: Answer };
}

/** Looks a command up by its key, which stays bound to the hash of the first request that used it. */
export function commandIdempotency<Answer>(
  db: DatabaseSync,
  scope: string,
  requestKey: unknown,
  hashRequest: () => string,
): CommandReceipt<Answer> {
  const key = trimmed(requestKey);
  if (!key) return { scope, key, hash: '' };
  invariant(key.length <= MAX_KEY_LENGTH, 'INVALID_IDEMPOTENCY_KEY', '幂等键长度不能超过 200 个字符');

  const hash = hashRequest();
  const stored = queryOne<IdempotencyRecordRow>(
    db,
    'SELECT * FROM idempotency_records WHERE scope = ? AND request_key = ?',
    scope,
    key,
  );
  if (!stored) return { scope, key, hash };
  invariant(stored.request_hash === hash, 'IDEMPOTENCY_CONFLICT', '同一幂等键不能用于不同请求', 409);
  return { scope, key, hash, earlier: { answer: JSON.parse(stored.response_json) } };
}

/** Belongs inside the command's transaction, so that a command that is rolled back leaves no record. */
export function storeCommandIdempotency<Answer>(
  db: DatabaseSync,
  receipt: CommandReceipt<Answer>,
  answer: Answer,
): void {
  if (!receipt.key) return;
  insertRow<IdempotencyRecordRow>(db, 'idempotency_records', {
    scope: receipt.scope,
    request_key: receipt.key,
    request_hash: receipt.hash,
    response_json: JSON.stringify(answer),
    created_at: nowIso(),
  });
}
