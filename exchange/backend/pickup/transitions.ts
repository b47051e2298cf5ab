/*
 * Moves a pickup application from one status to another and settles the goods frozen for it in the
 * same transaction. A transition loads the pickup, returns it untouched if it already has the
 * target status, checks the status table and the courier conditions, ends the freeze unless the
 * target is an approval, then writes the row and announces the change. The goods and the status
 * must change together, because the frozen quantity belongs to a pickup that is still open. A
 * customer's cancellation first proves ownership and then takes the same path with REVOKED as its
 * fixed target.
 */
import { resolveFundAccount } from '../accounts/accounts.ts';
import { ensurePosition, moveGoods } from '../accounts/positions.ts';
import { type Columns, updateRows } from '../db/query.ts';
import type { PickupApplicationRow } from '../db/schema/pickup.ts';
import { inTransaction } from '../db/transaction.ts';
import { readCancelReason } from '../domain/cancel-reason.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { isOneOf, textField, upperCased } from '../domain/input.ts';
import type { PickupStatus } from '../domain/statuses.ts';
import { withLedger } from '../ledger/asset-ledger.ts';
import { readActor } from './actor.ts';
import { announcePickup, type PickupView, pickupApplication } from './pickups.ts';

const TARGETS = ['REVOKED', 'APPROVED', 'REJECTED', 'COMPLETED'] as const;
type Target = (typeof TARGETS)[number];

/**
 * REVOKED, REJECTED and COMPLETED appear in no source list, so they are final. Each of them ends
 * the freeze, and adding one as a source would let the same quantity be released twice.
 */
const REACHABLE_FROM: Record<Target, readonly PickupStatus[]> = {
  REVOKED: ['PENDING'],
  APPROVED: ['PENDING'],
  REJECTED: ['PENDING', 'APPROVED'],
  COMPLETED: ['APPROVED'],
};

function ensureAllowed(pickup: PickupView, target: Target): void {
  const reachable = REACHABLE_FROM[target].includes(pickup.status);
  invariant(reachable, 'INVALID_PICKUP_TRANSITION', `提货申请不能从 ${pickup.status} 变更为 ${target}`, 409);
  // Rejecting makes the goods available to the holder again, which must not happen once a courier
  // number shows that a shipment exists.
  if (target === 'REJECTED') {
    invariant(!pickup.courier_no, 'PICKUP_ALREADY_SHIPPED', '已创建物流单的配送申请不能驳回，请先完成异常处置', 409);
  }
  // Other picking types go from APPROVED to COMPLETED without any shipment. For DISPATCH the
  // missing courier number is tested first, so that it gets its own error code.
  if (target === 'COMPLETED' && pickup.picking_type === 'DISPATCH') {
    invariant(pickup.courier_no, 'LOGISTICS_REQUIRED', '配送申请必须创建物流单后才能完成交割', 409);
    invariant(pickup.shipping_status === 'DELIVERED', 'LOGISTICS_NOT_DELIVERED', '物流签收后才能完成实物交割', 409);
  }
}

/** Ends the freeze: the goods leave the position on completion, and otherwise become available again. */
function unfreezeGoods(exchange: ExchangeContext, pickup: PickupView, target: Target): void {
  const { fund_account: fundAccount, stock_code: stockCode, occur_amount: quantity } = pickup;
  const holding = { fundAccount, stockCode };
  const position = ensurePosition(exchange, fundAccount, stockCode);
  const code = 'PICKUP_FROZEN_POSITION_MISMATCH';
  withLedger(exchange, { eventType: `PICKUP_${target}`, referenceNo: pickup.pickup_no, positions: [holding] }, () => {
    if (target === 'COMPLETED') {
      // Completion takes the quantity off both figures, so the smaller one has to cover it. With 3
      // frozen, 2 current and 3 to deliver, held is 2 and the completion is refused.
      const held = Math.min(position.frozen_amount, position.current_amount);
      invariant(held >= quantity, code, '提货冻结持仓不足，交割已回滚', 409);
      moveGoods(exchange, holding, { frozen: -quantity, current: -quantity });
    } else {
      invariant(position.frozen_amount >= quantity, code, '提货冻结持仓不足，状态变更已回滚', 409);
      // The current amount stays as it is, since the goods never left the position: releasing 2
      // means 2 less frozen and 2 more available.
      moveGoods(exchange, holding, { frozen: -quantity, available: quantity });
    }
  });
}

/**
 * A revocation signs neither pair of columns. Rejecting an approved pickup overwrites the reviewer
 * and time of the approval, while completing it leaves them in place.
 */
function signature(target: Target, actor: string, now: string): Columns<PickupApplicationRow> {
  if (target === 'REVOKED') return {};
  if (target === 'COMPLETED') return { completed_by: actor, completed_at: now };
  return { reviewed_by: actor, reviewed_at: now };
}

/** Asking for the status that the pickup already has changes nothing, so no idempotency key is needed. */
export function transitionPickupApplication(
  exchange: ExchangeContext,
  input: Input<'pickupNo' | 'status' | 'note' | 'actor'>,
): PickupView {
  const target = upperCased(input.status);
  invariant(isOneOf(TARGETS, target), 'INVALID_PICKUP_STATUS', '目标提货状态无效');
  return inTransaction(exchange.db, () => {
    const pickup = pickupApplication(exchange, input.pickupNo);
    // This must come before the table check, because no status lists itself as a source and a
    // repeated request would be refused. It also keeps a repeat from releasing the goods again.
    if (pickup.status === target) return pickup;
    ensureAllowed(pickup, target);
    // An approval keeps the goods frozen; the later completion or rejection ends the freeze.
    if (target !== 'APPROVED') unfreezeGoods(exchange, pickup, target);

    const now = nowIso();
    const signed = signature(target, readActor(input.actor), now);
    updateRows<PickupApplicationRow>(
      exchange.db,
      'pickup_applications',
      { status: target, review_note: textField(input.note), ...signed, updated_at: now },
      { pickup_no: pickup.pickup_no },
    );
    return announcePickup(exchange, `pickup.${target.toLowerCase()}`, pickup.pickup_no);
  });
}

export function cancelPickupForAccount(
  exchange: ExchangeContext,
  { pickupNo, fundAccount, reason }: Input<'pickupNo' | 'fundAccount' | 'reason'>,
): PickupView {
  const member = resolveFundAccount(exchange, fundAccount);
  // The account is resolved first, so the comparison is between the stored account number and the
  // resolved one, not the raw input.
  const isOwn = pickupApplication(exchange, pickupNo).fund_account === member;
  invariant(isOwn, 'PICKUP_ACCOUNT_MISMATCH', '只能撤销当前账户自己的提货申请', 403);
  // The status table still applies, so a customer can cancel while the pickup is PENDING but not
  // after its approval. The reason is read before the transition starts, and so before any goods
  // move.
  return transitionPickupApplication(exchange, {
    pickupNo,
    status: 'REVOKED',
    actor: `customer:${member}`,
    note: readCancelReason(reason, {
      fallback: '用户撤销',
      code: 'PICKUP_REVOKE_REASON_REQUIRED',
      message: '撤销原因至少需要 2 个字符',
    }),
  });
}
