/*
 * Describes the request bodies of the channel model and binds them to routes for partners,
 * authorizations, deals, quotes, sales, MDF claims and rebates. The plan operations come
 * ready-made from `commercialPlanRows`, under the channel root. Later records refer to earlier
 * ones by id: a quote names its deal, and a sale names both deal and quote.
 */
import type {
  ChannelAuthorization,
  ChannelDeal,
  ChannelPartner,
  ChannelPlanVersion,
  ChannelQuote,
  ChannelRebateEntry,
  ChannelSale,
  ChannelSimulation,
  ChannelTier,
  Market,
} from '../../domain/channel.ts';
import type { Evidence, ReviewDecision, Scope } from '../../domain/common-fields.ts';
import { create, fillPath, list, scopedCommand, send } from '../rows.ts';
import { commercialPlanRows, type NewCommercialPlanVersion } from './commercial-plans.ts';

/**
 * Adds the channel terms to the fields that both commercial models share. The tiers are sent
 * inside the version's own body, not by a request of their own.
 */
export interface NewChannelPlanVersion extends NewCommercialPlanVersion {
  dealProtectionDays: number;
  baseDiscountRateBps: number;
  rebatePoolRateBps: number;
  mdfRateBps: number;
  sellOutRequired: boolean;
  regionalExclusivity: boolean;
  tiers: ChannelTier[];
}

/**
 * Base of the six bodies below. A field added here becomes required in every one of those
 * requests.
 */
interface PartnerRecord extends Scope, Evidence {
  planVersionId: string;
  partnerPartyId: string;
}

export interface NewChannelPartner extends PartnerRecord {
  tierCode: string;
  agreementRef: string;
  agreementStartsAt: string;
  agreementEndsAt: string;
  certificationExpiresAt: string;
}

/**
 * `evidence` is a text of its own, in addition to the fields that `Evidence` brings in through
 * `PartnerRecord`.
 */
export interface NewChannelAuthorization extends PartnerRecord, Market {
  exclusive: boolean;
  evidence: string;
  validFrom: string;
  validUntil: string;
}

export interface NewChannelDeal extends PartnerRecord, Market {
  externalRef: string;
  endCustomerPartyId: string;
  name: string;
  address: string;
  expectedPurchaseAt: string;
}

/**
 * The deal is required, so it has to be registered before a quote can be made. `validUntil` may be
 * left out, unlike in an authorization.
 */
export interface NewChannelQuote extends PartnerRecord {
  dealId: string;
  currency: string;
  listPriceMinor: number;
  baseDiscountBps: number;
  projectDiscountBps: number;
  floorPriceMinor: number;
  validUntil?: string;
}

export interface NewChannelSale extends PartnerRecord, Market {
  externalRef: string;
  kind: string;
  dealId: string;
  quoteId: string;
  currency: string;
  netRevenueMinor: number;
  collectedMinor: number;
  strategicProductRevenueMinor: number;
  bookedAt: string;
  acceptedAt: string;
}

/**
 * Carries the requested amount alone; the approved and the verified amounts are sent later, by
 * `reviewChannelMdfClaim` and `verifyChannelMdfClaim`.
 */
export interface NewChannelMdfClaim extends PartnerRecord {
  campaignName: string;
  campaignStartsAt: string;
  campaignEndsAt: string;
  requestedAmountMinor: number;
  objective: string;
}

/**
 * The deal id is the fourth argument, after the plan version, whereas a `scopedCommand` takes its
 * path id third. Called with "t", "p", "v", "d" and "ok", it posts to `deals/d/approve` with
 * `planVersionId` "v".
 */
function approveChannelDeal(
  tenantId: string,
  projectId: string,
  planVersionId: string,
  dealId: string,
  comment: string,
  partnerShares?: object[],
) {
  // When `partnerShares` is left out it is undefined, and JSON drops the key from the body.
  const body = { tenantId, projectId, planVersionId, comment, partnerShares };
  return send('POST', fillPath('/api/channel/deals/{dealId}/approve', dealId), body);
}

const plans = commercialPlanRows<NewChannelPlanVersion, ChannelPlanVersion, ChannelSimulation>('/api/channel');

/**
 * In the scoped commands each tuple must match the field names in order: for a return, the values
 * 5, "r" and ["e"] after the sale id become `amountMinor`, `reason` and `evidenceRefs`.
 */
export const channelOperations = {
  channelPlanVersions: plans.versions,
  createChannelPlanVersion: plans.create,
  validateChannelPlanVersion: plans.validate,
  simulateChannelPlanVersion: plans.simulate,
  channelPlanSimulations: plans.simulations,
  submitChannelPlanVersion: plans.submit,
  reviewChannelPlanVersion: plans.review,
  channelPlanApprovals: plans.approvals,
  activateChannelPlanVersion: plans.activate,
  calculateChannelSettlement: plans.settle,

  channelPartners: list<ChannelPartner>('/api/channel/partners'),
  onboardChannelPartner: create<NewChannelPartner>('/api/channel/partners'),
  channelAuthorizations: list<ChannelAuthorization>('/api/channel/authorizations', 'partnerPartyId'),
  grantChannelAuthorization: create<NewChannelAuthorization>('/api/channel/authorizations'),
  channelDeals: list<ChannelDeal>('/api/channel/deals'),
  registerChannelDeal: create<NewChannelDeal>('/api/channel/deals'),
  approveChannelDeal,
  channelQuotes: list<ChannelQuote>('/api/channel/quotes', 'dealId'),
  createChannelQuote: create<NewChannelQuote>('/api/channel/quotes'),

  channelSales: list<ChannelSale>('/api/channel/sales'),
  recordChannelSale: create<NewChannelSale>('/api/channel/sales'),
  returnChannelSale: scopedCommand<[number, string, string[]]>(
    '/api/channel/sales/{saleId}/returns',
    'amountMinor',
    'reason',
    'evidenceRefs',
  ),
  channelMdfClaims: list('/api/channel/mdf-claims'),
  submitChannelMdfClaim: create<NewChannelMdfClaim>('/api/channel/mdf-claims'),
  reviewChannelMdfClaim: scopedCommand<[ReviewDecision, number, string[]]>(
    '/api/channel/mdf-claims/{claimId}/review',
    'decision',
    'approvedAmountMinor',
    'evidenceRefs',
  ),
  verifyChannelMdfClaim: scopedCommand<[number, string[]]>(
    '/api/channel/mdf-claims/{claimId}/verify',
    'verifiedAmountMinor',
    'evidenceRefs',
  ),
  channelRebateEntries: list<ChannelRebateEntry>('/api/channel/rebate-entries', 'settlementRunId'),
  channelMdfSettlementEntries: list('/api/channel/mdf-settlement-entries', 'settlementRunId'),
  channelClawbacks: list('/api/channel/clawbacks'),
};
