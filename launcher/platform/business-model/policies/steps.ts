/*
 * Leads a frozen policy through preflight, order sandbox and coverage acceptance to approval, with
 * each step resting on the stored result of the one before. The newest preflight and the newest
 * simulation are the ones that count, so a failed rerun blocks a version that passed earlier. An
 * acceptance belongs to a single simulation, so running the sandbox again calls for a new
 * acceptance before submission. The acceptances also decide who may not approve the version later.
 */
import type { Evidence, PeriodBounds, Review } from '#business-model/domain/common-fields.ts';
import { ensure } from '../../refusal.ts';
import { amountOf, checkPeriod, total } from '../frame/figures.ts';
import type { ProjectCall } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import { checkOpen, planApprovals, reviewPlan, submitPlan } from '../plans/lifecycle.ts';
import { payoutGate } from '../plans/payout-gate.ts';
import { attributionOf, retentionOf } from './customers.ts';
import { settlePolicy } from './settlement.ts';
import { acceptances, type Policy, policies, preflights, simulations } from './tables.ts';

/** In these two models every percentage is a direct payout rate. */
function directPayoutBps({ fields, config }: Policy): number {
  // A percentage counts when it has no switch at all or when at least one of its switches is on. A
  // single enabledBy is turned into a one-element list so that both forms follow the same test.
  const rates = fields.filter(({ type, enabledBy, enabledByAny = enabledBy ? [enabledBy] : [] }) => {
    return type === 'percentage' && (enabledByAny.length === 0 || enabledByAny.some((key) => config[key] === true));
  });
  // Turns percent into basis points, so 20 becomes 2000. Rounding is needed because a product such
  // as 4.35 * 100 falls just short of 435 in floating point.
  return total(rates, ({ key }) => Math.round(Number(config[key]) * 100));
}

/** Where the execution profile contradicts the frozen parameters. */
function structuralIssues({ executionProfile, config }: Policy): string[] {
  // A policy without an execution profile has no ranks, so none of the checks below can find a
  // fault in it.
  const ranks = executionProfile?.ranks ?? [];
  // The keys are the messages shown to the user. Rank rates are divided by 100 to compare with
  // parameters held in percent, so 2000 stands against 20. A missing parameter counts as 0, which
  // makes any positive rate or any generation exceed it.
  const faults = {
    职级代码重复: new Set(ranks.map(({ code }) => code)).size < ranks.length,
    个人比例超过模型上限: ranks.some((rank) => rank.personalRateBps / 100 > Number(config.personalRetailRate ?? 0)),
    合格代数超过模型上限: ranks.some((rank) => rank.generationRatesBps.length > Number(config.managementDepth ?? 0)),
  };
  return Object.entries(faults).flatMap(([fault, found]) => (found ? fault : []));
}

export function runPreflight({ records, id }: ProjectCall) {
  const policy = records.find(policies, id);
  checkOpen(policy, '预检');
  const { maximumPayoutBps, fields, customRules } = policy;
  const directPayoutCeilingBps = directPayoutBps(policy);
  const issues = structuralIssues(policy);
  // A ceiling equal to the budget still passes. The budget warning is added to the warnings but
  // not to the issues, so the structural count stays separate while either kind fails the
  // preflight.
  const warnings = directPayoutCeilingBps > maximumPayoutBps ? [...issues, '直接比例合计超过预算'] : issues;
  return records.add(preflights, {
    planVersionId: id,
    passed: warnings.length === 0,
    directPayoutCeilingBps,
    maximumPayoutBps,
    fieldCount: fields.length,
    structuralIssueCount: issues.length,
    customRuleCount: customRules.length,
    warnings,
  });
}

function preflightedPolicy({ records, id }: ProjectCall, step: string): Policy {
  const policy = records.find(policies, id);
  checkOpen(policy, step);
  // Only the most recent preflight is consulted. An earlier pass does not help once a later run
  // has failed, and having no preflight at all is refused too.
  ensure(records.where(preflights, { planVersionId: id }).at(-1)?.passed, `最近一次预算预检通过后才能${step}`);
  return policy;
}

