/*
 * Plans and carries out the move of a member with its whole branch to another parent. A plan is
 * computed first from an in-memory tree of all members and writes nothing; the other steps take
 * that plan, and the SQL ones find the branch afresh by putting the moved member's id into
 * SUBTREE_IDS. The writes are separate statements: parent and levels, then scopes of open work,
 * then the scopes remembered by sessions. Counting and fingerprinting only read, so they can serve
 * a preview as well as the real move.
 */
import { ascending, sorted } from '../../../shared/lists.ts';
import { Filter } from '../../db/filter.ts';
import { execute, queryNumber, updateRows } from '../../db/query.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { sha256Hex } from '../../domain/hashing.ts';
import { trimmed } from '../../domain/input.ts';
import { money, sumOf } from '../../domain/money.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import { sum } from '../figures.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import { allMembers, depthOf, descendantsMap, type MemberTree, SUBTREE_IDS } from '../scope.ts';

/** A member with its whole branch, about to be hung under another parent. */
export interface Move {
  network: MemberTree;
  member: TeamMemberRow;
  /**
   * Undefined when the member has no ancestor, that is, when it heads its network.
   */
  oldParent: TeamMemberRow | undefined;
  newParent: TeamMemberRow;
  root: TeamMemberRow;
  /** The member, then everyone below it. */
  subtree: TeamMemberRow[];
  newLevel: number;
  /**
   * Added to the level of each branch member, so the branch keeps its shape; negative when it
   * moves up.
   */
  levelDelta: number;
  /**
   * Both depths are counted in levels below the root the member has before the move.
   */
  depthBefore: number;
  depthAfter: number;
}

export type MoveInput = Input<'memberId' | 'member_id' | 'newParentId' | 'new_parent_id'>;

/**
 * The camelCase name wins, and an empty value falls through to the snake_case one. The choice is
 * made before trimming, so a value of blanks still wins.
 */
export function readMoveIds(input: MoveInput) {
  return {
    member_id: trimmed(input.memberId || input.member_id),
    new_parent_id: trimmed(input.newParentId || input.new_parent_id),
  };
}

export function planMove(team: TeamContext, input: MoveInput): Move {
  const ids = readMoveIds(input);
  const network = descendantsMap(allMembers(team));
  const member = network.find(ids.member_id);
  ensure(member, 'TEAM_NETWORK_MEMBER_NOT_FOUND', '请选择需要调整归属的团队成员', 404);
  const newParent = network.find(ids.new_parent_id);
  ensure(newParent, 'TEAM_NETWORK_PARENT_NOT_FOUND', '请选择有效的新直属上级', 404);

  const root = network.resolveRoot(member);
  // Taken from the tree as it stands before the move, as is everything else in the plan.
  const subtree = network.branch(member);
  const moving = new Set(subtree);
  const newLevel = newParent.network_level + 1;
  // A member at level 3 going under a parent at level 1 gets level 2 and a delta of -1, so a
  // descendant at level 5 ends at 4.
  const levelDelta = newLevel - member.network_level;
  // The tree is not rebuilt: members of the branch count with their shifted level, the others with
  // their present one.
  const deepestAfter = network
    .branch(root)
    .reduce((deepest, other) => Math.max(deepest, other.network_level + (moving.has(other) ? levelDelta : 0)), 0);
  return {
    network,
    member,
    oldParent: network.ancestors(member)[0],
    newParent,
    root,
    subtree,
    newLevel,
    levelDelta,
    depthBefore: depthOf(network, root),
    depthAfter: deepestAfter - root.network_level,
  };
}

/**
 * Not repeatable: the level change is relative, so a second run with the same plan would shift the
 * branch again.
 */
export function moveSubtree({ db }: TeamContext, { member, newParent, levelDelta }: Move): void {
  updateRows<TeamMemberRow>(db, 'team_members', { parent_id: newParent.member_id }, { member_id: member.member_id });
  execute(
    db,
    `UPDATE team_members SET network_level = network_level + ? WHERE member_id IN (${SUBTREE_IDS})`,
    levelDelta,
    member.member_id,
  );
}

/** Changes with every new member and every change of a parent or a level, in any network. */
export function networkHierarchyFingerprint(members: TeamMemberRow[]): string {
  // Sorting by id makes the hash independent of the order in which the members were read.
  const byId = ascending((member: TeamMemberRow) => member.member_id);
  // A head A with one child B gives "A:ROOT:0|B:A:1" before hashing.
  const items = sorted(members, byId).map(
    (member) => `${member.member_id}:${member.parent_id ?? 'ROOT'}:${member.network_level}`,
  );
  return sha256Hex(items.join('|'));
}

