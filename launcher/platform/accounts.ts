/*
 * Answers account requests from whoever is signed in at that moment. App paths first pass a guard
 * that compares the user named in a header with the current one; the handlers behind it look the
 * user up again and answer 401 when there is none. Nothing is kept between requests.
 */
import { type Context, Hono } from 'hono';
import { bodyOf } from './body.ts';
import { type PlatformContext, type PlatformUser, USERS } from './context.ts';

const WALLET_BALANCE = 1200;

/** The first user administers the demo tenant; the others may read it. */
function bindingOf(user: PlatformUser) {
  const owner = user.id === USERS[0].id;
  return {
    scopeId: 'scope-demo-tenant',
    scope: { label: '演示租户', type: 'tenant' },
    roles: [owner ? 'OWNER' : 'VIEWER'],
    revision: 1,
    permissions: owner ? ['*', 'project.manage'] : ['READ'],
    projects: [],
    projectScope: 'ALL',
  };
}

/** The platform's account service: session, wallet and identity, and the guard in front of every app's server. */
export function accountService({ currentUser }: PlatformContext): Hono {
  const service = new Hono();
  const signInRequired = (c: Context) => c.json({ authenticated: false, error: '请先登录统一账户' }, 401);
  // The lookup runs per request rather than once at setup, so a change of user takes effect on the
  // next call.
  const forUser = (answer: (user: PlatformUser, c: Context) => Response | Promise<Response>) => (c: Context) => {
    const user = currentUser();
    return user ? answer(user, c) : signInRequired(c);
  };

  // Hono runs handlers in the order of registration, so the guard must stay ahead of the app
  // routes below.
  service.use('/api/apps/*', async (c, next) => {
    const named = c.req.header('X-IXU-User');
    // A request that names no user passes too, and is left to the handlers' own sign-in check.
    if (!named || named === currentUser()?.id) return next();
    if (!currentUser()) return signInRequired(c);
    return c.json({ error: '账户已变更' }, 409, { 'X-IXU-Account-Changed': 'true' });
  });

  service.on(
    'GET',
    ['/api/ixu/auth/session', '/api/apps/:app/session'],
    forUser((user, c) => c.json({ authenticated: true, user })),
  );
  service.get(
    '/api/apps/:app/wallet',
    forUser((_user, c) => c.json({ wallet: { balance: WALLET_BALANCE } })),
  );
  service.get(
    '/api/apps/:app/identity',
    forUser((user, c) =>
      c.json({
        userId: user.id,
        displayName: user.displayName,
        canManageBindings: false,
        bound: true,
        consumer: false,
        bindings: [bindingOf(user)],
      }),
    ),
  );
  service.post(
    '/api/apps/:app/identity/check',
    forUser(async (user, c) => {
      const { scopeId, permission } = await bodyOf(c);
      const binding = bindingOf(user);
      // A held '*' grants whatever is asked. A viewer holds only 'READ', so asking for
      // 'project.manage' gives 403, as does another scope or an unreadable body.
      const granted =
        scopeId === binding.scopeId && binding.permissions.some((held) => [permission, '*'].includes(held));
      return granted ? c.json({ allowed: true }) : c.json({ error: '当前角色没有该权限' }, 403);
    }),
  );
  return service;
}
