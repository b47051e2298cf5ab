/*
 * Builds a project's dashboard figures afresh from its records at every call. Orders, merchant
 * payments and channel sales are first brought to one turnover shape, which feeds the transaction
 * count and the summaries per currency. Approvals, risks, volumes and point figures come from
 * their own tables. Nothing is stored or changed, and reconciliation reuses the same turnover.
 */
import type { CurrencySummary, OperationsOverview } from '#business-model/domain/ledgers.ts';
import { deals, type Sale, sales } from '../channel/tables.ts';
import { total } from '../frame/figures.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { orders, settlementRuns, volumeEntries } from '../ledgers/tables.ts';
import { walletBalances } from '../ledgers/wallets.ts';
import { pointEconomics } from '../merchant/points.ts';
import { payments } from '../merchant/tables.ts';
import { parties } from '../network/tables.ts';
import { activePlan, planVersions } from '../plans/lifecycle.ts';

const RECENT_RUNS = 8;

interface Turnover {
  currency: string;
  grossAmountMinor: number;
  refundedMinor: number;
}

/**
 * Gross stays before returns; the returned part is carried beside it, not subtracted.
 */
function saleTurnover({ currency, netRevenueMinor, returnedMinor }: Sale): Turnover {
  return { currency, grossAmountMinor: netRevenueMinor, refundedMinor: returnedMinor };
}

/** Effective orders, channel sales and merchant payments, seen alike. */
export function turnoverOf(records: ProjectRecords): Turnover[] {
  // Orders without an effective time and payments held for risk review are left out, so they count
  // neither as transactions nor in the refund check of the reconciliation.
  return [
    ...records.all(orders).filter(({ effectiveAt }) => effectiveAt),
    ...records.all(payments).filter(({ status }) => status !== 'RISK_REVIEW'),
    ...records.all(sales).map(saleTurnover),
  ];
}

/**
 * The caller takes its currencies from turnover, so a currency that occurs only in wallets or
 * settlement runs gets no summary. Earnings include runs that are not yet approved.
 */
function currencySummary(records: ProjectRecords, currency: string): CurrencySummary {
  const turnover = turnoverOf(records).filter((entry) => entry.currency === currency);
  const balances = walletBalances(records).filter((balance) => balance.currency === currency);
  return {
    currency,
    grossMinor: total(turnover, (entry) => entry.grossAmountMinor),
    refundedMinor: total(turnover, (entry) => entry.refundedMinor),
    earningsMinor: total(records.where(settlementRuns, { currency }), (run) => run.totalEarningsMinor),
    walletAvailableMinor: total(balances, (balance) => balance.availableMinor),
  };
}

function volumeByType(records: ProjectRecords): Record<string, number> {
  const volumes: Record<string, number> = {};
  // The fallback to 0 matters for the first entry of a type, where undefined plus a number would
  // give NaN.
  for (const { volumeType, amount } of records.all(volumeEntries))
    volumes[volumeType] = (volumes[volumeType] ?? 0) + amount;
  return volumes;
}

export function operationsOverview(records: ProjectRecords): OperationsOverview {
  const turnover = turnoverOf(records);
  const runs = records.all(settlementRuns);
  const submittedDeals = records.where(deals, { status: 'SUBMITTED' });
  // Mixes plans, runs and deals because just the length is used.
  const awaitingApproval = [
    ...records.where(planVersions, { approvalStatus: 'pending' }),
    ...records.where(settlementRuns, { status: 'calculated' }),
    ...submittedDeals,
  ];
  // A submitted deal marked as a duplicate counts here and among the pending approvals. One that
  // is no longer submitted counts in neither.
  const risks = [
    ...records.where(payments, { status: 'RISK_REVIEW' }),
    ...submittedDeals.filter((deal) => deal.duplicateOfDealId),
  ];
  const { pointLiabilityMinor, pointCoverageBps } = pointEconomics(records);
  // Runs are held oldest first, so the slice takes the latest eight and reverse puts the newest on
  // top: of ten runs, 10 down to 3. The slice is a copy, without which reverse would reorder the
  // stored table. With no point liability the coverage member is absent, since spreading false
  // adds nothing.
  return {
    generatedAt: records.store.now(),
    partyCount: records.all(parties).length,
    activePartyCount: records.where(parties, { status: 'active' }).length,
    transactionCount: turnover.length,
    currencySummaries: [...new Set(turnover.map(({ currency }) => currency))].map((code) =>
      currencySummary(records, code),
    ),
    settlementRunCount: runs.length,
    approvedSettlementCount: records.where(settlementRuns, { status: 'approved' }).length,
    pendingApprovalCount: awaitingApproval.length,
    riskAlertCount: risks.length,
    recentSettlementRuns: runs.slice(-RECENT_RUNS).reverse(),
    activePlanVersion: activePlan(records)?.version,
    volumeByType: volumeByType(records),
    pointLiabilityMinor,
    ...(pointLiabilityMinor > 0 && { pointCoverageBps }),
  };
}
