/*
 * Lists an account's entrusts and trades, newest first, as rows for other code or as views for
 * callers. Both lists build their date conditions with the same helper, where an empty date adds
 * no condition. The entrust list brings its dates to YYYYMMDD itself, while the trade functions
 * compare them as received. The row function for trades expects an account number that is already
 * resolved; the view function above it does the resolving.
 */
import { account } from '../accounts/accounts.ts';
import { Filter } from '../db/filter.ts';
import { queryList } from '../db/query.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { compactDate } from '../domain/dates.ts';
import { booleanFlag, textOf } from '../domain/input.ts';
import { type Page, type PageInput, readPage } from '../domain/paging.ts';
import { businessNowParts } from '../trading/market-clock.ts';
import { IS_ACTIVE, SELECT_ENTRUSTS, SELECT_TRADES } from '../trading/queries.ts';
import { type Entrust, type EntrustView, type NamedTrade, publicEntrust, publicTrade } from '../trading/views.ts';

type EntrustListInput = PageInput &
  Input<'fundAccount' | 'activeOnly' | 'todayOnly' | 'startDate' | 'endDate' | 'status'>;

/** Business dates as YYYYMMDD, both included; an empty one leaves that end open. */
interface Period {
  /**
   * Year first and fixed width make the order of the digits the order of the days, which the
   * comparisons in the queries rely on.
   */
  start_date: string;
  end_date: string;
}

export const readPeriod = ({ startDate, endDate }: Input<'startDate' | 'endDate'>): Period => ({
  start_date: compactDate(textOf(startDate)),
  end_date: compactDate(textOf(endDate)),
});

export const readRecordsPage = (input: PageInput): Page => readPage(input, 1000, 10_000);

/**
 * The column name becomes part of the SQL text, so it has to be a constant from the code and never
 * input. The dates are passed as bound values.
 */
const within = (column: string, { start_date, end_date }: Period) =>
  new Filter().when(start_date, `${column} >= ?`, start_date).when(end_date, `${column} <= ?`, end_date);

/**
 * Blank items go first, because Number('') is 0 and would ask for status 0. Items that are not
 * whole numbers are dropped silently: "2,,x,8" gives 2 and 8.
 */
function readStatuses(list: unknown): number[] {
  const items = textOf(list).split(',');
  return items
    .filter((item) => item.trim())
    .map(Number)
    .filter(Number.isInteger);
}

/** Newest first. */
export function entrustsOf(exchange: ExchangeContext, input: EntrustListInput): Entrust[] {
  const filter = within('e.entrust_date', readPeriod(input))
    .where('e.fund_account = ?', account(exchange, input.fundAccount).fund_account)
    .when(booleanFlag(input.activeOnly, false), IS_ACTIVE);
  // This adds to the period and does not replace it, so a period that leaves out the current
  // business day gives an empty list.
  if (booleanFlag(input.todayOnly, false)) filter.where('e.entrust_date = ?', businessNowParts(exchange).date);
  const statuses = readStatuses(input.status);
  // A list with no usable number sets no status condition, so "x" returns entrusts of every
  // status.
  if (statuses.length) filter.oneOf('e.entrust_status', statuses);

  // The rowid settles entrusts created at the same moment, so that they neither repeat nor go
  // missing between pages.
  const orderBy = 'e.created_at DESC, e.rowid DESC';
  return queryList(exchange.db, { select: SELECT_ENTRUSTS, filter, orderBy, page: readRecordsPage(input) });
}

export const listEntrusts = (exchange: ExchangeContext, input: EntrustListInput): EntrustView[] =>
  entrustsOf(exchange, input).map(publicEntrust);

/** Newest first. */
export function tradesOf({ db }: ExchangeContext, fundAccount: string, period: Period, page?: Page): NamedTrade[] {
  // The account may be on either side of a trade, so its purchases and sales come back in one
  // list.
  return queryList(db, {
    select: SELECT_TRADES,
    filter: within('t.init_date', period).where(
      't.buyer_account = ? OR t.seller_account = ?',
      fundAccount,
      fundAccount,
    ),
    orderBy: 't.created_at DESC, t.rowid DESC',
    page,
  });
}

export const accountTradeView = (trade: NamedTrade, fundAccount: string) => ({
  ...publicTrade(trade, fundAccount),
  otc_name: trade.otc_name,
});

/** The dates are compared as they are given, so callers pass YYYYMMDD. */
export function listTrades(exchange: ExchangeContext, input: Input<'fundAccount' | 'startDate' | 'endDate'>) {
  const fundAccount = account(exchange, input.fundAccount).fund_account;
  const period = { start_date: textOf(input.startDate), end_date: textOf(input.endDate) };
  return tradesOf(exchange, fundAccount, period).map((trade) => accountTradeView(trade, fundAccount));
}
