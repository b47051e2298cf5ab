// The gates between an active policy version and money in wallets. Amounts are minor units.

import type { Evidence, ReviewDecision } from './common-fields.ts';

/** A plan that the settlement engine can run. The active ones serve as baselines of a shadow run. */
export interface PlanVersion {
  id: string;
  version: number;
  name: string;
  /**
   * Plain text rather than a union, so the compiler does not catch a misspelt status in a
   * comparison.
   */
  status: string;
}

export type BaselineMode = 'APPROVED_SIMULATION' | 'ACTIVE_PLAN';

export interface ShadowRun {
  id: string;
  passed: boolean;
  /**
   * In basis points, like the other Bps fields: 250 stands for 2.5%.
   */
  totalDeltaBps: number;
  maximumTotalDeltaBps: number;
  candidateTotalEarningsMinor: number;
  baselineTotalEarningsMinor: number;
  totalDeltaMinor: number;
  maximumBeneficiaryDeltaMinor: number;
  changedBeneficiaryCount: number;
  beneficiaryCount: number;
  changedEarningKeyCount: number;
  earningKeyCount: number;
  warnings: string[];
}

/** One for each beneficiary and earning code. */
export interface ShadowDifference {
  id: string;
  planVersionId: string;
  shadowRunId: string;
  /**
   * Together with earningCode this identifies the row within its shadow run.
   */
  beneficiaryPartyId: string;
  earningCode: string;
  deltaMinor: number;
  baselineAmountMinor: number;
  candidateAmountMinor: number;
}

export interface SignedReview extends Evidence {
  reviewer: string;
  comment: string;
}

export type ReconciliationDecision = 'ACCEPTED' | 'REJECTED';

export interface ReconciliationReview extends SignedReview {
  id: string;
  shadowRunId: string;
  /**
   * Uses its own pair of outcomes, whereas the review of an execution takes the shared
   * ReviewDecision.
   */
  decision: ReconciliationDecision;
}

export interface RolloutAuthorization {
  id: string;
  shadowRunId: string;
  stage: number;
  /**
   * A share in basis points, so 500 is 5% and 10,000 is the whole.
   */
  trafficBps: number;
  exposureCapMinor: number;
  startsAt: string;
  /** The window excludes its end. */
  endsAt: string;
  reviewer: string;
}

export type ControlAction = 'PAUSE' | 'RESUME' | 'STOP';
export type ControlState = 'ARMED' | 'PAUSED' | 'STOPPED';

export interface RolloutControlEvent {
  /**
   * Holds the state reached, not the action taken, so a reader need not work out what an action
   * led to.
   */
  resultingState: ControlState;
}

export type ExecutionStatus = 'EMPTY' | 'FAILED' | 'RECONCILED' | 'APPROVED' | 'REJECTED' | 'POSTED';

export interface RolloutExecution {
  id: string;
  status: ExecutionStatus;
  /** "MATCHED" when both calculations agree. */
  autoReconciliationStatus: string;
  selectedTotalEarningsMinor: number;
  candidateTotalEarningsMinor: number;
  exposureReservedMinor: number;
  selectedBeneficiaryCount: number;
  eligibleBeneficiaryCount: number;
  selectedPayoutBps: number;
  /**
   * The type does not tie the optional fields to a status, so code that reads them must allow for
   * their absence whatever the status is.
   */
  failureReason?: string;
  formalSettlementRunId?: string;
  postedBy?: string;
  createdAt: string;
}

export interface RolloutExecutionReview extends SignedReview {
  executionId: string;
  decision: ReviewDecision;
}

export interface ExposureEntry {
  kind: 'RESERVE' | 'RELEASE' | 'CONSUME';
  /**
   * Entries of different kinds cannot simply be added up: kind has to be read along with the
   * amount.
   */
  amountMinor: number;
}

export interface RolloutEarningDraft {
  id: string;
  executionId: string;
  beneficiaryPartyId: string;
  earningCode: string;
  amountMinor: number;
}
