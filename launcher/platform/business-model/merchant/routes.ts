/*
 * Connects the merchant programme to HTTP: readers describe each request body, and every write
 * names the permission it needs. Plans, regions, BD profiles and accounts have to be set up before
 * payments can be recorded, and payments before points can be redeemed. The handlers do the checks
 * that need stored records, while the readers look at the body alone.
 */
import { evidence, flag, listOf, oneOf, positive, text, time, whole } from '../frame/readers.ts';
import { listing, read, type Topic, write } from '../frame/routes.ts';
import { commercialPlanRoutes, planBasics } from '../plans/commercial-routes.ts';
import { nextDraft } from '../plans/lifecycle.ts';
import { approveRegion, createBdProfile, onboardAccount } from './funnel.ts';
import { recordPayment, refundPayment } from './payments.ts';
import { expirePoints, pointEconomics, redeemPoints } from './points.ts';
import { settleShares, simulateShares } from './settlement.ts';
import {
  accounts,
  bdProfiles,
  clawbacks,
  liabilities,
  lots,
  payables,
  payments,
  plans,
  redemptions,
  refunds,
  regions,
  settlementEntries,
} from './tables.ts';

/**
 * Rates and rewards are read as whole numbers, but the expiry days and both per-point values must
 * be positive. The redemption value divides the points to be issued in each payment, and a point
 * cost of zero would make outstanding points look like no liability at all.
 */
const newPlan = {
  ...planBasics,
  merchantConcessionRateBps: whole,
  pointLiabilityCoverageBps: whole,
  regionalShareRateBps: whole,
  bdActivationRewardMinor: whole,
  pointExpiryDays: positive,
  refundClawback: flag,
  settlementCycle: oneOf('t1', 'weekly', 'monthly'),
  serviceFeeRateBps: whole,
  paymentCostRateBps: whole,
  riskReserveRateBps: whole,
  platformSubsidyRateBps: whole,
  pointIssueRateBps: whole,
  expectedCostPerPointMinor: positive,
  redemptionValuePerPointMinor: positive,
  orderRedemptionCapBps: whole,
  merchantAcceptanceCapBps: whole,
  bdServiceShareBps: whole,
  bdRetentionDays: whole,
  bdRetentionRewardMinor: whole,
};

/**
 * Shared by regions and BD profiles. Accounts carry only the reference, without a validity period.
 */
const agreement = { agreementRef: text, validFrom: time, validUntil: time };
/**
 * Shared by payments and redemptions, so a change here alters both bodies. The time of the event
 * comes from the caller: it starts the expiry of issued points, and decides which lots a
 * redemption may use.
 */
const purchase = {
  planVersionId: text,
  externalRef: text,
  merchantPartyId: text,
  consumerPartyId: text,
  occurredAt: time,
};

/**
 * The share is only read as a whole number here; approveRegion adds the upper limit of 10,000
 * basis points.
 */
const newRegion = {
  ...agreement,
  ...evidence,
  planVersionId: text,
  regionPartyId: text,
  territoryCode: text,
  exclusive: flag,
  shareRateBps: whole,
  serviceRequirements: listOf(text),
  depositMinor: whole,
};
/**
 * The region contract named here must match the one a merchant account gives later, together with
 * the same BD.
 */
const newBdProfile = { ...agreement, bdPartyId: text, regionContractId: text };
/**
 * The concession is set for each account, and onboardAccount weighs it against the service fee of
 * the plan.
 */
const newAccount = {
  ...evidence,
  planVersionId: text,
  merchantPartyId: text,
  regionContractId: text,
  bdPartyId: text,
  legalName: text,
  businessAddress: text,
  concessionRateBps: whole,
  agreementRef: text,
};
/**
 * The gross amount must be positive because refunds divide by it. The instrument hash is what
 * recordPayment compares across consumers to hold a payment back.
 */
const newPayment = {
  ...purchase,
  ...evidence,
  currency: text,
  grossAmountMinor: positive,
  deviceHash: text,
  paymentInstrumentHash: text,
};
/**
 * The purchase amount is needed for the cap on how much of it points may cover.
 */
const newRedemption = { ...purchase, purchaseAmountMinor: positive, points: positive };
/**
 * The payment's id comes from the path, and the amount can be a part of it, so several refunds may
 * follow one another.
 */
const newRefund = { ...evidence, amountMinor: positive, reason: text };

/**
 * A new plan takes the draft fields after the body, so they win over fields of the same name. The
 * later plan steps come from the shared commercial routes, which receive this programme's own
 * simulation and settlement functions.
 */
export const merchant: Topic = {
  routes: [
    write('/merchant/plan-versions', 'merchant.plan.manage', newPlan, ({ records }, body) =>
      records.add(plans, { ...body, ...nextDraft(records) }),
    ),
    ...commercialPlanRoutes({ root: 'merchant', plans, simulate: simulateShares, settle: settleShares }),
    listing('/merchant/regions', regions),
    write('/merchant/regions', 'merchant.region.approve', newRegion, approveRegion),
    listing('/merchant/bd-profiles', bdProfiles),
    write('/merchant/bd-profiles', 'merchant.bd.manage', newBdProfile, createBdProfile),
    listing('/merchant/accounts', accounts),
    write('/merchant/accounts', 'merchant.account.approve', newAccount, onboardAccount),

    listing('/merchant/transactions', payments),
    write('/merchant/transactions', 'merchant.transaction.record', newPayment, recordPayment),
    write('/merchant/transactions/:id/refunds', 'merchant.transaction.refund', newRefund, refundPayment),
    listing('/merchant/refunds', refunds),
    listing('/merchant/clawbacks', clawbacks),
    listing('/merchant/payables', payables, 'merchantPartyId'),
    listing('/merchant/settlement-entries', settlementEntries, 'settlementRunId'),

    listing('/merchant/point-lots', lots, 'consumerPartyId'),
    listing('/merchant/point-liability-ledger', liabilities, 'consumerPartyId'),
    read('/merchant/point-economics', ({ records }) => pointEconomics(records)),
    listing('/merchant/point-redemptions', redemptions),
    write('/merchant/point-redemptions', 'merchant.points.redeem', newRedemption, redeemPoints),
    write('/merchant/point-expirations', 'merchant.points.expire', { asOf: time }, expirePoints),
  ],
};
