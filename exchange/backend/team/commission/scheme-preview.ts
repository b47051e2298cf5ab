/*
 * Compares the current month's payout under the root network's active scheme with the payout under
 * proposed rates and plan. Permission and input checks come first. Then one reading of the month
 * is put through the payout calculation twice, and every figure in the answer is taken from that
 * pair of results. The member impacts are built before the summary, which counts the changed
 * members from them. Warnings and the component table read the two payouts directly.
 */
import { ascending, countBy, descending, sorted } from '../../../shared/lists.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { money } from '../../domain/money.ts';
import { periodOf } from '../calendar.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import { percentage, ratePercent, rateText } from '../figures.ts';
import type { CommandContext } from '../input.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import { loadScope } from '../scope.ts';
import { COMPONENTS, capAdjustment, compensationCenterView } from './compensation-center.ts';
import { readCommissionMonth } from './month.ts';
import { computePayout, type Payout } from './payout.ts';
import {
  activeScheme,
  changesNothing,
  requireLevelRates,
  requireProposal,
  requireRootLeader,
  withTerms,
} from './schemes.ts';

const activeCount = ({ qualification }: Payout) => qualification.activeMembers.length;
const qualifiedLegCount = ({ qualification }: Payout) => countBy(qualification.legs, (leg) => leg.qualified);
/**
 * A member without an entry in the recommended map counts as 0, so everyone in scope can be
 * compared, paid or not.
 */
const payoutOf = ({ recommended }: Payout, member: TeamMemberRow) => recommended.get(member.member_id) ?? 0;

/**
 * Judged on the raw difference, before money() converts it for display.
 */
function directionOf(delta: number): 'UP' | 'DOWN' | 'UNCHANGED' {
  if (delta === 0) return 'UNCHANGED';
  return delta > 0 ? 'UP' : 'DOWN';
}

/**
 * Payout and activity are compared separately, because new thresholds can change whether a member
 * counts as active while the payout stays the same. A member going from 0 to a positive payout is
 * reported as a 100 percent rise, since there is no base to divide by. For example, 0 to 500 gives
 * 100 and UP.
 */
function memberImpact(member: TeamMemberRow, current: Payout, proposed: Payout) {
  const before = payoutOf(current, member);
  const after = payoutOf(proposed, member);
  const activeBefore = current.qualification.isActive(member);
  const activeAfter = proposed.qualification.isActive(member);
  return {
    member_id: member.member_id,
    member_name: member.member_name,
    member_role: member.member_role,
    network_level: member.network_level,
    avatar_color: member.avatar_color,
    current_payout: money(before),
    proposed_payout: money(after),
    delta: money(after - before),
    delta_percent: before === 0 && after > 0 ? 100 : percentage(after - before, before),
    direction: directionOf(after - before),
    active_before: activeBefore,
    active_after: activeAfter,
    qualification_changed: activeBefore !== activeAfter,
  };
}

type MemberImpact = ReturnType<typeof memberImpact>;

/**
 * Largest change first, whether gain or loss: a drop of 900 comes before a rise of 400. Equal
 * changes fall back to the member id, which keeps the order stable between previews. The member
 * list is taken from the proposed payout, but both payouts share one month, so it covers both.
 */
function memberImpacts(current: Payout, proposed: Payout): MemberImpact[] {
  const members = sorted(
    proposed.month.scope.members,
    descending((member) => Math.abs(payoutOf(proposed, member) - payoutOf(current, member))),
    ascending((member) => member.member_id),
  );
  return members.map((member) => memberImpact(member, current, proposed));
}

/**
 * The cap and its adjustment are those of the proposal, not of the scheme in force. A member
 * counts as changed when either the payout or the active state differs, so the count can exceed
 * the number of members whose money moves.
 */
function previewSummary(current: Payout, proposed: Payout, impacts: MemberImpact[]) {
  const delta = proposed.fullPayout - current.fullPayout;
  return {
    current_full_payout: money(current.fullPayout),
    proposed_full_payout: money(proposed.fullPayout),
    payout_delta: money(delta),
    payout_delta_percent: percentage(delta, current.fullPayout),
    current_payout_ratio: current.ratio,
    proposed_payout_ratio: proposed.ratio,
    payout_cap_percent: ratePercent(proposed.scheme.plan_config.payout_cap_bp),
    cap_adjustment: money(capAdjustment(proposed)),
    active_count_before: activeCount(current),
    active_count_after: activeCount(proposed),
    qualified_legs_before: qualifiedLegCount(current),
    qualified_legs_after: qualifiedLegCount(proposed),
    changed_member_count: countBy(
      impacts,
      (impact) => impact.direction !== 'UNCHANGED' || impact.qualification_changed,
    ),
  };
}

