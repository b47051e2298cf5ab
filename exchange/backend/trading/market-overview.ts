/*
 * Builds the market summary for one member's mobile screen. Trades, open orders, watchlist entries
 * and alerts are each grouped by instrument in one query and merged into a row per instrument. The
 * breadth, the totals, the member's counts and the rankings are then computed from those same
 * rows, so they agree with one another. Recent trades come from a query of their own.
 */
import { ascending, countBy, descending, sorted } from '../../shared/lists.ts';
import { resolvedAccount } from '../accounts/accounts.ts';
import { queryAll } from '../db/query.ts';
import type { InstrumentRow } from '../db/schema/instruments.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { compactDate, nowIso } from '../domain/dates.ts';
import { roundTo, sumOf } from '../domain/money.ts';
import { clampInteger } from '../domain/paging.ts';
import { IS_ACTIVE } from './queries.ts';
import { changePercent } from './quotes.ts';
import { type AtInstant, marketStatus } from './trading-hours.ts';
import type { NamedTrade } from './views.ts';

type OverviewRow = ReturnType<typeof overviewRows>[number];

type RecentTrade = Pick<
  NamedTrade,
  | 'business_no'
  | 'stock_code'
  | 'otc_name'
  | 'business_price'
  | 'business_amount'
  | 'business_balance'
  | 'business_time'
  | 'created_at'
>;

/**
 * Stands in for an instrument without trades on the day, so that its row has the same fields as
 * the others. Its type also describes the query's result, so the names must match the SQL aliases
 * below.
 */
const NO_TRADES = { today_trade_count: 0, today_trade_amount: 0, today_trade_balance: 0, last_trade_at: '' };

const NO_ORDERS = {
  active_order_count: 0,
  active_buy_order_count: 0,
  active_sell_order_count: 0,
  active_order_amount: 0,
  active_order_notional: 0,
};

/**
 * The largest created_at is the latest trade because ISO timestamps sort as text.
 */
const TRADES_OF_DAY = `
  SELECT lower(stock_code) AS code, COUNT(*) AS today_trade_count, SUM(business_amount) AS today_trade_amount,
    SUM(business_balance) AS today_trade_balance, MAX(created_at) AS last_trade_at
  FROM trades WHERE init_date = ? GROUP BY code`;

/**
 * A comparison yields 1 or 0 in SQLite, so summing it counts the orders of that side. The notional
 * uses what is still open: 5 left at 10300 and 10 left at 10000 add up to 151500.
 */
const ACTIVE_ORDERS = `
  SELECT lower(e.stock_code) AS code, COUNT(*) AS active_order_count,
    SUM(e.side = 'BUY') AS active_buy_order_count, SUM(e.side = 'SELL') AS active_sell_order_count,
    SUM(e.remaining_amount) AS active_order_amount, SUM(e.price * e.remaining_amount) AS active_order_notional
  FROM entrusts e WHERE ${IS_ACTIVE} GROUP BY code`;

/**
 * Selects no figures besides the code, so its map serves purely as a set of favourites.
 */
const WATCHLIST = 'SELECT lower(stock_code) AS code FROM watchlist_entries WHERE fund_account = ?';

const ACTIVE_ALERTS = `
  SELECT lower(stock_code) AS code, COUNT(*) AS count
  FROM price_alerts WHERE fund_account = ? AND status = 'ACTIVE' GROUP BY code`;

/** The rows of a query that selects a lower-cased instrument `code`, by that code. */
function byCode<Figures extends object>({ db }: ExchangeContext, sql: string, ...args: string[]) {
  const rows = queryAll<Figures & { code: string }>(db, sql, ...args);
  // Takes the code out of the figures, so that spreading them into an instrument's row adds no
  // stray field.
  return new Map(rows.map(({ code, ...figures }) => [code, figures]));
}

/**
 * Runs five queries however many instruments there are, and joins them in memory by lower-cased
 * code. Instruments that are disabled or idle still get a row.
 */
function overviewRows(exchange: ExchangeContext, fundAccount: string, businessDate: string) {
  const trades = byCode<typeof NO_TRADES>(exchange, TRADES_OF_DAY, businessDate);
  const orders = byCode<typeof NO_ORDERS>(exchange, ACTIVE_ORDERS);
  const watchlist = byCode(exchange, WATCHLIST, fundAccount);
  const alerts = byCode<{ count: number }>(exchange, ACTIVE_ALERTS, fundAccount);
  // This order is the final tie-break of the rankings, so it matters beyond the display.
  const sql = 'SELECT *, lower(stock_code) AS code FROM instruments ORDER BY stock_code';

  return queryAll<InstrumentRow & { code: string }>(exchange.db, sql).map((goods) => ({
    stock_code: goods.stock_code,
    otc_name: goods.otc_name,
    enabled: Boolean(goods.enabled),
    last_price: goods.last_price,
    last_close_price: goods.last_close_price,
    change_amount: goods.last_price - goods.last_close_price,
    change_percent: roundTo(changePercent(goods), 4),
    ...(trades.get(goods.code) ?? NO_TRADES),
    ...(orders.get(goods.code) ?? NO_ORDERS),
    favorite: watchlist.has(goods.code),
    active_alert_count: alerts.get(goods.code)?.count ?? 0,
    cumulative_trade_amount: goods.total_amount,
    cumulative_trade_balance: goods.total_balance,
  }));
}

