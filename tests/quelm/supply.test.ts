/*
 * Plays the provider and the platform operator against each other in one running card app, from a
 * passport or a brief to a product on the home page. A test opens a provider page or the home
 * page, and openAs then signs in the other side on the same app, so one side reads what the other
 * has just submitted. The helpers act on whatever page is open, so their order matters:
 * submitSource needs the evidence page, and decideOnProduct needs the product in the operator's
 * queue. Results are read from the page, and in places from the requests and host messages that it
 * sent.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import {
  DEMO_PROVIDER,
  fillContract,
  fillPassport,
  OPERATOR,
  openAs,
  openCard,
  refusal,
  TIME_TO_READ,
} from './steps.ts';

/**
 * Serves both as the query that selects an application and as the pattern by which network.hold
 * catches the requests for it.
 */
const ATLAS = 'applicationId=application-0001';
const NEWEST = '.catalog-review-item';

/**
 * The evidence page must be open. The type is tapped inside the contract section, and without a
 * title of its own the source is named after its type, so '用户交接' becomes '用户交接公开页'.
 */
async function submitSource(app: AppDriver, type: string, title = `${type}公开页`): Promise<void> {
  await app.click({ text: type, within: '.evidence-contract' });
  await app.fillAll({
    证据标题: title,
    这份证据支持什么事实: '公开页面列明了这一类事实',
    '公开 HTTPS 地址': 'https://atlas.example/proof',
  });
  await app.click('提交平台核验');
}

/** From the studio with a fresh draft first in its list, to the operator's open decision with every source verified. */
async function bringToDecision(app: AppDriver, submit: string, decide: string): Promise<void> {
  // The two labels are parameters because a new draft and a revision word the same buttons
  // differently, such as '提交PAMU审核' against '提交升级审核'.
  await app.click(submit);
  await app.click('管理公开证据');
  for (const type of ['费率与限额', '能力与覆盖', '用户交接']) await submitSource(app, type);

  await openAs(app, OPERATOR, '/platform/catalog');
  await app.click({ css: '.toggle', text: '等待审核' });
  await app.click(decide);
  // With no source verified yet the publish button is locked under this label, which shows that
  // the verifications below are what opens it.
  expect(app.isDisabled('发布门槛未满足')).toBe(true);
  for (const index of [0, 1, 2]) {
    // The reason field needs an index because it stays in place after a verification. The button
    // has none, so each click has to land on a source that is still waiting.
    await app.fill({ text: '核验依据', index }, '页面与声明一致');
    await app.click('确认可核验');
  }
  expect(app.text(`${NEWEST} .chip.complete`)).toBe('3/3 VERIFIED');
}

test('a passport is checked by the form, saved once, and tested against its integration mode', async () => {
  const app = await openCard('/provider');
  await fillPassport(app);
  // An address without a dot in its domain keeps readiness at 80%, and the save ends in a notice.
  // The later id application-0004 belongs to the corrected save.
  await app.fill('商务联系邮箱', 'bd@globe');
  expect(app.text('.readiness-ring')).toBe('80%READY');
  await app.click('保存并生成申请编号');
  expect(app.host.sent('notice')).toHaveLength(1);

  await app.fill('商务联系邮箱', 'bd@globe.example');
  await app.click('保存并生成申请编号');
  await app.click('运行标准 Adapter 检查');
  expect(app.text('.adapter-result')).toContain('可以进入审核');

  // Another integration mode makes the saved state and the check result stale, so both vanish and
  // both steps are repeated. The second save updates the same application: the list still counts
  // one project.
  await app.click('标准连接');
  expect(app.has('.saved-application, .adapter-result')).toBe(false);
  await app.click('保存并生成申请编号');
  await app.click('运行标准 Adapter 检查');
  expect(app.text('.adapter-result')).toContain('待补接口资料');
  expect(app.text('.provider-resume')).toContain('1 个项目');
  expect(app.node('公开证据').attrs.href).toBe('/quelm/provider/evidence?applicationId=application-0004');
});

