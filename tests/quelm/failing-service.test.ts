/** Every page against a card service that fails, hangs, answers late or talks nonsense, and then recovers. */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { FAULTS, type Fault, withJson } from '../faults.ts';
import {
  DEMO_PROVIDER,
  fillEvidence,
  fillPassport,
  fillProduct,
  OPERATOR,
  openAs,
  openCard,
  registeredConsumer,
  saveExample,
  takeReceipt,
} from './steps.ts';
import { shownOnce } from './team-steps.ts';

/**
 * The whole text of a page that could not be drawn. It is compared for equality, so no other text
 * may stand beside it.
 */
const UNDRAWABLE = '页面加载未完成，请返回后重试。';
const MAINTENANCE = '系统维护中';
const LONG_WAIT_MS = 180_000;
/**
 * Traces of script errors and of objects turned into text, which a visitor must not see.
 */
const SCRIPT_TALK = /\[object|not a function|cannot read|not iterable/;

/** Each with the text that tells of it; where there is none, the call's own text does. */
const FAILURES: [name: string, fault: Fault, text?: string][] = [
  ['a refusal', withJson({ error: { code: 'UNAVAILABLE', message: MAINTENANCE } }, 503), MAINTENANCE],
  ['a refusal of the wrong shape', withJson({ error: { message: { zh: MAINTENANCE } } }, 500)],
  ['no connection', FAULTS['no connection'], '网络连接失败'],
  ['a web page', FAULTS['a web page'], '<'],
];

/**
 * Reads get one more case than commands: a well-formed answer whose data is a text instead of a
 * record or list.
 */
const READ_FAILURES: typeof FAILURES = [...FAILURES, ['a text for data', withJson({ data: 'ok' })]];

/**
 * One record serves all routes: each field holds a type that a page would trip over, such as a
 * number or an object where a list is expected, or a list with null in it.
 */
const WRONG_RECORD = { id: 7, tasks: 7, receipts: {}, products: 'none', invitation: [], briefs: [null] };
/**
 * From the outside in: no envelope at all, a wrong record, a list holding null, and a list holding
 * the wrong record.
 */
const WRONG_SHAPES = [null, { data: WRONG_RECORD }, { data: [null] }, { data: [WRONG_RECORD] }];

/**
 * Ends on the account page with a receipt on show, which the handoff test at the end relies on.
 */
async function consumer(): Promise<AppDriver> {
  const app = await registeredConsumer();
  await saveExample(app, '东京旅行 · 费用优先');
  await takeReceipt(app);
  await app.open('/quelm/me');
  return app;
}

const operator = () => openCard('/platform/team', OPERATOR);

async function provider(): Promise<AppDriver> {
  const app = await openCard('/provider/organization', DEMO_PROVIDER);
  await app.click('建立组织边界');
  return app;
}

async function connectedProvider(): Promise<AppDriver> {
  const app = await openCard('/provider/sandbox', DEMO_PROVIDER);
  await app.click('启动标准沙盒');
  return app;
}

/**
 * The operator files the application too, so that there is one waiting to be reviewed on the
 * platform page.
 */
async function operatorWithApplicant(): Promise<AppDriver> {
  const app = await openCard('/provider', OPERATOR);
  await fillPassport(app);
  await app.click('保存并生成申请编号');
  return app;
}

/**
 * Signing in as the invited person opens no page, so the link stays on show for addressOf to read.
 */
async function invitedOperator(): Promise<AppDriver> {
  const app = await operator();
  await app.fill('工作邮箱', 'zhou@ixu.example');
  await app.click('创建安全邀请');
  app.platform.signIn('user-zhou');
  return app;
}

async function invitedMember(): Promise<AppDriver> {
  const app = await provider();
  await app.fill('受邀成员邮箱', 'zhou@ixu.example');
  await app.click('生成邀请');
  app.platform.signIn('user-zhou');
  return app;
}

/** The join pages are reached by the link on show. */
const addressOf = (app: AppDriver, path: string) => (path.endsWith('/join') ? shownOnce(app) : `/quelm${path}`);

/** A read's own failure text; `always` stands for every failure of it. */
type Report = string | { always: string };

const APPLICATIONS = { 'provider-applications': '卡商申请读取失败' };
/**
 * The same read is reported in other words on some pages, so each route names the set that applies
 * to it.
 */
const ORGANIZATIONS = { 'provider-applications': '卡商组织读取失败' };

/** Every route that reads from the service, with who visits it and what it reads. */
const PAGES: [path: string, visitor: () => Promise<AppDriver>, reads: Record<string, Report>][] = [
  ['/', consumer, { 'card-catalog': { always: '重新检查实时目录' }, 'consumer-intents': { always: '查看费用并确认' } }],
  [
    '/me',
    consumer,
    {
      'consumer-profile': '账户状态暂不可用',
      'consumer-intents': '消费任务暂不可用',
      'selection-receipts': '选择凭证暂不可用',
    },
  ],
  ['/start', consumer, { 'consumer-profile': '账户状态暂不可用' }],
  ['/platform', operator, { 'platform/overview': '平台总览读取失败' }],
  ['/provider/review', operator, { 'platform/overview': '平台总览读取失败' }],
  ['/platform/catalog', operator, { 'platform/catalog': '发布目录读取失败' }],
  ['/platform/team', operator, { 'platform/operators': '平台团队读取失败' }],
  ['/platform/join', invitedOperator, { 'invitations/accept': '邀请读取失败' }],
  ['/provider/join', invitedMember, { 'invitations/accept': '邀请读取失败' }],
  ['/provider', provider, { 'provider-applications': { always: '保存并生成申请编号' } }],
  ['/provider/organization', provider, { ...APPLICATIONS, 'organizations/portal': '组织工作台读取失败' }],
  ['/provider/catalog', provider, { ...APPLICATIONS, 'provider-products': '卡产品目录读取失败' }],
  [
    '/provider/evidence',
    provider,
    { ...ORGANIZATIONS, 'provider-products': '卡产品目录读取失败', 'product-evidence': '产品证据读取失败' },
  ],
  [
    '/provider/demand',
    provider,
    { ...ORGANIZATIONS, 'provider-demand': '匿名需求趋势读取失败', 'provider-opportunities': '产品机会读取失败' },
  ],
  ['/provider/adapter-studio', provider, { ...APPLICATIONS, 'adapter-mappings': '适配器版本读取失败' }],
  ['/provider/sandbox', provider, { ...APPLICATIONS, 'sandbox/state': '沙盒状态读取失败' }],
  ['/provider/developer', provider, { ...APPLICATIONS, 'developer/portal': '开发者门户读取失败' }],
];

// All faults of a route run in one app, one after another. Each is mended before the next is set,
// so every visit also shows that the page has recovered from the one before.
test.each(PAGES)('%s tells of each read that goes wrong, and works at the next visit', async (path, visitor, reads) => {
  const app = await visitor();
  // This has to come before the first visit, because an invitation link is gone once another page
  // is opened.
  const address = addressOf(app, path);
  // Times of day are stripped, so that a text drawn after the long wait can equal one drawn before
  // it.
  const shown = () => app.text().replace(/\d\d:\d\d/g, '');

  // A fault passed as `mend` is in force before the page opens, since arguments are evaluated
  // first. It is lifted once the page has opened, and the text returned still tells of the
  // failure.
  async function visit(mend = () => {}): Promise<string> {
    await app.open(address);
    mend();
    return shown();
  }

  const sound = await visit();
  for (const [read, report] of Object.entries(reads)) {
    for (const [name, fault, text] of READ_FAILURES) {
      // An `always` report wins over everything. Otherwise the fault's own text comes first and
      // the call's text fills in. On '/me' with 'consumer-profile', no connection gives '网络连接失败',
      // while a refusal of the wrong shape gives '账户状态暂不可用'.
      const message = typeof report === 'string' ? (text ?? report) : report.always;
      expect(await visit(fault(app.network, read)), `${read}: ${name}`).toContain(message);
    }

    // Such an answer may draw as an empty page or end in the boundary, which reports it to the host.
    app.allowsErrors = true;
    for (const body of WRONG_SHAPES) {
      const text = await visit(withJson(body)(app.network, read));
      const label = `${read}: ${JSON.stringify(body)}`;
      // Either the boundary has replaced the whole page, or the page still stands with its brand.
      // A half-drawn or blank page fails here.
      expect(text === UNDRAWABLE || app.has('.select-brand'), label).toBe(true);
      expect(text, label).not.toMatch(SCRIPT_TALK);
      // Taking the errors out empties the list, so each body answers only for itself: one error
      // when the boundary stepped in, none when the page drew.
      expect(app.errors.splice(0), label).toHaveLength(text === UNDRAWABLE ? 1 : 0);
    }
    app.allowsErrors = false;

    // A page waits as long as it takes, with its way out on show, and asks only once.
    const asked = app.network.requests(read).length;
    const release = FAULTS['no answer in time'](app.network, read);
    await visit();
    await app.advance(LONG_WAIT_MS);
    // One request more than before means the visit asked once and three minutes of silence brought
    // no repeat.
    expect([app.has('.select-brand'), app.network.requests(read).length], read).toEqual([true, asked + 1]);
    release();
    await app.settle();
    // The late answer must still be used and give the same page as the undisturbed first visit.
    expect(shown(), read).toBe(sound);
  }
});

/**
 * One command on one page. `prepare` runs after the page has opened and before `typed`, which maps
 * field labels to values, is filled in. `failed` is what the page says when the answer brings no
 * usable text, and `done` is found in the page once the command has succeeded.
 */
interface Command {
  path: string;
  visitor(): Promise<AppDriver>;
  prepare?(app: AppDriver): Promise<void>;
  typed?: Record<string, string>;
  button: string;
  failed: string;
  done: string;
}

const KEY = 'k'.repeat(32);

const COMMANDS: Command[] = [
  {
    path: '/',
    visitor: consumer,
    typed: { 描述这次消费需求: '去曼谷旅行' },
    button: '理解这次需求',
    failed: '这句话暂时无法理解',
    done: '泰国',
  },
  { path: '/me', visitor: consumer, button: '暂停', failed: '任务更新失败', done: '恢复' },
  // The stand-in has its owner already, so its own refusal shows that the call went through.
  {
    path: '/platform/bootstrap',
    visitor: operator,
    typed: { 一次性初始化密钥: KEY },
    button: '确认身份并初始化',
    failed: '平台初始化未完成',
    done: '平台已经完成初始化',
  },
  {
    path: '/platform/team',
    visitor: operator,
    typed: { 工作邮箱: 'xu@ixu.example' },
    button: '创建安全邀请',
    failed: '邀请创建失败',
    done: '只显示一次',
  },
  {
    path: '/provider/organization',
    visitor: provider,
    typed: { 受邀成员邮箱: 'xu@ixu.example' },
    button: '生成邀请',
    failed: '成员邀请创建失败',
    done: '邀请链接已生成',
  },
  {
    path: '/provider/adapter-studio',
    visitor: provider,
    typed: { 适配器名称: 'Mine' },
    button: '发布新版本',
    failed: '适配器发布失败',
    done: 'Adapter v1 已发布',
  },
  {
    path: '/provider/sandbox',
    visitor: provider,
    prepare: (app) => app.click('启动标准沙盒'),
    typed: { 测试金额: '19.99' },
    button: '模拟交易入账',
    failed: '沙盒事件发送失败',
    done: '已入账',
  },
];

// The fields are filled once and never again. Four failed attempts follow, and the last click
// succeeds only with what was typed at the start.
test.each(COMMANDS)('a command of $path keeps what was typed until it goes through', async (command) => {
  const { path, visitor, prepare, typed = {}, button, failed, done } = command;
  const app = await visitor();
  await app.open(`/quelm${path}`);
  await prepare?.(app);
  await app.fillAll(typed);

  // A fault without a text falls back to the command's own `failed`. A refusal of the wrong shape
  // on '/me' must therefore read '任务更新失败'.
  for (const [name, fault, text = failed] of FAILURES) {
    // Only writes are made to fail, so the page itself keeps its records.
    const mend = fault(app.network, /^(POST|PATCH)/);
    await app.click(button);
    mend();
    expect(app.text('[role=alert], [role=status]'), name).toContain(text);
    expect(
      Object.keys(typed).map((label) => app.field(label).value),
      name,
    ).toEqual(Object.values(typed));
  }
  await app.click(button);
  expect(app.text()).toContain(done);
});

/** Changes whose page reads its records again, each with words of its notice. */
const CHANGES: (Omit<Command, 'failed'> & { besideButton?: boolean; showsOnce?: boolean })[] = [
  {
    path: '/platform',
    visitor: operatorWithApplicant,
    // The review has to be opened first, since the field for the reasons is filled right after
    // this.
    prepare: (app) => app.click('审核这一步'),
    typed: { 写下判断依据: '资料已核对' },
    button: '确认推进到',
    done: '已推进到',
  },
  {
    path: '/platform/team',
    visitor: operator,
    typed: { 工作邮箱: 'xu@ixu.example' },
    button: '创建安全邀请',
    done: '创建一次性邀请链接',
    showsOnce: true,
  },
  {
    path: '/platform/catalog',
    visitor: operator,
    typed: { 核验依据: '页面已经失效' },
    button: '撤销核验',
    done: '已更新为',
  },
  {
    path: '/provider/organization',
    visitor: provider,
    typed: { 受邀成员邮箱: 'xu@ixu.example' },
    button: '生成邀请',
    done: '邀请链接已生成',
    showsOnce: true,
  },
  {
    path: '/provider/catalog',
    visitor: provider,
    prepare: fillProduct,
    button: '保存为卡产品草稿',
    done: '已保存为草稿',
  },
  {
    path: '/provider/evidence',
    visitor: provider,
    prepare: fillEvidence,
    button: '提交平台核验',
    done: '已送平台核验',
  },
  { path: '/provider/demand', visitor: provider, button: '生成机会方案', done: '已把匿名需求转成' },
  {
    path: '/provider/adapter-studio',
    visitor: provider,
    button: '发布新版本',
    done: 'Adapter v1 已发布',
    besideButton: true,
  },
  { path: '/provider/sandbox', visitor: provider, button: '启动标准沙盒', done: '沙盒令牌已签发', besideButton: true },
  {
    path: '/provider/developer',
    visitor: connectedProvider,
    button: '生成新密钥',
    done: '新密钥已生成',
    besideButton: true,
    showsOnce: true,
  },
];

// The change succeeds and the reload after it fails, so both messages must stand together. The
// error must not wipe out the notice, which may carry a link or key that is shown only once.
test.each(CHANGES)('$path shows the notice of a change, then the error of its reload', async (change) => {
  const { path, visitor, prepare, typed = {}, button, done, besideButton, showsOnce = false } = change;
  const app = await visitor();
  await app.open(`/quelm${path}`);
  await prepare?.(app);
  await app.fillAll(typed);
  // The cut comes after the page has loaded and the form is filled. It covers GET alone, so the
  // change itself still goes through.
  app.network.cut('GET');
  await app.click(button);

  // The error must be the very next element after the notice, which fixes their order as well as
  // their presence.
  const [notice] = app.all('.notice-line');
  expect([notice?.textContent, notice?.nextElementSibling?.textContent]).toEqual([
    expect.stringContaining(done),
    expect.stringContaining('网络连接失败'),
  ]);
  // Rows without `showsOnce` must show no such value, so an empty string is expected there.
  expect(shownOnce(app) !== '').toBe(showsOnce);
  // Where they lie screens away from the button, they are kept in sight together.
  const pinned = app.all('main *').filter((element) => app.screen.recordOf(element).style?.position === 'sticky');
  // Exactly one sticky element is allowed, the parent holding both messages. Where the notice lies
  // beside the button, nothing may be sticky.
  expect(pinned).toEqual(besideButton ? [] : [notice?.parentElement]);
});

test('a handoff that is answered after its page was left leads nowhere', async () => {
  const app = await consumer();
  // The answer is held until another user has opened another page. The request has then been sent
  // once, but its late answer must not move the host.
  const release = app.network.hold('handoff');
  await app.click('继续进入卡商');
  await openAs(app, OPERATOR, '/legal/terms');
  release();
  await app.settle();
  expect([app.network.requests('handoff').length, app.host.sent('navigate')]).toEqual([1, []]);
});
