import { indexBy } from '../../shared/lists.ts';
import { queryAll, queryOne } from '../db/query.ts';
import type { DateRange } from './calendar.ts';
import type { TeamContext } from './context.ts';
import type { TeamMemberRow } from './schema/members.ts';
import type { DailyMetricRow } from './schema/performance.ts';

/** The root of the demo network and of a provisioned one; the scope of a query that names none. */
export const DEFAULT_ROOT_ID = 'TL1000';

/** A subquery with one parameter: the ids of that member and of everyone below it. */
export const SUBTREE_IDS = `
  WITH RECURSIVE subtree(member_id) AS (
    SELECT member_id FROM team_members WHERE member_id = ?
    UNION
    SELECT child.member_id FROM team_members child JOIN subtree ON child.parent_id = subtree.member_id
  )
  SELECT member_id FROM subtree`;

/** A subquery with one parameter: the ids of that member and of everyone above it. */
export const LINEAGE_IDS = `
  WITH RECURSIVE lineage(member_id, parent_id) AS (
    SELECT member_id, parent_id FROM team_members WHERE member_id = ?
    UNION
    SELECT parent.member_id, parent.parent_id
    FROM team_members parent JOIN lineage ON parent.member_id = lineage.parent_id
  )
  SELECT member_id FROM lineage`;

export function findMember({ db }: TeamContext, memberId: string): TeamMemberRow | undefined {
  return queryOne<TeamMemberRow>(db, 'SELECT * FROM team_members WHERE member_id = ?', memberId);
}

export function allMembers({ db }: TeamContext): TeamMemberRow[] {
  return queryAll<TeamMemberRow>(db, 'SELECT * FROM team_members ORDER BY network_level, member_id');
}

/** Whether the member is the viewer or lies below it. An unknown or empty id reaches nobody and is reached by nobody. */
export function canAccessScope({ db }: TeamContext, viewerId: string, memberId: string): boolean {
  return Boolean(queryOne(db, `SELECT 1 AS reached WHERE ? IN (${LINEAGE_IDS})`, viewerId, memberId));
}

export function networkRoot({ db }: TeamContext, memberId = DEFAULT_ROOT_ID): TeamMemberRow | undefined {
  return queryOne<TeamMemberRow>(
    db,
    `SELECT * FROM team_members WHERE member_id IN (${LINEAGE_IDS}) ORDER BY network_level LIMIT 1`,
    memberId,
  );
}

/** A member and everyone below it, by level and id. */
export function scopedMembers(team: TeamContext, scopeId = DEFAULT_ROOT_ID): TeamMemberRow[] {
  const members = queryAll<TeamMemberRow>(
    team.db,
    `SELECT * FROM team_members WHERE member_id IN (${SUBTREE_IDS}) ORDER BY network_level, member_id`,
    scopeId,
  );
  return team.independent ? members.map((member) => withAccountBalances(team, member)) : members;
}

function withAccountBalances({ db }: TeamContext, member: TeamMemberRow): TeamMemberRow {
  const balances = queryOne<Pick<TeamMemberRow, 'available_balance' | 'frozen_balance'>>(
    db,
    'SELECT cash_available AS available_balance, cash_frozen AS frozen_balance FROM accounts WHERE fund_account = ?',
    member.fund_account,
  );
  return { ...member, ...balances };
}

/** The daily figures of a scope's members, by date and member. */
export function metricRows({ db }: TeamContext, scopeId: string, { from, to }: DateRange): DailyMetricRow[] {
  return queryAll<DailyMetricRow>(
    db,
    `SELECT * FROM team_daily_metrics
     WHERE member_id IN (${SUBTREE_IDS}) AND stat_date BETWEEN ? AND ?
     ORDER BY stat_date, member_id`,
    scopeId,
    from,
    to,
  );
}

/** The relations within one list of members. Nobody outside the list is known to it. */
export interface MemberTree {
  members: TeamMemberRow[];
  find(memberId: string): TeamMemberRow | undefined;
  has(member: TeamMemberRow): boolean;
  children(member: TeamMemberRow): TeamMemberRow[];
  /** The member, then its children, their children and so on. */
  branch(member: TeamMemberRow): TeamMemberRow[];
  /** The parent, its parent and so on. */
  ancestors(member: TeamMemberRow): TeamMemberRow[];
  resolveRoot(member: TeamMemberRow): TeamMemberRow;
}

export function descendantsMap(members: TeamMemberRow[]): MemberTree {
  const byId = new Map(members.map((member) => [member.member_id, member]));
  const childrenOf = indexBy(members, (member) => member.parent_id);
  const chains = new Map<string, TeamMemberRow[]>();

  const children = (member: TeamMemberRow) => childrenOf(member.member_id);

  function branch(head: TeamMemberRow): TeamMemberRow[] {
    const found = [head];
    for (const member of found) found.push(...children(member));
    return found;
  }

  function ancestors(member: TeamMemberRow): TeamMemberRow[] {
    let chain = chains.get(member.member_id);
    if (!chain) {
      const parent = member.parent_id === null ? undefined : byId.get(member.parent_id);
      chain = parent ? [parent, ...ancestors(parent)] : [];
      chains.set(member.member_id, chain);
    }
    return chain;
  }

  return {
    members,
    find: (memberId) => byId.get(memberId),
    has: (member) => byId.has(member.member_id),
    children,
    branch,
    ancestors,
    resolveRoot: (member) => ancestors(member).at(-1) ?? member,
  };
}

/** A member with everyone below it, and the whole team tree around them. */
export interface Scope extends MemberTree {
  head: TeamMemberRow;
  network: MemberTree;
}

export function findScope(team: TeamContext, scopeId: string): Scope | undefined {
  const members = scopedMembers(team, scopeId);
  const [head] = members;
  return head && { ...descendantsMap(members), head, network: descendantsMap(allMembers(team)) };
}

/** The scope of a member that the caller has already found. */
export function loadScope(team: TeamContext, scopeId: string): Scope {
  const scope = findScope(team, scopeId);
  if (!scope) throw new Error(`Team member ${scopeId} does not exist`);
  return scope;
}

/** How many levels lie below the head of a branch. */
export function depthOf(tree: MemberTree, head: TeamMemberRow): number {
  return tree.branch(head).reduce((depth, member) => Math.max(depth, member.network_level - head.network_level), 0);
}

export function hasActiveStatus(member: Pick<TeamMemberRow, 'member_status'>): boolean {
  return member.member_status === 'ACTIVE';
}
