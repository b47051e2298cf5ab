/*
 * Maps the team's HTTP routes to calls on the team network. A request enters through the adapter
 * in registerTeamRoutes, which builds one call object, and passes through a wrapper that settles
 * who is acting before the route's own handler runs. Leaders are identified by a session token and
 * a scope, members by their fund account. The handlers translate field names and wrap the result,
 * and the guarded ones turn a thrown error into the team's own failure answer.
 */
import { pick } from '../../shared/lists.ts';
import { failureOf } from '../domain/errors.ts';
import { type Fields, isFields } from '../domain/input.ts';
import type { Reply, RouteRequest } from '../system/http.ts';
import type { Router } from '../system/router.ts';
import type { TeamNetwork } from '../team/team-network.ts';
import { sendApiError } from './api-contract.ts';
import { admitMember, type MemberAccess } from './member-account.ts';
import { bodyOf, idempotencyKeyOf } from './request-fields.ts';
import { registerTable } from './route-table.ts';
import { teamSessionToken } from './team-session-token.ts';

/**
 * What a handler gets for one request. It is built anew each time, so nothing in it outlives the
 * answer.
 */
interface TeamCall {
  team: TeamNetwork;
  members: MemberAccess;
  request: RouteRequest;
  reply: Reply;
  body: Fields;
  param(name: string): string;
}

/**
 * Exists only after authentication has succeeded, so a handler that takes it can rely on the scope
 * and the viewer.
 */
interface LeaderCall extends TeamCall {
  access: ReturnType<TeamNetwork['authenticateSession']>;
  /** The part of the network that is acted on, and the leader who acts. */
  actor: { scopeId: string; actorId: string };
}

type TeamHandler<Answer> = (call: TeamCall) => Answer;

const CREATED = 201;

const teamBearerToken = (request: RouteRequest) => teamSessionToken(request.headers);

/**
 * Works from two readings of the same error: failureOf supplies the general fields, while the
 * waiting time is taken from the raw error. A lock-out of 900 seconds thus appears both as the
 * Retry-After header and as retry_after_seconds in the details.
 */
function sendTeamAccessError(reply: Reply, error: unknown): void {
  // An error that brings no status of its own counts as a refusal, hence 403.
  const { details, statusCode = 403, ...failure } = failureOf(error);
  const wait = isFields(error) ? Number(error.retryAfterSeconds ?? 0) : 0;
  // A wait of zero sends no header, though the details below still report the zero.
  if (wait) reply.header('Retry-After', wait);
  sendApiError(
    reply,
    { ...failure, statusCode, details: { ...(isFields(details) && details), retry_after_seconds: wait } },
    { fallbackCode: 'TEAM_ACCESS_DENIED', fallbackMessage: '无权查看该团队网体' },
  );
}

/** Answers with `status`, or with the team's failure answer. */
function guarded<Answer>(handle: TeamHandler<Answer>, status?: number): TeamHandler<Answer | undefined> {
  // The handler is not awaited, so it has to throw synchronously for its error to be caught here;
  // a rejected promise would pass through.
  return (call) => {
    try {
      const answer = handle(call);
      // Set only once the handler has returned, so that a failed command is not answered as
      // created.
      if (status) call.reply.code(status);
      return answer;
    } catch (error) {
      sendTeamAccessError(call.reply, error);
      return undefined;
    }
  };
}

/** For a signed-in leader, in a scope of their own network. */
function asLeader<Answer>(handle: (call: LeaderCall) => Answer, status?: number) {
  // Authentication happens inside the guard, so a bad token or a foreign scope gets the same kind
  // of answer as a failing command.
  return guarded((call) => {
    const { team, request, body } = call;
    // The token says who is asking and this field says which part of the network is meant. Both go
    // into the authentication together, so no handler has to check the scope again.
    const scopeId = request.method === 'GET' ? request.query.scope : body.scope_id;
    const access = team.authenticateSession(teamBearerToken(request), { scopeId });
    // The actor is taken from the authenticated access and not from the request, so a body cannot
    // name somebody else as the one who acts.
    return handle({ ...call, access, actor: { scopeId: access.scope.member_id, actorId: access.viewer.member_id } });
  }, status);
}

/** For the team member who is linked to the member's own fund account; no token is needed. */
function asMember<Answer>(handle: (call: TeamCall, fundAccount: string) => Answer): TeamHandler<Answer | undefined> {
  return (call) => {
    // The reply goes along so that a refusal can be answered there; without an account the handler
    // does not run at all.
    const fundAccount = admitMember(call.members, call.reply);
    return fundAccount === undefined ? undefined : handle(call, fundAccount);
  };
}

/**
 * Passes on just these two fields, so other keys in the body do not reach the status updates.
 */
const statusChange = (body: Fields) => pick(body, 'status', 'note');

/**
 * Keys read "METHOD path", and a ":name" segment is what param looks up. The satisfies clause at
 * the end checks every handler but keeps each route's own key and answer type, which a plain
 * annotation would widen.
 */
