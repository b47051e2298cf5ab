/*
 * Checks the auction tables against themselves without writing to them. One grouped query yields a
 * stock line per activity, a second finds orders whose amount is not quantity times price, and
 * both kinds of finding end up in a single issue list. The result is ok when that list is empty.
 */
import { ORDER_ACTIVE, ORDER_CANCELLED } from '../../shared/pre-auction-status.ts';
import { queryAll } from '../db/query.ts';
import type { PreAuctionOrderRow } from '../db/schema/auctions.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { sumOf } from '../domain/money.ts';

/**
 * The code field tells the variants apart and decides whether expected or capacity is present.
 */
type AuctionInventoryIssue = { activityId: string; message: string; recorded: number } & (
  | { code: 'RESERVED_QUANTITY_MISMATCH'; expected: number }
  | { code: 'ACTIVITY_CAPACITY_INVALID'; capacity: number }
  | { code: 'ORDER_AMOUNT_MISMATCH'; preAuctionNo: string; expected: number }
);

/**
 * Field names must match the column aliases in SELECT_STOCKS, since rows are read straight into
 * this shape.
 */
interface ActivityStock {
  activityId: string;
  capacity: number;
  /** The activity's own running total of what is reserved. */
  recorded: number;
  /** The same total, added up from its active orders. */
  expected: number;
  activeOrders: number;
  cancelledOrders: number;
}

/**
 * The LEFT JOIN keeps activities without orders, and ELSE 0 makes their expected total 0 instead
 * of NULL. The COUNT cases have no ELSE, so orders in another status become NULL and are not
 * counted.
 */
const SELECT_STOCKS = `
  SELECT a.activity_id AS activityId, a.share_num AS capacity, a.trade_success_num AS recorded,
    SUM(CASE WHEN o.trade_status = ${ORDER_ACTIVE} THEN o.trade_num ELSE 0 END) AS expected,
    COUNT(CASE WHEN o.trade_status = ${ORDER_ACTIVE} THEN 1 END) AS activeOrders,
    COUNT(CASE WHEN o.trade_status = ${ORDER_CANCELLED} THEN 1 END) AS cancelledOrders
  FROM auction_activities a
  LEFT JOIN pre_auction_orders o ON o.activity_id = a.activity_id
  GROUP BY a.activity_id
  ORDER BY a.activity_id`;

const SELECT_MISPRICED_ORDERS = `
  SELECT * FROM pre_auction_orders WHERE trade_amount <> trade_num * trade_price ORDER BY pre_auction_no`;

/**
 * The two checks are independent, so one activity can raise both: capacity 100, recorded 120 and
 * expected 90 is a mismatch and also out of range. A recorded total of exactly 0 or exactly the
 * capacity is in range.
 */
function stockIssues({ activityId, capacity, recorded, expected }: ActivityStock): AuctionInventoryIssue[] {
  const issues: AuctionInventoryIssue[] = [];
  if (recorded !== expected) {
    const message = `活动 ${activityId} 已预拍数量 ${recorded} 与有效预约合计 ${expected} 不一致`;
    issues.push({ code: 'RESERVED_QUANTITY_MISMATCH', activityId, message, recorded, expected });
  }
  if (recorded < 0 || recorded > capacity) {
    const message = `活动 ${activityId} 已预拍数量超出有效库存范围`;
    issues.push({ code: 'ACTIVITY_CAPACITY_INVALID', activityId, message, recorded, capacity });
  }
  return issues;
}

const amountIssue = (order: PreAuctionOrderRow): AuctionInventoryIssue => ({
  code: 'ORDER_AMOUNT_MISMATCH',
  activityId: order.activity_id,
  preAuctionNo: order.pre_auction_no,
  message: `预拍单 ${order.pre_auction_no} 名义金额与数量、单价不一致`,
  recorded: order.trade_amount,
  expected: order.trade_num * order.trade_price,
});

/** Holds every activity's reserved total against its orders. Bad data is reported, never raised. */
export function auctionInventoryAudit({ db }: ExchangeContext) {
  const stocks = queryAll<ActivityStock>(db, SELECT_STOCKS);
  const mispriced = queryAll<PreAuctionOrderRow>(db, SELECT_MISPRICED_ORDERS);
  const issues = [...stocks.flatMap(stockIssues), ...mispriced.map(amountIssue)];
  // reservedQuantity adds up the totals taken from orders, not the activities' own counters, so it
  // stays meaningful when the two disagree.
  return {
    ok: issues.length === 0,
    activityCount: stocks.length,
    activeOrderCount: sumOf(stocks, (stock) => stock.activeOrders),
    cancelledOrderCount: sumOf(stocks, (stock) => stock.cancelledOrders),
    reservedQuantity: sumOf(stocks, (stock) => stock.expected),
    issues,
  };
}
