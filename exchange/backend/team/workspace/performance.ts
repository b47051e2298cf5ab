/*
 * Prepares the performance, distribution and overview figures of a scope. performanceView combines
 * daily trends, ranked branches and ranked members, and measures both rankings against the
 * turnover of the whole scope. distributionsView groups the same members by level, region and
 * status. overviewView condenses everything into headline numbers and takes a branch row in the
 * shape performanceView produces, so the branch figures need to be built before it is called.
 */
import { countBy, descending, groupBy, pick, sorted } from '../../../shared/lists.ts';
import { isoDate } from '../../domain/dates.ts';
import { money, sumOf } from '../../domain/money.ts';
import { addDays } from '../calendar.ts';
import { moneyTexts, percentage } from '../figures.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import type { TeamAlertRow } from '../schema/records.ts';
import { depthOf, hasActiveStatus, type Scope } from '../scope.ts';
import { totalOf, type Volumes } from '../volumes.ts';
import { ownTurnover, totalBalance, type WorkspaceMember } from './profiles.ts';

/** Days without figures are left out, not filled with zeros. */
function dailyTrends(recent: Volumes) {
  // Follows the order of the recent.days map without sorting, so the trend runs in the order in
  // which the days were loaded.
  return [...recent.days].map(([date, rows]) => {
    const { turnover, inflow, outflow, commission, order_count, active } = totalOf(rows);
    return {
      stat_date: date,
      ...moneyTexts({ turnover, inflow, outflow, net_inflow: inflow - outflow, commission }),
      order_count,
      active_count: active,
    };
  });
}

/**
 * Ranks the direct branches by recent turnover, largest first. Contribution is measured against
 * the scope total, which may include turnover from outside these branches, so the rates need not
 * add up to 100.
 */
function branchPerformance(scope: Scope, recent: Volumes) {
  const heads = sorted(
    scope.children(scope.head),
    descending((head) => recent.branch(head).turnover),
  );
  return heads.map((head) => {
    const members = scope.branch(head);
    const { turnover, commission, order_count } = recent.branch(head);
    return {
      ...pick(head, 'member_id', 'member_name', 'region', 'city'),
      member_count: members.length,
      active_count: countBy(members, hasActiveStatus),
      ...moneyTexts({ total_funds: sumOf(members, totalBalance), turnover, commission }),
      order_count,
      contribution_rate: percentage(turnover, recent.total.turnover),
    };
  });
}

/**
 * Expects members already profiled, since the ranking reads the formatted month_turnover back
 * through ownTurnover. Members with equal turnover still get different, consecutive ranks.
 */
export function performanceView(scope: Scope, recent: Volumes, members: WorkspaceMember[]) {
  return {
    trends: dailyTrends(recent),
    branches: branchPerformance(scope, recent),
    members: sorted(members, descending(ownTurnover)).map((member, index) => ({
      ...member,
      rank: index + 1,
      contribution_rate: percentage(ownTurnover(member), recent.total.turnover),
    })),
  };
}

type TeamPerformance = ReturnType<typeof performanceView>;
type BranchPerformance = TeamPerformance['branches'][number];

interface Distribution<Name extends string = string> {
  name: Name;
  count: number;
  rate: number;
}

export function distributionsView({ members }: Scope) {
  // Groups the members by the name given and relates group sizes to the whole scope: 3 of 12
  // members make a rate of 25. The type parameter keeps literal names such as a member status from
  // widening to plain strings.
  const distribute = <Name extends string>(nameOf: (member: TeamMemberRow) => Name): Distribution<Name>[] =>
    [...groupBy(members, nameOf)].map(([name, group]) => ({
      name,
      count: group.length,
      rate: percentage(group.length, members.length),
    }));
  // Sorting in place is harmless here, as distribute builds a new array on each call.
  const largestFirst = descending(({ count }: Distribution) => count);
  return {
    // The members come by level, so the levels do too.
    levels: distribute((member) => String(member.network_level)),
    regions: distribute((member) => member.region).sort(largestFirst),
    statuses: distribute((member) => member.member_status).sort(largestFirst),
  };
}

/**
 * What the overview cannot derive from scope and volumes. The top branch may be undefined, as for
 * a head without direct branches, and the overview then shows a dash and a turnover of zero.
 */
interface OverviewSources {
  alerts: TeamAlertRow[];
  unreadAnnouncements: number;
  topBranch: BranchPerformance | undefined;
}

export function overviewView(
  scope: Scope,
  recent: Volumes,
  { alerts, unreadAnnouncements, topBranch }: OverviewSources,
) {
  const { members, head } = scope;
  const { turnover, commission, inflow, outflow, order_count } = recent.total;
  const activeCount = countBy(members, hasActiveStatus);
  // The date 30 days back, as text. Comparing it with joined_at works because ISO dates sort in
  // time order, and a member who joined on that very day still counts as new.
  const newSince = isoDate(addDays(Date.now(), -30));
  // The total is available plus frozen balance, so subtracting the frozen sum further down gives
  // the available funds without another pass.
  const funds = sumOf(members, totalBalance);
  const frozen = sumOf(members, (member) => member.frozen_balance);
  // Counts the status OPEN alone, whereas the diagnostics select their alerts with isUnresolved;
  // the two counts need not agree.
  const openAlerts = alerts.filter((alert) => alert.status === 'OPEN');
  return {
    member_count: members.length,
    direct_member_count: scope.children(head).length,
    active_member_count: activeCount,
    active_rate: percentage(activeCount, members.length),
    new_member_count: countBy(members, (member) => member.joined_at >= newSince),
    max_network_level: depthOf(scope, head),
    total_funds: money(funds),
    available_funds: money(funds - frozen),
    frozen_funds: money(frozen),
    frozen_rate: percentage(frozen, funds),
    pending_settlement: money(sumOf(members, (member) => member.pending_settlement)),
    turnover_30d: money(turnover),
    commission_30d: money(commission),
    net_inflow_30d: money(inflow - outflow),
    order_count_30d: order_count,
    open_alert_count: openAlerts.length,
    high_alert_count: countBy(openAlerts, (alert) => alert.severity === 'HIGH'),
    high_risk_member_count: countBy(members, (member) => member.risk_level === 'HIGH'),
    unread_announcement_count: unreadAnnouncements,
    top_branch_name: topBranch?.member_name ?? '—',
    top_branch_turnover: topBranch?.turnover ?? money(0),
  };
}
