/*
 * Turns a computed payout into the figures shown for one scope and month. Nothing is recalculated
 * here: ladder totals, scaled bonuses, cap and recommended amounts all come from the payout, and
 * the views divide them into what falls inside the scope and what goes to managers above it.
 * Amounts are added as cents and formatted last, so the reconciliation line is not disturbed by
 * formatting. The empty centre stands in when a month has no payout.
 */
import { ascending, descending, indexBy, sorted } from '../../../shared/lists.ts';
import { money } from '../../domain/money.ts';
import { percentage, ratePercent, rateText } from '../figures.ts';
import { dividendMemberView } from './dividend-center.ts';
import type { Leg } from './month.ts';
import { type Bonus, bonusTotal, type Payout } from './payout.ts';
import { ruleLibrary } from './rule-library.ts';

/**
 * Bonuses may go to managers above the scope, so they are filtered by recipient, not by source.
 */
const visibleBonuses = ({ month, bonuses }: Payout) => bonuses.filter(({ recipient }) => month.scope.has(recipient));
const visiblePayout = (payout: Payout) => payout.totals.visible + bonusTotal(visibleBonuses(payout));

/** How much of the raw bonuses the cap took away, in cents. */
export const capAdjustment = ({ rawBonuses, bonuses }: Payout) => bonusTotal(rawBonuses) - bonusTotal(bonuses);

/**
 * The cap cuts bonuses, not the ladder. With a ladder of 4200.00, raw bonuses of 750.00 and a cap
 * of 4900.00, raw_full_payout is 4950.00, full_payout 4900.00 and cap_adjustment 50.00.
 */
function summaryView(payout: Payout) {
  const { month, scheme, totals, bonuses, cap, fullPayout } = payout;
  const visible = visibleBonuses(payout);
  // Takes all bonuses with a recipient outside the scope, whatever their type, so that visible and
  // upstream parts together cover the whole bonus list.
  const generationUpstream = bonusTotal(bonuses.filter(({ recipient }) => !month.scope.has(recipient)));
  const upstream = totals.upstream + generationUpstream;
  return {
    eligible_turnover: money(month.current.total.turnover),
    ladder_visible: money(totals.visible),
    ladder_upstream: money(totals.upstream),
    generation_visible: money(bonusTotal(visible, 'GENERATION')),
    generation_upstream: money(generationUpstream),
    incremental_visible: money(bonusTotal(visible, 'INCREMENTAL')),
    visible_payout: money(visiblePayout(payout)),
    upstream_reserved: money(upstream),
    full_payout: money(fullPayout),
    raw_full_payout: money(totals.fullPool + bonusTotal(payout.rawBonuses)),
    payout_cap: money(cap),
    payout_cap_percent: ratePercent(scheme.plan_config.payout_cap_bp),
    payout_ratio: payout.ratio,
    cap_adjustment: money(capAdjustment(payout)),
    cap_headroom: money(Math.max(0, cap - fullPayout)),
    reconciliation_difference: money(fullPayout - visiblePayout(payout) - upstream),
  };
}

/** The parts of a plan, each with its amount in cents and the sentence that explains it. */
export const COMPONENTS = [
  {
    code: 'LADDER',
    name: '个人佣金＋职级级差',
    name_en: 'Personal + Differential',
    // The full pool, including what the ladder reserves above the scope.
    amount: ({ totals }: Payout) => totals.fullPool,
    formula: () => '个人业绩 × 本级比例；上级只拿正差',
  },
  {
    code: 'GENERATION',
    name: '有限代管理奖',
    name_en: 'Generation Bonus',
    // Scaled bonuses of the whole payout, so recipients above the scope count here too.
    amount: ({ bonuses }: Payout) => bonusTotal(bonuses, 'GENERATION'),
    formula: ({ scheme }: Payout) =>
      `第1/2/3代合格管理者 ${scheme.plan_config.generation_rates_bp.map(rateText).join(' / ')}`,
  },
  {
    code: 'INCREMENTAL',
    name: '增量激励',
    name_en: 'Incremental Bonus',
    amount: ({ bonuses }: Payout) => bonusTotal(bonuses, 'INCREMENTAL'),
    formula: ({ scheme }: Payout) => `本期同日进度增长额 × ${rateText(scheme.plan_config.incremental_rate_bp)}`,
  },
  {
    code: 'CAP',
    name: '总拨出封顶',
    name_en: 'Payout Cap',
    // A limit and not a payment, so the component amounts must not be added up as a total.
    amount: ({ cap }: Payout) => cap,
    formula: ({ scheme }: Payout) => `完整奖励不超过有效业绩的 ${rateText(scheme.plan_config.payout_cap_bp)}`,
  },
] as const;

