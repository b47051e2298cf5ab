/*
 * Fills one member's order from several listings as a single command. The input becomes a plan
 * read from the current book, the plan is hashed, and the hash is compared with the one the member
 * confirmed. Only then is a batch row written and each planned fill executed under the same
 * execution number. Planning and execution both happen inside the callback given to memberCommand,
 * so the plan that is checked is the plan that is carried out.
 */
import { ensureAccountCanTrade, resolveFundAccount } from '../accounts/accounts.ts';
import { instrument } from '../accounts/instruments.ts';
import { insertRow } from '../db/query.ts';
import type { TradeExecutionBatchRow, TradeRow } from '../db/schema/trading.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { DomainError, invariant } from '../domain/errors.ts';
import { textOf, trimmed } from '../domain/input.ts';
import { money, positiveInteger } from '../domain/money.ts';
import { makeId } from '../domain/record-numbers.ts';
import { actionSide } from '../domain/sides.ts';
import { memberCommand } from '../ledger/commands.ts';
import { readPriceRange, takeableListings } from './book.ts';
import { executeDelist } from './fills.ts';
import { ensureWithinOrderLimit } from './pricing.ts';
import { continuousPlanHash, listedQuantity, PLAN_VERSION, planSweep, type SweepPlan } from './sweep-plan.ts';

export type SweepInput = Input<
  'fundAccount' | 'stockCode' | 'amount' | 'entrustBs' | 'minPrice' | 'maxPrice' | 'expectedPlanHash' | 'idempotencyKey'
>;

interface SweepResult {
  /** In execution order. */
  trades: TradeRow[];
  plan_version: number;
  plan_hash: string;
  /**
   * Both flags are literally true, because a result exists only after its plan was computed and
   * hashed in the same call.
   */
  plan_available: true;
  plan_verified: true;
  boundary_price: number;
  execution_no: string;
  /** The last trade's number. */
  business_no: string;
  /** Every trade's number, joined with commas. */
  business_nos: string;
}

/**
 * Has lower-case letters only, so the input must be lower-cased before the test.
 */
const PLAN_HASH = /^[0-9a-f]{64}$/;

/**
 * Builds the plan without writing anything. The amount, the instrument, the member's standing and
 * the order limit are checked before the book is read, so those refusals win over a shortage of
 * listings.
 */
function planFromBook(exchange: ExchangeContext, fundAccount: string, input: SweepInput): SweepPlan {
  const amount = positiveInteger(input.amount, 'entrust_amount');
  const goods = instrument(exchange, input.stockCode);
  const side = actionSide(input.entrustBs);
  ensureAccountCanTrade(exchange, fundAccount, side);
  ensureWithinOrderLimit(goods, amount);

  const stockCode = goods.stock_code;
  const range = readPriceRange(input);
  // The member's own listings are left out, so they add nothing to the quantity checked next.
  const listings = takeableListings(exchange, { stockCode, takerSide: side, excludeAccount: fundAccount, ...range });
  // All or nothing: with 7 listed inside the bound, a sweep for 8 is refused here instead of being
  // filled in part.
  invariant(listedQuantity(listings) >= amount, 'INSUFFICIENT_BOOK_AMOUNT', '指定价格范围的可摘牌数量不足', 409);
  // Only the bound that protects the taker counts: the highest price for a buyer, the lowest for a
  // seller. Zero stands for no bound, and it goes into the hash as such.
  const boundaryPrice = (side === 'BUY' ? range.maxPrice : range.minPrice) ?? 0;
  return { fundAccount, stockCode, side, amount, boundaryPrice, fills: planSweep(listings, amount) };
}

/**
 * Expects a plan that was just read from the book. It has no rollback of its own: a fill that
 * throws ends the sweep, and the surrounding command must undo the batch row and the earlier
 * fills.
 */
function executePlan(exchange: ExchangeContext, plan: SweepPlan, planHash: string): SweepResult {
  const executionNo = makeId('EXE');
  insertRow<TradeExecutionBatchRow>(exchange.db, 'trade_execution_batches', {
    execution_no: executionNo,
    taker_account: plan.fundAccount,
    stock_code: plan.stockCode,
    side: plan.side,
    requested_amount: plan.amount,
    boundary_price: plan.boundaryPrice,
    plan_version: PLAN_VERSION,
    plan_hash: planHash,
    created_at: nowIso(),
  });

  // Fills run one after another in plan order, which also decides which trade number is the last
  // one. Plan prices are in minor units, so money() converts them for levelPrice, as 10300 becomes
  // 103.
  const trades = plan.fills.map((fill) =>
    executeDelist(exchange, {
      fundAccount: plan.fundAccount,
      stockCode: plan.stockCode,
      entrustNo: fill.entrust_no,
      amount: fill.fill_amount,
      entrustBs: plan.side,
      levelPrice: money(fill.price),
      executionNo,
    }),
  );
  const tradeNumbers = trades.map((trade) => trade.business_no);
  return {
    trades,
    plan_version: PLAN_VERSION,
    plan_hash: planHash,
    plan_available: true,
    plan_verified: true,
    boundary_price: plan.boundaryPrice,
    execution_no: executionNo,
    business_no: tradeNumbers.at(-1) ?? '',
    business_nos: tradeNumbers.join(','),
  };
}

/**
 * A sweep: takes the best listings within a price bound, all or nothing. With the plan hash of a preflight, the member
 * gets exactly the fills that they confirmed, or none.
 */
export function continuousDelist(exchange: ExchangeContext, input: SweepInput): SweepResult {
  const fundAccount = resolveFundAccount(exchange, input.fundAccount);
  // A missing hash becomes an empty text, which means that the member sweeps without a confirmed
  // plan.
  const expected = trimmed(input.expectedPlanHash).toLowerCase();
  // The scope holds the account, which keeps equal keys of different members apart. The request
  // uses the normalised hash, so a repeat that differs just in the letter case of the hash is
  // still the same request.
  const command = {
    scope: `CONTINUOUS_DELIST:${fundAccount}`,
    key: input.idempotencyKey,
    request: {
      fundAccount,
      stockCode: input.stockCode,
      amount: textOf(input.amount),
      entrustBs: textOf(input.entrustBs),
      minPrice: textOf(input.minPrice),
      maxPrice: textOf(input.maxPrice),
      expectedPlanHash: expected,
    },
    risk: { operation: 'CONTINUOUS_DELIST', fundAccount, stockCode: input.stockCode },
  } as const;

  return memberCommand(exchange, command, () => {
    // Checked inside the command so that a malformed hash is recorded as a risk event like the
    // other refusals.
    invariant(!expected || PLAN_HASH.test(expected), 'INVALID_PLAN_HASH', '成交计划指纹格式无效，请重新预检');
    const plan = planFromBook(exchange, fundAccount, input);
    const current = continuousPlanHash(plan);
    // The hash covers the listings, amounts and prices of the fills, so a better offer arriving
    // after the preflight is refused too. Both hashes go into the error for the caller to compare.
    if (expected && expected !== current) {
      const hashes = { expected_plan_hash: expected, current_plan_hash: current };
      throw new DomainError('CONTINUOUS_PLAN_CHANGED', '盘口成交路径已变化，请重新预检并确认', 409, hashes);
    }
    return executePlan(exchange, plan, current);
  });
}
