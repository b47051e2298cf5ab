/*
 * Turns a request to take a listing into a settled trade with its records, messages and events. A
 * member's request enters through delist, which wraps it in a command with an idempotency key,
 * while executeDelist does the work and can also be called directly by code that already holds a
 * transaction. There the input is checked, a trade is drafted from the listing's price, and the
 * balances are captured before settlement and compared after it. The trade number is drawn once
 * settlement has succeeded, and the announcement comes last.
 */
import { account, ensureAccountCanTrade } from '../accounts/accounts.ts';
import { instrument } from '../accounts/instruments.ts';
import { storeMessage } from '../accounts/messages.ts';
import { execute, insertRow } from '../db/query.ts';
import type { InstrumentRow, QuotePointRow } from '../db/schema/instruments.ts';
import type { TradeRow } from '../db/schema/trading.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { type TimeParts, timeParts } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { sameCode, textOf, trimmed } from '../domain/input.ts';
import { escapeMessageHtml } from '../domain/message-rules.ts';
import { checkedMultiply, money, positiveInteger, toMinorUnits } from '../domain/money.ts';
import { makeId } from '../domain/record-numbers.ts';
import { actionSide, type Side } from '../domain/sides.ts';
import { evaluatePriceAlerts } from '../funds/price-alerts.ts';
import { recordAssetChanges } from '../ledger/asset-ledger.ts';
import { captureAssets } from '../ledger/balances.ts';
import { memberCommand } from '../ledger/commands.ts';
import { announce } from '../ledger/outbox.ts';
import { settleFill, type TradeDraft } from './fill-settlement.ts';
import { marketClock } from './market-clock.ts';
import { getEntrust } from './orders.ts';
import { calculateFee, validateOrderRisk } from './pricing.ts';
import { ensureMarketOpen } from './trading-hours.ts';
import { type Entrust, feeOn, isActive, partyOn, publicTrade, SIDE_NAMES } from './views.ts';

interface FillInput extends Input<'fundAccount' | 'stockCode' | 'entrustNo' | 'amount' | 'entrustBs' | 'levelPrice'> {
  /** The sweep that the fill belongs to. */
  readonly executionNo?: string;
  /** These two serve the demo data, which trades at any hour and without messages. */
  readonly skipMarketControl?: boolean;
  readonly skipNotification?: boolean;
}

/**
 * The key is read by delist alone. Code that calls executeDelist directly gets no protection
 * against a repeated request from it.
 */
export type DelistInput = FillInput & Input<'idempotencyKey'>;

interface Fill {
  taker: string;
  goods: InstrumentRow;
  /**
   * The row as it stood during the checks, before settlement changes the order.
   */
  listing: Entrust;
  quantity: number;
  /** The market's time at which the fill was found allowed. */
  stamp: TimeParts;
}

/**
 * Keyed by the side a party traded on, not by who listed and who took.
 */
const FEE_NAMES: Readonly<Record<Side, string>> = { BUY: '买方手续费', SELL: '卖方手续费' };

/**
 * Gathers and checks what the fill needs. The first rule broken decides the error code, and the
 * tests pin that order, so moving a check can change what a member is told. Whether the cash and
 * frozen goods suffice is left to settleFill.
 */
function checkFill(exchange: ExchangeContext, input: FillInput): Fill {
  // One instant serves both the opening-hours check and the trade's stamp, so a fill allowed just
  // before the close cannot be stamped after it.
  const now = new Date();
  // Skipping the hours check still needs the clock, since the trade takes its business date and
  // time from it.
  const clock = input.skipMarketControl ? marketClock(exchange, now) : ensureMarketOpen(exchange, now);
  const taker = account(exchange, input.fundAccount);
  const goods = instrument(exchange, input.stockCode);
  const listing = getEntrust(exchange, input.entrustNo);
  const quantity = positiveInteger(input.amount, 'entrust_amount');
  // The listed price is tested again at each fill, because the reference price may have moved
  // since the order was placed.
  validateOrderRisk(goods, quantity, listing.price);
  const side = actionSide(input.entrustBs);

  invariant(sameCode(listing.stock_code, goods.stock_code), 'STOCK_MISMATCH', '委托藏品代码不一致');
  invariant(isActive(listing), 'ENTRUST_INACTIVE', '该委托已不可摘牌');
  // The side is the taker's own, so it must be the opposite of the listing's: an offer is taken by
  // buying.
  invariant(listing.side !== side, 'SIDE_MISMATCH', '摘牌方向与委托方向不匹配');
  invariant(listing.fund_account !== taker.fund_account, 'SELF_TRADE', '不能摘取自己的委托');
  ensureAccountCanTrade(exchange, taker, side);
  // The maker may have been restricted after listing, so both parties are checked, each for its
  // own side.
  ensureAccountCanTrade(exchange, listing.fund_account, listing.side);
  invariant(quantity <= listing.remaining_amount, 'OVERFILL', '摘牌数量超过委托剩余数量');
  // The price the member saw is optional, and a blank one skips the comparison. It is compared in
  // hundredths, so '103' matches a listing at 103.00, while '99' is refused.
  if (trimmed(input.levelPrice)) {
    const seenPrice = toMinorUnits(input.levelPrice, 'level_price');
    invariant(seenPrice === listing.price, 'PRICE_CHANGED', '挂牌价格已变化，请刷新后重试');
  }
  return { taker: taker.fund_account, goods, listing, quantity, stamp: timeParts(now, clock.date, clock.time) };
}

/**
 * Assigns both roles from the maker's side without touching the database. For 5 units of an offer
 * at 10300 the notional is 51500 and the fee 155, so the buyer pays 51655 and the seller nets
 * 51345.
 */
