/*
 * Splits each seller's monthly turnover among the members on its chain and shapes the result into
 * the report a client receives. `allocate` does the arithmetic in cents and must run first,
 * because the view functions read their figures from its `Allocation`. The views group, rank and
 * total the same shares by member and by level, and turn amounts into text only when building
 * their output. The daily trend goes back to the stored ladders with each day's turnover. A month
 * without a scheme skips all this and gets the empty form.
 */
import { ascending, descending, groupBy, indexBy, sorted } from '../../../shared/lists.ts';
import { money, sumOf } from '../../domain/money.ts';
import { moneyTexts, percentage, ratePercent } from '../figures.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import { totalOf } from '../volumes.ts';
import {
  type LadderShare,
  type LadderStep,
  type LadderTotals,
  ladderOf,
  ladderTotals,
  type ShareType,
  type StepPercents,
  type StepRates,
  sharesOf,
  stepAmount,
  stepPercents,
  UPSTREAM_NAME,
} from './ladder.ts';
import type { CommissionMonth } from './month.ts';
import { commissionLevel, levelLabel, levelRate } from './plan.ts';
import type { DividendScheme } from './schemes.ts';

/**
 * Fixed texts sent along with the figures. No calculation reads them, so a change to the ladder's
 * arithmetic has to be repeated here by hand. The cap statement rests on level rates that do not
 * rise with depth: at 1000, 700 and 400 bp for levels 0 to 2, a level 2 seller's chain adds up to
 * 400 + 300 + 300 = 1000 bp, the level 0 rate.
 */
const ALGORITHM = {
  basis_label: '当前自然月个人有效交易额',
  personal_formula: '个人基础分红 = 本人有效交易额 × 本级费率',
  differential_formula: '上级级差分红 = 下级有效交易额 × max(上级费率 − 下一层费率, 0)',
  cap_rule: '同一笔业绩沿完整层级链逐级拆分，个人基础分红、各级正差与上级留存之和不超过 0 级费率。',
  scope_rule: '当前范围外的上级级差不计入可见分红，单列为上级级差留存。',
  rounding_rule: '每位成员、每一级差按分四舍五入后汇总。',
};

/** What one member of the scope earns on the ladder. */
interface LadderEarning {
  member: TeamMemberRow;
  /**
   * Holds the shares above zero, one for each seller the member earns from.
   */
  shares: LadderShare[];
  totals: LadderTotals;
}

/** A month's turnover split along the ladder, in cents. */
export interface Allocation {
  month: CommissionMonth;
  scheme: DividendScheme;
  /** The chain of each member of the scope, by member id. */
  ladders: Map<string, LadderStep[]>;
  /**
   * Sums over every rung, those above the scope included, so `upstream` and `fullPool` cannot be
   * rebuilt from `earnings`.
   */
  totals: LadderTotals;
  /** Highest first. */
  earnings: LadderEarning[];
}

/** Allocates each seller's total of the month, under the month's own scheme or one that is being tried out. */
export function allocate(month: CommissionMonth, scheme: DividendScheme): Allocation {
  const { scope, current } = month;
  // Chains depend on the scheme and the members but not on turnover, so they are built once here
  // and used again for each day of the trend.
  const ladders = new Map(scope.members.map((seller) => [seller.member_id, ladderOf(scope, scheme, seller)]));
  const shares = scope.members.flatMap((seller) =>
    sharesOf(ladders.get(seller.member_id) ?? [], seller, current.own(seller).turnover),
  );
  // Recipients above the scope are indexed too, but the loop below looks up scope members alone;
  // the upstream amounts survive in `totals`.
  const sharesTo = indexBy(shares, ({ step }) => step.recipient.member_id);
  const earnings = scope.members.map((member) => {
    // A rung whose rate difference is 0, or a seller without turnover, leaves a zero share.
    // Dropping it changes no sum but keeps it out of the member's sources and `source_count`.
    const earned = sharesTo(member.member_id).filter(({ amount }) => amount > 0);
    return { member, shares: earned, totals: ladderTotals(earned) };
  });
  // The member id breaks ties between equal totals, which keeps the ranks stable from one call to
  // the next.
  return {
    month,
    scheme,
    ladders,
    totals: ladderTotals(shares),
    earnings: sorted(
      earnings,
      descending(({ totals }) => totals.visible),
      ascending(({ member }) => member.member_id),
    ),
  };
}

