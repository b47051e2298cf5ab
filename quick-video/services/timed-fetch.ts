/** App requests that give up on a platform that does not answer. */

import { withTimeLimit } from '#runtime/web/time-limit.ts';
import { appFetch } from './account.ts';

export function fetchWithTimeout(
  input: string,
  init: Omit<RequestInit, 'signal'> = {},
  timeoutMs = 30_000,
  timeoutMessage = '请求超时，请检查网络后重试。',
): Promise<Response> {
  return withTimeLimit(timeoutMs, (signal) =>
    appFetch(input, { ...init, signal }).catch((failure) => {
      throw signal.aborted ? new Error(timeoutMessage) : failure;
    }),
  );
}

/** The picture or clip at an address; nothing when it is refused, or when a gateway's page comes in its place. */
export async function fetchMedium(address: string): Promise<Blob | undefined> {
  const response = await fetchWithTimeout(address);
  const isPage = response.headers.get('Content-Type')?.startsWith('text/html');
  return response.ok && !isPage ? response.blob() : undefined;
}
