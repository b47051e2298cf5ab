import { type AppId, appRoot } from './api-path.ts';

/** The storage key under which the platform announces a change of the account session. */
export const SESSION_EVENT_KEY = 'ixu:account-session:event:v1';

const ACCOUNT_TIMEOUT_MS = 5000;

export interface SessionAnswer {
  authenticated: boolean;
  user: { id: string; displayName?: string; role?: string } | null;
}

export function accountReadOptions(): RequestInit {
  return { cache: 'no-store', signal: AbortSignal.timeout(ACCOUNT_TIMEOUT_MS) };
}

/** The platform's session answer, or null when nobody is signed in. */
export async function readSession(response: Response): Promise<SessionAnswer | null> {
  if (response.status === 401) return null;
  if (!response.ok) throw new Error('Account service unavailable');
  const answer: SessionAnswer | null = await response.json();
  if (!answer) throw new Error('Invalid account session');
  return answer;
}

/** Asks the platform who is signed in: a user id, or null. */
export async function session(appId: AppId): Promise<string | null> {
  const response = await fetch(`${appRoot(appId)}session`, { credentials: 'same-origin', ...accountReadOptions() });
  const answer = await readSession(response);
  if (!answer) return null;
  if (answer.authenticated !== true || !answer.user?.id) throw new Error('Invalid account session');
  return answer.user.id;
}
