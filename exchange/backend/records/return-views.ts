/*
 * Reads returns and works out refunds, for the receipts, the lists and the code that makes a
 * return. Return lookups share one joined query and pass through the same view function, so a
 * return looks the same whether found by its number, by its trade or in a list. The refund
 * calculation is shared as well: the figures offered for an eligible purchase come from the same
 * function that later books them, and differ only if the instrument's rates change in between.
 */
import { account } from '../accounts/accounts.ts';
import { Filter } from '../db/filter.ts';
import { queryList, queryOne } from '../db/query.ts';
import type { InstrumentRow, PositionRow } from '../db/schema/instruments.ts';
import type { TradeReturnRow, TradeRow } from '../db/schema/trading.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { trimmed } from '../domain/input.ts';
import { checkedMultiply } from '../domain/money.ts';
import { type PageInput, readPage } from '../domain/paging.ts';
import { calculateFee, type FeeTerms } from '../trading/pricing.ts';

export type TradeReturnView = ReturnType<typeof returnView>;

/**
 * A return row together with the columns that the joins in SELECT_RETURNS add, so the two have to
 * be changed together.
 */
interface ReturnRecord extends TradeReturnRow {
  seller_account: string;
  original_buyer_fee: number;
  user_name: string;
  otc_name: string;
}

/**
 * One row carries the trade, the fee terms and the buyer's position, which lets it serve as both
 * arguments of refundFor.
 */
type Purchase = TradeRow &
  FeeTerms &
  Pick<InstrumentRow, 'otc_name'> &
  Pick<PositionRow, 'enable_amount' | 'frozen_amount'>;

/**
 * These are inner joins, so a return shows up only while its trade, account and instrument all
 * exist.
 */
const SELECT_RETURNS = `
  SELECT r.*, t.seller_account, t.buyer_fee AS original_buyer_fee, a.user_name, i.otc_name
  FROM trade_returns r
  JOIN trades t ON t.business_no = r.business_no
  JOIN accounts a ON a.fund_account = r.fund_account
  JOIN instruments i ON i.stock_code = r.stock_code`;

/**
 * The position is that of the trade's buyer in the traded stock, and a purchase without such a
 * position drops out.
 */
const SELECT_PURCHASES = `
  SELECT t.*, i.otc_name, i.commission_rate_ppm, i.min_fee, p.enable_amount, p.frozen_amount
  FROM trades t
  JOIN instruments i ON i.stock_code = t.stock_code
  JOIN positions p ON p.fund_account = t.buyer_account AND p.stock_code = t.stock_code`;

/** What returning a purchase would pay today: its price, less a service fee at the instrument's current rates. */
export function refundFor(trade: TradeRow, terms: FeeTerms) {
  // At 66.00 each, 10 pieces give 6600 × 10 = 66_000; a fee of 198 leaves 65_802. A minimum fee
  // above the balance makes net negative, which is not refused here but left to the caller making
  // the return.
  const balance = checkedMultiply(trade.business_price, trade.business_amount, '退货金额');
  const fee = calculateFee(balance, terms);
  return { balance, fee, net: balance - fee };
}

/** The legacy pages read the figures under other names. */
function returnView(record: ReturnRecord) {
  return {
    ...record,
    match_price: record.original_price,
    buy_price: record.return_price,
    buy_amount: record.return_amount,
    buy_fund: record.return_balance,
    fee: record.service_fee,
    buy_id: record.business_no,
    match_time: record.created_at,
  };
}

/**
 * The key is written into the SQL text, which its type limits to two column names, while the value
 * is bound as a parameter. When no row is found the empty result is passed on, so callers have to
 * check for it.
 */
function returnWith({ db }: ExchangeContext, key: 'return_no' | 'business_no', value: string) {
  const record = queryOne<ReturnRecord>(db, `${SELECT_RETURNS} WHERE r.${key} = ?`, value);
  return record && returnView(record);
}

export const findReturn = (exchange: ExchangeContext, returnNo: string) => returnWith(exchange, 'return_no', returnNo);

export const returnOfTrade = (exchange: ExchangeContext, businessNo: string) =>
  returnWith(exchange, 'business_no', businessNo);

/**
 * The lookup for callers that need the return to exist: a missing one is an error with status 404
 * and not an empty result.
 */
export function tradeReturn(exchange: ExchangeContext, returnNo: unknown): TradeReturnView {
  const number = trimmed(returnNo);
  const view = findReturn(exchange, number);
  invariant(view, 'TRADE_RETURN_NOT_FOUND', `退货单 ${number} 不存在`, 404);
  return view;
}

export function listTradeReturns(
  { db }: ExchangeContext,
  input: PageInput & Input<'fundAccount' | 'stockCode' | 'query'> = {},
): TradeReturnView[] {
  const searched = ['r.return_no', 'r.business_no', 'r.fund_account', 'r.stock_code', 'a.user_name', 'i.otc_name'];
  // The return number settles the order of returns made at the same moment, so that a page
  // boundary does not repeat or skip one.
  return queryList<ReturnRecord>(db, {
    select: SELECT_RETURNS,
    filter: new Filter()
      .equals('r.fund_account', trimmed(input.fundAccount))
      .equalsIgnoringCase('r.stock_code', trimmed(input.stockCode))
      .search(searched, input.query),
    orderBy: 'r.created_at DESC, r.return_no DESC',
    page: readPage(input, 100, 1000),
  }).map(returnView);
}

/** The purchases that have not been returned and that the buyer still has enough free goods to give back. */
export function returnEligibility(exchange: ExchangeContext, input: PageInput & Input<'fundAccount' | 'query'>) {
  const buyer = account(exchange, trimmed(input.fundAccount));
  // Free goods are compared with each purchase on its own. With two purchases of 10 and 10 pieces
  // free, both are listed, though returning one uses up the goods for the other.
  const purchases = queryList<Purchase>(exchange.db, {
    select: SELECT_PURCHASES,
    filter: new Filter()
      .where('t.buyer_account = ?', buyer.fund_account)
      .where('p.enable_amount >= t.business_amount')
      .where('NOT EXISTS (SELECT 1 FROM trade_returns r WHERE r.business_no = t.business_no)')
      .search(['t.business_no', 't.stock_code', 'i.otc_name'], input.query),
    orderBy: 't.created_at DESC, t.business_no DESC',
    page: readPage(input, 100, 1000),
  });

  // Price and amount come from the trade, while the fee follows the instrument's rates at the time
  // of reading. The figures are therefore an estimate, and the return calculates them again.
  return purchases.map((purchase) => {
    const refund = refundFor(purchase, purchase);
    return {
      business_no: purchase.business_no,
      buy_id: purchase.business_no,
      fund_account: buyer.fund_account,
      user_name: buyer.user_name,
      stock_code: purchase.stock_code,
      otc_name: purchase.otc_name,
      match_price: purchase.business_price,
      buy_price: purchase.business_price,
      buy_amount: purchase.business_amount,
      buy_fund: refund.balance,
      fee: refund.fee,
      net_refund: refund.net,
      match_time: purchase.created_at,
      available_amount: purchase.enable_amount,
      frozen_amount: purchase.frozen_amount,
    };
  });
}
