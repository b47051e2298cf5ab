/*
 * Tests sign-in, sessions, scope checks and the seeding of identities through a whole test team.
 * Expected outcomes are written as 'accepted' or as a status and code, which is the form that
 * refusal gives. Time moves through passTime, so limits can be checked to the millisecond. Calling
 * restart seeds the same database again with other options, which shows what survives a new start.
 */
import { expect, test, vi } from 'vitest';
import { queryAll, updateRows } from '../../db/query.ts';
import { passTime } from '../../testing/clock.ts';
import { createTestTeam, NOW, ROOT_KEY, refusal } from '../testing/team-fixture.ts';
import { hashAccessKey } from '../tokens.ts';
import { identityForKey } from './identities.ts';

/**
 * Hoisted so that the key is set before the imports run, because the identities module puts it
 * into its list of branch leaders when it loads.
 */
const EAST_KEY = vi.hoisted(() => {
  vi.stubGlobal('IXU_TEAM_EAST_KEY', 'the east key');
  return 'the east key';
});
const MINUTE = 60_000;

test('the fifth wrong key locks the client out for fifteen minutes', () => {
  const { team } = createTestTeam();
  const signIn = (key: string, clientId = 'phone') => refusal(() => team.createSession(key, { clientId }));
  // An empty key counts as a failure like any other, so these are failures one to four.
  for (const key of ['a', 'b', '', 'd']) expect(signIn(key)).toBe('403 TEAM_ACCESS_DENIED');
  expect(() => team.createSession('e', { clientId: 'phone' })).toThrow(
    expect.objectContaining({ statusCode: 429, retryAfterSeconds: 900 }),
  );

  // 14 of the 15 minutes are gone, so 60 seconds remain. Even the right key is refused, because
  // the limit is checked before the key is looked up.
  passTime(14 * MINUTE);
  expect(() => team.createSession(ROOT_KEY, { clientId: 'phone' })).toThrow(
    expect.objectContaining({ message: '登录失败次数过多，请稍后再试', retryAfterSeconds: 60 }),
  );
  // Failures are counted by client, so another device can still sign in.
  expect(signIn(ROOT_KEY, 'tablet')).toBe('accepted');
  // The lock now has 0 ms left, which no longer blocks, and the ten-minute window is long over.
  // The count restarts, and 'f' is merely a first failure.
  passTime(MINUTE);
  expect(signIn('f')).toBe('403 TEAM_ACCESS_DENIED');
  expect(signIn(ROOT_KEY)).toBe('accepted');
});

test('failures are forgotten after a right key and after their window', () => {
  const { team } = createTestTeam({ loginMaxFailures: 1 });
  // No client id is given, so all these attempts share one count. With the option set to 1, two
  // wrong keys are still plainly denied, and the third in a window is the one that is limited.
  const failTwice = () => ['a', 'b'].map((key) => refusal(() => team.createSession(key)));
  const denied = ['403 TEAM_ACCESS_DENIED', '403 TEAM_ACCESS_DENIED'];
  expect(failTwice()).toEqual(denied);
  team.createSession(ROOT_KEY);
  expect(failTwice()).toEqual(denied);
  // The extra millisecond matters: the window has passed only when more than ten minutes have gone
  // by.
  passTime(10 * MINUTE + 1);
  expect(failTwice()).toEqual(denied);
  expect(refusal(() => team.createSession('c'))).toBe('429 TEAM_LOGIN_RATE_LIMITED');
});

test('a branch leader is kept inside their branch, and the log shows what they tried', () => {
  const { team } = createTestTeam();
  const { token } = team.createSession(EAST_KEY);
  for (const scopeId of ['TL1000', 'M1210', 'NOBODY']) {
    expect(refusal(() => team.authenticateSession(token, { scopeId }))).toBe('403 TEAM_SCOPE_DENIED');
  }
  // The second look at the same scope adds no log entry, because the session remembers the scope
  // it saw last.
  team.authenticateSession(token, { scopeId: 'M1111' });
  team.authenticateSession(token, { scopeId: 'M1111' });

  // Without a scope the session returns to the leader's own network. That differs from M1111, so
  // it is logged as a view of TL1100.
  const { scope, identity } = team.authenticateSession(token);
  const log = team.bootstrap(scope.member_id, { identity }).access_audit;
  expect(log.map((entry) => `${entry.action} ${entry.scope_member_id}`)).toEqual([
    'SCOPE_VIEW TL1100',
    'SCOPE_VIEW M1111',
    'ACCESS_DENIED NOBODY',
    'ACCESS_DENIED M1210',
    'ACCESS_DENIED TL1000',
    'LOGIN_SUCCESS TL1100',
  ]);
  expect(refusal(() => team.authenticate(EAST_KEY, { scopeId: 'TL1000' }))).toBe('403 TEAM_SCOPE_DENIED');
});

