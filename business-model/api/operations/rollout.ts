import { command, type Evidence, list, type PeriodBounds, type ReviewDecision, type Scope } from '../rows.ts';

export interface NewShadowRun extends Scope, PeriodBounds {
  baselineMode: 'APPROVED_SIMULATION' | 'ACTIVE_PLAN';
  /** Only with "ACTIVE_PLAN". */
  baselinePlanVersionId?: string;
  maximumTotalDeltaBps: number;
  maximumAllowedBeneficiaryDeltaMinor: number;
}

export interface NewReconciliationReview extends Scope, Evidence {
  shadowRunId: string;
  decision: 'ACCEPTED' | 'REJECTED';
  comment: string;
}

export interface NewRolloutAuthorization extends Scope, Evidence {
  shadowRunId: string;
  reconciliationId: string;
  trafficBps: number;
  exposureCapMinor: number;
  startsAt: string;
  endsAt: string;
}

export interface NewRolloutControlEvent extends Scope, Evidence {
  action: 'PAUSE' | 'RESUME' | 'STOP';
  reason: string;
}

export interface NewRolloutExecutionReview extends Scope, Evidence {
  decision: ReviewDecision;
  comment: string;
}

export const rolloutOperations = {
  runModelPolicyShadow: command<NewShadowRun>('/api/model-policy/versions/{planVersionId}/shadow-runs'),
  modelPolicyShadowRuns: list('/api/model-policy/shadow-runs', 'planVersionId'),
  modelPolicyShadowDifferences: list('/api/model-policy/shadow-differences', 'shadowRunId'),
  reviewModelPolicyReconciliation: command<NewReconciliationReview>(
    '/api/model-policy/versions/{planVersionId}/reconciliations',
  ),
  modelPolicyReconciliations: list('/api/model-policy/reconciliations', 'planVersionId'),
  authorizeModelPolicyRollout: command<NewRolloutAuthorization>(
    '/api/model-policy/versions/{planVersionId}/rollout-authorizations',
  ),
  modelPolicyRolloutAuthorizations: list('/api/model-policy/rollout-authorizations', 'planVersionId'),

  changeModelPolicyRolloutControl: command<NewRolloutControlEvent>(
    '/api/model-policy/rollout-authorizations/{authorizationId}/control-events',
  ),
  modelPolicyRolloutControlEvents: list('/api/model-policy/rollout-control-events', 'authorizationId'),
  calculateModelPolicyRolloutExecution: command<Scope & PeriodBounds & Evidence>(
    '/api/model-policy/rollout-authorizations/{authorizationId}/executions',
  ),
  modelPolicyRolloutExecutions: list('/api/model-policy/rollout-executions', 'authorizationId'),
  modelPolicyRolloutEarningDrafts: list('/api/model-policy/rollout-earning-drafts', 'executionId'),
  reviewModelPolicyRolloutExecution: command<NewRolloutExecutionReview>(
    '/api/model-policy/rollout-executions/{executionId}/reviews',
  ),
  modelPolicyRolloutExecutionReviews: list('/api/model-policy/rollout-execution-reviews', 'authorizationId'),
  postModelPolicyRolloutExecution: command<Scope & Evidence>('/api/model-policy/rollout-executions/{executionId}/post'),
  modelPolicyExposureLedger: list('/api/model-policy/exposure-ledger', 'authorizationId'),
};
