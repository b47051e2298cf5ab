/*
 * Loads the business of a period and shapes it into the rows of the operating report. businessOf
 * makes the one load, which dayRows, productRows and accountRows then index by date, stock code or
 * account. All three rely on the same small summing helpers, so a figure means the same in each
 * table. Trades belong to a day by their init_date, while returns, transfers and new accounts
 * belong to the market date on which they were created.
 */
import { indexBy, pick } from '../../../shared/lists.ts';
import { allAccounts } from '../../accounts/accounts.ts';
import { queryAll } from '../../db/query.ts';
import type { AccountRow } from '../../db/schema/accounts.ts';
import type { FundTransferRow } from '../../db/schema/funds.ts';
import type { InstrumentRow } from '../../db/schema/instruments.ts';
import type { TradeReturnRow, TradeRow } from '../../db/schema/trading.ts';
import type { ExchangeContext } from '../../domain/context.ts';
import { compactDate } from '../../domain/dates.ts';
import { sumOf } from '../../domain/money.ts';
import { distinct, ranked } from './aggregation.ts';
import type { Period } from './period.ts';

/**
 * The row types follow from the functions that build the rows, so a field added there reaches the
 * summary and the CSV columns without a second declaration.
 */
export type OperatingDay = ReturnType<typeof dayRow>;
type OperatingProduct = ReturnType<typeof productRow>;
type OperatingAccount = ReturnType<typeof accountRow>;

/** The business of a period, or of a part of it. */
interface Business {
  /**
   * Chosen by init_date, not by the time of creation.
   */
  trades: TradeRow[];
  returns: TradeReturnRow[];
  /** Completed ones only. */
  transfers: FundTransferRow[];
}

type Product = Pick<InstrumentRow, 'stock_code' | 'otc_name'>;

/**
 * The two placeholders take the bounds of period.utcWindow, in that order.
 */
const CREATED_IN_WINDOW = 'created_at >= ? AND created_at < ?';

/**
 * SQL narrows the rows to a window wider than the period, and period.includes then drops the
 * strays. For 2 March alone the window runs from 1 March until 4 March, so a row created at 16:00
 * UTC on 2 March is read but dropped, because in Shanghai it is already 3 March. The query has to
 * select created_at and hold just the window's two placeholders.
 */
const createdIn = <Row extends { created_at: string }>({ db }: ExchangeContext, period: Period, sql: string) =>
  queryAll<Row>(db, sql, ...period.utcWindow).filter(period.includes);

export function businessOf(exchange: ExchangeContext, period: Period): Business {
  // Trades carry their business date in compact form, so they need no time zone, and BETWEEN takes
  // in both ends.
  const tradingDates = [period.range.startDate, period.range.endDate].map(compactDate);
  return {
    trades: queryAll(exchange.db, 'SELECT * FROM trades WHERE init_date BETWEEN ? AND ?', ...tradingDates),
    returns: createdIn(exchange, period, `SELECT * FROM trade_returns WHERE ${CREATED_IN_WINDOW}`),
    transfers: createdIn(
      exchange,
      period,
      `SELECT * FROM fund_transfers WHERE inbktrans_status = 2 AND ${CREATED_IN_WINDOW}`,
    ),
  };
}

/**
 * An account is active if it was on either side of a trade or had a return or a completed
 * transfer. Opening an account or placing an order that never trades does not count.
 */
const activeAccountsOf = ({ trades, returns, transfers }: Business): string[] =>
  distinct([
    ...trades.flatMap((trade) => [trade.buyer_account, trade.seller_account]),
    ...[...returns, ...transfers].map((row) => row.fund_account),
  ]);

const tradeSums = (trades: TradeRow[]) => ({
  trade_count: trades.length,
  traded_quantity: sumOf(trades, (trade) => trade.business_amount),
  turnover: sumOf(trades, (trade) => trade.business_balance),
  buyer_fee: sumOf(trades, (trade) => trade.buyer_fee),
  seller_fee: sumOf(trades, (trade) => trade.seller_fee),
  trade_fee: sumOf(trades, (trade) => trade.buyer_fee + trade.seller_fee),
});

/**
 * The net refund is summed as stored, not worked out from the balance and the fee, which is what
 * lets the report's self-check compare the three.
 */
const returnSums = (returns: TradeReturnRow[]) => ({
  return_count: returns.length,
  returned_quantity: sumOf(returns, (row) => row.return_amount),
  return_balance: sumOf(returns, (row) => row.return_balance),
  return_service_fee: sumOf(returns, (row) => row.service_fee),
  return_net_refund: sumOf(returns, (row) => row.net_refund),
});

function transferSums(transfers: FundTransferRow[]) {
  const deposits = transfers.filter((transfer) => transfer.transfer_direction === 'DEPOSIT');
  // Whatever is not a deposit counts as a withdrawal, so a further direction would land here too.
  const withdrawals = transfers.filter((transfer) => transfer.transfer_direction !== 'DEPOSIT');
  return {
    deposit_count: deposits.length,
    deposit_amount: sumOf(deposits, (transfer) => transfer.occur_balance),
    withdrawal_count: withdrawals.length,
    withdrawal_amount: sumOf(withdrawals, (transfer) => transfer.occur_balance),
  };
}

