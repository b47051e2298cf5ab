/*
 * Turns the cash change of one ledger batch into the lines of a member's statement.
 * `cashMovements` picks a rule by event type: settlements and returns look up their trade or
 * return row for the separate amounts, while the other rules work from the batch's two deltas.
 * Lines without an amount are dropped, and if none is left the deltas alone decide, so an unknown
 * event or a missing row still shows its cash change.
 */
import { queryOne } from '../db/query.ts';
import type { TradeReturnRow, TradeRow } from '../db/schema/trading.ts';
import type { ExchangeContext } from '../domain/context.ts';
import type { CashBatch } from './cash-batches.ts';

export type FlowDirection = 'IN' | 'OUT' | 'FREEZE' | 'UNFREEZE';

/**
 * `satisfies` checks each entry yet keeps the literal keys, from which `TransCode` is drawn.
 * Walking the object gives "101" and "102" first, because integer-like keys precede the others.
 */
export const TRANSACTION_KINDS = {
  '01': { name: '交易转入', direction: 'IN' },
  '02': { name: '交易转出', direction: 'OUT' },
  '03': { name: '冻结', direction: 'FREEZE' },
  '04': { name: '解冻', direction: 'UNFREEZE' },
  '07': { name: '交易所手续费', direction: 'OUT' },
  '101': { name: '充值', direction: 'IN' },
  '102': { name: '提现', direction: 'OUT' },
} as const satisfies Record<string, { name: string; direction: FlowDirection }>;

export type TransCode = keyof typeof TRANSACTION_KINDS;

/** One line of a member's statement, before it is numbered and dated. */
interface CashMovement {
  code: TransCode;
  amount: number;
  detail: string;
}

type MovementRule = (batch: CashBatch, exchange: ExchangeContext) => CashMovement[];

/**
 * Amounts carry no sign; the direction comes from the code alone.
 */
const movement = (code: TransCode, amount: number, detail: string) => ({ code, amount: Math.abs(amount), detail });

/**
 * A pure freeze or unfreeze gives 0 here, since the two deltas cancel out.
 */
const cashDelta = (batch: CashBatch) => batch.available_delta + batch.frozen_delta;

/**
 * The larger side counts: available -1000 with frozen +900 gives a freeze of 1000.
 */
const freeze = (batch: CashBatch, detail: string) =>
  movement('03', Math.max(-batch.available_delta, batch.frozen_delta), detail);

const unfreeze = (batch: CashBatch, detail: string) =>
  movement('04', Math.max(batch.available_delta, -batch.frozen_delta), detail);

/**
 * A net change of 0 takes code "101", but `cashMovements` then drops it.
 */
const adjustment = (batch: CashBatch, detail: string) =>
  movement(cashDelta(batch) >= 0 ? '101' : '102', cashDelta(batch), detail);

const orderReleased: MovementRule = (batch) => [unfreeze(batch, '委托资金解冻')];

/** The ledger holds only the net change of a fill; the trade tells price and fee apart. */
const tradeSettled: MovementRule = ({ reference_no, fund_account }, { db }) => {
  const trade = queryOne<TradeRow>(db, 'SELECT * FROM trades WHERE business_no = ?', reference_no);
  const movements: CashMovement[] = [];
  // The two sides are tested separately, so an account that is both buyer and seller gets four
  // lines. Without a trade neither test holds and the list stays empty.
  if (trade?.buyer_account === fund_account) {
    movements.push(
      movement('02', trade.business_balance, `买入 ${trade.stock_code}`),
      movement('07', trade.buyer_fee, `买方手续费 ${trade.stock_code}`),
    );
  }
  if (trade?.seller_account === fund_account) {
    movements.push(
      movement('01', trade.business_balance, `卖出 ${trade.stock_code}`),
      movement('07', trade.seller_fee, `卖方手续费 ${trade.stock_code}`),
    );
  }
  return movements;
};

const goodsReturned: MovementRule = ({ reference_no, fund_account }, { db }) => {
  const refund = queryOne<TradeReturnRow>(db, 'SELECT * FROM trade_returns WHERE return_no = ?', reference_no);
  // A missing return fails this test too, and the empty list hands the batch to
  // `unexplainedMovements`.
  if (refund?.fund_account !== fund_account) return [];
  return [
    movement('01', refund.return_balance, `退货退款 ${refund.stock_code}`),
    movement('07', refund.service_fee, `退货服务费 ${refund.stock_code}`),
  ];
};

/** The only events that yield deposits and withdrawals. */
const TRANSFER_RULES: Record<string, MovementRule> = {
  FUND_DEPOSIT: (batch) => [movement('101', cashDelta(batch), '银商充值')],
  FUND_WITHDRAWAL: (batch) => [movement('102', cashDelta(batch), '银商提现')],
  MIGRATION_BASELINE: (batch) => [adjustment(batch, '账本期初余额')],
  ACCOUNT_ADJUSTMENT: (batch) => [adjustment(batch, '账户资金调整')],
};

const RULES: Record<string, MovementRule> = {
  ...TRANSFER_RULES,
  ENTRUST_CREATE: (batch) => [freeze(batch, '委托资金冻结')],
  ENTRUST_CANCEL: orderReleased,
  ACCOUNT_TRADING_STATUS: orderReleased,
  EOD_ENTRUST_EXPIRY: orderReleased,
  TRADE_SETTLEMENT: tradeSettled,
  GOODS_RETURN: goodsReturned,
};

export const TRANSFER_CODES: readonly string[] = ['101', '102'];
/**
 * A rule added to `TRANSFER_RULES` joins this list by itself, whereas the codes above are kept by
 * hand.
 */
export const TRANSFER_EVENT_TYPES = Object.keys(TRANSFER_RULES);

/** What the deltas alone say, so that cash never moves without a line on the statement. */
function unexplainedMovements(batch: CashBatch): CashMovement[] {
  const delta = cashDelta(batch);
  // The net change goes first: available -500 with frozen +200 gives one "02" line of 300. Below
  // this line the deltas are equal and opposite, so the sign of the frozen one tells a freeze from
  // an unfreeze.
  if (delta !== 0) return [movement(delta > 0 ? '01' : '02', delta, batch.event_type)];
  if (batch.frozen_delta > 0) return [freeze(batch, batch.event_type)];
  return batch.frozen_delta < 0 ? [unfreeze(batch, batch.event_type)] : [];
}

export function cashMovements(exchange: ExchangeContext, batch: CashBatch): CashMovement[] {
  // For an event without a rule the whole chain, filter included, yields undefined and becomes an
  // empty list. The filter also removes fees of 0.
  const movements = RULES[batch.event_type]?.(batch, exchange).filter(({ amount }) => amount > 0) ?? [];
  return movements.length ? movements : unexplainedMovements(batch);
}
