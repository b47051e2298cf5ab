import { insertRow, queryOne } from '../db/query.ts';
import type { IdempotencyRecordRow } from '../db/schema/idempotency.ts';
import { nowIso } from '../domain/dates.ts';
import { trimmed } from '../domain/input.ts';
import type { TeamContext } from './context.ts';
import { ensure } from './errors.ts';
import { hashJson } from './tokens.ts';

const MAX_KEY_LENGTH = 200;

export interface CommandReceipt<Result> {
  /** Empty when the command came without a key and runs unrecorded. */
  key: string;
  hash: string;
  /** The first answer, when the command has run before. */
  response?: Result;
}

/** Looks a command up by its key. The payload is hashed as built, so its key order is part of the stored format. */
export function commandIdempotency<Result>(
  { db }: TeamContext,
  scope: string,
  requestKey: unknown,
  payload: object,
): CommandReceipt<Result> {
  const key = trimmed(requestKey);
  if (!key) return { key, hash: '' };
  ensure(key.length <= MAX_KEY_LENGTH, 'INVALID_IDEMPOTENCY_KEY', '幂等键长度不能超过 200 个字符');

  const hash = hashJson(payload);
  const stored = queryOne<IdempotencyRecordRow>(
    db,
    'SELECT * FROM idempotency_records WHERE scope = ? AND request_key = ?',
    scope,
    key,
  );
  if (!stored) return { key, hash };
  ensure(stored.request_hash === hash, 'IDEMPOTENCY_CONFLICT', '同一幂等键不能用于不同请求', 409);
  return { key, hash, response: JSON.parse(stored.response_json) };
}

/** Belongs inside the command's transaction, so that a command that is rolled back leaves no record. */
export function storeCommandIdempotency<Result>(
  { db }: TeamContext,
  scope: string,
  receipt: CommandReceipt<Result>,
  result: Result,
): void {
  if (!receipt.key) return;
  insertRow<IdempotencyRecordRow>(db, 'idempotency_records', {
    scope,
    request_key: receipt.key,
    request_hash: receipt.hash,
    response_json: JSON.stringify(result),
    created_at: nowIso(),
  });
}