test('a session ends at sign-out or after eight hours, however much it is used', () => {
  const { team, db, countRows } = createTestTeam();
  const [first, second] = [team.createSession(ROOT_KEY).token, team.createSession(ROOT_KEY).token];
  // Dumps both tables whole, to show that neither the session token nor the access key is stored
  // as plain text.
  const stored = ['team_access_sessions', 'team_access_identities'].map((table) =>
    queryAll(db, `SELECT * FROM ${table}`),
  );
  expect(first).toMatch(/^[\w-]{43}$/);
  expect(JSON.stringify(stored)).not.toMatch(new RegExp(`${first}|${ROOT_KEY}`));

  expect([first, first, ''].map((token) => team.revokeSession(token))).toEqual([true, false, false]);
  expect(refusal(() => team.authenticateSession(first))).toBe('401 TEAM_SESSION_INVALID');
  expect(refusal(() => team.authenticateSession(''))).toBe('401 TEAM_SESSION_REQUIRED');
  // Eight hours are 480 minutes. One millisecond before the end the session works, and that use
  // does not extend it: at the exact expiry time it is refused.
  passTime(480 * MINUTE - 1);
  expect(refusal(() => team.authenticateSession(second))).toBe('accepted');
  passTime(1);
  expect(refusal(() => team.authenticateSession(second))).toBe('401 TEAM_SESSION_INVALID');
  // A new sign-in deletes the revoked first session and the expired second one, leaving its own
  // row.
  team.createSession(ROOT_KEY);
  expect(countRows('team_access_sessions')).toBe(1);
});

test('identities follow the configuration of the latest start', () => {
  const { team, restart, countRows } = createTestTeam();
  // The south and north keys are not set.
  expect(countRows('team_access_identities')).toBe(2);
  const rootToken = team.createSession(ROOT_KEY).token;
  const eastToken = team.createSession(EAST_KEY).token;

  const restarted = restart({ accessKey: 'a new key', demoIdentities: false });
  expect([ROOT_KEY, EAST_KEY, 'a new key'].map((key) => refusal(() => restarted.createSession(key)))).toEqual([
    '403 TEAM_ACCESS_DENIED',
    '403 TEAM_ACCESS_DENIED',
    'accepted',
  ]);
  // A session hangs on its identity, not on the key that opened it. The root's survives the change
  // of key, while the east's ends because its identity is now inactive.
  expect(refusal(() => restarted.authenticateSession(rootToken))).toBe('accepted');
  expect(refusal(() => restarted.authenticateSession(eastToken))).toBe('401 TEAM_SESSION_INVALID');
});

test('a branch leader whose key is no longer set cannot sign in with the old one', () => {
  const { db, team, restart } = createTestTeam();
  // As an earlier build would have left it: the south's identity, under a key that it was given then.
  const south = { identity_id: 'TEAM-SOUTH', key_hash: hashAccessKey('old') };
  // Turns the east's row into the south's. The south has no key in the settings, so the restart
  // deactivates that row and the old key stops working.
  updateRows(db, 'team_access_identities', south, { identity_id: 'TEAM-EAST' });
  expect(refusal(() => team.createSession('old'))).toBe('accepted');
  expect(refusal(() => restart().createSession('old'))).toBe('403 TEAM_ACCESS_DENIED');
});

test('a key passes from one leader to another, but is never shared', () => {
  const { db, team, restart } = createTestTeam();
  const holders = () => [ROOT_KEY, EAST_KEY].map((key) => identityForKey(team, key)?.identity_id);
  passTime(MINUTE);
  // The root takes over the key that the east's identity holds in the database, so the seeding has
  // to free it first.
  restart({ accessKey: EAST_KEY, demoIdentities: false });
  expect(holders()).toEqual([undefined, 'TEAM-ROOT']);
  restart();
  expect(holders()).toEqual(['TEAM-ROOT', 'TEAM-EAST']);
  // A minute passed before the restarts, so the equal times show that rewriting an identity keeps
  // its creation time.
  expect(queryAll(db, 'SELECT DISTINCT created_at FROM team_access_identities')).toEqual([{ created_at: NOW }]);

  // Here the root and the east are both admitted with the same key, so the second write breaks
  // uniqueness. The seeding is undone as a whole, and both earlier holders keep their keys.
  expect(() => restart({ accessKey: EAST_KEY })).toThrow('UNIQUE');
  expect(holders()).toEqual(['TEAM-ROOT', 'TEAM-EAST']);
});
