/*
 * Previews a sweep through one instrument's book, where a member takes several listings at once up
 * to a worst acceptable price, and reports what would block it. The buy and sell entry points each
 * start a preflight, check conditions and quantity, then share one routine that plans and costs
 * the fills, with a direction object supplying messages and the maker's funds test. Checks add to
 * the preflight's one blockers object and carry on, so a single answer can list several reasons.
 * The answer's head reads those blockers, so it must be built after the last check has run.
 */
import { account, statusAllows } from '../../accounts/accounts.ts';
import { findPosition } from '../../accounts/positions.ts';
import type { AccountRow } from '../../db/schema/accounts.ts';
import type { EntrustRow } from '../../db/schema/trading.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { money, sumOf } from '../../domain/money.ts';
import type { Side } from '../../domain/sides.ts';
import { takeableListings } from '../book.ts';
import { drawOnReserve } from '../orders.ts';
import { affordableQuantity, averagePrice, calculateFee } from '../pricing.ts';
import { continuousPlanHash, listedQuantity, PLAN_VERSION, type PlanStep, planSweep } from '../sweep-plan.ts';
import {
  type Blockers,
  checkConditions,
  checkHolding,
  checkPrice,
  checkQuantity,
  estimateFill,
  type Preflight,
  type PreflightInput,
  restrictionOf,
  startPreflight,
} from './rules.ts';

type Sweep = ReturnType<typeof previewSweep>;

/**
 * What one planned fill comes to. The taker's totals and the maker's funds test both use these
 * figures, so the two sides are held to the same fee.
 */
interface Cost {
  notional: number;
  fee: number;
}

/** What differs between sweeping the asks and sweeping the bids. */
interface Direction {
  side: Side;
  quantityMessages: { notInteger: string; overLimit: string };
  /**
   * The input field that holds the bound. It goes to the price check along with the zero message.
   */
  boundField: string;
  zeroBound: string;
  shortBook: (available: number) => string;
  restrictedMaker: string;
  notionalLabel: string;
  /**
   * Tests whether the listing's owner can settle this fill. It adds a blocker when they cannot and
   * returns nothing, so the fill still appears in the preview.
   */
  checkMakerFunds: (blockers: Blockers, maker: AccountRow, listing: EntrustRow, cost: Cost) => void;
}

const BUYING: Direction = {
  side: 'BUY',
  quantityMessages: { notInteger: '连续摘牌数量必须为正整数', overLimit: '连续摘牌数量不能超过' },
  boundField: 'max_price',
  zeroBound: '最高接受价必须大于 0',
  shortBook: (available) => `最高接受价范围内仅可摘牌 ${available} 份`,
  restrictedMaker: '价格范围内存在当前不可卖出的挂牌账户，请刷新后重试',
  notionalLabel: '连续摘牌成交金额',
  checkMakerFunds(blockers, maker, _listing, { notional, fee }) {
    const message = '挂牌方可用资金不足以支付成交手续费，请选择其他价格范围';
    // The selling maker receives the notional and owes the fee, so cash is needed only for the
    // gap. With a notional of 100 and a fee of 300 the maker must have 200 available; with a
    // notional of 1000 the right side is negative and a zero balance passes.
    blockers.require(maker.cash_available >= fee - notional, 'COUNTERPARTY_INSUFFICIENT_FEE', message);
  },
};

const SELLING: Direction = {
  side: 'SELL',
  quantityMessages: { notInteger: '即时卖出数量必须为正整数', overLimit: '即时卖出数量不能超过' },
  boundField: 'min_price',
  zeroBound: '最低接受价必须大于 0',
  shortBook: (available) => `最低接受价范围内仅有 ${available} 份有效买盘`,
  restrictedMaker: '价格范围内存在当前不可买入的求购账户，请刷新后重试',
  notionalLabel: '连续卖出成交金额',
  checkMakerFunds(blockers, maker, listing, { notional, fee }) {
    // A bidding maker pays the notional plus the fee. The money comes from what the listing holds
    // in reserve, hence the listing is passed as well as the account.
    blockers.require(
      drawOnReserve(maker, listing, notional + fee).covered,
      'COUNTERPARTY_INSUFFICIENT_FUNDS',
      '求购方冻结资金不足，请刷新买盘后重试',
      { entrust_no: listing.entrust_no },
    );
  },
};

