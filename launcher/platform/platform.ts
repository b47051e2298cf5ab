import { Hono } from 'hono';
import { accountService } from './accounts.ts';
import { businessServer } from './business-model/server.ts';
import { type PlatformContext, type PlatformUser, USERS } from './context.ts';
import { cardService } from './quelm/server.ts';
import { quickVideoServer } from './quick-video/server.ts';

/** The stand-in servers, each made once per platform and holding its records in memory. */
const SERVERS: ((context: PlatformContext) => Pick<Hono, 'routes'>)[] = [
  accountService,
  businessServer,
  cardService,
  quickVideoServer,
];

export type Platform = ReturnType<typeof createPlatform>;

/** A stand-in for the platform's servers, which are not ours. */
export function createPlatform(options: Omit<PlatformContext, 'currentUser'>) {
  let user: PlatformUser | null = USERS[0];
  const context: PlatformContext = { ...options, currentUser: () => user };

  const root = new Hono();
  for (const server of SERVERS) root.route('/', server(context) as Hono);
  root.notFound((c) => c.json({ error: `Unknown route ${c.req.method} ${c.req.path}` }, 404));

  return {
    fetch: (request: Request) => root.fetch(request),
    currentUser: context.currentUser,
    /** Signs one of `USERS` in on the phone; any other id, or null, signs out. */
    signIn(id: string | null): void {
      user = USERS.find((known) => known.id === id) ?? null;
    },
  };
}
