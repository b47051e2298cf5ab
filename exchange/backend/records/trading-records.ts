/*
 * Gathers an account's orders, trades and sweeps into one answer: the three lists, a merged
 * timeline and a summary. Orders and trades are read for the period, and the sweeps are then found
 * through the trades, so a sweep without a fill among the trades read does not appear. The rows
 * are turned into items of one common shape, which lets them be sorted together and counted by the
 * same rules. Whether an order or trade has a receipt is decided by a single set of ledger
 * references, read once per call.
 */
import { countBy, descending, sorted } from '../../shared/lists.ts';
import { resolvedAccount } from '../accounts/accounts.ts';
import { queryAll } from '../db/query.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { sumOf } from '../domain/money.ts';
import type { Side } from '../domain/sides.ts';
import {
  type Entrust,
  entrustStatusName,
  isActive,
  type NamedTrade,
  publicEntrust,
  sideOf,
  sweepSeenBy,
} from '../trading/views.ts';
import { type PlanStatus, planStatusOf, sweepTotals } from './execution-batches.ts';
import { continuousExecutionReceiptForAccount } from './execution-receipt.ts';
import { accountTradeView, entrustsOf, readPeriod, readRecordsPage, tradesOf } from './lists.ts';

type BatchRecord = ReturnType<typeof batchRecord>;
export type TimelineItem = OrderItem | TradeItem | BatchItem;

/**
 * The shape shared by the three kinds of timeline entry. The type field tells them apart.
 */
interface Item<Type extends string> {
  id: string;
  type: Type;
  reference_no: string;
  /**
   * The timeline's sort key. For a sweep it is the creation time of the last fill in its receipt.
   */
  occurred_at: string;
  business_date: string;
  stock_code: string;
  stock_name: string;
  side: Side;
  /**
   * The vocabulary depends on the type: an order's status number as text, COMPLETED for a trade, a
   * plan status for a sweep.
   */
  status: string;
  status_name: string;
  /**
   * The limit price of an order, the price of a trade, or the average price of a sweep.
   */
  price: number;
  quantity: number;
  filled_quantity: number;
  /** The value, in minor units. */
  amount: number;
  /**
   * Can be true for orders alone; trades and sweeps set it to false.
   */
  active: boolean;
  receipt_available: boolean;
}

type OrderItem = Item<'ENTRUST'>;
type TradeItem = Item<'TRADE'> & { execution_no: string };
type BatchItem = Item<'EXECUTION_BATCH'> &
  Pick<
    BatchRecord,
    'fee' | 'settlement_amount' | 'trade_count' | 'plan_available' | 'plan_verified' | 'ledger_complete'
  >;

const BATCH_STATUS_NAMES: Readonly<Record<PlanStatus, string>> = {
  VERIFIED: '指纹有效',
  INVALID: '核验异常',
  LEGACY: '历史批次',
};

/**
 * The type is part of the id, so an order and a trade with the same number stay distinct. The id
 * also breaks ties in the timeline's order.
 */
const identify = <Type extends string>(type: Type, referenceNo: string) => ({
  id: `${type}:${referenceNo}`,
  type,
  reference_no: referenceNo,
});

/** The numbers of the records that wrote to the account's ledger: only those have a receipt. */
function ledgerReferences({ db }: ExchangeContext, fundAccount: string): ReadonlySet<string> {
  // The query covers the account's whole ledger, not the period.
  const sql = 'SELECT DISTINCT reference_no FROM asset_ledger_entries WHERE fund_account = ?';
  return new Set(queryAll<{ reference_no: string }>(db, sql, fundAccount).map((row) => row.reference_no));
}

/** A sweep with all of its fills, also those outside the period. */
function batchRecord(exchange: ExchangeContext, fundAccount: string, executionNo: string) {
  // The receipt is read again by execution number instead of being built from the trades at hand,
  // which the period or the limit may have cut short.
  const receipt = continuousExecutionReceiptForAccount(exchange, { fundAccount, executionNo });
  const { trades, plan } = receipt;
  // The last fill supplies the worst price and the dates, the first one the best price, so these
  // fields depend on the order in which the receipt lists its trades. Without fills the prices are
  // 0 and the dates empty.
  const last = trades.at(-1);
  return {
    execution_no: executionNo,
    stock_code: receipt.stock_code,
    stock_name: receipt.stock_name,
    side: receipt.side,
    ...sweepTotals(trades, receipt.side),
    best_price: trades[0]?.business_price ?? 0,
    worst_price: last?.business_price ?? 0,
    plan_status: planStatusOf(plan.verified),
    plan_available: plan.available,
    plan_verified: plan.verified,
    ledger_complete: receipt.ledger_complete,
    business_nos: trades.map((trade) => trade.business_no),
    init_date: last?.init_date ?? '',
    business_time: last?.business_time ?? '',
    created_at: last?.created_at ?? '',
  };
}

/**
 * The amount is the full value ordered, whatever part has been filled: price times ordered
 * quantity.
 */
function orderItem(order: Entrust, receipts: ReadonlySet<string>): OrderItem {
  return {
    ...identify('ENTRUST', order.entrust_no),
    occurred_at: order.created_at,
    business_date: order.entrust_date,
    stock_code: order.stock_code,
    stock_name: order.otc_name,
    side: order.side,
    status: String(order.entrust_status),
    status_name: entrustStatusName(order.entrust_status),
    price: order.price,
    quantity: order.entrust_amount,
    filled_quantity: order.business_amount,
    amount: order.price * order.entrust_amount,
    active: isActive(order),
    receipt_available: receipts.has(order.entrust_no),
  };
}

