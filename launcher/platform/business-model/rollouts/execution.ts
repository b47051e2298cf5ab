/*
 * Pays a new policy's earnings to a limited share of beneficiaries, in three steps: calculate,
 * review, post. Calculation settles the whole period, selects beneficiaries, checks the result and
 * reserves exposure under the authorization's cap. A review approves the draft or releases the
 * reservation. Posting settles the period again, insists on an identical result, and only then
 * records and posts a settlement run. Each step needs an armed authorization, so a pause holds up
 * work already under way.
 */
import { createHash } from 'node:crypto';
import type { NewRolloutExecutionReview } from '#business-model/api/operations/rollout.ts';
import type { Evidence, PeriodBounds } from '#business-model/domain/common-fields.ts';
import type { ExecutionStatus, ExposureEntry } from '#business-model/domain/rollouts.ts';
import { ensure } from '../../refusal.ts';
import { amountOf, checkPeriod, overlap, ratioBps, samePeriod } from '../frame/figures.ts';
import type { ProjectCall, Unscoped } from '../frame/routes.ts';
import type { ProjectRecords } from '../frame/store.ts';
import type { Earning } from '../ledgers/earnings.ts';
import { postRun, recordRun } from '../ledgers/settlements.ts';
import { settlePolicy } from '../policies/settlement.ts';
import { governorsOf } from '../policies/steps.ts';
import { armedAuthorization, checkWindow } from './control.ts';
import { activePolicy } from './shadow.ts';
import {
  type Authorization,
  type Execution,
  earningDrafts,
  executionReviews,
  executions,
  exposureEntries,
  shadowRuns,
} from './tables.ts';

/** An execution in one of these states has paid its period, or may still do so. */
const LIVE: ExecutionStatus[] = ['RECONCILED', 'APPROVED', 'POSTED'];

/**
 * The digest depends on the order of lines and of object keys, so equal earnings in another order
 * count as a change.
 */
const digest = (value: unknown) => createHash('sha256').update(JSON.stringify(value)).digest('hex');

/** The first beneficiaries in the order of their digests: stable, and even the demo's few people yield one. */
function selectTraffic(lines: Earning[], { planVersionId, trafficBps }: Authorization) {
  // The plan version is part of the digest, so each version ranks people in its own order, while
  // repeated calls for one version agree.
  const bucketOf = (partyId: string) => digest([planVersionId, partyId]);
  const eligible = [...new Set(lines.map((line) => line.beneficiaryPartyId))];
  // Rounding up gives at least one person whenever anyone is eligible: 3 people at 1000 bps make
  // 0.3, hence 1; 25 people make 2.5, hence 3.
  const chosen = eligible
    .toSorted((a, b) => bucketOf(a).localeCompare(bucketOf(b)))
    .slice(0, Math.ceil((eligible.length * trafficBps) / 10_000));
  return {
    selected: lines.filter((line) => chosen.includes(line.beneficiaryPartyId)),
    counts: { eligibleBeneficiaryCount: eligible.length, selectedBeneficiaryCount: chosen.length },
  };
}

/**
 * CONSUME entries are left out because the reservation behind them already counts. With a cap of
 * 1000, reserving 400 leaves 600, and posting keeps it at 600; a rejection releases the 400 and
 * restores 1000.
 */
function roomUnderCap(records: ProjectRecords, { id, exposureCapMinor }: Authorization): number {
  const sum = (kind: ExposureEntry['kind']) => amountOf(records.where(exposureEntries, { authorizationId: id, kind }));
  return exposureCapMinor - sum('RESERVE') + sum('RELEASE');
}

/**
 * Books the full reserved amount each time, so a RELEASE or CONSUME cancels or settles exactly
 * what RESERVE took.
 */
function bookExposure(records: ProjectRecords, execution: Execution, kind: ExposureEntry['kind']): void {
  const { authorizationId, exposureReservedMinor } = execution;
  records.add(exposureEntries, { authorizationId, kind, amountMinor: exposureReservedMinor });
}

/**
 * A mismatch is reported before a lack of room. An amount equal to the room still fits, and a
 * selection worth nothing ends as EMPTY, which reserves nothing and cannot be reviewed.
 */
function outcomeOf(
  matched: boolean,
  selectedMinor: number,
  roomMinor: number,
): Pick<Execution, 'status' | 'failureReason'> {
  if (!matched) return { status: 'FAILED', failureReason: '重算结果与已复核的影子结算不一致' };
  if (selectedMinor > roomMinor) return { status: 'FAILED', failureReason: '入选收益超过剩余风险敞口' };
  return { status: selectedMinor > 0 ? 'RECONCILED' : 'EMPTY' };
}

