import type { Review } from './common-fields.ts';

export type PlanStatus = 'draft' | 'validated' | 'active' | 'retired';
export type ApprovalStatus = 'not_submitted' | 'pending' | 'approved' | 'rejected';

/** Where a plan version stands, whatever its model type. */
export interface PlanState {
  /** Its number within the project, from 1. */
  version: number;
  status: PlanStatus;
  approvalStatus: ApprovalStatus;
}

/** A version that froze one revision of its project. It is never edited: a change is a new version. */
export interface FrozenVersion extends PlanState {
  id: string;
  name: string;
  projectRevision: number;
  validFrom: string;
  createdAt: string;
}

export interface PlanApproval extends Review {
  planVersionId: string;
  reviewer: string;
  createdAt: string;
}

/** The verdict of comparing a payout rate with the version's limit. */
export interface PayoutGate {
  planVersionId: string;
  passed: boolean;
  maximumPayoutBps: number;
  warnings: string[];
}

/** A copy with the highest number first. */
export function byVersion<Plan extends { version: number }>(plans: readonly Plan[]): Plan[] {
  return [...plans].sort((a, b) => b.version - a.version);
}

/** Validated and not yet submitted: the evidence for its review can still be gathered. */
export function isOpen(plan: PlanState): boolean {
  return plan.status === 'validated' && plan.approvalStatus === 'not_submitted';
}

export function awaitsActivation(plan: PlanState): boolean {
  return plan.status === 'validated' && plan.approvalStatus === 'approved';
}

/** The records that belong to one version, in the order given. */
export function ofVersion<Row extends { planVersionId: string }>(plan: { id: string }, rows: readonly Row[]): Row[] {
  return rows.filter((row) => row.planVersionId === plan.id);
}