export function simulatePolicy(call: ProjectCall, period: PeriodBounds) {
  const { records, id } = call;
  const policy = preflightedPolicy(call, '运行订单沙箱');
  checkPeriod(period);
  const { sold, lines, basisMinor, periodCapLossMinor, rankSnapshotCount, qualitySnapshotIds } = settlePolicy(
    records,
    policy,
    period,
  );
  const attributed = sold.filter((order) => attributionOf(records, order));
  // The dates are compared as strings, which works only while both use the same sortable format.
  // An attribution without an end date falls back to an empty string, which no date precedes, so
  // the order is not counted as protected.
  const guarded = attributed.filter((order) => order.createdAt < (attributionOf(records, order)?.protectedUntil ?? ''));
  const { eligible, retained } = retentionOf(records, period);
  // The payout gate judges the earnings left after the cap, while the amount removed by the cap is
  // stored beside them. The lines are stored in full because the totals alone could not be
  // compared per party later.
  return records.add(simulations, {
    planVersionId: id,
    ...period,
    ...payoutGate(amountOf(lines), basisMinor, policy.maximumPayoutBps),
    payoutBasis: basisMinor / 100,
    totalEarningsMinor: amountOf(lines),
    storeServiceEarningsMinor: amountOf(lines.filter(({ earningCode }) => earningCode === 'STORE_SERVICE')),
    periodCapLossMinor,
    qualitySnapshotIds,
    earningCount: lines.length,
    rankSnapshotCount,
    attributionOrderCount: attributed.length,
    protectedAttributionOrderCount: guarded.length,
    retentionEligibleCustomerCount: eligible,
    retainedCustomerCount: retained,
    lines,
  });
}

/**
 * Refuses when the newest simulation failed or none exists, then reports whether that same
 * simulation has been accepted. An acceptance of an older run is not found here.
 */
function latestSandbox(records: ProjectRecords, planVersionId: string) {
  const simulation = records.where(simulations, { planVersionId }).at(-1);
  ensure(simulation?.passed, '最近一次订单沙箱尚未通过');
  return {
    simulationId: simulation.id,
    accepted: records.has(acceptances, { simulationId: simulation.id }),
  };
}

export function acceptCoverage(call: ProjectCall, { evidenceRefs }: Evidence) {
  const { records, id, member } = call;
  // The operators are copied from the policy itself and not taken from the request. A policy
  // without coverage data records an empty list.
  const acceptedOperators = preflightedPolicy(call, '验收算子覆盖').executionCoverage?.supportedOperators ?? [];
  const { simulationId, accepted } = latestSandbox(records, id);
  ensure(!accepted, '最近一次订单沙箱已经验收');
  return records.add(acceptances, {
    planVersionId: id,
    simulationId,
    reviewer: member.user.id,
    acceptedOperators,
    evidenceRefs,
  });
}

/** A version without an execution plan has no sandbox, so its preflight is all the evidence there is. */
export function submitPolicy(call: ProjectCall) {
  // The preflight is required on both paths below, including the one without an execution plan.
  const policy = preflightedPolicy(call, '提交审批');
  if (!policy.executionPlanVersionId) return Object.assign(policy, { approvalStatus: 'pending' });
  const { simulationId, accepted } = latestSandbox(call.records, call.id);
  ensure(accepted, '最近一次订单沙箱的算子覆盖验收后才能提交审批');
  // Pins the simulation that was accepted, so a later sandbox run does not change which result the
  // approval refers to.
  policy.submittedSimulationId = simulationId;
  return submitPlan(call);
}

export function reviewPolicy(call: ProjectCall, review: Review) {
  // Looks at all acceptances of the version, not just that of the latest simulation. Having
  // accepted an earlier run is enough to keep a member out of the approval.
  const accepted = call.records.has(acceptances, { planVersionId: call.id, reviewer: call.member.user.id });
  ensure(!accepted, '覆盖验收人不能参与财务或合规审批');
  return reviewPlan(call, review);
}

/** Who accepted the version's coverage or approved it. */
export function governorsOf(records: ProjectRecords, planVersionId: string): string[] {
  // A member who signed more than once appears once per signature, so the result is not a set.
  const signed = [...records.where(acceptances, { planVersionId }), ...records.where(planApprovals, { planVersionId })];
  return signed.map(({ reviewer }) => reviewer);
}
