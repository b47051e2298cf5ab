/*
 * Keeps the list of instruments that an account watches and shows it with quotes and the number of
 * active price alerts. Adding and removing both end in a single row keyed by account and stock
 * code. watch takes codes that are already resolved, whereas setWatchlist resolves its input
 * first.
 */
import { resolvedAccount } from '../accounts/accounts.ts';
import { namedInstrument } from '../accounts/instruments.ts';
import { execute, queryAll, queryOne } from '../db/query.ts';
import type { WatchlistEntryRow } from '../db/schema/funds.ts';
import type { InstrumentRow } from '../db/schema/instruments.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { booleanFlag } from '../domain/input.ts';

type Quote = Pick<
  InstrumentRow,
  'otc_name' | 'last_price' | 'last_close_price' | 'open_price' | 'total_amount' | 'total_balance' | 'enabled'
>;

interface WatchlistItem extends WatchlistEntryRow, Quote {
  active_alert_count: number;
}

/**
 * Begins with the table name so that it can follow both SELECT * FROM and DELETE FROM. It binds
 * the account first, then the code.
 */
const ONE_ENTRY = 'watchlist_entries WHERE fund_account = ? AND stock_code = ? COLLATE NOCASE';

export function watchlistForAccount(exchange: ExchangeContext, input: Input<'fundAccount'>) {
  const { fund_account } = resolvedAccount(exchange, input.fundAccount);
  const items = queryAll<WatchlistItem>(
    exchange.db,
    `SELECT entry.*, otc_name, last_price, last_close_price, open_price, total_amount, total_balance, enabled,
       (SELECT COUNT(*) FROM price_alerts
        WHERE fund_account = entry.fund_account AND stock_code = entry.stock_code AND status = 'ACTIVE'
       ) AS active_alert_count
     FROM watchlist_entries entry JOIN instruments ON instruments.stock_code = entry.stock_code
     WHERE entry.fund_account = ?
     ORDER BY entry.created_at DESC, entry.stock_code`,
    fund_account,
  );
  return { fund_account, total: items.length, items };
}

/** An instrument that is already watched keeps its place in the list. */
export function watch({ db }: ExchangeContext, fundAccount: string, stockCode: string): void {
  // A conflict with an existing row is ignored, so the first created_at stays, and the list is
  // sorted by it.
  const sql = 'INSERT OR IGNORE INTO watchlist_entries (fund_account, stock_code, created_at) VALUES (?, ?, ?)';
  execute(db, sql, fundAccount, stockCode, nowIso());
}

export function setWatchlist(exchange: ExchangeContext, input: Input<'fundAccount' | 'stockCode' | 'favorite'>) {
  const { fund_account } = resolvedAccount(exchange, input.fundAccount);
  const { stock_code, otc_name } = namedInstrument(exchange, input.stockCode);
  if (booleanFlag(input.favorite)) watch(exchange, fund_account, stock_code);
  else execute(exchange.db, `DELETE FROM ${ONE_ENTRY}`, fund_account, stock_code);

  // The answer comes from the table, not from the flag. After a removal favorite is false and
  // created_at null; for an instrument watched before, created_at is the original time.
  const entry = queryOne<WatchlistEntryRow>(exchange.db, `SELECT * FROM ${ONE_ENTRY}`, fund_account, stock_code);
  return { fund_account, stock_code, otc_name, favorite: Boolean(entry), created_at: entry?.created_at ?? null };
}
