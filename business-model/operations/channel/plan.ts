/*
 * Turns a project's configuration into a new channel plan and describes to the shared plan screens
 * how channel plans are handled. Percent-like settings are converted to basis points once, and the
 * tiers are derived from the converted rebate pool. The model object then ties together
 * permissions, texts and API calls, and both the plan page and the settlement steps use it. Other
 * channel forms come here for the id of the plan they file under.
 */
import { api } from '../../api/api.ts';
import type { NewChannelPlanVersion } from '../../api/operations/channel.ts';
import type { ChannelPlanVersion, ChannelSimulation, ChannelTier } from '../../domain/channel.ts';
import { latestPlan } from '../../domain/commercial-plan.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import { toBps } from '../../kit/entries.ts';
import { formatBps } from '../../kit/format.ts';
import { money, PLAN_CURRENCY, rate } from '../commercial/format.ts';
import type { PlanModel } from '../commercial/plan-model.ts';
import { required } from '../commercial/workspace.ts';
import type { ChannelSnapshot } from './snapshot.ts';

/**
 * Indexed by tier position. Tiers beyond the eighth get an undefined name.
 */
const TIER_NAMES = ['注册伙伴', '授权伙伴', '金牌伙伴', '战略伙伴', '钻石伙伴', '全国伙伴', '全球伙伴', '旗舰伙伴'];

/** Divides the rebate pool among five kinds of rebate; each higher tier asks for more revenue and pays a little more. */
export function defaultTiers(count: number, poolBps: number): ChannelTier[] {
  // Rounds down to whole basis points: 55 percent of a pool of 1010 is 555.5 and gives 555. The
  // shares used below are 55, 10, 10, 5 and 10, which is 90 percent of the pool before the rise
  // per tier.
  const ofPool = (percent: number) => Math.floor((poolBps * percent) / 100);
  // With a pool of 1500, the third tier has index 2: it asks for 1,000,000 in minor units and pays
  // a volume rebate of 825 + 50 = 875.
  return Array.from({ length: count }, (_, index) => ({
    code: `TIER_${index + 1}`,
    name: TIER_NAMES[index],
    order: index + 1,
    eligibleRevenueMinMinor: index * 500_000,
    volumeRebateBps: ofPool(55) + index * 25,
    growthTargetBps: 1000,
    growthRebateBps: ofPool(10),
    productMixTargetBps: 3000,
    productMixRebateBps: ofPool(10),
    certificationRebateBps: ofPool(5),
    collectionThresholdBps: 8000,
    collectionRebateBps: ofPool(10),
  }));
}

export function newChannelPlan(project: Project, name: string, validFrom: string): NewChannelPlanVersion {
  const { config } = project;
  // Kept in a variable because the rate is needed three times: as the pool itself, in the payout
  // ceiling and for the tiers. A pool of 1500 and an MDF rate of 300 give a ceiling of 1800.
  const rebatePoolRateBps = toBps(Number(config.rebatePoolRate));
  const mdfRateBps = toBps(Number(config.mdfRate));
  return {
    ...scopeOf(project),
    name,
    currency: PLAN_CURRENCY,
    validFrom,
    dealProtectionDays: Number(config.dealProtectionDays),
    baseDiscountRateBps: toBps(Number(config.baseDiscountRate)),
    rebatePoolRateBps,
    mdfRateBps,
    sellOutRequired: Boolean(config.sellOutRequired),
    regionalExclusivity: Boolean(config.regionalExclusivity),
    maximumPayoutBps: rebatePoolRateBps + mdfRateBps,
    tiers: defaultTiers(Number(config.partnerTierCount), rebatePoolRateBps),
  };
}

/** The version that new partners, authorisations and deals are filed under. */
export function filingPlanId({ plans }: ChannelSnapshot): string {
  // Takes the latest plan whatever its status. Callers that create a party first should ask for
  // this id before doing so.
  return required(latestPlan(plans), '请先创建渠道制度').id;
}

/**
 * FINANCE and COMPLIANCE are keys in both permissions and comments, so the two must stay in step
 * when a review role is added or renamed.
 */
export const channelPlanModel: PlanModel<ChannelPlanVersion, ChannelSimulation> = {
  title: '渠道制度治理',
  caption: '试算、财务、合规和激活均绑定实名角色。',
  defaultName: '渠道返利制度',
  nameRequired: false,
  emptyList: '尚未创建可执行渠道制度。',
  permissions: {
    manage: 'channel.plan.manage',
    settle: 'channel.settlement.calculate',
    FINANCE: 'channel.plan.finance.review',
    COMPLIANCE: 'channel.plan.compliance.review',
  },
  comments: { FINANCE: '渠道预算与拨出门槛通过', COMPLIANCE: '授权、价格和返利边界通过' },
  successes: {
    create: '渠道制度已创建并验证',
    simulate: '渠道沙箱试算完成',
    activate: '渠道制度已激活',
    trial: '渠道试算完成',
    settle: '渠道返利结算完成',
  },
  // The screen supplies just the name and start date. The remaining terms come from the project's
  // configuration.
  create: (project, name, validFrom) => api.createChannelPlanVersion(newChannelPlan(project, name, validFrom)),
  operations: {
    validate: api.validateChannelPlanVersion,
    simulate: api.simulateChannelPlanVersion,
    submit: api.submitChannelPlanVersion,
    review: api.reviewChannelPlanVersion,
    activate: api.activateChannelPlanVersion,
    settle: api.calculateChannelSettlement,
  },
  describePlan: (plan) => `${plan.currency} · 返利池 ${rate(plan.rebatePoolRateBps)} · MDF ${rate(plan.mdfRateBps)}`,
  describeSimulation: (simulation) =>
    [
      `收入 ${money(simulation.eligibleRevenueMinor)}`,
      `返利 ${money(simulation.payableRebateMinor)}`,
      `MDF ${money(simulation.payableMdfMinor)}`,
      `拨出 ${formatBps(simulation.payoutBps)}`,
    ].join(' · '),
};
