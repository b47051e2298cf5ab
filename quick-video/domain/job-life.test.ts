/*
 * Follows a job through submission, status requests, expiry and storage. The tables pass raw
 * answers through `readTaskAnswer`, so they test the reading of loosely shaped bodies together
 * with the change to the job. Most cases look at both results: the news returned for the user and
 * the fields written to the job.
 */
import { expect, test } from 'vitest';
import { acceptStatus, acceptSubmission, expireStaleVideoJob } from './job-life.ts';
import { readTaskAnswer } from './task-answer.ts';
import { parseVideoProgressPercent, readStoredVideoJobs, type VideoJob } from './video-job.ts';

const NO_OUTPUT = '视频任务已完成，但没有返回可用的视频文件。';
const START = '2026-03-11T02:00:00.000Z';

/**
 * Goes through the storage reader, which fills in what `fields` leaves out. `fields` is spread
 * last, so a row can replace `createdAt` too.
 */
function jobWith(fields: Partial<VideoJob>): VideoJob {
  const [job] = readStoredVideoJobs(JSON.stringify([{ localId: 'j', createdAt: START, ...fields }]));
  if (!job) throw new Error('The job was dropped');
  return job;
}

// Outputs decide over the status: the second row names none and is still completed, while the
// third reports success without a file and fails.
test.each([
  [{ id: 7 }, { status: 'QUEUED', taskId: '7' }, '视频已进入后台生成，可以切换到其他页面。'],
  [{ task_id: 't', data: { outputs: ['/a.mp4'] } }, { status: 'COMPLETED', outputs: ['/a.mp4'] }, '视频生成完成。'],
  [{ id: 't', status: 'SUCCESS' }, { status: 'FAILED', failReason: NO_OUTPUT }, NO_OUTPUT],
  [{ id: 't', status: 'error', message: '余额不足' }, { status: 'FAILED', failReason: '余额不足' }, '余额不足'],
  [null, { status: 'FAILED' }, '视频任务提交成功，但没有返回任务号。'],
])('a submission answered %j', (body, fields, news) => {
  const job = jobWith({ status: 'SUBMITTING' });
  expect(acceptSubmission(job, readTaskAnswer(JSON.stringify(body)))).toBe(news);
  expect(job).toMatchObject(fields);
});

// An answer without a status keeps the job's `QUEUED`, and a failed status stays as the service
// spelled it. In the last row the first output is empty, so the address keeps index 1, and it is
// built from the job's own task id, encoded, not from the id in the answer.
test.each([
  [{ data: { status: 'running', progress: 35 } }, { status: 'running', progress: '35', pollFailures: 0 }, undefined],
  [{ progress: 0 }, { status: 'QUEUED', progress: '' }, undefined],
  [{ status: 'success', outputs: [' ', null] }, { status: 'FAILED' }, NO_OUTPUT],
  [{ status: 'Canceled' }, { status: 'Canceled', failReason: '视频生成失败。' }, '视频生成失败。'],
  [
    { id: 'other', outputs: ['', { video_url: 'HTTPS://cdn.example/v.mp4' }] },
    { status: 'COMPLETED', outputs: ['/api/ixu/video/a%2Fb/output/1'] },
    '视频已在后台生成完成。',
  ],
])('a status request answered %j', (body, fields, news) => {
  // The old progress and the two failures are there to show that an answer overwrites them.
  const job = jobWith({ status: 'QUEUED', taskId: 'a/b', progress: '旧', pollFailures: 2 });
  expect(acceptStatus(job, readTaskAnswer(JSON.stringify(body), 'a/b'))).toBe(news);
  expect(job).toMatchObject(fields);
});

// The limit is 4 minutes without a task id and 45 with one, and reaching it exactly is enough to
// expire. A job with an unreadable creation time is expected to stay, as is a finished one.
test.each([
  [{ status: 'SUBMITTING' }, 3.99, 'SUBMITTING'],
  [{ status: 'SUBMITTING' }, 4, 'FAILED'],
  [{ status: 'QUEUED', taskId: 't' }, 44.99, 'QUEUED'],
  [{ status: 'QUEUED', taskId: 't' }, 45, 'TIMEOUT'],
  [{ status: 'QUEUED', taskId: 't', createdAt: '不是时间' }, 999, 'QUEUED'],
  [{ status: 'SUCCESS' }, 999, 'SUCCESS'],
])('%j after %d minutes is %s', (fields, minutes, status) => {
  const job = jobWith(fields);
  expect(expireStaleVideoJob(job, Date.parse(START) + minutes * 60_000)).toBe(status !== fields.status);
  expect(job.status).toBe(status);
});

test('a stored list is repaired, cut to twenty, and keeps the fields that it does not know', () => {
  const stored = [null, { localId: 1 }, { localId: 'a', duration: 'x', taskId: 't', outputs: ['http://x'], note: 1 }];
  const filler = Array.from({ length: 25 }, (_, index) => ({ localId: `job-${index}` }));
  const jobs = readStoredVideoJobs(JSON.stringify([...stored, ...filler]));

  expect(jobs).toHaveLength(20);
  // The first two entries have no text as `localId` and are dropped, so the third comes first.
  expect(jobs[0]).toMatchObject({ status: 'FAILED', duration: 0, outputs: ['/api/ixu/video/t/output/0'], note: 1 });
  expect(['{', '{}', null].map(readStoredVideoJobs)).toEqual([[], [], []]);
});

test('reads a percentage from any progress text', () => {
  // A bare number up to 1 is a share of the whole, so '1' gives 100 but '1%' gives 1; 37.5 is
  // rounded up and 150 is capped.
  const texts = ['45%', '0.45', '37.5', '1', '1%', '已完成 150 %', '排队中'];
  expect(texts.map((text) => parseVideoProgressPercent(text))).toEqual([45, 45, 38, 100, 1, 100, undefined]);
});
