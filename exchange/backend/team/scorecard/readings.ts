/*
 * Measures one period: a function per metric turns the period's figures into a raw value, a text,
 * a status and an unlimited score. The functions keep no state and depend on their argument alone,
 * so the scorecard can run the same one on the current and the previous period and compare the
 * results. Status and score are worked out separately, so moving a status bound leaves the score
 * as it was.
 */
import { money } from '../../domain/money.ts';
import { oneDecimal, percentage } from '../figures.ts';
import type { PeriodFigures } from './period-figures.ts';

export type MetricStatus = 'HEALTHY' | 'WATCH' | 'ACTION';

/** One metric of one period. */
export interface Reading {
  /**
   * In the metric's own unit: cents for amounts, percent for rates, otherwise a count. The trend
   * subtracts two of these, so the unit must not differ between periods.
   */
  value: number;
  display: string;
  status: MetricStatus;
  /** Not yet rounded or limited. */
  score: number;
  evidence: string;
}

function statusOf(healthy: boolean, watch: boolean): MetricStatus {
  if (healthy) return 'HEALTHY';
  return watch ? 'WATCH' : 'ACTION';
}

/**
 * Both bounds are inclusive and the healthy one is tested first. With 75 and 55, a rate of 75 is
 * HEALTHY, 55 is WATCH and 54.9 is ACTION.
 */
const atLeast = (value: number, healthy: number, watch: number) => statusOf(value >= healthy, value >= watch);
/**
 * Here less is better, so the healthy bound is the lower one: with 45 and 65, 45 is HEALTHY and 65
 * still WATCH.
 */
const atMost = (value: number, healthy: number, watch: number) => statusOf(value <= healthy, value <= watch);

/** The leader console takes the number back out of this text, so it has no grouping and no space. */
export const yuan = (cents: number) => `¥${money(Math.round(cents))}`;

const amount = (cents: number) => ({ value: cents, display: yuan(cents) });
const percent = (value: number) => ({ value, display: `${value}%` });

/**
 * Rounded up to whole people: 11 members give 7.7, so 8 must be active.
 */
export const activeTarget = ({ memberCount }: PeriodFigures) => Math.ceil(0.7 * memberCount);
export const productivityTarget = ({ plan }: PeriodFigures) => 3 * plan.active_min_pv_cents;

/** How each metric is measured. */
export const READINGS = {
  PV: ({ personalVolume, plan: { active_min_pv_cents: threshold } }) => ({
    ...amount(personalVolume),
    status: atLeast(personalVolume, threshold, threshold / 2),
    score: percentage(personalVolume, Math.max(threshold, 1)),
    evidence: `活跃门槛 ${yuan(threshold)}`,
  }),
  // Has no threshold to meet. Status and score are constants, so a change in group volume shows
  // only in the trend.
  GV: ({ groupVolume, memberCount }) => ({
    ...amount(groupVolume),
    status: 'HEALTHY',
    score: 88,
    evidence: `${memberCount} 人完整网体`,
  }),
  // With 11 members, 8 active are HEALTHY, 6 are WATCH, and the score is measured against 9.
  ACTIVE: (figures) => {
    const { activeCount, memberCount } = figures;
    return {
      value: activeCount,
      display: `${activeCount} 人`,
      status: atLeast(activeCount, activeTarget(figures), Math.ceil(0.5 * memberCount)),
      score: percentage(activeCount, Math.ceil(0.8 * memberCount)),
      evidence: `${memberCount} 人中 ${activeCount} 人达标`,
    };
  },
  ACTIVATION: ({ activeCount, memberCount }) => {
    const rate = percentage(activeCount, memberCount);
    const evidence = `活跃 ${activeCount} / 总人数 ${memberCount}`;
    return { ...percent(rate), status: atLeast(rate, 75, 55), score: rate, evidence };
  },
  CONVERSION: ({ funnel }) => {
    const rate = percentage(funnel.converted_count, funnel.contacted_count);
    const evidence = `接触 ${funnel.contacted_count} 人，启动 ${funnel.converted_count} 人`;
    return { ...percent(rate), status: atLeast(rate, 25, 15), score: 3 * rate, evidence };
  },
  RETENTION: ({ funnel }) => {
    const rate = percentage(funnel.retained_count, funnel.previous_active_count);
    return {
      value: rate,
      display: `${rate}% / ${oneDecimal(100 - rate)}%`,
      status: atLeast(rate, 85, 70),
      score: rate,
      evidence: `上期活跃 ${funnel.previous_active_count} 人，留存 ${funnel.retained_count} 人`,
    };
  },
  // Without active members the average is 0 rather than a division by zero, and the status is
  // ACTION even if the target is 0. One active member is enough for WATCH.
  PRODUCTIVITY: (figures) => {
    const { groupVolume, activeCount } = figures;
    const perMember = activeCount ? groupVolume / activeCount : 0;
    const target = productivityTarget(figures);
    return {
      ...amount(perMember),
      status: statusOf(activeCount > 0 && perMember >= target, activeCount > 0),
      score: (perMember / Math.max(target, 1)) * 100,
      evidence: `${activeCount} 位有效活跃成员`,
    };
  },
  REPEAT: ({ funnel }) => {
    const rate = percentage(funnel.repeat_buyer_count, funnel.buying_member_count);
    const evidence = `下单 ${funnel.buying_member_count} 人，重复经营 ${funnel.repeat_buyer_count} 人`;
    return { ...percent(rate), status: atLeast(rate, 60, 40), score: rate, evidence };
  },
  // The weaker of width and depth decides the status: 3 active lines of depth 1 are only WATCH,
  // though they score 95.
  STRUCTURE: ({ activeWidth, depth, legCount }) => ({
    value: activeWidth + depth,
    display: `${activeWidth} 条 / ${depth} 层`,
    status: atLeast(Math.min(activeWidth, depth), 2, 1),
    score: 25 * activeWidth + 20 * depth,
    evidence: `直属 ${legCount} 条，其中 ${activeWidth} 条有效`,
  }),
  LEGS: ({ qualifiedLegCount, legCount }) => ({
    value: qualifiedLegCount,
    display: `${qualifiedLegCount} 条`,
    status: atLeast(qualifiedLegCount, 2, 1),
    score: 40 * qualifiedLegCount,
    evidence: `${legCount} 条直属团队线`,
  }),
  RANK: ({ rankRate, rankQualifiedCount }) => ({
    ...percent(rankRate),
    status: atLeast(rankRate, 20, 10),
    score: 3 * rankRate,
    evidence: `${rankQualifiedCount} 人达到 PV、GV 和直属活跃门槛`,
  }),
  // At the cap the score is 70, at half the cap 85. A cap of 0 scores 0, which avoids dividing by
  // it.
  PAYOUT: ({ payoutRatio, capPercent }) => ({
    ...percent(payoutRatio),
    status: atMost(payoutRatio, capPercent, 1.05 * capPercent),
    score: capPercent ? 100 - (payoutRatio / capPercent) * 30 : 0,
    evidence: `当前封顶 ${capPercent}%`,
  }),
  CONCENTRATION: ({ concentration, topLineShare }) => ({
    ...percent(concentration),
    status: atMost(concentration, 45, 65),
    score: 100 - concentration,
    evidence: `Top 3 占比 ${concentration}%，最大团队线 ${topLineShare}%`,
  }),
} satisfies Record<string, (figures: PeriodFigures) => Reading>;

/**
 * The table is checked with "satisfies" instead of being annotated, which keeps its literal keys.
 * This is therefore a union of the metric ids, not plain string.
 */
export type MetricId = keyof typeof READINGS;
