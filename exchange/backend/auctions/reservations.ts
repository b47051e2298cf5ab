/*
 * Creates and cancels pre-auction orders while keeping the activity's reserved counter in step
 * with them. Creating checks the account, the activity and the eligibility, then takes stock,
 * inserts the order and announces it. Cancelling runs in a transaction that marks the order,
 * returns its quantity and announces the change. The counter and the order rows must move
 * together, because the limits and the inventory audit both depend on them.
 */
import { cutText } from '#runtime/text.ts';
import { ORDER_ACTIVE, ORDER_CANCELLED } from '../../shared/pre-auction-status.ts';
import { ensureAccountCanTrade, resolveFundAccount } from '../accounts/accounts.ts';
import { execute, insertRow, updateRows } from '../db/query.ts';
import type { PreAuctionOrderRow } from '../db/schema/auctions.ts';
import { inTransaction } from '../db/transaction.ts';
import { readCancelReason } from '../domain/cancel-reason.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { ensureChanged, invariant } from '../domain/errors.ts';
import { textField, textOf, trimmed } from '../domain/input.ts';
import { checkedMultiply, positiveInteger } from '../domain/money.ts';
import { makeId } from '../domain/record-numbers.ts';
import { runCommand } from '../ledger/commands.ts';
import { announce } from '../ledger/outbox.ts';
import { type AuctionActivityView, auctionActivity, readActivityId } from './activities.ts';
import { type AuctionEligibility, eligibilityOf } from './eligibility.ts';
import { type PreAuctionOrderView, preAuctionOrder } from './orders.ts';

export type PreAuctionInput = Input<'activityId' | 'fundAccount' | 'tradeNum' | 'paidAccount' | 'idempotencyKey'>;

/**
 * Shared by the early check and by the guarded update, so callers see one code whichever of them
 * finds the stock short.
 */
const SHORTAGE = 'AUCTION_ACTIVITY_INVENTORY_SHORTAGE';

/**
 * An early check that can give a precise message with the remaining quantity. takeStock tests the
 * stock again when it writes.
 */
function ensureOnOffer(activity: AuctionActivityView, quantity: number): void {
  const { activity_status_name: state, activity_status_label: label, remaining_num: remaining } = activity;
  invariant(state === 'ACTIVE', 'AUCTION_ACTIVITY_NOT_ACTIVE', `拍卖活动当前状态为${label}`, 409);
  invariant(quantity <= remaining, SHORTAGE, `活动剩余数量不足，当前可预拍 ${remaining}`, 409);
}

/**
 * Separates a used-up limit from a request that is merely too large. With limit 100, 80 reserved
 * and 50 left in the activity, available is 20, so 25 is refused as exceeding it. Trading status
 * is not tested here, because ensureAccountCanTrade comes first in createPreAuction.
 */
function ensureEligible(eligibility: AuctionEligibility, quantity: number): void {
  const { account_limit: limit, account_remaining: remaining, trade_num: available } = eligibility;
  const admitted = !eligibility.directional || eligibility.whitelist_enabled;
  invariant(admitted, 'AUCTION_ACCOUNT_NOT_ELIGIBLE', '当前账户不在活动有效白名单中', 403);
  invariant(remaining > 0, 'AUCTION_ACCOUNT_LIMIT_REACHED', `当前账户已达到活动预约上限 ${limit}`, 409);
  invariant(quantity <= available, 'AUCTION_ACCOUNT_LIMIT_EXCEEDED', `本次最多可预约 ${available}`, 409);
}

/**
 * The test and the increment are one statement, so the counter cannot pass share_num between them.
 * With 100 shares and 70 taken, 30 succeeds, while 40 matches no row and raises the shortage
 * error.
 */
function takeStock({ db }: ExchangeContext, activityId: string, quantity: number, now: string): void {
  const sql = `
    UPDATE auction_activities SET trade_success_num = trade_success_num + ?, updated_at = ?
    WHERE activity_id = ? AND enabled = 1 AND share_num - trade_success_num >= ?`;
  const { changes } = execute(db, sql, quantity, now, activityId, quantity);
  ensureChanged(changes, SHORTAGE, '活动剩余数量不足，请刷新后重试');
}

/**
 * Unlike takeStock it does not ask for an enabled activity, so orders of a disabled one can still
 * be cancelled. The last condition keeps the counter from going below 0: returning 40 from 30
 * changes no row and fails.
 */
function returnStock({ db }: ExchangeContext, activityId: string, quantity: number, now: string): void {
  const sql = `
    UPDATE auction_activities SET trade_success_num = trade_success_num - ?, updated_at = ?
    WHERE activity_id = ? AND trade_success_num >= ?`;
  const { changes } = execute(db, sql, quantity, now, activityId, quantity);
  ensureChanged(changes, 'AUCTION_ACTIVITY_INVENTORY_MISMATCH', '活动库存数据不一致，取消操作已回滚');
}

/**
 * Reads the order back after the write, so the payload and the return value hold the stored row
 * with its activity fields.
 */
