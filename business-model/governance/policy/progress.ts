/*
 * Decides where a policy version stands: what evidence counts for it, which steps may be taken
 * next and how its progress is shown. `dossierOf` reduces the full record lists to one version's
 * newest evidence; the step and progress functions then work on that dossier alone. Everything is
 * computed without side effects, so buttons and progress strip follow from the same facts.
 */
import { awaitsActivation, isOpen, ofVersion, type PlanApproval } from '../../domain/plan-versions.ts';
import type { CoverageAcceptance, PlanSimulation, PolicyPreflight, PolicyVersion } from '../../domain/policies.ts';
import type { ApprovalLabels, ProgressStep, StatusLabels } from '../shared/pipeline.tsx';

export const statusLabels: StatusLabels = { draft: '草稿', validated: '已验证', active: '治理生效', retired: '已停用' };

export const approvalLabels: ApprovalLabels = {
  not_submitted: '未提交',
  pending: '双审中',
  approved: '双审通过',
  rejected: '已拒绝',
};

/** Approvals are in the server's order, the others newest first. */
interface PolicyRecords {
  preflights: PolicyPreflight[];
  approvals: PlanApproval[];
  simulations: PlanSimulation[];
  acceptances: CoverageAcceptance[];
}

export type Dossier = ReturnType<typeof dossierOf>;

/** One version with the evidence that has been gathered for it. */
export function dossierOf(plan: PolicyVersion, records: PolicyRecords) {
  const preflights = ofVersion(plan, records.preflights);
  const simulations = ofVersion(plan, records.simulations);
  // Relies on the newest-first order; were it reversed, the oldest run would decide the steps.
  const [simulation] = simulations;
  // Just the newest acceptance is compared. If it refers to simulation 1 and simulation 2 has
  // since been run, the dossier has no acceptance.
  const [acceptance] = ofVersion(plan, records.acceptances);
  return {
    plan,
    /** Bound to an execution plan, and so with the sandbox steps. */
    bound: Boolean(plan.executionPlanVersionId),
    approvals: ofVersion(plan, records.approvals),
    preflightCount: preflights.length,
    preflight: preflights[0],
    simulationCount: simulations.length,
    simulation,
    /** A newer simulation makes an acceptance stale. */
    acceptance: simulation && acceptance?.simulationId === simulation.id ? acceptance : undefined,
  };
}

/**
 * A version without coverage data gives undefined, which is not 0, so it counts as not covered.
 */
export function isFullyCovered(plan: PolicyVersion): boolean {
  return plan.executionCoverage?.pendingOperators.length === 0;
}

export function offeredSteps({ plan, bound, preflight, simulation, acceptance }: Dossier) {
  const open = isOpen(plan);
  // Includes the open test, so a closed version is offered neither a sandbox run nor submission,
  // even with a passed preflight.
  const withinBudget = open && Boolean(preflight?.passed);
  const simulated = bound && Boolean(simulation?.passed);
  // Take an open, bound, fully covered and unsubmitted version whose preflight and simulation
  // passed: simulate and coverage are offered, submit is not. Once accepted, coverage goes and
  // submit appears. An unbound version can be submitted on its passed preflight alone.
  return {
    validate: plan.status === 'draft',
    preflight: open && !withinBudget,
    rerunPreflight: open && Boolean(preflight),
    simulate: bound && withinBudget,
    coverage: simulated && isFullyCovered(plan) && plan.approvalStatus === 'not_submitted' && !acceptance,
    submit: withinBudget && (!bound || (simulated && Boolean(acceptance))),
    activate: awaitsActivation(plan),
  };
}

/** Several steps can be current at once. */
export function policyProgress({ plan, bound, preflight, simulation, acceptance }: Dossier): ProgressStep[] {
  const open = isOpen(plan);
  // Unlike in `offeredSteps`, this does not ask whether the version is open, so a finished step
  // stays marked as done after the version closes.
  const withinBudget = Boolean(preflight?.passed);
  const simulated = Boolean(simulation?.passed);
  // A retired version was active before, so its review and activation steps stay done.
  const activated = plan.status === 'active' || plan.status === 'retired';
  const sandboxSteps = [
    { label: '订单级沙箱', done: simulated, current: open && withinBudget && !simulated },
    { label: '算子覆盖验收', done: Boolean(acceptance), current: open && simulated && !acceptance },
  ];
  // An unbound version shows five steps, a bound one seven, with the sandbox pair placed between
  // preflight and review.
  return [
    { label: '冻结版本', done: true, current: plan.status === 'draft' },
    { label: 'Schema 验证', done: plan.status !== 'draft', current: plan.status === 'validated' && !preflight },
    { label: '比例预算预检', done: withinBudget, current: open && !withinBudget },
    ...(bound ? sandboxSteps : []),
    {
      label: '财务与合规双审',
      done: plan.approvalStatus === 'approved' || activated,
      current: plan.approvalStatus === 'pending',
    },
    { label: '治理激活', done: activated, current: awaitsActivation(plan) },
  ];
}
