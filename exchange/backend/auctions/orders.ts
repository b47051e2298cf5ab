/*
 * Reads pre-auction orders together with a few fields of their activity, as one order, a filtered
 * page or a CSV text. All three share the same SELECT, and the CSV is built from the list
 * function, so its filters behave the same way.
 */
import { orderStatusName } from '../../shared/pre-auction-status.ts';
import { Filter } from '../db/filter.ts';
import { queryList, queryOne } from '../db/query.ts';
import type { AuctionActivityRow, PreAuctionOrderRow } from '../db/schema/auctions.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { type CsvColumn, csvTable } from '../domain/csv.ts';
import { invariant } from '../domain/errors.ts';
import { textField, textOf, trimmed } from '../domain/input.ts';
import { money } from '../domain/money.ts';
import { type PageInput, readPage } from '../domain/paging.ts';

export type PreAuctionOrderView = PreAuctionOrderRow &
  Pick<AuctionActivityRow, 'activity_name' | 'sort_name' | 'stock_code' | 'stock_source'>;

type PreAuctionOrderFilters = Input<'fundAccount' | 'activityId' | 'status' | 'query'>;

/**
 * Serves both as the bound passed to readPage and as the fixed row count of a CSV export.
 */
const MAX_LISTED = 1000;

/**
 * Ends before any WHERE, so callers can append their own condition. The aliases o and a are relied
 * on by the filters, the search columns and the sort.
 */
const SELECT_ORDERS = `
  SELECT o.*, a.activity_name, a.sort_name, a.stock_code, a.stock_source
  FROM pre_auction_orders o
  JOIN auction_activities a ON a.activity_id = o.activity_id`;

const SEARCHED_COLUMNS = ['o.pre_auction_no', 'o.fund_account', 'o.activity_id', 'a.activity_name', 'a.stock_code'];

/**
 * Column order here is the column order of the export. Price and amount go through money, while
 * the quantity is written as it is.
 */
const CSV_COLUMNS: CsvColumn<PreAuctionOrderView>[] = [
  ['预拍单号', (order) => order.pre_auction_no],
  ['活动编号', (order) => order.activity_id],
  ['活动名称', (order) => order.activity_name],
  ['资金账户', (order) => order.fund_account],
  ['拍品代码', (order) => order.stock_code],
  ['数量', (order) => order.trade_num],
  ['预拍单价', (order) => money(order.trade_price)],
  ['名义金额', (order) => money(order.trade_amount)],
  ['预约状态', (order) => orderStatusName(order.trade_status)],
  ['支付账户', (order) => order.paid_account],
  ['提交时间', (order) => order.created_at],
  ['取消时间', (order) => order.cancelled_at],
  ['取消原因', (order) => order.cancel_reason],
  ['取消操作员', (order) => order.cancelled_by],
];

export function preAuctionOrder({ db }: ExchangeContext, preAuctionNo: unknown): PreAuctionOrderView {
  const orderNo = textOf(preAuctionNo);
  const order = queryOne<PreAuctionOrderView>(db, `${SELECT_ORDERS} WHERE o.pre_auction_no = ?`, orderNo);
  invariant(order, 'PRE_AUCTION_ORDER_NOT_FOUND', `预拍记录 ${orderNo} 不存在`, 404);
  return order;
}

/**
 * Blank input means no status filter and gives null. Otherwise "2" becomes 2, while "1.5" and
 * "abc" are refused instead of matching nothing.
 */
function readStatusFilter(value: unknown): number | null {
  if (!trimmed(value)) return null;
  const status = Number(value);
  invariant(Number.isInteger(status), 'INVALID_PRE_AUCTION_STATUS', '预拍状态必须是整数');
  return status;
}

export function listPreAuctionOrders(
  { db }: ExchangeContext,
  input: PreAuctionOrderFilters & PageInput = {},
): PreAuctionOrderView[] {
  // Newest first, with the order number deciding between orders created at the same moment, so
  // pages do not shuffle them.
  return queryList(db, {
    select: SELECT_ORDERS,
    filter: new Filter()
      .equals('o.fund_account', trimmed(input.fundAccount))
      .equals('o.activity_id', trimmed(input.activityId))
      .equals('o.trade_status', readStatusFilter(input.status))
      .search(SEARCHED_COLUMNS, textField(input.query, '', 100)),
    orderBy: 'o.created_at DESC, o.pre_auction_no DESC',
    page: readPage(input, 100, MAX_LISTED),
  });
}

/**
 * limit and offset come after the spread, so they override any paging carried in by the filters.
 * With 1200 matching orders the export holds the newest 1000.
 */
export const preAuctionOrdersCsv = (exchange: ExchangeContext, filters: PreAuctionOrderFilters = {}): string =>
  csvTable(CSV_COLUMNS, listPreAuctionOrders(exchange, { ...filters, limit: MAX_LISTED, offset: 0 }));
