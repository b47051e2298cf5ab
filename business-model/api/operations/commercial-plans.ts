/*
 * Builds one set of plan operations, from creation through review to settlement, for the root it
 * is given. The channel and merchant tables each call it once and publish the results under their
 * own names, so a changed route or field here reaches both.
 */
import type { ReviewDecision, ReviewStage, Scope } from '../../domain/common-fields.ts';
import type { PlanApproval } from '../../domain/plan-versions.ts';
import { create, list, scopedCommand } from '../rows.ts';

export interface NewCommercialPlanVersion extends Scope {
  name: string;
  currency: string;
  validFrom: string;
  maximumPayoutBps: number;
}

/**
 * These tuples fix the order of the arguments after the ids; the field names given to
 * `scopedCommand` must follow it.
 */
type Period = [periodStart: string, periodEnd: string];
type Review = [stage: ReviewStage, decision: ReviewDecision, comment: string];

/** The channel and the merchant model govern and settle their plans through the same routes, each under its root. */
export function commercialPlanRows<Body extends NewCommercialPlanVersion, Plan, Simulation>(
  root: '/api/channel' | '/api/merchant',
) {
  // Only `root` is filled in here; `{planVersionId}` stays literal until an operation is called
  // with an id.
  const version = `${root}/plan-versions/{planVersionId}`;
  return {
    versions: list<Plan>(`${root}/plan-versions`),
    create: create<Body, Plan>(`${root}/plan-versions`),
    validate: scopedCommand(`${version}/validate`),
    simulate: scopedCommand<Period>(`${version}/simulations`, 'periodStart', 'periodEnd'),
    simulations: list<Simulation>(`${root}/plan-simulations`, 'planVersionId'),
    submit: scopedCommand(`${version}/submit`),
    review: scopedCommand<Review>(`${version}/reviews`, 'stage', 'decision', 'comment'),
    approvals: list<PlanApproval>(`${root}/plan-approvals`, 'planVersionId'),
    activate: scopedCommand(`${version}/activate`),
    settle: scopedCommand<Period>(`${version}/settlements`, 'periodStart', 'periodEnd'),
  };
}
