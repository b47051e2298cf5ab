/*
 * Binds model policy versions to their routes, from creation through preflight, simulation,
 * coverage acceptance and approval to activation. Quality snapshots and the generic plan versions
 * have routes of their own beside them. Actions on a version carry its id in the path, and the
 * matching result lists can be narrowed by that same id.
 */
import type { Evidence, PeriodBounds, Review, Scope } from '../../domain/common-fields.ts';
import type { PlanApproval } from '../../domain/plan-versions.ts';
import type {
  CoverageAcceptance,
  ExecutionProfile,
  PlanSimulation,
  PolicyPreflight,
  PolicyVersion,
  QualityFactors,
  QualitySnapshot,
} from '../../domain/policies.ts';
import type { PlanVersion } from '../../domain/rollouts.ts';
import { command, create, getList, list, step, tenantList } from '../rows.ts';

/**
 * Has no currency, unlike a commercial plan version, and the execution profile may be left out.
 */
interface NewPolicyVersion extends Scope {
  name: string;
  validFrom: string;
  maximumPayoutBps: number;
  executionProfile?: ExecutionProfile;
}

/**
 * `supersedesSnapshotId` is left out when the new snapshot replaces none.
 */
interface NewQualitySnapshot extends Scope, PeriodBounds, QualityFactors, Evidence {
  partyId: string;
  reviewer: string;
  supersedesSnapshotId?: string;
}

/**
 * The filters are independent of each other, so a period may be given with one end open.
 */
interface QualitySnapshotFilters extends Partial<PeriodBounds> {
  partyId?: string;
}

/** The one query of the table that is form-encoded: a blank travels as "+". */
function modelQualitySnapshots(tenantId: string, projectId: string, filters: QualitySnapshotFilters = {}) {
  const query = new URLSearchParams({ tenantId, projectId });
  // This order is also the order in the address, which the test compares as text.
  for (const name of ['partyId', 'periodStart', 'periodEnd'] as const) {
    const value = filters[name];
    // An empty string is skipped like a missing filter: party "a b" with an empty start and a set
    // end gives `partyId=a+b&periodEnd=...`, with no `periodStart`.
    if (value) query.set(name, value);
  }
  return getList<QualitySnapshot>(`/api/model-quality-snapshots?${query}`);
}

/**
 * The commands taking `Review`, `Evidence` or `PeriodBounds` expect these fields in the same body
 * as the scope.
 */
export const modelPolicyOperations = {
  modelPolicyVersions: list<PolicyVersion>('/api/model-policy/versions'),
  createModelPolicyVersion: create<NewPolicyVersion, PolicyVersion>('/api/model-policy/versions'),
  validateModelPolicyVersion: step('/api/model-policy/versions/{planVersionId}/validate'),
  preflightModelPolicyVersion: step('/api/model-policy/versions/{planVersionId}/preflight'),
  simulateModelPolicyVersion: command<Scope & PeriodBounds>('/api/model-policy/versions/{planVersionId}/simulate'),
  acceptModelPolicyCoverage: command<Scope & Evidence>('/api/model-policy/versions/{planVersionId}/accept-coverage'),
  modelPolicyCoverageAcceptances: list<CoverageAcceptance>('/api/model-policy/coverage-acceptances', 'planVersionId'),
  submitModelPolicyApproval: step('/api/model-policy/versions/{planVersionId}/submit-approval'),
  reviewModelPolicyVersion: command<Scope & Review>('/api/model-policy/versions/{planVersionId}/reviews'),
  activateModelPolicyVersion: step('/api/model-policy/versions/{planVersionId}/activate'),
  modelPolicyPreflights: list<PolicyPreflight>('/api/model-policy/preflights', 'planVersionId'),
  modelPolicyApprovals: list<PlanApproval>('/api/model-policy/approvals', 'planVersionId'),
  modelPolicySimulations: list<PlanSimulation>('/api/model-policy/simulations', 'planVersionId'),

  modelQualitySnapshots,
  createModelQualitySnapshot: create<NewQualitySnapshot>('/api/model-quality-snapshots'),

  // The generic plan versions; the active ones serve as shadow baselines.
  planVersions: tenantList<PlanVersion>('/api/plan-versions'),
  createPlanVersion: create<object>('/api/plan-versions'),
  validatePlanVersion: step('/api/plan-versions/{planVersionId}/validate'),
  activatePlanVersion: step('/api/plan-versions/{planVersionId}/activate'),
};
