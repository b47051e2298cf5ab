/*
 * Turns raw member rows into the profiles shown in the workspace and picks out the people worth
 * attention. memberProfiler first prepares what the whole scope shares, the core threshold and the
 * follow-up index, and returns a function that profiles one member at a time. peopleInsights then
 * works on the finished profiles, grouping them by the talent segment assigned there. The balance
 * and urgency helpers also serve other views, so a change to them reaches the funds, performance
 * and diagnostics figures.
 */
import { descending, indexBy, sorted } from '../../../shared/lists.ts';
import { DAY_MS } from '../../domain/dates.ts';
import { money, sumOf } from '../../domain/money.ts';
import type { DueFlags } from '../calendar.ts';
import { centsOf, momentum, percentage } from '../figures.ts';
import type { FollowupRecord } from '../records/followups.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import type { Scope } from '../scope.ts';
import type { Volumes } from '../volumes.ts';
import { coreThreshold, TALENT_SEGMENTS, type TalentSegment, talentOf } from './talent.ts';

type FollowupState = 'OVERDUE' | 'DUE_TODAY' | 'PLANNED' | 'COMPLETED' | 'NONE';

/** How pressing a record that is still open is, if it is at all. */
export function urgencyOf({ is_overdue, is_due_today }: DueFlags): 'OVERDUE' | 'DUE_TODAY' | undefined {
  // Checked first, so a record flagged both overdue and due today counts as overdue.
  if (is_overdue) return 'OVERDUE';
  return is_due_today ? 'DUE_TODAY' : undefined;
}

/**
 * A planned follow-up outranks completed ones in the state: with one completed and one planned
 * that is not yet due, the state is PLANNED, and the completed one still fills the last_ fields.
 */
function followupFields(followups: FollowupRecord[]) {
  const planned = followups.filter(({ status }) => status === 'PLANNED');
  // The first planned record in the order given; nothing here sorts by scheduled_at.
  const [next] = planned;
  // The latest completion comes first. A missing completed_at is treated as empty text, which
  // sorts behind any date.
  const [last] = sorted(
    followups.filter(({ status }) => status === 'COMPLETED'),
    descending((followup) => followup.completed_at ?? ''),
  );
  const stateWithoutPlan = last ? 'COMPLETED' : 'NONE';
  const state: FollowupState = next ? (urgencyOf(next) ?? 'PLANNED') : stateWithoutPlan;
  return {
    followup_count: followups.length,
    active_followup_count: planned.length,
    followup_state: state,
    next_followup_at: next?.scheduled_at ?? null,
    next_followup_objective: next?.objective ?? '',
    last_followup_at: last?.completed_at ?? null,
    last_followup_result: last?.result ?? '',
  };
}

/**
 * Needs the numeric balances of a raw row. In a finished profile these fields have already been
 * through money.
 */
export const totalBalance = (member: TeamMemberRow) => member.available_balance + member.frozen_balance;

/** Answers with the function that describes one member of the scope. Its "month" is the last 30 days. */
export function memberProfiler(scope: Scope, recent: Volumes, followups: FollowupRecord[]) {
  // Worked out once for the scope and not once per member, since it looks at all members together.
  const threshold = coreThreshold(scope.members, recent);
  const followupsOf = indexBy(followups, (followup) => followup.member_id);

  // The member must be the very object held by the scope: isScopeHead compares by identity, so a
  // copy of the head would not be recognised.
  return (member: TeamMemberRow) => {
    const own = recent.own(member);
    const branch = recent.branch(member);
    const directCount = scope.children(member).length;
    // Uses the member's own days, and a member without any rows passes an empty list.
    const growth = momentum((recent.byMember.get(member.member_id) ?? []).map((day) => day.turnover));
    // Whole days, rounded down, so 36 hours count as 1. A join date in the future gives 0 and not
    // a negative number.
    const joinedDays = Math.max(0, Math.floor((Date.now() - Date.parse(member.joined_at)) / DAY_MS));
    return {
      ...member,
      available_balance: money(member.available_balance),
      frozen_balance: money(member.frozen_balance),
      cumulative_inflow: money(member.cumulative_inflow),
      cumulative_outflow: money(member.cumulative_outflow),
      pending_settlement: money(member.pending_settlement),
      tags: member.tags.split(',').filter(Boolean),
      total_balance: money(totalBalance(member)),
      direct_count: directCount,
      branch_member_count: scope.branch(member).length,
      month_turnover: money(own.turnover),
      month_commission: money(own.commission),
      month_orders: own.order_count,
      momentum_growth: growth,
      joined_days: joinedDays,
      branch_turnover: money(branch.turnover),
      branch_commission: money(branch.commission),
      ...talentOf(member, {
        isTopContributor: own.turnover >= threshold,
        isScopeHead: member === scope.head,
        leadsOthers: directCount > 0,
        momentum: growth,
        joinedDays,
      }),
      ...followupFields(followupsOf(member.member_id)),
    };
  };
}

export type WorkspaceMember = ReturnType<ReturnType<typeof memberProfiler>>;

/** A member's own turnover of the last 30 days, in cents. */
export const ownTurnover = (member: WorkspaceMember) => centsOf(member.month_turnover);

export function peopleInsights(members: WorkspaceMember[]) {
  const inSegment = (segment: TalentSegment) => members.filter((member) => member.talent_segment === segment);
  // ATTENTION comes before REACTIVATE, and the list is later cut to eight without sorting, so
  // members to reactivate appear only if places are left.
  const needingCare = [...inSegment('ATTENTION'), ...inSegment('REACTIVATE')];
  // Anyone with direct members qualifies unless already listed as needing care. The full care list
  // is checked, not the eight shown.
  const leaders = members.filter((member) => member.direct_count > 0 && !needingCare.includes(member));
  const byTurnover = descending(ownTurnover);
  const byMomentum = descending((member: WorkspaceMember) => member.momentum_growth);
  // The profile holds branch turnover after formatting, so it is turned back into cents for a
  // numeric comparison.
  const byBranchTurnover = descending((member: WorkspaceMember) => centsOf(member.branch_turnover));
  return {
    segments: TALENT_SEGMENTS.map((segment) => {
      // Segments without members stay in the result with a count of 0, so the list has the same
      // entries in the same order for any scope.
      const group = inSegment(segment);
      const turnover = money(sumOf(group, ownTurnover));
      return { segment, count: group.length, rate: percentage(group.length, members.length), turnover };
    }),
    core_members: sorted(inSegment('CORE'), byTurnover).slice(0, 6),
    growth_members: sorted(inSegment('GROWTH'), byMomentum, byTurnover).slice(0, 6),
    attention_members: needingCare.slice(0, 8),
    leadership_pipeline: sorted(leaders, byBranchTurnover).slice(0, 6),
  };
}
