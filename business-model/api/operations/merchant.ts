/*
 * Describes the request bodies of the merchant model and binds them to routes for regions, BD
 * profiles, merchant accounts, transactions, points and settlement. The plan operations come from
 * `commercialPlanRows` under the merchant root. The bodies build on one another by id: a BD
 * profile needs a region contract, and a merchant account needs a region contract and a BD party.
 */
import type { Evidence, Scope } from '../../domain/common-fields.ts';
import type {
  MerchantAccount,
  MerchantBdProfile,
  MerchantClawback,
  MerchantLiabilityEntry,
  MerchantPayable,
  MerchantPlanVersion,
  MerchantPointEconomics,
  MerchantPointLot,
  MerchantRefund,
  MerchantRegionContract,
  MerchantSettlementEntry,
  MerchantSimulation,
  MerchantTransaction,
} from '../../domain/merchant.ts';
import type { ConfigValue } from '../../domain/project.ts';
import { create, list, scopedCommand, send, summary } from '../rows.ts';
import { commercialPlanRows, type NewCommercialPlanVersion } from './commercial-plans.ts';

/**
 * Adds the merchant terms to the shared plan fields. All but `settlementCycle` are required, so a
 * term that is not used has to be sent as 0 or false.
 */
export interface NewMerchantPlanVersion extends NewCommercialPlanVersion {
  merchantConcessionRateBps: number;
  pointLiabilityCoverageBps: number;
  regionalShareRateBps: number;
  bdActivationRewardMinor: number;
  pointExpiryDays: number;
  refundClawback: boolean;
  settlementCycle?: ConfigValue;
  serviceFeeRateBps: number;
  paymentCostRateBps: number;
  riskReserveRateBps: number;
  platformSubsidyRateBps: number;
  pointIssueRateBps: number;
  expectedCostPerPointMinor: number;
  redemptionValuePerPointMinor: number;
  orderRedemptionCapBps: number;
  merchantAcceptanceCapBps: number;
  bdServiceShareBps: number;
  bdRetentionDays: number;
  bdRetentionRewardMinor: number;
}

/**
 * Used by regions and BD profiles. A merchant account has an `agreementRef` as well, but no
 * validity dates.
 */
interface Agreement {
  agreementRef: string;
  validFrom: string;
  validUntil: string;
}

/**
 * `shareRateBps` belongs to this region and is separate from the plan's `regionalShareRateBps`;
 * nothing here derives one from the other.
 */
export interface NewMerchantRegion extends Scope, Agreement, Evidence {
  planVersionId: string;
  regionPartyId: string;
  territoryCode: string;
  exclusive: boolean;
  shareRateBps: number;
  serviceRequirements: string[];
  depositMinor: number;
}

/**
 * Names neither a plan version nor evidence, unlike the bodies for regions and accounts.
 */
export interface NewMerchantBdProfile extends Scope, Agreement {
  bdPartyId: string;
  regionContractId: string;
}

/**
 * `bdPartyId` refers to the party, not to the id of its BD profile, whereas the region is named by
 * its contract.
 */
export interface NewMerchantAccount extends Scope, Evidence {
  planVersionId: string;
  merchantPartyId: string;
  regionContractId: string;
  bdPartyId: string;
  legalName: string;
  businessAddress: string;
  concessionRateBps: number;
  agreementRef: string;
}

/**
 * What a transaction and a point redemption have in common: both parties, the time, the plan
 * version and an external reference.
 */
interface Purchase extends Scope {
  planVersionId: string;
  externalRef: string;
  merchantPartyId: string;
  consumerPartyId: string;
  occurredAt: string;
}

/**
 * Device and payment instrument are expected as hashes already; nothing here computes them, so raw
 * values must not be passed in.
 */
export interface NewMerchantTransaction extends Purchase, Evidence {
  currency: string;
  grossAmountMinor: number;
  deviceHash: string;
  paymentInstrumentHash: string;
}

/**
 * Has no currency, unlike a transaction. The amount and the points are sent side by side, with no
 * conversion between them here.
 */
export interface NewPointRedemption extends Purchase {
  purchaseAmountMinor: number;
  points: number;
}

const plans = commercialPlanRows<NewMerchantPlanVersion, MerchantPlanVersion, MerchantSimulation>('/api/merchant');

/**
 * A refund called with "t", "p", "x", 5, "r" and ["e"] puts "x" in the path and the rest in the
 * body under the listed names.
 */
export const merchantOperations = {
  merchantPlanVersions: plans.versions,
  createMerchantPlanVersion: plans.create,
  validateMerchantPlanVersion: plans.validate,
  simulateMerchantPlanVersion: plans.simulate,
  merchantPlanSimulations: plans.simulations,
  submitMerchantPlanVersion: plans.submit,
  reviewMerchantPlanVersion: plans.review,
  merchantPlanApprovals: plans.approvals,
  activateMerchantPlanVersion: plans.activate,
  calculateMerchantSettlement: plans.settle,

  merchantRegions: list<MerchantRegionContract>('/api/merchant/regions'),
  createMerchantRegion: create<NewMerchantRegion>('/api/merchant/regions'),
  merchantBdProfiles: list<MerchantBdProfile>('/api/merchant/bd-profiles'),
  createMerchantBdProfile: create<NewMerchantBdProfile>('/api/merchant/bd-profiles'),
  merchantAccounts: list<MerchantAccount>('/api/merchant/accounts'),
  onboardMerchantAccount: create<NewMerchantAccount>('/api/merchant/accounts'),

  merchantTransactions: list<MerchantTransaction>('/api/merchant/transactions'),
  recordMerchantTransaction: create<NewMerchantTransaction>('/api/merchant/transactions'),
  refundMerchantTransaction: scopedCommand<[number, string, string[]]>(
    '/api/merchant/transactions/{transactionId}/refunds',
    'amountMinor',
    'reason',
    'evidenceRefs',
  ),

  merchantPointLots: list<MerchantPointLot>('/api/merchant/point-lots', 'consumerPartyId'),
  merchantPointLiabilityLedger: list<MerchantLiabilityEntry>('/api/merchant/point-liability-ledger', 'consumerPartyId'),
  merchantPointEconomics: summary<MerchantPointEconomics>('/api/merchant/point-economics'),
  redeemMerchantPoints: create<NewPointRedemption>('/api/merchant/point-redemptions'),
  merchantPointRedemptions: list('/api/merchant/point-redemptions'),
  // Names no consumer or lot: the request covers the project as a whole. The cut-off is the
  // caller's `asOf`, not the local clock.
  expireMerchantPoints: (tenantId: string, projectId: string, asOf: string) =>
    send('POST', '/api/merchant/point-expirations', { tenantId, projectId, asOf }),

  merchantPayables: list<MerchantPayable>('/api/merchant/payables', 'merchantPartyId'),
  merchantSettlementEntries: list<MerchantSettlementEntry>('/api/merchant/settlement-entries', 'settlementRunId'),
  merchantRefunds: list<MerchantRefund>('/api/merchant/refunds'),
  merchantClawbacks: list<MerchantClawback>('/api/merchant/clawbacks'),
};
