/*
 * Opens, checks and ends leader sessions, and decides which part of the network an identity may
 * see. Signing in passes the client's limit, turns the key into an identity and stores a session
 * under the digest of a random token; the caller receives the token itself. Each later call looks
 * the session up by that digest and resolves the requested scope against the current tree. One-off
 * key checks share the scope rule but leave no session. Grants and refused scopes go to the access
 * log.
 */
import { execute, insertRow, queryOne } from '../../db/query.ts';
import type { Input } from '../../domain/context.ts';
import { isoTime, nowIso } from '../../domain/dates.ts';
import { textOf } from '../../domain/input.ts';
import type { TeamContext } from '../context.ts';
import { accessError, ensure } from '../errors.ts';
import type { AccessSessionRow } from '../schema/access.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import { canAccessScope, findMember } from '../scope.ts';
import { hashAccessKey, newSessionToken, randomHex } from '../tokens.ts';
import { recordAccessEvent } from './access-log.ts';
import { identityForKey, type TeamIdentity } from './identities.ts';
import { assertLoginAllowed, LOGIN_LOCK_MS, registerLoginFailure } from './login-limit.ts';

interface TeamSessionGrant {
  token: string;
  expires_at: string;
  identity: Pick<TeamIdentity, 'identity_id' | 'display_name' | 'access_role'>;
  viewer: Pick<TeamMemberRow, 'member_id' | 'member_name'>;
}

interface TeamAccess {
  identity: TeamIdentity;
  viewer: TeamMemberRow;
  scope: TeamMemberRow;
}

interface TeamSessionAccess extends TeamAccess {
  session: Pick<AccessSessionRow, 'session_id' | 'created_at' | 'last_seen_at' | 'expires_at'>;
}

const wrongKey = () => accessError('TEAM_ACCESS_DENIED', '团队长访问密钥无效', 403);

/**
 * Clients that give no id share one failure count under 'local'. The key is accepted before the
 * member is looked up, so an identity without a member is refused but does not count as a failed
 * sign-in.
 */
export function createSession(team: TeamContext, key: unknown, { clientId }: Input<'clientId'> = {}): TeamSessionGrant {
  const identity = admitKey(team, textOf(key), textOf(clientId) || 'local');
  const viewer = findMember(team, identity.member_id);
  ensure(viewer, 'TEAM_ACCESS_DENIED', '团队长身份未绑定有效网体', 403);

  const token = newSessionToken();
  const now = nowIso();
  const expiresAt = isoTime(Date.parse(now) + team.sessionTtlMs);
  // Clears out ended sessions of all identities. A live session has a null revoked_at, and a
  // comparison with null does not match, so it stays.
  execute(team.db, 'DELETE FROM team_access_sessions WHERE expires_at <= ? OR revoked_at <= ?', now, now);
  insertRow<AccessSessionRow>(team.db, 'team_access_sessions', {
    session_id: `TS-${randomHex(24)}`,
    identity_id: identity.identity_id,
    token_hash: hashAccessKey(token),
    last_scope_member_id: identity.member_id,
    created_at: now,
    last_seen_at: now,
    expires_at: expiresAt,
    revoked_at: null,
  });
  recordAccessEvent(team, identity, 'LOGIN_SUCCESS', identity.member_id);

  const { identity_id, display_name, access_role } = identity;
  return {
    token,
    expires_at: expiresAt,
    identity: { identity_id, display_name, access_role },
    viewer: { member_id: viewer.member_id, member_name: viewer.member_name },
  };
}

/** The identity of a key, under the sign-in limit of the client. */
function admitKey(team: TeamContext, key: string, clientId: string): TeamIdentity {
  assertLoginAllowed(team, clientId);
  const identity = identityForKey(team, key);
  if (identity) {
    // A right key wipes the client's earlier failures, so they do not add up across successful
    // sign-ins.
    team.loginAttempts.delete(clientId);
    return identity;
  }
  const attempt = registerLoginFailure(team, clientId);
  recordAccessEvent(team, undefined, 'ACCESS_DENIED');
  // The failure that reaches the limit is itself answered with 429 and a wait of 900 seconds;
  // those before it get the plain 403.
  if (!attempt.lockedUntil) throw wrongKey();
  throw accessError('TEAM_LOGIN_RATE_LIMITED', '登录失败次数过多，账号入口已临时保护', 429, LOGIN_LOCK_MS / 1000);
}

