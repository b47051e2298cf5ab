/** Every change that a job goes through. Those that the user should hear of answer with the news. */
import type { GenerationRequest } from './generation-request.ts';
import type { TaskAnswer } from './task-answer.ts';
import { isActiveJob, isCompletedVideoStatus, isFailedVideoStatus, type VideoJob } from './video-job.ts';
import { easyVideoSpecializations } from './video-parameters.ts';

const videoSubmissionRecoveryTimeoutMs = 4 * 60_000;
const videoGenerationTimeoutMs = 45 * 60_000;

export const GENERATION_FAILED = '视频生成失败。';
const NO_OUTPUT = '视频任务已完成，但没有返回可用的视频文件。';

/** The video route answers this while it is still setting a task up. */
const TASK_NOT_READY = 400;

function update(job: VideoJob, changes: Partial<VideoJob>, now = Date.now()): void {
  Object.assign(job, changes, { updatedAt: new Date(now).toISOString() });
}

function createVideoJobId(): string {
  return crypto.randomUUID() || `ixu-video-${Date.now()}-${Math.random().toString(16).slice(2)}`;
}

export function createVideoJob(outline: string, request: GenerationRequest): VideoJob {
  const now = new Date().toISOString();
  return {
    localId: createVideoJobId(),
    status: 'SUBMITTING',
    prompt: outline,
    duration: request.duration,
    size: request.resolution,
    aspectRatio: request.ratio,
    specialization: request.specialization,
    generationMode: request.generation_mode,
    model: easyVideoSpecializations[request.specialization].modelLabel,
    outputs: [],
    createdAt: now,
    updatedAt: now,
  };
}

export function failJob(job: VideoJob, failReason: string): string {
  update(job, { status: 'FAILED', failReason });
  return failReason;
}

/** Takes the 2xx answer to the job's submission. */
export function acceptSubmission(job: VideoJob, { taskId, status, outputs, failReason }: TaskAnswer): string {
  if (!taskId) return failJob(job, '视频任务提交成功，但没有返回任务号。');
  if (isFailedVideoStatus(status)) return failJob(job, failReason || GENERATION_FAILED);

  update(job, { taskId, outputs, status: outputs.length > 0 ? 'COMPLETED' : status || 'QUEUED' });
  if (outputs.length > 0) return '视频生成完成。';
  return isCompletedVideoStatus(status) ? failJob(job, NO_OUTPUT) : '视频已进入后台生成，可以切换到其他页面。';
}

/** Takes the 2xx answer to a status request. */
export function acceptStatus(job: VideoJob, answer: TaskAnswer): string | undefined {
  const status = answer.status || job.status;
  const outputs = answer.outputs.length > 0 ? answer.outputs : job.outputs;
  update(job, {
    status: outputs.length > 0 ? 'COMPLETED' : status,
    outputs,
    progress: answer.progress,
    pollFailures: 0,
  });
  if (isFailedVideoStatus(status)) job.failReason = answer.failReason || GENERATION_FAILED;
  else delete job.failReason;

  if (outputs.length > 0) return '视频已在后台生成完成。';
  return isCompletedVideoStatus(status) ? failJob(job, NO_OUTPUT) : job.failReason;
}

/** A failed status request never fails the job. `httpStatus` is absent when no answer came. */
export function noteFailedPoll(job: VideoJob, httpStatus?: number): void {
  const pollFailures = (job.pollFailures ?? 0) + 1;
  update(job, { progress: failedPollNotice(pollFailures, httpStatus), pollFailures });
}

function failedPollNotice(failures: number, httpStatus?: number): string {
  if (httpStatus === undefined) return `网络波动，正在自动重试（${failures}）`;
  return httpStatus === TASK_NOT_READY ? '任务正在初始化' : `状态查询暂时不可用（${httpStatus}）`;
}

/** Gives up an active job that has waited too long, and answers whether it did. */
export function expireStaleVideoJob(job: VideoJob, now = Date.now()): boolean {
  const age = now - Date.parse(job.createdAt) || 0;
  const limit = job.taskId ? videoGenerationTimeoutMs : videoSubmissionRecoveryTimeoutMs;
  if (!isActiveJob(job) || age < limit) return false;

  if (job.taskId) update(job, { status: 'TIMEOUT', failReason: '视频生成超过最长等待时间，已停止轮询。' }, now);
  else update(job, { status: 'FAILED', failReason: '视频任务提交未完成，已解除占用，请重新提交。' }, now);
  return true;
}
