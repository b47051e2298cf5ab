/*
 * Builds the receipt of one order for the account that placed it, from the order row, its trades
 * and its ledger entries. The order is looked up first, since its number and account then select
 * both the entries and the fills. Entries are turned into evidence and grouped into events, while
 * the fills are reduced to the account's own side, so their sums speak for that party. It reads
 * the database and writes nothing.
 */
import { pick } from '../../shared/lists.ts';
import { resolvedAccount } from '../accounts/accounts.ts';
import { queryAll, queryOne } from '../db/query.ts';
import type { AssetLedgerEntryRow, AssetType } from '../db/schema/ledger.ts';
import type { TradeRow } from '../db/schema/trading.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { trimmed } from '../domain/input.ts';
import { sumOf } from '../domain/money.ts';
import { evidenceWithCause, ledgerEvents } from '../ledger/audit.ts';
import { SELECT_ENTRUSTS } from '../trading/queries.ts';
import { type Entrust, entrustStatusName, isActive, partyFigures } from '../trading/views.ts';

/**
 * Shared by the list of fills and the ledger lookup so that both mean the same trades. It holds
 * two placeholders, and both take the order's number because the order may stand on either side of
 * a trade.
 */
const FILLS_OF_ORDER = 'FROM trades WHERE buy_entrust_no = ? OR sell_entrust_no = ?';

/**
 * Passing the order's own account to partyFigures is what makes the fee and balance those of this
 * party. Trades created at the same moment are put in order by business_no, which keeps the list
 * stable between reads.
 */
function fillsOf({ db }: ExchangeContext, { entrust_no, fund_account }: Entrust) {
  const sql = `SELECT * ${FILLS_OF_ORDER} ORDER BY created_at, business_no`;
  return queryAll<TradeRow>(db, sql, entrust_no, entrust_no).map((trade) => ({
    ...partyFigures(trade, fund_account),
    ...pick(trade, 'init_date', 'business_time', 'created_at'),
  }));
}

/** An expiry and a cancellation by a change of trading status reference other numbers, and are not among these. */
function entriesOf({ db }: ExchangeContext, { entrust_no, fund_account }: Entrust): AssetLedgerEntryRow[] {
  // The "+" keeps SQLite from walking the account's whole ledger just because that index is already in order.
  const sql = `
    SELECT * FROM asset_ledger_entries
    WHERE fund_account = ? AND reference_no IN (SELECT ? UNION ALL SELECT business_no ${FILLS_OF_ORDER})
    ORDER BY +id`;
  // The order's number is bound three times: once as a reference itself, for entries made when
  // listing or cancelling, and twice for the fragment that finds its trades, whose entries carry
  // the trade number instead.
  return queryAll(db, sql, fund_account, entrust_no, entrust_no, entrust_no);
}

/**
 * Adds up what creating the order moved into a frozen balance, and counts a fall as zero. A bid
 * for 10 at 100.00 with a fee of 300 freezes 100_000 + 300 = 100_300. Later settlements and
 * cancellations have other event types, so the figure stays as it was at listing.
 */
function frozenAtListing(entries: readonly AssetLedgerEntryRow[], assetType: AssetType): number {
  const frozen = entries.filter((entry) => entry.event_type === 'ENTRUST_CREATE' && entry.asset_type === assetType);
  return sumOf(frozen, (entry) => Math.max(0, entry.delta));
}

export function entrustReceiptForAccount(exchange: ExchangeContext, input: Input<'entrustNo' | 'fundAccount'>) {
  const order = queryOne<Entrust>(
    exchange.db,
    `${SELECT_ENTRUSTS} WHERE e.entrust_no = ? AND e.fund_account = ?`,
    trimmed(input.entrustNo),
    resolvedAccount(exchange, input.fundAccount).fund_account,
  );
  // The account is part of the query, so a wrong number and another account's order get the same
  // answer.
  invariant(order, 'ENTRUST_RECEIPT_NOT_FOUND', '委托记录不存在或不属于当前账户', 404);
  // Without this refusal an order with no entries would report a valid ledger, because every() is
  // true for an empty list.
  const entries = entriesOf(exchange, order);
  invariant(entries.length, 'ENTRUST_RECEIPT_LEDGER_MISSING', '委托记录缺少对应账本分录', 409);

  const trades = fillsOf(exchange, order);
  const events = ledgerEvents(entries.map((entry) => evidenceWithCause(exchange, entry)));
  const status = entrustStatusName(order.entrust_status);
  // unfilled_amount is worked out from the amounts ordered and filled, so it also covers what was
  // cancelled: 10 ordered and 4 filled leaves 6 and a fill_rate of 0.4. The division relies on an
  // order amount above zero.
  return {
    status,
    order: {
      entrust_no: order.entrust_no,
      fund_account: order.fund_account,
      stock_code: order.stock_code,
      stock_name: order.otc_name,
      side: order.side,
      price: order.price,
      entrust_amount: order.entrust_amount,
      business_amount: order.business_amount,
      remaining_amount: order.remaining_amount,
      unfilled_amount: order.entrust_amount - order.business_amount,
      fill_rate: order.business_amount / order.entrust_amount,
      entrust_status: order.entrust_status,
      status_name: status,
      active: isActive(order),
      anonymous: order.anonymous,
      filled_balance: sumOf(trades, (trade) => trade.business_balance),
      charged_fee: sumOf(trades, (trade) => trade.fee),
      current_reserved_cash: order.reserved_cash,
      initial_frozen_cash: frozenAtListing(entries, 'CASH_FROZEN'),
      initial_frozen_position: frozenAtListing(entries, 'POSITION_FROZEN'),
      entrust_date: order.entrust_date,
      entrust_time: order.entrust_time,
      created_at: order.created_at,
      updated_at: order.updated_at,
    },
    trades,
    ledger: {
      event_count: events.length,
      entry_count: entries.length,
      hash_valid: events.every((event) => event.hash_valid),
      events,
    },
  };
}
