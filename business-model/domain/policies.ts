// Policy versions: the frozen parameters of a model, and the evidence for their review.

import type { Evidence, PeriodBounds } from './common-fields.ts';
import type { FrozenVersion, PayoutGate } from './plan-versions.ts';
import type { CustomRule, TemplateField } from './project.ts';

export type SandboxModelType = 'experience_partner' | 'health_community';
export type VolumeType = 'NR' | 'GMV' | 'RV' | 'PV' | 'BV';

export interface ExecutionRank {
  code: string;
  name: string;
  /** From 1; the first rank is the lowest. */
  order: number;
  personalRvMin: number;
  personalPvMin: number;
  groupPvMin: number;
  activeCustomerMin: number;
  retentionRateMinBps: number;
  qualifiedMarketMin: number;
  personalRateBps: number;
  /** One rate for each qualified generation, the nearest first. */
  generationRatesBps: number[];
  poolWeight: number;
}

/** The ranks, pool and market settings with which the order sandbox settles a version. */
export interface ExecutionProfile {
  modelType: SandboxModelType;
  currency: string;
  qualifiedMarketMinPv: number;
  qualifiedLeaderRankOrder: number;
  poolFundingVolumeType: VolumeType;
  poolRateBps: number;
  qualifiedMarketWeight: number;
  storeServiceRateBps: number;
  periodCapMinor: number;
  customerProtectionDays: number;
  retentionWindowDays: number;
  compression: boolean;
  qualityAdjustment: boolean;
  personalTierEnabled: boolean;
  differentialEnabled: boolean;
  generationEnabled: boolean;
  storeServiceEnabled: boolean;
  poolEnabled: boolean;
  ranks: ExecutionRank[];
}

export interface ExecutionCoverage {
  supportedOperators: string[];
  pendingOperators: string[];
}

export interface PolicyVersion extends FrozenVersion {
  modelType: string;
  maximumPayoutBps: number;
  fields: TemplateField[];
  customRules: CustomRule[];
  /** Only for a version frozen with a profile: it is bound to an execution plan, and has the sandbox steps. */
  executionPlanVersionId?: string;
  executionProfile?: ExecutionProfile;
  executionCoverage?: ExecutionCoverage;
  submittedSimulationId?: string;
}

export interface PolicyPreflight extends PayoutGate {
  directPayoutCeilingBps: number;
  fieldCount: number;
  structuralIssueCount: number;
  customRuleCount: number;
}

/** One run of the order sandbox. */
export interface PlanSimulation extends PayoutGate, PeriodBounds {
  id: string;
  payoutBps: number;
  payoutBasis: number;
  totalEarningsMinor: number;
  storeServiceEarningsMinor: number;
  periodCapLossMinor: number;
  qualitySnapshotIds: string[];
  earningCount: number;
  rankSnapshotCount: number;
  attributionOrderCount: number;
  protectedAttributionOrderCount: number;
  retentionEligibleCustomerCount: number;
  retainedCustomerCount: number;
}

export interface CoverageAcceptance extends Evidence {
  planVersionId: string;
  simulationId: string;
  reviewer: string;
  acceptedOperators: string[];
}

/** 10,000 is a neutral factor. */
export interface QualityFactors {
  retailFactorBps: number;
  retentionFactorBps: number;
  complianceFactorBps: number;
  refundFactorBps: number;
  serviceFactorBps: number;
}

/** Immutable: a changed review is a new revision. */
export interface QualitySnapshot extends QualityFactors {
  id: string;
  partyId: string;
  revision: number;
  reviewer: string;
  finalFactorBps: number;
  retainedCustomers: number;
  retentionEligibleCustomers: number;
  observedRetentionRateBps: number;
  createdAt: string;
}

/** The currency of every amount that is worked out for the version. */
export function currencyOf(plan: PolicyVersion): string {
  return plan.executionProfile?.currency ?? 'USD';
}
