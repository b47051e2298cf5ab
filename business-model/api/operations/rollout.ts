/*
 * Describes the bodies and paths of a staged rollout, from a trial run to the posting of its
 * results. The steps are chained by ids: a reconciliation names a shadow run, an authorization
 * names both, control events and executions hang on the authorization, and reviews and posting on
 * the execution. Writes go through `command`, which takes the id for the path and then the body;
 * reads go through `list`, which takes tenant, project and one optional filter.
 */
import type { Evidence, PeriodBounds, ReviewDecision, Scope } from '../../domain/common-fields.ts';
import type {
  BaselineMode,
  ControlAction,
  ExposureEntry,
  ReconciliationDecision,
  ReconciliationReview,
  RolloutAuthorization,
  RolloutControlEvent,
  RolloutEarningDraft,
  RolloutExecution,
  RolloutExecutionReview,
  ShadowDifference,
  ShadowRun,
} from '../../domain/rollouts.ts';
import { command, list } from '../rows.ts';

/**
 * The plan version under test is not a member: it is the id that `command` puts into the path. A
 * `baselinePlanVersionId` left undefined disappears when the body becomes JSON.
 */
export interface NewShadowRun extends Scope, PeriodBounds {
  baselineMode: BaselineMode;
  /** Only with "ACTIVE_PLAN". */
  baselinePlanVersionId?: string;
  maximumTotalDeltaBps: number;
  maximumAllowedBeneficiaryDeltaMinor: number;
}

export interface NewReconciliationReview extends Scope, Evidence {
  shadowRunId: string;
  decision: ReconciliationDecision;
  comment: string;
}

/**
 * Carries the ids of both the shadow run and its reconciliation, so those records must exist
 * before this body can be filled.
 */
export interface NewRolloutAuthorization extends Scope, Evidence {
  shadowRunId: string;
  reconciliationId: string;
  trafficBps: number;
  exposureCapMinor: number;
  startsAt: string;
  endsAt: string;
}

/**
 * The authorization it acts on travels in the path, not here.
 */
export interface NewRolloutControlEvent extends Scope, Evidence {
  action: ControlAction;
  reason: string;
}

export interface NewRolloutExecutionReview extends Scope, Evidence {
  decision: ReviewDecision;
  comment: string;
}

/**
 * The second argument of `list` names the query parameter that the third call argument fills.
 * `modelPolicyShadowRuns('t', 'p', 'v')` asks for `?tenantId=t&projectId=p&planVersionId=v`;
 * without `'v'` the last parameter is left out. Execution reviews are filtered by authorization,
 * although they are posted to an execution.
 */
export const rolloutOperations = {
  runModelPolicyShadow: command<NewShadowRun>('/api/model-policy/versions/{planVersionId}/shadow-runs'),
  modelPolicyShadowRuns: list<ShadowRun>('/api/model-policy/shadow-runs', 'planVersionId'),
  modelPolicyShadowDifferences: list<ShadowDifference>('/api/model-policy/shadow-differences', 'shadowRunId'),
  reviewModelPolicyReconciliation: command<NewReconciliationReview>(
    '/api/model-policy/versions/{planVersionId}/reconciliations',
  ),
  modelPolicyReconciliations: list<ReconciliationReview>('/api/model-policy/reconciliations', 'planVersionId'),
  authorizeModelPolicyRollout: command<NewRolloutAuthorization>(
    '/api/model-policy/versions/{planVersionId}/rollout-authorizations',
  ),
  modelPolicyRolloutAuthorizations: list<RolloutAuthorization>(
    '/api/model-policy/rollout-authorizations',
    'planVersionId',
  ),

  changeModelPolicyRolloutControl: command<NewRolloutControlEvent>(
    '/api/model-policy/rollout-authorizations/{authorizationId}/control-events',
  ),
  modelPolicyRolloutControlEvents: list<RolloutControlEvent>(
    '/api/model-policy/rollout-control-events',
    'authorizationId',
  ),
  calculateModelPolicyRolloutExecution: command<Scope & PeriodBounds & Evidence>(
    '/api/model-policy/rollout-authorizations/{authorizationId}/executions',
  ),
  modelPolicyRolloutExecutions: list<RolloutExecution>('/api/model-policy/rollout-executions', 'authorizationId'),
  modelPolicyRolloutEarningDrafts: list<RolloutEarningDraft>('/api/model-policy/rollout-earning-drafts', 'executionId'),
  reviewModelPolicyRolloutExecution: command<NewRolloutExecutionReview>(
    '/api/model-policy/rollout-executions/{executionId}/reviews',
  ),
  modelPolicyRolloutExecutionReviews: list<RolloutExecutionReview>(
    '/api/model-policy/rollout-execution-reviews',
    'authorizationId',
  ),
  postModelPolicyRolloutExecution: command<Scope & Evidence>('/api/model-policy/rollout-executions/{executionId}/post'),
  modelPolicyExposureLedger: list<ExposureEntry>('/api/model-policy/exposure-ledger', 'authorizationId'),
};
