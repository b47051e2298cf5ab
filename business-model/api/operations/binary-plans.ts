import { command, create, list, type PeriodBounds, type Review, type Scope, step } from '../rows.ts';

export interface ManagementRank {
  code: string;
  name: string;
  /** From 1; the first rank is the lowest. */
  order: number;
  personalPvMin: number;
  directQualifiedMin: number;
  teamPairingMinorMin: number;
  managementGenerationRatesBps: number[];
}

export interface NewBinaryPlanVersion extends Scope {
  name: string;
  currency: string;
  validFrom: string;
  leftRatioUnits: number;
  rightRatioUnits: number;
  pairUnitVolume: number;
  pairingRateBps: number;
  carryForward: boolean;
  positionPeriodCapMinor: number;
  identityPeriodCapMinor: number;
  personalPvMin: number;
  directSponsorRateBps: number;
  sponsorPersonalPvMin: number;
  cultivationGenerationRatesBps: number[];
  cultivationCompression: boolean;
  managementRanks: ManagementRank[];
  managementCompression: boolean;
  identityTotalPeriodCapMinor: number;
  maximumPayoutBps: number;
  carryTransitionPolicy: string;
}

export const binaryPlanOperations = {
  binaryPlanVersions: list('/api/binary/plan-versions'),
  createBinaryPlanVersion: create<NewBinaryPlanVersion>('/api/binary/plan-versions'),
  validateBinaryPlanVersion: step('/api/binary/plan-versions/{planVersionId}/validate'),
  activateBinaryPlanVersion: step('/api/binary/plan-versions/{planVersionId}/activate'),
  simulateBinaryPlanVersion: command<Scope & PeriodBounds>('/api/binary/plan-versions/{planVersionId}/simulate'),
  submitBinaryPlanApproval: step('/api/binary/plan-versions/{planVersionId}/submit-approval'),
  reviewBinaryPlanVersion: command<Scope & Review>('/api/binary/plan-versions/{planVersionId}/reviews'),
  binaryPlanSimulations: list('/api/binary/plan-simulations', 'planVersionId'),
  binaryPlanApprovals: list('/api/binary/plan-approvals', 'planVersionId'),
};
