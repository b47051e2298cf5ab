/*
 * Checks what the client settles when it opens: the template and page from its address, the theme,
 * and the account it works for. Each test launches the app at an address, in some cases with the
 * account, storage or network changed beforehand, and then reads the screen and the messages sent
 * to the host. Restarts tell what was stored from what lived only in memory.
 */
import { expect, test } from 'vitest';
import { badge, goTo, launchAt, submit, toast } from './steps.ts';

test('a template is chosen, and travels in the address to the form and back', async () => {
  const app = await launchAt('&ixuTemplate=赛博科幻#template');
  expect(app.all('[data-ixu-template]')).toHaveLength(20);
  expect(app.text('[aria-selected="true"] strong')).toBe('赛博科幻');

  await app.click('黑金奢华');
  await app.advance(2000);
  await app.click('极简科技');
  // By now 4000 ms have passed since the first choice but only 2000 since the second, whose toast
  // must not be cut short by the first one's timer.
  await app.advance(2000);
  expect(toast(app)).toBe('已选择 IXU 模板：极简科技');
  expect(app.node('继续上传素材').attrs.href).toBe(
    `/apps/quick-video/mobile-portrait/?lang=zh-CN&ixuTemplate=${encodeURIComponent('极简科技')}#assets`,
  );
  // Brings the second toast to 4200 ms, by which time it has to be gone.
  await app.advance(2200);
  expect(toast(app)).toBe('');

  await app.click('继续上传素材');
  expect(app.text('[data-creative-render-title]')).toBe('极简科技 · 15 秒');
  await app.click('返回模板选择');
  expect(app.text('[aria-selected="true"] strong')).toBe('极简科技');
  // Moves between the two pages reach the host as routes with the fragment alone, without the
  // template parameter.
  expect(app.host.sent('route')).toEqual([{ path: '#assets' }, { path: '#template' }]);

  await app.click('返回到地图');
  expect(app.host.sent('navigate')).toEqual([{ url: `${app.options.platformOrigin}/apps/world-map/?view=map` }]);
});

test('a broken escape costs an address only that parameter, at the start and later', async () => {
  const app = await launchAt('&from=100%&ixuTemplate=赛博科幻#template');
  expect(app.text('[aria-selected="true"] strong')).toBe('赛博科幻');
  // These two bytes begin a three-byte UTF-8 character and then stop, so decoding them throws. The
  // page must change all the same.
  await goTo(app, '?from=%E4%B9#assets');
  expect(app.host.sent('route')).toEqual([{ path: '#assets' }]);
});

test('the theme is kept for each account', async () => {
  const app = await launchAt('#template');
  await app.click('切换到浅色主题');
  expect(app.text('[title="切换到深色主题"] span')).toBe('☾');

  await app.restart({ path: '#history' });
  expect(app.screen.view.theme).toBe('light');
  // The second account never chose a theme, so dark here shows that the first one's choice was not
  // taken over.
  app.platform.signIn('user-zhou');
  await app.restart();
  expect(app.screen.view.theme).toBe('dark');
});

test('with a full device the theme still changes, until the app ends', async () => {
  // The failure is set up before the launch, so no write succeeds at any time in this run.
  const app = await launchAt('#template', { prepare: ({ host }) => void host.fail('storageSet') });
  await app.click('切换到浅色主题');
  await goTo(app, '#history');
  expect(app.screen.view.theme).toBe('light');
  // The theme survived a change of page in memory, but a restart has nothing stored to read and
  // falls back to dark.
  await app.restart({ path: '#template' });
  expect(app.screen.view.theme).toBe('dark');
});

test('a signed-out user works in page memory alone', async () => {
  const app = await launchAt('#assets', { prepare: ({ platform }) => platform.signIn(null) });
  await submit(app, '大纲');
  expect(toast(app)).toBe('请先登录统一账户');
  await goTo(app, '#history');
  // The refused submission still leaves a failed job in the history, though nothing is stored or
  // uploaded.
  expect(app.all('.video-history-item.failed')).toHaveLength(1);

  expect(badge(app)).toBe('未登录 · 草稿仅当前页面');
  expect(app.network.requests('workspace-state')).toEqual([]);
  expect(app.host.sent('storageSet')).toEqual([]);
});

test('nothing is drawn without an answer about the account', async () => {
  const app = await launchAt('#template', {
    prepare(starting) {
      // The missing answer is expected to raise an error, which would otherwise fail the test.
      starting.allowsErrors = true;
      starting.network.cut('/session');
    },
  });
  expect(app.renders).toBe(0);
});

test("a change of account reloads the page, without the former user's jobs", async () => {
  const app = await launchAt('#assets');
  await submit(app, '林岚的视频');
  app.platform.signIn('user-zhou');
  // Longer than the 5000 ms between polls, so the job's polling comes due after the change of
  // account.
  await app.advance(6000);

  expect(app.host.sent('reload')).toHaveLength(1);
  expect(app.text('[data-video-history-count]')).toBe('0');
});