interface DividendSource extends StepRates, StepPercents {
  source_member_id: string;
  source_name: string;
  source_level: number;
  source_type: ShareType;
  eligible_turnover: string;
  /**
   * Left out together with the name on a PERSONAL source, where the recipient is the seller and no
   * rung lies below.
   */
  downstream_member_id?: string;
  downstream_name?: string;
  dividend_amount: string;
}

function sourceView({ step, seller, turnover, amount }: LadderShare): DividendSource {
  const { downstream } = step;
  return {
    source_member_id: seller.member_id,
    source_name: seller.member_name,
    source_level: seller.network_level,
    source_type: step.type,
    eligible_turnover: money(turnover),
    ...(downstream && { downstream_member_id: downstream.member_id, downstream_name: downstream.member_name }),
    ...step.rates,
    dividend_amount: money(amount),
    ...stepPercents(step.rates),
  };
}

/**
 * `rank` is passed in because an earning does not know its place; the centre view uses its
 * position in the sorted earnings, counted from 1.
 */
export function dividendMemberView({ month, scheme }: Allocation, earning: LadderEarning, rank: number) {
  const { member, shares, totals } = earning;
  const rateBp = levelRate(scheme, member.network_level);
  // The effective rate is measured against the whole branch, because differential income comes
  // from the turnover of sellers below the member.
  const branchTurnover = month.current.branch(member).turnover;
  const sources = sorted(
    shares,
    descending(({ amount }) => amount),
    ascending(({ seller }) => seller.member_id),
  );
  return {
    member_id: member.member_id,
    member_name: member.member_name,
    member_role: member.member_role,
    network_level: member.network_level,
    region: member.region,
    city: member.city,
    avatar_color: member.avatar_color,
    configured_rate_bp: rateBp,
    eligible_turnover: money(month.current.own(member).turnover),
    branch_eligible_turnover: money(branchTurnover),
    personal_dividend: money(totals.personal),
    differential_dividend: money(totals.differential),
    total_dividend: money(totals.visible),
    sources: sources.map(sourceView),
    configured_rate_percent: ratePercent(rateBp),
    effective_rate: percentage(totals.visible, branchTurnover),
    source_count: sources.length,
    rank,
  };
}

/**
 * Groups by commission level, not network level, so members at depths 3, 4 and 5 share one row. A
 * level without members gets no row.
 */
function levelViews({ month, scheme, totals, earnings }: Allocation) {
  const byLevel = groupBy(earnings, ({ member }) => commissionLevel(member.network_level));
  const levels = [...byLevel].map(([level, group]) => {
    // Counts what the level's members receive, whoever made the sale, whereas the row's
    // `eligible_turnover` is what those members sold themselves. The two therefore need not match
    // the configured rate.
    const earned = ladderTotals(group.flatMap(({ shares }) => shares));
    return {
      level,
      label: levelLabel(level),
      configured_rate_bp: levelRate(scheme, level),
      member_count: group.length,
      eligible_turnover: money(sumOf(group, ({ member }) => month.current.own(member).turnover)),
      personal_dividend: money(earned.personal),
      differential_dividend: money(earned.differential),
      total_dividend: money(earned.visible),
      configured_rate_percent: ratePercent(levelRate(scheme, level)),
      dividend_share: percentage(earned.visible, totals.visible),
    };
  });
  return levels.sort(ascending(({ level }) => level));
}

/**
 * Used for the summary and for each day of the trend, so both carry the same keys.
 */
function dividendAmounts(turnover: number, totals: LadderTotals) {
  return moneyTexts({
    eligible_turnover: turnover,
    personal_dividend: totals.personal,
    differential_dividend: totals.differential,
    visible_dividend: totals.visible,
    upstream_reserved: totals.upstream,
  });
}

