/*
 * Checks how the runtime ties requests and stored values to one user. Steps run inside the engine
 * through the probe, where the account cache is started first and then handed to the app network,
 * which takes the user for its headers from it. The tests answer, cut or change the account on the
 * platform's side, and then look at the requests, the stored keys and the messages that reach the
 * host.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { probe, resultOf } from './probe.ts';

/**
 * In these probes a reload reaches the host as a notice, so notices are what is counted.
 */
const reloads = (app: AppDriver) => app.host.sent('notice').length;

test('API requests carry the app and the bound user, and values are stored under that user', async () => {
  const { app, result } = await probe('video', async ({ createAccountCache, createAppNetwork }) => {
    const account = createAccountCache('quick-video');
    // Both calls run at once, yet the second recorded request is already the video's: the two
    // share a single session request.
    await Promise.all([account.startAccountCache(), account.initializeAccountCache()]);
    account.accountStorage.setItem('theme', 'dark');
    const { appFetch, readSharedAccount } = createAppNetwork({ appId: 'quick-video', account });
    // The path is moved below the app's own prefix; the query is kept and the fragment dropped.
    await appFetch('/api/ixu/video/T1?x=1#top');
    const foreign = await appFetch('https://other.example/api/x').catch((error) => error.message);
    return [foreign, (await readSharedAccount()).wallet];
  });
  expect(result()).toEqual(['App API must use the local same-origin boundary', { balance: 1200 }]);
  expect(app.network.requests().slice(0, 2)).toMatchObject([
    { url: '/api/apps/quick-video/session', headers: {} },
    { url: '/api/apps/quick-video/video/T1?x=1', headers: { 'x-ixu-app': 'quick-video', 'x-ixu-user': 'user-lin' } },
  ]);
  // The key names the app and the user, so accounts on one device cannot read each other's values.
  expect(app.host.sent('storageSet')).toEqual([{ key: 'ixu:quick-video:user:user-lin:cache:v2:theme', value: 'dark' }]);
});

// A 401 means another account except below a path with its own sign-in, where it is an ordinary
// answer. A 409 counts only with the header, since it can also be a plain conflict.
test.each([
  ['work', 401, {}, true],
  ['work', 409, { 'X-IXU-Account-Changed': 'true' }, true],
  ['work', 409, {}, false],
  ['team/bootstrap', 401, {}, false],
])('below "%s", status %i with %o is an account change: %s', async (path, status, headers, changed) => {
  const { app, result } = await probe(
    'video',
    async ({ createAccountCache, createAppNetwork }) => {
      const account = createAccountCache('exchange');
      await account.startAccountCache();
      const { appFetch } = createAppNetwork({ appId: 'exchange', account, ownSignInPaths: ['team/'] });
      // Settled rather than awaited together, because a changed account rejects a request and both
      // outcomes are needed.
      const answers = await Promise.allSettled([appFetch('/api/work'), appFetch('/api/team/bootstrap')]);
      return answers.some(
        (answer) => answer.status === 'rejected' && answer.reason.message === 'Stale account response',
      );
    },
    { prepare: (app) => app.network.intercept(path, () => new Response('{}', { status, headers })) },
  );
  expect([result(), reloads(app)]).toEqual([changed, Number(changed)]);
});

test('a signed-out user keeps values in memory only', async () => {
  const prepare = (app: AppDriver) => app.platform.signIn(null);
  const result = await resultOf(
    'video',
    async ({ createAccountCache }) => {
      const { accountStorage, startAccountCache, invalidateAccountCache } = createAccountCache('quick-video');
      await startAccountCache();
      accountStorage.setItem('draft', 'text');
      // Without a user there is no key, which is why the value can be read back but not stored.
      const before = [accountStorage.getItem('draft'), accountStorage.keyFor('draft')];
      invalidateAccountCache();
      // Invalidating drops the values held in memory too, so this read gives null.
      return [...before, accountStorage.getItem('draft')];
    },
    { prepare },
  );
  expect(result).toEqual(['text', null, null]);
});

test('on return to the foreground another user reloads the app, a failed probe does not', async () => {
  const { app } = await probe('video', async ({ createAccountCache }) => {
    await createAccountCache('quick-video').startAccountCache();
    // The listener lives inside the engine, so a global function is left there for the test to
    // call from outside.
    Object.assign(globalThis, { __foreground: () => document.dispatchEvent({ type: 'visibilitychange' } as Event) });
  });
  app.platform.signIn('user-zhou');
  const reconnect = app.network.cut();
  await app.call('__foreground', true);
  // The user has already changed at this point, but without an answer that is not known, and a
  // lost connection alone must not reload the app.
  expect(reloads(app)).toBe(0);
  reconnect();
  await app.call('__foreground', true);
  expect(reloads(app)).toBe(1);
});