export const teamRoutes = {
  'POST /api/team/session': guarded(
    ({ team, body, request }) => team.createSession(body.access_key, { clientId: request.ip }),
    CREATED,
  ),
  'DELETE /api/team/session': ({ team, request }) => ({ revoked: team.revokeSession(teamBearerToken(request)) }),

  'GET /api/team/bootstrap': asLeader(({ team, access: { scope, viewer, identity, session } }) =>
    team.bootstrap(scope.member_id, { viewerId: viewer.member_id, identity, session }),
  ),

  'PATCH /api/team/goals/:goalId': asLeader(({ team, param, body, actor }) => ({
    goal: team.updateGoalTarget(param('goalId'), { targetValue: body.target_value, reason: body.reason }, actor),
  })),

  'PATCH /api/team/dividend-scheme': asLeader(({ team, body, request, actor }) => {
    // The idempotency key is read from the request by the shared helper and set after the picked
    // fields, next to the change it belongs to.
    const command = { ...pick(body, 'rates', 'config', 'reason'), idempotencyKey: idempotencyKeyOf(request) };
    return { scheme: team.updateDividendScheme(command, actor) };
  }),
  'POST /api/team/dividend-scheme/preview': asLeader(({ team, body, actor }) => ({
    preview: team.previewDividendScheme(pick(body, 'rates', 'config'), actor),
  })),
  'POST /api/team/dividend-calculator': asLeader(({ team, body, actor }) => {
    const sale = { sellerMemberId: body.seller_member_id, amountCents: body.amount_cents };
    return { simulation: team.simulateDifferentialTransaction(sale, actor) };
  }),

  'POST /api/team/announcements': asLeader(({ team, body, actor }) => {
    const announcement = pick(body, 'category', 'priority', 'title', 'summary');
    return { announcement: team.publishAnnouncement(announcement, actor) };
  }, CREATED),
  'PATCH /api/team/announcements/:announcementNo/read': asLeader(({ team, param, actor }) => ({
    announcement: team.acknowledgeAnnouncement(param('announcementNo'), actor),
  })),

  'PATCH /api/team/actions/:taskId': asLeader(({ team, param, body, actor }) => ({
    task: team.updateActionTask(param('taskId'), statusChange(body), actor),
  })),
  'POST /api/team/metric-actions': asLeader(({ team, body, actor }) => {
    const action = {
      metricId: body.metric_id,
      ownerMemberId: body.owner_member_id,
      actionIndex: body.action_index,
      priority: body.priority,
      dueAt: body.due_at,
    };
    return { task: team.createMetricAction(action, actor) };
  }, CREATED),
  'PATCH /api/team/alerts/:alertNo': asLeader(({ team, param, body, actor }) => ({
    alert: team.updateRiskAlert(param('alertNo'), statusChange(body), actor),
  })),

  'POST /api/team/members/:memberId/followups': asLeader(
    ({ team, param, body, actor }) => ({ followup: team.createMemberFollowup(param('memberId'), body, actor) }),
    CREATED,
  ),
  'PATCH /api/team/followups/:followupNo': asLeader(({ team, param, body, actor }) => ({
    followup: team.updateMemberFollowup(param('followupNo'), body, actor),
  })),
  'POST /api/team/members/:memberId/fund-observations': asLeader(
    ({ team, param, body, actor }) => ({ observation: team.createFundObservation(param('memberId'), body, actor) }),
    CREATED,
  ),
  'PATCH /api/team/fund-observations/:observationNo': asLeader(({ team, param, body, actor }) => ({
    observation: team.updateFundObservation(param('observationNo'), body, actor),
  })),

  'POST /api/mobile/team-workspace': asMember(({ team }, account) => team.mobileWorkspace(account)),
  'POST /api/mobile/team-alerts/:alertNo/status': guarded(
    asMember(({ team, param, body }, account) => ({
      alert: team.mobileUpdateRiskAlert(account, param('alertNo'), statusChange(body)),
    })),
  ),
  'POST /api/mobile/team-actions/:taskId/status': guarded(
    asMember(({ team, param, body }, account) => ({
      task: team.mobileUpdateActionTask(account, param('taskId'), statusChange(body)),
    })),
  ),
  'POST /api/mobile/team-goals/:goalId': guarded(
    asMember(({ team, param, body }, account) => {
      // Text such as "12" becomes the number 12, and a missing target becomes NaN. The leader's
      // route passes the field on as it was sent.
      const target = { targetValue: Number(body.target_value), reason: body.reason };
      return { goal: team.mobileUpdateGoal(account, param('goalId'), target) };
    }),
  ),
  'POST /api/mobile/team-announcements/:announcementNo/read': guarded(
    asMember(({ team, param }, account) => ({
      announcement: team.mobileAcknowledgeAnnouncement(account, param('announcementNo')),
    })),
  ),
} satisfies Record<string, TeamHandler<unknown>>;

/**
 * Registers the whole table at once; the function given as the last argument turns each handler
 * into one that takes a request and a reply.
 */
export function registerTeamRoutes(router: Router, team: TeamNetwork, members: MemberAccess): void {
  registerTable<TeamHandler<unknown>>(router, teamRoutes, (handle) => (request, reply) => {
    // A name that the path does not have reads as an empty string, so handlers need no check for
    // undefined.
    const param = (name: string) => request.params[name] ?? '';
    // Set before the handler runs, so failure answers carry it too.
    reply.header('Cache-Control', 'no-store');
    return handle({ team, members, request, reply, body: bodyOf(request), param });
  });
}
