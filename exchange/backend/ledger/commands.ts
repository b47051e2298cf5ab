import { insertRow, queryOne } from '../db/query.ts';
import type { IdempotencyRecordRow } from '../db/schema/idempotency.ts';
import { inTransaction } from '../db/transaction.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { stableHash } from '../domain/hashing.ts';
import { trimmed } from '../domain/input.ts';
import { type RiskSubject, recordRiskEvent } from './risk-events.ts';

const MAX_KEY_LENGTH = 200;

export interface Command {
  /** Where the key counts, such as "ENTRUST:" and the account. */
  scope: string;
  /** The client's idempotency key. Without one the command runs every time. */
  key: unknown;
  /** What the key is bound to. Its field names are hashed into stored records. */
  request: object;
}

export interface MemberCommand extends Command {
  risk: RiskSubject;
}

/** Runs the operation once for a key. A repeat gets the first answer as it was, without any of its checks. */
export function executeIdempotent<Answer>(
  { db }: ExchangeContext,
  scope: string,
  requestKey: unknown,
  payload: object,
  operation: () => Answer,
): Answer {
  const key = trimmed(requestKey);
  if (!key) return operation();
  invariant(key.length <= MAX_KEY_LENGTH, 'INVALID_IDEMPOTENCY_KEY', '幂等键长度不能超过 200 个字符');

  const requestHash = stableHash(payload);
  const earlier = queryOne<IdempotencyRecordRow>(
    db,
    'SELECT * FROM idempotency_records WHERE scope = ? AND request_key = ?',
    scope,
    key,
  );
  if (earlier) {
    invariant(earlier.request_hash === requestHash, 'IDEMPOTENCY_CONFLICT', '同一幂等键不能用于不同请求', 409);
    return JSON.parse(earlier.response_json);
  }

  const answer = operation();
  insertRow<IdempotencyRecordRow>(db, 'idempotency_records', {
    scope,
    request_key: key,
    request_hash: requestHash,
    response_json: JSON.stringify(answer),
    created_at: nowIso(),
  });
  return answer;
}

/** One transaction around the command and its idempotency record, so that both stay or neither does. */
export function runCommand<Answer>(exchange: ExchangeContext, command: Command, operation: () => Answer): Answer {
  const { scope, key, request } = command;
  return inTransaction(exchange.db, () => executeIdempotent(exchange, scope, key, request, operation));
}

/** A command whose failure is logged as a risk event, after the rollback that would otherwise take it along. */
export function memberCommand<Answer>(
  exchange: ExchangeContext,
  command: MemberCommand,
  operation: () => Answer,
): Answer {
  try {
    return runCommand(exchange, command, operation);
  } catch (error) {
    recordRiskEvent(exchange, { ...command.risk, error, request: command.request });
    throw error;
  }
}
