/*
 * Tests admission by signed token: which tokens are refused and with what code, what an admitted
 * user can reach, how a staging user gets an account, and which configurations stop the start. The
 * helpers build on each other: `sign` seals any text, `tokenFor` fills in the claims for one
 * route, and `sendAs` sends that route with its token. Tokens are made here without the backend's
 * code, so the two must agree on the format.
 */
import { createHmac } from 'node:crypto';
import { expect, it } from 'vitest';
import { executeApproval } from './admin/approval-execution.ts';
import type { PlatformIdentityConfig } from './config.ts';
import { createTestApp, keyOf, startApp, type TestApp } from './testing/test-app.ts';

/**
 * A valid setup that the cases vary. The secret has just the 32 characters required, and `boss`
 * has admin rights but no team rights.
 */
const IDENTITY: PlatformIdentityConfig = {
  environment: 'local',
  secret: 's'.repeat(32),
  bindings: { seller: { fundAccount: 'DEMOSELL1' }, boss: { fundAccount: 'DEMO1001', admin: true } },
  autoProvision: true,
};

/**
 * The HMAC covers the encoded text, because the backend checks the signature before it decodes
 * anything.
 */
function sign(text: string, secret = IDENTITY.secret): string {
  const data = Buffer.from(text).toString('base64url');
  return `${data}.${createHmac('sha256', secret).update(data).digest('base64url')}`;
}

/**
 * `claims` is spread last, so a case can replace any one claim of an otherwise valid token. The
 * default life of 60,000 ms is the longest that is accepted.
 */
function tokenFor(route: string, claims: object, secret?: string): string {
  const [method, path] = route.split(' ');
  return sign(JSON.stringify({ userId: 'seller', method, path, expires: Date.now() + 60_000, ...claims }), secret);
}

/**
 * An admin key always goes along, so that a refusal on an admin route is due to the user's rights
 * and not to a missing key.
 */
const sendAs = ({ send }: Pick<TestApp, 'send'>, userId: string, route: string, body?: object) =>
  send(route, body, { 'x-ixu-exchange-identity': tokenFor(route, { userId }), 'x-admin-key': keyOf('AUDITOR') });

it('refuses every token that is not exactly right', async () => {
  const { send } = await createTestApp({ platformIdentity: IDENTITY });
  const route = 'POST /619014.htm';
  // Cutting four characters off leaves a signature of 29 bytes instead of 32. `[]` is valid JSON
  // but holds no claims, so it fails as expired and not as invalid. `constructor` is a property
  // that plain objects inherit, and must still not be found among the bindings.
  const cases: [token: string, refusal: string][] = [
    ['', '401 PLATFORM_AUTHENTICATION_REQUIRED'],
    [tokenFor(route, {}, 'another secret'), '403 UNTRUSTED_PLATFORM_IDENTITY'],
    [tokenFor(route, {}).slice(0, -4), '403 UNTRUSTED_PLATFORM_IDENTITY'],
    [sign('not JSON'), '403 INVALID_PLATFORM_IDENTITY'],
    [tokenFor(route, { userId: ' ' }), '403 INVALID_PLATFORM_IDENTITY'],
    [sign('[]'), '403 EXPIRED_PLATFORM_IDENTITY'],
    [tokenFor('GET /619014.htm', {}), '403 EXPIRED_PLATFORM_IDENTITY'],
    [tokenFor(`${route}?a=1`, {}), '403 EXPIRED_PLATFORM_IDENTITY'],
    [tokenFor(route, { expires: Date.now() - 1 }), '403 EXPIRED_PLATFORM_IDENTITY'],
    [tokenFor(route, { expires: Date.now() + 61_000 }), '403 EXPIRED_PLATFORM_IDENTITY'],
    [tokenFor(route, { userId: 'constructor' }), '409 EXCHANGE_ACCOUNT_NOT_PROVISIONED'],
  ];
  for (const [token, refusal] of cases) {
    const { status, json } = await send(route, {}, { 'x-ixu-exchange-identity': token });
    expect(`${status} ${json.error_code}`).toBe(refusal);
  }
  // The answer is 401 and not 404, because the guard also covers paths without a route. `/health`
  // lies outside it and answers without a token.
  expect((await send('GET /api/no-such-route')).status).toBe(401);
  expect((await send('GET /health')).json.default_account).toBeNull();
});

