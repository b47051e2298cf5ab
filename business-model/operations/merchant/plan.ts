import { api } from '../../api/api.ts';
import type { NewMerchantPlanVersion } from '../../api/operations/merchant.ts';
import type { MerchantPlanVersion, MerchantSimulation } from '../../domain/merchant.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import { toBps } from '../../kit/entries.ts';
import { money, PLAN_CURRENCY, rate } from '../commercial/format.ts';
import type { PlanModel } from '../commercial/plan-model.ts';
import { wholePercent } from './snapshot.ts';

/** The project's parameters, and the unit economics that are the same for every version. */
export function newMerchantPlan(project: Project, name: string, validFrom: string): NewMerchantPlanVersion {
  const { config } = project;
  const merchantConcessionRateBps = toBps(Number(config.merchantConcessionRate));
  const regionalShareRateBps = toBps(Number(config.regionalShareRate));
  const bdActivationRewardMinor = Number(config.bdActivationReward);
  return {
    ...scopeOf(project),
    name,
    currency: PLAN_CURRENCY,
    validFrom,
    merchantConcessionRateBps,
    pointLiabilityCoverageBps: toBps(Number(config.pointLiabilityCoverage)),
    regionalShareRateBps,
    bdActivationRewardMinor,
    pointExpiryDays: Number(config.pointExpiryDays),
    refundClawback: Boolean(config.refundClawback),
    settlementCycle: config.settlementCycle,
    serviceFeeRateBps: 1000,
    paymentCostRateBps: 200,
    riskReserveRateBps: 100,
    platformSubsidyRateBps: 100,
    pointIssueRateBps: merchantConcessionRateBps,
    expectedCostPerPointMinor: 1,
    redemptionValuePerPointMinor: 1,
    orderRedemptionCapBps: 3000,
    merchantAcceptanceCapBps: 2000,
    bdServiceShareBps: 500,
    bdRetentionDays: 30,
    bdRetentionRewardMinor: Math.floor(bdActivationRewardMinor / 2),
    maximumPayoutBps: regionalShareRateBps + 2000,
  };
}

export const merchantPlanModel: PlanModel<MerchantPlanVersion, MerchantSimulation> = {
  title: '商户积分制度治理',
  caption: '单位经济、积分覆盖、拨出上限与双审批同时冻结。',
  defaultName: '区域商户积分制度',
  nameRequired: true,
  emptyList: '尚未创建可执行商户积分制度。',
  permissions: {
    manage: 'merchant.plan.manage',
    settle: 'merchant.settlement.calculate',
    FINANCE: 'merchant.plan.finance.review',
    COMPLIANCE: 'merchant.plan.compliance.review',
  },
  comments: { FINANCE: '资金覆盖、应付和预算通过', COMPLIANCE: '消费者权益、退款和积分边界通过' },
  successes: {
    create: '商户积分制度已创建并验证',
    simulate: '商户积分沙箱试算完成',
    activate: '商户积分制度已激活',
    trial: '商户积分试算完成',
    settle: '区域与 BD 结算完成',
  },
  create: (project, name, validFrom) => api.createMerchantPlanVersion(newMerchantPlan(project, name, validFrom)),
  operations: {
    validate: api.validateMerchantPlanVersion,
    simulate: api.simulateMerchantPlanVersion,
    submit: api.submitMerchantPlanVersion,
    review: api.reviewMerchantPlanVersion,
    activate: api.activateMerchantPlanVersion,
    settle: api.calculateMerchantSettlement,
  },
  describePlan: (plan) =>
    [
      `让利 ${rate(plan.merchantConcessionRateBps)}`,
      `覆盖率 ≥ ${rate(plan.pointLiabilityCoverageBps)}`,
      `区域上限 ${rate(plan.regionalShareRateBps)}`,
    ].join(' · '),
  describeSimulation: (simulation) =>
    [
      `平台净收入 ${money(simulation.platformNetRevenueMinor)}`,
      `区域/BD ${money(simulation.totalEarningsMinor)}`,
      `积分覆盖 ${wholePercent(simulation.pointCoverageBps)}`,
    ].join(' · '),
};
