/*
 * Withdraws active orders, one by one or all of an account. Both member calls run inside
 * `memberCommand` and go through `cancelWithLedger`, which opens a ledger entry around
 * `cancelActiveEntrust`; that function withdraws the order and announces it. Code that already
 * records the change in a ledger calls `cancelActiveEntrust` directly.
 */
import { account, resolveFundAccount } from '../accounts/accounts.ts';
import type { EntrustRow } from '../db/schema/trading.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { textOf } from '../domain/input.ts';
import { withLedger } from '../ledger/asset-ledger.ts';
import { memberCommand } from '../ledger/commands.ts';
import { announce } from '../ledger/outbox.ts';
import { activeEntrustsOf, frozenBy, getEntrust, positionOf, withdrawEntrust } from './orders.ts';
import { type Entrust, type EntrustView, isActive, publicEntrust } from './views.ts';

/**
 * Travels as `cancel_reason` in the announcement, so that its readers can tell the cases apart.
 */
type CancelReason = 'USER_REQUEST' | 'CUSTOMER_BULK_REQUEST' | 'ACCOUNT_TRADING_STATUS_CHANGED';

interface BulkCancellationView {
  fund_account: string;
  /**
   * True when there was no active order. That is a success with zero counts, not a refusal.
   */
  already_clear: boolean;
  cancelled_count: number;
  released_cash: number;
  released_position: number;
  entrust_nos: string[];
  orders: EntrustView[];
}

/** The caller has checked that the order is active, and records the change in the ledger. */
export function cancelActiveEntrust(
  exchange: ExchangeContext,
  order: EntrustRow,
  { cancelReason = 'USER_REQUEST' }: { cancelReason?: CancelReason } = {},
): Entrust {
  withdrawEntrust(exchange, order);
  // `order` still holds the state before the withdrawal, so the row is read again for the
  // announcement and the result.
  const cancelled = getEntrust(exchange, order.entrust_no);
  const payload = { ...publicEntrust(cancelled), cancel_reason: cancelReason };
  announce(exchange, { topic: 'entrust.cancelled', aggregateType: 'ENTRUST', aggregateId: order.entrust_no, payload });
  return cancelled;
}

function cancelWithLedger(exchange: ExchangeContext, order: EntrustRow, cancelReason: CancelReason): Entrust {
  // A buy order ties up cash and a sell order goods; both the account and the position are named,
  // whatever the side.
  const assets = { accounts: [order.fund_account], positions: [positionOf(order)] };
  return withLedger(exchange, { eventType: 'ENTRUST_CANCEL', referenceNo: order.entrust_no, ...assets }, () =>
    cancelActiveEntrust(exchange, order, { cancelReason }),
  );
}

/** Neither a closed market nor a suspended account keeps a member from withdrawing an order. */
export function cancelEntrust(
  exchange: ExchangeContext,
  { fundAccount, entrustNo, idempotencyKey }: Input<'fundAccount' | 'entrustNo' | 'idempotencyKey'>,
): Entrust {
  // The account is part of the scope, so equal idempotency keys of two accounts stay apart.
  const command = {
    scope: `CANCEL:${textOf(fundAccount)}`,
    key: idempotencyKey,
    request: { fundAccount, entrustNo },
    risk: { operation: 'ENTRUST_CANCEL', fundAccount, referenceNo: entrustNo },
  } as const;

  return memberCommand(exchange, command, () => {
    const member = account(exchange, fundAccount);
    const order = getEntrust(exchange, entrustNo);
    // Ownership is checked before the status, so a stranger gets the same 403 whether the order is
    // active or not.
    invariant(order.fund_account === member.fund_account, 'NOT_ENTRUST_OWNER', '只能撤销本账号的委托', 403);
    invariant(isActive(order), 'ENTRUST_INACTIVE', '该委托已不可撤销');
    return cancelWithLedger(exchange, order, 'USER_REQUEST');
  });
}

export function cancelAllEntrustsForAccount(
  exchange: ExchangeContext,
  input: Input<'fundAccount' | 'idempotencyKey'>,
): BulkCancellationView {
  // Resolved before the command is built, because the scope and the request must carry the same
  // account however the caller wrote it.
  const fundAccount = resolveFundAccount(exchange, input.fundAccount);
  const command = {
    scope: `CANCEL_ALL:${fundAccount}`,
    key: input.idempotencyKey,
    request: { fundAccount },
    risk: { operation: 'ENTRUST_CANCEL_ALL', fundAccount },
  } as const;

  return memberCommand(exchange, command, () => {
    const orders = activeEntrustsOf(exchange, account(exchange, fundAccount).fund_account);
    // Summed from the rows as read before the withdrawals, when they still show what each order
    // keeps frozen.
    const released = frozenBy(orders);
    // Each order gets its own ledger entry and announcement: three orders make three of both,
    // under their own numbers.
    const cancelled = orders.map((order) => cancelWithLedger(exchange, order, 'CUSTOMER_BULK_REQUEST'));
    return {
      fund_account: fundAccount,
      already_clear: orders.length === 0,
      cancelled_count: orders.length,
      released_cash: released.cash,
      released_position: released.goods,
      entrust_nos: orders.map((order) => order.entrust_no),
      orders: cancelled.map(publicEntrust),
    };
  });
}
