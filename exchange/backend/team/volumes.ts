import { groupBy } from '../../shared/lists.ts';
import type { DateRange } from './calendar.ts';
import type { TeamContext } from './context.ts';
import type { TeamMemberRow } from './schema/members.ts';
import type { DailyMetricRow } from './schema/performance.ts';
import { metricRows, type Scope } from './scope.ts';

type Totals = Omit<DailyMetricRow, 'member_id' | 'stat_date' | 'active'> & { active: number };

export function totalOf(rows: readonly Totals[]): Totals {
  const total = { turnover: 0, inflow: 0, outflow: 0, commission: 0, order_count: 0, active: 0 };
  for (const row of rows) {
    total.turnover += row.turnover;
    total.inflow += row.inflow;
    total.outflow += row.outflow;
    total.commission += row.commission;
    total.order_count += row.order_count;
    total.active += row.active;
  }
  return total;
}

/** What the members of a scope did within a range of days. */
export interface Volumes {
  /** The rows of each day that has any, oldest day first. */
  days: Map<string, DailyMetricRow[]>;
  /** The rows of each member who has any, in the order in which the members first appear. */
  byMember: Map<string, DailyMetricRow[]>;
  total: Totals;
  own(member: TeamMemberRow): Totals;
  /** The member's own figures with those of everyone below it. */
  branch(member: TeamMemberRow): Totals;
}

export function readVolumes(team: TeamContext, scope: Scope, range: DateRange): Volumes {
  const rows = metricRows(team, scope.head.member_id, range);
  const byMember = groupBy(rows, (row) => row.member_id);
  const totals = new Map([...byMember].map(([memberId, memberRows]) => [memberId, totalOf(memberRows)]));
  const own = (member: TeamMemberRow) => totals.get(member.member_id) ?? totalOf([]);
  return {
    days: groupBy(rows, (row) => row.stat_date),
    byMember,
    total: totalOf([...totals.values()]),
    own,
    branch: (member) => totalOf(scope.branch(member).map(own)),
  };
}
