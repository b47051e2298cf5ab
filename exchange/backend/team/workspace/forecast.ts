/*
 * Projects a month's goals to the end of the period and divides the turnover goal over the direct
 * branches. goalForecast reads the current value for each goal record and hands it to forecast,
 * which works out progress, projection and status from the calendar. If there is a turnover goal,
 * branchTargets splits it by recent turnover and sends each share through the same forecast, so
 * goals and branches are judged by the same bounds. Recent volumes shape the split alone; progress
 * is measured on the volumes of the month.
 */
import { ascending, countBy, descending, pick, sorted } from '../../../shared/lists.ts';
import { isoDate } from '../../domain/dates.ts';
import { sumOf } from '../../domain/money.ts';
import { daysInPeriod, elapsedDays } from '../calendar.ts';
import type { CommissionMonth } from '../commission/month.ts';
import { percentage } from '../figures.ts';
import type { GoalRecord } from '../records/goals.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import type { GoalType } from '../schema/performance.ts';
import { hasActiveStatus } from '../scope.ts';
import type { Volumes } from '../volumes.ts';

type ForecastStatus = 'ON_TRACK' | 'AT_RISK' | 'OFF_TRACK';

/** How much of a branch's target follows its recent turnover; the rest is split evenly. */
const HISTORY_WEIGHT = 0.7;
/**
 * Has to add up to 1 with HISTORY_WEIGHT, or the branch targets would drift away from the goal and
 * the last branch would absorb the difference.
 */
const EVEN_WEIGHT = 0.3;

function monthProgress(period: string) {
  const days = daysInPeriod(period);
  const elapsed = elapsedDays(period);
  return {
    period_days: days,
    days_elapsed: elapsed,
    days_remaining: days - elapsed,
    expected_progress: percentage(elapsed, days),
  };
}

type MonthProgress = ReturnType<typeof monthProgress>;

/**
 * Both bounds are inclusive: a forecast of 100 is on track, 90 is at risk and 89 is off track.
 */
function statusOf(forecastProgress: number): ForecastStatus {
  if (forecastProgress >= 100) return 'ON_TRACK';
  return forecastProgress >= 90 ? 'AT_RISK' : 'OFF_TRACK';
}

/** A cumulative figure is carried on at its pace so far; a rate is expected to stay where it is. */
function forecast(current: number, target: number, calendar: MonthProgress, cumulative: boolean) {
  // Kept uncapped for pace_index; the progress field alone stops at 100. Take 400 of 1000 after 10
  // of 30 days: 40 percent is reached, the projection is 1200, the forecast progress is 120, and
  // the 600 left over 20 days require 30 a day.
  const reached = percentage(current, target);
  // Stays at zero once the target is passed, so required_daily does not turn negative. On the last
  // day, with no days remaining, the divisor is held at 1 and the whole rest falls due at once.
  const remaining = Math.max(0, target - current);
  const projected = cumulative ? Math.round((current / calendar.days_elapsed) * calendar.period_days) : current;
  const forecastProgress = percentage(projected, target);
  return {
    current_value: current,
    progress: Math.min(100, reached),
    projected_value: projected,
    required_daily: cumulative ? Math.ceil(remaining / Math.max(calendar.days_remaining, 1)) : remaining,
    remaining_value: remaining,
    forecast_progress: forecastProgress,
    pace_index: cumulative ? percentage(reached, calendar.expected_progress) : reached,
    forecast_status: statusOf(forecastProgress),
  };
}

type WorkspaceGoal = GoalRecord & ReturnType<typeof forecast>;

/** Where each kind of goal stands, in the unit of its target. */
const CURRENT_VALUES: Record<GoalType, (month: CommissionMonth) => number> = {
  TURNOVER: ({ current }) => current.total.turnover,
  COMMISSION: ({ current }) => current.total.commission,
  // Compares text, so the period must have the same form as the start of joined_at.
  NEW_MEMBER: ({ scope, period }) => countBy(scope.members, (member) => member.joined_at.startsWith(period)),
  // The share is given in ten-thousandths, so 45 active of 60 members give 7500. A target for this
  // goal must use the same scale.
  ACTIVE_RATE: ({ scope: { members } }) => Math.round((countBy(members, hasActiveStatus) / members.length) * 10_000),
};

