import type { Review } from '#business-model/domain/common-fields.ts';
import type { PlanState } from '#business-model/domain/plan-versions.ts';
import { ensure } from '../../refusal.ts';
import type { ProjectCall } from '../frame/routes.ts';
import { defineTable, type ProjectRecords, type Stamp, type Table } from '../frame/store.ts';

interface SimulationState {
  planVersionId: string;
  passed: boolean;
}

interface Approval extends Review {
  planVersionId: string;
  reviewer: string;
}

export const planVersions = defineTable<PlanState>('plan', '制度版本');
export const planSimulations = defineTable<SimulationState>('simulation', '试算记录');
export const planApprovals = defineTable<Approval>('approval', '审批记录');

/** A project has one model type, so its topic may see these two tables as holding its own kind of record. */
export function planTables<Plan extends PlanState, Simulation extends SimulationState>() {
  return { plans: planVersions as Table<Plan>, simulations: planSimulations as Table<Simulation> };
}

/** The state in which the project's next version starts. */
export function nextDraft(records: ProjectRecords): PlanState {
  return { version: records.all(planVersions).length + 1, status: 'draft', approvalStatus: 'not_submitted' };
}

export function activePlan(records: ProjectRecords): (PlanState & Stamp) | undefined {
  return records.where(planVersions, { status: 'active' })[0];
}

export function validatePlan({ records, id }: ProjectCall): PlanState {
  const plan = records.find(planVersions, id);
  ensure(plan.status === 'draft', '只有草稿制度可以验证');
  plan.status = 'validated';
  return plan;
}

/** Refuses unless the version is validated and not yet submitted. */
export function checkOpen({ status, approvalStatus }: PlanState, step: string): void {
  ensure(status === 'validated' && approvalStatus === 'not_submitted', `只有已验证且未提交的制度可以${step}`);
}

export function submitPlan({ records, id }: ProjectCall): PlanState {
  const plan = records.find(planVersions, id);
  checkOpen(plan, '提交审批');
  ensure(records.where(planSimulations, { planVersionId: id }).at(-1)?.passed, '最近一次试算通过后才能提交审批');
  plan.approvalStatus = 'pending';
  return plan;
}

/** One rejection ends the review; two approvals, by two people, complete it. */
export function reviewPlan({ records, id, member }: ProjectCall, review: Review): Approval {
  const plan = records.find(planVersions, id);
  const earlier = records.where(planApprovals, { planVersionId: id });
  ensure(plan.approvalStatus === 'pending', '该制度不在审批中');
  ensure(!earlier.some(({ stage }) => stage === review.stage), '该阶段已经审批');
  ensure(!earlier.some(({ reviewer }) => reviewer === member.user.id), '财务与合规审批必须由不同成员完成');
  if (review.decision === 'REJECTED') plan.approvalStatus = 'rejected';
  else if (earlier.length > 0) plan.approvalStatus = 'approved';
  return records.add(planApprovals, { ...review, planVersionId: id, reviewer: member.user.id });
}

/** The version that was active until now retires. */
export function activatePlan({ records, id }: ProjectCall): PlanState {
  const plan = records.find(planVersions, id);
  ensure(plan.status === 'validated' && plan.approvalStatus === 'approved', '只有通过双审批的制度可以激活');
  const previous = activePlan(records);
  if (previous) previous.status = 'retired';
  plan.status = 'active';
  return plan;
}
