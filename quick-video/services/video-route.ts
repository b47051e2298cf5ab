/** The platform's video route, which runs the generations. */

import { jsonBody } from '#runtime/web/json-body.ts';
import type { GenerationRequest } from '../domain/generation-request.ts';
import { readTaskAnswer, type TaskAnswer, videoTaskPath } from '../domain/task-answer.ts';
import { fetchWithTimeout } from './timed-fetch.ts';

const generationStatusTimeoutMs = 20_000;
const videoSubmitTimeoutMs = 180_000;

/** Fails with a message for the user unless the route answers 200-299. */
export async function postVideoTask(request: GenerationRequest, requestId: string): Promise<TaskAnswer> {
  const headers = { 'Content-Type': 'application/json', 'X-Request-Id': requestId };
  const response = await fetchWithTimeout(
    '/api/ixu/video',
    { method: 'POST', headers, body: jsonBody(request) },
    videoSubmitTimeoutMs,
    '视频任务提交超时，请检查网络后再试。',
  );
  const answer = readTaskAnswer(await response.text());
  if (!response.ok) throw new Error(answer.error || `视频生成提交失败：${response.status}`);
  return answer;
}

/** `answer` is absent when the route does not say how the task stands; `httpStatus` too, when nothing came back. */
export async function askVideoTask(taskId: string): Promise<{ httpStatus?: number; answer?: TaskAnswer }> {
  try {
    const response = await fetchWithTimeout(videoTaskPath(taskId), {}, generationStatusTimeoutMs);
    const answer = response.ok ? readTaskAnswer(await response.text(), taskId) : undefined;
    return { httpStatus: response.status, answer };
  } catch {
    return {};
  }
}
