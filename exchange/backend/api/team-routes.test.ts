/*
 * Sends requests through the whole backend to check the team routes: a leader's session from start
 * to end, the lock-out after wrong keys, and the member's own team. Each test builds its own app,
 * so sessions and failed attempts do not carry over.
 */
import { expect, it } from 'vitest';
import type { TeamAnswers } from './answers.ts';
import { createTestApp, LEADER_KEY } from './testing/test-app.ts';

it('takes a leader from sign-in through commands to sign-out', async () => {
  const { send } = await createTestApp();
  const session = await send('POST /api/team/session', { access_key: LEADER_KEY });
  expect(session).toMatchObject({ status: 201, headers: { 'cache-control': 'no-store' } });
  const asLeader = (route: string, body?: object) => send(route, body, { 'x-ixu-team-token': session.json.token });

  // A GET names its scope in the query, while the commands below name it in the body as scope_id.
  expect((await asLeader('GET /api/team/bootstrap?scope=TL1100')).json.scope.member_id).toBe('TL1100');
  const notice = { category: 'NOTICE', priority: 'NORMAL', title: '本周例会', summary: '周五下午三点线上例会。' };
  expect(await asLeader('POST /api/team/announcements', notice)).toMatchObject({
    status: 201,
    json: { announcement: { title: '本周例会' } },
  });
  // The token is valid here and only the scope is refused. With no wait to report, the details
  // still carry a zero.
  expect(await asLeader('POST /api/team/announcements', { ...notice, scope_id: 'NOBODY' })).toMatchObject({
    status: 403,
    json: { error_code: 'TEAM_SCOPE_DENIED', details: { retry_after_seconds: 0 } },
  });

  expect((await asLeader('DELETE /api/team/session')).json).toEqual({ revoked: true });
  // Signing out twice is no error: the route does not authenticate first, so a spent token is
  // answered with false.
  expect((await asLeader('DELETE /api/team/session')).json).toEqual({ revoked: false });
  expect((await asLeader('GET /api/team/bootstrap')).json.error_code).toBe('TEAM_SESSION_INVALID');
});

it('tells a locked-out client how long to wait', async () => {
  const { send } = await createTestApp();
  const signIn = () => send('POST /api/team/session', { access_key: 'wrong' });
  // Attempts 1 to 4 get a plain refusal; the fifth, below, is the first to be locked out.
  for (let attempt = 1; attempt < 5; attempt++) expect((await signIn()).status).toBe(403);
  expect(await signIn()).toMatchObject({
    status: 429,
    headers: { 'retry-after': '900' },
    json: { retryable: true, details: { retry_after_seconds: 900 } },
  });
});

it('lets the member act in their own team without a token', async () => {
  const { send } = await createTestApp();
  const own: TeamAnswers['POST /api/mobile/team-workspace'] = (await send('POST /api/mobile/team-workspace')).json;
  expect(own).toMatchObject({ available: true, fund_account: 'DEMO1001' });
  const acknowledged = await send('POST /api/mobile/team-alerts/TA-20260829-003/status', { status: 'ACKNOWLEDGED' });
  expect(acknowledged.json.alert.status).toBe('ACKNOWLEDGED');
  expect((await send('POST /api/mobile/team-goals/NONE')).json.error_code).toBe('TEAM_GOAL_DENIED');
});
