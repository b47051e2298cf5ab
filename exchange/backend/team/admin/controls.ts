/*
 * Gives an administrator the leader's commands for alerts and dividend schemes, and a direct
 * control over a member's status and risk level. The first two find the root of the network
 * concerned, sign the text with the administrator's name and hand over to the ordinary command
 * under the root's identity. The member control has no such counterpart here: it checks its input,
 * then writes the member and an activity entry itself.
 */
import { updateRows } from '../../db/query.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { isOneOf, textOf, trimmed } from '../../domain/input.ts';
import { previewDividendScheme } from '../commission/scheme-preview.ts';
import { type SchemeInput, updateDividendScheme } from '../commission/schemes.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import { actingAs, type CommandContext, isBetween, MAX_NOTE_LENGTH, type StatusInput } from '../input.ts';
import { recordActivity } from '../records/activity.ts';
import { findAlert, updateRiskAlert } from '../records/alerts.ts';
import { MEMBER_STATUSES, SEVERITIES, type TeamMemberRow } from '../schema/members.ts';
import { findMember, networkRoot } from '../scope.ts';
import { newRecordNumber } from '../tokens.ts';

// An administrator acts with the powers of a network's root leader, and is named in what is written.

export const DEFAULT_ADMIN_NAME = '管理员';

/**
 * The prefix takes five characters besides the name. A reason of 450 characters signed with the
 * default name comes to 458.
 */
const signedBy = (adminName: string, text: string) => `管理端 ${adminName}：${text}`;

export function adminUpdateRiskAlert(
  team: TeamContext,
  alertNo: string,
  input: StatusInput,
  adminName = DEFAULT_ADMIN_NAME,
) {
  const alert = findAlert(team, alertNo);
  const root = alert && networkRoot(team, alert.member_id);
  // One answer covers both an unknown alert and an alert whose member has no network, and it makes
  // root usable below.
  ensure(root, 'TEAM_ALERT_NOT_FOUND', '团队风险提醒不存在', 404);
  // The signature is added even to an empty note, so the alert's note names the administrator in
  // any case.
  const note = signedBy(adminName, trimmed(input.note));
  return updateRiskAlert(team, alertNo, { status: input.status, note }, actingAs(root.member_id));
}

type AdminSchemeInput = SchemeInput & Input<'rootMemberId' | 'scopeId'>;

/** Any member's id selects the root of that member's network. */
function asRootLeader(team: TeamContext, input: AdminSchemeInput): CommandContext {
  // An empty rootMemberId counts as missing, and scopeId is tried next. With neither, the lookup
  // fails and the command is refused.
  const root = networkRoot(team, textOf(input.rootMemberId || input.scopeId));
  ensure(root, 'TEAM_SCOPE_NOT_FOUND', '团队网体不存在', 404);
  return actingAs(root.member_id);
}

export function adminPreviewDividendScheme(team: TeamContext, input: AdminSchemeInput) {
  return previewDividendScheme(team, input, asRootLeader(team, input));
}

export function adminUpdateDividendScheme(team: TeamContext, input: AdminSchemeInput, adminName = DEFAULT_ADMIN_NAME) {
  // The network is settled before the reason is checked, so a wrong id is reported first.
  const context = asRootLeader(team, input);
  const reason = trimmed(input.reason);
  // Shorter than a leader's, to leave room for the administrator's name.
  ensure(
    isBetween(reason.length, 4, 450),
    'TEAM_DIVIDEND_SCHEME_REASON_REQUIRED',
    '调整方案时请填写 4 至 450 个字符的依据',
  );
  // The signed reason has to follow the spread, or the caller's unsigned one would replace it.
  return updateDividendScheme(team, { ...input, reason: signedBy(adminName, reason) }, context);
}

export function adminUpdateMemberControl(
  team: TeamContext,
  memberId: string,
  input: Input<'riskLevel' | 'risk_level' | 'memberStatus' | 'member_status' | 'reason'>,
  adminName = DEFAULT_ADMIN_NAME,
): TeamMemberRow {
  const member = findMember(team, memberId);
  ensure(member, 'TEAM_MEMBER_NOT_FOUND', '团队成员不存在', 404);
  // Either spelling is accepted, the camel-case one first. A value that is left out keeps the
  // member's present one, so status and risk level can be changed separately.
  const riskLevel = textOf(input.riskLevel || input.risk_level || member.risk_level).toUpperCase();
  const status = textOf(input.memberStatus || input.member_status || member.member_status).toUpperCase();
  ensure(
    isOneOf(SEVERITIES, riskLevel) && isOneOf(MEMBER_STATUSES, status),
    'TEAM_MEMBER_CONTROL_INVALID',
    '成员状态或风险等级无效',
  );
  const reason = trimmed(input.reason);
  ensure(
    isBetween(reason.length, 4, MAX_NOTE_LENGTH),
    'TEAM_MEMBER_CONTROL_REASON_REQUIRED',
    '调整成员管控时请填写 4 至 500 个字符的依据',
  );
  const isChange = riskLevel !== member.risk_level || status !== member.member_status;
  // Compared after upper-casing, so sending the present status in lower case is no change and
  // leaves no activity entry.
  ensure(isChange, 'TEAM_MEMBER_CONTROL_UNCHANGED', '成员风险与状态未发生变化');

  const now = nowIso();
  // Activating a member counts as activity and moves the time to now; any other status keeps the
  // old time.
  const changes = {
    risk_level: riskLevel,
    member_status: status,
    last_active_at: status === 'ACTIVE' ? now : member.last_active_at,
  };
  const description =
    `${adminName}将风险等级 ${member.risk_level} 调整为 ${riskLevel}，` +
    `成员状态 ${member.member_status} 调整为 ${status}。依据：${reason}`;
  // Both writes succeed or fail together, so no status changes without an entry that gives the old
  // values, the new ones and the reason.
  inTransaction(team.db, () => {
    updateRows<TeamMemberRow>(team.db, 'team_members', changes, { member_id: memberId });
    recordActivity(
      team,
      { member_id: memberId, title: '管理端更新成员风险管控', description, reference_no: memberId, created_at: now },
      newRecordNumber('EVT-ADMIN'),
    );
  });
  // Combines the row read at the start with the changes, which spares a second query.
  return { ...member, ...changes };
}