test('a product with three verified sources is published and appears on the home page', async () => {
  const app = await openCard(`/provider/catalog?${ATLAS}`, DEMO_PROVIDER);
  await fillContract(app);
  // The contract without the fact confirmation counts for 92%. After a successful save the form
  // starts again at 0%.
  expect(app.text('.catalog-hero .figure')).toBe('92%');
  await app.check('产品事实确认');

  // The first save is answered with a 409, whose message is shown as it came. After restore() the
  // same click succeeds without refilling, so a refusal must leave the entered values alone.
  const restore = app.network.intercept(/POST .*provider-products/, refusal(409, { message: '名称已被占用' }));
  await app.click('保存为卡产品草稿');
  expect(app.text('.catalog-error')).toBe('名称已被占用');
  restore();
  await app.click('保存为卡产品草稿');
  expect(app.text('.catalog-notice')).toBe('✓ CARD-0004 已保存为草稿。确认后再提交PAMU审核。');
  expect(app.text('.catalog-hero .figure')).toBe('0%');

  await bringToDecision(app, '提交PAMU审核', '作出发布决定');
  // The reason is trimmed before it is measured: this one has five characters with its spaces but
  // three without, one short of the four required.
  await app.fill('发布判断依据', ' 已核对 ');
  await app.click('发布到精选池');
  expect(app.text('[role=alert]')).toBe('发布决定必须写下至少4个字的判断依据。');
  await app.fill('发布判断依据', ' 费率已核对 ');
  await app.click('发布到精选池');
  // One entry in this list means that the refused attempt sent nothing, and its note shows that
  // the trimmed text is what gets sent.
  expect(app.network.requests(/PATCH .*platform\/catalog/).map(({ json }) => json)).toEqual([
    { status: 'published', note: '费率已核对' },
  ]);
  expect(app.text('.decision-row')).toContain('等待发布审核 → 已进入精选池 · 费率已核对');

  await app.open('/quelm/');
  await app.click('查看费用并确认');
  expect(app.text('.dialog')).toContain('Atlas Pay · Atlas Lite');
  expect(app.text('.dialog')).toContain('汇率加价0.1%交易手续费0%ATM固定费$19.99');
});

test('a brief becomes a revision that replaces the live product', async () => {
  const app = await openCard(`/provider/demand?${ATLAS}`, DEMO_PROVIDER);
  await app.fill('目标产品', 'Atlas Travel');
  // The heading's position is reused as the position of the card's button, which holds as long as
  // each signal card has exactly one button.
  const thailand = app.texts('.signal-card h3').indexOf('泰国');
  await app.click({ css: '.signal-card button', index: thailand });
  // The next tap may fall where the last one did. Waiting for TIME_TO_READ makes it count as meant
  // for the new content.
  await app.advance(TIME_TO_READ);
  await app.click('刷新方案');
  expect(app.text('[role=status]')).toContain('机会方案已用最新匿名信号刷新。');
  for (const step of ['送团队评审', '确认机会']) {
    await app.click(step);
    await app.advance(TIME_TO_READ);
  }
  expect(app.isDisabled('方案已锁定')).toBe(true);
  await app.click('进入 Catalog 实施');

  // The brief fills in its own market alone. The full list is typed next, since saving just TH
  // would take the three existing regions out of the revision.
  expect(app.field('支持地区').value).toBe('TH');
  expect(app.field('汇率加价').value).toBe('0.25');
  await app.fill('支持地区', 'JP, SG, HK, TH');
  await app.check('产品事实确认');
  await app.click('保存 V2 升级草稿');
  expect(app.isDisabled('该机会已生成产品草稿')).toBe(true);
  expect(app.text('.opportunity-product')).toContain('CARD-0004 · V2 升级草稿');

  await bringToDecision(app, '提交升级审核', '审核升级替换');
  // Regions are compared in sorted order, so typing JP, SG, HK, TH shows TH as the one addition
  // and not a reshuffle.
  expect(app.texts('.revision-change')).toEqual(['支持地区HK · JP · SG→HK · JP · SG · TH']);
  await app.fill('发布判断依据', '同意替换线上版本');
  await app.click('确认升级并替换');
  await openAs(app, DEMO_PROVIDER, `/provider/catalog?${ATLAS}`);
  // The replaced version is paused and stays in the provider's list behind the live revision.
  expect(app.texts('.product-status')).toEqual(['已进入精选池', '已暂停']);
});

