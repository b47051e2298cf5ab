import { createAppNetwork } from '#runtime/account/network.ts';
import { withTimeLimit } from '#runtime/web/time-limit.ts';

/** Long enough for a settlement run or an AI answer; it only keeps a silent server from holding a screen for ever. */
const ANSWER_LIMIT_MS = 120_000;
const READ_UNANSWERED = '服务端长时间没有响应，请稍后重试。';
const COMMAND_UNANSWERED = '服务端长时间没有响应；请求可能已被处理，请确认后再重试。';

export const { appFetch, readSharedAccount } = createAppNetwork({ appId: 'business-model' });

/** `appFetch`, given up when no answer comes in time. The caller's own signal still cancels it. */
export function fetchInTime(address: string, { signal, ...options }: RequestInit): Promise<Response> {
  return withTimeLimit(ANSWER_LIMIT_MS, async (limit) => {
    const either = new AbortController();
    for (const source of [signal, limit]) source?.addEventListener('abort', () => either.abort());
    try {
      return await appFetch(address, { ...options, signal: signal?.aborted ? signal : either.signal });
    } catch (failure) {
      if (!limit.aborted) throw failure;
      throw new Error(options.method ? COMMAND_UNANSWERED : READ_UNANSWERED);
    }
  });
}
