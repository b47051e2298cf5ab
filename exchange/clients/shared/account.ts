import { createAccountCache } from '#runtime/account/account-cache.ts';
import { createAppNetwork } from '#runtime/account/network.ts';
import { encodePart } from '#runtime/text.ts';

const account = createAccountCache('exchange');

export const { accountStorage, accountSessionStorage, accountIdentity, startAccountCache } = account;

export const { appFetch, appApiPath, readSharedAccount } = createAppNetwork({
  appId: 'exchange',
  account,
  ownSignInPaths: ['team/'],
});

export const RIGHTS_PAGE = '/apps/exchange/_identity/';

/** The account centre's sign-in, which comes back to the current view. */
export function signInAddress(): string {
  const returnTo = location.pathname + location.search + location.hash;
  return `/apps/account-center/?intent=login&returnTo=${encodePart(returnTo)}`;
}