/**
 * The source is the member whose turnover gave rise to the bonus; the recipient is the member
 * under whom this view is listed.
 */
function extraSourceView({ type, source, generation, rateBp, basis, amount }: Bonus) {
  return {
    source_type: type,
    source_member_id: source.member_id,
    source_name: source.member_name,
    generation,
    rate_percent: ratePercent(rateBp),
    basis_amount: money(basis),
    dividend_amount: money(amount),
  };
}

/**
 * Lists the members of the ladder's earnings, reordered by recommended payout. Recipients above
 * the scope get no row, but their bonuses still appear in the summary as upstream.
 */
function memberViews(payout: Payout) {
  const bonusesOf = indexBy(payout.bonuses, ({ recipient }) => recipient.member_id);
  const visibleTotal = visiblePayout(payout);
  // The ladder rank is the position in the earnings list, so it must be taken before the sort
  // below.
  const recipients = payout.earnings.map((earning, index) => ({
    earning,
    ladderRank: index + 1,
    recommended: payout.recommended.get(earning.member.member_id) ?? 0,
  }));
  // Equal payouts are ordered by member id, which keeps the ranks stable between calls.
  const ranked = sorted(
    recipients,
    descending(({ recommended }) => recommended),
    ascending(({ earning }) => earning.member.member_id),
  );
  // The share is measured against the visible payout, not the full one. Where the scope is the
  // whole network the two agree: 2332.66 of 4900.00 is about 47.6%.
  return ranked.map(({ earning, ladderRank, recommended }, index) => {
    const bonuses = bonusesOf(earning.member.member_id);
    return {
      ...dividendMemberView(payout, earning, ladderRank),
      ladder_dividend: money(earning.totals.visible),
      generation_bonus: money(bonusTotal(bonuses, 'GENERATION')),
      incremental_bonus: money(bonusTotal(bonuses, 'INCREMENTAL')),
      recommended_payout: money(recommended),
      extra_sources: bonuses.map(extraSourceView),
      payout_share: percentage(recommended, visibleTotal),
      payout_rank: index + 1,
    };
  });
}

function legView({ head, volume, activeCount }: Leg) {
  return { member_id: head.member_id, member_name: head.member_name, gv: money(volume), active_count: activeCount };
}

/**
 * Legs appear twice: leg_rows has them all with a flag, qualified_legs just those that passed.
 * Whether a leg qualifies was decided when the payout was computed.
 */
function qualificationView({ scheme, qualification: { activeMembers, legs } }: Payout) {
  const qualifiedLegs = legs.filter((leg) => leg.qualified);
  return {
    active_member_ids: activeMembers.map((member) => member.member_id),
    active_count: activeMembers.length,
    active_min_pv: money(scheme.plan_config.active_min_pv_cents),
    qualified_leg_count: qualifiedLegs.length,
    qualified_legs: qualifiedLegs.map(legView),
    leg_rows: legs.map((leg) => ({ ...legView(leg), qualified: leg.qualified })),
  };
}

/**
 * Each component's amount and formula are functions of the payout and are resolved here, so the
 * result holds plain values only.
 */
export function compensationCenterView(payout: Payout) {
  return {
    period_label: payout.month.period,
    previous_period_label: payout.month.previousPeriod,
    plan_config: payout.scheme.plan_config,
    summary: summaryView(payout),
    components: COMPONENTS.map(({ code, name, name_en, amount, formula }) => ({
      code,
      name,
      name_en,
      amount: money(amount(payout)),
      formula: formula(payout),
    })),
    members: memberViews(payout),
    rule_library: ruleLibrary(payout),
    qualification: qualificationView(payout),
  };
}

/**
 * Derived from the view itself, so a field added there reaches this type and the empty variant
 * without a second edit.
 */
export type CompensationCenter = ReturnType<typeof compensationCenterView>;
type CompensationSummary = CompensationCenter['summary'];
type CompensationQualification = CompensationCenter['qualification'];

/** The centre of a month without a scheme. */
export interface EmptyCompensationCenter
  extends Pick<CompensationCenter, 'components' | 'members' | 'rule_library'>,
    Partial<Pick<CompensationCenter, 'period_label' | 'previous_period_label' | 'plan_config'>> {
  /**
   * Partial, because the empty centre has no figures; readers must allow for each field being
   * undefined.
   */
  summary: Partial<CompensationSummary>;
  qualification: Partial<CompensationQualification>;
}

/**
 * Lists are empty rather than absent, so they can be iterated without a check, while period labels
 * and plan are left out.
 */
export function emptyCompensationCenter(): EmptyCompensationCenter {
  return { summary: {}, components: [], members: [], rule_library: [], qualification: {} };
}