/**
 * Narrowing the queue to one product lets the steps that follow use button labels without an
 * index.
 */
async function openInQueue(app: AppDriver, product: string): Promise<void> {
  await openAs(app, OPERATOR, '/platform/catalog');
  await app.fill('搜索', product);
}

/**
 * Expects the product to be on show in the operator's queue already, and opens its decision before
 * the reason can be filled in.
 */
async function decideOnProduct(app: AppDriver, decision: string, reason: string): Promise<void> {
  await app.click('作出发布决定');
  await app.fill('发布判断依据', reason);
  await app.click(decision);
}

/**
 * Leaves the app on the home page with the same user signed in, so a caller that wants to go on in
 * the queue has to open it again.
 */
async function isOffered(app: AppDriver, product: string): Promise<boolean> {
  await app.open('/quelm/');
  return app.text('.selected-product, .option-row').includes(product);
}

test('a paused product leaves the home page, and is resumed only with all its sources verified', async () => {
  const app = await openCard('/');
  await openInQueue(app, 'Atlas Travel');
  await decideOnProduct(app, '暂停用户端展示', '费率正在调整');
  expect(app.text('.catalog-notice')).toBe('✓ Atlas Pay · Atlas Travel 已更新为「已暂停」。');
  expect(app.texts('.decision-row p')[0]).toBe('已进入精选池 → 已暂停 · 费率正在调整');
  expect(await isOffered(app, 'Atlas Travel')).toBe(false);

  await openInQueue(app, 'Atlas Travel');
  await app.fill('核验依据', '费率页面已经失效');
  // Revoking one verification takes the count from three to two, and that alone locks the resume
  // button although the product itself is untouched.
  await app.click('撤销核验');
  expect(app.text('.catalog-notice')).toBe('✓ Atlas Pay · 费率与限额已更新为「需补充」。');
  expect(app.text('.evidence-review')).toContain('2/3 VERIFIED');
  await app.click('作出发布决定');
  expect(app.isDisabled('恢复到精选池')).toBe(true);

  await app.fill('核验依据', '费率页面已经恢复');
  await app.click('确认可核验');
  await app.fill('发布判断依据', '费率调整完毕');
  await app.click('恢复到精选池');
  expect(app.texts('.decision-row p')[0]).toBe('已暂停 → 已进入精选池 · 费率调整完毕');
  expect(await isOffered(app, 'Atlas Travel')).toBe(true);
});