/**
 * The side and the sweep number are those seen by this account, so the same trade gives a
 * different item for its other party.
 */
function tradeItem(trade: NamedTrade, fundAccount: string, receipts: ReadonlySet<string>): TradeItem {
  return {
    ...identify('TRADE', trade.business_no),
    execution_no: sweepSeenBy(trade, fundAccount),
    occurred_at: trade.created_at,
    business_date: trade.init_date,
    stock_code: trade.stock_code,
    stock_name: trade.otc_name,
    side: sideOf(trade, fundAccount),
    status: 'COMPLETED',
    status_name: '已成交',
    price: trade.business_price,
    quantity: trade.business_amount,
    filled_quantity: trade.business_amount,
    amount: trade.business_balance,
    active: false,
    receipt_available: receipts.has(trade.business_no),
  };
}

function batchItem(batch: BatchRecord): BatchItem {
  // Gaps in the ledger outweigh the plan. A sweep whose plan verifies is still INVALID when its
  // ledger is incomplete, while plan_verified keeps the plan's own result.
  const status = batch.ledger_complete ? batch.plan_status : 'INVALID';
  return {
    ...identify('EXECUTION_BATCH', batch.execution_no),
    occurred_at: batch.created_at,
    business_date: batch.init_date,
    stock_code: batch.stock_code,
    stock_name: batch.stock_name,
    side: batch.side,
    status,
    status_name: BATCH_STATUS_NAMES[status],
    price: batch.average_price,
    quantity: batch.amount,
    filled_quantity: batch.amount,
    amount: batch.balance,
    fee: batch.fee,
    settlement_amount: batch.settlement_amount,
    trade_count: batch.trade_count,
    plan_available: batch.plan_available,
    plan_verified: batch.plan_verified,
    ledger_complete: batch.ledger_complete,
    active: false,
    receipt_available: true,
  };
}

/**
 * Orders and trades are ready with a receipt and pending without one. A sweep is ready when
 * VERIFIED and needs attention otherwise, LEGACY included. With 4 receipts for 5 records and one
 * invalid sweep, 4 are ready, 1 is pending and 1 needs attention.
 */
function summarize(orders: readonly OrderItem[], trades: readonly TradeItem[], batches: readonly BatchItem[]) {
  const tradedOn = (side: Side) => sumOf(trades, (trade) => (trade.side === side ? trade.amount : 0));
  // Sweeps stay out of the coverage rate, which is 4 / 5 = 0.8 in that case. An account with no
  // orders or trades gets 1, which also avoids dividing by zero.
  const eligible = [...orders, ...trades];
  const withReceipt = countBy(eligible, (item) => item.receipt_available);
  const verifiedBatches = countBy(batches, (batch) => batch.status === 'VERIFIED');
  return {
    timeline_count: eligible.length + batches.length,
    order_count: orders.length,
    active_order_count: countBy(orders, (order) => order.active),
    trade_count: trades.length,
    execution_batch_count: batches.length,
    trade_balance: tradedOn('BUY') + tradedOn('SELL'),
    buy_trade_balance: tradedOn('BUY'),
    sell_trade_balance: tradedOn('SELL'),
    proof_ready_count: withReceipt + verifiedBatches,
    proof_pending_count: eligible.length - withReceipt,
    proof_attention_count: batches.length - verifiedBatches,
    receipt_eligible_count: eligible.length,
    receipt_ready_count: withReceipt,
    receipt_coverage_rate: eligible.length ? withReceipt / eligible.length : 1,
  };
}

/** An account's orders, trades and sweeps on one timeline, newest first. */
export function tradingRecordsForAccount(
  exchange: ExchangeContext,
  input: Input<'fundAccount' | 'startDate' | 'endDate' | 'limit'>,
) {
  const fundAccount = resolvedAccount(exchange, input.fundAccount).fund_account;
  const { startDate, endDate, limit } = input;
  const period = readPeriod(input);
  const orders = entrustsOf(exchange, { fundAccount, startDate, endDate, limit });
  // The limit applies to orders and trades separately and sweeps come on top, so the timeline can
  // be longer than the limit: a limit of 1 can give three items.
  const trades = tradesOf(exchange, fundAccount, period, readRecordsPage({ limit }));
  // Several fills of one sweep give one entry in the set. The filter drops the empty number of
  // trades that are no sweep to this account.
  const sweeps = new Set(trades.map((trade) => sweepSeenBy(trade, fundAccount)).filter(Boolean));
  const batches = [...sweeps].map((executionNo) => batchRecord(exchange, fundAccount, executionNo));

  const receipts = ledgerReferences(exchange, fundAccount);
  const orderItems = orders.map((order) => orderItem(order, receipts));
  const tradeItems = trades.map((trade) => tradeItem(trade, fundAccount, receipts));
  const batchItems = batches.map(batchItem);
  // The lists carry the public views, while the summary and the timeline are made from the items
  // above.
  return {
    fund_account: fundAccount,
    period,
    summary: summarize(orderItems, tradeItems, batchItems),
    orders: orders.map(publicEntrust),
    trades: trades.map((trade) => accountTradeView(trade, fundAccount)),
    execution_batches: batches,
    timeline: sorted<TimelineItem>(
      [...orderItems, ...tradeItems, ...batchItems],
      descending((item) => item.occurred_at),
      descending((item) => item.id),
    ),
  };
}
