import { createAccountCache } from '#runtime/account/account-cache.ts';
import { createAppNetwork } from '#runtime/account/network.ts';

const account = createAccountCache('exchange');

export const { accountStorage, accountSessionStorage, accountIdentity, startAccountCache } = account;

export const { appFetch, appApiPath, readSharedAccount } = createAppNetwork({
  appId: 'exchange',
  account,
  ownSignInPaths: ['team/'],
});
