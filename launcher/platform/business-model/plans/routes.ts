import type { Permission } from '#business-model/domain/access-control.ts';
import type { Review, ReviewStage } from '#business-model/domain/common-fields.ts';
import { review } from '../frame/readers.ts';
import { listing, OPERATE, type ProjectCall, type Route, write } from '../frame/routes.ts';
import {
  activatePlan,
  planApprovals,
  planSimulations,
  planVersions,
  reviewPlan,
  submitPlan,
  validatePlan,
} from './lifecycle.ts';

/** How one family of plans names and guards the steps that all plans take. */
interface Governance {
  /** The last segment of the path that submits a version. */
  submitSegment: string;
  permissions: Record<'prepare' | ReviewStage, Permission>;
  /** For a family that asks for more than a passed simulation and two reviewers. */
  submit?(call: ProjectCall): unknown;
  review?(call: ProjectCall, review: Review): unknown;
}

/** That of binary plans and of policies. */
export const MODEL_GOVERNANCE: Governance = {
  submitSegment: 'submit-approval',
  permissions: {
    prepare: OPERATE,
    FINANCE: 'model_policy.finance.review',
    COMPLIANCE: 'model_policy.compliance.review',
  },
};

/** The three lists of a family of plans. Their paths begin with `stem`, such as "/binary/plan-". */
export function planListings(stem: string): Route[] {
  return [
    listing(`${stem}versions`, planVersions),
    listing(`${stem}simulations`, planSimulations, 'planVersionId'),
    listing(`${stem}approvals`, planApprovals, 'planVersionId'),
  ];
}

/** From a draft to the active version, below the path of one version. */
export function planSteps(version: string, governance: Governance): Route[] {
  const { submitSegment, permissions } = governance;
  return [
    write(`${version}/validate`, permissions.prepare, {}, validatePlan),
    write(`${version}/${submitSegment}`, permissions.prepare, {}, governance.submit ?? submitPlan),
    write(`${version}/reviews`, ({ stage }) => permissions[stage], review, governance.review ?? reviewPlan),
    write(`${version}/activate`, 'plan.activate', {}, activatePlan),
  ];
}
