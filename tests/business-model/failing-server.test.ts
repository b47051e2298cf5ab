/*
 * Puts a failing server behind the screens and checks what the user is told and whether the app
 * recovers. `FAILURES` pairs faults with their messages and is shared by the tests of pages,
 * commands and start-up. A fault is laid over a path and gives back a function that lifts it, so
 * each round must restore the network before the next begins. Reads are given up after a limit,
 * whereas commands go on waiting.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { answering, FAULTS, type Fault, withJson } from '../faults.ts';
import {
  API_ROOT,
  DEMO,
  finishEntryVideo,
  openPage,
  openProjectBuilder,
  openProjectPage,
  openWorkbench,
  refusal,
} from './steps.ts';

/**
 * Moving the clock by this much ends a read with `NO_ANSWER`; a command must outlast even twice
 * the time.
 */
const ANSWER_LIMIT_MS = 120_000;
const NO_ANSWER = '服务端长时间没有响应';
const MALFORMED = '服务端返回的数据格式不正确，请稍后重试。';
const UNDRAWABLE = '服务端返回的数据无法显示，请稍后重试。';
/**
 * These pages send no request on opening, so a fault of the server cannot show on them.
 */
const PAGES_WITHOUT_READS = ['模型参数', '规则轨迹'];

const withData = (data: unknown) => withJson({ data });

/**
 * The messages are compared as parts of the alert, so `<` asks only that some of the page's markup
 * is shown.
 */
const FAILURES: [name: string, fault: Fault, message: string][] = [
  ['a refusal', answering(() => refusal('系统维护中', 503)), '系统维护中'],
  ['no connection', FAULTS['no connection'], '网络连接失败'],
  ['a web page', FAULTS['a web page'], '<'],
  ['null', FAULTS.null, MALFORMED],
  ['a text for data', withData('ok'), MALFORMED],
];

const alerts = (app: AppDriver) => app.text('[role=alert]');

/** Opens a project and looks at each of its pages that reads from the server. */
async function tour(app: AppDriver, project: string, look: () => Promise<string> | string) {
  await app.click({ css: '.project-card', text: project });
  const seen: Record<string, string> = {};
  // Read from the menu of the opened project, so each kind of project is toured by its own pages.
  for (const title of app.texts('.runtime-menu button').filter((text) => !PAGES_WITHOUT_READS.includes(text))) {
    await openPage(app, title);
    seen[title] = await look();
  }
  await app.click('‹ 项目列表');
  return seen;
}

test.each(Object.values(DEMO))('every page of %s reports a bad server and recovers', async (project) => {
  const app = await openWorkbench();
  // Times of day are cut out, because the clock moves on between two tours that are compared.
  const pageText = () => app.text('.runtime-main').replace(/\d\d:\d\d/g, '');
  // Serves twice: its titles say which pages must report a fault, and its texts are what the last
  // tour has to match.
  const sound = await tour(app, project, pageText);
  // Expects the message under every title of the sound tour, so a page that dropped out of the
  // menu would fail the comparison too.
  const onEveryPage = (message: string) =>
    Object.fromEntries(Object.keys(sound).map((title) => [title, expect.stringContaining(message)]));

  for (const [name, fault, message] of FAILURES) {
    const restore = fault(app.network, API_ROOT);
    expect(await tour(app, project, () => alerts(app)), name).toEqual(onEveryPage(message));
    restore();
  }

  // Nothing is answered during this tour, and each page is given the full limit before its alert
  // is read.
  const release = app.network.hold(API_ROOT);
  const afterWaiting = () => app.advance(ANSWER_LIMIT_MS).then(() => alerts(app));
  expect(await tour(app, project, afterWaiting)).toEqual(onEveryPage(NO_ANSWER));
  release();

  // Records that lack fields or hold the wrong kind may draw or not, but the menu must stay and lead on.
  app.allowsErrors = true;
  // An object in place of a list, a record without fields, and one with objects where texts
  // belong.
  for (const data of [{ total: 1 }, [{}], [{ id: {}, name: {}, displayName: {}, status: {}, createdAt: {} }]]) {
    const restore = withData(data)(app.network, API_ROOT);
    // The result is not compared. The tour itself is the test, since it could not go on without
    // the menu.
    await tour(app, project, pageText);
    restore();
  }
  // Equal to the first tour, so no bad answer has been kept.
  expect(await tour(app, project, pageText)).toEqual(sound);
});

