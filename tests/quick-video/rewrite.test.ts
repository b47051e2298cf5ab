/*
 * Drives the prompt rewrite from the button to the text that ends up in the outline field. A click
 * puts a notice in the field and sends the outline with its reference pictures to the chat route;
 * the answer, or a text that the client composes itself, then takes the notice's place. The tests
 * hold, refuse or spoil that route and meanwhile change the purpose, the form or the references.
 * What they guard is that the notice never counts as the user's outline, and that a late result
 * lands only where it belongs.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { CHAT, file, launchAt, outline, SUBMIT, toast, upload } from './steps.ts';

/**
 * Only the second message is read here. Its content is a plain string when no pictures go along,
 * else a list of parts.
 */
interface ChatBody {
  messages: [{ content: string }, { content: string | unknown[] }];
}

const NOTICE = '视频专用提示词生成中......';

const status = (app: AppDriver) => app.text('[data-creative-help-status]');

const userContents = (app: AppDriver) =>
  app.network.requests(CHAT).map(({ json }) => (json as ChatBody).messages[1].content);

/**
 * The first part of a list is the text, so a list of three parts means two pictures.
 */
const picturesPerRequest = (app: AppDriver) =>
  userContents(app).map((content) => (typeof content === 'string' ? 0 : content.length - 1));

test('an empty outline starts from the primary product, and at most four small pictures go with it', async () => {
  const app = await launchAt('#assets');
  // One byte over 4 MiB, the smallest size that has to be left out.
  const large = file('large.png', 'image/png', Buffer.alloc(4 * 1024 * 1024 + 1));
  await upload(app, '添加参考商品', large, file('a.png'), file('b.png'), file('c.png'));
  await app.click('设为主商品');
  await app.click('帮帮写提示词');

  const [text, ...pictures] = userContents(app)[0] ?? [];
  expect(text).toMatchObject({
    type: 'text',
    text: expect.stringContaining('\n以@雾绿随行杯为主商品，基于“都市逆袭”模板'),
  });
  // The first two pictures belong to the products that the form starts with. That leaves two of
  // the four places: the large file is passed over, a.png and b.png take them, and c.png is one
  // too many. The content of these files is their own name, hence the encoded name in the address.
  expect(pictures.slice(2)).toEqual(
    ['a.png', 'b.png'].map((name) => ({
      type: 'image_url',
      image_url: { url: `data:image/png;base64,${btoa(name)}`, detail: 'low' },
    })),
  );
  expect(outline(app)).toContain('<Picture 1>');
  expect(status(app)).toBe('已重构为视频专用提示词');
});

// The numbers are the pictures in each request, in order. A busy route or an answer without a
// prompt gets two tries with pictures and two without; a refusal is not repeated in the same form,
// so one of each remains.
test.each<[string, () => Response, number[]]>([
  ['busy', () => new Response('', { status: 503 }), [2, 2, 0, 0]],
  ['refusing', () => new Response('', { status: 400 }), [2, 0]],
  ['saying nothing', () => Response.json({ content: '输出：' }), [2, 2, 0, 0]],
])('with the chat route %s, the client writes the prompt itself', async (_state, respond, pictures) => {
  const app = await launchAt('#assets');
  app.network.intercept(CHAT, respond);
  await app.fill('outline', '@小雅 雨夜街头');
  await app.click('帮帮写提示词');
  await app.advance(1000);

  expect(picturesPerRequest(app)).toEqual(pictures);
  // The mention at the start of the outline is not part of the quoted subject.
  expect(outline(app)).toContain('围绕“雨夜街头”创作一支 15 秒，智能适配画幅，高清分辨率 的商品视频。');
  expect(status(app)).toBe('智能服务繁忙，已使用备用重构');
});

test('a slow rewrite blocks the submission, is tried again, and ends in the purpose that began it', async () => {
  const app = await launchAt('#assets');
  const release = app.network.hold(CHAT);
  await app.fill('outline', '商品大纲');
  await app.click('帮帮写提示词');
  expect([outline(app), app.isDisabled('生成视频')]).toEqual([NOTICE, true]);

  await app.click('人物专用');
  await app.fill('outline', '人物大纲');
  // Outlasts the first try, which the hold leaves unanswered, so a second request with the same
  // two pictures goes out.
  await app.advance(61_000);
  release();
  await app.settle();
  expect(picturesPerRequest(app)).toEqual([2, 2]);
  // The purpose now on screen keeps its own text and can be submitted; the result waits under the
  // purpose where the rewrite began.
  expect([outline(app), app.isDisabled('生成视频')]).toEqual(['人物大纲', false]);
  await app.click('商品专用');
  expect(outline(app)).toContain('[Shot 1] 商品大纲');
});