test('a rejected source and a returned product go back to their provider, who can submit again', async () => {
  const app = await openCard(`/provider/catalog?${ATLAS}`, DEMO_PROVIDER);
  await fillContract(app);
  await app.check('产品事实确认');
  for (const step of ['保存为卡产品草稿', '提交PAMU审核', '管理公开证据']) await app.click(step);
  // One source is enough for this path: a rejection and a return do not wait for the three that
  // publishing needs.
  await submitSource(app, '用户交接');

  await openInQueue(app, 'Atlas Lite');
  await app.click('要求补充');
  expect(app.text('.catalog-error')).toBe('证据核验必须写下至少4个字的判断依据。');
  await app.fill('核验依据', ' 页面需要登录 ');
  await app.click('要求补充');
  expect(app.text('.status-rejected blockquote')).toBe('最近核验意见页面需要登录');
  // A recorded rejection empties the reason field and leaves confirmation as the one action, so
  // the same rejection cannot be sent twice.
  expect([app.field('核验依据').value, app.texts('.status-rejected button')]).toEqual(['', ['确认可核验']]);

  // Returning the product puts it back to a draft, which is what lets the provider submit it again
  // below.
  await decideOnProduct(app, '退回卡商修改', '请补齐公开来源');
  expect(app.text('.catalog-notice')).toBe('✓ Atlas Pay · Atlas Lite 已更新为「卡商草稿」。');
  expect(app.text(`${NEWEST} footer`)).toContain('等待卡商提交');

  await openAs(app, DEMO_PROVIDER, `/provider/catalog?${ATLAS}`);
  await app.click('提交PAMU审核');
  expect(app.texts('.product-status')[0]).toBe('等待PAMU审核');
  await app.click('管理公开证据');
  expect(app.text('.evidence-ledger .status-rejected')).toContain('平台判断：页面需要登录');
  await app.click('撤回证据');
  expect(app.has('.evidence-ledger .status-withdrawn')).toBe(true);
});

test('a verified type keeps showing its verified source beside a newer unchecked one', async () => {
  const app = await openCard(`/provider/evidence?${ATLAS}`, DEMO_PROVIDER);
  await submitSource(app, '费率与限额', '尚未核验的新费率');
  expect(app.texts('.evidence-coverage .verified strong')[0]).toBe('公开费率表');
  // The new source raises the count to four. Withdrawing it lowers the count to three, but its
  // entry stays in the ledger with a withdrawn status.
  expect(app.text('.evidence-toolbar dd')).toBe('4');

  await app.click('撤回证据');
  expect(app.text('.evidence-toolbar dd')).toBe('3');
  expect(app.text('.evidence-ledger .status-withdrawn')).toContain('尚未核验的新费率');
  expect(app.has('.evidence-ledger button')).toBe(false);
});

test('an answer for an application that is no longer selected is dropped', async () => {
  const app = await openCard('/provider/catalog?applicationId=unknown', DEMO_PROVIDER);
  // An unknown id does not leave the page empty: it falls back to another of the provider's
  // applications.
  expect(app.texts('.provider-product-list h3')).toEqual(['Harbor Shield']);
  // Holds the answer for Atlas until Nimbus has been chosen. Were the late answer not dropped, it
  // would overwrite the newer list after release().
  const release = app.network.hold(ATLAS);
  await app.fill('当前卡商组织', 'Atlas Pay');
  await app.fill('当前卡商组织', 'Nimbus');
  release();
  await app.settle();
  expect(app.texts('.provider-product-list h3')).toEqual(['Nimbus Flex']);
});

test('the radar withholds small groups, and locks once too few consumers remain', async () => {
  const app = await openCard(`/provider/demand?${ATLAS}`, DEMO_PROVIDER);
  expect(app.texts('.demand-metrics strong')).toEqual(['24', '10', '6', '75%']);
  expect(app.text('.segment-card')).not.toContain('跨境购物');
  expect(app.all('.signal-card')).toHaveLength(8);

  await app.fill('当前卡商组织', 'Harbor');
  // Switching to this application puts two of the metrics under protection, while the coverage
  // count is still shown.
  expect(app.texts('.demand-metrics .protected-value')).toEqual(['受保护', '受保护']);
  expect(app.text('.demand-coverage')).toContain('已覆盖场景1');

  // Moves the clock 31 days on, 86,400,000 milliseconds each, and the refresh then counts again.
  // The lock takes the place of the metrics and signals instead of standing beside them.
  app.clock.jump(31 * 86_400_000);
  await app.click('刷新趋势');
  expect(app.has('.privacy-lock')).toBe(true);
  expect(app.has('.demand-metrics, .signal-card')).toBe(false);
});
