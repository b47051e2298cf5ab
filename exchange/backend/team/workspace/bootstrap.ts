/*
 * Builds the complete answer for a leader's workspace. Scope, records, volumes and commission
 * month are each read once and handed to the view functions, so the sections rest on the same
 * data. Two time windows run side by side: the last 30 days feed members, funds, performance and
 * diagnostics, while the current commission month feeds scorecard and dividends; the goal forecast
 * takes both. The viewer can differ from the head of the scope, and identity and session add only
 * what depends on the sign-in.
 */
import { pick } from '../../../shared/lists.ts';
import { nowIso } from '../../domain/dates.ts';
import { latestAccessEvents } from '../access/access-log.ts';
import { last30Days, periodOf } from '../calendar.ts';
import {
  type CompensationCenter,
  compensationCenterView,
  type EmptyCompensationCenter,
  emptyCompensationCenter,
} from '../commission/compensation-center.ts';
import {
  type DividendCenter,
  dividendCenterView,
  type EmptyDividendCenter,
  emptyDividendCenter,
} from '../commission/dividend-center.ts';
import { readCommissionMonth } from '../commission/month.ts';
import { type Payout, payoutInForce } from '../commission/payout.ts';
import type { TeamContext } from '../context.ts';
import { latestActivities } from '../records/activity.ts';
import { riskAlerts } from '../records/alerts.ts';
import { announcementRecords } from '../records/announcements.ts';
import { memberFollowups } from '../records/followups.ts';
import { goalRecords } from '../records/goals.ts';
import { fundObservations } from '../records/observations.ts';
import { actionTasks } from '../records/tasks.ts';
import type { AccessSessionRow, LeaderRole } from '../schema/access.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import { DEFAULT_ROOT_ID, loadScope, type MemberTree } from '../scope.ts';
import { scorecardView } from '../scorecard/scorecard.ts';
import { readVolumes } from '../volumes.ts';
import {
  actionCenter,
  followupCenter,
  fundCenter,
  informationCenter,
  riskCenter,
  withRelatedActions,
} from './centers.ts';
import { diagnosticsView } from './diagnostics.ts';
import { goalForecast } from './forecast.ts';
import { fundRows } from './funds.ts';
import { distributionsView, overviewView, performanceView } from './performance.ts';
import { memberProfiler, peopleInsights } from './profiles.ts';

export interface WorkspaceIdentity {
  identity_id: string;
  display_name: string;
  /**
   * ADMIN is not a leader role, and it does not pass the test for editing the scheme below.
   */
  access_role: LeaderRole | 'ADMIN';
}

interface BootstrapOptions {
  /** The scope's own head when absent. */
  viewerId?: string;
  /**
   * When absent, the workspace carries no identity and no access events, and the scheme cannot be
   * edited.
   */
  identity?: WorkspaceIdentity;
  /**
   * Narrowed to the three times, which are all that the workspace shows of a session.
   */
  session?: Pick<AccessSessionRow, 'created_at' | 'last_seen_at' | 'expires_at'>;
}

/** The dividend centre as a workspace carries it. Testing `scheme` narrows it, its compensation included. */
export type WorkspaceDividendCenter = { can_edit_scheme: boolean } & (
  | (DividendCenter & { compensation: CompensationCenter })
  | (EmptyDividendCenter & { compensation: EmptyCompensationCenter })
);

/**
 * Without a payout both centres are the empty ones and editing is off, whatever "canEdit" says.
 * Dividends and compensation switch together, which is what lets a test of the scheme narrow both.
 */
function workspaceDividends(period: string, payout: Payout | undefined, canEdit: boolean): WorkspaceDividendCenter {
  if (!payout)
    return { ...emptyDividendCenter(period), can_edit_scheme: false, compensation: emptyCompensationCenter() };
  return { ...dividendCenterView(payout), can_edit_scheme: canEdit, compensation: compensationCenterView(payout) };
}

/**
 * Copies named columns instead of the whole row, so a column added to the members table does not
 * reach the client by itself.
 */
function viewerView(viewer: TeamMemberRow) {
  return {
    ...pick(viewer, 'member_id', 'member_name', 'member_role', 'network_level', 'region', 'city'),
    ...pick(viewer, 'fund_account', 'member_status', 'risk_level', 'avatar_color'),
  };
}