export function authenticateSession(
  team: TeamContext,
  token: string,
  { scopeId }: Input<'scopeId'> = {},
): TeamSessionAccess {
  ensure(token, 'TEAM_SESSION_REQUIRED', '请先登录团队经营中心', 401);
  const now = nowIso();
  // Everything is checked again on each call, so revoking a session or deactivating its identity
  // takes effect with the next one. An unknown, expired or revoked token gets the same 401.
  const live = queryOne<AccessSessionRow & TeamIdentity>(
    team.db,
    `SELECT session.*, identity.member_id, identity.display_name, identity.access_role, identity.active
     FROM team_access_sessions session
     JOIN team_access_identities identity ON identity.identity_id = session.identity_id
     WHERE session.token_hash = ? AND session.revoked_at IS NULL AND session.expires_at > ? AND identity.active = 1`,
    hashAccessKey(token),
    now,
  );
  ensure(live, 'TEAM_SESSION_INVALID', '登录会话已失效，请重新登录', 401);

  const { identity_id, member_id, display_name, access_role, active, session_id, created_at, expires_at } = live;
  const identity = { identity_id, member_id, display_name, access_role, active };
  const access = resolveIdentityAccess(team, identity, textOf(scopeId));
  const viewed = access.scope.member_id;
  // Logs a change of scope, not each request: viewing A, A, B and A gives at most three entries,
  // and two if A was already the scope last seen.
  if (live.last_scope_member_id !== viewed) recordAccessEvent(team, identity, 'SCOPE_VIEW', viewed);
  // Moves the last use and the last scope but not expires_at, so use does not prolong a session. A
  // refused scope has thrown before this and leaves the row as it was.
  execute(
    team.db,
    'UPDATE team_access_sessions SET last_seen_at = ?, last_scope_member_id = ? WHERE session_id = ?',
    now,
    viewed,
    session_id,
  );
  return { ...access, session: { session_id, created_at, last_seen_at: now, expires_at } };
}

/** Admits a scope only inside the identity's own subtree, as the tree stands now. */
function resolveIdentityAccess(team: TeamContext, identity: TeamIdentity, scopeId: string): TeamAccess {
  const requested = scopeId || identity.member_id;
  const viewer = findMember(team, identity.member_id);
  const scope = findMember(team, requested);
  // An unknown scope and one outside the subtree get the same answer, so the reply does not tell
  // whether a member exists. The log keeps the id that was asked for.
  if (viewer && scope && canAccessScope(team, viewer.member_id, requested)) return { identity, viewer, scope };
  recordAccessEvent(team, identity, 'ACCESS_DENIED', requested);
  throw accessError('TEAM_SCOPE_DENIED', '当前团队长无权查看该网体范围', 403);
}

/** Whether a session was ended; an expired one still counts. */
export function revokeSession({ db }: TeamContext, token: string): boolean {
  if (!token) return false;
  // Rows already revoked do not match, so ending a session twice gives true and then false, and
  // the first time of revocation stands.
  const { changes } = execute(
    db,
    'UPDATE team_access_sessions SET revoked_at = ? WHERE token_hash = ? AND revoked_at IS NULL',
    nowIso(),
    hashAccessKey(token),
  );
  return changes > 0;
}

/** Checks a key for one call, without a session and outside the sign-in limit. */
export function authenticate(team: TeamContext, key: string, { scopeId }: Input<'scopeId'> = {}): TeamAccess {
  const identity = identityForKey(team, key);
  if (!identity) {
    recordAccessEvent(team, undefined, 'ACCESS_DENIED', textOf(scopeId));
    throw wrongKey();
  }
  const access = resolveIdentityAccess(team, identity, textOf(scopeId));
  const viewed = access.scope.member_id;
  // With no session to remember the last scope, a call for another member's scope is logged as a
  // view each time.
  if (viewed !== identity.member_id) recordAccessEvent(team, identity, 'SCOPE_VIEW', viewed);
  recordAccessEvent(team, identity, 'LOGIN_SUCCESS', identity.member_id);
  return access;
}
