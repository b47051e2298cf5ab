/*
 * Appends events to a member's history and reads the newest ones back for display. The commands
 * that change alerts, announcements, follow-ups, goals and tasks call recordActivity inside their
 * own transaction, so the event is rolled back if the command fails.
 */
import { insertRow, queryAll } from '../../db/query.ts';
import { money } from '../../domain/money.ts';
import type { TeamContext } from '../context.ts';
import type { MemberEventRow, TeamMemberRow } from '../schema/members.ts';
import { SUBTREE_IDS } from '../scope.ts';
import { randomHex } from '../tokens.ts';

type Activity = Pick<MemberEventRow, 'member_id' | 'title' | 'description' | 'reference_no' | 'created_at'>;

/** Notes in a member's history what a command did. */
export function recordActivity(
  { db }: TeamContext,
  activity: Activity,
  eventNo = `EVT-${activity.reference_no}-${randomHex(8)}`,
): void {
  // The amount of 0 makes latestActivities report has_amount as false for these rows.
  insertRow<MemberEventRow>(db, 'team_member_events', {
    event_no: eventNo,
    event_type: 'TEAM_UPDATE',
    amount: 0,
    ...activity,
  });
}

type ActivityRow = MemberEventRow &
  Pick<TeamMemberRow, 'member_name' | 'member_role' | 'avatar_color' | 'region' | 'city'>;

interface TeamActivity extends Omit<ActivityRow, 'amount'> {
  amount: string;
  has_amount: boolean;
}

export function latestActivities({ db }: TeamContext, scopeId: string): TeamActivity[] {
  // The event number breaks ties between events written at the same moment, so the cut at 80 rows
  // stays stable.
  const rows = queryAll<ActivityRow>(
    db,
    `SELECT event.*, member.member_name, member.member_role, member.avatar_color, member.region, member.city
     FROM team_member_events event
     JOIN team_members member ON member.member_id = event.member_id
     WHERE event.member_id IN (${SUBTREE_IDS})
     ORDER BY event.created_at DESC, event.event_no DESC
     LIMIT 80`,
    scopeId,
  );
  // has_amount tests the stored number, because the amount is text once money has formatted it.
  return rows.map((row) => ({ ...row, amount: money(row.amount), has_amount: row.amount !== 0 }));
}
