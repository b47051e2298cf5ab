/*
 * Declares the HTTP surface of the rollout topic: which paths list records, which paths write, and
 * what body each write accepts. A rollout moves through the writes in order: shadow run,
 * reconciliation, authorization, execution, payout review, posting. Control events may come in
 * between to pause, resume or stop it. The readers describe single members of a body; rules that
 * compare members or depend on stored records are left to the handlers.
 */
import { evidence, oneOf, optional, period, positive, review, text, time, whole } from '../frame/readers.ts';
import { listing, type Topic, write } from '../frame/routes.ts';
import { changeControl } from './control.ts';
import { calculateExecution, postExecution, reviewExecution } from './execution.ts';
import { authorizeRollout, reviewReconciliation, runShadow } from './shadow.ts';
import {
  authorizations,
  controlEvents,
  differences,
  earningDrafts,
  executionReviews,
  executions,
  exposureEntries,
  reconciliations,
  shadowRuns,
} from './tables.ts';

/**
 * The three paths differ in what the id means: a plan version, an authorization or an execution.
 * The handler receives it as its call's id.
 */
const VERSION = '/model-policy/versions/:id';
const AUTHORIZATION = '/model-policy/rollout-authorizations/:id';
const EXECUTION = '/model-policy/rollout-executions/:id';

/**
 * The baseline plan version is optional because only ACTIVE_PLAN uses it; APPROVED_SIMULATION
 * takes the simulation submitted with the policy.
 */
const newShadowRun = {
  baselineMode: oneOf('APPROVED_SIMULATION', 'ACTIVE_PLAN'),
  baselinePlanVersionId: optional(text),
  ...period,
  maximumTotalDeltaBps: whole,
  maximumAllowedBeneficiaryDeltaMinor: whole,
};

/**
 * The upper limits on traffic and the order of start and end are checked in authorizeRollout,
 * since the first-stage limit depends on earlier authorizations.
 */
const newAuthorization = {
  shadowRunId: text,
  reconciliationId: text,
  trafficBps: positive,
  exposureCapMinor: positive,
  startsAt: time,
  endsAt: time,
  ...evidence,
};

/**
 * Only an ACCEPTED decision opens the way to an authorization.
 */
const reconciliation = { shadowRunId: text, decision: oneOf('ACCEPTED', 'REJECTED'), comment: text, ...evidence };
const control = { action: oneOf('PAUSE', 'RESUME', 'STOP'), reason: text, ...evidence };
/**
 * The decision is written straight into the execution's status, so its values must also be valid
 * execution states.
 */
const payoutReview = { decision: review.decision, comment: text, ...evidence };

export const rollouts: Topic = {
  routes: [
    listing('/model-policy/shadow-runs', shadowRuns, 'planVersionId'),
    listing('/model-policy/shadow-differences', differences, 'shadowRunId'),
    listing('/model-policy/reconciliations', reconciliations, 'planVersionId'),
    listing('/model-policy/rollout-authorizations', authorizations, 'planVersionId'),
    write(`${VERSION}/shadow-runs`, 'model_policy.shadow.run', newShadowRun, runShadow),
    write(`${VERSION}/reconciliations`, 'model_policy.reconciliation.review', reconciliation, reviewReconciliation),
    write(`${VERSION}/rollout-authorizations`, 'model_policy.rollout.authorize', newAuthorization, authorizeRollout),

    listing('/model-policy/rollout-control-events', controlEvents, 'authorizationId'),
    listing('/model-policy/rollout-executions', executions, 'authorizationId'),
    listing('/model-policy/rollout-earning-drafts', earningDrafts, 'executionId'),
    listing('/model-policy/rollout-execution-reviews', executionReviews, 'authorizationId'),
    listing('/model-policy/exposure-ledger', exposureEntries, 'authorizationId'),
    write(`${AUTHORIZATION}/control-events`, 'model_policy.rollout.control', control, changeControl),
    write(
      `${AUTHORIZATION}/executions`,
      'model_policy.rollout.execute',
      { ...period, ...evidence },
      calculateExecution,
    ),
    write(`${EXECUTION}/reviews`, 'model_policy.rollout.review', payoutReview, reviewExecution),
    write(`${EXECUTION}/post`, 'wallet.rollout.post', evidence, postExecution),
  ],
};
