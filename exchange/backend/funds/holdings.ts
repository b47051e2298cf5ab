/*
 * Reads an account's positions and cash and values the positions at the last price. One shared
 * join supplies the rows to the list here and to the portfolio, and the sum in `funds` uses the
 * same join, so they value the same holdings. Calculation stays in whole fen, and `money` formats
 * the results only on the way out.
 */
import { account } from '../accounts/accounts.ts';
import { Filter } from '../db/filter.ts';
import { queryList, queryNumber } from '../db/query.ts';
import type { InstrumentRow, PositionRow } from '../db/schema/instruments.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { textOf } from '../domain/input.ts';
import { checkedMultiply, money } from '../domain/money.ts';
import { businessNowParts } from '../trading/market-clock.ts';

export type HoldingRow = PositionRow & Pick<InstrumentRow, 'otc_name' | 'last_price'>;

/**
 * An inner join: a position whose instrument has no row would drop out of both the lists and the
 * totals.
 */
const HOLDINGS = 'positions JOIN instruments ON instruments.stock_code = positions.stock_code';

/**
 * Ends after the join so that callers can append their own conditions and order.
 */
export const SELECT_HOLDINGS = `SELECT positions.*, otc_name, last_price FROM ${HOLDINGS}`;

export const marketValue = (row: HoldingRow): number => checkedMultiply(row.current_amount, row.last_price, '持仓市值');

/** What every view of a holding begins with. */
export function holdingQuantities(row: HoldingRow) {
  // Both code fields carry the same value, for readers that expect either name.
  return {
    stock_code: row.stock_code,
    otc_code: row.stock_code,
    otc_name: row.otc_name,
    current_amount: row.current_amount,
    enable_amount: row.enable_amount,
    frozen_amount: row.frozen_amount,
    unreceive_amount: row.unreceive_amount,
    today_buy_amount: row.today_buy_amount,
    today_sell_amount: row.today_sell_amount,
  };
}

/** The legacy list: every position of the account, the empty ones too. */
export function positions(exchange: ExchangeContext, fundAccount: unknown, stockCode?: unknown) {
  // The code matches in any letter case, and leaving it out returns all of the account's
  // positions.
  const filter = new Filter()
    .equals('fund_account', account(exchange, fundAccount).fund_account)
    .equalsIgnoringCase('positions.stock_code', textOf(stockCode));
  const rows = queryList<HoldingRow>(exchange.db, { select: SELECT_HOLDINGS, filter, orderBy: 'positions.stock_code' });
  return rows.map((row) => ({
    ...holdingQuantities(row),
    cost_price: money(row.cost_price),
    last_price: money(row.last_price),
    market_value: money(marketValue(row)),
  }));
}

export function funds(exchange: ExchangeContext, fundAccount: unknown) {
  const { db } = exchange;
  const { fund_account, cash_available, cash_frozen } = account(exchange, fundAccount);
  const valueSql = `SELECT SUM(current_amount * last_price) FROM ${HOLDINGS} WHERE fund_account = ?`;
  const goodsValue = queryNumber(db, valueSql, fund_account);
  // The market's date, not the UTC one, decides which trades count as today's.
  const today = businessNowParts(exchange).date;
  // The column name is spliced into the SQL, so its type admits just these two literals; the date
  // and account are bound as parameters. The sums leave fees out: a sale of 400.00 with a fee of
  // 1.20 counts as 400.00.
  const tradedToday = (party: 'buyer_account' | 'seller_account') =>
    queryNumber(
      db,
      `SELECT SUM(business_balance) FROM trades WHERE init_date = ? AND ${party} = ?`,
      today,
      fund_account,
    );
  return {
    // The legacy pages take this for the cash that is free, so frozen cash is not in it.
    current_balance: money(cash_available),
    available_balance: money(cash_available),
    frozen_balance: money(cash_frozen),
    market_value: money(goodsValue),
    total_asset: money(cash_available + cash_frozen + goodsValue),
    trade_in_balance: money(tradedToday('seller_account')),
    trade_out_balance: money(tradedToday('buyer_account')),
  };
}