/** The period of the authorized shadow run must come out as it did then; other periods have no such reference. */
export function calculateExecution({ records, id, member }: ProjectCall, body: PeriodBounds & Evidence) {
  const authorization = armedAuthorization(records, id);
  const { planVersionId } = authorization;
  checkWindow(records, authorization);
  checkPeriod(body);
  // The search covers the executions of all authorizations in the project, so two rollouts cannot
  // pay for overlapping periods. FAILED, EMPTY and REJECTED ones do not block another attempt.
  const earlier = records.all(executions).find((other) => LIVE.includes(other.status) && overlap(other, body));
  // Repeating a request for the same authorization and period returns the existing execution
  // instead of reserving twice.
  if (earlier?.authorizationId === id && samePeriod(earlier, body)) return earlier;
  ensure(!earlier, '该周期与已有的灰度执行重叠');

  const { lines, basisMinor } = settlePolicy(records, activePolicy(records, planVersionId), body);
  const { selected, counts } = selectTraffic(lines, authorization);
  const shadow = records.find(shadowRuns, authorization.shadowRunId);
  // Compares the total of all lines, not of the selected ones, because the shadow run covered
  // everybody.
  const matched = !samePeriod(shadow, body) || shadow.candidateTotalEarningsMinor === amountOf(lines);
  // The room must be measured before this execution's own RESERVE is booked below.
  const outcome = outcomeOf(matched, amountOf(selected), roomUnderCap(records, authorization));
  const reserves = outcome.status === 'RECONCILED';
  // A failed or empty outcome is stored too, with a reservation of 0, so the attempt and its
  // reason stay visible.
  const execution = records.add(executions, {
    ...body,
    ...counts,
    ...outcome,
    planVersionId,
    authorizationId: id,
    operator: member.user.id,
    fingerprint: digest(lines),
    autoReconciliationStatus: matched ? 'MATCHED' : 'MISMATCHED',
    candidateTotalEarningsMinor: amountOf(lines),
    selectedTotalEarningsMinor: amountOf(selected),
    selectedPayoutBps: ratioBps(amountOf(selected), basisMinor),
    exposureReservedMinor: reserves ? amountOf(selected) : 0,
  });
  for (const line of selected) records.add(earningDrafts, { ...line, executionId: execution.id });
  if (reserves) bookExposure(records, execution, 'RESERVE');
  return execution;
}

export function reviewExecution({ records, id, member }: ProjectCall, body: Unscoped<NewRolloutExecutionReview>) {
  const execution = records.find(executions, id);
  const { authorizationId, planVersionId, operator } = execution;
  // The authorization's reviewer is the member who granted the rollout; the operator is the one
  // who ran the calculation. Neither they nor the policy's governors may approve the payout.
  const involved = [
    ...governorsOf(records, planVersionId),
    armedAuthorization(records, authorizationId).reviewer,
    operator,
  ];
  ensure(execution.status === 'RECONCILED', '只有已对账的灰度草稿可以复核');
  ensure(!involved.includes(member.user.id), '放款复核人必须与治理、授权、执行人员分离');
  // The decision becomes the status as it stands. APPROVED keeps the period occupied, while
  // REJECTED frees it for a new calculation.
  execution.status = body.decision;
  if (body.decision === 'REJECTED') bookExposure(records, execution, 'RELEASE');
  return records.add(executionReviews, { ...body, authorizationId, executionId: id, reviewer: member.user.id });
}

export function postExecution({ records, id, member }: ProjectCall) {
  const execution = records.find(executions, id);
  const { planVersionId, periodStart, periodEnd } = execution;
  const authorization = armedAuthorization(records, execution.authorizationId);
  ensure(execution.status === 'APPROVED', '只有已批准的灰度草稿可以入账');
  // Whoever reviewed this execution may not post it.
  const reviewed = records.has(executionReviews, { executionId: id, reviewer: member.user.id });
  ensure(!reviewed, '钱包发布人不得与放款复核人重复');
  const { lines, currency, periodCapLossMinor } = settlePolicy(
    records,
    activePolicy(records, planVersionId),
    execution,
  );
  // The reviewer approved the earlier figures, so any change in the earnings since then stops the
  // posting.
  ensure(digest(lines) === execution.fingerprint, '来源数据在计算之后已经变化，不能入账');

  // The pool is exactly the amount reserved at calculation, which equals the sum of the selected
  // lines.
  const budget = { poolBudgetMinor: execution.exposureReservedMinor, periodCapLossMinor };
  // Identical lines and the same authorization give the same selection as before, so the stored
  // drafts need not be read.
  const { selected } = selectTraffic(lines, authorization);
  const run = recordRun(records, { planVersionId, periodStart, periodEnd, currency, ...budget }, selected);
  postRun(records, run.id);
  // Marks the reservation as spent and leaves the room under the cap unchanged.
  bookExposure(records, execution, 'CONSUME');
  return Object.assign(execution, { status: 'POSTED', formalSettlementRunId: run.id, postedBy: member.user.id });
}
