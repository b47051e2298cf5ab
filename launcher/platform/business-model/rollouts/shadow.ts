/*
 * Compares what an active policy would pay for a period with a baseline, before any money moves. A
 * shadow run settles the period, pairs the two sets of earnings line by line and passes if the
 * differences stay within the limits in the request. A passed run can be reviewed once, and an
 * accepted review lets another member authorize a rollout. The stored shadow run serves again
 * later, as the reference for an execution of the same period.
 */
import type {
  NewReconciliationReview,
  NewRolloutAuthorization,
  NewShadowRun,
} from '#business-model/api/operations/rollout.ts';
import { ensure } from '../../refusal.ts';
import { amountOf, checkPeriod, ratioBps, samePeriod, total } from '../frame/figures.ts';
import type { ProjectCall, Unscoped } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import type { Earning } from '../ledgers/earnings.ts';
import { earningKey, merged } from '../ledgers/earnings.ts';
import { flatEarnings } from '../ledgers/flat-plan.ts';
import type { Order } from '../ledgers/tables.ts';
import { settlePolicy } from '../policies/settlement.ts';
import { governorsOf } from '../policies/steps.ts';
import { executionPlans, type Policy, policies, simulations } from '../policies/tables.ts';
import { authorizations, differences, reconciliations, shadowRuns } from './tables.ts';

/**
 * In basis points, so 1000 is 10 %.
 */
const FIRST_STAGE_LIMIT_BPS = 1000;

export function activePolicy(records: ProjectRecords, id: string): Policy {
  const policy = records.find(policies, id);
  ensure(policy.status === 'active', '该制度当前未治理生效');
  return policy;
}

/**
 * ACTIVE_PLAN computes the baseline from the same orders that the candidate settled, so both sides
 * rest on equal input. APPROVED_SIMULATION reuses stored lines, which are comparable only if they
 * cover the same period.
 */
function baselineOf(records: ProjectRecords, policy: Policy, body: Unscoped<NewShadowRun>, sold: Order[]): Earning[] {
  if (body.baselineMode === 'ACTIVE_PLAN') {
    ensure(records.find(executionPlans, body.baselinePlanVersionId ?? '').status === 'active', '基准制度未生效');
    return merged(flatEarnings(records, sold));
  }
  const approved = records.find(simulations, policy.submittedSimulationId ?? '');
  ensure(samePeriod(approved, body), '影子周期必须与审批沙箱的周期一致');
  return approved.lines;
}

function compare(baseline: Earning[], candidate: Earning[]) {
  // The union of both sides, so an earning found on one side alone still gets a row, with 0 for
  // the other. The map serves only to name each key once; the amounts are summed from the full
  // lists.
  const keyed = new Map([...baseline, ...candidate].map((line) => [earningKey(line), line]));
  return [...keyed].map(([key, { beneficiaryPartyId, earningCode }]) => {
    const amountIn = (lines: Earning[]) => amountOf(lines.filter((line) => earningKey(line) === key));
    const [baselineAmountMinor, candidateAmountMinor] = [amountIn(baseline), amountIn(candidate)];
    return {
      beneficiaryPartyId,
      earningCode,
      baselineAmountMinor,
      candidateAmountMinor,
      deltaMinor: candidateAmountMinor - baselineAmountMinor,
    };
  });
}

function summarize(rows: ReturnType<typeof compare>) {
  const beneficiaries = [...new Set(rows.map((row) => row.beneficiaryPartyId))];
  // Differences are netted per person: +50 under one code and -50 under another leave that person
  // unchanged, although two rows differ.
  const deltas = beneficiaries.map((id) =>
    total(
      rows.filter((row) => row.beneficiaryPartyId === id),
      (row) => row.deltaMinor,
    ),
  );
  const baselineTotalEarningsMinor = total(rows, (row) => row.baselineAmountMinor);
  const totalDeltaMinor = total(rows, (row) => row.deltaMinor);
  // Against a baseline of nothing, any amount is a difference of 100 %.
  const distance = Math.abs(totalDeltaMinor);
  // A baseline of 10,000 and a candidate of 10,300 give a total difference of 300 bps. The sign is
  // dropped for the ratio, so paying less counts as much as paying more. The 0 in the maximum
  // covers a period without beneficiaries, where the list of differences is empty.
  return {
    baselineTotalEarningsMinor,
    candidateTotalEarningsMinor: baselineTotalEarningsMinor + totalDeltaMinor,
    totalDeltaMinor,
    totalDeltaBps: ratioBps(distance, baselineTotalEarningsMinor || distance),
    maximumBeneficiaryDeltaMinor: Math.max(0, ...deltas.map(Math.abs)),
    beneficiaryCount: beneficiaries.length,
    changedBeneficiaryCount: deltas.filter((delta) => delta !== 0).length,
    earningKeyCount: rows.length,
  };
}

