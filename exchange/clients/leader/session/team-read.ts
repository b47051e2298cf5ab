import type { ApiErrorPayload } from '#exchange/backend/api/api-contract.ts';
import { appFetch } from '../../shared/account.ts';
import { pause } from '../../shared/requests.ts';

const TIMEOUT_MS = 15_000;
const RETRY_DELAY_MS = 150;
const RETRYABLE_STATUSES = [408, 425, 429, 502, 503, 504];

/** A team route's refusal, with the text to show as its message. */
export class TeamRefusal extends Error {
  readonly code: string;
  readonly retryable: boolean;

  constructor(
    readonly response: Response,
    readonly payload: Partial<ApiErrorPayload>,
    fallback: string,
  ) {
    super(payload.message || fallback);
    this.code = payload.error_code || payload.error || 'REQUEST_FAILED';
    this.retryable = payload.retryable === true || RETRYABLE_STATUSES.includes(response.status);
  }
}

export const bearer = (token: string) => ({ Authorization: `Bearer ${token}` });

/** The body of a successful answer. A refusal is raised, with the fallback when it brings no message. */
export async function readAnswer<Answer>(response: Response, fallback: string): Promise<Answer> {
  const payload = (await response.json().catch(() => null)) ?? {};
  if (!response.ok) throw new TeamRefusal(response, payload, fallback);
  return payload;
}

/** A read is safe to repeat, so one that got no answer or a passing refusal is tried once more. */
export async function fetchTeamJson<Answer>(path: string, options: RequestInit): Promise<Answer> {
  const attempt = async () => {
    const response = await appFetch(path, { signal: AbortSignal.timeout(TIMEOUT_MS), ...options });
    return readAnswer<Answer>(response, '访问验证失败');
  };
  try {
    return await attempt();
  } catch (error) {
    if (error instanceof TeamRefusal && !error.retryable) throw error;
    await pause(RETRY_DELAY_MS);
    return attempt();
  }
}
