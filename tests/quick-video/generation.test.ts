/*
 * Follows video jobs from submission to the finished, failed or abandoned result, on the form, in
 * the history and on the floating indicator. Time is the driver's own clock: advancing it lets
 * polls and timeouts run, and network.hold leaves a request unanswered so that those timeouts are
 * reached. A job outlives the page that started it, so several tests restart the app or change
 * screens between the submission and the result. Others compare player records before and after
 * polls, since a redraw must not restart a video that is being watched.
 */
import { expect, test } from 'vitest';
import { FAILING_WORDS, TASK_ENDS_AT } from '#launcher/platform/quick-video/video-tasks.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import {
  file,
  GENERATION_MS,
  generate,
  goTo,
  jobStatus,
  launchAt,
  outline,
  POLL,
  POLL_INTERVAL_MS,
  previewed,
  SUBMIT,
  submit,
  toast,
  upload,
} from './steps.ts';

const INDICATOR = '#videoBackgroundIndicator';
const BAR = '[data-creative-generation-progress]';
/**
 * Tells a generated video from the example clip, which has a different address.
 */
const OUTPUT = /^\/api\/ixu\/video\/task-\w+\/output\/0$/;

/**
 * The first number counts the jobs under way and the second the finished ones, so a finished job
 * moves from ['1', '0', '0'] to ['0', '1', '0'].
 */
const tiles = (app: AppDriver) => app.texts('.history-tile strong');

test('from a template to a downloaded video, across a restart', async () => {
  const app = await launchAt('#template');
  await app.click('黑金奢华');
  await app.click('继续上传素材');
  // Two files chosen together make one product with two pictures. It follows the two samples, so
  // it is product 3 and owns pictures 3 and 4.
  await upload(app, '添加参考商品', file('正面.png'), file('侧面.png'));
  await app.fill('outline', '特写');
  await app.click('@商品3');
  await app.fill('修改商品 3 的名称', '腕表');
  // Indexes start at 0, so 2 picks the button of the third product.
  await app.click({ text: 'Logo', index: 2 });
  await app.click('16/9');
  await app.click('帮帮写提示词');
  await app.click('生成视频');

  const [request] = app.network.requests(SUBMIT);
  expect(request?.headers).toMatchObject({ 'x-ixu-app': 'quick-video', 'x-request-id': expect.any(String) });
  // The ratio is shown as 16/9 but sent as 16:9. The prompt ties the renamed product to its two
  // pictures by number, so the four pictures must be sent in the order of the products.
  expect(request?.json).toMatchObject({
    template: '黑金奢华',
    generation_mode: 'reference',
    ratio: '16:9',
    prompt: expect.stringMatching(/@腕表 = 参考图片 3、4，保护外形、颜色、包装文字。.*\n\n.*特写 @腕表/),
    reference_images: Array(4).fill(expect.stringMatching(/^data:image\/png;base64,./)),
  });
  // Picture data belongs in the request alone: what is stored on the device for the job must not
  // contain it.
  expect(JSON.stringify(app.host.sent('storageSet'))).not.toContain('base64');

  await app.restart({ path: '#assets' });
  // The form no longer follows the job after a restart, but the job still occupies the button
  // until it ends.
  expect([jobStatus(app), app.isDisabled('后台生成中...')]).toEqual(['等待生成', true]);
  // The indicator leads to the history and is not shown there.
  await app.click(INDICATOR);
  expect([tiles(app), app.has(INDICATOR)]).toEqual([['1', '0', '0'], false]);

  await app.advance(GENERATION_MS);
  expect(tiles(app)).toEqual(['0', '1', '0']);
  const source = app.node('[data-generated-video]').attrs.src ?? '';
  expect(await app.session.readResource(source)).toMatchObject({ mime: 'video/mp4' });
  await app.click('下载');
  expect(app.host.sent('downloadMedia')).toEqual([{ source, name: 'IXU-video.mp4', data: null }]);
});

