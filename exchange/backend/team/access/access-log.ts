/*
 * Writes the audit trail of team access and reads back the latest entries of one identity. Events
 * are stored with plain ids, and the reader joins the member's name and role as they stand when
 * the log is read.
 */
import { insertRow, queryAll } from '../../db/query.ts';
import { nowIso } from '../../domain/dates.ts';
import type { TeamContext } from '../context.ts';
import type { AccessAction, AccessEventRow } from '../schema/access.ts';
import type { TeamIdentity } from './identities.ts';

/** The identity is absent when a key matched none. */
export function recordAccessEvent(
  { db }: TeamContext,
  identity: TeamIdentity | undefined,
  action: AccessAction,
  scopeMemberId = '',
): void {
  insertRow<AccessEventRow>(db, 'team_access_events', {
    identity_id: identity?.identity_id ?? '',
    member_id: identity?.member_id ?? '',
    action,
    scope_member_id: scopeMemberId,
    created_at: nowIso(),
  });
}

interface AccessAuditEntry extends Pick<AccessEventRow, 'action' | 'scope_member_id' | 'created_at'> {
  scope_member_name: string;
  scope_member_role: string;
}

export function latestAccessEvents({ db }: TeamContext, identityId: string): AccessAuditEntry[] {
  // The left join keeps events whose scope matches no member, such as a refused request for an
  // unknown id, with empty name and role. The event id settles the order of events that share a
  // timestamp.
  return queryAll<AccessAuditEntry>(
    db,
    `SELECT event.action, event.scope_member_id, event.created_at,
       COALESCE(scope.member_name, '') AS scope_member_name, COALESCE(scope.member_role, '') AS scope_member_role
     FROM team_access_events event
     LEFT JOIN team_members scope ON scope.member_id = event.scope_member_id
     WHERE event.identity_id = ?
     ORDER BY event.created_at DESC, event.id DESC
     LIMIT 12`,
    identityId,
  );
}
