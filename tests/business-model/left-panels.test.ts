/*
 * Checks what becomes of a command when its page, builder, dialog or the whole app is closed
 * before the answer arrives. Each test holds the request back, leaves and usually returns, and
 * then looks for three things: the button is still busy, the message appears once the answer is
 * in, and nothing typed meanwhile is lost. The hold has to be in place before the click that sends
 * the command, and the release is followed by settling before anything is read from the tree.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { withJson } from '../faults.ts';
import { openPlans } from './plan-steps.ts';
import {
  clickInTurn,
  DEMO,
  finishEntryVideo,
  openAt,
  openBuilder,
  openPage,
  openProjectBuilder,
  openProjectPage,
  openWorkbench,
  refusal,
} from './steps.ts';

/**
 * Matches the method at the start of a request, so reads still pass and a page can load again
 * while its command is held.
 */
const COMMAND = /^(POST|PUT) /;

const messages = (app: AppDriver) => app.text('.form-notice, .form-error');

/** Looks at the project list and comes back. */
async function leaveAndReturn(app: AppDriver, project: string, page: string): Promise<void> {
  await app.click('‹ 项目列表');
  await openProjectPage(app, project, page);
}

interface Case {
  project: string;
  page: string;
  /** Opens the form. */
  toggle?: string;
  entries: Record<string, string>;
  button: string;
  /**
   * The label while the command is out; a step without one keeps its ordinary label and is merely
   * disabled.
   */
  running?: string;
  notice: string;
}

test.each<Case>([
  {
    project: DEMO.merchant,
    page: '制度版本',
    entries: { 新制度名称: '试点' },
    button: '创建版本',
    notice: '商户积分制度已创建并验证',
  },
  {
    project: DEMO.merchant,
    page: '商户主体',
    toggle: '新增主体',
    entries: { 显示名称: '梧桐咖啡' },
    button: '保存主体',
    notice: '业务主体已创建',
  },
  {
    project: DEMO.experience,
    page: '订单',
    toggle: '创建订单',
    entries: { SKU: 'SKU-002' },
    button: '保存订单',
    running: '创建中…',
    notice: '订单已经创建',
  },
  {
    project: DEMO.health,
    page: '结算与对账',
    entries: { 外部证据引用: 'R-1' },
    button: '运行独立对账',
    running: '执行中…',
    notice: '跨账本对账已完成',
  },
  {
    project: DEMO.health,
    page: '制度版本',
    entries: { 制度名称: '试点' },
    button: '创建冻结版本',
    running: '冻结中…',
    notice: '制度 v1 已冻结；它不会随项目草稿继续变化',
  },
  {
    project: DEMO.binary,
    page: '制度版本',
    entries: { 制度名称: '试点' },
    button: '创建制度草稿',
    running: '创建中…',
    notice: '制度 v1 已创建，下一步请执行规则验证',
  },
  {
    project: DEMO.channel,
    page: '成员与角色',
    entries: { 成员姓名: '沈青', 成员邮箱: 'shen@example.com' },
    button: '添加成员',
    running: '保存中…',
    notice: '租户成员和项目权限已保存',
  },
])('$button of $page is not offered again while its answer is out', async (step) => {
  const { project, page, toggle, entries, button, running = button, notice } = step;
  const within = '.runtime-main';
  const app = await openAt(project, page);
  // Coming back gives a closed, fresh form, so the toggle and the entries are needed on each
  // visit.
  async function fillForm(): Promise<void> {
    if (toggle) await app.click({ text: toggle, within });
    await app.fillAll(entries, within);
  }

  await fillForm();
  const release = app.network.hold(COMMAND);
  await app.click({ css: 'button', text: button, within });
  await leaveAndReturn(app, project, page);
  // The second round trip shows that the busy state outlives more than one reopening, not just the
  // first.
  await leaveAndReturn(app, project, page);
  await fillForm();
  // The empty message matters as much as the disabled button: nothing may be announced before the
  // answer.
  expect([app.isDisabled({ css: 'button', text: running, within }), messages(app)]).toEqual([true, '']);

  release();
  await app.settle();
  expect([app.isDisabled({ css: 'button', text: button, within }), messages(app)]).toEqual([false, notice]);
  // These entries were typed after the command was sent, so its success must not clear them.
  expect(Object.keys(entries).map((label) => app.field({ text: label, within }).value)).toEqual(Object.values(entries));
});

async function openRefunds(): Promise<{ app: AppDriver; refund: (refundedMinor: number) => void }> {
  const app = await openWorkbench();
  const payment = {
    id: 't1',
    externalRef: 'PAY-1',
    grossAmountMinor: 10_000,
    deviceHash: '',
    paymentInstrumentHash: '',
  };
  // Sets what the transaction list will answer from now on. Amounts are in minor units, so 7500 is
  // shown as US$75. The first call has to come before the page is opened, and a later call takes
  // over from it.
  const refund = (refundedMinor: number) =>
    withJson({ data: [{ ...payment, refundedMinor }] })(app.network, /^GET .*\/transactions\?/);
  refund(0);
  await openProjectPage(app, DEMO.merchant, '风控与退款');
  await app.fill('有效交易', 't1');
  return { app, refund };
}

