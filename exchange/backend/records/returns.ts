/*
 * Carries out the return of a purchase: it checks the request, takes the goods out of the buyer's
 * position, pays the refund less a fee, stores the return and tells the buyer. The work runs as
 * one member command in a fixed order. The purchase is checked first, then an earlier return is
 * looked for, and only after that are the position and refund examined and booked. The message and
 * event come last, because they are built from the stored return.
 */
import { account, moveCash } from '../accounts/accounts.ts';
import { instrument } from '../accounts/instruments.ts';
import { storeMessage } from '../accounts/messages.ts';
import { ensurePosition } from '../accounts/positions.ts';
import { execute, insertRow, queryOne } from '../db/query.ts';
import type { TradeReturnRow, TradeRow } from '../db/schema/trading.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { ensureChanged, invariant } from '../domain/errors.ts';
import { sameCode, textField, textOf, trimmed } from '../domain/input.ts';
import { escapeMessageHtml } from '../domain/message-rules.ts';
import { money, positiveInteger } from '../domain/money.ts';
import { makeId } from '../domain/record-numbers.ts';
import { withLedger } from '../ledger/asset-ledger.ts';
import { memberCommand } from '../ledger/commands.ts';
import { announce } from '../ledger/outbox.ts';
import { refundFor, returnOfTrade, type TradeReturnView, tradeReturn } from './return-views.ts';

export type ReturnInput = Input<'fundAccount' | 'buyId' | 'stockCode' | 'amount' | 'actor' | 'idempotencyKey'>;

/**
 * The cleaned-up request as text. It is handed to the command next to the idempotency key, while
 * the amount is parsed from the raw input.
 */
interface ReturnRequest {
  fundAccount: string;
  buyId: string;
  stockCode: string;
  amount: string;
}

/**
 * Confirms that the trade exists, that this account was its buyer, and that the stock and amount,
 * where given, agree with it. It does not look at the position, so a purchase already returned
 * still passes and can be answered with its first return.
 */
function checkPurchase(exchange: ExchangeContext, request: ReturnRequest, amount: unknown): TradeRow {
  const { buyId, stockCode } = request;
  const buyer = account(exchange, request.fundAccount);
  const trade = queryOne<TradeRow>(exchange.db, 'SELECT * FROM trades WHERE business_no = ?', buyId);
  invariant(trade, 'TRADE_NOT_FOUND', `成交 ${buyId} 不存在`, 404);
  invariant(trade.buyer_account === buyer.fund_account, 'NOT_TRADE_BUYER', '只能退回本账户买入的成交', 403);
  invariant(
    !stockCode || sameCode(stockCode, trade.stock_code),
    'RETURN_STOCK_MISMATCH',
    '退货拍品与原成交不一致',
    409,
  );
  // A missing, blank or zero amount means the whole purchase. Anything else has to be a positive
  // integer equal to the amount bought: for a purchase of 10, "10" passes, 9 is refused as partial
  // and -1 as an invalid integer.
  const quantity = Number(amount ?? 0) === 0 ? trade.business_amount : positiveInteger(amount, 'buy_amount');
  invariant(
    quantity === trade.business_amount,
    'PARTIAL_RETURN_NOT_SUPPORTED',
    '原 H5 退货流程仅支持整笔成交退回',
    409,
  );
  return trade;
}

/**
 * Prepares the row without storing it, so a refusal for too few goods or a negative refund comes
 * before any asset is moved.
 */
function draftReturn(exchange: ExchangeContext, trade: TradeRow, actor: string): TradeReturnRow {
  const free = ensurePosition(exchange, trade.buyer_account, trade.stock_code).enable_amount;
  invariant(free >= trade.business_amount, 'INSUFFICIENT_RETURN_POSITION', `可退持仓不足，当前可用 ${free}`, 409);
  // The instrument need not be enabled, so a purchase can still be returned after its listing was
  // turned off. Its present rates set the fee, not those at the time of purchase.
  const refund = refundFor(trade, instrument(exchange, trade.stock_code, { requireEnabled: false }));
  // Zero is allowed: the goods are then given back and no cash moves.
  invariant(refund.net >= 0, 'INVALID_RETURN_REFUND', '退货退款金额无效', 409);
  return {
    return_no: makeId('RTN'),
    business_no: trade.business_no,
    fund_account: trade.buyer_account,
    stock_code: trade.stock_code,
    return_amount: trade.business_amount,
    original_price: trade.business_price,
    return_price: trade.business_price,
    return_balance: refund.balance,
    service_fee: refund.fee,
    net_refund: refund.net,
    returned_by: actor,
    created_at: nowIso(),
  };
}

