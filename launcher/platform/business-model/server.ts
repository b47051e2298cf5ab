/*
 * Assembles the business server: a seeded store, an identity provider and one handler for each
 * route of the topics. A topic request is first tied to a member, then dispatched with the route
 * and the store, and its result is wrapped in a data member. The store is created once per server,
 * so all requests work on the same records.
 */
import { readFile } from 'node:fs/promises';
import { type Context, Hono } from 'hono';
import type { RuntimeConfig } from '#business-model/api/runtime-config.ts';
import type { PlatformContext } from '../context.ts';
import { ensure } from '../refusal.ts';
import { identityProvider } from './access/identity-provider.ts';
import { seedMembers } from './access/members.ts';
import { dispatch } from './frame/dispatch.ts';
import { type Member, Store } from './frame/store.ts';
import { seedProjects } from './projects/lifecycle.ts';
import { TOPICS } from './topics.ts';

const API_ROOT = '/api/apps/business-model';

/**
 * Members and projects come first because the topics seed into existing projects. One topic
 * finishes all projects before the next begins, so a topic can build on those listed before it.
 */
function seededStore(now: () => number): Store {
  const store = new Store(now);
  seedMembers(store);
  seedProjects(store);
  for (const topic of TOPICS) {
    for (const records of store.projects) topic.seed?.(records);
  }
  return store;
}

/**
 * A stand-in for the workbench's business server and its identity provider. The setting `IXU_WORKBENCH_AUTH` chooses
 * the authentication mode: "platform" (the default), "development" or "oidc".
 */
export function businessServer(context: PlatformContext): Hono {
  // An empty setting also falls back to the default.
  const mode = context.settings.IXU_WORKBENCH_AUTH || 'platform';
  const store = seededStore(context.now);
  const provider = identityProvider(context);

  // Read on each request, so the answer follows the user who is signed in at that moment.
  function runtimeConfig(): RuntimeConfig {
    const userId = context.currentUser()?.id;
    return {
      authenticationMode: mode,
      environment: 'development',
      ...(mode === 'platform' && { userId, accountId: userId }),
      ...(mode === 'oidc' && { oidc: provider.config }),
    };
  }

  // Gives only a claim: the subject of the bearer token under "oidc", otherwise a user id from a
  // header whose name depends on the mode.
  function claimedUser(c: Context): string | undefined {
    if (mode === 'oidc') return provider.subjectOf(c.req.header('Authorization')?.replace(/^Bearer /, '') ?? '');
    return c.req.header(mode === 'platform' ? 'X-IXU-User' : 'X-IXU-User-ID');
  }

  function authenticate(c: Context): Member {
    const userId = claimedUser(c);
    // The claim must match the platform's current user, so a request sent for a previous user is
    // refused with 401 after a switch. A known user who is not a member gets 403 instead.
    ensure(userId && userId === context.currentUser()?.id, '身份验证失败，请重新登录', 401);
    const member = store.members.find(({ user }) => user.id === userId);
    ensure(member, '当前用户不是该租户的成员', 403);
    return member;
  }

  const server = new Hono().route('/', provider.routes);
  server.get('/apps/business-model/assets/loading/model-lab-loading.mp4', async (c) =>
    c.body(await readFile(new URL('./entry-video.mp4', import.meta.url)), 200, { 'Content-Type': 'video/mp4' }),
  );
  // Needs no authentication, since a client learns here how to authenticate.
  server.get(`${API_ROOT}/runtime-config`, (c) => c.json({ data: runtimeConfig() }));
  for (const route of TOPICS.flatMap((topic) => topic.routes)) {
    // The arguments are evaluated first, so a failed authentication stops the request before
    // dispatch starts.
    server.on(route.method, API_ROOT + route.path, async (c) =>
      c.json({ data: await dispatch(route, c, store, authenticate(c)) }),
    );
  }
  return server;
}