test('a page that cannot be drawn is tried again in place', async () => {
  const app = await openWorkbench();
  app.allowsErrors = true;
  // The answer has the right outer form and so passes as data, but lacks fields that the page
  // draws. That is why the message differs from the one for malformed answers.
  const restore = withData({ partyCount: 3 })(app.network, '/operations/overview');
  await app.click(DEMO.health);
  expect(alerts(app)).toBe(UNDRAWABLE);
  restore();
  await app.click('重试');
  expect(app.text()).toContain('实时账本快照');
});

test('a command is reported as done even when the records that it reloads cannot be drawn', async () => {
  const app = await openWorkbench();
  app.allowsErrors = true;
  await openProjectPage(app, DEMO.health, '结算与对账');
  // Only the reading of the runs is spoiled; the command itself still reaches the server and
  // succeeds.
  const restore = withData([{}])(app.network, /^GET .*\/settlement-runs/);
  await app.click('复核并入账');
  // Both must be visible: an error alone would make a settlement that was booked look as if it had
  // failed.
  expect(app.text('[role=status], [role=alert]')).toBe(`结算已发布到钱包\n${UNDRAWABLE}`);
  restore();
  await app.click('重试');
  expect([app.texts('tbody tr').length, alerts(app)]).toEqual([2, '']);

  await app.click('刷新');
  withData([{}])(app.network, /^GET .*\/commerce\/orders/);
  await openPage(app, '订单');
  // The alert stands alone, so the notice of the earlier command has not followed to another page.
  expect(app.text('[role=status], [role=alert]')).toBe(UNDRAWABLE);
});

test('an answer that comes after the user has moved on changes nothing', async () => {
  const app = await openWorkbench();
  // Holds back the requests of the first project alone, so the second can be drawn while those
  // still wait.
  const release = app.network.hold('projectId=project_demo');
  await openProjectPage(app, DEMO.experience, '订单');
  await app.click('‹ 项目列表');
  await openProjectPage(app, DEMO.channel, '订单');
  const shown = app.text();
  release();
  await app.settle();
  expect(app.text()).toBe(shown);
});

const press = (button: string) => (app: AppDriver) => app.click(button);

const openBuilder = (app: AppDriver) => openProjectBuilder(app, DEMO.health);

// Each row gives the request, the way to its form, the field to fill, the button, and a text that
// appears only once the command has succeeded.
test.each<{ path: string; open: (app: AppDriver) => Promise<void>; field: string; button: string; done: string }>([
  {
    path: '/projects',
    open: (app) => app.click('复制模型并创建').then(() => app.click('继续配置')),
    field: '项目名称',
    button: '复制并创建',
    done: '核心计算参数',
  },
  {
    path: '/ai-design',
    open: openBuilder,
    field: '例如：设置 10 个等级',
    button: '生成 AI 配置草案',
    done: '已识别',
  },
  { path: '/compile', open: openBuilder, field: '规则名称', button: '保存并生成预览', done: '实时账本快照' },
  { path: '/mlm-assistant', open: press('IXU-MLM 助手'), field: '向 MLM 助手提问', button: '发送', done: '参考资料' },
])('a command to $path keeps what was typed, and awaits its answer', async ({ path, open, field, button, done }) => {
  const app = await openWorkbench();
  // Limited to a POST whose address ends here, so the reads that build the screen are not touched.
  const command = new RegExp(`^POST .*${path}$`);
  // Twelve characters, because the analysis asks for at least ten.
  const typed = '设置十个等级并且开启压缩';
  await open(app);
  await app.fill(field, typed);

  for (const [name, fault, message] of FAILURES) {
    const restore = fault(app.network, command);
    await app.click(button);
    // The text must survive each refusal, since the next round presses the button again without
    // typing.
    expect([alerts(app), app.field(field).value], name).toEqual([expect.stringContaining(message), typed]);
    restore();
  }

  const release = app.network.hold(command);
  await app.click(button);
  // Twice the limit for reads, and still no alert: the server may yet carry the command out, and
  // reporting a failure would invite the user to send it again.
  await app.advance(2 * ANSWER_LIMIT_MS);
  expect(alerts(app)).toBe('');
  release();
  await app.settle();
  expect([alerts(app), app.text()]).toEqual(['', expect.stringContaining(done)]);
});

