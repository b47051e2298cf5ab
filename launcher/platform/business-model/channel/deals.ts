/*
 * Takes a channel deal from registration through protection and quote to the recorded sale. Each
 * step looks up the records of the step before and refuses when they disagree with the request.
 * The deal's status and protection date are changed in place; quotes and sales are added as
 * records of their own.
 */
import type { NewChannelDeal, NewChannelQuote, NewChannelSale } from '#business-model/api/operations/channel.ts';
import { ensure } from '../../refusal.ts';
import { daysAfter, share } from '../frame/figures.ts';
import type { ProjectCall, Unscoped } from '../frame/routes.ts';
import { parties } from '../network/tables.ts';
import { authorizations, deals, plans, quotes, sales } from './tables.ts';

/** A deal for a customer of the same name in the same market counts as a duplicate. */
export function registerDeal({ records }: ProjectCall, body: Unscoped<NewChannelDeal>) {
  const { partnerPartyId, territoryCode, productLineCode } = body;
  const market = { territoryCode, productLineCode };
  const nameOf = (partyId: string) => records.find(parties, partyId).displayName;
  const customer = nameOf(body.endCustomerPartyId);
  records.find(plans, body.planVersionId);
  ensure(records.has(authorizations, { ...market, partnerPartyId }), '伙伴没有该区域与产品线的授权');
  // A duplicate is still registered, with a link to the first match; whether it may be protected
  // is decided in `protectDeal`.
  const original = records.where(deals, market).find((deal) => nameOf(deal.endCustomerPartyId) === customer);
  return records.add(deals, { ...body, status: 'SUBMITTED', duplicateOfDealId: original?.id });
}

export function protectDeal({ records, id, store }: ProjectCall, { planVersionId }: { planVersionId: string }) {
  const deal = records.find(deals, id);
  ensure(deal.status === 'SUBMITTED', '只有待审的报备可以批准保护');
  ensure(deal.planVersionId === planVersionId, '制度版本与报备不一致');
  const original = deal.duplicateOfDealId ? records.find(deals, deal.duplicateOfDealId) : undefined;
  // An original that was never protected, or whose protection has lapsed, does not stand in the
  // way. At the exact end time it still does, which agrees with `createQuote`.
  ensure(!original?.protectedUntil || original.protectedUntil < store.now(), '重复的项目已在保护期内');
  deal.status = 'PROTECTED';
  deal.partnerShares = [{ partnerPartyId: deal.partnerPartyId, role: 'PRIMARY' }];
  deal.protectedUntil = daysAfter(store.now(), records.find(plans, planVersionId).dealProtectionDays);
  return deal;
}

export function createQuote({ records, store }: ProjectCall, body: Unscoped<NewChannelQuote>) {
  const plan = records.find(plans, body.planVersionId);
  const deal = records.find(deals, body.dealId);
  // Both discounts are added and taken off the list price once. For 10,000 with 1000 and 500 bps,
  // the discount is 15% and the invoice price 8,500; with a floor of 9,000 that is an exception
  // and needs two pieces of evidence.
  const discountBps = body.baseDiscountBps + body.projectDiscountBps;
  // Also refuses a deal that was never protected, as it has no end date.
  ensure(deal.protectedUntil && store.now() <= deal.protectedUntil, '项目不在保护期内');
  ensure(body.baseDiscountBps <= plan.baseDiscountRateBps, '基础折扣超过制度上限');
  ensure(discountBps < 10_000, '折扣合计必须低于 100%');
  const invoicePriceMinor = body.listPriceMinor - share(body.listPriceMinor, discountBps);
  const floorException = invoicePriceMinor < body.floorPriceMinor;
  ensure(!floorException || body.evidenceRefs.length >= 2, '低于底价必须提供双重证据');
  // From here on `protectDeal` refuses this deal, since it accepts only submitted ones.
  deal.status = 'QUOTED';
  return records.add(quotes, { ...body, invoicePriceMinor, floorException });
}

export function recordSale({ records }: ProjectCall, body: Unscoped<NewChannelSale>) {
  const quote = records.find(quotes, body.quoteId);
  records.find(plans, body.planVersionId);
  // The sale repeats the deal and partner of its quote, and both must match.
  ensure(quote.dealId === body.dealId && quote.partnerPartyId === body.partnerPartyId, '销售与报价不一致');
  ensure(body.collectedMinor <= body.netRevenueMinor, '回款不能超过终端收入');
  ensure(body.strategicProductRevenueMinor <= body.netRevenueMinor, '战略产品收入不能超过终端收入');
  // The external reference identifies a sale, so sending the same one twice is refused instead of
  // counted twice.
  ensure(!records.has(sales, { externalRef: body.externalRef }), '该销售已经入账');
  return records.add(sales, { ...body, returnedMinor: 0 });
}
