/*
 * Works out what the pipeline shows for a plan version: its labels, the state of each step and the
 * one action offered next. Nothing is stored; the results follow from the plan's two statuses and
 * its simulation alone.
 */
import { awaitsActivation, isOpen, type PlanState } from '../../domain/plan-versions.ts';
import type { ApprovalLabels, ProgressStep, StatusLabels } from '../shared/pipeline.tsx';

export const binaryPlanStatusLabels: StatusLabels = {
  draft: '草稿',
  validated: '已验证',
  active: '生效中',
  retired: '已停用',
};

export const binaryApprovalStatusLabels: ApprovalLabels = {
  not_submitted: '未提交',
  pending: '双审中',
  approved: '已批准',
  rejected: '已拒绝',
};

/**
 * A step can be done and current at once: after a simulation the trial step is done, yet stays
 * current while isOpen holds.
 */
export function binaryProgress(plan: PlanState, simulated: boolean): ProgressStep[] {
  const active = plan.status === 'active';
  const approved = plan.approvalStatus === 'approved';
  return [
    { label: '版本草稿', done: true, current: plan.status === 'draft' },
    { label: '规则验证', done: plan.status !== 'draft', current: isOpen(plan) && !simulated },
    { label: '沙箱试算', done: simulated, current: isOpen(plan) && simulated },
    { label: '财务与合规双审', done: approved || active, current: plan.approvalStatus === 'pending' },
    { label: '激活生效', done: active, current: approved && !active },
  ];
}

export type BinaryStep = 'validate' | 'submit' | 'activate';

/** The one step that moves the version on, if any does. */
export function offeredStep(plan: PlanState, latestSimulation?: { passed: boolean }): BinaryStep | undefined {
  // A draft is offered validation and nothing else. When the simulation is missing or has not
  // passed, submission is withheld and awaitsActivation decides.
  if (plan.status === 'draft') return 'validate';
  if (isOpen(plan) && latestSimulation?.passed) return 'submit';
  return awaitsActivation(plan) ? 'activate' : undefined;
}
