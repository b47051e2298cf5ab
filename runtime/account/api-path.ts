/**
 * Maps API addresses onto one app's own root. Account routes and addresses of no recognised shape
 * come back unchanged, an address already below the app's root is reduced to path and query, and
 * one below another app's root throws.
 */
export type AppId = 'business-model' | 'exchange' | 'quick-video';

const ACCOUNT_ROUTE = /^\/api\/ixu\/(auth|admin|wallet|session|payment-config|payments)(\/|$)/;
const API_PREFIX = /^\/api\/(ixu\/)?/;
const PRODUCT_API_PREFIX = /^\/(business-model|exchange|quick-video|quelm|website)\/api\//;
const NUMBERED_ENDPOINT = /^\/\d+\.htm$/;

export const appRoot = (appId: AppId) => `/api/apps/${appId}/`;

export const pageOrigin = () => globalThis.location?.origin ?? 'http://127.0.0.1';

function pathBelowRoot(appId: AppId, path: string): string | undefined {
  const prefix = [API_PREFIX, PRODUCT_API_PREFIX].find((pattern) => pattern.test(path));
  // In the exchange app, `/exchange/api/orders` becomes `orders` here, while `/12.htm` becomes
  // `compat/12.htm` below.
  if (prefix) return path.replace(prefix, '');
  if (appId === 'exchange' && NUMBERED_ENDPOINT.test(path)) return `compat${path}`;
  return path === '/health' ? 'capabilities' : undefined;
}

/** The app API boundary: moves an API address below the app's own root and refuses the roots of other apps. */
export function appApiPath(appId: AppId, value: string): string {
  const { pathname, search } = new URL(value, pageOrigin());
  // Comes first because `/api/ixu/wallet` also matches API_PREFIX and would otherwise be moved.
  if (ACCOUNT_ROUTE.test(pathname)) return value;
  if (pathname.startsWith('/api/apps/')) {
    if (!pathname.startsWith(appRoot(appId))) throw new Error('Cross-App business request blocked');
    return pathname + search;
  }
  const below = pathBelowRoot(appId, pathname);
  return below === undefined ? value : appRoot(appId) + below + search;
}
