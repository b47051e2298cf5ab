/*
 * Builds the receipt of one sweep for the account that took it. The fills are loaded and turned
 * into a batch, ownership is proved, and the fills must fit together before any figures are given.
 * Missing ledger entries or a plan that does not verify do not block the receipt; they show in its
 * flags.
 */
import { isNonEmpty } from '../../shared/lists.ts';
import { resolvedAccount } from '../accounts/accounts.ts';
import type { TradeExecutionBatchRow } from '../db/schema/trading.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { DomainError, invariant } from '../domain/errors.ts';
import { sumOf } from '../domain/money.ts';
import type { Side } from '../domain/sides.ts';
import {
  type BatchFill,
  type ExecutedBatch,
  executedBatch,
  fillsOfBatch,
  incoherenceOf,
  isSettledFor,
  readExecutionNo,
  storedBatch,
  verifyPlan,
} from './execution-batches.ts';

/**
 * Verified is null when there was no plan to check and false when the check failed, so callers
 * must not treat the two alike. The zeros and the empty hash stand in for a missing plan.
 */
function planView(batch: ExecutedBatch, stored: TradeExecutionBatchRow | undefined) {
  return {
    available: stored !== undefined,
    verified: stored ? verifyPlan(batch, stored).verified : null,
    version: stored?.plan_version ?? 0,
    hash: stored?.plan_hash ?? '',
    boundary_price: stored?.boundary_price ?? 0,
    requested_amount: stored?.requested_amount ?? sumOf(batch.fills, (fill) => fill.business_amount),
  };
}

/**
 * The two settlement flags are taken out and replaced by one for the taker's side, so the receipt
 * does not show whether the counterparty's entries exist.
 */
function fillView(fill: BatchFill, side: Side) {
  const { buyer_settled: _buyer, seller_settled: _seller, ...trade } = fill;
  return { ...trade, receipt_available: Number(isSettledFor(fill, side)) };
}

/** The receipt of a sweep. Only its taker has one. */
export function continuousExecutionReceiptForAccount(
  exchange: ExchangeContext,
  input: Input<'executionNo' | 'fundAccount'>,
) {
  const fundAccount = resolvedAccount(exchange, input.fundAccount).fund_account;
  const executionNo = readExecutionNo(input.executionNo);
  const fills = fillsOfBatch(exchange, executionNo);
  const batch = isNonEmpty(fills) ? executedBatch(fills) : undefined;
  // An unknown batch and another account's batch get the same answer, so the caller cannot learn
  // which numbers exist. With no fills the batch is undefined, which equals no account.
  invariant(batch?.taker === fundAccount, 'EXECUTION_RECEIPT_NOT_FOUND', '原子执行批次不存在或不属于当前账户', 404);
  // This follows the ownership check, so the details of a corrupted batch go to its taker alone.
  // It precedes the plan check, which relies on the fills sharing goods, taker and side.
  const incoherence = incoherenceOf(batch);
  if (incoherence) throw new DomainError('EXECUTION_BATCH_CORRUPTED', incoherence, 409);

  return {
    execution_no: executionNo,
    side: batch.side,
    stock_code: batch.stockCode,
    stock_name: batch.fills[0].otc_name,
    ledger_complete: fills.every((fill) => isSettledFor(fill, batch.side)),
    plan: planView(batch, storedBatch(exchange, executionNo)),
    trades: fills.map((fill) => fillView(fill, batch.side)),
  };
}
