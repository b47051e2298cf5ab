/*
 * Exercises the creation form through the app driver: ratios, names, mentions, uploads, the
 * preview and the duration. The tests mostly tap and fill by label, but send raw events through
 * __event where the order of host messages matters, such as a caret report or a tap whose target
 * has since been redrawn. The outline is shared by most of them: renames and removals rewrite its
 * mentions, and the last reported caret decides where a new mention goes. One test measures the
 * layout in a real browser instead.
 */
import { expect, test } from 'vitest';
import { browserTest } from '#launcher/testing/chromium.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import type { Target } from '#launcher/testing/screen.ts';
import { stillPage } from '#launcher/testing/screenshot.ts';
import { file, goTo, launchAt, outline, previewed, toast, upload } from './steps.ts';

const EXAMPLE_CLIP = '/media/quick-video-example.mp4';

const settings = (app: AppDriver) => app.text('[data-creative-render-meta]');

/** An event of the outline field that also reports the caret. */
const atCaret = (app: AppDriver, type: string, caret: number, value = outline(app)) =>
  app.call('__event', app.field('outline').id, type, { value, selectionStart: caret, selectionEnd: caret });

test('ratios and resolutions follow the purpose and the references', async () => {
  const app = await launchAt('#assets');
  expect(settings(app)).toBe('商品专用 · 图生视频 · 智能适配 · 高清');
  expect(app.isDisabled('智能适配')).toBe(true);

  // Removing the main product passes the mark to the one that is left. Removing that one too
  // leaves no pictures, so the mode turns to text-to-video and the ratio to a fixed one.
  await app.click('删除商品 静界耳机');
  expect(app.text('.is-primary .hint')).toContain('@雾绿随行杯');
  await app.click('删除商品 雾绿随行杯');
  expect(settings(app)).toBe('商品专用 · 文生视频 · 9/16 · 高清');
  expect(app.text('[data-creative-asset-status]')).toBe('尚未添加商品');

  await app.click('人物专用');
  await app.click('21/9');
  await app.click('标清');
  expect(toast(app)).toBe('分辨率已选择：标清');
  expect(settings(app)).toBe('人物专用 · 图生视频 · 21/9 · 标清');
  // Neither 21/9 nor 标清 comes along from the other purpose: the form shows 16/9 and 高清.
  await app.click('商品专用');
  expect(settings(app)).toBe('商品专用 · 文生视频 · 16/9 · 高清');
});

browserTest('on a small phone, a tap anywhere on the mark of the main product reaches it', async () => {
  const app = await launchAt('#assets');
  for (const size of [
    { width: 320, height: 720 },
    { width: 640, height: 360 },
  ]) {
    await app.restart(size);
    // The page is made tall enough to hold the marks, because elementFromPoint finds nothing
    // outside the viewport.
    const marks = (await stillPage(app, { height: 2400 })).locator('.primary-mark');
    const reached = await marks.evaluateAll((buttons) =>
      buttons.map((button) => {
        const { right, y, height } = button.getBoundingClientRect();
        // Probes one pixel inside the right edge at half height. If a neighbour covered that edge,
        // its text would come back instead of the mark's own.
        return document.elementFromPoint(right - 1, y + height / 2)?.textContent;
      }),
    );
    expect(reached, `${size.width} pixels`).toEqual(['主商品', '设为主商品']);
  }
});

test('renaming and removing a character carries into the outline', async () => {
  const app = await launchAt('#assets');
  await app.click('人物专用');
  // Caret 2 lies between 今天 and 出发. The first mention goes there with spaces around it, and the
  // second goes behind the first.
  await atCaret(app, 'input', 2, '今天出发');
  await app.click('@小雅');
  await app.click('@阿泽');
  expect(outline(app)).toBe('今天 @小雅 @阿泽 出发');

  // Without its leading signs and inner space this is 小雅, the name of the first character, so it
  // is refused and the field returns to 阿泽.
  await app.fill('修改人物 2 的昵称', '@@小 雅');
  expect(toast(app)).toBe('人物昵称不能重复，请换一个名字。');
  expect(app.field('修改人物 2 的昵称').value).toBe('阿泽');

  // Characters with a meaning in markup must come through unchanged in the field and in the
  // outline.
  await app.type('修改人物 2 的昵称', '小雅<姐>"');
  await app.pressKey('修改人物 2 的昵称', 'Enter');
  expect(app.field('修改人物 2 的昵称').value).toBe('小雅<姐>"');
  await app.click('删除人物 小雅');
  expect(outline(app)).toBe('今天 @小雅<姐>" 出发');

  // Only an "@" at the very start is dropped; card and outline must still agree.
  await app.fill('修改人物 1 的昵称', ' @雅');
  expect([app.field('修改人物 1 的昵称').value, outline(app)]).toEqual(['@雅', '今天 @@雅 出发']);

  // The last character takes two UTF-16 units, the 16th and 17th here. A cut after 16 units would
  // keep half of it, so the whole character has to go.
  await app.fill('修改人物 1 的昵称', `${'雅'.repeat(15)}𠮷`);
  expect(app.field('修改人物 1 的昵称').value).toBe('雅'.repeat(15));
});