/** Each day is allocated and rounded alone, so the days need not add up to the month. */
function trendViews({ month, ladders }: Allocation) {
  return [...month.current.days].map(([date, rows]) => {
    const shares = rows.flatMap(({ member_id, turnover }) => {
      // A row whose member the scope cannot find yields no shares, though its turnover still
      // counts in the day's total.
      const seller = month.scope.find(member_id);
      return seller ? sharesOf(ladders.get(member_id) ?? [], seller, turnover) : [];
    });
    return { stat_date: date, ...dividendAmounts(totalOf(rows).turnover, ladderTotals(shares)) };
  });
}

/** The chain of the deepest seller, which shows the most rungs. */
function sampleView({ month: { scope, current }, scheme }: Allocation) {
  // Picks among members with volumes in the month: the greatest depth wins, and turnover decides
  // between equals. Ids that the scope cannot find drop out through the empty list.
  const [seller] = sorted(
    [...current.byMember.keys()].flatMap((memberId) => scope.find(memberId) ?? []),
    descending((member) => member.network_level),
    descending((member) => current.own(member).turnover),
  );
  if (!seller) return null;
  const { turnover } = current.own(seller);
  // Every rung is listed, even one that pays 0. A recipient above the scope loses its id, name and
  // level, while its rates and amount stay visible so that the steps still add up to the full pool
  // of this seller.
  return {
    seller_id: seller.member_id,
    seller_name: seller.member_name,
    seller_level: seller.network_level,
    eligible_turnover: money(turnover),
    steps: ladderOf(scope, scheme, seller).map((step) => ({
      member_id: step.inScope ? step.recipient.member_id : null,
      member_name: step.inScope ? step.recipient.member_name : UPSTREAM_NAME,
      network_level: step.inScope ? step.recipient.network_level : null,
      visible_in_scope: step.inScope,
      ...stepPercents(step.rates),
      dividend_amount: money(stepAmount(step, turnover)),
    })),
  };
}

export function dividendCenterView(allocation: Allocation) {
  const { month, scheme, totals, earnings } = allocation;
  const { turnover } = month.current.total;
  // `reconciliation_difference` is a check on the split: `ladderTotals` adds each amount to the
  // full pool and to exactly one of personal, differential and upstream, so whole cents leave 0.
  return {
    period_label: month.period,
    root_member_id: month.root.member_id,
    root_member_name: month.root.member_name,
    scope_member_id: month.scope.head.member_id,
    scheme,
    scheme_history: month.schemes,
    rates: scheme.rates,
    summary: {
      ...dividendAmounts(turnover, totals),
      full_pool: money(totals.fullPool),
      visible_rate: percentage(totals.visible, turnover),
      max_pool_rate: ratePercent(scheme.level_0_rate_bp),
      reconciliation_difference: money(totals.fullPool - totals.visible - totals.upstream),
    },
    levels: levelViews(allocation),
    members: earnings.map((earning, index) => dividendMemberView(allocation, earning, index + 1)),
    trends: trendViews(allocation),
    sample: sampleView(allocation),
    algorithm: ALGORITHM,
  };
}

export type DividendCenter = ReturnType<typeof dividendCenterView>;
type DividendSummary = DividendCenter['summary'];

/**
 * The fields present in both forms of the centre. Adding one here makes it required in the empty
 * form as well, so `emptyDividendCenter` must then supply it.
 */
type EmptyCenterField = 'period_label' | 'scheme_history' | 'levels' | 'members' | 'trends';

/** The centre of a month without a scheme; `scheme` tells the two forms apart. */
export interface EmptyDividendCenter
  extends Pick<DividendCenter, EmptyCenterField>,
    Partial<Omit<DividendCenter, EmptyCenterField | 'scheme' | 'summary' | 'sample'>> {
  scheme: null;
  summary: Partial<DividendSummary>;
  sample: null;
}

/**
 * Lists are empty rather than absent, so a reader can loop over them before checking `scheme`.
 */
export function emptyDividendCenter(period: string): EmptyDividendCenter {
  return {
    period_label: period,
    scheme: null,
    scheme_history: [],
    summary: {},
    levels: [],
    members: [],
    trends: [],
    sample: null,
  };
}
