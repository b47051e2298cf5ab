import { createAccountCache } from '#runtime/account/account-cache.ts';
import { createAppNetwork } from '#runtime/account/network.ts';
import { encodePart } from '#runtime/text.ts';

const account = createAccountCache('exchange');

export const { accountStorage, accountSessionStorage, startAccountCache } = account;

export const { appFetch, appApiPath, readSharedAccount } = createAppNetwork({
  appId: 'exchange',
  account,
  ownSignInPaths: ['team/'],
});

/**
 * Stores a text, or removes it when it is empty. A host that cannot, as when its store is full, must not stop the app:
 * what was to be stored then lasts as long as the page. Answers whether it was stored.
 */
export function keepStored(store: typeof accountStorage, key: string, text: string): boolean {
  try {
    if (text) store.setItem(key, text);
    else store.removeItem(key);
    return true;
  } catch {
    return false;
  }
}

export const RIGHTS_PAGE = '/apps/exchange/_identity/';

/** The account centre's sign-in, which comes back to the current view. */
export function signInAddress(): string {
  const returnTo = location.pathname + location.search + location.hash;
  return `/apps/account-center/?intent=login&returnTo=${encodePart(returnTo)}`;
}
