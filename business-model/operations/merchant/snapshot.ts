/*
 * Gathers a project's merchant records into one object and derives display figures from it. The
 * keys handed to readAll fix the snapshot's shape, which the type and the empty value then follow.
 * The helpers below are pure: they filter, add, subtract or format what they are given and leave
 * the snapshot unchanged.
 */
import { api } from '../../api/api.ts';
import type { MerchantAccount, MerchantPointEconomics, MerchantTransaction } from '../../domain/merchant.ts';
import type { Project } from '../../domain/project.ts';
import { sumOf } from '../../kit/lists.ts';
import { readAll } from '../../kit/use-loader.ts';
import type { Workspace } from '../commercial/workspace.ts';

export function loadMerchantSnapshot({ tenantId, id }: Project) {
  return readAll({
    parties: api.parties(tenantId, id),
    plans: api.merchantPlanVersions(tenantId, id),
    simulations: api.merchantPlanSimulations(tenantId, id),
    approvals: api.merchantPlanApprovals(tenantId, id),
    regions: api.merchantRegions(tenantId, id),
    bdProfiles: api.merchantBdProfiles(tenantId, id),
    accounts: api.merchantAccounts(tenantId, id),
    transactions: api.merchantTransactions(tenantId, id),
    lots: api.merchantPointLots(tenantId, id),
    liabilities: api.merchantPointLiabilityLedger(tenantId, id),
    redemptions: api.merchantPointRedemptions(tenantId, id),
    payables: api.merchantPayables(tenantId, id),
    settlementEntries: api.merchantSettlementEntries(tenantId, id),
    refunds: api.merchantRefunds(tenantId, id),
    clawbacks: api.merchantClawbacks(tenantId, id),
    economics: api.merchantPointEconomics(tenantId, id),
  });
}

/**
 * Derived from the loader, so a key added there makes emptySnapshot fail to compile until it has a
 * value too.
 */
export type MerchantSnapshot = Awaited<ReturnType<typeof loadMerchantSnapshot>>;

export interface MerchantPage {
  workspace: Workspace<MerchantSnapshot>;
}

export const emptySnapshot: MerchantSnapshot = {
  parties: [],
  plans: [],
  simulations: [],
  approvals: [],
  regions: [],
  bdProfiles: [],
  accounts: [],
  transactions: [],
  lots: [],
  liabilities: [],
  redemptions: [],
  payables: [],
  settlementEntries: [],
  refunds: [],
  clawbacks: [],
  economics: { pointFundingMinor: 0, pointLiabilityMinor: 0, pointCoverageBps: 1_000_000 },
};

export function activeAccounts({ accounts }: MerchantSnapshot): MerchantAccount[] {
  return accounts.filter(({ status }) => status === 'ACTIVE');
}

/**
 * Signs are kept, so entries of 500 and -200 give 300.
 */
export function totalAmount(entries: { amountMinor: number }[]): number {
  return sumOf(entries, (entry) => entry.amountMinor);
}

/** What has not been refunded of a payment. */
export function remainderOf({ grossAmountMinor, refundedMinor }: MerchantTransaction): number {
  return grossAmountMinor - refundedMinor;
}

/**
 * Turns basis points into a rounded percentage: 8049 gives 80.49 and prints 80%, while 9950 gives
 * 99.5 and prints 100%.
 */
export const wholePercent = (bps: number) => `${Math.round(bps / 100)}%`;

export function coverageLabel({
  pointFundingMinor,
  pointLiabilityMinor,
  pointCoverageBps,
}: MerchantPointEconomics): string {
  // A ratio means something only against a liability. At 0 the text depends on funding alone, so
  // emptySnapshot's 1,000,000 never shows here as 10000%.
  if (pointLiabilityMinor > 0) return wholePercent(pointCoverageBps);
  return pointFundingMinor > 0 ? '已全额覆盖' : '无未履约负债';
}
