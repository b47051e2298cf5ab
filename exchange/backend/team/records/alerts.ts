/*
 * Lists the risk alerts of a network and moves them between statuses. The list joins each alert to
 * its member and its event history, and derives the latest note and update time from that history.
 * A status change updates the alert row and appends an event in one transaction, adding a member
 * activity when the alert is closed or reopened. The command then rereads the list, so its caller
 * gets the same shape as the list gives.
 */
import { insertRow, queryAll, queryOne, updateRows } from '../../db/query.ts';
import { rankSql } from '../../db/rank.ts';
import { inTransaction } from '../../db/transaction.ts';
import { nowIso } from '../../domain/dates.ts';
import { trimmed } from '../../domain/input.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import { type CommandContext, MAX_NOTE_LENGTH, readCode, readCommandContext, type StatusInput } from '../input.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import { ALERT_STATUSES, type AlertEventRow, type AlertStatus, type TeamAlertRow } from '../schema/records.ts';
import { canAccessScope, DEFAULT_ROOT_ID, SUBTREE_IDS } from '../scope.ts';
import { newRecordNumber } from '../tokens.ts';
import { recordActivity } from './activity.ts';
import { type HistoryEntry, readHistories, storedRecord } from './history.ts';

type MemberAlertRow = TeamAlertRow & Pick<TeamMemberRow, 'member_name' | 'member_role' | 'region' | 'city'>;

export interface RiskAlertRecord extends MemberAlertRow {
  latest_note: string;
  updated_at: string;
  history: HistoryEntry<AlertEventRow>[];
}

/** Open or acknowledged. The overview's "open" is narrower: it counts the status "OPEN" alone. */
export function isUnresolved(alert: TeamAlertRow): boolean {
  return alert.status !== 'RESOLVED';
}

export function findAlert({ db }: TeamContext, alertNo: string): TeamAlertRow | undefined {
  return queryOne<TeamAlertRow>(db, 'SELECT * FROM team_alerts WHERE alert_no = ?', alertNo);
}

export function riskAlerts(team: TeamContext, scopeId = DEFAULT_ROOT_ID): RiskAlertRecord[] {
  const alerts = queryAll<MemberAlertRow>(
    team.db,
    `SELECT alert.*, member.member_name, member.member_role, member.region, member.city
     FROM team_alerts alert
     JOIN team_members member ON member.member_id = alert.member_id
     WHERE alert.member_id IN (${SUBTREE_IDS})
     ORDER BY ${rankSql('alert.status', ['OPEN', 'ACKNOWLEDGED'])},
       ${rankSql('alert.severity', ['HIGH', 'MEDIUM'])},
       alert.created_at DESC, alert.alert_no DESC`,
    scopeId,
  );
  // All histories are fetched with one query for the whole list instead of one query per alert.
  const numbers = alerts.map((alert) => alert.alert_no);
  const historyOf = readHistories<AlertEventRow>(team, 'team_alert_events', 'alert_no', numbers);
  return alerts.map((alert) => {
    const history = historyOf(alert.alert_no);
    // Histories arrive newest first, so the first entry holds the latest note. An alert without
    // events gets an empty note and its own creation time as updated_at.
    const [latest] = history;
    return { ...alert, latest_note: latest?.note ?? '', updated_at: latest?.created_at ?? alert.created_at, history };
  });
}

export function updateRiskAlert(
  team: TeamContext,
  alertNo: string,
  input: StatusInput,
  context: CommandContext,
): RiskAlertRecord {
  // The scope decides whether the alert may be touched; the actor is used only to sign the event.
  const { scopeId, actorId } = readCommandContext(context);
  const alert = findAlert(team, alertNo);
  // An unknown number and an alert outside the scope get the same 403, so the answer does not tell
  // whether the alert exists.
  ensure(
    alert && canAccessScope(team, scopeId, alert.member_id),
    'TEAM_ALERT_DENIED',
    '当前网体无权处理该风险提醒',
    403,
  );
  const status = readCode(input.status, ALERT_STATUSES);
  ensure(status, 'TEAM_ALERT_INVALID', '风险状态无效');
  const note = trimmed(input.note);
  ensure(note.length <= MAX_NOTE_LENGTH, 'TEAM_ALERT_INVALID', '风险处理记录不能超过 500 个字符');
  // Entering or leaving RESOLVED needs a note, while a move between OPEN and ACKNOWLEDGED does
  // not. Sending the current status again skips both checks.
  if (status !== alert.status) {
    ensure(note || status !== 'RESOLVED', 'TEAM_ALERT_NOTE_REQUIRED', '解决风险时请填写处理结论');
    ensure(note || alert.status !== 'RESOLVED', 'TEAM_ALERT_NOTE_REQUIRED', '重新打开风险时请填写原因');
  }

  // A note with an unchanged status still adds an event, whose from_status and to_status are
  // equal. The same status without a note writes nothing and just returns the current record.
  if (note || status !== alert.status) {
    // The standard text can only stand in for moves that neither enter nor leave RESOLVED, since
    // the checks above demand a note for those.
    const standardNote = status === 'ACKNOWLEDGED' ? '风险提醒已知悉，进入跟踪处理。' : '风险提醒状态已更新。';
    // Without an actor the scope's own member signs the event. The id has to belong to a team
    // member, because readHistories joins the actor and drops events that have none.
    inTransaction(team.db, () => moveAlert(team, alert, status, note || standardNote, actorId || scopeId));
  }
  return storedRecord(riskAlerts(team, scopeId), 'alert_no', alertNo);
}

function moveAlert(team: TeamContext, alert: TeamAlertRow, status: AlertStatus, note: string, actorId: string): void {
  // One timestamp serves the event and the activity, so both show the same moment.
  const now = nowIso();
  updateRows<TeamAlertRow>(team.db, 'team_alerts', { status }, { alert_no: alert.alert_no });
  insertRow<AlertEventRow>(team.db, 'team_alert_events', {
    event_no: newRecordNumber('TAEV'),
    alert_no: alert.alert_no,
    actor_member_id: actorId,
    from_status: alert.status,
    to_status: status,
    note,
    created_at: now,
  });
  // Only RESOLVED to OPEN counts as reopening. Moving to ACKNOWLEDGED leaves a trace in the
  // alert's own events but none in the member's history.
  const reopens = alert.status === 'RESOLVED' && status === 'OPEN';
  if (status !== 'RESOLVED' && !reopens) return;
  recordActivity(team, {
    member_id: alert.member_id,
    title: reopens ? '风险提醒重新打开' : '风险提醒已闭环',
    description: note,
    reference_no: alert.alert_no,
    created_at: now,
  });
}