test('a refund under way is shown as soon as it is answered, and keeps only its own project busy', async () => {
  const { app, refund } = await openRefunds();
  // The command gets a made-up answer with no amount in it, so the refunded sum on the page can
  // only come from reading the list again.
  const release = app.network.hold(COMMAND, () => Response.json({ data: {} }));
  await app.click('执行退款');
  await openPage(app, '订单');
  await openPage(app, '风控与退款');
  await app.fill('有效交易', 't1');
  expect([app.isDisabled('执行退款'), app.text('.record small')]).toEqual([true, expect.stringContaining('已退 US$0')]);

  await leaveAndReturn(app, DEMO.channel, '制度版本');
  // Another project's command button stays usable, which shows that the busy state belongs to a
  // project and not to the whole app.
  expect(app.isDisabled('创建版本')).toBe(false);
  await leaveAndReturn(app, DEMO.merchant, '风控与退款');
  // The new amount is set before the release, because the list is read again as soon as the
  // command is answered.
  refund(7500);
  release();
  await app.settle();
  expect(app.text('.record small')).toContain('已退 US$75');
  await app.fill('有效交易', 't1');
  expect(app.isDisabled('执行退款')).toBe(false);
});

test('a refund that is refused while its page is closed says so once the page is open again', async () => {
  const { app } = await openRefunds();
  const release = app.network.hold(COMMAND, () => refusal('退款通道维护中'));
  await app.click('执行退款');
  await openPage(app, '订单');
  release();
  await app.settle();
  await openPage(app, '风控与退款');
  await app.fill('有效交易', 't1');
  expect([messages(app), app.isDisabled('执行退款')]).toEqual(['退款通道维护中', false]);
  await openPage(app, '订单');
  await openPage(app, '风控与退款');
  // The refusal has been shown once by now, so a further visit must not repeat it.
  expect(messages(app)).toBe('');
});

test('a refusal is not taken away by what its page is still reading', async () => {
  const app = await openAt(DEMO.health, '结算与对账');
  await app.fill('外部证据引用', 'R-1');
  const release = app.network.hold(COMMAND, () => refusal('对账服务维护中'));
  await app.click('运行独立对账');
  await openPage(app, '订单');
  // Set only after the page was left, so that it catches the reads of the reopened page. The
  // refusal then arrives while they are out, and their later success must not wipe it.
  const answerReads = app.network.hold('GET');
  await openPage(app, '结算与对账');
  release();
  await app.settle();
  answerReads();
  await app.settle();
  expect(messages(app)).toBe('对账服务维护中');
});

test('on a page of several panels only the right button reads as running, and no answer empties a form', async () => {
  const app = await openPlans(DEMO.experience);
  await clickInTurn(app, '创建冻结版本', '验证 Schema');
  const release = app.network.hold(COMMAND);
  await app.click('运行预算预检');
  await app.click('冻结归因');
  await leaveAndReturn(app, DEMO.experience, '制度版本');
  // Freezing a version uses this same running label in the table above, so the next check looks
  // for that button under its ordinary label: disabled, but not shown as the one that runs.
  expect(app.texts('button').filter((label) => label.endsWith('…'))).toEqual(['冻结中…']);
  expect([app.isDisabled('冻结中…'), app.isDisabled('创建冻结版本')]).toEqual([true, true]);
  await app.fill('客户归因证据说明', '当面确认');
  // The reads that follow the answers are held too, so the typed text is tested against both the
  // answers and the reloaded data.
  const answerReads = app.network.hold('GET');
  release();
  await app.settle();
  answerReads();
  await app.settle();
  expect(app.field('客户归因证据说明').value).toBe('当面确认');
});

test('a builder that is opened again neither saves twice nor overwrites what it was saving', async () => {
  const app = await openBuilder();
  const spec = () => JSON.parse(app.text('.model-spec'));
  await app.fill('客户保护期', '30');
  // Saving is a PUT followed by a compile. Holding the first and refusing the second ends the
  // command in an error after the configuration itself was stored.
  const release = app.network.hold(/^PUT /);
  app.network.intercept('/compile', () => refusal('编译器繁忙'));
  await app.click('保存并生成预览');
  await app.click('‹ 项目列表');
  await openProjectBuilder(app, DEMO.experience);
  expect(app.isDisabled('正在编译…')).toBe(true);
  await app.fill('参数名称', 'VIP');
  // Typed while the older save is still out. The specification must end up with both values: 30
  // from that save and 21 from this edit.
  await app.fill('个人与级差最高比例', '21');

  release();
  await app.settle();
  expect([messages(app), app.isDisabled('保存并生成预览'), app.field('参数名称').value]).toEqual([
    '编译器繁忙',
    false,
    'VIP',
  ]);
  expect(spec()).toMatchObject({ customerProtectionDays: 30, personalRetailRate: 21 });
});