test('the form follows its job to the finished video, and then the polling stops', async () => {
  const app = await launchAt('#assets');
  await submit(app, '大纲');
  expect(jobStatus(app)).toBe('后台生成中 · 任务正在初始化');
  expect(app.node(BAR).attrs.class).toContain('is-indeterminate');

  // Three polls bring the job to 55%, and the label, the bar and the indicator must agree on it.
  // Two more polls finish it.
  await app.advance(3 * POLL_INTERVAL_MS);
  expect(app.node(BAR).attrs).toMatchObject({ 'aria-valuenow': '55', 'aria-valuetext': '55%' });
  expect(app.node('.generation-fill').style?.transform).toBe('scaleX(0.55)');
  expect(app.texts(`[data-creative-video-time], ${INDICATOR} small`)).toEqual(['55%', '55%']);

  await app.advance(2 * POLL_INTERVAL_MS);
  expect([jobStatus(app), toast(app)]).toEqual(['视频生成完成', '视频已在后台生成完成。']);
  expect(previewed(app).attrs.src).toMatch(OUTPUT);
  expect(app.has(`${BAR}, ${INDICATOR}`)).toBe(false);
  await app.click('下载当前视频');
  expect(toast(app)).toBe('视频下载已开始。');

  // One more interval lets anything already scheduled run out. A minute without a timer message
  // then shows that polling has ended and is not merely waiting.
  await app.advance(POLL_INTERVAL_MS);
  app.host.keep('timer');
  await app.advance(60_000);
  expect(app.host.sent('timer')).toEqual([]);
});

// A failure is told by the body of the answer if it has one, and otherwise by its status. The last
// row arranges nothing: the submission goes through, and the words in the outline make the task
// itself fail.
test.each<[string, (app: AppDriver) => unknown]>([
  ['网络连接失败', ({ network }) => network.cut(SUBMIT)],
  ['Bad Gateway', ({ network }) => network.intercept(SUBMIT, () => new Response('Bad Gateway', { status: 502 }))],
  ['视频生成提交失败：502', ({ network }) => network.intercept(SUBMIT, () => new Response('', { status: 502 }))],
  ['视频任务提交超时，请检查网络后再试。', ({ network }) => network.hold(SUBMIT)],
  ['内容未通过审核，请调整大纲后重试。', () => {}],
])('a job that fails with "%s" leaves the form ready for another try', async (reason, arrange) => {
  const app = await launchAt('#assets');
  arrange(app);
  await submit(app, FAILING_WORDS);
  // Covers both the held submission, which has to time out, and the accepted task, which has to be
  // polled until it fails.
  await app.advance(180_000);

  expect([jobStatus(app), app.text('.job-result.failed')]).toEqual([reason, reason]);
  expect([outline(app), app.has('[name="outline"][disabled]'), app.isDisabled('生成视频')]).toEqual([
    FAILING_WORDS,
    false,
    false,
  ]);
});

test('a reference that cannot be read makes no job', async () => {
  const app = await launchAt('#assets');
  app.host.fail('readMedia');
  await submit(app, '大纲');
  // The reading fails before a job is created, so the history count stays at 0 and no failed entry
  // appears.
  expect([toast(app), app.text('[data-video-history-count]')]).toEqual(['参考图片读取失败。', '0']);
});

test('a change of purpose while the references are read submits nothing', async () => {
  const app = await launchAt('#assets');
  // Keeps the submission waiting for its picture while the purpose changes. Going on after the
  // release would mix the pictures of one purpose with the outline of the other.
  const release = app.network.hold('product-bottle.png');
  await submit(app, '商品大纲');
  await app.click('人物专用');
  await app.fill('outline', '人物大纲');
  release();
  await app.settle();
  expect([toast(app), app.network.requests(SUBMIT)]).toEqual(['素材处理失败，请重试。', []]);
});

test('slow status requests never overlap, and only the age limit ends their job', async () => {
  const app = await launchAt('#assets');
  app.network.hold(POLL);
  await submit(app, '大纲');
  await app.advance(49_000);
  // Each unanswered poll must time out before the next one starts. After 49 seconds two have
  // failed, as the (2) in the status says, and the third is still open.
  expect(app.network.requests(POLL)).toHaveLength(3);
  expect(jobStatus(app)).toBe('后台生成中 · 网络波动，正在自动重试（2）');
  expect(app.text('[data-creative-video-time]')).toBe('生成中');

  // Jumping takes the job past its age limit without 45 minutes of polls. Failed polls alone would
  // have left it running.
  app.clock.jump(45 * 60_000);
  await app.advance(30_000);
  expect(jobStatus(app)).toBe('视频生成超过最长等待时间，已停止轮询。');
});

test('a submission cut off by a restart frees the form after four minutes', async () => {
  const app = await launchAt('#assets');
  app.network.hold(SUBMIT);
  await submit(app, '大纲');
  // The restart comes before any task id has arrived, so there is nothing to poll. The entry
  // counts as under way until the wait of 245 seconds has passed the limit of 240.
  await app.restart({ path: '#history' });
  expect(tiles(app)).toEqual(['1', '0', '0']);
  await app.advance(245_000);
  expect(app.text('.history-failure')).toBe('视频任务提交未完成，已解除占用，请重新提交。');
});