it('holds a user to their own account and rights', async () => {
  const test = await createTestApp({ platformIdentity: IDENTITY });
  // Gives the error code if there is one and the status otherwise, so refusals and successes can
  // be compared in the same way.
  const outcome = async (userId: string, route: string, body?: object) => {
    const { status, json } = await sendAs(test, userId, route, body);
    return json.error_code ?? status;
  };
  expect((await sendAs(test, 'seller', 'POST /619820.htm')).json.fund_account).toBe('DEMOSELL1');
  // A foreign account is refused wherever it is named, in the body here and in the query below.
  expect(await outcome('seller', 'POST /619820.htm', { user_id: 'DEMO1001' })).toBe('ACCOUNT_ACCESS_DENIED');
  expect(await outcome('seller', 'POST /619820.htm?account=DEMO1001')).toBe('ACCOUNT_ACCESS_DENIED');
  expect(await outcome('seller', 'GET /api/admin/me')).toBe('PLATFORM_ADMIN_FORBIDDEN');
  expect(await outcome('boss', 'GET /api/team/bootstrap')).toBe('PLATFORM_TEAM_FORBIDDEN');
  expect(await outcome('seller', 'GET /api/meta/contract')).toBe(200);
  expect(await outcome('boss', 'GET /api/admin/me')).toBe(200);
});

it('opens one account for a new staging user, and keeps it over a restart', async () => {
  // `boss` is found among the configured bindings, so of these two only `early` is left to the
  // provisioner at the start.
  const platformIdentity = { ...IDENTITY, environment: 'staging', existingUserIds: ['early', 'boss'] };
  const first = await createTestApp({ platformIdentity });
  expect(first.app.service.state().accounts).toHaveLength(5);
  const session = (await sendAs(first, 'newcomer', 'GET /api/mobile/platform-session')).json;
  expect(session).toMatchObject({
    realFunds: false,
    account: { fund_account: expect.stringMatching(/^QA[0-9A-F]{32}$/) },
  });

  await first.app.close();
  const second = await startApp({ platformIdentity });
  // The whole answer must match, account number included, although the second app shares no memory
  // with the first.
  expect((await sendAs(second, 'newcomer', 'GET /api/mobile/platform-session')).json).toEqual(session);
});

it('fails a demo reset whole rather than take a staging user’s account away', async () => {
  const platformIdentity = { ...IDENTITY, environment: 'staging', existingUserIds: ['early'] };
  const { service } = (await createTestApp({ platformIdentity })).app;
  const before = service.state();
  const { request_no: requestNo } = service.requestAdminApproval({ action: 'DEMO_RESET', requestedBy: 'operator' });
  service.decideAdminApproval({ requestNo, reviewedBy: 'reviewer', approved: true });

  // The error reaches the caller, yet the approval keeps its FAILED status: that record has to
  // outlast the reset that was undone.
  expect(() => executeApproval(service, console, requestNo, 'reviewer')).toThrow('FOREIGN KEY');
  expect(service.adminApproval(requestNo).status).toBe('FAILED');
  expect(service.state()).toEqual(before);
});

// Each case spoils one field of a valid setup. An unknown account is noticed by the service, hence
// the different message.
it.each([
  [{ secret: 'short' }, 'Invalid independent exchange identity configuration'],
  [{ environment: 'production' }, 'Invalid independent exchange identity configuration'],
  [{ bindings: { someone: { fundAccount: '' } } }, 'Invalid exchange binding'],
  [{ bindings: { someone: { fundAccount: 'NONE' } } }, '资金账号 NONE 不存在'],
])('does not start with %j', async (change, message) => {
  await expect(createTestApp({ platformIdentity: { ...IDENTITY, ...change } })).rejects.toThrow(message);
});
