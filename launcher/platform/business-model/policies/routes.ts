import { evidence, period } from '../frame/readers.ts';
import { listing, type Topic, write } from '../frame/routes.ts';
import { FLAT_PLAN } from '../ledgers/flat-plan.ts';
import { settlementRuns } from '../ledgers/tables.ts';
import { governedSteps, PREPARE } from '../plans/governed-routes.ts';
import { planApprovals } from '../plans/lifecycle.ts';
import { freezePolicy, newPolicy } from './freezing.ts';
import { qualityRoutes } from './quality.ts';
import { acceptCoverage, reviewPolicy, runPreflight, simulatePolicy, submitPolicy } from './steps.ts';
import { acceptances, executionPlans, policies, preflights, simulations } from './tables.ts';

const VERSION = '/model-policy/versions/:id';

export const modelPolicies: Topic = {
  routes: [
    listing('/model-policy/versions', policies),
    listing('/model-policy/preflights', preflights, 'planVersionId'),
    listing('/model-policy/simulations', simulations, 'planVersionId'),
    listing('/model-policy/coverage-acceptances', acceptances, 'planVersionId'),
    listing('/model-policy/approvals', planApprovals, 'planVersionId'),
    listing('/plan-versions', executionPlans),
    write('/model-policy/versions', PREPARE, newPolicy, freezePolicy),
    write(`${VERSION}/preflight`, PREPARE, {}, runPreflight),
    write(`${VERSION}/simulate`, PREPARE, period, simulatePolicy),
    write(`${VERSION}/accept-coverage`, 'model_policy.coverage.review', evidence, acceptCoverage),
    ...governedSteps(VERSION, { submit: submitPolicy, review: reviewPolicy }),
    ...qualityRoutes,
  ],
  seed(records) {
    const hasHistory = records.where(settlementRuns, { planVersionId: FLAT_PLAN.id }).length > 0;
    if (hasHistory) records.add(executionPlans, FLAT_PLAN);
  },
};