test.each([false, true])(
  'a refusal stays beside the success of another command (builder left meanwhile: %j)',
  async (left) => {
    const app = await openBuilder();
    await app.fill('规则名称', 'VIP 业绩奖励');
    // The two commands are told apart by the end of their path, so the refusal can be answered
    // first and the success second. A success that cleared every message would fail here.
    const refuseSave = app.network.hold(/^PUT .*config$/, () => refusal('配置服务维护中'));
    const answerRule = app.network.hold(/^PUT .*customizations$/);
    await app.click('保存并生成预览');
    await app.click('添加规则');
    if (left) {
      await app.click('‹ 项目列表');
      await openProjectBuilder(app, DEMO.experience);
    }
    refuseSave();
    await app.settle();
    answerRule();
    await app.settle();
    expect([messages(app), app.isDisabled('添加规则')]).toEqual(['配置服务维护中', false]);
  },
);

test('the builder and the plan designer wait for what the other is saving', async () => {
  const app = await openBuilder();
  await app.fill('客户保护期', '30');
  const release = app.network.hold(/^PUT /);
  await app.click('保存并生成预览');
  await leaveAndReturn(app, DEMO.experience, '制度版本');
  // The designer shows the builder's save as its own running one, and also holds back freezing,
  // which would otherwise work from a draft that is still being stored.
  expect(['保存中…', '创建冻结版本'].map((label) => app.isDisabled(label))).toEqual([true, true]);
  await app.fill('个人与级差最高比例', '21');
  release();
  await app.settle();
  // 30 comes from the save that was under way and 21 from the edit made during it; neither may
  // replace the other.
  expect(['客户保护期', '个人与级差最高比例'].map((label) => app.field(label).value)).toEqual(['30', '21']);
});

test('the version that was acted on is selected again once the answer is there', async () => {
  const app = await openPlans(DEMO.health);
  await app.click('创建冻结版本');
  await app.type('制度名称', '第二版');
  await app.click('创建冻结版本');
  // Two versions exist, and the older one is picked by hand, so finding v1 selected at the end
  // cannot be the effect of a default that favours the newest.
  await app.click({ css: '.version-entry', text: 'v1' });
  const release = app.network.hold(COMMAND);
  await app.click('验证 Schema');
  await leaveAndReturn(app, DEMO.health, '制度版本');
  release();
  await app.settle();
  expect([messages(app), app.text('.version-entry.selected')]).toEqual([
    '冻结字段与 Schema 结构验证通过',
    expect.stringContaining('v1'),
  ]);
});

test('a snapshot is told and shown in a panel that first offers another period', async () => {
  const app = await openPlans(DEMO.health);
  // Past midnight, a new version is still valid from yesterday, as that is the day in UTC.
  app.clock.jump(15 * 3_600_000);
  await clickInTurn(app, '创建冻结版本', '验证 Schema', '运行预算预检');
  await app.fillAll({ 质量快照复核人: '质检组', 质量快照证据引用: 'R-1' });
  const release = app.network.hold(COMMAND);
  await app.click('冻结快照');
  // The reopened panel starts from its default period, so the snapshot is counted below only if
  // the panel goes to the period that was saved.
  await leaveAndReturn(app, DEMO.health, '制度版本');
  release();
  await app.settle();
  expect([messages(app), app.text('[aria-label="模型B质量系数快照"]')]).toEqual([
    expect.stringContaining('不可变质量快照已保存'),
    expect.stringContaining('1 / 6 已复核'),
  ]);
});

test('a dialog that is opened again awaits the project that is being copied', async () => {
  const app = await openWorkbench();
  async function nameProject(name: string): Promise<void> {
    await app.click('复制模型并创建');
    await app.click('继续配置');
    await app.fill('项目名称', name);
  }
  await nameProject('华南网络');
  const release = app.network.hold(COMMAND);
  await app.click('复制并创建');
  await app.click('关闭');
  await nameProject('华北网络');
  expect(app.isDisabled('正在复制…')).toBe(true);
  release();
  await app.settle();
  // The copy carries the name that was sent, not the one typed into the reopened dialog while
  // waiting.
  expect([app.isDisabled('复制并创建'), app.texts('.project-card h3')[0]]).toEqual([false, '华南网络']);
});

test('a command awaits its answer when the app is started again, but not for somebody else', async () => {
  const app = await openWorkbench({ settings: { IXU_WORKBENCH_AUTH: 'development' } });
  // Restarts the app in place and goes back to the same page; the entry video has to be over
  // before the project list can be used. Tells whether the command is still taken to be running.
  async function reopenPlans(): Promise<boolean> {
    await app.call('__dispose');
    await app.call('__start');
    await finishEntryVideo(app);
    await openProjectPage(app, DEMO.merchant, '制度版本');
    return app.isDisabled('创建版本');
  }
  await openProjectPage(app, DEMO.merchant, '制度版本');
  // Never released, so the command is unanswered through both restarts and only the change of user
  // can free the button.
  app.network.hold(COMMAND);
  await app.click('创建版本');
  expect(await reopenPlans()).toBe(true);
  app.platform.signIn('user-xu');
  expect(await reopenPlans()).toBe(false);
});
