import { countBy } from '../../../shared/lists.ts';
import { addMonths, previousMonthToDate, wholeMonth } from '../calendar.ts';
import type { TeamContext } from '../context.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import { hasActiveStatus, type Scope } from '../scope.ts';
import { readVolumes, type Volumes } from '../volumes.ts';
import type { DividendPlan } from './plan.ts';
import { type DividendScheme, dividendSchemeRecords, schemeInForce } from './schemes.ts';

/** Everything that the commission of one scope and month is worked out from, read once. */
export interface CommissionMonth {
  scope: Scope;
  root: TeamMemberRow;
  period: string;
  previousPeriod: string;
  /** Newest version first. */
  schemes: DividendScheme[];
  scheme: DividendScheme | undefined;
  current: Volumes;
  /** The month before, up to the same day. */
  previous: Volumes;
}

export function readCommissionMonth(team: TeamContext, scope: Scope, period: string): CommissionMonth {
  const root = scope.network.resolveRoot(scope.head);
  const schemes = dividendSchemeRecords(team, root.member_id, period);
  return {
    scope,
    root,
    period,
    previousPeriod: addMonths(period, -1),
    schemes,
    scheme: schemeInForce(schemes),
    current: readVolumes(team, scope, wholeMonth(period)),
    previous: readVolumes(team, scope, previousMonthToDate(period)),
  };
}

/** The branch of one of the scope head's direct children. */
export interface Leg {
  head: TeamMemberRow;
  volume: number;
  activeCount: number;
  qualified: boolean;
}

export interface Qualification {
  /** In good standing and over the plan's turnover threshold, which is more than having the status "ACTIVE". */
  isActive(member: TeamMemberRow): boolean;
  activeMembers: TeamMemberRow[];
  legs: Leg[];
}

export function qualify(scope: Scope, volumes: Volumes, plan: DividendPlan): Qualification {
  const isActive = (member: TeamMemberRow) =>
    hasActiveStatus(member) && volumes.own(member).turnover >= plan.active_min_pv_cents;
  const legs = scope.children(scope.head).map((head) => {
    const volume = volumes.branch(head).turnover;
    const activeCount = countBy(scope.branch(head), isActive);
    const qualified = volume >= plan.qualified_leg_min_gv_cents && activeCount >= plan.qualified_leg_min_active;
    return { head, volume, activeCount, qualified };
  });
  return { isActive, activeMembers: scope.members.filter(isActive), legs };
}