test('the indicator is dragged without opening the history, and returns to its place', async () => {
  const app = await launchAt('#assets');
  await submit(app, '大纲');
  const { id } = app.node(INDICATOR);
  // Builds a pointer event five pixels inside a 46 by 46 box whose corner is at x and y.
  const at = (x: number, y: number) => ({
    pointerId: 1,
    clientX: x + 5,
    clientY: y + 5,
    bounds: { x, y, width: 46, height: 46 },
  });
  await app.call('__event', id, 'pointerdown', at(12, 578));
  // The height of 200 is taken as it is, but the sideways move is limited: aimed at 300, the
  // indicator stops at 82.
  await app.call('__event', id, 'pointermove', { ...at(300, 200), movementX: 9 });
  expect(app.node(INDICATOR).style).toMatchObject({ left: '82px', top: '200px' });
  await app.call('__event', id, 'pointerup', at(82, 200));

  // The click that the host sends after a drag is swallowed, so the form stays open.
  await app.click(INDICATOR);
  expect(app.screen.view.location).toBe('#assets');

  // Where no click ends a drag, the next touch is a tap of its own.
  await app.call('__event', id, 'pointerdown', at(82, 200));
  await app.call('__event', id, 'pointermove', { ...at(82, 200), movementX: 9 });
  // The first pointerup ends the drag, and the next pair is a touch without movement. The click
  // after it must open the history and not be taken for the end of the drag.
  for (const type of ['pointerup', 'pointerdown', 'pointerup']) await app.call('__event', id, type, at(82, 200));
  await app.click(INDICATOR);
  expect(app.screen.view.location).toBe('#history');
  await goTo(app, '#template');
  // The dragged position outlasts the visit to the history, and bottom is set to auto so that top
  // alone decides the height.
  expect(app.node(INDICATOR).style).toMatchObject({ left: '82px', top: '200px', bottom: 'auto' });
});

test('a detail stays open through the polling, and a player tells of a video that will not load', async () => {
  const app = await launchAt('#assets');
  await generate(app, '第一支');
  await goTo(app, '#history');
  // Nothing has reported the video as loaded for 15 seconds, which brings up the notice of slow
  // loading. A reported error then replaces it.
  await app.advance(15_000);
  expect(app.text('.load-notice strong')).toBe('视频加载较慢');
  await app.call('__media', app.node('[data-generated-video]').id, { event: 'error' });
  expect(app.text('.load-notice strong')).toBe('视频加载失败');
  // Raises the load version from 0 to 1, which tells the player to load the same address again,
  // and takes the notice away.
  await app.click('重新加载');
  expect([app.has('.load-notice'), app.node('[data-generated-video]').media?.loadVersion]).toEqual([false, 1]);

  await goTo(app, '#assets');
  await submit(app, '第二支');
  await app.click('查看历史生成');
  await app.click('查看详情');
  // The poll for the second job redraws the history while the detail of the first is open, and
  // must neither close it nor change its video.
  await app.advance(POLL_INTERVAL_MS);
  expect(app.text('[role="dialog"] h2')).toBe('第一支');
  await app.click('[data-video-history-detail]');
  await app.click('刷新状态');
  expect([app.has('[role="dialog"]'), toast(app)]).toEqual([false, '历史生成状态已刷新。']);
});

test('what is being watched plays on while another video is made', async () => {
  const app = await launchAt('#assets');
  await generate(app, '第一支');
  await submit(app, '第二支');
  await app.click('查看历史生成');
  await app.click('查看详情');
  // Reads the ids of the player records. The same id later means the same player, whereas a new id
  // would mean that playback had begun again.
  const players = () => app.all('[data-generated-video]').map((video) => app.screen.recordOf(video).id);
  const watched = players();
  expect(watched).toHaveLength(2);

  await app.advance(POLL_INTERVAL_MS);
  const page = app.node('.video-history-shell');
  await app.advance(POLL_INTERVAL_MS);
  // A poll that brings no change to the list has to leave the page as it was.
  expect(app.node('.video-history-shell')).toEqual(page);
  await app.advance(GENERATION_MS);
  // The finished second video adds a player at the front, and the two that were being watched keep
  // their ids behind it.
  expect(players()).toEqual([expect.any(Number), ...watched]);
});

test('a finished video in the preview is not started over by later polls', async () => {
  const app = await launchAt('#assets');
  await submit(app, '大纲');
  // One interval beyond the end of the task makes sure that a poll has seen it finished.
  await app.advance(TASK_ENDS_AT + POLL_INTERVAL_MS);
  const { media } = previewed(app);
  expect(previewed(app).attrs.src).toMatch(OUTPUT);
  await app.advance(GENERATION_MS);
  // Equal media state after more time shows that no later poll loaded the video again or set it
  // back.
  expect(previewed(app).media).toEqual(media);
});
