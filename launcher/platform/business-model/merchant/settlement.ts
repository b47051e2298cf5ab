/*
 * Turns one period's payments into share lines for regions and BDs, then either judges a plan by
 * them or books them as a settlement run. Both exported functions start from `calculate`, so for
 * the same records, plan and period they see the same lines and revenue. Line amounts are rated on
 * the platform's net revenue, not on what the customer paid.
 */
import type { PeriodBounds } from '#business-model/domain/common-fields.ts';
import type { MerchantSimulation } from '#business-model/domain/merchant.ts';
import { ensure } from '../../refusal.ts';
import { amountOf, ratioBps, share, total, within } from '../frame/figures.ts';
import type { ProjectRecords, Stamp } from '../frame/store.ts';
import { earning } from '../ledgers/earnings.ts';
import { recordRun } from '../ledgers/settlements.ts';
import { accountOf } from './funnel.ts';
import { pointEconomics, standingPart } from './points.ts';
import {
  type MerchantPlan,
  type Payment,
  payments,
  regions,
  type SettlementEntry,
  settlementEntries,
} from './tables.ts';

/**
 * A settlement entry before its run exists; `settleShares` adds the run's id when it stores the
 * line.
 */
type Line = Omit<SettlementEntry, 'id' | 'settlementRunId'>;

/**
 * Serves as filter, rating basis and revenue total alike, so the lines and the total they are
 * measured against cannot drift apart.
 */
const netRevenueOf = (payment: Payment) => standingPart(payment, payment.platformNetRevenueMinor);

/** Region and BD share in the net revenue; the payment that activated the merchant also earns its BD a fixed reward. */
function linesOf(records: ProjectRecords, plan: MerchantPlan, payment: Payment): Line[] {
  const { regionContractId, bdPartyId, activatedBy } = accountOf(records, payment.merchantPartyId);
  const region = records.find(regions, regionContractId);
  const basisAmountMinor = netRevenueOf(payment);
  const source = {
    transactionId: payment.id,
    paymentMinor: payment.grossAmountMinor - payment.refundedMinor,
    basisAmountMinor,
  };
  // Rates are in basis points: a basis of 20,000 at 500 bps earns 1,000.
  const rated = (beneficiaryPartyId: string, kind: string, rateBps: number): Line => ({
    ...source,
    beneficiaryPartyId,
    kind,
    rateBps,
    amountMinor: share(basisAmountMinor, rateBps),
  });
  // Carries no `rateBps`; `calculate` tells fixed rewards from rated shares by that absence.
  const activation = {
    ...source,
    beneficiaryPartyId: bdPartyId,
    kind: 'BD_ACTIVATION',
    amountMinor: plan.bdActivationRewardMinor,
  };
  // The plan's regional rate is a ceiling on the contract's: a contract at 800 bps under a plan at
  // 600 earns 600.
  return [
    rated(region.regionPartyId, 'REGION_SHARE', Math.min(region.shareRateBps, plan.regionalShareRateBps)),
    rated(bdPartyId, 'BD_SERVICE', plan.bdServiceShareBps),
    ...(activatedBy === payment.id ? [activation] : []),
  ];
}

function calculate(records: ProjectRecords, plan: MerchantPlan, period: PeriodBounds) {
  // A payment with no net revenue left yields no lines at all, so it earns no activation reward
  // either.
  const paid = records
    .all(payments)
    .filter((payment) => within(period, payment.occurredAt) && netRevenueOf(payment) > 0);
  const lines = paid.flatMap((payment) => linesOf(records, plan, payment));
  // Fixed rewards are approved with the plan and stand outside the payout limit.
  const fixedMinor = amountOf(lines.filter((line) => line.rateBps === undefined));
  return { lines, fixedMinor, revenueMinor: total(paid, netRevenueOf) };
}

export function simulateShares(
  records: ProjectRecords,
  plan: MerchantPlan,
  period: PeriodBounds,
): Omit<MerchantSimulation, 'planVersionId'> {
  const { lines, fixedMinor, revenueMinor } = calculate(records, plan, period);
  const { pointCoverageBps } = pointEconomics(records);
  const totalEarningsMinor = amountOf(lines);
  // Fixed rewards leave the numerator first: earnings of 9,000 with 2,000 fixed, on revenue of
  // 100,000, count as 700 bps.
  const affordable = ratioBps(totalEarningsMinor - fixedMinor, revenueMinor) <= plan.maximumPayoutBps;
  const passed = affordable && pointCoverageBps >= plan.pointLiabilityCoverageBps;
  return { passed, platformNetRevenueMinor: revenueMinor, totalEarningsMinor, pointCoverageBps };
}

export function settleShares(records: ProjectRecords, plan: MerchantPlan & Stamp, period: PeriodBounds) {
  const { lines, fixedMinor, revenueMinor } = calculate(records, plan, period);
  ensure(lines.length > 0, '该周期没有可结算的有效交易');
  // Revenue of 100,000 at a limit of 1,000 bps, with 2,000 of fixed rewards, gives a pool of
  // 12,000.
  const budget = { poolBudgetMinor: share(revenueMinor, plan.maximumPayoutBps) + fixedMinor, periodCapLossMinor: 0 };
  const earned = lines.map((line) => earning(line.beneficiaryPartyId, line.kind, line.amountMinor));
  // The run comes before its entries because each entry stores the run's id.
  const run = recordRun(records, { ...period, ...budget, planVersionId: plan.id, currency: plan.currency }, earned);
  for (const line of lines) records.add(settlementEntries, { ...line, settlementRunId: run.id });
  return run;
}