// Each change makes the caret reported before it worthless, because the text was altered, the
// field was redrawn or no new position came with the input.
test.each<[string, (app: AppDriver) => Promise<unknown>]>([
  ['a rewrite', (app) => app.click('帮帮写提示词')],
  ['a new product name', (app) => app.fill('修改商品 2 的名称', '水杯')],
  [
    'a removal while the field has the focus',
    (app) => app.click('删除商品 雾绿随行杯').then(() => atCaret(app, 'blur', 2)),
  ],
  ['a change of purpose and back', (app) => app.click('人物专用').then(() => app.click('商品专用'))],
  ['typing without a reported caret', (app) => app.fill('outline', '明天出发')],
])('after %s a mention goes behind the text, or where the user then puts the caret', async (_change, change) => {
  const app = await launchAt('#assets');
  await atCaret(app, 'input', 2, '今天 @雾绿随行杯 出发');
  await change(app);
  // Read after the change, since a rewrite, a rename or a removal alters the text to which the
  // mention is then added.
  const text = outline(app);
  await app.click('@静界耳机');
  expect(outline(app)).toBe(`${text} @静界耳机`);

  // A fresh focus and blur make the caret count again. Two characters and a space come before the
  // mention, hence index 3.
  await atCaret(app, 'focus', 2);
  await atCaret(app, 'blur', 2);
  await app.click('@静界耳机');
  expect(outline(app)?.indexOf('@静界耳机')).toBe(3);
});

test('a second mention in the middle follows the first, whichever caret the host kept', async () => {
  const app = await launchAt('#assets');
  await atCaret(app, 'input', 2, '今天出发');
  await app.click('@静界耳机');
  // The host still reports the position from before the insertion. Taken literally, caret 2 would
  // put the second mention in front of the first.
  await atCaret(app, 'blur', 2);
  await app.click('@雾绿随行杯');
  expect(outline(app)).toBe('今天 @静界耳机 @雾绿随行杯 出发');
});

test("entering the form again drops the uploads and the current purpose's outline only", async () => {
  const app = await launchAt('#assets');
  await app.click('人物专用');
  await app.fill('outline', '人物大纲');
  await app.click('商品专用');
  await app.fill('outline', '商品大纲');
  await upload(app, '添加参考商品', file('a.png'));

  // Entering the form again brings back the two sample products and an empty outline, while the
  // text of the other purpose is kept.
  await goTo(app, '#assets');
  expect([outline(app), app.all('.product-card').length]).toEqual(['', 2]);
  await app.click('人物专用');
  expect(outline(app)).toBe('人物大纲');
});

test('the preview shows a reference video, and obeys its controls', async () => {
  const app = await launchAt('#assets');
  await upload(app, '参考视频', file('运镜.mp4', 'video/mp4'));
  expect(app.text('[data-creative-asset-status]')).toBe(
    '商品 2 件 · 图片 2 张 · 视频 1 部 · 可在大纲中使用 @商品名 引用',
  );
  expect(previewed(app).attrs.src).toMatch(/^ixu-media:/);
  await app.click('删除运镜.mp4');
  expect(previewed(app).attrs.src).toBe(EXAMPLE_CLIP);

  // The slider counts in thousandths: 200 of 3725 seconds is 745, shown as 12:25 of 62:05. Turning
  // the sound on at volume 0 would change nothing audible, so the volume becomes 0.8.
  await app.call('__media', previewed(app).id, { event: 'loadedmetadata', duration: 3725, volume: 0 });
  await app.type('视频播放进度', '200');
  await app.click('暂停视频');
  await app.click('打开声音');
  expect(app.text('[data-creative-video-time]')).toBe('12:25 / 62:05');
  expect(previewed(app).media).toMatchObject({ currentTime: 745, paused: true, muted: false, volume: 0.8 });
  expect(app.texts('[aria-label="播放视频"], [aria-label="静音"]')).toEqual(['▶', '🔊']);
});