/** A viewer may switch between their own network and those of their direct children. */
function scopeOptions(network: MemberTree, viewer: TeamMemberRow) {
  // The viewer comes first. Members further down than the direct children are not offered.
  return [viewer, ...network.children(viewer)].map((member) => ({
    ...pick(member, 'member_id', 'member_name', 'member_role', 'region', 'city'),
    branch_member_count: network.branch(member).length,
  }));
}

function readRecords(team: TeamContext, scopeId: string, viewerId: string) {
  // Read first, because the alerts below are joined with these tasks. Of the five lists, only the
  // announcements also depend on the viewer.
  const actions = actionTasks(team, scopeId);
  return {
    actions,
    alerts: riskAlerts(team, scopeId).map((alert) => withRelatedActions(alert, actions)),
    announcements: announcementRecords(team, scopeId, viewerId),
    followups: memberFollowups(team, scopeId),
    observations: fundObservations(team, scopeId),
  };
}

/** The whole workspace of one scope as one viewer sees it. The caller has checked that the viewer may. */
export function bootstrap(team: TeamContext, scopeId = DEFAULT_ROOT_ID, options: BootstrapOptions = {}) {
  const { viewerId = scopeId, identity, session } = options;
  const scope = loadScope(team, scopeId);
  // Looked up in the whole network and not among the scope's members, since a leader who opens a
  // child's scope stands above it. If the id is not found, the head is shown as viewer, but
  // "viewerId" keeps its value for the announcements and the editing test.
  const viewer = scope.network.find(viewerId) ?? scope.head;
  const memberCount = scope.members.length;
  const { actions, alerts, announcements, followups, observations } = readRecords(team, scopeId, viewerId);
  const information = informationCenter(announcements);

  // One read of the volumes serves the profiles, performance, overview, funds, diagnostics and the
  // forecast.
  const recent = readVolumes(team, scope, last30Days());
  // Prepared once from the shared data, then applied to the members and once more to the head for
  // "me".
  const profileOf = memberProfiler(scope, recent, followups);
  const members = scope.members.map(profileOf);
  const performance = performanceView(scope, recent, members);

  const month = readCommissionMonth(team, scope, periodOf());
  // Undefined when there is no payout for the month; the scorecard accepts that, and the dividend
  // centre falls back to its empty form.
  const payout = payoutInForce(month);
  // The goals are read for the period of the month just loaded, so forecast and commission figures
  // cannot drift apart.
  const forecast = goalForecast(month, recent, goalRecords(team, scopeId, month.period));
  // Takes a team leader who is the root of the commission month and is looking at their own scope.
  // The same leader opening a child's scope gets false, because the scope then differs from the
  // viewer.
  const canEditScheme =
    identity?.access_role === 'TEAM_LEADER' && viewerId === month.root.member_id && scopeId === viewerId;

  return {
    me: profileOf(scope.head),
    viewer: viewerView(viewer),
    identity: identity ? pick(identity, 'identity_id', 'display_name', 'access_role') : null,
    session: session ? pick(session, 'created_at', 'last_seen_at', 'expires_at') : null,
    scope: { ...pick(scope.head, 'member_id', 'member_name', 'member_role'), branch_member_count: memberCount },
    scope_options: scopeOptions(scope.network, viewer),
    access_audit: identity ? latestAccessEvents(team, identity.identity_id) : [],
    information_center: information,
    risk_center: riskCenter(alerts),
    action_center: actionCenter(actions),
    actions,
    fund_center: fundCenter(observations, memberCount),
    fund_observations: observations,
    followup_center: followupCenter(followups, memberCount),
    followups,
    people_insights: peopleInsights(members),
    diagnostics: diagnosticsView(scope, recent, alerts),
    generated_at: nowIso(),
    overview: overviewView(scope, recent, {
      alerts,
      unreadAnnouncements: information.unread,
      topBranch: performance.branches[0],
    }),
    network: members,
    members,
    funds: fundRows(scope, recent, observations),
    performance,
    distributions: distributionsView(scope),
    goals: forecast.goals,
    goal_forecast: forecast,
    operating_metrics: scorecardView(team, month, payout),
    dividend_center: workspaceDividends(month.period, payout, canEditScheme),
    announcements,
    activities: latestActivities(team, scopeId),
    alerts,
  };
}

/**
 * Follows the returned object, so a changed section changes this type as well.
 */
export type TeamWorkspace = ReturnType<typeof bootstrap>;
