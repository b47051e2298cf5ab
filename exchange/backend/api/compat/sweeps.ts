/*
 * Lets a member take several listings in one order, called a sweep, and presents the outcome. A
 * mobile client first asks for a preflight and then submits with a plan hash; both steps build the
 * order through the same request reader, so side and price bound are read alike. The executed
 * trades are then summed and shown fill by fill, in a form that the execution receipt in the
 * records module also uses. An older route calls the same service method and answers only the
 * trade numbers and the plan hash.
 */
import type { TradeRow } from '../../db/schema/trading.ts';
import { invariant } from '../../domain/errors.ts';
import { trimmed, upperCased } from '../../domain/input.ts';
import { sumOf } from '../../domain/money.ts';
import type { Side } from '../../domain/sides.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import { sweepTotals } from '../../records/execution-batches.ts';
import { feeOn, listingTakenBy, settlementAmount } from '../../trading/views.ts';
import { success } from './envelope.ts';
import { inYuan, minorMoney } from './formats.ts';
import { type CompatRoutes, type MemberCall, STOCK_CODE } from './member-call.ts';
import { preflightInstrument, QUANTITY } from './orders.ts';

type SweepPreflight = ReturnType<ExchangeService['continuousBuyPreflight' | 'continuousSellPreflight']>;
/**
 * The receipt flag is optional because trades from a fresh sweep may come without it.
 */
type SweepTrade = TradeRow & { receipt_available?: number };

/**
 * The common input for a sweep just executed and for one read back as a receipt.
 */
interface Sweep {
  trades: SweepTrade[];
  side: Side;
  execution_no: string;
  stock_code: string;
  stock_name: string;
  ledger_complete: boolean;
  /**
   * When available is false, the version, hash and boundary price are left out of the answer, and
   * verified is reported as null.
   */
  plan: { available: boolean; verified: boolean | null; version: number; hash: string; boundary_price: number };
}

/**
 * Shows one trade from the member's side: the fee, the listing taken and the settlement amount all
 * depend on whether the member bought or sold. A missing receipt flag counts as true, while 0
 * gives false.
 */
function executionFill(trade: SweepTrade, side: Side) {
  const fee = feeOn(trade, side);
  return {
    business_no: trade.business_no,
    matched_entrust_no: listingTakenBy(trade, side),
    price: minorMoney(trade.business_price),
    amount: trade.business_amount,
    balance: minorMoney(trade.business_balance),
    fee: minorMoney(fee),
    settlement_amount: minorMoney(settlementAmount(side, trade.business_balance, fee)),
    init_date: trade.init_date,
    business_time: trade.business_time,
    receipt_available: Boolean(trade.receipt_available ?? true),
  };
}

/** One sweep as the member sees it. The trades come in fill order, best price first. */
export function mobileContinuousExecution({ trades, side, plan, ...sweep }: Sweep) {
  // Count, quantity, balance, fee, settlement and average price come from sweepTotals. The rest is
  // read from the trades by position, so their order matters: for buys filled at 100, 101 and 103
  // the best price is 100, the worst 103, and business_no is that of the last trade. With no
  // trades, business_no is blank and the stock code falls back to the one passed in.
  const totals = sweepTotals(trades, side);
  return {
    execution_no: sweep.execution_no,
    plan_available: plan.available,
    plan_verified: plan.available ? Boolean(plan.verified) : null,
    ...(plan.available && {
      plan_version: plan.version,
      plan_hash: plan.hash,
      boundary_price: minorMoney(plan.boundary_price),
    }),
    side,
    stock_code: trades[0]?.stock_code ?? sweep.stock_code,
    stock_name: sweep.stock_name,
    ledger_complete: sweep.ledger_complete,
    business_no: trades.at(-1)?.business_no ?? '',
    business_nos: trades.map((trade) => trade.business_no),
    trade_count: totals.trade_count,
    amount: totals.amount,
    balance: minorMoney(totals.balance),
    buyer_fee: minorMoney(sumOf(trades, (trade) => trade.buyer_fee)),
    seller_fee: minorMoney(sumOf(trades, (trade) => trade.seller_fee)),
    fee: minorMoney(totals.fee),
    settlement_amount: minorMoney(totals.settlement_amount),
    average_price: minorMoney(totals.average_price),
    best_price: minorMoney(trades[0]?.business_price),
    worst_price: minorMoney(trades.at(-1)?.business_price),
    fills: trades.map((trade) => executionFill(trade, side)),
  };
}

/**
 * The buy and sell preflights share this converter, so its key lists hold the money names of both
 * sides, such as cash_required and net_proceeds.
 */
