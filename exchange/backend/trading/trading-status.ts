/*
 * Changes whether an account may trade, and cancels its active orders on any side that the new
 * status forbids. The input is checked first, then one transaction compares it with the stored
 * standing, applies it and announces the outcome. Setting the standing that is already stored
 * writes and announces nothing.
 */
import { cutText } from '#runtime/text.ts';
import { account, normalizeAccountTradingStatus, statusAllows } from '../accounts/accounts.ts';
import { updateRows } from '../db/query.ts';
import type { AccountRow } from '../db/schema/accounts.ts';
import { inTransaction } from '../db/transaction.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { textField, textOf, trimmed } from '../domain/input.ts';
import { withLedger } from '../ledger/asset-ledger.ts';
import { announce } from '../ledger/outbox.ts';
import { cancelActiveEntrust } from './cancellation.ts';
import { activeEntrustsOf, positionOf } from './orders.ts';

interface TradingStatusChangeView extends AccountRow {
  /** Absent when nothing changed. */
  updated_by?: string;
  cancelled_entrust_count: number;
  cancelled_entrust_nos: string[];
}

/**
 * The two fields that are compared and stored together: a new reason alone is already a change.
 */
type Standing = Pick<AccountRow, 'trading_status' | 'status_reason'>;

function readStanding(input: Input<'status' | 'reason'>): Standing {
  const status = normalizeAccountTradingStatus(input.status);
  // An active account keeps no reason, so one given here is dropped, and the old one is cleared on
  // storing.
  if (status === 'ACTIVE') return { trading_status: status, status_reason: '' };
  const reason = textField(input.reason);
  invariant(reason, 'ACCOUNT_STATUS_REASON_REQUIRED', '限制账户交易时必须填写原因');
  return { trading_status: status, status_reason: reason };
}

/** Stores the standing and cancels the orders that it forbids, in one ledger batch. Gives their numbers. */
function applyStanding(exchange: ExchangeContext, fundAccount: string, standing: Standing): string[] {
  // Judged by the new status, not the stored one. A status that still allows selling would leave
  // the sell orders in place.
  const forbidden = activeEntrustsOf(exchange, fundAccount).filter(
    (order) => !statusAllows(standing.trading_status, order.side),
  );
  // The ledger batch is told beforehand which account and positions it covers, so the orders must
  // be picked before it starts.
  const assets = { accounts: [fundAccount], positions: forbidden.map(positionOf) };
  withLedger(exchange, { eventType: 'ACCOUNT_TRADING_STATUS', referenceNo: fundAccount, ...assets }, () => {
    for (const order of forbidden) {
      cancelActiveEntrust(exchange, order, { cancelReason: 'ACCOUNT_TRADING_STATUS_CHANGED' });
    }
    const changes = { ...standing, status_updated_at: nowIso() };
    updateRows<AccountRow>(exchange.db, 'accounts', changes, { fund_account: fundAccount });
  });
  return forbidden.map((order) => order.entrust_no);
}

export function setAccountTradingStatus(
  exchange: ExchangeContext,
  input: Input<'fundAccount' | 'status' | 'reason' | 'updatedBy'>,
): TradingStatusChangeView {
  const fundAccount = trimmed(input.fundAccount);
  // Runs before the transaction, so a bad status or a missing reason is refused without touching
  // the database.
  const standing = readStanding(input);

  return inTransaction(exchange.db, () => {
    const current = account(exchange, fundAccount);
    // Without this, repeating a request would give a new update time and a second announcement.
    if (current.trading_status === standing.trading_status && current.status_reason === standing.status_reason) {
      return { ...current, cancelled_entrust_count: 0, cancelled_entrust_nos: [] };
    }
    const cancelled = applyStanding(exchange, fundAccount, standing);
    // The account is read again, because the row in current dates from before the cancellations
    // and the new status.
    const change = {
      ...account(exchange, fundAccount),
      updated_by: cutText(textOf(input.updatedBy || 'system'), 80),
      cancelled_entrust_count: cancelled.length,
      cancelled_entrust_nos: cancelled,
    };
    const topic = 'account.trading_status_changed';
    // Inside the transaction, so the message and the change are stored together or not at all.
    announce(exchange, { topic, aggregateType: 'ACCOUNT', aggregateId: fundAccount, payload: change });
    return change;
  });
}