test('a refund whose answer is late is not offered again', async () => {
  const app = await openWorkbench();
  // Nothing has been refunded yet, so the whole amount is open. The payment exists only in this
  // spoiled list and not on the server.
  const payment = { id: 't1', externalRef: 'PAY-1', grossAmountMinor: 10_000, refundedMinor: 0 };
  withData([{ ...payment, deviceHash: '', paymentInstrumentHash: '' }])(app.network, /^GET .*\/transactions\?/);
  await openProjectPage(app, DEMO.merchant, '风控与退款');
  await app.fill('有效交易', 't1');
  const release = app.network.hold(/^POST .*refund/);
  await app.click('执行退款');
  await app.advance(2 * ANSWER_LIMIT_MS);
  // The button stays locked for as long as the outcome is unknown; a second press could pay the
  // money back twice.
  expect([alerts(app), app.isDisabled('执行退款')]).toEqual(['', true]);
  release();
  await app.settle();
  // Once let go, the request reaches the real server, which does not know the payment. With that
  // refusal the outcome is clear and the button is free again.
  expect([alerts(app), app.isDisabled('执行退款')]).toEqual([expect.stringContaining('不存在'), false]);
});

test.each(['/session', '/runtime-config', '/tenants', '/model-templates', '/projects', '/access/members'])(
  'a start-up that goes wrong at %s says so, and the next one works',
  async (path) => {
    const app = await openWorkbench();
    // Adds the missing answer to the shared faults, because start-up consists of reads and must
    // give up as well.
    for (const fault of [...FAILURES.map(([, answer]) => answer), FAULTS['no answer in time']]) {
      const restore = fault(app.network, API_ROOT + path);
      await app.restart();
      // One second beyond the limit, so that the round without an answer has ended as well. The
      // other faults simply wait along.
      await app.advance(ANSWER_LIMIT_MS + 1000);
      // A message must have appeared and the loading screen must be gone, or the user would be
      // left waiting without a word.
      expect([app.has('.toast'), app.has('.loading-screen')]).toEqual([true, false]);
      restore();
    }
    // The last fault has been lifted, so this start must succeed and list the projects in their
    // usual order.
    await app.restart();
    await finishEntryVideo(app);
    expect([alerts(app), app.texts('.project-card h3')]).toEqual(['', Object.values(DEMO)]);
  },
);

test.each(['/projects', '/access/members'])(
  'start-up records of %s that cannot be drawn are read anew',
  async (path) => {
    const app = await openWorkbench();
    app.allowsErrors = true;
    // A list with one empty record is accepted as data, and the failure comes only when the screen
    // is drawn.
    const restore = withData([{}])(app.network, API_ROOT + path);
    await app.restart();
    await finishEntryVideo(app);
    expect(alerts(app)).toBe(UNDRAWABLE);
    restore();
    await app.click('重试');
    // Trying again goes through the start-up anew, so the entry video has to be finished a second
    // time.
    await finishEntryVideo(app);
    expect([alerts(app), app.texts('.project-card h3')]).toEqual(['', Object.values(DEMO)]);
  },
);