function mobileContinuousPreflight(preflight: SweepPreflight) {
  const { account, instrument, range, estimate, fills } = preflight;
  return {
    ...preflight,
    account: inYuan(account, 'cash_available'),
    instrument: preflightInstrument(instrument),
    range: inYuan(range, 'max_price', 'min_price'),
    estimate: inYuan(estimate, 'average_price', 'worst_price', 'notional', 'fee', 'cash_required', 'net_proceeds'),
    fills: fills.map((fill) => inYuan(fill, 'price', 'notional', 'fee', 'cash_required', 'net_proceeds')),
  };
}

/** A buy is bounded by its highest price and a sell by its lowest. */
function sweepRequest({ fundAccount, field }: MemberCall) {
  // A request without a side counts as a buy, and the upper-casing lets "sell" pass as SELL.
  const side = upperCased(field('side', 'trade_side') ?? 'BUY');
  // Must come before the order is built: later code tests for one side and treats whatever is left
  // as the other.
  invariant(side === 'BUY' || side === 'SELL', 'INVALID_SIDE', '连续摘牌方向必须为 BUY 或 SELL');
  // Only the bound that belongs to the side is read. With SELL and a level_price of 500, minPrice
  // is 500 and maxPrice stays blank; with BUY it is the other way round.
  const order = {
    fundAccount,
    stockCode: field(...STOCK_CODE),
    amount: field(...QUANTITY),
    minPrice: side === 'SELL' ? field('min_price', 'min_level_price', 'minLevelPrice', 'level_price') : '',
    maxPrice: side === 'BUY' ? field('max_price', 'max_level_price', 'maxLevelPrice', 'level_price') : '',
  };
  return { side, order } as const;
}

/**
 * Executes a sweep only when the request names the plan it expects. The hash goes to the service
 * along with the order, so the service can compare it with the order book at that moment.
 */
function sweepUnderPlan(call: MemberCall) {
  const { side, order } = sweepRequest(call);
  const expectedPlanHash = trimmed(call.field('plan_hash', 'planHash'));
  // The check runs on the trimmed value, so a hash made only of spaces is refused as well, before
  // anything is executed.
  invariant(expectedPlanHash, 'MISSING_PLAN_HASH', '请先完成成交计划预检并确认当前盘口');
  // The service takes the direction as a number: 1 for a sell and 2 for a buy.
  const result = call.service.continuousDelist({
    ...order,
    entrustBs: side === 'SELL' ? 1 : 2,
    expectedPlanHash,
    idempotencyKey: call.idempotencyKey,
  });
  // The requested stock code serves as a fallback should the result hold no trades. The stock name
  // is sent blank, and ledger_complete is a constant here, not something read from the result.
  const execution = mobileContinuousExecution({
    trades: result.trades,
    side,
    execution_no: result.execution_no,
    stock_code: trimmed(order.stockCode),
    stock_name: '',
    ledger_complete: true,
    plan: {
      available: result.plan_available,
      verified: result.plan_verified,
      version: result.plan_version,
      hash: result.plan_hash,
      boundary_price: result.boundary_price,
    },
  });
  return success({ execution });
}

export const sweepRoutes = {
  '/310973.htm': ({ service, fundAccount, field, idempotencyKey }) => {
    // This route hands the direction over as the request gives it and fills both bounds, so a lone
    // level_price of 500 becomes minimum and maximum alike. The plan hash is optional here and is
    // passed as blank when absent.
    const { business_no, business_nos, plan_hash } = service.continuousDelist({
      fundAccount,
      stockCode: field('stock_code'),
      entrustBs: field('entrust_bs'),
      minPrice: field('min_level_price', 'minLevelPrice', 'level_price') ?? '',
      maxPrice: field('max_level_price', 'maxLevelPrice', 'level_price') ?? '',
      amount: field('entrust_amount', 'entrustAmount', 'amount'),
      expectedPlanHash: field('plan_hash', 'planHash') ?? '',
      idempotencyKey,
    });
    return success({ business_no, business_nos, plan_hash });
  },

  '/api/mobile/trade/continuous/preflight': (call) => {
    const { side, order } = sweepRequest(call);
    const { service } = call;
    // The order has the same form for both sides; only the service method differs.
    const preflight = side === 'SELL' ? service.continuousSellPreflight(order) : service.continuousBuyPreflight(order);
    return success({ preflight: mobileContinuousPreflight(preflight) });
  },

  '/api/mobile/trade/continuous': sweepUnderPlan,
} satisfies CompatRoutes;