function announceOrder(exchange: ExchangeContext, topic: string, preAuctionNo: string): PreAuctionOrderView {
  const order = preAuctionOrder(exchange, preAuctionNo);
  announce(exchange, { topic, aggregateType: 'PRE_AUCTION', aggregateId: preAuctionNo, payload: order });
  return order;
}

/** Reserves some of an activity's stock. No cash is frozen and no position changes. */
export function createPreAuction(exchange: ExchangeContext, input: PreAuctionInput): PreAuctionOrderView {
  // Input is normalised before the command starts, so the request handed over with the idempotency
  // key holds the cleaned values.
  const request = {
    activityId: readActivityId(input.activityId),
    fundAccount: trimmed(input.fundAccount),
    tradeNum: positiveInteger(input.tradeNum, 'tradeNum'),
    paidAccount: textOf(input.paidAccount),
  };
  const { fundAccount, tradeNum: quantity } = request;
  // The scope includes the account, so the same key sent for two accounts belongs to two separate
  // scopes.
  return runCommand(exchange, { scope: `PRE_AUCTION:${fundAccount}`, key: input.idempotencyKey, request }, () => {
    const member = ensureAccountCanTrade(exchange, fundAccount, 'BUY');
    const activity = auctionActivity(exchange, request.activityId);
    ensureOnOffer(activity, quantity);
    ensureEligible(eligibilityOf(exchange, activity, member), quantity);
    // Multiplied before anything is written, so an amount that is refused leaves the stock
    // untouched.
    const amount = checkedMultiply(activity.share_price, quantity, 'tradeAmount');

    const now = nowIso();
    takeStock(exchange, activity.activity_id, quantity, now);
    const preAuctionNo = makeId('PRE');
    // Copies the activity's current price into the order, so a later price change does not alter
    // it. trade_amount must equal trade_num times trade_price, which the audit checks. An overlong
    // paid account is cut to 100, not refused.
    insertRow<PreAuctionOrderRow>(exchange.db, 'pre_auction_orders', {
      pre_auction_no: preAuctionNo,
      activity_id: activity.activity_id,
      fund_account: fundAccount,
      trade_num: quantity,
      trade_price: activity.share_price,
      trade_amount: amount,
      trade_status: ORDER_ACTIVE,
      paid_account: cutText(request.paidAccount, 100),
      created_at: now,
    });
    return announceOrder(exchange, 'pre_auction.completed', preAuctionNo);
  });
}

/** Gives the quantity back to the activity, whatever state that is in. Cancelling twice changes nothing. */
export function cancelPreAuction(
  exchange: ExchangeContext,
  input: Input<'preAuctionNo' | 'reason' | 'cancelledBy'>,
): PreAuctionOrderView {
  const preAuctionNo = trimmed(input.preAuctionNo);
  return inTransaction(exchange.db, () => {
    const order = preAuctionOrder(exchange, preAuctionNo);
    // A repeated cancel returns the stored order before any write, so stock is not returned twice
    // and no second announcement goes out.
    if (order.trade_status === ORDER_CANCELLED) return order;
    invariant(order.trade_status === ORDER_ACTIVE, 'PRE_AUCTION_NOT_CANCELLABLE', '只有有效预约可以取消', 409);

    const now = nowIso();
    // The status in the condition makes the change apply just to an order that is still active.
    // Blank reason and operator fall back to fixed texts.
    const cancelled = updateRows<PreAuctionOrderRow>(
      exchange.db,
      'pre_auction_orders',
      {
        trade_status: ORDER_CANCELLED,
        cancel_reason: textField(input.reason) || '运营取消',
        cancelled_by: textField(input.cancelledBy, '', 100) || 'system',
        cancelled_at: now,
      },
      { pre_auction_no: preAuctionNo, trade_status: ORDER_ACTIVE },
    );
    ensureChanged(cancelled, 'PRE_AUCTION_STATUS_CHANGED', '预拍状态已经变化，请刷新后重试');
    // Uses the quantity stored on the order. If this fails, the error leaves the transaction and
    // the status change above is undone with it.
    returnStock(exchange, order.activity_id, order.trade_num, now);
    return announceOrder(exchange, 'pre_auction.cancelled', preAuctionNo);
  });
}

/**
 * Lets a customer cancel an own order: ownership is checked first, then the general cancel does
 * the work. The reason is read before that call, so a refused reason changes nothing, and
 * cancelled_by records the account with a customer prefix.
 */
export function cancelPreAuctionForAccount(
  exchange: ExchangeContext,
  { preAuctionNo, fundAccount, reason }: Input<'preAuctionNo' | 'fundAccount' | 'reason'>,
): PreAuctionOrderView {
  const member = resolveFundAccount(exchange, fundAccount);
  const isOwn = preAuctionOrder(exchange, preAuctionNo).fund_account === member;
  invariant(isOwn, 'PRE_AUCTION_ACCOUNT_MISMATCH', '只能取消当前账户自己的预拍预约', 403);
  return cancelPreAuction(exchange, {
    preAuctionNo,
    cancelledBy: `customer:${member}`,
    reason: readCancelReason(reason, {
      fallback: '用户取消',
      code: 'PRE_AUCTION_CANCEL_REASON_REQUIRED',
      message: '取消原因至少需要 2 个字符',
    }),
  });
}
