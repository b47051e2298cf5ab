/*
 * Builds a depth report for one instrument: best prices, buying and selling pressure, liquidity,
 * and the member's own part in it. A single query groups the active orders by side and price, and
 * the other book figures are derived from those levels in memory. Only the displayed books are cut
 * to the requested number of levels; best prices, totals and verdicts use the full depth.
 */
import { resolvedAccount } from '../accounts/accounts.ts';
import { namedInstrument } from '../accounts/instruments.ts';
import { queryAll } from '../db/query.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { roundTo, sumOf } from '../domain/money.ts';
import { clampInteger } from '../domain/paging.ts';
import type { Side } from '../domain/sides.ts';
import { priceBand } from './pricing.ts';
import { IS_ACTIVE } from './queries.ts';

interface PriceLevel {
  side: Side;
  price: number;
  order_count: number;
  amount: number;
  /**
   * Price times remaining amount, summed over the orders of the level.
   */
  notional: number;
  own_order_count: number;
  own_amount: number;
}

const HEAVY_IMBALANCE_PERCENT = 20;
/**
 * These two limits are amounts of goods on both sides together: below 10 is thin, from 100 on is
 * deep.
 */
const THIN_BELOW = 10;
const DEEP_FROM = 100;

/** Lowest price first. */
function priceLevels({ db }: ExchangeContext, stockCode: string, member: string): PriceLevel[] {
  // In SQLite a comparison yields 1 or 0, so summing it counts the member's orders.
  const sql = `
    SELECT e.side, e.price, COUNT(*) AS order_count, SUM(e.remaining_amount) AS amount,
      SUM(e.price * e.remaining_amount) AS notional,
      SUM(e.fund_account = ?) AS own_order_count,
      SUM(CASE WHEN e.fund_account = ? THEN e.remaining_amount ELSE 0 END) AS own_amount
    FROM entrusts e
    WHERE e.stock_code = ? AND e.side IN ('BUY', 'SELL') AND ${IS_ACTIVE}
    GROUP BY e.side, e.price
    ORDER BY e.price`;
  // The member is bound twice, once for the count and once for the amount, ahead of the stock
  // code; the order must follow the placeholders.
  return queryAll(db, sql, member, member, stockCode);
}

function sideTotals(levels: readonly PriceLevel[]) {
  return {
    order_count: sumOf(levels, (level) => level.order_count),
    amount: sumOf(levels, (level) => level.amount),
    notional: sumOf(levels, (level) => level.notional),
    own_order_count: sumOf(levels, (level) => level.own_order_count),
    own_amount: sumOf(levels, (level) => level.own_amount),
  };
}

function bestPrices(bid: number | null, ask: number | null) {
  const prices = { bid_price: bid, ask_price: ask };
  // With one side empty there is no spread, and null keeps that apart from a spread of 0.
  if (bid === null || ask === null) {
    return { ...prices, spread: null, midpoint: null, spread_percent: null, crossed: false };
  }
  // A bid of 9,900 and an ask of 10,100 give a spread of 200 around 10,000, which is 2 %. Equal
  // prices already count as crossed.
  const spread = ask - bid;
  const midpoint = (ask + bid) / 2;
  return { ...prices, spread, midpoint, spread_percent: roundTo((spread / midpoint) * 100, 4), crossed: spread <= 0 };
}

function pressureVerdict(buying: number, selling: number, imbalance: number) {
  // The empty sides go first: a book with buyers only has an imbalance of 100 and would otherwise
  // pass as merely BUY_HEAVY.
  if (buying + selling === 0) return { code: 'EMPTY', label: '暂无深度' };
  if (buying === 0) return { code: 'SELL_ONLY', label: '仅有卖盘' };
  if (selling === 0) return { code: 'BUY_ONLY', label: '仅有买盘' };
  if (imbalance >= HEAVY_IMBALANCE_PERCENT) return { code: 'BUY_HEAVY', label: '买盘偏强' };
  if (imbalance <= -HEAVY_IMBALANCE_PERCENT) return { code: 'SELL_HEAVY', label: '卖盘偏强' };
  return { code: 'BALANCED', label: '买卖均衡' };
}

function pressure(buying: number, selling: number) {
  const total = buying + selling;
  // An empty book is set to 50 and 0, which avoids a division by zero. Amounts of 60 and 40 give a
  // buy share of 60 and an imbalance of 20, just enough for BUY_HEAVY.
  const buyShare = total ? (buying / total) * 100 : 50;
  const imbalance = total ? ((buying - selling) / total) * 100 : 0;
  // The verdict takes the unrounded imbalance, so 19.996 is shown as 20 but still counts as
  // BALANCED.
  return {
    ...pressureVerdict(buying, selling, imbalance),
    buy_share_percent: roundTo(buyShare, 2),
    sell_share_percent: roundTo(100 - buyShare, 2),
    imbalance_percent: roundTo(imbalance, 2),
  };
}

function liquidityVerdict(total: number, twoSided: boolean) {
  if (total === 0) return { code: 'EMPTY', label: '暂无流动性' };
  // A one-sided book is thin at any size: 500 offered without a single bid never reaches DEEP.
  if (total < THIN_BELOW || !twoSided) return { code: 'THIN', label: '流动性偏薄' };
  if (total >= DEEP_FROM) return { code: 'DEEP', label: '流动性充足' };
  return { code: 'NORMAL', label: '流动性正常' };
}

/** One instrument's book as one member sees it. Listings never meet, so the best bid may stand above the best ask. */
export function marketDepthAnalytics(exchange: ExchangeContext, input: Input<'fundAccount' | 'stockCode' | 'levels'>) {
  const member = resolvedAccount(exchange, input.fundAccount).fund_account;
  const goods = namedInstrument(exchange, input.stockCode);
  const shown = clampInteger(input.levels, 8, 1, 20);

  const levels = priceLevels(exchange, goods.stock_code, member);
  const sells = levels.filter((level) => level.side === 'SELL');
  // The levels come with the lowest price first. That suits the sells, but the buys must be turned
  // round, so that index 0 is the best price on both sides and the cut keeps the best levels.
  const buys = levels.filter((level) => level.side === 'BUY').reverse();
  const books = { sells: sells.slice(0, shown), buys: buys.slice(0, shown) };
  const buy = sideTotals(buys);
  const sell = sideTotals(sells);
  const twoSided = buys.length > 0 && sells.length > 0;
  const band = priceBand(goods);

  // `executable` swaps the sides and leaves out the member's own orders: with 50 on offer, 20 of
  // them their own, they can buy 30.
  return {
    fund_account: member,
    generated_at: nowIso(),
    instrument: {
      stock_code: goods.stock_code,
      otc_name: goods.otc_name,
      enabled: Boolean(goods.enabled),
      last_price: goods.last_price,
      last_close_price: goods.last_close_price,
      lower_limit: band.lower,
      upper_limit: band.upper,
    },
    best: bestPrices(buys[0]?.price ?? null, sells[0]?.price ?? null),
    pressure: pressure(buy.amount, sell.amount),
    liquidity: {
      ...liquidityVerdict(buy.amount + sell.amount, twoSided),
      two_sided: twoSided,
      visible_level_count: books.sells.length + books.buys.length,
      total_level_count: levels.length,
    },
    totals: { buy, sell },
    executable: { buy_amount: sell.amount - sell.own_amount, sell_amount: buy.amount - buy.own_amount },
    own_orders: {
      buy_order_count: buy.own_order_count,
      buy_amount: buy.own_amount,
      sell_order_count: sell.own_order_count,
      sell_amount: sell.own_amount,
    },
    books,
  };
}
