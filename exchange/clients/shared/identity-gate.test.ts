/*
 * Tests what a visitor sees when the identity gate does not let the app start. Each case stubs the
 * browser's globals, lets the session request succeed and varies only the answer to the identity
 * request. The helper also checks that the start callback was never called, then hands back the
 * document for the case's own checks.
 */
import { parseHTML } from 'linkedom';
import { afterEach, expect, test, vi } from 'vitest';
import { memoryStorage } from '#runtime/web/storage.ts';
import { startBehindGate } from './identity-gate.ts';

/** Inside the app the identity is always granted, so the other answers are given here. */
async function startWith(identity: () => Response) {
  const { document } = parseHTML('<html><body><p id="login-error"></p></body></html>');
  const session = { authenticated: true, user: { id: 'u1' } };
  vi.stubGlobal('document', document);
  // The query and the hash are there so that the sign-in link can be checked for returning to the
  // full address.
  vi.stubGlobal('location', new URL('https://example.test/apps/exchange/admin/?a=1#b'));
  vi.stubGlobal('localStorage', memoryStorage());
  // Only addresses ending in `/identity` get the case's answer; other requests get the signed-in
  // session.
  vi.stubGlobal('fetch', async (address: string) =>
    address.endsWith('/identity') ? identity() : Response.json(session),
  );
  const start = vi.fn();
  await startBehindGate({ scope: 'platform', heading: '权限' }, start);
  expect(start).not.toHaveBeenCalled();
  return document;
}

const binding = (type: string, role: string) => ({ scope: { type }, roles: [role] });

afterEach(() => vi.unstubAllGlobals());

// The gate asks for the `platform` scope, so a `team` binding alone counts as unbound, while the
// roles of two platform bindings are joined as "A / B".
test.each([
  [404, {}, '请先登录统一账户；不再使用本地管理密钥登录。'],
  [200, { bindings: [binding('team', 'LEADER')] }, '当前账户尚未绑定此业务角色，请联系本地管理员。'],
  [
    200,
    { bindings: [binding('platform', 'A'), binding('platform', 'B')] },
    '已绑定角色：A / B。原生业务服务尚未启用。',
  ],
])('an identity answered %i with %j meets the rights panel', async (status, identity, text) => {
  const document = await startWith(() => Response.json(identity, { status }));
  expect(document.querySelector('[data-business-entry="platform"] p')?.textContent).toBe(text);
  // `a + a` picks a link that directly follows another. Its `returnTo` is path, query and hash
  // encoded as one value, so `/` becomes `%2F` and `#` becomes `%23`.
  expect(document.querySelector('a + a')?.getAttribute('href')).toBe(
    '/apps/account-center/?intent=login&returnTo=%2Fapps%2Fexchange%2Fadmin%2F%3Fa%3D1%23b',
  );
});

// The answer has status 200 but a body that cannot be parsed, so the failure arises in reading it
// and not from its status.
test('a failed start is logged and told on the sign-in screen', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const document = await startWith(() => new Response('not JSON'));
  expect(document.body.textContent).toBe('账户服务暂时不可用，请刷新重试。');
  expect(log).toHaveBeenCalledOnce();
});