/**
 * Takes the business of one day only. Sums come first because the net and platform figures are
 * derived from them. An account active on two days is counted on both, which is why the summary
 * cannot add this field up.
 */
function dayRow(date: string, business: Business, newAccountCount: number) {
  const sums = { ...tradeSums(business.trades), ...returnSums(business.returns), ...transferSums(business.transfers) };
  return {
    business_date: date,
    ...sums,
    net_fund_inflow: sums.deposit_amount - sums.withdrawal_amount,
    new_account_count: newAccountCount,
    active_account_count: activeAccountsOf(business).length,
    platform_fee: sums.trade_fee + sums.return_service_fee,
    net_transaction_amount: sums.turnover - sums.return_balance,
  };
}

/**
 * Gives each date of the period a row, in the period's order, so a day without business still
 * appears, with zeros.
 */
export function dayRows(exchange: ExchangeContext, period: Period, business: Business): OperatingDay[] {
  const creationDate = (row: { created_at: string }) => period.dateOf(row.created_at);
  const newAccounts = createdIn(exchange, period, `SELECT created_at FROM accounts WHERE ${CREATED_IN_WINDOW}`);
  const tradesOn = indexBy(business.trades, (trade) => trade.init_date);
  const returnsOn = indexBy(business.returns, creationDate);
  const transfersOn = indexBy(business.transfers, creationDate);
  const openedOn = indexBy(newAccounts, creationDate);
  return period.dates.map((date) => {
    // Trades are indexed by the compact init_date and the rest by the dashed market date, so only
    // the trade lookup converts the date.
    const ofTheDay = { trades: tradesOn(compactDate(date)), returns: returnsOn(date), transfers: transfersOn(date) };
    return dayRow(date, ofTheDay, openedOn(date).length);
  });
}

/**
 * The picked fields leave out the split between buyer and seller fees, which the product table
 * does not show.
 */
function productRow(product: Product, trades: TradeRow[], returns: TradeReturnRow[]) {
  const traded = pick(tradeSums(trades), 'trade_count', 'traded_quantity', 'turnover', 'trade_fee');
  const returned = pick(
    returnSums(returns),
    'return_count',
    'returned_quantity',
    'return_balance',
    'return_service_fee',
  );
  return {
    ...product,
    ...traded,
    ...returned,
    net_transaction_amount: traded.turnover - returned.return_balance,
    platform_fee: traded.trade_fee + returned.return_service_fee,
  };
}

/**
 * A product stays if it was traded or returned in the period. One with returns alone has a
 * turnover of 0 and a negative net amount, and sorts after those that traded.
 */
export function productRows({ db }: ExchangeContext, { trades, returns }: Business): OperatingProduct[] {
  const tradesIn = indexBy(trades, (trade) => trade.stock_code);
  const returnsOf = indexBy(returns, (row) => row.stock_code);
  const rows = queryAll<Product>(db, 'SELECT stock_code, otc_name FROM instruments')
    .map((product) => productRow(product, tradesIn(product.stock_code), returnsOf(product.stock_code)))
    .filter((row) => row.trade_count > 0 || row.return_count > 0);
  return ranked(rows, 'turnover', 'stock_code');
}

/**
 * Each side of a trade bears its own fee, so buys bring in the buyer fee and sells the seller fee;
 * trade_fee from tradeSums would charge both to each account. Gross activity adds money moving
 * either way without netting: purchases of 42000, a withdrawal of 5000 and a refund of 41874 make
 * 88874.
 */
function accountRow(member: AccountRow, own: Omit<Business, 'trades'> & { buys: TradeRow[]; sells: TradeRow[] }) {
  const bought = tradeSums(own.buys);
  const sold = tradeSums(own.sells);
  const { return_count, return_net_refund } = returnSums(own.returns);
  const { deposit_amount, withdrawal_amount } = transferSums(own.transfers);
  return {
    fund_account: member.fund_account,
    user_name: member.user_name,
    buy_count: bought.trade_count,
    buy_turnover: bought.turnover,
    sell_count: sold.trade_count,
    sell_turnover: sold.turnover,
    trade_fee: bought.buyer_fee + sold.seller_fee,
    return_count,
    return_net_refund,
    deposit_amount,
    withdrawal_amount,
    gross_activity: bought.turnover + sold.turnover + deposit_amount + withdrawal_amount + return_net_refund,
  };
}

/**
 * The rows have to stay limited to active accounts, since the summary takes their number as its
 * active count. Indexing the business once spares a scan of all trades for each account.
 */
export function accountRows(exchange: ExchangeContext, business: Business): OperatingAccount[] {
  const active = new Set(activeAccountsOf(business));
  const buysOf = indexBy(business.trades, (trade) => trade.buyer_account);
  const sellsOf = indexBy(business.trades, (trade) => trade.seller_account);
  const returnsOf = indexBy(business.returns, (row) => row.fund_account);
  const transfersOf = indexBy(business.transfers, (transfer) => transfer.fund_account);
  const rows = allAccounts(exchange)
    .filter((member) => active.has(member.fund_account))
    .map((member) => {
      const id = member.fund_account;
      const own = { buys: buysOf(id), sells: sellsOf(id), returns: returnsOf(id), transfers: transfersOf(id) };
      return accountRow(member, own);
    });
  return ranked(rows, 'gross_activity', 'fund_account');
}
