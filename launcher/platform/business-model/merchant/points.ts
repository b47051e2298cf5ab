/*
 * Manages reward points in lots, one for each effective payment, from issue through redemption,
 * expiry and refund. A lot counts its available, redeemed, reversed and owed points, and each
 * movement is mirrored in the liability ledger at the lot's own unit cost. Expired points have no
 * counter and are worked out from the others, so a new way of spending points has to be counted as
 * well.
 */
import type { NewPointRedemption } from '#business-model/api/operations/merchant.ts';
import type { MerchantPointEconomics } from '#business-model/domain/merchant.ts';
import { ensure } from '../../refusal.ts';
import { daysAfter, ratioBps, share, total } from '../frame/figures.ts';
import type { ProjectCall, Unscoped } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { accountOf } from './funnel.ts';
import {
  type Lot,
  liabilities,
  lots,
  type MerchantPlan,
  type Payment,
  payables,
  payments,
  plans,
  redemptions,
} from './tables.ts';

/** The coverage that is reported while no points are outstanding. */
const FULL_COVERAGE_BPS = 1_000_000;

/** The part of a payment's amount that its refunds so far have taken back. */
export function refundedPart(payment: Payment, amount: number): number {
  // Works on the cumulative refund, so a full refund takes back exactly the whole amount, whatever
  // was rounded down before.
  return Math.floor((amount * payment.refundedMinor) / payment.grossAmountMinor);
}

/**
 * What is left of an amount after refunds. It and refundedPart add up to the amount exactly.
 */
export function standingPart(payment: Payment, amount: number): number {
  return amount - refundedPart(payment, amount);
}

export function activePlanOf(records: ProjectRecords, planVersionId: string): MerchantPlan {
  const plan = records.find(plans, planVersionId);
  ensure(plan.status === 'active', '制度尚未激活，不能入账');
  return plan;
}

/**
 * Values the points at the cost fixed when the lot was issued, so later plans do not alter it.
 * Positive points raise the liability, negative ones lower it.
 */
function bookLiability(records: ProjectRecords, lot: Lot, kind: string, points: number, sourceId: string): void {
  records.add(liabilities, {
    kind,
    consumerPartyId: lot.consumerPartyId,
    idempotencyKey: `${kind.toLowerCase()}:${sourceId}:${lot.id}`,
    points,
    amountMinor: points * lot.unitCostMinor,
  });
}

/** Every change to a lot's available points goes through here, and so into the liability ledger. */
function move(records: ProjectRecords, lot: Lot, kind: string, points: number, sourceId: string): void {
  // Keeps empty entries out of the ledger, such as lots that a redemption did not need.
  if (points === 0) return;
  lot.availablePoints += points;
  bookLiability(records, lot, kind, points, sourceId);
}

export function issuePoints(records: ProjectRecords, plan: MerchantPlan, payment: Payment): void {
  // The lot starts with no available points, because the ISSUE movement below adds them. Setting
  // them here too would count them twice.
  const lot = records.add(lots, {
    transactionId: payment.id,
    consumerPartyId: payment.consumerPartyId,
    unitCostMinor: plan.expectedCostPerPointMinor,
    issuedPoints: payment.issuedPoints,
    availablePoints: 0,
    redeemedPoints: 0,
    reversedPoints: 0,
    owedPoints: 0,
    expiresAt: daysAfter(payment.occurredAt, plan.pointExpiryDays),
  });
  move(records, lot, 'ISSUE', payment.issuedPoints, payment.id);
}