export function runShadow({ records, id }: ProjectCall, body: Unscoped<NewShadowRun>) {
  const policy = activePolicy(records, id);
  checkPeriod(body);
  const { sold, lines } = settlePolicy(records, policy, body);
  const rows = compare(baselineOf(records, policy, body, sold), lines);
  const changed = rows.filter((row) => row.deltaMinor !== 0);
  const summary = summarize(rows);
  const warnings: string[] = [];
  // A difference equal to its limit still passes.
  if (summary.totalDeltaBps > body.maximumTotalDeltaBps) warnings.push('总额差异超过阈值');
  if (summary.maximumBeneficiaryDeltaMinor > body.maximumAllowedBeneficiaryDeltaMinor)
    warnings.push('单人差异超过阈值');
  const verdict = { changedEarningKeyCount: changed.length, passed: warnings.length === 0, warnings };
  // A run that fails the limits is stored as well, with its warnings, but it cannot be reviewed.
  const run = records.add(shadowRuns, { ...body, ...summary, ...verdict, planVersionId: id });
  // Only changed rows are kept; the unchanged ones survive in the run's counts and totals.
  for (const row of changed) records.add(differences, { ...row, planVersionId: id, shadowRunId: run.id });
  return run;
}

export function reviewReconciliation({ records, id, member }: ProjectCall, body: Unscoped<NewReconciliationReview>) {
  const run = records.find(shadowRuns, body.shadowRunId);
  const reviewer = member.user.id;
  ensure(run.planVersionId === id && run.passed, '只有该制度通过差异闸门的影子结算可以复核');
  // A rejection uses up the run too, so another attempt needs a new shadow run.
  ensure(!records.has(reconciliations, { shadowRunId: run.id }), '该影子结算已经复核');
  ensure(!governorsOf(records, id).includes(reviewer), '对账复核人不得与覆盖、财务或合规审批人重复');
  return records.add(reconciliations, { ...body, planVersionId: id, reviewer });
}

export function authorizeRollout({ records, id, member }: ProjectCall, body: Unscoped<NewRolloutAuthorization>) {
  // Called for its check alone: a policy that is no longer active gets no new authorization.
  activePolicy(records, id);
  const { planVersionId, shadowRunId, decision, reviewer } = records.find(reconciliations, body.reconciliationId);
  // Counts all earlier authorizations of this version, whatever their control state, so the first
  // one is stage 1.
  const stage = records.where(authorizations, { planVersionId: id }).length + 1;
  // The review must belong to this version and to the shadow run named in the request, because an
  // execution later compares itself with that run.
  ensure(
    planVersionId === id && shadowRunId === body.shadowRunId && decision === 'ACCEPTED',
    '对账复核接受后才能授权放量',
  );
  ensure(reviewer !== member.user.id, '放量授权人不得与对账复核人重复');
  ensure(body.trafficBps <= 10_000, '放量比例不能超过 100%', 400);
  // The tighter limit binds stage 1 only: 1500 bps is refused there but allowed from stage 2 on.
  ensure(stage > 1 || body.trafficBps <= FIRST_STAGE_LIMIT_BPS, '首批放量比例不能超过 10%', 400);
  ensure(body.startsAt < body.endsAt, '授权结束时间必须晚于开始时间', 400);
  return records.add(authorizations, { ...body, planVersionId: id, stage, reviewer: member.user.id });
}
