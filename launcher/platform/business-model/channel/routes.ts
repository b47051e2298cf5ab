/*
 * Declares the channel endpoints: the shape each request body must have, the permission it needs
 * and the handler that answers it. A write route checks the body against its shape, demands the
 * permission and then calls the handler with the project's records. Reads are mostly plain table
 * listings with optional filters. The plan's trial and settlement routes come from a shared
 * factory, which gets the two rebate functions as callbacks.
 */
import {
  anyText,
  evidence,
  flag,
  listOf,
  oneOf,
  optional,
  positive,
  record,
  text,
  time,
  whole,
} from '../frame/readers.ts';
import { listing, read, type Topic, write } from '../frame/routes.ts';
import { commercialPlanRoutes, planBasics } from '../plans/commercial-routes.ts';
import { nextDraft } from '../plans/lifecycle.ts';
import { createQuote, protectDeal, recordSale, registerDeal } from './deals.ts';
import { grantAuthorization, onboardPartner, submitMdfClaim } from './partners.ts';
import { settleRebates, simulateRebates } from './rebates.ts';
import { authorizations, deals, mdfClaims, partners, plans, quotes, rebateEntries, sales } from './tables.ts';

/**
 * Except for the name, a missing member is refused, so a rate that does not apply must be sent as
 * 0. Rates and targets are basis points: 250 means 2.5 %.
 */
const tier = record({
  code: text,
  name: optional(text),
  order: positive,
  eligibleRevenueMinMinor: whole,
  volumeRebateBps: whole,
  growthTargetBps: whole,
  growthRebateBps: whole,
  productMixTargetBps: whole,
  productMixRebateBps: whole,
  certificationRebateBps: whole,
  collectionThresholdBps: whole,
  collectionRebateBps: whole,
});

/**
 * Extends the basics shared with other plans. The plan route spreads nextDraft after the body, so
 * a draft's own members win over anything of the same name that the client sent.
 */
const newPlan = {
  ...planBasics,
  dealProtectionDays: positive,
  baseDiscountRateBps: whole,
  rebatePoolRateBps: whole,
  mdfRateBps: whole,
  sellOutRequired: flag,
  regionalExclusivity: flag,
  tiers: listOf(tier),
};

/**
 * Common to the partner, authorization, deal, quote, sale and claim bodies. The evidence
 * references also reach the audit trail, because dispatch copies them from the raw body.
 */
const filed = { planVersionId: text, partnerPartyId: text, ...evidence };
const market = { territoryCode: text, productLineCode: text };

const newPartner = {
  ...filed,
  tierCode: text,
  agreementRef: text,
  agreementStartsAt: time,
  agreementEndsAt: time,
  certificationExpiresAt: time,
};
/**
 * The text member "evidence" is separate from the evidenceRefs list that comes in through filed; a
 * body must carry both.
 */
const newAuthorization = { ...filed, ...market, exclusive: flag, evidence: text, validFrom: time, validUntil: time };
/**
 * The address may be empty text but may not be left out.
 */
const newDeal = {
  ...filed,
  ...market,
  externalRef: text,
  endCustomerPartyId: text,
  name: text,
  address: anyText,
  expectedPurchaseAt: time,
};
/**
 * The floor price may be 0, while the list price must be above it.
 */
const newQuote = {
  ...filed,
  dealId: text,
  currency: text,
  listPriceMinor: positive,
  baseDiscountBps: whole,
  projectDiscountBps: whole,
  floorPriceMinor: whole,
  validUntil: time,
};
/**
 * There is no member for returns, and a body that sends one is refused as undefined. Collected and
 * strategic revenue decide two of the tier's rebates, and bookedAt decides the period in which the
 * sale counts.
 */
const newSale = {
  ...filed,
  ...market,
  externalRef: text,
  kind: oneOf('SELL_OUT'),
  dealId: text,
  quoteId: text,
  currency: text,
  netRevenueMinor: positive,
  collectedMinor: whole,
  strategicProductRevenueMinor: whole,
  bookedAt: time,
  acceptedAt: time,
};
const newClaim = {
  ...filed,
  campaignName: text,
  campaignStartsAt: time,
  campaignEndsAt: time,
  requestedAmountMinor: positive,
  objective: anyText,
};

/**
 * The approval route takes no evidenceRefs, so its audit event holds an empty list. Trailing names
 * in a listing are query filters: without dealId, the quotes route returns the quotes of all deals
 * in the project.
 */
export const channel: Topic = {
  routes: [
    write('/channel/plan-versions', 'channel.plan.manage', newPlan, ({ records }, body) =>
      records.add(plans, { ...body, ...nextDraft(records) }),
    ),
    ...commercialPlanRoutes({ root: 'channel', plans, simulate: simulateRebates, settle: settleRebates }),
    listing('/channel/partners', partners),
    write('/channel/partners', 'channel.partner.manage', newPartner, onboardPartner),
    listing('/channel/authorizations', authorizations, 'partnerPartyId'),
    write('/channel/authorizations', 'channel.authorization.approve', newAuthorization, grantAuthorization),
    listing('/channel/deals', deals),
    write('/channel/deals', 'channel.deal.register', newDeal, registerDeal),
    write('/channel/deals/:id/approve', 'channel.deal.review', { planVersionId: text, comment: text }, protectDeal),
    listing('/channel/quotes', quotes, 'dealId'),
    write('/channel/quotes', 'channel.quote.approve', newQuote, createQuote),
    listing('/channel/sales', sales),
    write('/channel/sales', 'channel.sale.record', newSale, recordSale),
    listing('/channel/mdf-claims', mdfClaims),
    write('/channel/mdf-claims', 'channel.mdf.submit', newClaim, submitMdfClaim),
    listing('/channel/rebate-entries', rebateEntries, 'settlementRunId'),
    // Only a return leads to a clawback, and no screen records one.
    read('/channel/clawbacks', () => []),
  ],
};
