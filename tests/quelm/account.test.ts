/*
 * Drives a consumer's account page from sign-in and registration through rechecks, pauses and
 * handoffs to the deletion of everything. Every test but the first starts from furnishedAccount,
 * which leaves two tasks and one receipt on show. Network faults are set before the action they
 * are meant for, and the function each returns lifts it again. Reopening the page is how a test
 * tells what the service has kept from what the page merely shows.
 */
import { expect, test } from 'vitest';
import {
  callService,
  lastAddress,
  openCard,
  refusal,
  register,
  registeredConsumer,
  saveExample,
  takeReceipt,
} from './steps.ts';

const DAY_MS = 86_400_000;

/** The private space of a consumer with two tasks and a receipt. */
async function furnishedAccount() {
  const app = await registeredConsumer();
  await saveExample(app, '东京旅行 · 费用优先');
  await takeReceipt(app);
  await app.click('返回继续比较');
  await app.fill('描述这次消费需求', '去曼谷旅行');
  await app.click('理解这次需求');
  await app.click('记住条件 · 30天');
  // This last opening is itself an arrival, so the first check of both tasks has already run when
  // a test begins.
  await app.open('/quelm/me');
  return app;
}

test('a visitor is led to sign in and then to register; a refused registration keeps the consents', async () => {
  const app = await openCard('/me', null);
  expect(app.node('验证身份并继续').attrs.href).toBe('/quelm/auth/sign-in?return_to=%2Fme');
  expect(app.network.requests('quelm/v1')).toHaveLength(1);

  app.platform.signIn('user-zhou');
  await app.open('/quelm/me');
  await app.click('查看最小注册');
  app.network.intercept(/POST .*consumer-profile/, refusal(500));
  await register(app);
  expect(app.text('.identity-pass-message')).toBe('账户初始化失败');
  // The button still being enabled after the refusal shows that the consents are kept and the
  // visitor can try again at once.
  expect(app.isDisabled('建立我的PAMU账户')).toBe(false);
});

test('stale tasks are checked on arrival, and only a notable change asks for attention', async () => {
  const app = await furnishedAccount();
  expect(app.text('.briefing-summary')).toContain('刚刚复查 2 个任务今天有 1 件事值得你看。');
  expect(app.text('.task-watch-signal.first_check')).toContain('预计附加费 USD 16.5 · 3/3证据');

  await app.open('/quelm/me');
  // The one request dates from furnishedAccount. The second arrival finds the results fresh and
  // sends none.
  expect(app.network.requests('consumer-watch')).toHaveLength(1);
  app.clock.jump(DAY_MS);
  // A day later the tasks are stale again, so arrival sends a check, and this one fails. The
  // failure belongs to the briefing and must not take the message line. The same day has also
  // expired the receipt.
  const restore = app.network.cut('consumer-watch');
  await app.open('/quelm/me');
  expect(app.has('.my-pamu-briefing.error')).toBe(true);
  expect(app.has('.my-pamu-message')).toBe(false);
  expect(app.text('.my-receipt-list .expired')).toContain('需要返回目录重新确认');

  restore();
  // Pausing one of the two tasks leaves a single active one, hence the 1 in the message below.
  await app.click('暂停');
  await app.click('检查全部活跃任务');
  expect(app.text('.my-pamu-message')).toBe('已复查 1 个活跃任务');
  expect(app.has('.briefing-attention-list')).toBe(false);

  await app.click({ text: '继续此任务', within: '.my-task-list .active' });
  expect(app.text('.intent-conditions')).toContain('日本旅行消费，费用优先');
});

test('one task is checked on demand, and shows what has changed in the catalogue', async () => {
  const app = await furnishedAccount();
  // Index 1 picks the second task's button, which matches the second entry of signals().
  const recheck = { text: 'AI立即复查', index: 1 };
  const signals = () => app.texts('.task-watch-signal');
  const [other, before] = signals();
  expect(before).toContain('Atlas Travel');
  // The product is paused directly at the service, so the page learns of it only through a
  // recheck.
  await callService(app, 'platform/catalog/product-0001', {
    method: 'PATCH',
    body: { status: 'paused', note: '费率正在调整' },
  });

  const restore = app.network.intercept('/check', refusal(500));
  await app.click(recheck);
  // A failed check must leave both signals as they were, including the one that is now out of
  // date.
  expect([app.text('.my-pamu-message'), signals()]).toEqual(['AI守望复查失败', [other, before]]);
  restore();

  const release = app.network.hold('/check');
  await app.click(recheck);
  // While the answer is held, the tapped button changes its label and is disabled, and the other
  // task's button stays usable.
  expect([app.isDisabled('正在复查…'), app.isDisabled('AI立即复查')]).toEqual([true, false]);
  release();
  await app.settle();
  expect(signals()).toEqual([other, expect.stringContaining('Nimbus Flex')]);
  expect(app.text('.my-pamu-message')).toBe('最佳匹配换成了另一张卡');
});

