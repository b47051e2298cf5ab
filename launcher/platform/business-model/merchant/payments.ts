/*
 * Records merchant payments and undoes them on refund, in money, points and earnings. A payment is
 * split into amounts stored on it, and these feed the payables and the point lot. A refund first
 * raises the payment's refunded total, from which the later steps derive what has to be taken
 * back. Refund clawbacks reach earnings only once their run has been approved.
 */
import type { NewMerchantTransaction } from '#business-model/api/operations/merchant.ts';
import type { MerchantRefund } from '#business-model/domain/merchant.ts';
import { ensure } from '../../refusal.ts';
import { share } from '../frame/figures.ts';
import type { ProjectCall, Unscoped } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { settlementRuns } from '../ledgers/tables.ts';
import { postToWallet } from '../ledgers/wallets.ts';
import { parties } from '../network/tables.ts';
import { accountOf } from './funnel.ts';
import { activePlanOf, issuePoints, refundedPart, reversePoints } from './points.ts';
import {
  type Account,
  clawbacks,
  type MerchantPlan,
  type Payment,
  payables,
  payments,
  plans,
  refunds,
  settlementEntries,
} from './tables.ts';

/** The merchant pays the service fee and its concession; cost, reserve and subsidy come out of the fee. */
function split(plan: MerchantPlan, account: Account, grossMinor: number) {
  // With a gross of 10,000, a fee of 200 basis points, a concession of 300 and a subsidy of 50,
  // the merchant gets 9,500 and the points are funded with 350.
  const of = (bps: number) => share(grossMinor, bps);
  const fee = of(plan.serviceFeeRateBps);
  const concession = of(account.concessionRateBps);
  const subsidy = of(plan.platformSubsidyRateBps);
  return {
    merchantPayableMinor: grossMinor - fee - concession,
    platformNetRevenueMinor: fee - of(plan.paymentCostRateBps) - of(plan.riskReserveRateBps) - subsidy,
    pointFundingMinor: concession + subsidy,
    issuedPoints: Math.floor(of(plan.pointIssueRateBps) / plan.redemptionValuePerPointMinor),
  };
}

/** A payment with an instrument that another consumer has used is held back, and books nothing. */
export function recordPayment({ records }: ProjectCall, body: Unscoped<NewMerchantTransaction>): Payment {
  const { externalRef, merchantPartyId, consumerPartyId, paymentInstrumentHash } = body;
  const plan = activePlanOf(records, body.planVersionId);
  const account = accountOf(records, merchantPartyId);
  records.find(parties, consumerPartyId);
  // The external reference identifies a payment, so entering the same one again is refused.
  ensure(!records.has(payments, { externalRef }), '该支付流水已经入账');
  const held = records
    .where(payments, { paymentInstrumentHash })
    .some((earlier) => earlier.consumerPartyId !== consumerPartyId);
  // A held payment keeps its gross amount from the body, but every derived amount and its points
  // are zero.
  const amounts = split(plan, account, held ? 0 : body.grossAmountMinor);
  const payment = records.add(payments, {
    ...body,
    ...amounts,
    refundedMinor: 0,
    status: held ? 'RISK_REVIEW' : 'EFFECTIVE',
  });
  // Leaves before the payable, the point lot and the activation, so a held payment cannot make a
  // merchant active.
  if (held) return payment;

  records.add(payables, { kind: 'TRANSACTION', merchantPartyId, amountMinor: payment.merchantPayableMinor });
  issuePoints(records, plan, payment);
  account.status = 'ACTIVE';
  // Only the first effective payment is remembered as the activating one.
  account.activatedBy ??= payment.id;
  return payment;
}

/**
 * Takes back the share of each settled earning that matches this refund, and logs it both as a
 * clawback and in the wallets.
 */
function clawBack(records: ProjectRecords, payment: Payment, refundMinor: number, refundId: string): void {
  const entries = records.where(settlementEntries, { transactionId: payment.id });
  for (const { beneficiaryPartyId, settlementRunId, amountMinor: earned, paymentMinor } of entries) {
    const { status, currency } = records.find(settlementRuns, settlementRunId);
    // An unapproved run has credited no wallet yet, so there is nothing to take back from it.
    if (status !== 'approved') continue;
    // Rounded down in the beneficiary's favour: 90 earned on 10,000, with 2,500 refunded, gives 22
    // and not 22.5.
    const amountMinor = Math.floor((earned * refundMinor) / paymentMinor);
    records.add(clawbacks, { beneficiaryPartyId, amountMinor });
    postToWallet(records, { partyId: beneficiaryPartyId, currency, amountMinor: -amountMinor, sourceId: refundId });
  }
}

/** Reverses the payable, the points and the earnings that are already in wallets, each in proportion. */
export function refundPayment({ records, id }: ProjectCall, body: Omit<MerchantRefund, 'id' | 'pointDebtMinor'>) {
  const payment = records.find(payments, id);
  // A held payment booked nothing that could be reversed.
  ensure(payment.status !== 'RISK_REVIEW', '风险审核中的交易不能退款');
  ensure(payment.refundedMinor + body.amountMinor <= payment.grossAmountMinor, '退款金额超过交易的剩余金额');

  // Taken before the refunded total changes. Booking the difference of two cumulative parts keeps
  // rounding from adding up: with 95 payable on 100, refunds of 33, 33 and 34 book -31, -31 and
  // -33, exactly -95 together.
  const reversedBefore = refundedPart(payment, payment.merchantPayableMinor);
  payment.refundedMinor += body.amountMinor;
  payment.status = payment.refundedMinor < payment.grossAmountMinor ? 'PARTIALLY_REFUNDED' : 'REFUNDED';
  const amountMinor = reversedBefore - refundedPart(payment, payment.merchantPayableMinor);
  records.add(payables, { kind: 'REFUND_REVERSAL', merchantPartyId: payment.merchantPartyId, amountMinor });

  // Stored with no debt at first, because reversing the points needs the refund's id. The debt is
  // filled in right after.
  const refund = records.add(refunds, { ...body, transactionId: id, pointDebtMinor: 0 });
  refund.pointDebtMinor = reversePoints(records, payment, refund.id);
  // The plan of the payment decides, whether or not it is still active.
  if (records.find(plans, payment.planVersionId).refundClawback)
    clawBack(records, payment, body.amountMinor, refund.id);
  return refund;
}
