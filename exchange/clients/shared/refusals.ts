/** How the consoles take a refusal of the backend, and when they try again. */

import type { ApiErrorPayload } from '../../backend/api/api-contract.ts';

export type Refusal = Partial<ApiErrorPayload>;

export const REQUEST_TIMEOUT_MS = 15_000;

const RETRY_DELAY_MS = 150;
const RETRYABLE_STATUSES = [408, 425, 429, 502, 503, 504];

/** A call that the backend answered with a refusal. */
export class RefusalError extends Error {
  readonly code: string;
  readonly retryable: boolean;

  constructor(
    readonly status: number,
    { message, error_code, error, retryable }: Refusal,
    fallback = error_code || error || `请求失败（${status}）`,
  ) {
    super(message || fallback);
    this.code = error_code || error || 'REQUEST_FAILED';
    this.retryable = retryable === true || RETRYABLE_STATUSES.includes(status);
  }
}

/** A read is safe to repeat, so one that got no answer or a passing refusal is sent once more. */
export async function withOneRetry<Answer>(read: () => Promise<Answer>): Promise<Answer> {
  try {
    return await read();
  } catch (error) {
    if (error instanceof RefusalError && !error.retryable) throw error;
    await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS));
    return read();
  }
}
