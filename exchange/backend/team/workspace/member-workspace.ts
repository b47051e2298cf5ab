/*
 * Gives a linked fund account access to the team workspace and to a few updates. Reads and writes
 * start at accountMember, which resolves the account to a team member. mobileWorkspace answers an
 * unlinked account with a message, whereas the update functions go through asLinkedMember, which
 * refuses it, and then call the shared record functions in that member's name.
 */
import { queryOne } from '../../db/query.ts';
import { textOf, trimmed } from '../../domain/input.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import { actingAs, type CommandContext, type StatusInput } from '../input.ts';
import { updateRiskAlert } from '../records/alerts.ts';
import { acknowledgeAnnouncement } from '../records/announcements.ts';
import { type GoalInput, updateGoalTarget } from '../records/goals.ts';
import { updateActionTask } from '../records/tasks.ts';
import type { LinkType, TeamMemberRow } from '../schema/members.ts';
import { bootstrap, type TeamWorkspace, type WorkspaceIdentity } from './bootstrap.ts';

// The team as a member reaches it from the trading client: through a linked fund account, without a leader session.

const NOT_LINKED = '当前账户尚未关联团队身份';

interface LinkedMember extends TeamMemberRow {
  link_type: LinkType;
  linked_fund_account: string;
}

/**
 * Accepts an unknown value, trims it and binds it as a query parameter. The inner join means that
 * a link whose member no longer exists also yields nothing.
 */
export function accountMember({ db }: TeamContext, fundAccount: unknown): LinkedMember | undefined {
  return queryOne<LinkedMember>(
    db,
    `SELECT member.*, link.link_type, link.fund_account AS linked_fund_account
     FROM team_account_links link
     JOIN team_members member ON member.member_id = link.member_id
     WHERE link.fund_account = ?`,
    trimmed(fundAccount),
  );
}

/**
 * Callers must check available first; the workspace exists in the true case and the message in the
 * false one.
 */
type MobileTeamWorkspace =
  | { available: true; fund_account: string; link_type: LinkType; workspace: TeamWorkspace }
  | { available: false; fund_account: string; message: string };

export function mobileWorkspace(team: TeamContext, fundAccount: unknown): MobileTeamWorkspace {
  const member = accountMember(team, fundAccount);
  if (!member) return { available: false, fund_account: textOf(fundAccount), message: NOT_LINKED };
  // Made up from the member row for this call. Network level 0 becomes TEAM_LEADER and any other
  // level BRANCH_LEADER, while the workspace itself is rooted at the member's own id.
  const identity: WorkspaceIdentity = {
    identity_id: `MOBILE-${member.member_id}`,
    display_name: member.member_name,
    access_role: member.network_level === 0 ? 'TEAM_LEADER' : 'BRANCH_LEADER',
  };
  return {
    available: true,
    fund_account: textOf(fundAccount),
    link_type: member.link_type,
    workspace: bootstrap(team, member.member_id, { identity }),
  };
}

/**
 * The acting member comes from the account link and not from the command's input. An unlinked
 * account fails here with a 403.
 */
function asLinkedMember(team: TeamContext, fundAccount: unknown): CommandContext {
  const member = accountMember(team, fundAccount);
  ensure(member, 'TEAM_ACCOUNT_NOT_LINKED', NOT_LINKED, 403);
  return actingAs(member.member_id);
}

/**
 * As in the updates below, the link is resolved while the arguments are evaluated, so an unlinked
 * account is refused before the record function runs.
 */
export function mobileUpdateRiskAlert(team: TeamContext, fundAccount: unknown, alertNo: string, input: StatusInput) {
  return updateRiskAlert(team, alertNo, input, asLinkedMember(team, fundAccount));
}

export function mobileUpdateActionTask(team: TeamContext, fundAccount: unknown, taskId: string, input: StatusInput) {
  return updateActionTask(team, taskId, input, asLinkedMember(team, fundAccount));
}

export function mobileUpdateGoal(team: TeamContext, fundAccount: unknown, goalId: string, input: GoalInput) {
  return updateGoalTarget(team, goalId, input, asLinkedMember(team, fundAccount));
}

export function mobileAcknowledgeAnnouncement(team: TeamContext, fundAccount: unknown, announcementNo: string) {
  return acknowledgeAnnouncement(team, announcementNo, asLinkedMember(team, fundAccount));
}
