import { appFetch } from '../../shared/account.ts';
import { REQUEST_TIMEOUT_MS, RefusalError, withOneRetry } from '../../shared/refusals.ts';

export const bearer = (token: string) => ({ Authorization: `Bearer ${token}` });

/** The body of a successful answer. A refusal or an unreadable answer is raised, with the fallback as its last resort. */
export async function readAnswer<Answer>(response: Response, fallback: string): Promise<Answer> {
  const payload = await response.json().catch(() => null);
  if (!response.ok || !payload) throw new RefusalError(response.status, payload ?? {}, fallback);
  return payload;
}

export function fetchTeamJson<Answer>(path: string, options: RequestInit): Promise<Answer> {
  return withOneRetry(async () => {
    const response = await appFetch(path, { signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS), ...options });
    return readAnswer<Answer>(response, '访问验证失败');
  });
}