/**
 * A disabled instrument counts as neither rising nor falling, even if its last price differs from
 * the close.
 */
const isRising = (row: OverviewRow) => row.enabled && row.change_amount > 0;
const isFalling = (row: OverviewRow) => row.enabled && row.change_amount < 0;

/**
 * Rising, falling and flat add up to the enabled count, and suspended ones make up the rest. The
 * average gives each enabled instrument the same weight, whatever its turnover.
 */
function breadth(rows: readonly OverviewRow[]) {
  const enabled = rows.filter((row) => row.enabled);
  const totalChange = sumOf(enabled, (row) => row.change_percent);
  return {
    instrument_count: rows.length,
    enabled_count: enabled.length,
    suspended_count: rows.length - enabled.length,
    rising_count: countBy(rows, isRising),
    falling_count: countBy(rows, isFalling),
    flat_count: countBy(enabled, (row) => row.change_amount === 0),
    average_change_percent: enabled.length ? roundTo(totalChange / enabled.length, 4) : 0,
  };
}

/**
 * Unlike the breadth, these sums include disabled instruments, which may have traded earlier in
 * the day or still have open orders.
 */
function totals(rows: readonly OverviewRow[]) {
  return {
    trade_count: sumOf(rows, (row) => row.today_trade_count),
    trade_amount: sumOf(rows, (row) => row.today_trade_amount),
    trade_balance: sumOf(rows, (row) => row.today_trade_balance),
    active_order_count: sumOf(rows, (row) => row.active_order_count),
    active_order_amount: sumOf(rows, (row) => row.active_order_amount),
    active_order_notional: sumOf(rows, (row) => row.active_order_notional),
  };
}

/** Ties fall back on activity, and then on the rows' order by code. */
function rankings(rows: readonly OverviewRow[], size: number) {
  // Sorted by activity first, so that the later sorts by change start from this order. Two gainers
  // at the same percentage then appear with the larger turnover of the day first.
  const byActivity = sorted(
    rows,
    descending((row) => row.today_trade_balance),
    descending((row) => row.today_trade_count),
    descending((row) => row.active_order_notional),
    descending((row) => row.cumulative_trade_balance),
  );
  const change = (row: OverviewRow) => row.change_percent;
  // Gainers and losers are filtered before the cut, so either list can be shorter than the size
  // asked for. Losers sort upwards, which puts the steepest fall first.
  return {
    gainers: sorted(byActivity.filter(isRising), descending(change)).slice(0, size),
    losers: sorted(byActivity.filter(isFalling), ascending(change)).slice(0, size),
    most_active: byActivity.slice(0, size),
  };
}

function recentTrades({ db }: ExchangeContext, businessDate: string): RecentTrade[] {
  // The trade number settles the order of trades with the same timestamp. The limit of ten is
  // fixed and does not follow the caller's limit, which sizes the rankings.
  const sql = `
    SELECT t.business_no, t.stock_code, i.otc_name, t.business_price, t.business_amount, t.business_balance,
      t.business_time, t.created_at
    FROM trades t JOIN instruments i ON i.stock_code = t.stock_code
    WHERE t.init_date = ? ORDER BY t.created_at DESC, t.business_no DESC LIMIT 10`;
  return queryAll(db, sql, businessDate);
}

export function mobileMarketOverview(exchange: ExchangeContext, input: Input<'fundAccount' | 'limit'> & AtInstant) {
  // The account is resolved first, and the watchlist and alert queries use the resolved number
  // instead of the raw input.
  const fundAccount = resolvedAccount(exchange, input.fundAccount).fund_account;
  const market = marketStatus(exchange, input.date);
  // Trades are looked up by init_date, so the market's date is put into compact form first. A date
  // in the input moves the day's trades and the market status, while prices, open orders,
  // favourites and alerts are read as they stand now.
  const businessDate = compactDate(market.business_date);
  const rows = overviewRows(exchange, fundAccount, businessDate);
  return {
    fund_account: fundAccount,
    generated_at: nowIso(),
    market,
    breadth: breadth(rows),
    totals: totals(rows),
    account: {
      watchlist_count: countBy(rows, (row) => row.favorite),
      active_alert_count: sumOf(rows, (row) => row.active_alert_count),
    },
    rankings: rankings(rows, clampInteger(input.limit, 5, 1, 20)),
    recent_trades: recentTrades(exchange, businessDate),
  };
}
