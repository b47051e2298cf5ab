import type { Review } from '#business-model/api/rows.ts';
import { review } from '../frame/readers.ts';
import { type ProjectCall, type Route, write } from '../frame/routes.ts';
import { activatePlan, validatePlan } from './lifecycle.ts';

/** The permission to prepare a binary plan or a policy for its review. */
export const PREPARE = 'business.operations.manage';

const reviewers = { FINANCE: 'model_policy.finance.review', COMPLIANCE: 'model_policy.compliance.review' } as const;

interface Steps {
  submit(call: ProjectCall): unknown;
  review(call: ProjectCall, review: Review): unknown;
}

/** The steps that binary plans and policies take alike, below the path of one version. */
export function governedSteps(version: string, steps: Steps): Route[] {
  return [
    write(`${version}/validate`, PREPARE, {}, validatePlan),
    write(`${version}/submit-approval`, PREPARE, {}, steps.submit),
    write(`${version}/reviews`, ({ stage }) => reviewers[stage], review, steps.review),
    write(`${version}/activate`, 'plan.activate', {}, activatePlan),
  ];
}