/** Splits a turnover goal over the direct branches; the last one takes what rounding leaves. */
function splitTarget(heads: TeamMemberRow[], recent: Volumes, target: number) {
  // The sum covers the direct branches and not the head's own turnover, so the history shares add
  // up to 1.
  const history = sumOf(heads, (head) => recent.branch(head).turnover);
  const evenShare = 1 / heads.length;
  let unassigned = target;
  return heads.map((head, index) => {
    // Without any recent turnover the history share falls back to the even share, which avoids
    // dividing by zero and makes the split equal.
    const historyShare = history ? recent.branch(head).turnover / history : evenShare;
    const weighted = Math.round(target * (HISTORY_WEIGHT * historyShare + EVEN_WEIGHT * evenShare));
    // Three equal branches and a target of 100 give 33, 33 and then 34 for the last. Rounding up
    // can hand out more than a very small target, so the last share is held at zero or above. This
    // relies on the heads being visited in order, with unassigned reduced after each.
    const branchTarget = index === heads.length - 1 ? Math.max(0, unassigned) : weighted;
    unassigned -= branchTarget;
    return { head, branchTarget };
  });
}

function branchTargets({ scope, current, period }: CommissionMonth, recent: Volumes, target: number) {
  const heads = scope.children(scope.head);
  // The base for actual_share is the turnover of the branches together, so what the head trades
  // personally is left out.
  const allBranches = sumOf(heads, (head) => current.branch(head).turnover);
  const targets = splitTarget(heads, recent, target).map(({ head, branchTarget }) => {
    const members = scope.branch(head);
    const outlook = forecast(current.branch(head).turnover, branchTarget, monthProgress(period), true);
    return {
      ...pick(head, 'member_id', 'member_name', 'member_role', 'region', 'city'),
      member_count: members.length,
      active_rate: percentage(countBy(members, hasActiveStatus), members.length),
      allocation_rate: percentage(branchTarget, target),
      actual_share: percentage(outlook.current_value, allBranches),
      target_value: branchTarget,
      ...pick(outlook, 'current_value', 'projected_value', 'progress', 'forecast_progress', 'required_daily'),
      variance: outlook.projected_value - branchTarget,
      forecast_status: outlook.forecast_status,
    };
  });
  // The branches furthest behind come first, and the larger target leads on a tie. Sorting has to
  // wait until after the split, where the position decides who takes the remainder.
  return sorted(
    targets,
    ascending((branch) => branch.forecast_progress),
    descending((branch) => branch.target_value),
  );
}

export function goalForecast(month: CommissionMonth, recent: Volumes, records: GoalRecord[]) {
  const calendar = monthProgress(month.period);
  const goals = records.map((goal): WorkspaceGoal => {
    const current = CURRENT_VALUES[goal.goal_type](month);
    // Every goal type but ACTIVE_RATE grows over the month and is extrapolated. The forecast is
    // spread last, so its fields win over stored ones of the same name.
    return { ...goal, ...forecast(current, goal.target_value, calendar, goal.goal_type !== 'ACTIVE_RATE') };
  });
  const countOf = (status: ForecastStatus) => countBy(goals, (goal) => goal.forecast_status === status);
  // The first turnover goal found is the one that is split; without one, the list of branch
  // targets is empty.
  const turnoverGoal = goals.find((goal) => goal.goal_type === 'TURNOVER');
  return {
    period_label: month.period,
    as_of_date: isoDate(),
    ...calendar,
    on_track_count: countOf('ON_TRACK'),
    at_risk_count: countOf('AT_RISK'),
    off_track_count: countOf('OFF_TRACK'),
    goals,
    branch_targets: turnoverGoal ? branchTargets(month, recent, turnoverGoal.target_value) : [],
  };
}
