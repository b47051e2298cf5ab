/** Each of the client's requests against a platform that fails, hangs or talks nonsense, and then recovers. */
import { describe, expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import type { RequestPattern } from '#launcher/testing/test-network.ts';
import { FAULTS, withJson } from '../faults.ts';
import {
  badge,
  CHAT,
  GENERATION_MS,
  generate,
  jobStatus,
  launchAt,
  OFFLINE,
  outline,
  POLL,
  SUBMIT,
  SYNCED,
  submit,
  toast,
  UPLOAD,
} from './steps.ts';

/** Every member that the client reads of any answer, each of the wrong type. */
const WRONG_SHAPES = {
  authenticated: true,
  user: { id: { toString: 1 } },
  userId: 'user-lin',
  appId: 'quick-video',
  documents: [null, { resource: 'video-history', revision: -1.5, value: '[]' }],
  revision: -1.5,
  error: { code: 7 },
  data: { task_id: {}, status: {}, progress: [{}], fail_reason: {}, outputs: [7, null, { url: {} }] },
  choices: [{ message: { content: [{ type: 'text' }] } }],
};

/**
 * The two entries added here share one body and differ in status, so the client is tested both on
 * a reported failure and on a success that it cannot use. Coming after the spread, they win over
 * entries of the same name.
 */
const PLATFORM_FAULTS = {
  ...FAULTS,
  'a server error': withJson(WRONG_SHAPES, 500),
  'wrong shapes': withJson(WRONG_SHAPES),
};

/**
 * Derived from the table, so a fault added there fails the type check until MESSAGES has its
 * texts.
 */
type FaultName = keyof typeof PLATFORM_FAULTS;

/**
 * Expected wherever the submission is answered without an error status but holds no usable task
 * id.
 */
const NO_TASK_ID = '视频任务提交成功，但没有返回任务号。';
const NO_NEWS = '可以离开此页面';

/**
 * A failed submission ends the job, so its text is the whole status. A failed poll does not, so
 * its text is just the tail of a status that still says the video is being made.
 */
const MESSAGES: Record<FaultName, { submission: string; poll: string }> = {
  'no connection': { submission: '网络连接失败', poll: '网络波动，正在自动重试' },
  'no answer in time': { submission: '视频任务提交超时，请检查网络后再试。', poll: '网络波动，正在自动重试' },
  'a server error': { submission: '视频生成提交失败：500', poll: '状态查询暂时不可用（500）' },
  'a web page': { submission: NO_TASK_ID, poll: NO_NEWS },
  null: { submission: NO_TASK_ID, poll: NO_NEWS },
  'wrong shapes': { submission: NO_TASK_ID, poll: NO_NEWS },
};

const rewriteStatus = (app: AppDriver) => app.text('[data-creative-help-status]');
const history = (app: AppDriver) => app.texts('.video-history-item.complete .history-prompt');

/** A start waits for its requests, so the clock has to run beside it. */
async function restartAndWait(app: AppDriver, path: string): Promise<void> {
  // The restart is deliberately not awaited here: with a hanging request it would wait for a
  // timeout that this loop alone can bring about. Setting the flag in finally ends the loop after
  // a failed start too.
  let started = false;
  const restart = app.restart({ path }).finally(() => {
    started = true;
  });
  while (!started) {
    await app.network.idle();
    // Asked again because the start may have finished while the network became idle, and then no
    // further timer should run.
    if (!started) app.clock.runNext(app.clock.now() + 10_000);
  }
  // Passes on a rejection of the start, which the loop itself does not look at.
  await restart;
  await app.advance(10_000);
}

describe.each(Object.keys(PLATFORM_FAULTS) as FaultName[])('with %s', (name) => {
  // Returns the function that ends the fault. The tests break a request before the click that
  // sends it, and mend it before the next try.
  const breakRequests = (app: AppDriver, pattern: RequestPattern) => PLATFORM_FAULTS[name](app.network, pattern);

  test('a video is still made: each step tells of its failure, and works at the next try', async () => {
    const app = await launchAt('#assets');
    await app.fill('outline', '雨夜街头');

    let mend = breakRequests(app, CHAT);
    await app.click('帮帮写提示词');
    // Long enough for the hanging request to be given up. The same wait serves the faults that
    // fail at once, so one sequence covers them all.
    await app.advance(245_000);
    mend();
    await app.settle();
    expect(rewriteStatus(app)).toBe('智能服务繁忙，已使用备用重构');
    expect(outline(app)).toContain('围绕“雨夜街头”');
    await app.click('帮帮写提示词');
    expect(rewriteStatus(app)).toBe('已重构为视频专用提示词');

    mend = breakRequests(app, SUBMIT);
    await submit(app, '大纲');
    await app.advance(180_000);
    mend();
    await app.settle();
    // The typed outline has to survive the failed submission, because the next try sends it again.
    expect([jobStatus(app), outline(app)]).toEqual([MESSAGES[name].submission, '大纲']);

    mend = breakRequests(app, POLL);
    await app.click('生成视频');
    await app.advance(GENERATION_MS);
    // A whole generation time passes without a usable poll, and the job is still running. Once
    // polls are answered again, the same job finishes without a new submission.
    expect(jobStatus(app)).toContain(`后台生成中 · ${MESSAGES[name].poll}`);
    mend();
    await app.advance(GENERATION_MS);
    expect(jobStatus(app)).toBe('视频生成完成');
  });

  test('the history stays on the device, and a later start reconciles it', async () => {
    const app = await launchAt('#assets');
    await generate(app, '第一支');

    let mend = breakRequests(app, 'workspace-state');
    await restartAndWait(app, '#history');
    mend();
    // The platform's copy could not be read during this start, so the entry comes from the device,
    // and the badge says so.
    expect([history(app), badge(app)]).toEqual([['第一支'], OFFLINE]);

    await app.restart({ path: '#assets' });
    // The state is readable again after the restart, and now uploading fails. The video must still
    // finish, since saving the history is separate from making it.
    mend = breakRequests(app, UPLOAD);
    await generate(app, '第二支');
    mend();
    expect([jobStatus(app), badge(app)]).toEqual(['视频生成完成', OFFLINE]);

    await app.restart({ path: '#history' });
    // A start with a working platform brings together the entry known before and the one whose
    // upload failed, newest first.
    expect([history(app), badge(app)]).toEqual([['第二支', '第一支'], SYNCED]);
  });

  test('an unknown account leaves the screen to the host, until the next start', async () => {
    const app = await launchAt('#template');
    // Taken before the fault, so that the comparison below shows that the failed start drew
    // nothing.
    const { renders } = app;
    const mend = breakRequests(app, '/session');
    // This start is meant to fail, so its error is let through and then counted: exactly one is
    // expected.
    app.allowsErrors = true;
    await restartAndWait(app, '#template');
    mend();
    await app.settle();
    expect([app.renders, app.errors.length]).toEqual([renders, 1]);

    await app.restart();
    expect(badge(app)).toBe(SYNCED);
  });
});

const PICTURE = '/apps/quick-video/assets/reference-demos/product-bottle.png';

// The first two faults give their general message, while an error status and a web page both name
// the picture that could not be read.
test.each<[FaultName, string]>([
  ['no connection', '网络连接失败'],
  ['no answer in time', '请求超时，请检查网络后重试。'],
  ['a server error', `默认参考图片读取失败：${PICTURE}`],
  ['a web page', `默认参考图片读取失败：${PICTURE}`],
])('with %s for a picture or a clip, nothing false is sent or saved', async (name, message) => {
  const app = await launchAt('#assets');
  // One pattern breaks both the reference picture and the example clip, so the three buttons below
  // meet the same fault.
  const mend = PLATFORM_FAULTS[name](app.network, /product-bottle|example\.mp4/);
  await app.fill('outline', '大纲');

  for (const [button, news] of [
    ['帮帮写提示词', message],
    ['生成视频', message],
    ['下载当前视频', '已打开视频下载地址。'],
  ] as const) {
    await app.click(button);
    // Just the hanging request needs time to pass before its message appears.
    if (name === 'no answer in time') await app.advance(30_000);
    expect([toast(app), outline(app), app.isDisabled(button)]).toEqual([news, '大纲', false]);
  }
  mend();
  await app.settle();
  // Both the rewrite and the submission need the picture, so neither may post anything without it.
  // The download still goes ahead by address, with null for its data.
  expect(app.network.requests('POST')).toEqual([]);
  expect(app.host.sent('downloadMedia')).toMatchObject([{ source: '/media/quick-video-example.mp4', data: null }]);

  await generate(app, '大纲');
  expect(jobStatus(app)).toBe('视频生成完成');
});
