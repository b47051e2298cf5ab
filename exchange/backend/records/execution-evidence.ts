/*
 * Gathers the audit detail of one sweep: the verdict, the stored plan beside the one recomputed
 * from the fills, and each fill with the taker's ledger evidence. The verdict comes from the same
 * function as the audit list, but here the fills are read without a date range, so the whole sweep
 * is judged. Evidence is collected fill by fill, and a failure there becomes an error code on that
 * fill instead of ending the request. This keeps a damaged batch readable.
 */
import { isNonEmpty } from '../../shared/lists.ts';
import type { TradeRow } from '../db/schema/trading.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { failureOf, invariant } from '../domain/errors.ts';
import { oppositeSide, type Side } from '../domain/sides.ts';
import { canonicalPlan } from '../trading/sweep-plan.ts';
import { feeOn, listingTakenBy, partyOn, settlementAmount } from '../trading/views.ts';
import { auditBatch } from './execution-audit.ts';
import {
  type ExecutedBatch,
  executedBatch,
  executedPlan,
  fillsOfBatch,
  readExecutionNo,
  storedBatch,
} from './execution-batches.ts';
import { ownTrade, settlementEvidence } from './trade-receipt.ts';

/** The taker's receipt of one fill, in short. The two deltas are absent when there is no receipt. */
interface FillLedgerView {
  /**
   * When this is false, the false hash flag and the zero entry count mean that nothing could be
   * read, not that a check failed.
   */
  available: boolean;
  hash_valid: boolean;
  entry_count: number;
  batch_no: string;
  /**
   * Left out instead of set to 0, so that a missing receipt is not taken for a settlement that
   * moved no cash.
   */
  cash_delta?: number;
  position_delta?: number;
  error_code: string;
}

function fillLedger(exchange: ExchangeContext, taker: string, businessNo: string): FillLedgerView {
  try {
    const trade = ownTrade(exchange, taker, businessNo);
    const ledger = settlementEvidence(exchange, taker, trade.business_no);
    const { hash_valid, entry_count, batch_no, cash_delta, position_delta } = ledger;
    return { available: true, hash_valid, entry_count, batch_no, cash_delta, position_delta, error_code: '' };
  } catch (error) {
    // The fallback code applies when the failure carries none of its own. A fill whose settlement
    // entries are gone reports TRADE_RECEIPT_LEDGER_MISSING, for example.
    const { code = 'TRADE_RECEIPT_UNAVAILABLE' } = failureOf(error);
    return { available: false, hash_valid: false, entry_count: 0, batch_no: '', error_code: code };
  }
}

function fillEvidence(exchange: ExchangeContext, batch: ExecutedBatch, fill: TradeRow) {
  // In a corrupted batch the taker may be on the other side of a fill, or on neither.
  const side = (['BUY', 'SELL'] as const).find((candidate) => partyOn(fill, candidate) === batch.taker);
  // With no side for the taker there is no fee and no counterparty to name, and the settlement
  // amount below falls back to the bare balance. The matched listing is still looked up by the
  // side of the batch, not of this fill.
  const rowSide: Side | 'UNKNOWN' = side ?? 'UNKNOWN';
  const fee = side ? feeOn(fill, side) : 0;
  return {
    business_no: fill.business_no,
    matched_entrust_no: listingTakenBy(fill, batch.side),
    row_side: rowSide,
    counterparty_account: side ? partyOn(fill, oppositeSide(side)) : '',
    price: fill.business_price,
    amount: fill.business_amount,
    balance: fill.business_balance,
    taker_fee: fee,
    settlement_amount: side ? settlementAmount(side, fill.business_balance, fee) : fill.business_balance,
    ledger: fillLedger(exchange, batch.taker, fill.business_no),
    executed_at: fill.created_at,
  };
}

/** Everything that an auditor needs to check one sweep by hand. */
export function executionBatchAuditDetail(exchange: ExchangeContext, executionNo: unknown) {
  const fills = fillsOfBatch(exchange, readExecutionNo(executionNo));
  // Existence is decided by the fills, so a stored plan that has none is reported as not found
  // too.
  invariant(isNonEmpty(fills), 'EXECUTION_BATCH_NOT_FOUND', '原子执行批次不存在', 404);
  const executed = executedBatch(fills);
  const batch = auditBatch(executed, storedBatch(exchange, fills[0].execution_no));
  // hash_match reflects the whole verification, not just the two hashes: a changed requested
  // amount makes it false while both hashes still agree. In the canonical plan the stored version
  // and boundary price must follow the spread to replace the computed ones, and the boundary
  // becomes null when no plan was stored.
  return {
    batch,
    evidence: {
      stored_plan_hash: batch.plan_hash,
      computed_plan_hash: batch.computed_plan_hash,
      hash_match: batch.plan_status === 'VERIFIED',
      metadata_available: batch.plan_available,
      metadata_created_at: batch.metadata_created_at,
      canonical_plan: {
        ...canonicalPlan(executedPlan(executed, batch.boundary_price)),
        plan_version: batch.plan_version,
        boundary_price: batch.plan_available ? batch.boundary_price : null,
      },
    },
    fills: fills.map((fill) => fillEvidence(exchange, executed, fill)),
    generated_at: nowIso(),
  };
}
