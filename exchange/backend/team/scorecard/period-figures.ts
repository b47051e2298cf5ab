/*
 * Reduces a commission month to the flat set of numbers behind the scorecard, once for the current
 * period and once for the one before. Each exported function packs what differs between the
 * periods into a PeriodSource, and one shared function derives the rest, so both results are built
 * alike and can be compared. Both take their plan from the current month's scheme.
 */
import { countBy } from '../../../shared/lists.ts';
import { queryOne } from '../../db/query.ts';
import { type CommissionMonth, type Qualification, qualify, readCommissionMonth } from '../commission/month.ts';
import { computePayout, type Payout } from '../commission/payout.ts';
import { DEFAULT_DIVIDEND_PLAN, type DividendPlan } from '../commission/plan.ts';
import type { TeamContext } from '../context.ts';
import { percentage, ratePercent, sum } from '../figures.ts';
import type { FunnelCounts, FunnelRow } from '../schema/performance.ts';
import { depthOf, type Scope } from '../scope.ts';
import type { Volumes } from '../volumes.ts';

/** What the thirteen metrics read of one period. Amounts are cents. */
export interface PeriodFigures {
  plan: DividendPlan;
  capPercent: number;
  memberCount: number;
  personalVolume: number;
  groupVolume: number;
  activeCount: number;
  funnel: FunnelCounts;
  legCount: number;
  /** Legs with at least one active member. */
  activeWidth: number;
  /**
   * 0 when the head has nobody below it.
   */
  depth: number;
  qualifiedLegCount: number;
  rankQualifiedCount: number;
  rankRate: number;
  payoutRatio: number;
  concentration: number;
  topLineShare: number;
}

interface PeriodSource {
  period: string;
  volumes: Volumes;
  qualification: Qualification;
  payoutRatio: number;
  /** The share of the members assumed to have converted when the period has no recorded funnel. */
  assumedConversion: number;
}

/**
 * A recorded funnel wins outright and isn't mixed with estimates. Otherwise the counts are made up
 * from the scope: with 8 members, 3 of them active, and an assumed conversion of 0.25, there are
 * 16 contacted, 2 converted, 3 previously active and 2 retained.
 */
function funnelOf({ db }: TeamContext, scope: Scope, source: PeriodSource): FunnelCounts {
  const recorded = queryOne<FunnelRow>(
    db,
    'SELECT * FROM team_operating_funnels WHERE root_member_id = ? AND period_label = ?',
    scope.head.member_id,
    source.period,
  );
  if (recorded) return recorded;
  const activeCount = source.qualification.activeMembers.length;
  const withOrders = (least: number) =>
    countBy(scope.members, (member) => source.volumes.own(member).order_count >= least);
  // The lower bounds of 1 keep the divisors of retention and repeat purchase above zero when
  // nobody is active or has ordered.
  return {
    contacted_count: 2 * scope.members.length,
    converted_count: Math.round(source.assumedConversion * scope.members.length),
    previous_active_count: Math.max(1, activeCount),
    retained_count: Math.max(0, activeCount - 1),
    buying_member_count: Math.max(1, withOrders(1)),
    repeat_buyer_count: withOrders(2),
  };
}

function rankFigures(scope: Scope, plan: DividendPlan, { volumes, qualification }: PeriodSource) {
  // Compares objects, not ids, so the active members must be the very row objects of this scope,
  // or the head would be counted as a candidate.
  const candidates = qualification.activeMembers.filter((member) => member !== scope.head);
  // All three thresholds must hold: own turnover, turnover of the whole branch, and active direct
  // children.
  const qualified = countBy(
    candidates,
    (member) =>
      volumes.own(member).turnover >= plan.rank_min_pv_cents &&
      volumes.branch(member).turnover >= plan.rank_min_gv_cents &&
      countBy(scope.children(member), qualification.isActive) >= plan.rank_min_active_directs,
  );
  return { rankQualifiedCount: qualified, rankRate: percentage(qualified, candidates.length) };
}

function periodFigures(team: TeamContext, { scope, scheme }: CommissionMonth, source: PeriodSource): PeriodFigures {
  const { volumes, qualification } = source;
  const { legs } = qualification;
  const plan = scheme?.plan_config ?? DEFAULT_DIVIDEND_PLAN;
  const groupVolume = volumes.total.turnover;
  // map returns a new array, so the in-place sort leaves scope.members in its order, where the
  // head comes first.
  const largestFirst = scope.members.map((member) => volumes.own(member).turnover).sort((a, b) => b - a);
  // For own volumes of 50, 30, 10 and 10, concentration compares 90 with 100; a scope of fewer
  // than three members uses all of them. The 0 in Math.max covers a scope without legs, where the
  // maximum of nothing would be -Infinity.
  return {
    plan,
    capPercent: scheme ? ratePercent(plan.payout_cap_bp) : 0,
    memberCount: scope.members.length,
    personalVolume: volumes.own(scope.head).turnover,
    groupVolume,
    activeCount: qualification.activeMembers.length,
    funnel: funnelOf(team, scope, source),
    legCount: legs.length,
    activeWidth: countBy(legs, (leg) => leg.activeCount > 0),
    depth: depthOf(scope, scope.head),
    qualifiedLegCount: countBy(legs, (leg) => leg.qualified),
    ...rankFigures(scope, plan, source),
    payoutRatio: source.payoutRatio,
    concentration: percentage(sum(largestFirst.slice(0, 3)), groupVolume),
    topLineShare: percentage(Math.max(0, ...legs.map((leg) => leg.volume)), groupVolume),
  };
}

/** In a month without a scheme nobody is active, since there is no threshold to pass. */
const NOBODY_QUALIFIES = { ...DEFAULT_DIVIDEND_PLAN, active_min_pv_cents: Number.POSITIVE_INFINITY };

export function currentFigures(team: TeamContext, month: CommissionMonth, payout: Payout | undefined): PeriodFigures {
  return periodFigures(team, month, {
    period: month.period,
    volumes: month.current,
    qualification: payout?.qualification ?? qualify(month.scope, month.current, NOBODY_QUALIFIES),
    payoutRatio: payout?.ratio ?? 0,
    assumedConversion: 0.25,
  });
}

/** The month before, up to the same day and under this month's plan. Its payout ratio alone covers the whole month. */
export function previousFigures(team: TeamContext, month: CommissionMonth): PeriodFigures {
  const { scope, scheme, previousPeriod } = month;
  // Needs a second read, since month.previous stops at the same day. If the scheme isn't ACTIVE
  // nothing is replayed and the ratio becomes 0.
  const replayed =
    scheme?.status === 'ACTIVE' ? computePayout(readCommissionMonth(team, scope, previousPeriod), scheme) : undefined;
  return periodFigures(team, month, {
    period: previousPeriod,
    volumes: month.previous,
    qualification: qualify(scope, month.previous, scheme?.plan_config ?? DEFAULT_DIVIDEND_PLAN),
    payoutRatio: replayed?.ratio ?? 0,
    assumedConversion: 0.2,
  });
}
