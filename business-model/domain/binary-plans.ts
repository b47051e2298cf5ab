/*
 * Describes the data of a binary plan in three stages: the terms that someone sets, the frozen
 * version that carries them, and the figures of a simulation run. The types hold data only, so
 * limits and gates named here are enforced by whoever reads them. Fields ending in `Bps` are basis
 * points, where 10000 is 100 %, and fields ending in `Minor` are amounts in the smallest currency
 * unit.
 */
import type { FrozenVersion, PayoutGate } from './plan-versions.ts';

export interface ManagementRank {
  code: string;
  name: string;
  /** From 1; the first rank is the lowest. */
  order: number;
  personalPvMin: number;
  directQualifiedMin: number;
  teamPairingMinorMin: number;
  /**
   * Basis points, so an entry of 250 means 2.5 %.
   */
  managementGenerationRatesBps: number[];
}

/** What becomes of the volume that the previous version left unmatched. */
export type CarryTransitionPolicy = 'RESET' | 'MIGRATE';

/** What a binary plan version freezes. */
export interface BinaryPlanTerms {
  name: string;
  currency: string;
  validFrom: string;
  /**
   * Read together with `rightRatioUnits`: a ratio of 1 : 2 is 1 here and 2 there. Swapping the two
   * reverses which leg a pair uses up faster.
   */
  leftRatioUnits: number;
  rightRatioUnits: number;
  pairUnitVolume: number;
  pairingRateBps: number;
  carryForward: boolean;
  /**
   * Limits pairing for one position. An identity may hold several positions, so this alone doesn't
   * bound what a person earns; `identityTotalPeriodCapMinor` covers the rewards of all kinds
   * together.
   */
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
  carryTransitionPolicy: CarryTransitionPolicy;
}

/**
 * Adds no field of its own: a version is the frozen-version data and the full set of terms side by
 * side, so a new term belongs in `BinaryPlanTerms`.
 */
export interface BinaryPlanVersion extends FrozenVersion, BinaryPlanTerms {}

/**
 * `payoutBps` has the same unit as the plan's `maximumPayoutBps`, so the two compare directly:
 * 5200 against a maximum of 5000 is too high by 2 percentage points.
 */
export interface BinaryPlanSimulation extends PayoutGate {
  payoutBps: number;
  pairingRewardBasis: number;
  totalEarningsMinor: number;
  totalConsumedBv: number;
  createdAt: string;
}
