import { createAppNetwork } from '#runtime/account/network.ts';
import { withTimeLimit } from '#runtime/web/time-limit.ts';

/** Generous: it only keeps a silent server from holding a screen for ever. */
const ANSWER_LIMIT_MS = 120_000;

export const { appFetch, readSharedAccount } = createAppNetwork({ appId: 'business-model' });

/** `appFetch`, given up when no answer comes in time. Only for requests that the user can safely make again. */
export function fetchInTime(address: string, options: Omit<RequestInit, 'signal'>): Promise<Response> {
  return withTimeLimit(ANSWER_LIMIT_MS, (signal) =>
    appFetch(address, { ...options, signal }).catch((failure) => {
      throw signal.aborted ? new Error('服务端长时间没有响应，请稍后重试。') : failure;
    }),
  );
}
