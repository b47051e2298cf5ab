import type { KeyValueStorage } from '../web/storage.ts';
import type { AppId } from './api-path.ts';
import { SESSION_EVENT_KEY, session } from './session.ts';

/** A user id, null while signed out, undefined until the start-up has bound one. */
type AccountIdentity = string | null | undefined;

interface AccountStorage extends KeyValueStorage {
  keyFor(key: string): string | null;
}

/** Lets an app mirror the account's stored values to the platform. */
export interface AccountSync {
  /** Runs once after the binding; the start-up waits for it. */
  loadWorkspace(): Promise<void>;
  /** Told of each write through `accountStorage`; null is a removal. */
  queueWorkspace(key: string, value: string | null): void;
  /** Runs at the invalidation, before its listeners. */
  stop(): void;
}

export type AccountCache = ReturnType<typeof createAccountCache>;

const USER_ID = /^[A-Za-z0-9_-]{1,100}$/;

/** Binds a script to one platform user. It only moves forward: unbound, bound, invalid; then the app reloads. */
export function createAccountCache(appId: AppId, sync?: AccountSync) {
  const listeners = new Set<() => void>();
  const anonymous = new Map<string, string>();
  let identity: AccountIdentity;
  let invalid = false;
  let initialization: Promise<string | null> | undefined;

  const accountCacheActive = () => identity !== undefined && !invalid;

  function assertAccountCache(): string | null {
    if (identity === undefined || invalid) throw new Error('Account cache is not available');
    return identity;
  }

  function accountCacheKey(key: string): string | null {
    const user = assertAccountCache();
    return user && `ixu:${appId}:user:${user}:cache:v2:${key}`;
  }

  function bindAccountCache(user: string | null): void {
    if (user !== null && !(typeof user === 'string' && USER_ID.test(user))) throw new Error('Invalid account identity');
    if (invalid || (identity !== undefined && identity !== user)) throw new Error('Account changed; reload required');
    identity = user;
  }

  function invalidateAccountCache(): void {
    if (invalid) return;
    invalid = true;
    anonymous.clear();
    sync?.stop();
    for (const listener of listeners) listener();
  }

  function onAccountInvalidated(listener: () => void): () => void {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }

  function storage(area: 'localStorage' | 'sessionStorage'): AccountStorage {
    const mirror = area === 'localStorage' ? sync : undefined;
    return Object.freeze({
      keyFor: accountCacheKey,
      getItem(key: string) {
        if (!accountCacheActive()) return null;
        const scoped = accountCacheKey(key);
        return scoped ? globalThis[area].getItem(scoped) : anonymous.get(`${area}:${key}`) || null;
      },
      setItem(key: string, value: unknown) {
        const scoped = accountCacheKey(key);
        if (scoped) globalThis[area].setItem(scoped, String(value));
        else anonymous.set(`${area}:${key}`, String(value));
        mirror?.queueWorkspace(key, String(value));
      },
      removeItem(key: string) {
        const scoped = accountCacheKey(key);
        if (scoped) globalThis[area].removeItem(scoped);
        else anonymous.delete(`${area}:${key}`);
        mirror?.queueWorkspace(key, null);
      },
    });
  }

  function initializeAccountCache(): Promise<string | null> {
    initialization ??= session(appId).then(async (user) => {
      bindAccountCache(user);
      await sync?.loadWorkspace();
      return user;
    });
    return initialization;
  }

  /** The account can only have changed while the app was away, so it is checked on each return. */
  function watchAccountCache(): void {
    const announced = localStorage.getItem(SESSION_EVENT_KEY);
    document.addEventListener('visibilitychange', async () => {
      if (document.hidden || invalid) return;
      // A failed probe proves nothing: being offline must not throw the user's page away.
      const user = await session(appId).catch(() => identity);
      if (user !== identity || localStorage.getItem(SESSION_EVENT_KEY) !== announced) invalidateAccountCache();
    });
  }

  /** What an app does before any work of its own. From here on, an account change empties and reloads its page. */
  async function startAccountCache(): Promise<void> {
    onAccountInvalidated(() => {
      document.body.replaceChildren();
      location.reload();
    });
    await initializeAccountCache();
    watchAccountCache();
  }

  return {
    accountIdentity: (): AccountIdentity => identity,
    accountCacheActive,
    assertAccountCache,
    accountCacheKey,
    bindAccountCache,
    invalidateAccountCache,
    onAccountInvalidated,
    accountStorage: storage('localStorage'),
    accountSessionStorage: storage('sessionStorage'),
    initializeAccountCache,
    startAccountCache,
  };
}
