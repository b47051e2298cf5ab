/*
 * Defines the record tables of a rollout, from shadow run to exposure entries, and the types that
 * tie their rows together. The domain types are extended here with the ids of the plan version or
 * authorization a row belongs to, which the handlers use to look up related rows.
 */
import type { Evidence, PeriodBounds } from '#business-model/domain/common-fields.ts';
import type {
  ExposureEntry,
  ReconciliationReview,
  RolloutAuthorization,
  RolloutControlEvent,
  RolloutEarningDraft,
  RolloutExecution,
  RolloutExecutionReview,
  ShadowDifference,
  ShadowRun,
} from '#business-model/domain/rollouts.ts';
import { defineTable } from '../frame/store.ts';

interface OfVersion {
  planVersionId: string;
}

interface OfAuthorization {
  authorizationId: string;
}

export type Authorization = RolloutAuthorization & OfVersion & Evidence;

/**
 * Carries its own period, so it can be passed wherever period bounds are expected, as when posting
 * settles it again.
 */
export interface Execution extends RolloutExecution, OfVersion, OfAuthorization, PeriodBounds, Evidence {
  /**
   * The member who ran the calculation, kept so that the payout review can exclude them.
   */
  operator: string;
  /** A digest of everything that the period earned when it was calculated. */
  fingerprint: string;
}

export const shadowRuns = defineTable<ShadowRun & OfVersion & PeriodBounds>('shadow', '影子结算');
export const differences = defineTable<ShadowDifference>('difference', '影子差异');
export const reconciliations = defineTable<ReconciliationReview & OfVersion>('shadow_review', '对账复核');
export const authorizations = defineTable<Authorization>('rollout', '放量授权');
/**
 * The last event of an authorization determines its current state.
 */
export const controlEvents = defineTable<RolloutControlEvent & OfAuthorization>('control', '停机控制记录');
export const executions = defineTable<Execution>('execution', '灰度执行');
export const earningDrafts = defineTable<RolloutEarningDraft>('draft', '灰度收益草稿');
export const executionReviews = defineTable<RolloutExecutionReview & OfAuthorization>('payout_review', '放款复核');
/**
 * Entries are added and not edited; the room under a cap is computed from them.
 */
export const exposureEntries = defineTable<ExposureEntry & OfAuthorization>('exposure', '敞口流水');
