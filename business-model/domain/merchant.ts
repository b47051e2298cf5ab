/*
 * Gives the shapes of the merchant and points business: plan, regional contract, BD profile,
 * merchant, payment, point lots and the entries that follow from them. A merchant leads to its
 * region in steps: `bdPartyId` names the BD, whose profile holds the `regionContractId`. Amounts
 * are in minor units and rates in basis points, while points are counted in fields of their own.
 */
import type { CommercialPlanVersion, PlanSimulation } from './commercial-plan.ts';

export interface MerchantPlanVersion extends CommercialPlanVersion {
  merchantConcessionRateBps: number;
  pointLiabilityCoverageBps: number;
  /**
   * Basis points, like the contract's own `shareRateBps`: 1500 is 15 %.
   */
  regionalShareRateBps: number;
}

export interface MerchantSimulation extends PlanSimulation {
  platformNetRevenueMinor: number;
  totalEarningsMinor: number;
  pointCoverageBps: number;
}

export interface MerchantRegionContract {
  id: string;
  regionPartyId: string;
  territoryCode: string;
  shareRateBps: number;
  exclusive: boolean;
  status: string;
}

export interface MerchantBdProfile {
  id: string;
  bdPartyId: string;
  /**
   * The `id` of a `MerchantRegionContract`, not the region's party id.
   */
  regionContractId: string;
  agreementRef: string;
  status: string;
}

export interface MerchantAccount {
  id: string;
  merchantPartyId: string;
  bdPartyId: string;
  businessAddress: string;
  /**
   * The merchant's own rate, stored apart from the plan's `merchantConcessionRateBps`; the two can
   * differ.
   */
  concessionRateBps: number;
  /** "ACTIVE" from the first valid payment on. */
  status: string;
}

export interface MerchantTransaction {
  id: string;
  externalRef: string;
  merchantPartyId: string;
  consumerPartyId: string;
  grossAmountMinor: number;
  refundedMinor: number;
  merchantPayableMinor: number;
  platformNetRevenueMinor: number;
  issuedPoints: number;
  deviceHash: string;
  paymentInstrumentHash: string;
  /** "RISK_REVIEW" while the server holds the payment back. */
  status: string;
}

/**
 * Points are tracked by lot because each lot has its own `expiresAt`; one consumer can have
 * several.
 */
export interface MerchantPointLot {
  id: string;
  consumerPartyId: string;
  issuedPoints: number;
  availablePoints: number;
  redeemedPoints: number;
  reversedPoints: number;
  expiresAt: string;
}

export interface MerchantLiabilityEntry {
  id: string;
  kind: string;
  consumerPartyId: string;
  idempotencyKey: string;
  /**
   * A count of points, next to an amount of money in minor units. The two must not be added
   * together.
   */
  points: number;
  amountMinor: number;
}

/**
 * The sign is part of the amount, so a plain sum nets reversals: 9000 and -2000 leave 7000.
 * Subtracting the reversals would count them the wrong way round.
 */
export interface MerchantPayable {
  kind: string;
  /** Negative for a "REFUND_REVERSAL". */
  amountMinor: number;
}

export interface MerchantSettlementEntry {
  id: string;
  beneficiaryPartyId: string;
  kind: string;
  basisAmountMinor: number;
  /** Absent for a fixed incentive. */
  rateBps?: number;
  amountMinor: number;
}

export interface MerchantRefund {
  id: string;
  reason: string;
  amountMinor: number;
  evidenceRefs: string[];
  /** The worth of the payment's points that had been spent before the refund. */
  pointDebtMinor: number;
}

export interface MerchantClawback {
  amountMinor: number;
}

/**
 * Funding and liability are money, whereas coverage is a ratio in basis points, where 10000 means
 * 100 %.
 */
export interface MerchantPointEconomics {
  pointFundingMinor: number;
  pointLiabilityMinor: number;
  pointCoverageBps: number;
}
