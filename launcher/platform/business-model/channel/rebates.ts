/*
 * Turns a period's channel sales into partner rebates, once as a trial and once as a settlement.
 * Both exported functions start from the same calculation: a partner's booked sales give its
 * eligible revenue, its tier gives a rate, and the plan's pool rate caps the amount. The trial
 * adds marketing claims and tests the payout against the plan's ceiling without writing anything.
 * The settlement records a run first, then the rebate entries that point to it.
 */
import type { ChannelSimulation, ChannelTier } from '#business-model/domain/channel.ts';
import type { PeriodBounds } from '#business-model/domain/common-fields.ts';
import { ensure } from '../../refusal.ts';
import { ratioBps, share, total, within } from '../frame/figures.ts';
import type { ProjectRecords, Stamp } from '../frame/store.ts';
import { earning } from '../ledgers/earnings.ts';
import { recordRun } from '../ledgers/settlements.ts';
import { type ChannelPlan, mdfClaims, type Partner, partners, rebateEntries, type Sale, sales } from './tables.ts';

const revenueOf = (sale: Sale) => sale.netRevenueMinor - sale.returnedMinor;

/** The stand-in keeps no earlier period to grow from, so it pays no growth rebate. */
function earnedRateBps(tier: ChannelTier, partner: Partner, sold: Sale[], period: PeriodBounds): number {
  // Returns shrink the denominator: net revenue 1,000 with 200 returned and 720 collected gives
  // 720 / 800, or 9,000 bps.
  const reached = (partOf: (sale: Sale) => number) => ratioBps(total(sold, partOf), total(sold, revenueOf));
  // Each rebate is earned or missed as a whole, independently of the others. The period excludes
  // its end, so a certification that expires exactly at periodEnd still covers it.
  const rebates = [
    { bps: tier.volumeRebateBps, earned: total(sold, revenueOf) >= tier.eligibleRevenueMinMinor },
    {
      bps: tier.productMixRebateBps,
      earned: reached((sale) => sale.strategicProductRevenueMinor) >= tier.productMixTargetBps,
    },
    { bps: tier.certificationRebateBps, earned: partner.certificationExpiresAt >= period.periodEnd },
    { bps: tier.collectionRebateBps, earned: reached((sale) => sale.collectedMinor) >= tier.collectionThresholdBps },
  ];
  // Earned rates add up: 200 bps for volume and 100 for collection make 300.
  return total(rebates, ({ bps, earned }) => (earned ? bps : 0));
}

/** One entry for each partner that sold in the period, capped at the pool's share of its own revenue. */
function rebatesOf(records: ProjectRecords, plan: ChannelPlan, period: PeriodBounds) {
  return records.all(partners).flatMap((partner) => {
    const { partnerPartyId, tierCode } = partner;
    const tier = plan.tiers.find(({ code }) => code === tierCode);
    const sold = records.where(sales, { partnerPartyId }).filter((sale) => within(period, sale.bookedAt));
    // The empty list makes flatMap drop the partner, so it gets neither an earning nor a rebate
    // entry.
    if (!tier || sold.length === 0) return [];
    const eligibleRevenueMinor = total(sold, revenueOf);
    const rawRebateMinor = share(eligibleRevenueMinor, earnedRateBps(tier, partner, sold, period));
    // Capping and rounding down per partner keeps the sum of payables within the pool budget that
    // settleRebates computes from total revenue. With revenue 1,000,000, a rate of 300 bps and a
    // pool of 250, raw is 30,000, payable 25,000 and the cap loss 5,000.
    const payableRebateMinor = Math.min(rawRebateMinor, share(eligibleRevenueMinor, plan.rebatePoolRateBps));
    const budgetCapLossMinor = rawRebateMinor - payableRebateMinor;
    return [{ partnerPartyId, tierCode, eligibleRevenueMinor, rawRebateMinor, budgetCapLossMinor, payableRebateMinor }];
  });
}

/** A trial counts the period's MDF claims as granted, as far as their budget goes. */
export function simulateRebates(
  records: ProjectRecords,
  plan: ChannelPlan,
  period: PeriodBounds,
): Omit<ChannelSimulation, 'planVersionId'> {
  const rebates = rebatesOf(records, plan, period);
  // The campaign's start alone places a claim in a period; its end and status play no part.
  const claims = records.all(mdfClaims).filter((claim) => within(period, claim.campaignStartsAt));
  const eligibleRevenueMinor = total(rebates, (rebate) => rebate.eligibleRevenueMinor);
  const payableRebateMinor = total(rebates, (rebate) => rebate.payableRebateMinor);
  const claimedMinor = total(claims, (claim) => claim.requestedAmountMinor);
  const payableMdfMinor = Math.min(claimedMinor, share(eligibleRevenueMinor, plan.mdfRateBps));
  // Revenue 1,000,000, rebates 25,000 and MDF 20,000 give 450 bps. Without sales the ratio is 0
  // rather than a division by zero.
  const payoutBps = ratioBps(payableRebateMinor + payableMdfMinor, eligibleRevenueMinor);
  return {
    passed: payoutBps <= plan.maximumPayoutBps,
    eligibleRevenueMinor,
    payableRebateMinor,
    payableMdfMinor,
    payoutBps,
  };
}

/** No screen verifies an MDF claim, so a settlement pays rebates only. */
export function settleRebates(records: ProjectRecords, plan: ChannelPlan & Stamp, period: PeriodBounds) {
  const rebates = rebatesOf(records, plan, period);
  // Must come before recordRun, since nothing written is rolled back.
  ensure(rebates.length > 0, '该周期没有可结算的终端销售');
  const revenueMinor = total(rebates, (rebate) => rebate.eligibleRevenueMinor);
  const budget = {
    poolBudgetMinor: share(revenueMinor, plan.rebatePoolRateBps),
    periodCapLossMinor: total(rebates, (rebate) => rebate.budgetCapLossMinor),
  };
  const lines = rebates.map((rebate) => earning(rebate.partnerPartyId, 'CHANNEL_REBATE', rebate.payableRebateMinor));
  const run = recordRun(records, { ...period, ...budget, planVersionId: plan.id, currency: plan.currency }, lines);
  // Needs the run's id, which is what the entries are later filtered by.
  for (const rebate of rebates) records.add(rebateEntries, { ...rebate, settlementRunId: run.id });
  return run;
}
