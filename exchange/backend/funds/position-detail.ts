/*
 * Builds the detail view of one holding from its portfolio figures, its trades, its open sell
 * orders and its ledger entries. positionDetailForAccount finds the position first, and the stored
 * account and code that it yields are the key for the three queries. The entries are read before
 * the trades, because a trade offers a receipt only if a settlement entry names it. The queries
 * here only read.
 */
import { pick } from '../../shared/lists.ts';
import { queryAll } from '../db/query.ts';
import type { AssetLedgerEntryRow } from '../db/schema/ledger.ts';
import type { TradeRow } from '../db/schema/trading.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { sameCode, trimmed } from '../domain/input.ts';
import { sumOf } from '../domain/money.ts';
import { evidenceWithCause, isIntact, ledgerEvents } from '../ledger/audit.ts';
import type { PositionKey } from '../ledger/balances.ts';
import { IS_ACTIVE, SELECT_ENTRUSTS } from '../trading/queries.ts';
import { type Entrust, partyFigures, publicEntrust, sideOf, tradeEffects } from '../trading/views.ts';
import { portfolioForAccount } from './portfolio.ts';

type PositionTrade = ReturnType<typeof positionTrades>[number];

type PositionEntry = ReturnType<typeof positionEntries>[number];

function positionEntries(exchange: ExchangeContext, { fundAccount, stockCode }: PositionKey) {
  return queryAll<AssetLedgerEntryRow>(
    exchange.db,
    `SELECT * FROM asset_ledger_entries
     WHERE fund_account = ? AND stock_code = ? COLLATE NOCASE AND asset_type LIKE 'POSITION%' ORDER BY id`,
    fundAccount,
    stockCode,
  ).map((row) => {
    // The stock code is dropped only after the recheck, since the entry hash covers it. Within one
    // position it would be the same on each row.
    const { stock_code: _position, ...entry } = evidenceWithCause(exchange, row);
    return entry;
  });
}

function positionTrades({ db }: ExchangeContext, position: PositionKey, entries: readonly PositionEntry[]) {
  const { fundAccount, stockCode } = position;
  const settlements = entries.filter((entry) => entry.event_type === 'TRADE_SETTLEMENT');
  // A settlement entry carries the number of its trade as reference_no, so this set tells which
  // trades have reached the ledger of this position.
  const settled = new Set(settlements.map((entry) => entry.reference_no));
  return queryAll<TradeRow>(
    db,
    `SELECT * FROM trades WHERE stock_code = ? AND (buyer_account = ? OR seller_account = ?)
     ORDER BY created_at DESC, business_no DESC`,
    stockCode,
    fundAccount,
    fundAccount,
  ).map((trade) => ({
    ...partyFigures(trade, fundAccount),
    ...tradeEffects(trade, sideOf(trade, fundAccount)),
    receipt_available: settled.has(trade.business_no),
    ...pick(trade, 'init_date', 'business_time', 'created_at'),
  }));
}

/**
 * Adds up trades as seen from the account's own side. Buys of 100 and 200 and a sell of 50 give
 * buy_trade_count 2, buy_quantity 300, sell_trade_count 1 and sell_quantity 50, while total_fee
 * takes in all three.
 */
function tradingTotals(trades: readonly PositionTrade[]) {
  const buys = trades.filter(({ side }) => side === 'BUY');
  const sells = trades.filter(({ side }) => side === 'SELL');
  return {
    buy_trade_count: buys.length,
    buy_quantity: sumOf(buys, (trade) => trade.business_amount),
    buy_balance: sumOf(buys, (trade) => trade.business_balance),
    sell_trade_count: sells.length,
    sell_quantity: sumOf(sells, (trade) => trade.business_amount),
    sell_balance: sumOf(sells, (trade) => trade.business_balance),
    total_fee: sumOf(trades, (trade) => trade.fee),
  };
}

function activeSellOrders({ db }: ExchangeContext, { fundAccount, stockCode }: PositionKey) {
  // The appended WHERE relies on SELECT_ENTRUSTS ending before any condition and calling its order
  // table e.
  return queryAll<Entrust>(
    db,
    `${SELECT_ENTRUSTS}
     WHERE e.fund_account = ? AND e.stock_code = ? AND e.side = 'SELL' AND ${IS_ACTIVE}
     ORDER BY e.created_at DESC, e.entrust_no DESC`,
    fundAccount,
    stockCode,
  ).map(publicEntrust);
}

/** One holding with its trades, its open sell orders and its ledger entries, each checked afresh. */
export function positionDetailForAccount(exchange: ExchangeContext, input: Input<'fundAccount' | 'stockCode'>) {
  const { fund_account, summary, positions } = portfolioForAccount(exchange, input);
  const position = positions.find(({ stock_code }) => sameCode(stock_code, trimmed(input.stockCode)));
  invariant(position, 'POSITION_NOT_FOUND', '持仓不存在或不属于当前账户', 404);
  // Takes the code as it is stored, not as it was typed: the trade and order queries compare it
  // without NOCASE.
  const key = { fundAccount: fund_account, stockCode: position.stock_code };
  const entries = positionEntries(exchange, key);
  // An empty list has to stop here. isIntact is true for no entries at all, so hash_valid would
  // otherwise vouch for a ledger that holds nothing.
  invariant(entries.length, 'POSITION_LEDGER_MISSING', '持仓缺少对应账本分录', 409);

  const trades = positionTrades(exchange, key, entries);
  const orders = activeSellOrders(exchange, key);
  const events = ledgerEvents(entries);
  return {
    position: { ...position, stock_name: position.otc_name },
    portfolio: {
      total_market_value: summary.market_value,
      concentration: position.concentration,
      concentration_level: summary.concentration_level,
    },
    liquidity: {
      available_quantity: position.enable_amount,
      frozen_quantity: position.frozen_amount,
      unreceived_quantity: position.unreceive_amount,
      active_sell_order_count: orders.length,
      active_sell_quantity: sumOf(orders, (order) => order.remaining_amount),
    },
    trading: tradingTotals(trades),
    trades,
    active_sell_orders: orders,
    ledger: { event_count: events.length, entry_count: entries.length, hash_valid: isIntact(entries), events },
  };
}