/** The unfinished records that follow a branch when it moves, and the columns that tie them to it. */
const OPEN_WORK = {
  team_action_tasks: { isOpen: "status <> 'COMPLETED'", people: ['owner_member_id'] },
  team_member_followups: { isOpen: "status = 'PLANNED'", people: ['member_id', 'owner_member_id'] },
  team_fund_observations: { isOpen: "status = 'WATCHING'", people: ['member_id', 'owner_member_id'] },
};

/** Rows in which any of the columns names a member of the moving branch. */
function inBranch({ member }: Move, columns = ['member_id']): Filter {
  const condition = columns.map((column) => `${column} IN (${SUBTREE_IDS})`).join(' OR ');
  // Each column brings its own copy of the subquery with one placeholder, so the member id is
  // passed once per column.
  return new Filter().where(condition, ...columns.map(() => member.member_id));
}

/**
 * Expired sessions are included; a caller that wants live ones adds the expiry condition itself.
 */
function unrevokedSessions({ member }: Move): Filter {
  const identities = `SELECT identity_id FROM team_access_identities WHERE member_id IN (${SUBTREE_IDS})`;
  return new Filter().where('revoked_at IS NULL').where(`identity_id IN (${identities})`, member.member_id);
}

/** What hangs on the moving branch. */
export function countDependencies({ db }: TeamContext, move: Move) {
  const count = (table: string, { sql, args }: Filter) =>
    queryNumber(db, `SELECT COUNT(*) FROM ${table} ${sql}`, ...args);
  const countOpen = (table: keyof typeof OPEN_WORK) =>
    count(table, inBranch(move, OPEN_WORK[table].people).where(OPEN_WORK[table].isOpen));
  // A function, so that each count starts from its own filter and the severity condition of one
  // cannot reach the other.
  const unresolved = () => inBranch(move).where("status <> 'RESOLVED'");
  const openWork = {
    open_task_count: countOpen('team_action_tasks'),
    planned_followup_count: countOpen('team_member_followups'),
    watching_fund_count: countOpen('team_fund_observations'),
  };
  // High alerts are also part of the open ones. The money is summed from the members in the plan,
  // while the counts are queried from the database.
  return {
    open_alert_count: count('team_alerts', unresolved()),
    high_alert_count: count('team_alerts', unresolved().where("severity = 'HIGH'")),
    ...openWork,
    active_identity_count: count('team_access_identities', inBranch(move).where('active = 1')),
    active_session_count: count('team_access_sessions', unrevokedSessions(move).where('expires_at > ?', nowIso())),
    reassignment_count: sum(Object.values(openWork)),
    frozen_funds: money(sumOf(move.subtree, (member) => member.frozen_balance)),
    pending_settlement: money(sumOf(move.subtree, (member) => member.pending_settlement)),
  };
}

export type MoveDependencies = ReturnType<typeof countDependencies>;

/** Gives the branch its open work that was scoped outside it, and tells how many records changed. */
export function rescopeOpenWork({ db }: TeamContext, move: Move, now: string): number {
  const memberId = move.member.member_id;
  return sumOf(Object.entries(OPEN_WORK), ([table, { isOpen, people }]) => {
    // Work already scoped to someone inside the branch keeps its scope, so the result can be lower
    // than reassignment_count.
    const { sql, args } = inBranch(move, people).where(isOpen).where(`scope_root_id NOT IN (${SUBTREE_IDS})`, memberId);
    // The two SET placeholders come before those of the filter, so their values must come first.
    return execute(db, `UPDATE ${table} SET scope_root_id = ?, updated_at = ? ${sql}`, memberId, now, ...args).changes;
  });
}

/**
 * Points each unrevoked session of the branch back to the member its own identity belongs to,
 * whatever scope it had open before.
 */
export function resetLeaderSessions({ db }: TeamContext, move: Move): void {
  const { sql, args } = unrevokedSessions(move);
  execute(
    db,
    `UPDATE team_access_sessions
     SET last_scope_member_id =
       (SELECT member_id FROM team_access_identities WHERE identity_id = team_access_sessions.identity_id)
     ${sql}`,
    ...args,
  );
}
