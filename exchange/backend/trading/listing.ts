/*
 * Places orders on the book and sets aside what they may need. placeEntrust runs the whole job as
 * one member command: the input is checked, then cash is frozen for a purchase or goods for a
 * sale, then the row is stored and announced. Fills later draw on what was frozen here, so an
 * order must not reach the book without it. A refused order stops before a number is drawn.
 */
import { account, ensureAccountCanTrade, moveCash } from '../accounts/accounts.ts';
import { instrument } from '../accounts/instruments.ts';
import { ensurePosition, moveGoods } from '../accounts/positions.ts';
import { insertRow } from '../db/query.ts';
import type { AccountRow } from '../db/schema/accounts.ts';
import type { InstrumentRow } from '../db/schema/instruments.ts';
import type { EntrustRow } from '../db/schema/trading.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { textOf } from '../domain/input.ts';
import { checkedMultiply, positiveInteger, toMinorUnits } from '../domain/money.ts';
import { makeId } from '../domain/record-numbers.ts';
import { type Side, sideFromProp } from '../domain/sides.ts';
import { recordAssetChanges } from '../ledger/asset-ledger.ts';
import { captureAssets } from '../ledger/balances.ts';
import { memberCommand } from '../ledger/commands.ts';
import { announce } from '../ledger/outbox.ts';
import { businessNowParts } from './market-clock.ts';
import { ENTRUST_STATUS, getEntrust } from './orders.ts';
import { calculateFee, validateOrderRisk } from './pricing.ts';
import { ensureMarketOpen } from './trading-hours.ts';
import { type Entrust, publicEntrust } from './views.ts';

interface ListingInput
  extends Input<
    'fundAccount' | 'stockCode' | 'amount' | 'price' | 'otcProp' | 'anonymous' | 'protocolId' | 'idempotencyKey'
  > {
  /** For the demo data, which is listed at any hour. */
  readonly skipMarketControl?: boolean;
}

/**
 * A listing request after parsing, with its account and instrument loaded. Quantity is a positive
 * whole number and price is above zero.
 */
interface Listing {
  /**
   * Read during the checks. The cash test relies on this copy, so nothing may move the owner's
   * cash between the two.
   */
  owner: AccountRow;
  goods: InstrumentRow;
  side: Side;
  quantity: number;
  /**
   * In hundredths of the currency unit, like the other amounts.
   */
  price: number;
}

/**
 * Parses a price such as '1.00' into 100. Zero and below are refused here, ahead of the wider risk
 * check.
 */
export function readOrderPrice(value: unknown): number {
  const price = toMinorUnits(value, 'entrust_price');
  invariant(price > 0, 'INVALID_PRICE', '委托价格必须大于 0');
  return price;
}

/**
 * Covers the rules that do not depend on the balance. Whether the owner has enough cash or goods
 * is tested where they are frozen.
 */
function checkListing(exchange: ExchangeContext, input: ListingInput): Listing {
  if (!input.skipMarketControl) ensureMarketOpen(exchange);
  const owner = account(exchange, input.fundAccount);
  const goods = instrument(exchange, input.stockCode);
  const quantity = positiveInteger(input.amount, 'entrust_amount');
  const price = readOrderPrice(input.price);
  validateOrderRisk(goods, quantity, price);
  const side = sideFromProp(input.otcProp);
  ensureAccountCanTrade(exchange, owner, side);
  return { owner, goods, side, quantity, price };
}

/**
 * Freezes the full price plus the fee on the whole order, and returns the sum to be stored with
 * it. Ten units at 100 with a rate of 0.0028 and no minimum give 1000 + 3 = 1003. Fills round
 * their own fees, so their total may come out above or below this.
 */
function reserveCash(exchange: ExchangeContext, { owner, goods, quantity, price }: Listing): number {
  const notional = checkedMultiply(price, quantity, '委托金额');
  const reserve = notional + calculateFee(notional, goods);
  invariant(owner.cash_available >= reserve, 'INSUFFICIENT_FUNDS', '可用资金不足');
  // The two amounts cancel out: the cash changes state but stays with the owner.
  moveCash(exchange, owner.fund_account, { available: -reserve, frozen: reserve });
  return reserve;
}

