/*
 * Builds the administrator's view of all root networks together with the full workspace of one
 * chosen scope. Both entry points go through cachedCenter, which looks for an entry under the
 * current database revision and scope, and calls centerContent when there is none. That function
 * arranges all members in one tree, has bootstrap make a workspace for the chosen head and for
 * each root, condenses the roots with networkView and adds them up in centerSummary. The cache
 * hangs on the team context, so its entries are shared between requests.
 */
import { countBy, pick } from '../../../shared/lists.ts';
import { queryNumber } from '../../db/query.ts';
import { nowIso } from '../../domain/dates.ts';
import { textOf } from '../../domain/input.ts';
import { money, sumOf } from '../../domain/money.ts';
import type { TeamContext } from '../context.ts';
import { centsOf, percentage } from '../figures.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import { allMembers, descendantsMap, hasActiveStatus, type MemberTree } from '../scope.ts';
import { bootstrap, type TeamWorkspace, type WorkspaceIdentity } from '../workspace/bootstrap.ts';
import { adminNetworkChangeHistory, type NetworkChangeRecord } from './adjustment.ts';

const ADMIN_IDENTITY: WorkspaceIdentity = {
  identity_id: 'ADMIN-TEAM-CENTER',
  display_name: '管理端团队运营',
  access_role: 'ADMIN',
};

/**
 * Exceeding the first number cuts the cache down to the second, so a cleanup happens once in a
 * while and not on each new entry.
 */
const MAX_CACHED = 32;
const KEPT_WHEN_FULL = 16;

/**
 * Reduces a full workspace to one line of the network list. Names and region come from the root
 * itself, the counts and amounts from its whole network.
 */
function networkView({ me, overview, diagnostics, dividend_center }: TeamWorkspace) {
  const { payout_ratio, payout_cap_percent } = dividend_center.compensation.summary;
  return {
    root_member_id: me.member_id,
    root_member_name: me.member_name,
    ...pick(me, 'region', 'city'),
    ...pick(overview, 'member_count', 'active_rate', 'turnover_30d', 'total_funds'),
    ...pick(overview, 'open_alert_count', 'high_alert_count'),
    health_score: diagnostics.overall.score,
    health_grade: diagnostics.overall.grade,
    payout_ratio,
    payout_cap_percent,
  };
}

export type AdminNetwork = ReturnType<typeof networkView>;

/**
 * A branch count includes its head if tree.branch does; the view passes the length on without
 * adjusting it.
 */
function scopeOptionView(tree: MemberTree, member: TeamMemberRow) {
  const type: 'ROOT' | 'BRANCH' = member.parent_id === null ? 'ROOT' : 'BRANCH';
  return {
    ...pick(member, 'member_id', 'member_name', 'member_role', 'network_level', 'region', 'city'),
    root_member_id: tree.resolveRoot(member).member_id,
    branch_member_count: tree.branch(member).length,
    scope_type: type,
  };
}

export type AdminScopeOption = ReturnType<typeof scopeOptionView>;

function memberOptionView(tree: MemberTree, member: TeamMemberRow) {
  const root = tree.resolveRoot(member);
  return {
    ...pick(member, 'member_id', 'parent_id', 'member_name', 'member_role', 'network_level'),
    ...pick(member, 'region', 'city', 'member_status', 'risk_level'),
    root_member_id: root.member_id,
    root_member_name: root.member_name,
    direct_count: tree.children(member).length,
    branch_member_count: tree.branch(member).length,
  };
}

export type AdminMemberOption = ReturnType<typeof memberOptionView>;

/**
 * Most totals are sums over the networks, but the active count and its rate come straight from the
 * member list, since averaging the networks' percentages would ignore their sizes. Amounts are
 * turned into cents before adding and formatted once at the end.
 */
function centerSummary({ members }: MemberTree, networks: AdminNetwork[], scopeCount: number) {
  const activeCount = countBy(members, hasActiveStatus);
  return {
    network_count: networks.length,
    team_scope_count: scopeCount,
    member_count: sumOf(networks, (network) => network.member_count),
    active_member_count: activeCount,
    active_rate: percentage(activeCount, members.length),
    turnover_30d: money(sumOf(networks, (network) => centsOf(network.turnover_30d))),
    total_funds: money(sumOf(networks, (network) => centsOf(network.total_funds))),
    open_alert_count: sumOf(networks, (network) => network.open_alert_count),
    high_alert_count: sumOf(networks, (network) => network.high_alert_count),
  };
}

type AdminCenterSummary = ReturnType<typeof centerSummary>;

interface CenterContent {
  generated_at: string;
  /** Empty when there is no team at all. */
  summary: Partial<AdminCenterSummary>;
  networks: AdminNetwork[];
  scope_options: AdminScopeOption[];
  all_member_options?: AdminMemberOption[];
  network_changes?: NetworkChangeRecord[];
  selected_scope_id: string;
  selected_root_id: string;
  selected: TeamWorkspace | null;
}