function draftTrade({ taker, goods, listing, quantity, stamp }: Fill, executionNo: string): TradeDraft {
  const notional = checkedMultiply(listing.price, quantity, '成交金额');
  // Worked out once and charged to each party in full, not split between them.
  const fee = calculateFee(notional, goods);
  // The order number goes on the maker's side and the other stays null, which is how a stored
  // trade shows who had listed.
  const makerBuys = listing.side === 'BUY';
  return {
    stock_code: goods.stock_code,
    buy_entrust_no: makerBuys ? listing.entrust_no : null,
    sell_entrust_no: makerBuys ? null : listing.entrust_no,
    buyer_account: makerBuys ? listing.fund_account : taker,
    seller_account: makerBuys ? taker : listing.fund_account,
    business_price: listing.price,
    business_amount: quantity,
    business_balance: notional,
    buyer_fee: fee,
    seller_fee: fee,
    execution_no: executionNo,
    init_date: stamp.date,
    business_time: stamp.time,
    created_at: stamp.iso,
  };
}

function recordMarketData({ db }: ExchangeContext, trade: TradeRow): void {
  const { stock_code, business_price: price, business_amount: amount, business_balance: balance } = trade;
  // The last price is replaced while the two totals grow, so running this twice for one trade
  // would count it twice.
  const sql = `
    UPDATE instruments SET last_price = ?, total_amount = total_amount + ?, total_balance = total_balance + ?
    WHERE stock_code = ?`;
  execute(db, sql, price, amount, balance, stock_code);
  insertRow<QuotePointRow>(db, 'quote_points', { stock_code, price, amount, balance, occurred_at: trade.created_at });
}

function notifyParty(exchange: ExchangeContext, trade: TradeRow, name: string, side: Side): void {
  // Escaped because the message body is HTML and the name and code are plain data.
  const goods = `${escapeMessageHtml(name)}（${escapeMessageHtml(trade.stock_code)}）`;
  storeMessage(exchange, {
    type: 'TRADE_SUCCESS',
    fundAccount: partyOn(trade, side),
    subject: `成交回报 · ${SIDE_NAMES[side]} ${name}`,
    text:
      `<p>成交编号：${escapeMessageHtml(trade.business_no)}</p>` +
      `<p>您已${SIDE_NAMES[side]} ${goods}${trade.business_amount} 份，成交价 ${money(trade.business_price)} 元，` +
      `成交金额 ${money(trade.business_balance)} 元，${FEE_NAMES[side]} ${money(feeOn(trade, side))} 元。</p>`,
    referenceNo: trade.business_no,
    publishedBy: 'matching-engine',
  });
}

function announceTrade(exchange: ExchangeContext, trade: TradeRow): void {
  // This reduced view goes to the outbox. The event for the market stream is the same object with
  // the two accounts added.
  const payload = publicTrade(trade);
  announce(
    exchange,
    { topic: 'trade.executed', aggregateType: 'TRADE', aggregateId: trade.business_no, payload },
    // The parties stay inside the exchange: the market stream needs them to route the event.
    { ...payload, buyer_account: trade.buyer_account, seller_account: trade.seller_account },
  );
}

/** One fill of a listing, at its listed price, inside the caller's transaction. */
export function executeDelist(exchange: ExchangeContext, input: FillInput): TradeRow {
  const fill = checkFill(exchange, input);
  const draft = draftTrade(fill, input.executionNo ?? '');
  const stockCode = draft.stock_code;
  const accounts = [draft.buyer_account, draft.seller_account];
  const positions = accounts.map((fundAccount) => ({ fundAccount, stockCode }));
  // Must come before settlement, since the ledger entries are derived from the difference between
  // this capture and the balances afterwards. Both parties' cash and goods are included because
  // the fill moves all four.
  const before = captureAssets(exchange, { accounts, positions });
  settleFill(exchange, draft, fill.listing);

  // Drawn after settlement, so a fill refused for lack of funds uses up no number.
  const trade: TradeRow = { business_no: makeId('B'), ...draft };
  insertRow<TradeRow>(exchange.db, 'trades', trade);
  recordMarketData(exchange, trade);
  // Runs before the trade is announced, which puts a triggered alert ahead of the trade's own
  // event.
  evaluatePriceAlerts(exchange, { stockCode, price: trade.business_price });
  recordAssetChanges(exchange, before, { eventType: 'TRADE_SETTLEMENT', referenceNo: trade.business_no });
  // The flag silences the two party messages, but the trade is still announced.
  if (!input.skipNotification) {
    notifyParty(exchange, trade, fill.goods.otc_name, 'BUY');
    notifyParty(exchange, trade, fill.goods.otc_name, 'SELL');
  }
  announceTrade(exchange, trade);
  return trade;
}

/** A member takes all or part of one listing. */
export function delist(exchange: ExchangeContext, input: DelistInput): TradeRow {
  const { fundAccount, stockCode, entrustNo } = input;
  // The request is what a repeated key is compared with. Amounts and prices are turned into text
  // so that 5 and '5' count as the same request. The scope holds the account, so two members can
  // use the same key.
  const command = {
    scope: `DELIST:${textOf(fundAccount)}`,
    key: input.idempotencyKey,
    request: {
      fundAccount,
      stockCode,
      entrustNo,
      amount: textOf(input.amount),
      entrustBs: textOf(input.entrustBs),
      levelPrice: textOf(input.levelPrice),
    },
    risk: { operation: 'DELIST_EXECUTE', fundAccount, stockCode, referenceNo: entrustNo },
  } as const;
  // The checks run inside the command, so a repeated key can return its stored trade even after
  // the market has closed.
  return memberCommand(exchange, command, () => executeDelist(exchange, input));
}
