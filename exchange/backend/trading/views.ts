import type { EntrustRow, TradeRow } from '../db/schema/trading.ts';
import { money } from '../domain/money.ts';
import { propFromSide, type Side } from '../domain/sides.ts';
import { ACTIVE_STATUSES } from '../domain/statuses.ts';

/** An order row with its instrument's name. */
export interface Entrust extends EntrustRow {
  otc_name: string;
}

/** A trade row with its instrument's name. */
export interface NamedTrade extends TradeRow {
  otc_name: string;
}

export type EntrustView = ReturnType<typeof publicEntrust>;

const STATUS_NAMES: Readonly<Record<number, string>> = {
  2: '已报',
  5: '部成已撤',
  6: '已撤',
  7: '部分成交',
  8: '全部成交',
  9: '废单',
};

const BUSINESS_NAMES: Readonly<Record<Side, string>> = { BUY: '举牌', SELL: '委拍' };

export const SIDE_NAMES: Readonly<Record<Side, string>> = { BUY: '买入', SELL: '卖出' };

export const entrustStatusName = (status: number): string => STATUS_NAMES[status] ?? `状态 ${status}`;

export const isActive = (order: EntrustRow): boolean =>
  ACTIVE_STATUSES.includes(order.entrust_status) && order.remaining_amount > 0;

/** The legacy pages read several fields under two names, so the twins stay. */
export function publicEntrust(order: Entrust) {
  return {
    entrust_no: order.entrust_no,
    buy_id: order.entrust_no,
    fund_account: order.fund_account,
    stock_code: order.stock_code,
    otc_code: order.stock_code,
    otc_name: order.otc_name,
    otc_prop: propFromSide(order.side),
    entrust_price: money(order.price),
    level_price: money(order.price),
    entrust_amount: order.entrust_amount,
    amount: order.remaining_amount,
    business_amount: order.business_amount,
    remaining_amount: order.remaining_amount,
    entrust_status: order.entrust_status,
    status_name: entrustStatusName(order.entrust_status),
    side: order.side,
    active: isActive(order),
    anonymous: order.anonymous,
    charged_fee: money(order.charged_fee),
    reserved_cash: money(order.reserved_cash),
    entrust_date: order.entrust_date,
    entrust_time: order.entrust_time,
    created_at: order.created_at,
    updated_at: order.updated_at,
  };
}

/** The side that one of the trade's two parties was on. */
export const sideOf = (trade: TradeRow, party: string): Side => (trade.buyer_account === party ? 'BUY' : 'SELL');

export const partyOn = (trade: TradeRow, side: Side): string =>
  side === 'BUY' ? trade.buyer_account : trade.seller_account;

export const feeOn = (trade: Pick<TradeRow, 'buyer_fee' | 'seller_fee'>, side: Side): number =>
  side === 'BUY' ? trade.buyer_fee : trade.seller_fee;

/** The listing that a taker on this side took; null when the taker was on the other side. */
export const listingTakenBy = (trade: TradeRow, side: Side): string | null =>
  side === 'BUY' ? trade.sell_entrust_no : trade.buy_entrust_no;

/** What a buyer pays, or a seller receives. */
export const settlementAmount = (side: Side, notional: number, fee: number): number =>
  side === 'BUY' ? notional + fee : notional - fee;

/** A trade as one of its parties sees it, in minor units. */
export function partyFigures(trade: TradeRow, party: string) {
  const side = sideOf(trade, party);
  const { business_no, business_price, business_amount, business_balance } = trade;
  return { business_no, side, business_price, business_amount, business_balance, fee: feeOn(trade, side) };
}

/** What a trade added to, or took from, the cash and the holding of the party on this side. */
export function tradeEffects(trade: TradeRow, side: Side) {
  const settled = settlementAmount(side, trade.business_balance, feeOn(trade, side));
  return side === 'BUY'
    ? { cash_effect: -settled, position_effect: trade.business_amount }
    : { cash_effect: settled, position_effect: -trade.business_amount };
}

export const sideLabels = (side: Side) => ({ otc_prop: propFromSide(side), business_name: BUSINESS_NAMES[side] });

/** A fill's sweep is its taker's business: to the maker it is a fill like any other. */
export const sweepSeenBy = (trade: TradeRow, party: string): string =>
  listingTakenBy(trade, sideOf(trade, party)) ? trade.execution_no : '';

/** Names neither party. Without a viewer the side fields are there without a value, which the outbox stores as null. */
export function publicTrade(trade: TradeRow, viewer?: string) {
  const side = viewer ? sideOf(trade, viewer) : undefined;
  const labels = side && sideLabels(side);
  return {
    business_no: trade.business_no,
    execution_no: viewer ? sweepSeenBy(trade, viewer) : '',
    otc_code: trade.stock_code,
    stock_code: trade.stock_code,
    side,
    otc_prop: labels?.otc_prop,
    business_name: labels?.business_name,
    business_price: money(trade.business_price),
    business_amount: trade.business_amount,
    business_balance: money(trade.business_balance),
    init_date: trade.init_date,
    business_time: trade.business_time,
    created_at: trade.created_at,
  };
}
