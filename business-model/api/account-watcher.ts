import { accountReadOptions, SESSION_EVENT_KEY } from '#runtime/account/session.ts';
import { invalidatePlatformPage, session } from './session.ts';

const CHECK_INTERVAL_MS = 5000;

interface PlatformSession {
  authenticated?: unknown;
  user?: { id?: unknown };
}

/** The session belongs to the platform, so it is read outside the app's API boundary. */
async function isSameAccount(): Promise<boolean> {
  const response = await fetch('/api/ixu/auth/session', accountReadOptions());
  const answer: PlatformSession = await response.json();
  return response.ok && answer.authenticated === true && answer.user?.id === session.activeAccountId;
}

/** An account that cannot be confirmed counts as changed. */
async function checkAccount(): Promise<void> {
  if (session.platformInvalid) return;
  if (!(await isSameAccount().catch(() => false))) invalidatePlatformPage();
}

/** Watches the platform account for the rest of the script's life. */
export function watchPlatformAccount(): void {
  if (session.platformWatching || !session.activeAccountId) return;
  session.platformWatching = true;

  const rootStyle = document.documentElement.style;
  window.addEventListener('focus', () => void checkAccount());
  window.addEventListener('storage', (event) => {
    if (event.key === SESSION_EVENT_KEY) invalidatePlatformPage();
  });
  window.addEventListener('pagehide', () => {
    rootStyle.visibility = 'hidden';
  });
  window.addEventListener('pageshow', async () => {
    await checkAccount();
    if (!session.platformInvalid) rootStyle.visibility = '';
  });
  setInterval(() => {
    if (document.visibilityState === 'visible') void checkAccount();
  }, CHECK_INTERVAL_MS);
}
