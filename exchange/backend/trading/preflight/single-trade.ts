/*
 * Works out whether a single trade would be accepted, what it would cost or yield, and how large
 * it could be, without writing anything. tradePreflight passes one Preflight through the checks,
 * which add their reasons to its shared blockers and return plain values for the later steps.
 * Those values must stay usable after a failure, so unreadable terms become 0 and a missing
 * listing becomes undefined. An unknown account or instrument, or an invalid side, still throws.
 * maxCanBuy shares the arithmetic but throws at the first rule that fails.
 */
import { account, ensureAccountCanTrade, statusAllows } from '../../accounts/accounts.ts';
import { instrument } from '../../accounts/instruments.ts';
import { findPosition } from '../../accounts/positions.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { invariant } from '../../domain/errors.ts';
import { sameCode, trimmed, upperCased } from '../../domain/input.ts';
import { readOrderPrice } from '../listing.ts';
import { getEntrust } from '../orders.ts';
import { affordableQuantity, breachedBand, validateOrderRisk } from '../pricing.ts';
import { type Entrust, isActive } from '../views.ts';
import {
  checkConditions,
  checkHolding,
  checkPrice,
  checkQuantity,
  estimateFill,
  type Preflight,
  type PreflightInput,
  startPreflight,
} from './rules.ts';

type TradePreflightInput = PreflightInput & Input<'side' | 'price' | 'entrustNo'>;

/**
 * Either value is 0 when the input could not be used, and later checks read 0 as already reported.
 * The price is in minor units.
 */
interface Terms {
  quantity: number;
  price: number;
}

const QUANTITY_MESSAGES = { notInteger: '交易数量必须为正整数', overLimit: '单笔数量不能超过' };

function checkTerms(preflight: Preflight, input: TradePreflightInput): Terms {
  const quantity = checkQuantity(preflight, input.amount, QUANTITY_MESSAGES);
  const price = checkPrice(preflight, input.price, 'price', '交易价格必须大于 0');
  // A price of 0 already has its own reason, so the band is skipped for it. With a band of 9,000
  // to 11,000, a price of 12,000 is reported.
  const band = price > 0 && breachedBand(preflight.goods, price);
  if (band) preflight.blockers.add('PRICE_OUT_OF_RANGE', `交易价格必须在 ${band.lower} 至 ${band.upper} 之间`, band);
  return { quantity, price };
}

/**
 * Returns the listing even when it breaks rules, so that the answer can still describe it and
 * price the trade from it. It is undefined only if no number was given or the lookup was refused.
 */
function checkChosenListing(exchange: ExchangeContext, preflight: Preflight, entrustNo: string, terms: Terms) {
  const { member, goods, blockers } = preflight;
  blockers.require(entrustNo, 'MISSING_ENTRUST_NO', '买入摘牌必须选择一笔有效卖方挂牌');
  const listing = entrustNo ? blockers.attempt(() => getEntrust(exchange, entrustNo)) : undefined;
  if (!listing) return undefined;

  const remaining = listing.remaining_amount;
  blockers.require(sameCode(listing.stock_code, goods.stock_code), 'STOCK_MISMATCH', '所选挂牌与当前拍品不一致');
  blockers.require(listing.side === 'SELL', 'SIDE_MISMATCH', '买入只能摘取卖方挂牌');
  blockers.require(isActive(listing), 'ENTRUST_INACTIVE', '所选挂牌已经失效或成交完毕');
  blockers.require(listing.fund_account !== member.fund_account, 'SELF_TRADE', '不能摘取自己的挂牌');
  // A rejected quantity arrives as 0 and passes here, so it is not reported a second time as an
  // overfill. The price comparison below skips 0 for the same reason.
  blockers.require(terms.quantity <= remaining, 'OVERFILL', `买入数量超过挂牌剩余 ${remaining} 份`);
  blockers.require(!terms.price || terms.price === listing.price, 'PRICE_CHANGED', '所选挂牌价格已变化，请刷新后重试');
  // The lookup can itself refuse, and attempt turns that into a reason instead of ending the
  // preflight.
  const owner = blockers.attempt(() => account(exchange, listing.fund_account));
  if (owner && !statusAllows(owner.trading_status, 'SELL')) {
    blockers.add('COUNTERPARTY_TRADING_RESTRICTED', '挂牌方当前不可卖出，请选择其他挂牌');
  }
  return listing;
}

