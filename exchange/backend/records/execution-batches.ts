import type { NonEmpty } from '../../shared/lists.ts';
import { Filter } from '../db/filter.ts';
import { queryAll, queryList, queryOne } from '../db/query.ts';
import type { TradeExecutionBatchRow, TradeRow } from '../db/schema/trading.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { sameCode, trimmed } from '../domain/input.ts';
import { sumOf } from '../domain/money.ts';
import type { Side } from '../domain/sides.ts';
import { averagePrice } from '../trading/pricing.ts';
import { continuousPlanHash, PLAN_VERSION, type SweepPlan } from '../trading/sweep-plan.ts';
import { feeOn, listingTakenBy, type NamedTrade, partyOn, settlementAmount } from '../trading/views.ts';

/** "LEGACY" is a sweep from before plans were stored. */
export const PLAN_STATUSES = ['VERIFIED', 'INVALID', 'LEGACY'] as const;
export type PlanStatus = (typeof PLAN_STATUSES)[number];

/** A fill of a sweep, with whether the ledger holds its settlement for each party (1 or 0). */
export interface BatchFill extends NamedTrade {
  buyer_settled: number;
  seller_settled: number;
}

/** A sweep as its fills tell it, to be held against the plan that was stored. */
export interface ExecutedBatch {
  /** In execution order. */
  fills: NonEmpty<BatchFill>;
  side: Side;
  taker: string;
  stockCode: string;
}

const settledFor = (party: string) => `EXISTS (
  SELECT 1 FROM asset_ledger_entries l
  WHERE l.event_type = 'TRADE_SETTLEMENT' AND l.reference_no = t.business_no AND l.fund_account = t.${party})`;

const SELECT_BATCH_FILLS = `
  SELECT t.*, i.otc_name, ${settledFor('buyer_account')} AS buyer_settled, ${settledFor('seller_account')} AS seller_settled
  FROM trades t JOIN instruments i ON i.stock_code = t.stock_code`;

export function readExecutionNo(value: unknown): string {
  const executionNo = trimmed(value);
  invariant(executionNo, 'MISSING_EXECUTION_NO', '原子执行批次号不能为空');
  return executionNo;
}

/** The fills `t` of sweeps that pass the filter, batch by batch in execution order. */
export function batchFills({ db }: ExchangeContext, filter: Filter): BatchFill[] {
  return queryList(db, {
    select: SELECT_BATCH_FILLS,
    filter: filter.where("t.execution_no <> ''"),
    orderBy: 't.execution_no, t.created_at, t.business_no',
  });
}

export const fillsOfBatch = (exchange: ExchangeContext, executionNo: string): BatchFill[] =>
  batchFills(exchange, new Filter().where('t.execution_no = ?', executionNo));

export const storedBatch = ({ db }: ExchangeContext, executionNo: string): TradeExecutionBatchRow | undefined =>
  queryOne(db, 'SELECT * FROM trade_execution_batches WHERE execution_no = ?', executionNo);

export const storedBatches = ({ db }: ExchangeContext): TradeExecutionBatchRow[] =>
  queryAll(db, 'SELECT * FROM trade_execution_batches');

/** Whoever took a listed sell order bought. */
export const takerSideOf = (trade: TradeRow): Side => (trade.sell_entrust_no ? 'BUY' : 'SELL');

export function executedBatch(fills: NonEmpty<BatchFill>): ExecutedBatch {
  const side = takerSideOf(fills[0]);
  return { fills, side, taker: partyOn(fills[0], side), stockCode: fills[0].stock_code };
}

/** Why the fills cannot be one sweep; nothing when they can. */
export function incoherenceOf({ fills, side, taker, stockCode }: ExecutedBatch): string | undefined {
  if (fills.some((fill) => fill.stock_code !== stockCode)) return '原子执行批次包含不同拍品';
  if (fills.some((fill) => partyOn(fill, side) !== taker)) return '原子执行批次主动交易账户不一致';
  if (fills.some((fill) => !listingTakenBy(fill, side))) return '原子执行批次方向不一致';
  return undefined;
}

export const isSettledFor = (fill: BatchFill, side: Side): boolean =>
  Boolean(side === 'BUY' ? fill.buyer_settled : fill.seller_settled);

/** What a sweep came to for its taker. */
export function sweepTotals(trades: readonly TradeRow[], side: Side) {
  const amount = sumOf(trades, (trade) => trade.business_amount);
  const balance = sumOf(trades, (trade) => trade.business_balance);
  const fee = sumOf(trades, (trade) => feeOn(trade, side));
  return {
    trade_count: trades.length,
    amount,
    balance,
    fee,
    settlement_amount: settlementAmount(side, balance, fee),
    average_price: averagePrice(balance, amount),
  };
}

/** The plan that would have led to exactly these fills. */
export function executedPlan({ fills, side, taker, stockCode }: ExecutedBatch, boundaryPrice: number): SweepPlan {
  return {
    fundAccount: taker,
    stockCode,
    side,
    amount: sumOf(fills, (fill) => fill.business_amount),
    boundaryPrice,
    fills: fills.map((fill) => ({
      entrust_no: listingTakenBy(fill, side) ?? '',
      price: fill.business_price,
      fill_amount: fill.business_amount,
    })),
  };
}

/** Recomputes the plan hash from the fills, and tells whether the stored batch agrees with them in everything. */
export function verifyPlan(batch: ExecutedBatch, stored: TradeExecutionBatchRow): { hash: string; verified: boolean } {
  const plan = executedPlan(batch, stored.boundary_price);
  const hash = continuousPlanHash(plan);
  const verified =
    stored.taker_account === plan.fundAccount &&
    sameCode(stored.stock_code, plan.stockCode) &&
    stored.side === plan.side &&
    stored.requested_amount === plan.amount &&
    stored.plan_version === PLAN_VERSION &&
    stored.plan_hash === hash;
  return { hash, verified };
}

/** From a verification's outcome, which is null where no plan was stored. */
export function planStatusOf(verified: boolean | null): PlanStatus {
  if (verified === null) return 'LEGACY';
  return verified ? 'VERIFIED' : 'INVALID';
}
