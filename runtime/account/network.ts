/*
 * Builds the fetch function for an app's API calls, and a reader of the shared session and wallet
 * on top of it. Each address is first moved below the app's root; targets outside `/api/` go to
 * plain `fetch`, the others get the app header and same-origin credentials. With an account cache
 * that has an identity, calls below the root are also tied to that user before sending and checked
 * again when the answer arrives.
 */
import type { AccountCache } from './account-cache.ts';
import { type AppId, appApiPath, appRoot, pageOrigin } from './api-path.ts';
import { accountReadOptions, readSession, type SessionAnswer } from './session.ts';

interface NetworkOptions {
  appId: AppId;
  /** Left out in the workbench, whose shell watches the account itself. */
  account?: AccountCache;
  /** Paths below the app's root that have a sign-in of their own: their 401 says nothing of the platform account. */
  ownSignInPaths?: readonly string[];
}

interface SharedAccount extends SessionAnswer {
  wallet: { balance?: number } | null;
}

type AppFetch = (input: string | URL | Request, options?: RequestInit) => Promise<Response>;

export function reportsAccountChange(response: Response): boolean {
  return response.headers.get('X-IXU-Account-Changed') === 'true';
}

function addressOf(input: string | URL | Request): string {
  if (typeof input === 'string') return input;
  return input instanceof Request ? input.url : input.href;
}

export function createAppNetwork({ appId, account, ownSignInPaths = [] }: NetworkOptions) {
  const root = appRoot(appId);

  /** Sends a request in the bound user's name, and refuses the answer once that user is no longer the platform's. */
  async function sendAsBoundUser(cache: AccountCache, path: string, headers: Headers, send: () => Promise<Response>) {
    if (!cache.accountCacheActive()) throw new Error('Account changed; reload required');
    const user = cache.accountIdentity();
    if (user) {
      const named = headers.get('X-IXU-User');
      if (named && named !== user) throw new Error('Stale account request');
      headers.set('X-IXU-User', user);
    }

    const response = await send();
    // A plain prefix match: with the root `/api/apps/exchange/` and the own path `admin`, a 401
    // from `/api/apps/exchange/admin/login` leaves the cache alone.
    const signedOut = response.status === 401 && user && !ownSignInPaths.some((own) => path.startsWith(root + own));
    if (signedOut || (response.status === 409 && reportsAccountChange(response))) cache.invalidateAccountCache();
    // The account can change while the request is under way, so the state is tested a second time
    // and a late answer is dropped.
    if (!cache.accountCacheActive()) throw new Error('Stale account response');
    return response;
  }

  const appFetch: AppFetch = async (input, options) => {
    const address = addressOf(input);
    const target = appApiPath(appId, address);
    const path = new URL(target, pageOrigin()).pathname;
    if (!path.startsWith('/api/')) return fetch(input, options);
    // Tests the address as given, because moving it below the root keeps only path and query and
    // would hide a foreign origin.
    if (new URL(address, pageOrigin()).origin !== pageOrigin()) {
      throw new Error('App API must use the local same-origin boundary');
    }

    const request = input instanceof Request ? input : undefined;
    const headers = new Headers(options?.headers ?? request?.headers);
    headers.set('X-IXU-App', appId);
    const send = () =>
      fetch(request ? new Request(target, request) : target, { ...options, headers, credentials: 'same-origin' });

    // An undefined identity sends the request unwatched. A null one is still watched, but adds no
    // user header, and a 401 then does not invalidate the cache.
    const watched = account && account.accountIdentity() !== undefined && path.startsWith(root);
    return watched ? sendAsBoundUser(account, path, headers, send) : send();
  };

  async function readSharedAccount(): Promise<SharedAccount> {
    const session = await readSession(await appFetch(`${root}session`, accountReadOptions()));
    if (!session?.user?.id) return { authenticated: false, user: null, wallet: null };

    // Names the user from the session just read, so that a cache bound to someone else refuses the
    // call as stale.
    const headers = { 'X-IXU-User': session.user.id };
    const response = await appFetch(`${root}wallet`, { ...accountReadOptions(), headers });
    if (!response.ok) throw new Error('Wallet service unavailable');
    const { wallet }: Pick<SharedAccount, 'wallet'> = await response.json();
    return { ...session, wallet };
  }

  return { appApiPath: (value: string) => appApiPath(appId, value), appFetch, readSharedAccount };
}