/** The listings within the bound, the member's own among them. */
function listingsWithin(exchange: ExchangeContext, stockCode: string, side: Side, bound: number): EntrustRow[] {
  // A bound of 0 means no usable price, so the book counts as empty. The plan then has no fills
  // and the estimate's sums are 0.
  if (bound === 0) return [];
  // A buyer's bound caps the price from above and a seller's limits it from below, so exactly one
  // of the two keys is set.
  const range = side === 'BUY' ? { maxPrice: bound } : { minPrice: bound };
  return takeableListings(exchange, { stockCode, takerSide: side, ...range });
}

/**
 * Turns one plan step into a previewed fill. A blocked maker does not stop the costing, so the
 * totals still cover the whole plan.
 */
function previewFill(exchange: ExchangeContext, preflight: Preflight, direction: Direction, step: PlanStep) {
  const { listing, entrust_no, price, fill_amount } = step;
  const { blockers } = preflight;
  const maker = account(exchange, listing.fund_account);
  // The maker's status is tested against the listing's own side, the opposite of the taker's: a
  // buy sweep needs makers who may sell.
  if (!statusAllows(maker.trading_status, listing.side)) {
    blockers.add('COUNTERPARTY_TRADING_RESTRICTED', direction.restrictedMaker, { entrust_no, ...restrictionOf(maker) });
  }
  const cost = estimateFill(preflight, price, fill_amount, direction.notionalLabel);
  direction.checkMakerFunds(blockers, maker, listing, cost);
  return { entrust_no, price, order_amount: listing.remaining_amount, fill_amount, ...cost };
}

/** Checks the bound, the book and every planned fill. The bound is not tested against the price band. */
function previewSweep(
  exchange: ExchangeContext,
  preflight: Preflight,
  direction: Direction,
  quantity: number,
  boundText: unknown,
) {
  const { member, goods, blockers } = preflight;
  const bound = checkPrice(preflight, boundText, direction.boundField, direction.zeroBound);
  const inRange = listingsWithin(exchange, goods.stock_code, direction.side, bound);
  // The member's own listings are dropped before planning, so a sweep never fills against its own
  // account. The unfiltered list is kept to report how much was left out: with 10 units in range
  // of which 3 are the member's, 7 are available and 3 excluded.
  const listings = inRange.filter((listing) => listing.fund_account !== member.fund_account);
  const available = listedQuantity(listings);
  blockers.require(quantity <= available, 'INSUFFICIENT_BOOK_AMOUNT', direction.shortBook(available), {
    requested_amount: quantity,
    available_amount: available,
  });

  // The plan ends early when the book runs out, so the fills may total less than the quantity.
  // Asking 60 of listings with 30 at 100 and 50 at 102 gives fills of 30 and 30. The worst price
  // is read from the last fill, 102 here, so the listings must arrive best price first.
  const fills = planSweep(listings, quantity).map((step) => previewFill(exchange, preflight, direction, step));
  const filled = sumOf(fills, (fill) => fill.fill_amount);
  const notional = sumOf(fills, (fill) => fill.notional);
  return {
    bound,
    listings,
    fills,
    bookLimit: Math.min(goods.max_order_amount, available),
    range: {
      available_amount: available,
      own_excluded_amount: listedQuantity(inRange) - available,
      order_count: listings.length,
    },
    estimate: {
      requested_amount: quantity,
      filled_amount: filled,
      unfilled_amount: quantity - filled,
      fill_count: fills.length,
      average_price: averagePrice(notional, filled),
      worst_price: fills.at(-1)?.price ?? 0,
      notional,
      fee: sumOf(fills, (fill) => fill.fee),
    },
  };
}

/** The head of the answer. Only a sweep that nothing blocks gets the plan hash that the command asks for. */
function verdict({ member, goods, blockers }: Preflight, side: Side, { bound, fills, estimate }: Sweep) {
  // The amount is the requested one, not the filled one. The fills carry costs too, but the hash
  // takes only number, price and fill amount from them, so a changed fee alone leaves it the same.
  const plan = {
    fundAccount: member.fund_account,
    stockCode: goods.stock_code,
    side,
    amount: estimate.requested_amount,
    boundaryPrice: bound,
    fills,
  };
  return {
    fund_account: member.fund_account,
    stock_code: goods.stock_code,
    side,
    plan_version: PLAN_VERSION,
    plan_hash: blockers.allowed ? continuousPlanHash(plan) : '',
    allowed: blockers.allowed,
    blocking: blockers.reasons,
    generated_at: nowIso(),
  };
}