test('clearing the receipts needs a confirmation, and leaves the tasks and the briefing', async () => {
  const app = await furnishedAccount();
  const counts = () => app.texts('.privacy-control-center .figure');
  const briefing = app.text('.briefing-summary');
  // The host's confirmation is declined first. The question must have been asked, and the receipt
  // must still be counted.
  app.confirms = false;
  await app.click('清空全部凭证');
  expect(app.host.sent('confirm')).toEqual([{ text: '永久删除全部选择凭证？这个操作不能撤销。' }]);
  expect(counts()).toEqual(['2', '1', '1']);

  app.confirms = true;
  await app.click('清空全部凭证');
  expect(app.text('.my-pamu-message')).toBe('全部选择凭证已经从PAMU删除');
  // Of the three figures only the second, the receipts, falls from 1 to 0. The briefing is
  // compared with its text from before the deletion.
  expect([counts(), app.text('.briefing-summary')]).toEqual([['2', '0', '1'], briefing]);
  expect([app.text().includes('继续进入卡商'), app.isDisabled('清空全部凭证')]).toEqual([false, true]);
  await app.open('/quelm/me');
  expect(counts()).toEqual(['2', '0', '1']);
});

test('only a refusal of the counts is tolerated; any other failed read fails the page until it is retried', async () => {
  const app = await furnishedAccount();
  // The refusal stays in place beneath the cut. Once the cut is lifted, the retry still gets a 500
  // for this read, yet the page draws with its figures.
  app.network.intercept('consumer-data', refusal(500));
  const restore = app.network.cut('consumer-data');
  await app.open('/quelm/me');
  expect(app.text('.my-pamu-state')).toContain('网络连接失败');

  restore();
  await app.click('重新读取');
  expect(app.texts('.privacy-control-center .figure')).toEqual(['2', '1', '1']);
});

test('of two overlapping actions, the one that ends last has the message line', async () => {
  const app = await furnishedAccount();
  // The deletion starts first but is held, so the failed pause ends before it and has the line for
  // a while. Its success then replaces that error, because the order of endings decides and not
  // the order of taps.
  const release = app.network.hold(/DELETE .*selection-receipts/);
  await app.click('删除凭证');
  app.network.intercept('PATCH', refusal(500));
  await app.click('暂停');
  expect(app.text('.my-pamu-message')).toBe('任务更新失败');
  release();
  await app.settle();
  expect(app.text('.my-pamu-message')).toBe('这份选择凭证已经从PAMU删除');
});

test('a kept receipt leads to its provider once the consumer agrees to leave', async () => {
  const app = await furnishedAccount();
  app.confirms = false;
  await app.click('继续进入卡商');
  // Declining must stop the handoff before any request is sent, not just before the navigation.
  expect(app.network.requests('handoff')).toEqual([]);

  app.confirms = true;
  await app.click('继续进入卡商');
  expect(lastAddress(app)).toContain('https://atlas.example/apply');
  await app.open('/quelm/me');
  expect(app.text('.my-receipt-list .handed-off')).toContain('已进入卡商');
});

test('a consumer exports and deletes everything', async () => {
  const app = await furnishedAccount();
  await app.click('下载我的数据副本');
  const [download] = app.host.sent('download');
  // The host receives the file as base64, so it is decoded before its contents are searched.
  const exported = Buffer.from(download?.data ?? '', 'base64').toString();
  expect(download?.name).toBe('PAMU-data.json');
  expect(exported).toContain('Atlas Travel');
  expect(exported).not.toContain('下个月');

  const counts = () => app.texts('.privacy-control-center .figure');
  await app.click({ text: '删除', within: '.my-task-list' });
  expect(counts()).toEqual(['1', '1', '1']);
  await app.click('删除凭证');
  await app.click('清空全部任务');
  expect(counts()).toEqual(['0', '0', '1']);
  expect(app.text('.my-pamu-message')).toBe('全部消费任务和AI守望结果已经从PAMU删除');

  await app.click('注销我的PAMU');
  // The trailing space is deliberate: the phrase must match exactly and is not trimmed.
  await app.fill('删除我的PAMU', '删除我的PAMU ');
  expect(app.isDisabled('确认注销并删除全部')).toBe(true);
  await app.fill('删除我的PAMU', '删除我的PAMU');
  await app.click('确认注销并删除全部');
  expect(app.text('.my-pamu-state')).toContain('已经全部删除');
  // A fresh visit finds no account, so the deletion holds beyond the closing message.
  await app.open('/quelm/me');
  expect(app.text('.my-pamu-state')).toContain('还没有PAMU账户');
});