/** Spends the consumer's oldest points first. */
export function redeemPoints({ records }: ProjectCall, body: Unscoped<NewPointRedemption>) {
  const { consumerPartyId, merchantPartyId } = body;
  const plan = activePlanOf(records, body.planVersionId);
  // A lot that expires at the very moment of purchase is no longer usable, which matches the
  // cutoff in expirePoints.
  const usable = records.where(lots, { consumerPartyId }).filter((lot) => lot.expiresAt > body.occurredAt);
  const valueMinor = body.points * plan.redemptionValuePerPointMinor;
  // The tighter of the two caps applies: with 3,000 and 2,000 basis points, at most 20% of the
  // purchase can be paid in points.
  const capBps = Math.min(plan.orderRedemptionCapBps, plan.merchantAcceptanceCapBps);
  ensure(accountOf(records, merchantPartyId).status === 'ACTIVE', '只有已激活的商户可以承兑积分');
  ensure(valueMinor <= share(body.purchaseAmountMinor, capBps), '抵扣积分超过本次消费的抵扣上限');
  // Guarantees that the loop below finds enough points to bring the open amount to zero.
  ensure(body.points <= total(usable, (lot) => lot.availablePoints), '可用积分不足');

  const redemption = records.add(redemptions, { ...body, valueMinor });
  let open = body.points;
  // Lots are drawn in the order the store returns them. A redemption of 120 takes 100 from a first
  // lot of 100 and 20 from the next.
  for (const lot of usable) {
    const taken = Math.min(open, lot.availablePoints);
    open -= taken;
    lot.redeemedPoints += taken;
    move(records, lot, 'REDEEM', -taken, redemption.id);
  }
  // The merchant accepted points in place of money, so it is owed their redemption value.
  records.add(payables, { kind: 'POINT_REDEMPTION', merchantPartyId, amountMinor: valueMinor });
  return redemption;
}

/**
 * Empties the lots due by the given time and returns them. Lots without available points are left
 * out, so a second run with the same time changes nothing.
 */
export function expirePoints({ records }: ProjectCall, { asOf }: { asOf: string }) {
  const due = records.all(lots).filter((lot) => lot.expiresAt <= asOf && lot.availablePoints > 0);
  for (const lot of due) move(records, lot, 'EXPIRE', -lot.availablePoints, asOf);
  return due;
}

/** Takes back the points that a refund has newly made void, and gives the worth of those that were spent already. */
export function reversePoints(records: ProjectRecords, payment: Payment, refundId: string): number {
  const [lot] = records.where(lots, { transactionId: payment.id });
  if (!lot) return 0;
  // All four figures are worked out before any counter changes, since each depends on the old
  // ones.
  const expired = lot.issuedPoints - lot.availablePoints - lot.redeemedPoints - lot.reversedPoints;
  const voided = refundedPart(payment, lot.issuedPoints) - lot.reversedPoints - lot.owedPoints;
  const reversed = Math.min(voided, lot.availablePoints);
  // Expired points are void already and cost nothing. Of 100 issued, with 60 redeemed, 10
  // available and 30 expired, a half refund voids 50: 10 are reversed, 30 are covered by the
  // expired ones and 10 are owed.
  const owed = Math.max(0, voided - reversed - expired);
  lot.reversedPoints += reversed;
  lot.owedPoints += owed;
  move(records, lot, 'REFUND_REVERSAL', -reversed, refundId);
  // Booked directly and not through move, because the debt concerns spent points and must leave
  // the available ones alone.
  if (owed > 0) bookLiability(records, lot, 'POINT_DEBT', -owed, refundId);
  return owed * lot.unitCostMinor;
}

/**
 * Compares the money set aside for points with the cost of those still available. Funding shrinks
 * with refunds and with the value redeemed; 300 of funding against a liability of 200 is a
 * coverage of 15,000 basis points.
 */
export function pointEconomics(records: ProjectRecords): MerchantPointEconomics {
  const fundedMinor = total(records.all(payments), (payment) => standingPart(payment, payment.pointFundingMinor));
  const pointFundingMinor = fundedMinor - total(records.all(redemptions), (redemption) => redemption.valueMinor);
  const pointLiabilityMinor = total(records.all(lots), (lot) => lot.availablePoints * lot.unitCostMinor);
  const pointCoverageBps =
    pointLiabilityMinor > 0 ? ratioBps(pointFundingMinor, pointLiabilityMinor) : FULL_COVERAGE_BPS;
  return { pointFundingMinor, pointLiabilityMinor, pointCoverageBps };
}