/** How far into the book the member's cash reaches, with a fee on every fill. */
function affordableSweep({ member, goods }: Preflight, listings: readonly EntrustRow[]): number {
  // With 1000 in cash, a flat fee of 20 and listings of 5 at 100 and 10 at 110, the first takes
  // 520 and leaves 480. That pays for 4 of the second at 460, so the answer is 9.
  let budget = member.cash_available;
  let quantity = 0;
  // Planned up to the instrument's order limit, not the requested quantity, since the result tells
  // the member how much they could ask for.
  for (const { price, fill_amount: capacity } of planSweep(listings, goods.max_order_amount)) {
    const taken = affordableQuantity(budget, price, capacity, goods);
    quantity += taken;
    // A listing that cannot be taken whole ends the walk, because a sweep may not skip it to reach
    // a later one.
    if (taken < capacity) break;
    budget -= price * taken + calculateFee(price * taken, goods);
  }
  return quantity;
}

export function continuousBuyPreflight(exchange: ExchangeContext, input: PreflightInput & Input<'maxPrice'>) {
  const preflight = startPreflight(exchange, input);
  const conditions = checkConditions(exchange, preflight, 'BUY', input.date);
  const quantity = checkQuantity(preflight, input.amount, BUYING.quantityMessages);
  const sweep = previewSweep(exchange, preflight, BUYING, quantity, input.maxPrice);
  const cashRequired = sweep.estimate.notional + sweep.estimate.fee;
  // Cash is tested only when the plan fills completely. For a partial plan the cost would be that
  // of a smaller sweep, and the short book has already been reported.
  if (sweep.estimate.unfilled_amount === 0 && cashRequired > preflight.member.cash_available) {
    preflight.blockers.add('INSUFFICIENT_FUNDS', `可用资金不足，预计需要 ${money(cashRequired)} 元`);
  }

  return {
    ...verdict(preflight, 'BUY', sweep),
    ...conditions,
    range: { max_price: sweep.bound, ...sweep.range },
    estimate: { ...sweep.estimate, cash_required: cashRequired },
    limits: { max_book_quantity: sweep.bookLimit, max_affordable_quantity: affordableSweep(preflight, sweep.listings) },
    fills: sweep.fills.map((fill) => ({ ...fill, cash_required: fill.notional + fill.fee })),
  };
}

export function continuousSellPreflight(exchange: ExchangeContext, input: PreflightInput & Input<'minPrice'>) {
  const preflight = startPreflight(exchange, input);
  const conditions = checkConditions(exchange, preflight, 'SELL', input.date);
  const quantity = checkQuantity(preflight, input.amount, SELLING.quantityMessages);
  // A member without a position in this stock holds 0, which the holding check then judges like an
  // ordinary amount.
  const held = findPosition(exchange, preflight.member.fund_account, preflight.goods.stock_code)?.enable_amount ?? 0;
  checkHolding(preflight, quantity, held, { requested_amount: quantity, available_position: held });
  const sweep = previewSweep(exchange, preflight, SELLING, quantity, input.minPrice);
  // A seller is limited by the book and by their holding, not by cash, so both the affordable and
  // the executable limit carry this value.
  const executable = Math.min(sweep.bookLimit, held);

  // The account entry must follow the spread conditions, which it extends with the position;
  // placed before them it would be overwritten. The fee is taken from the proceeds, so no cash is
  // required.
  return {
    ...verdict(preflight, 'SELL', sweep),
    ...conditions,
    account: { ...conditions.account, available_position: held },
    range: { min_price: sweep.bound, ...sweep.range },
    estimate: { ...sweep.estimate, cash_required: 0, net_proceeds: sweep.estimate.notional - sweep.estimate.fee },
    limits: {
      max_book_quantity: sweep.bookLimit,
      max_affordable_quantity: executable,
      max_executable_quantity: executable,
    },
    fills: sweep.fills.map((fill) => ({ ...fill, net_proceeds: fill.notional - fill.fee })),
  };
}
