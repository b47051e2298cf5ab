/*
 * Builds routers whose given paths demand a signed-in user and hand that user's id to the handlers
 * as userId.
 */
import { Hono, type MiddlewareHandler } from 'hono';
import type { PlatformContext } from '../context.ts';
import { ensure } from '../refusal.ts';

export const APP_ROOT = '/api/apps/quick-video';

interface SignedIn {
  Variables: { userId: string };
}

/** Routes for the signed-in user; `paths` are the patterns that they lie under. */
export function signedInRoutes({ currentUser }: PlatformContext, ...paths: string[]): Hono<SignedIn> {
  const requireUser: MiddlewareHandler<SignedIn> = async (c, next) => {
    // Asked on each request, so a change of account takes effect with the next one.
    const user = currentUser();
    ensure(user, '请先登录统一账户', 401);
    c.set('userId', user.id);
    return next();
  };
  const routes = new Hono<SignedIn>();
  // Hono runs handlers in the order of registration, so the check must be in place before callers
  // add their routes.
  for (const path of paths) routes.use(path, requireUser);
  return routes;
}
