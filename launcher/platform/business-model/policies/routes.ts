/*
 * Binds the life of a policy version to its routes: freezing, preflight, simulation, coverage
 * acceptance and then the plan steps shared with other plans. The handlers enforce the order of
 * these steps, not the routes.
 */
import { evidence, period } from '../frame/readers.ts';
import { listing, OPERATE, type Topic, write } from '../frame/routes.ts';
import { FLAT_PLAN } from '../ledgers/flat-plan.ts';
import { settlementRuns } from '../ledgers/tables.ts';
import { MODEL_GOVERNANCE, planListings, planSteps } from '../plans/routes.ts';
import { freezePolicy, newPolicy } from './freezing.ts';
import { qualityRoutes } from './quality.ts';
import { acceptCoverage, reviewPolicy, runPreflight, simulatePolicy, submitPolicy } from './steps.ts';
import { acceptances, executionPlans, preflights } from './tables.ts';

const VERSION = '/model-policy/versions/:id';

/**
 * The submit and review entries come after the spread of MODEL_GOVERNANCE, so they win over
 * entries of the same name there. Without that order the evidence checks of submitPolicy and
 * reviewPolicy could be bypassed.
 */
export const modelPolicies: Topic = {
  routes: [
    ...planListings('/model-policy/'),
    listing('/model-policy/preflights', preflights, 'planVersionId'),
    listing('/model-policy/coverage-acceptances', acceptances, 'planVersionId'),
    listing('/plan-versions', executionPlans),
    write('/model-policy/versions', OPERATE, newPolicy, freezePolicy),
    write(`${VERSION}/preflight`, OPERATE, {}, runPreflight),
    write(`${VERSION}/simulate`, OPERATE, period, simulatePolicy),
    write(`${VERSION}/accept-coverage`, 'model_policy.coverage.review', evidence, acceptCoverage),
    ...planSteps(VERSION, { ...MODEL_GOVERNANCE, submit: submitPolicy, review: reviewPolicy }),
    ...qualityRoutes,
  ],
  seed(records) {
    // The flat plan is listed only in a project that already has a settlement run under it, so
    // those runs must be in the store before this seed runs.
    const hasHistory = records.has(settlementRuns, { planVersionId: FLAT_PLAN.id });
    if (hasHistory) records.add(executionPlans, FLAT_PLAN);
  },
};