/**
 * An account that has never held the goods has no position row and is shown with zeros.
 */
function positionView(exchange: ExchangeContext, { member, goods }: Preflight) {
  const position = findPosition(exchange, member.fund_account, goods.stock_code);
  return {
    current_amount: position?.current_amount ?? 0,
    enable_amount: position?.enable_amount ?? 0,
    frozen_amount: position?.frozen_amount ?? 0,
    cost_price: position?.cost_price ?? 0,
  };
}

function listingView({ entrust_no, price, remaining_amount, entrust_status }: Entrust) {
  return { entrust_no, price, remaining_amount, status: entrust_status };
}

/** Previews a single trade as the client offers it: a buy takes one chosen listing, a sell lists an order. */
export function tradePreflight(exchange: ExchangeContext, input: TradePreflightInput) {
  const preflight = startPreflight(exchange, input);
  const { member, goods, blockers } = preflight;
  const side = upperCased(input.side);
  // This throws instead of adding a blocker, because every later step needs to know the direction.
  invariant(side === 'BUY' || side === 'SELL', 'INVALID_SIDE', '交易预检方向必须为 BUY 或 SELL');
  const buying = side === 'BUY';

  // The order of these calls is the order of the reasons in the answer: market, account and
  // instrument first, then the terms, the listing, and last the funds or the holding.
  const conditions = checkConditions(exchange, preflight, side, input.date);
  const terms = checkTerms(preflight, input);
  const listing = buying ? checkChosenListing(exchange, preflight, trimmed(input.entrustNo), terms) : undefined;
  // A buy is priced at the listing, even if the caller sent something else. A stated 120.00
  // against a listing at 100.00 is blocked, but the estimate still uses 100.00.
  const price = listing?.price ?? terms.price;
  const { notional, fee } = estimateFill(preflight, price, terms.quantity, '预估成交金额');

  const position = positionView(exchange, preflight);
  // Calculated for sells as well, since max_cash_quantity is reported for both sides. A price of 0
  // gives a limit of 0.
  const cashLimit = price > 0 ? affordableQuantity(member.cash_available, price, goods.max_order_amount, goods) : 0;
  if (buying) {
    const message = `可用资金不足，当前价格最多可买 ${cashLimit} 份`;
    // If the notional overflowed, both figures are 0 and this passes, leaving the overflow as the
    // reason.
    blockers.require(notional + fee <= member.cash_available, 'INSUFFICIENT_FUNDS', message);
  } else {
    checkHolding(preflight, terms.quantity, position.enable_amount);
  }

  // The allowed flag is read at this moment, so a new check has to run before this point. The
  // later account key replaces the one spread from conditions and adds the frozen cash. The limits
  // ignore blockers: cash for 997 units and a listing of 8 give 8 even when the market is closed.
  return {
    fund_account: member.fund_account,
    stock_code: goods.stock_code,
    side,
    allowed: blockers.allowed,
    blocking: blockers.reasons,
    ...conditions,
    account: { ...conditions.account, cash_frozen: member.cash_frozen },
    position,
    order: listing ? listingView(listing) : null,
    estimate: {
      quantity: terms.quantity,
      price,
      notional,
      fee,
      cash_required: buying ? notional + fee : 0,
      net_proceeds: buying ? 0 : notional - fee,
    },
    limits: {
      max_quantity: buying
        ? Math.min(cashLimit, listing?.remaining_amount ?? cashLimit)
        : Math.min(goods.max_order_amount, position.enable_amount),
      max_cash_quantity: cashLimit,
      order_remaining: listing?.remaining_amount ?? 0,
      available_position: position.enable_amount,
    },
  };
}

/** The most that an account's cash buys at a price. Unlike the preflights it refuses, and it ignores trading hours. */
export function maxCanBuy(exchange: ExchangeContext, input: Input<'fundAccount' | 'stockCode' | 'price'>): number {
  const buyer = ensureAccountCanTrade(exchange, account(exchange, input.fundAccount), 'BUY');
  const goods = instrument(exchange, input.stockCode);
  const price = readOrderPrice(input.price);
  // No quantity has been chosen yet, so 1 is passed to have the price tested: 89.99 is refused
  // when the band starts at 90.00.
  validateOrderRisk(goods, 1, price);
  return affordableQuantity(buyer.cash_available, price, goods.max_order_amount, goods);
}
