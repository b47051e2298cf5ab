/*
 * Counts failed sign-ins per client in the team's in-memory map and refuses further tries once the
 * limit is reached. The caller checks assertLoginAllowed before it looks at a key, and calls
 * registerLoginFailure after a wrong one.
 */
import type { TeamContext } from '../context.ts';
import { accessError } from '../errors.ts';

const LOGIN_WINDOW_MS = 600_000;
export const LOGIN_LOCK_MS = 900_000;

/** The failed sign-ins of one client. The window is fixed from the first failure and does not slide. */
export interface LoginAttempt {
  count: number;
  windowStartedAt: number;
  /** 0 while the client is not locked. */
  lockedUntil: number;
}

const windowHasPassed = (attempt: LoginAttempt) => Date.now() - attempt.windowStartedAt > LOGIN_WINDOW_MS;

export function assertLoginAllowed({ loginAttempts }: TeamContext, clientId: string): void {
  const attempt = loginAttempts.get(clientId);
  if (!attempt) return;
  const lockedMs = attempt.lockedUntil - Date.now();
  if (lockedMs > 0) {
    throw accessError('TEAM_LOGIN_RATE_LIMITED', '登录失败次数过多，请稍后再试', 429, Math.ceil(lockedMs / 1000));
  }
  // A lock lasts 15 minutes and the window 10, so once a lock has run out its record is dropped
  // here too and the count starts again from nothing.
  if (windowHasPassed(attempt)) loginAttempts.delete(clientId);
}

export function registerLoginFailure({ loginAttempts, loginMaxFailures }: TeamContext, clientId: string): LoginAttempt {
  const known = loginAttempts.get(clientId);
  const attempt = known && !windowHasPassed(known) ? known : { count: 0, windowStartedAt: Date.now(), lockedUntil: 0 };
  attempt.count += 1;
  if (attempt.count >= loginMaxFailures) attempt.lockedUntil = Date.now() + LOGIN_LOCK_MS;
  loginAttempts.set(clientId, attempt);
  return attempt;
}
