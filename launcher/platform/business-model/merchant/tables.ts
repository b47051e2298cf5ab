/*
 * Defines the record shapes of the merchant model and the tables that hold them. Most shapes join
 * a domain type with the body of the request that creates the record, or add links and amounts
 * kept beside it. `transactionId` ties lots, settlement entries and refunds to a payment, and
 * `settlementRunId` ties an entry to its run.
 */
import type {
  NewMerchantAccount,
  NewMerchantPlanVersion,
  NewMerchantTransaction,
  NewPointRedemption,
} from '#business-model/api/operations/merchant.ts';
import type {
  MerchantAccount,
  MerchantBdProfile,
  MerchantClawback,
  MerchantLiabilityEntry,
  MerchantPayable,
  MerchantPointLot,
  MerchantRefund,
  MerchantRegionContract,
  MerchantSettlementEntry,
  MerchantSimulation,
  MerchantTransaction,
} from '#business-model/domain/merchant.ts';
import type { PlanState } from '#business-model/domain/plan-versions.ts';
import type { Unscoped } from '../frame/routes.ts';
import { defineTable } from '../frame/store.ts';
import { planTables } from '../plans/lifecycle.ts';

/**
 * Joins the review state that the shared plan steps change with the terms given when the version
 * was created.
 */
export type MerchantPlan = PlanState & Unscoped<NewMerchantPlanVersion>;

export interface Account extends MerchantAccount, Unscoped<NewMerchantAccount> {
  /** The first valid payment. */
  activatedBy?: string;
}

export interface Payment extends MerchantTransaction, Unscoped<NewMerchantTransaction> {
  /** The merchant's concession and the platform's subsidy, which stand behind the payment's points. */
  pointFundingMinor: number;
}

export interface Lot extends MerchantPointLot {
  /**
   * Links the points to the payment behind them.
   */
  transactionId: string;
  /** What one point is expected to cost. */
  unitCostMinor: number;
  /** Spent points whose payment was then refunded. */
  owedPoints: number;
}

interface Payable extends MerchantPayable {
  kind: 'TRANSACTION' | 'POINT_REDEMPTION' | 'REFUND_REVERSAL';
  merchantPartyId: string;
}

/**
 * `paymentMinor` is stored as a number of its own, so a later refund on the payment leaves the
 * settled figure as it was.
 */
export interface SettlementEntry extends MerchantSettlementEntry {
  settlementRunId: string;
  transactionId: string;
  /** What was left of the payment when it was settled. */
  paymentMinor: number;
}

/**
 * This is the shared plan table under a merchant type, not a second table. The lifecycle steps
 * read and change these same rows, so a separate definition here would hide merchant plans from
 * them.
 */
export const { plans } = planTables<MerchantPlan, MerchantSimulation>();
export const regions = defineTable<MerchantRegionContract>('region', '区域合约');
export const bdProfiles = defineTable<MerchantBdProfile>('bd', 'BD 服务关系');
export const accounts = defineTable<Account>('account', '商户账户');
export const payments = defineTable<Payment>('payment', '支付交易');
export const lots = defineTable<Lot>('lot', '积分批次');
export const liabilities = defineTable<MerchantLiabilityEntry>('liability', '积分流水');
/**
 * `valueMinor` is kept beside the request's fields.
 */
export const redemptions = defineTable<Unscoped<NewPointRedemption> & { valueMinor: number }>('redemption', '积分核销');
export const payables = defineTable<Payable>('payable', '商户应付');
export const settlementEntries = defineTable<SettlementEntry>('entry', '结算明细');
export const refunds = defineTable<MerchantRefund & { transactionId: string }>('refund', '退款');
export const clawbacks = defineTable<MerchantClawback & { beneficiaryPartyId: string }>('clawback', '收益追缴');