/**
 * Lowers the current and free amounts together. The smaller of the two has to cover the quantity,
 * so neither can drop below zero.
 */
function takeGoodsBack({ db }: ExchangeContext, { fund_account, stock_code, return_amount: quantity }: TradeReturnRow) {
  const sql = `
    UPDATE positions SET current_amount = current_amount - ?, enable_amount = enable_amount - ?
    WHERE fund_account = ? AND stock_code = ? COLLATE NOCASE AND MIN(current_amount, enable_amount) >= ?`;
  const { changes } = execute(db, sql, quantity, quantity, fund_account, stock_code, quantity);
  // No changed row means the condition in the update failed. The draft looked at the free amount
  // alone, so a current amount that is too small comes to light here.
  ensureChanged(changes, 'INSUFFICIENT_RETURN_POSITION', '可退持仓已发生变化，请刷新后重试');
}

/**
 * Goods, cash and the return row change inside one ledger event, with the account and position
 * they touch named up front. The event's reference is the return number, by which the receipt and
 * the audit later find the entries; booking under another number would make the return look
 * unrecorded.
 */
function bookReturn(exchange: ExchangeContext, row: TradeReturnRow): void {
  const fundAccount = row.fund_account;
  const assets = { accounts: [fundAccount], positions: [{ fundAccount, stockCode: row.stock_code }] };
  withLedger(exchange, { eventType: 'GOODS_RETURN', referenceNo: row.return_no, ...assets }, () => {
    takeGoodsBack(exchange, row);
    // The cash paid is net of the fee, and there is no matching move for the seller.
    moveCash(exchange, fundAccount, { available: row.net_refund });
    insertRow<TradeReturnRow>(exchange.db, 'trade_returns', row);
  });
}

/**
 * The message is stored before the event is announced because the event's payload carries the
 * message number. Names and codes are escaped since the text is HTML, and amounts go through
 * money(), which shows 65_802 as 658.02.
 */
function announceReturn(exchange: ExchangeContext, view: TradeReturnView): void {
  const goods = `${escapeMessageHtml(view.otc_name)}（${escapeMessageHtml(view.stock_code)}）`;
  const message_no = storeMessage(exchange, {
    type: 'PERSONAL_MESSAGE',
    fundAccount: view.fund_account,
    subject: `退货退款已完成 · ${view.otc_name}`,
    text:
      `<p>退货单号：${escapeMessageHtml(view.return_no)}</p>` +
      `<p>已退回 ${goods}${view.return_amount} 份，退款总额 ${money(view.return_balance)} 元，` +
      `服务费 ${money(view.service_fee)} 元，实际到账 ${money(view.net_refund)} 元。</p>`,
    referenceNo: view.return_no,
    publishedBy: view.returned_by,
  });
  const event = { topic: 'trade.returned', aggregateType: 'TRADE_RETURN', aggregateId: view.return_no };
  announce(exchange, { ...event, payload: { trade_return: view, message_no } }, view);
}

/**
 * A buyer gives a whole purchase back, at any hour and whatever their trading status. Only the buyer's account is
 * touched: the seller keeps the proceeds. Asking again answers with the first return.
 */
export function returnPurchasedTrade(exchange: ExchangeContext, input: ReturnInput): TradeReturnView {
  const request: ReturnRequest = {
    fundAccount: trimmed(input.fundAccount),
    buyId: trimmed(input.buyId),
    stockCode: trimmed(input.stockCode),
    amount: textOf(input.amount),
  };
  const { fundAccount, stockCode, buyId } = request;
  // The account is part of the scope, and the risk details name the operation, stock and trade, so
  // a refused return can be recorded with what it was about.
  const command = {
    scope: `GOODS_RETURN:${fundAccount}`,
    key: input.idempotencyKey,
    request,
    risk: { operation: 'GOODS_RETURN', fundAccount, stockCode, referenceNo: buyId },
  } as const;

  return memberCommand(exchange, command, () => {
    const trade = checkPurchase(exchange, request, input.amount);
    // This has to come after the ownership check, so that another account does not get to see the
    // return, and before the draft, which would refuse a repeat because the goods have left the
    // position.
    const earlier = returnOfTrade(exchange, trade.business_no);
    if (earlier) return earlier;

    // An actor that comes out empty is recorded as 'customer'.
    const row = draftReturn(exchange, trade, textField(input.actor, '', 100) || 'customer');
    bookReturn(exchange, row);
    // Reading the row back adds the joined names and the alternative field names, so the first
    // answer has the same form as the one a repeat gets from returnOfTrade.
    const view = tradeReturn(exchange, row.return_no);
    announceReturn(exchange, view);
    return view;
  });
}
