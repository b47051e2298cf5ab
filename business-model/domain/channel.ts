/*
 * Gives the shapes of the channel business, from plan and partner to deal, quote, sale and rebate.
 * The records point to each other by id: a quote names its deal, a deal names the plan version it
 * belongs to, and partners are known across records by `partnerPartyId`. Amounts are in minor
 * units and rates in basis points.
 */
import type { CommercialPlanVersion, PlanSimulation } from './commercial-plan.ts';

/**
 * Three of the rebates sit next to the target or threshold that goes with them: growth, product
 * mix and collection. Targets and rebates are both in basis points, so they are easily mixed up.
 */
export interface ChannelTier {
  code: string;
  name?: string;
  order: number;
  /**
   * `Min` is the minimum and `Minor` the unit: 500000 stands for 5,000.00 in a currency with two
   * decimals.
   */
  eligibleRevenueMinMinor: number;
  volumeRebateBps: number;
  growthTargetBps: number;
  growthRebateBps: number;
  productMixTargetBps: number;
  productMixRebateBps: number;
  certificationRebateBps: number;
  collectionThresholdBps: number;
  collectionRebateBps: number;
}

export interface ChannelPlanVersion extends CommercialPlanVersion {
  rebatePoolRateBps: number;
  mdfRateBps: number;
  /**
   * May be absent, so readers must cope with a plan that lists no tiers.
   */
  tiers?: ChannelTier[];
}

export interface ChannelSimulation extends PlanSimulation {
  eligibleRevenueMinor: number;
  payableRebateMinor: number;
  payableMdfMinor: number;
  payoutBps: number;
}

/**
 * A territory and a product line together. Authorizations and deals both extend it, so comparing
 * them takes both codes, not the territory alone.
 */
export interface Market {
  territoryCode: string;
  productLineCode: string;
}

export interface ChannelPartner {
  id: string;
  partnerPartyId: string;
  tierCode: string;
  agreementRef: string;
  status: string;
}

/**
 * Names the partner by party id, as `ChannelPartner` does in `partnerPartyId`; its own `id`
 * identifies the authorization, not the partner.
 */
export interface ChannelAuthorization extends Market {
  id: string;
  partnerPartyId: string;
  exclusive: boolean;
  status: string;
}

export interface ChannelDeal extends Market {
  id: string;
  planVersionId: string;
  name: string;
  /** "SUBMITTED", then "PROTECTED", then "QUOTED"; the server knows more. */
  status: string;
  /**
   * Set only for a deal that duplicates another, and then holds the other deal's id.
   */
  duplicateOfDealId?: string;
  /** This and `protectedUntil` come with the approval. */
  partnerShares?: { partnerPartyId: string; role: string }[];
  protectedUntil?: string;
}

export interface ChannelQuote {
  id: string;
  dealId: string;
  partnerPartyId: string;
  currency: string;
  listPriceMinor: number;
  invoicePriceMinor: number;
  floorPriceMinor: number;
  /** The invoice price lies below the floor. */
  floorException: boolean;
}

export interface ChannelSale {
  netRevenueMinor: number;
  returnedMinor: number;
}

/**
 * Keeps the raw rebate, the loss to the budget cap and the payable amount apart, so that a reduced
 * payout can be explained.
 */
export interface ChannelRebateEntry {
  id: string;
  partnerPartyId: string;
  tierCode: string;
  eligibleRevenueMinor: number;
  rawRebateMinor: number;
  budgetCapLossMinor: number;
  payableRebateMinor: number;
}