test('a clip that cannot be fetched is downloaded by its address', async () => {
  const app = await launchAt('#assets');
  // The clip's content cannot be read, so the host is given its address, and the button must be
  // usable again afterwards.
  app.network.cut(EXAMPLE_CLIP);
  await app.click('下载当前视频');
  expect(app.host.sent('downloadMedia')).toMatchObject([{ source: EXAMPLE_CLIP }]);
  expect(toast(app)).toBe('已打开视频下载地址。');
  expect(app.isDisabled('下载')).toBe(false);
});

test('a duration is typed digit by digit, and clamped in the field once that is left', async () => {
  const app = await launchAt('#assets');
  const shown = () => [app.field('视频时长输入').value, app.field('视频时长滑杆').value];
  await app.type('视频时长输入', '1');
  // A lone 1 may be the start of 12, so the field keeps it while the slider already stands at the
  // minimum of 4.
  expect(shown()).toEqual(['1', '4']);
  await app.type('视频时长输入', '12');
  expect([...shown(), app.text('[data-creative-render-title]')]).toEqual(['12', '12', '都市逆袭 · 12 秒']);

  // Leaving the field rounds 4.5 up to 5, brings 20 down to 15, and lifts both -3 and an empty
  // field to 4. Object.entries yields the key 20 first, which does not matter because each case
  // replaces the whole value.
  for (const [typed, seconds] of Object.entries({ '4.5': '5', '20': '15', '-3': '4', '': '4' })) {
    await app.fill('视频时长输入', typed);
    expect(shown()).toEqual([seconds, seconds]);
  }
});

/** The host reports both from one touch: the field is left, and what was touched on the same screen is tapped. */
async function nameThenTap(app: AppDriver, field: string, name: string, target: Target): Promise<void> {
  // The id is taken before the name changes: afterwards the target may carry another label, as a
  // mention does, and could not be found by the old one.
  const { id } = app.node(target);
  await app.fill(field, name);
  await app.call('__event', id, 'click', {});
}

test('a tap that ends the typing of a name still reaches what it was meant for', async () => {
  const app = await launchAt('#assets');
  // The tapped mention was drawn with the old name but has to insert the new one.
  await nameThenTap(app, '修改商品 1 的名称', '耳机', '@静界耳机');
  expect(outline(app)).toBe('@耳机');
  await nameThenTap(app, '修改商品 1 的名称', '新耳机', '设为主商品');
  expect(app.text('.is-primary .hint')).toContain('@雾绿随行杯');
  await nameThenTap(app, '修改商品 1 的名称', '旧耳机', '删除商品 雾绿随行杯');
  expect(app.texts('.mention')).toEqual(['@旧耳机']);

  await app.click('人物专用');
  await nameThenTap(app, '修改人物 2 的昵称', '阿亮', '21/9');
  expect(settings(app)).toContain('21/9');
  await nameThenTap(app, '修改人物 2 的昵称', '阿明', '@阿亮');
  expect(outline(app)).toBe('@阿明');
});

test('a name that is still being typed outlasts the removal of another product', async () => {
  const app = await launchAt('#assets');
  // Typing does not leave the field, so the name is still a draft when the list shrinks. It has to
  // move with its product from place 2 to place 1.
  await app.type('修改商品 2 的名称', '水杯');
  await app.click('删除商品 静界耳机');
  expect(app.field('修改商品 1 的名称').value).toBe('水杯');
});

test('a second tap on a remove mark does not remove the reference that has moved up', async () => {
  const app = await launchAt('#assets');
  await upload(app, '参考视频', file('一.mp4', 'video/mp4'), file('二.mp4', 'video/mp4'));
  await app.click('人物专用');
  for (const [mark, rest] of [
    ['删除人物 小雅', '@阿泽'],
    ['删除一.mp4', '二.mp4'],
  ] as const) {
    // The uploaded clips belong to the product purpose, so the form has to return there before the
    // mark can be looked up.
    if (mark.endsWith('mp4')) await app.click('商品专用');
    const { id } = app.node(mark);
    // Both taps go to the id that was looked up once. If the reference that moves up took over
    // that id, the second tap would remove it as well.
    for (const _tap of [1, 2]) await app.call('__event', id, 'click', {});
    expect(app.texts('.mention, .media-name')).toContain(rest);
  }
});
