/*
 * Establishes who is signed in and by which mode, and writes both to the shared `session`. The
 * shared account comes first, then the server's configuration, which in the platform mode replaces
 * the user id and starts the account watcher. `request` reads its headers from that session, so
 * this has to finish before business calls are made.
 */
import { watchPlatformAccount } from './account-watcher.ts';
import { fetchInTime, readSharedAccount } from './network.ts';
import { isObject, newRequestId, replyError, type WorkbenchReply } from './request.ts';
import { session } from './session.ts';

export interface OidcConfig {
  authorizationEndpoint: string;
  tokenEndpoint: string;
  clientId: string;
  redirectUri: string;
  scope: string;
}

export interface RuntimeConfig {
  /** "development", "platform" or "oidc". */
  authenticationMode: string;
  userId?: string;
  accountId?: string;
  environment?: string;
  oidc?: OidcConfig;
}

/** Reads the configuration and settles the session. It cannot use `request`, whose headers depend on the answer. */
export async function runtimeConfig(): Promise<RuntimeConfig> {
  const account = await readSharedAccount();
  if (!account.authenticated || !account.user) throw new Error('请先在账户中心登录；ZB 业务角色须由服务端绑定');
  session.activeUserId = account.user.id;

  const response = await fetchInTime('/api/runtime-config', { headers: { 'x-request-id': newRequestId() } });
  const reply: WorkbenchReply<RuntimeConfig> | null = await response.json();
  // A successful status without an object in `data` fails as well; the server's own error text is
  // preferred to the fallback.
  if (!response.ok || !isObject(reply?.data)) throw replyError(reply, '运行配置加载失败');

  const config = reply.data;
  session.activeAuthenticationMode = config.authenticationMode;
  if (config.authenticationMode === 'platform') {
    // A missing id becomes empty rather than leaving the shared account's id in place, and
    // `request` refuses to send while it is empty.
    session.activeUserId = config.userId ?? '';
    session.activeAccountId = config.accountId ?? '';
    watchPlatformAccount();
  }
  return config;
}
