import { commandIdempotency, storeCommandIdempotency } from '../db/idempotency.ts';
import { inTransaction } from '../db/transaction.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { stableHash } from '../domain/hashing.ts';
import { type RiskSubject, recordRiskEvent } from './risk-events.ts';

interface Command {
  /** Where the key counts, such as "ENTRUST:" and the account. */
  scope: string;
  /** The client's idempotency key. Without one the command runs every time. */
  key: unknown;
  /** What the key is bound to. Its field names are hashed into stored records. */
  request: object;
}

interface MemberCommand extends Command {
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
  const receipt = commandIdempotency<Answer>(db, scope, requestKey, () => stableHash(payload));
  if (receipt.earlier) return receipt.earlier.answer;
  const answer = operation();
  storeCommandIdempotency(db, receipt, answer);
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
    try {
      recordRiskEvent(exchange, { ...command.risk, error, request: command.request });
    } catch {
      // The member is told why the command failed, not why that could not be logged.
    }
    throw error;
  }
}