interface SchemeWarning {
  severity: 'ACTION' | 'WATCH' | 'INFO';
  code: 'CAP_APPLIED' | 'CAP_NEAR' | 'ACTIVE_DECREASE' | 'LEG_DECREASE' | 'CONTROLLED';
  title: string;
  message: string;
}

/**
 * The checks are independent and several can fire together, for instance CAP_APPLIED with
 * CAP_NEAR. The order of the checks is the order of the list.
 */
function previewWarnings(current: Payout, proposed: Payout): SchemeWarning[] {
  const capBp = proposed.scheme.plan_config.payout_cap_bp;
  const warnings: SchemeWarning[] = [];
  const warn = (severity: SchemeWarning['severity'], code: SchemeWarning['code'], title: string, message: string) =>
    warnings.push({ severity, code, title, message });

  if (capAdjustment(proposed) > 0) {
    warn(
      'ACTION',
      'CAP_APPLIED',
      '原始奖励超过封顶',
      `系统将按比例压缩超出部分，最终拨出不会突破 ${rateText(capBp)}。`,
    );
  }
  // Warns from 90 percent of the cap upwards. The ratio is in percent and the cap in basis points,
  // so both sides are scaled to whole numbers: a cap of 2000 (20%) gives 18000, which a ratio of
  // 18 reaches and 17.99 (17990) does not. Rounding removes floating-point noise at the boundary.
  if (Math.round(proposed.ratio * 1000) >= capBp * 9) {
    warn('WATCH', 'CAP_NEAR', '拨出比例接近上限', `预计拨出 ${proposed.ratio}%，封顶 ${rateText(capBp)}。`);
  }
  if (activeCount(proposed) < activeCount(current)) {
    const message = `活跃门槛变化使有效人数由 ${activeCount(current)} 人变为 ${activeCount(proposed)} 人。`;
    warn('WATCH', 'ACTIVE_DECREASE', '有效活跃人数减少', message);
  }
  if (qualifiedLegCount(proposed) < qualifiedLegCount(current)) {
    const message = `有效线由 ${qualifiedLegCount(current)} 条变为 ${qualifiedLegCount(proposed)} 条，请确认门槛是否过高。`;
    warn('WATCH', 'LEG_DECREASE', '有效团队线减少', message);
  }
  // Must stay last, because it reports that none of the checks above fired. The list is therefore
  // never empty.
  if (warnings.length === 0) {
    warn('INFO', 'CONTROLLED', '方案成本在封顶内', `预计拨出 ${proposed.ratio}%，未触发额外压缩。`);
  }
  return warnings;
}

/** What saving these rates and this plan would do to the current month. Nothing is written. */
export function previewDividendScheme(team: TeamContext, input: Input<'rates' | 'config'>, context: CommandContext) {
  const rootId = requireRootLeader(team, context, '仅总团队长可在本人根网体试算级差分红方案');
  const period = periodOf();
  const inForce = activeScheme(team, rootId, period);
  ensure(inForce, 'TEAM_DIVIDEND_SCHEME_REQUIRED', '当前自然月暂无可供试算的分账方案', 404);
  // Rates are checked before the plan, and plan fields missing from the input are taken from the
  // scheme in force.
  const proposal = requireProposal(requireLevelRates(input.rates), input.config, inForce);

  // Read once and used for both payouts, so that any difference comes from the terms alone and not
  // from data that changed in between.
  const month = readCommissionMonth(team, loadScope(team, rootId), period);
  const current = computePayout(month, inForce);
  // Only the terms are replaced. The result still carries the number and version of the scheme in
  // force, as no new version exists yet.
  const proposed = computePayout(month, withTerms(inForce, proposal));
  const impacts = memberImpacts(current, proposed);
  // The same test that makes updateDividendScheme refuse a save. Saving also asks for a reason,
  // which a preview does not check.
  const unchanged = changesNothing(proposal, inForce);
  return {
    period_label: period,
    generated_at: nowIso(),
    base_version: inForce.scheme_version,
    strategy: proposal.plan,
    rates: proposed.scheme.rates,
    unchanged,
    can_save: !unchanged,
    summary: previewSummary(current, proposed, impacts),
    components: COMPONENTS.map(({ code, name, amount }) => ({
      code,
      name,
      current_amount: money(amount(current)),
      proposed_amount: money(amount(proposed)),
      delta: money(amount(proposed) - amount(current)),
    })),
    member_impacts: impacts,
    warnings: previewWarnings(current, proposed),
    proposed_compensation: compensationCenterView(proposed),
  };
}

export type DividendSchemePreview = ReturnType<typeof previewDividendScheme>;