export interface AdminTeamCenter extends CenterContent {
  performance: { cache_hit: 0 | 1; database_revision: number; compute_ms: number };
}

function centerContent(team: TeamContext, scopeId: string): CenterContent {
  const tree = descendantsMap(allMembers(team));
  // A root is recognised by a null parent, and several may exist side by side.
  const roots = tree.members.filter((member) => member.parent_id === null);
  // An unknown or empty scope is not an error: it selects the first root. Head is undefined only
  // when there is no root to fall back on either.
  const head = tree.find(scopeId) ?? roots[0];
  if (!head) {
    const nothingSelected = { selected_scope_id: '', selected_root_id: '', selected: null };
    return { generated_at: nowIso(), summary: {}, networks: [], scope_options: [], ...nothingSelected };
  }

  // The workspace is seen through the eyes of the network's root leader, whichever member heads
  // the scope, while the identity marks the viewer as an administrator.
  const workspaceFor = (member: TeamMemberRow) =>
    bootstrap(team, member.member_id, { viewerId: tree.resolveRoot(member).member_id, identity: ADMIN_IDENTITY });
  const selected = workspaceFor(head);
  // When the chosen head is itself a root, its workspace is used again, which saves one of the
  // costly bootstrap calls. The comparison by reference works because both come from the same
  // tree.
  const networks = roots.map((root) => networkView(root === head ? selected : workspaceFor(root)));
  // A member without anyone below is not offered as a scope unless it is a root. It can still be
  // selected by its id.
  const scopeHeads = tree.members.filter((member) => member.parent_id === null || tree.children(member).length > 0);
  // Restricts the change history to members of the chosen scope, so a move inside one branch does
  // not show up under its neighbour.
  const selectedIds = selected.members.map((member) => member.member_id);
  return {
    generated_at: nowIso(),
    summary: centerSummary(tree, networks, scopeHeads.length),
    networks,
    scope_options: scopeHeads.map((member) => scopeOptionView(tree, member)),
    all_member_options: tree.members.map((member) => memberOptionView(tree, member)),
    network_changes: adminNetworkChangeHistory(team, selectedIds),
    selected_scope_id: head.member_id,
    selected_root_id: tree.resolveRoot(head).member_id,
    selected,
  };
}

/** A centre as every later request gets it. It is shared between them and must never be changed. */
export interface CachedAdminCenter {
  readonly center: AdminTeamCenter;
  /** Its JSON text, once a request has asked for it. */
  body?: string;
}

/** Any write by this connection, even one that was rolled back, raises the revision. Time and other connections do not. */
function cachedCenter(team: TeamContext, scopeId: string): CachedAdminCenter {
  // Read before the content is built. If building it wrote anything, the entry would stay under an
  // older number that no later request asks for.
  const revision = queryNumber(team.db, 'SELECT total_changes() AS revision');
  // The scope is kept as it was given, so an empty scope and the first root's own id have separate
  // entries with the same selection.
  const key = `${revision}:${scopeId}`;
  const cache = team.adminCenterCache;
  const cached = cache.get(key);
  if (cached) return cached;

  const startedAt = Date.now();
  const content = centerContent(team, scopeId);
  const cost = { database_revision: revision, compute_ms: Date.now() - startedAt };
  // Stored with cache_hit already set to 1, because whoever reads this entry later is by
  // definition a hit. The request that built it gets the separate object below with 0; both share
  // the same content.
  cache.set(key, { center: { ...content, performance: { cache_hit: 1, ...cost } } });
  if (cache.size > MAX_CACHED) {
    // Keys come in the order of insertion and a hit does not move them, so the oldest entries go
    // first, however often they were used. With 33 entries, 17 are removed and 16 stay.
    for (const oldKey of [...cache.keys()].slice(0, -KEPT_WHEN_FULL)) cache.delete(oldKey);
  }
  return { center: { ...content, performance: { cache_hit: 0, ...cost } } };
}

/** Every root network, and the workspace of one scope: the first root's unless `scopeId` names a member. */
export function adminCenter(team: TeamContext, scopeId?: unknown): AdminTeamCenter {
  return cachedCenter(team, textOf(scopeId)).center;
}

export function adminCenterPayload(team: TeamContext, scopeId?: unknown): { cache_hit: 0 | 1; body: string } {
  const entry = cachedCenter(team, textOf(scopeId));
  // On a hit this keeps the text on the shared entry, so later hits skip the serialising. After a
  // miss the entry is not the stored one, and its text is not kept; the first hit serialises
  // again, with its own flag.
  entry.body ??= JSON.stringify(entry.center);
  return { cache_hit: entry.center.performance.cache_hit, body: entry.body };
}
