import { createAppNetwork } from '#runtime/account/network.ts';

export const { appFetch, readSharedAccount } = createAppNetwork({ appId: 'business-model' });