function freezeGoods(exchange: ExchangeContext, { owner, goods, quantity }: Listing): void {
  const position = ensurePosition(exchange, owner.fund_account, goods.stock_code);
  // Goods already frozen for other orders do not count, so the same units cannot be offered twice.
  invariant(position.enable_amount >= quantity, 'INSUFFICIENT_POSITION', '可用持仓不足');
  const held = { fundAccount: owner.fund_account, stockCode: goods.stock_code };
  moveGoods(exchange, held, { available: -quantity, frozen: quantity });
}

/** Freezes what the order may need, puts it on the book and gives its number. */
function openOrder(exchange: ExchangeContext, listing: Listing, terms: Pick<EntrustRow, 'anonymous' | 'protocol_id'>) {
  const { fund_account: fundAccount } = listing.owner;
  const { stock_code: stockCode } = listing.goods;
  // Captured before anything is frozen, because the ledger records the change from this point.
  const before = captureAssets(exchange, { accounts: [fundAccount], positions: [{ fundAccount, stockCode }] });
  // A sale reserves no cash. Its fee is met at the fill, from the proceeds and, if they fall
  // short, from available cash.
  const reserve = listing.side === 'BUY' ? reserveCash(exchange, listing) : 0;
  if (listing.side === 'SELL') freezeGoods(exchange, listing);

  const stamp = businessNowParts(exchange);
  // Drawn after the freeze has succeeded, so an order the owner cannot cover leaves no gap in the
  // numbers.
  const entrustNo = makeId('E');
  // The full quantity starts out as remaining, and fills are checked against that figure.
  insertRow<EntrustRow>(exchange.db, 'entrusts', {
    entrust_no: entrustNo,
    fund_account: fundAccount,
    stock_code: stockCode,
    side: listing.side,
    price: listing.price,
    entrust_amount: listing.quantity,
    remaining_amount: listing.quantity,
    entrust_status: ENTRUST_STATUS.listed,
    ...terms,
    reserved_cash: reserve,
    entrust_date: stamp.date,
    entrust_time: stamp.time,
    created_at: stamp.iso,
    updated_at: stamp.iso,
  });
  recordAssetChanges(exchange, before, { eventType: 'ENTRUST_CREATE', referenceNo: entrustNo });
  return entrustNo;
}

/** Lists an order. Listings never meet each other, whatever their prices: only a taker makes a trade. */
export function placeEntrust(exchange: ExchangeContext, input: ListingInput): Entrust {
  // Defaults apply to fields left out, not to null. They are filled in before the request is
  // built, so leaving out anonymous and sending 'Y' count as the same request under one key.
  const { fundAccount, stockCode, anonymous = 'Y', protocolId = 'entrust-local' } = input;
  const command = {
    scope: `ENTRUST:${textOf(fundAccount)}`,
    key: input.idempotencyKey,
    request: {
      fundAccount,
      stockCode,
      amount: textOf(input.amount),
      price: textOf(input.price),
      otcProp: textOf(input.otcProp),
      anonymous,
      protocolId,
    },
    risk: { operation: 'ENTRUST_CREATE', fundAccount, stockCode },
  } as const;

  return memberCommand(exchange, command, () => {
    // The checks finish before the order is opened, and both happen inside the command. Anything
    // other than 'N' is stored as anonymous, and a null protocol stays null.
    const entrustNo = openOrder(exchange, checkListing(exchange, input), {
      anonymous: anonymous === 'N' ? 'N' : 'Y',
      protocol_id: protocolId === null ? null : textOf(protocolId),
    });
    // Read back from the book, so that the caller and the announcement both work from the stored
    // order.
    const order = getEntrust(exchange, entrustNo);
    const payload = publicEntrust(order);
    announce(exchange, { topic: 'entrust.created', aggregateType: 'ENTRUST', aggregateId: entrustNo, payload });
    return order;
  });
}