/**
 * Leaving for the template page and coming back builds the form anew while the app keeps running.
 */
async function rebuildForm(app: AppDriver): Promise<void> {
  await app.click('返回模板选择');
  await app.click('继续上传素材');
}

// Each step touches the form while the notice is in the field, which is when the notice could be
// stored as if the user had typed it.
test.each<[string, (app: AppDriver) => Promise<void>]>([
  ['nothing else', async () => {}],
  ['a mention', (app) => app.click('@静界耳机')],
  ['a removal', (app) => app.click('删除商品 静界耳机')],
])('a rewrite outlives the form, and after %s its notice is not taken for the outline', async (_step, step) => {
  const app = await launchAt('#assets');
  const release = app.network.hold(CHAT);
  await app.fill('outline', '商品大纲');
  await app.click('帮帮写提示词');
  await step(app);
  await app.click('人物专用');
  await rebuildForm(app);
  await app.click('商品专用');
  // The new form shows the outline from before the click, yet still knows that a rewrite is under
  // way and keeps both buttons disabled.
  expect([outline(app), status(app)]).toEqual(['商品大纲', '正在分析重构提示词']);
  expect([app.isDisabled('生成视频'), app.isDisabled('帮帮写提示词')]).toEqual([true, true]);

  release();
  await app.settle();
  expect([outline(app), status(app)]).toEqual([expect.stringContaining('[Shot 1] 商品大纲'), '已重构为视频专用提示词']);
  await app.click('生成视频');
  // The list must match in length as well, so this also proves that just one submission was made.
  expect(app.network.requests(SUBMIT)).toMatchObject([{ json: { prompt: expect.stringContaining('[Shot 1]') } }]);
});

test('a late rewrite does not replace what was written in a new form', async () => {
  const app = await launchAt('#assets');
  const release = app.network.hold(CHAT);
  await app.click('帮帮写提示词');
  await rebuildForm(app);
  await app.fill('outline', '新的大纲');
  release();
  await app.settle();
  // Typing in the new form cuts the tie to the old rewrite: no status is left and the submission
  // is free again.
  expect([outline(app), status(app), app.isDisabled('生成视频')]).toEqual(['新的大纲', '', false]);
});

test('the fallback takes the references that the rewrite began with, and the latest duration', async () => {
  const app = await launchAt('#assets');
  app.network.hold(CHAT);
  await app.click('帮帮写提示词');
  await app.click('删除商品 雾绿随行杯');
  await app.fill('视频时长输入', '6');
  // The hold is never released, so this has to outlast every try before the client writes the
  // prompt itself.
  await app.advance(245_000);
  // The second picture is still named although its product was removed after the click, while the
  // 6 seconds entered later do count.
  expect(outline(app)).toContain('at 6.00 seconds <Picture 2>');
});

test('a picture that cannot be read ends the rewrite, and the outline comes back', async () => {
  const app = await launchAt('#assets');
  app.network.intercept('product-bottle.png', () => new Response('', { status: 404 }));
  await app.fill('outline', '我的大纲');
  await app.click('帮帮写提示词');

  expect(toast(app)).toBe('默认参考图片读取失败：/apps/quick-video/assets/reference-demos/product-bottle.png');
  expect([outline(app), status(app)]).toEqual(['我的大纲', '重构失败，请稍后再试']);
  // The pictures are read before anything is sent, so a failure there costs no chat request.
  expect(app.network.requests(CHAT)).toEqual([]);
});

test('with nothing to start from the field shows a hint, which is no outline', async () => {
  const app = await launchAt('#assets');
  await app.click('删除商品 静界耳机');
  await app.click('删除商品 雾绿随行杯');
  await app.click('帮帮写提示词');
  expect(outline(app)).toBe('先写点题材吧，我才好帮你妙笔生花～');
  // Focus is what clears the hint, and a click on the button does not stand in for it, so the
  // event is sent to the field directly.
  await app.call('__event', app.field('outline').id, 'focus', {});
  expect(outline(app)).toBe('');

  await app.click('帮帮写提示词');
  await app.click('生成视频');
  expect(toast(app)).toBe('请先填写视频生成提示词。');
  // The hint is in the field again at this point; taken for an outline, it would have been
  // submitted.
  expect(app.network.requests('POST')).toEqual([]);
});
