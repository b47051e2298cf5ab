/*
 * Creates the app's one account cache with its workspace sync, and the storage and fetch bound to
 * that account.
 */
import { type AccountCache, createAccountCache } from '#runtime/account/account-cache.ts';
import { createAppNetwork } from '#runtime/account/network.ts';
import { WorkspaceSync } from '../domain/workspace-sync.ts';
import { createWorkspaceStore } from './workspace-store.ts';

export const workspace = new WorkspaceSync({
  // A getter, because `account` is declared below and itself needs `workspace`; reading it here
  // directly would throw.
  account: () => account,
  device: () => localStorage,
  store: createWorkspaceStore(() => account),
});

export const account: AccountCache = createAccountCache('quick-video', workspace);

export const { accountStorage } = account;

export const { appFetch } = createAppNetwork({ appId: 'quick-video', account });
