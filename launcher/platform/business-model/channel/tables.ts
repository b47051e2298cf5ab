/*
 * Defines the record kinds that the channel topic owns. A row type mostly joins the domain's view
 * of a record with the request body it was made from, minus the tenant and project scope. Each
 * table is a key into per-project storage, so code that shares rows must import the same constant;
 * a second definition with the same prefix would start empty.
 */
import type {
  NewChannelAuthorization,
  NewChannelDeal,
  NewChannelMdfClaim,
  NewChannelPartner,
  NewChannelPlanVersion,
  NewChannelSale,
} from '#business-model/api/operations/channel.ts';
import type {
  ChannelAuthorization,
  ChannelDeal,
  ChannelPartner,
  ChannelQuote,
  ChannelRebateEntry,
  ChannelSale,
  ChannelSimulation,
} from '#business-model/domain/channel.ts';
import type { PlanState } from '#business-model/domain/plan-versions.ts';
import type { Unscoped } from '../frame/routes.ts';
import { defineTable } from '../frame/store.ts';
import { planTables } from '../plans/lifecycle.ts';

export type ChannelPlan = PlanState & Unscoped<NewChannelPlanVersion>;
export type Partner = ChannelPartner & Unscoped<NewChannelPartner>;
export type Sale = ChannelSale & Unscoped<NewChannelSale>;

export const { plans } = planTables<ChannelPlan, ChannelSimulation>();
/**
 * The prefix begins the record's id, as in partner_000001, and the noun appears in the refusal for
 * an unknown id.
 */
export const partners = defineTable<Partner>('partner', '渠道伙伴');
export const authorizations = defineTable<ChannelAuthorization & Unscoped<NewChannelAuthorization>>(
  'authorization',
  '渠道授权',
);
export const deals = defineTable<ChannelDeal & Unscoped<NewChannelDeal>>('deal', '报备项目');
export const quotes = defineTable<ChannelQuote>('quote', '项目报价');
export const sales = defineTable<Sale>('sale', '终端销售');
export const mdfClaims = defineTable<Unscoped<NewChannelMdfClaim> & { status: string }>('mdf', 'MDF 申请');
export const rebateEntries = defineTable<ChannelRebateEntry & { settlementRunId: string }>('rebate', '返利明细');
