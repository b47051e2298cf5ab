/*
 * Follows a session from the login layer to its end by sign-out, expiry, restart or failure.
 * Signing in posts the key and then reads the one document from which the views are drawn. Many
 * tests replace that read or the sign-in answer with a function given as source text, to refuse,
 * delay, break or thin out the response. The backend's request log and the host's storage log then
 * show what was sent and what was kept, while the screen shows where the leader ends up.
 */
import { expect, test } from 'vitest';
import type { ViewKey } from '#exchange/clients/leader/labels.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launch, testKeys } from '#launcher/testing/launch.ts';
import { launchMeddled, toastOf } from '../journeys.ts';
import { launchLeader, openView, signIn, teamRequests } from './console.ts';

const SESSION_MS = 8 * 3_600_000;

/**
 * Takes the last part of each stored key, after the final colon. It lists writes only, so a
 * removal does not show here.
 */
const storedKeys = (app: AppDriver) => app.host.sent('storageSet').map(({ key }) => key.split(':').at(-1));

/**
 * The given function receives the real read and the number of the call, starting at 1. A retry
 * counts as a call of its own.
 */
const launchWithReads = (meddle: string) => launchMeddled('leader', 'team/bootstrap', meddle);

test('a wrong key is refused, the right one opens the overview, and signing out revokes the session', async () => {
  const app = await launch('leader');
  const key = testKeys().IXU_TEAM_LEADER_KEY;
  // Blanks are refused by the console itself: the request log at the end holds no entry for this
  // attempt.
  await signIn(app, '  ');
  expect(app.text('#login-error')).toBe('请输入团队长访问密钥');

  await signIn(app, 'not-the-key');
  expect(app.text('#login-error')).toBe('团队长访问密钥无效');
  expect(app.field('#access-key').value).toBe('not-the-key');
  await app.click('#toggle-key');
  expect([app.text('#toggle-key'), app.field('#access-key').attrs.type]).toEqual(['隐藏', 'text']);

  // This has to come before the demo button is used, since from then on the key is in the field.
  expect(JSON.stringify(app.tree)).not.toContain(key);
  await app.click('#use-demo-key');
  await app.click('进入团队经营中心');
  expect(app.has('#login-layer')).toBe(false);
  expect(app.texts('#hero-name, #hero-scope-label, #hero-generated, #health-score')).toEqual([
    '沈明远',
    '数据范围：沈明远网体 · 递归 16 人',
    '03/11 10:00 更新',
    '74',
  ]);

  await app.click('#logout-button');
  expect([app.has('#app-shell'), app.field('#access-key').value]).toEqual([false, '']);
  expect(teamRequests(app)).toEqual([
    'POST session 403',
    'POST session 201',
    'GET bootstrap 200',
    'DELETE session 200',
  ]);
});

test('the next leader finds no search, filter, period or result of the last one, but the open view', async () => {
  // The order matters. The period is changed last, so it does not colour the first sight of the
  // other views, and its view is the one left open at sign-out.
  const choices: [ViewKey, (app: AppDriver) => Promise<void>][] = [
    ['members', (app) => app.fill('#member-search', '周')],
    ['performance', (app) => app.click('佣金')],
    ['dividends', (app) => app.click('计算逐级分账')],
    ['information', (app) => app.fill('#activity-filter', 'FUND')],
    ['risks', (app) => app.click('[data-risk-filter="LOW"]')],
    ['risks', (app) => app.fill('#risk-status-filter', 'RESOLVED')],
    ['network', (app) => app.click('[data-zoom="in"]')],
    ['performance', (app) => app.fill('#period-select', '7')],
  ];
  const app = await launchLeader();
  // Text alone would not reveal which option or search term is set, so the active segments and the
  // field values are recorded as well.
  const shown = () => [
    app.text('.view'),
    app.texts('.view .segmented .active'),
    app.all('select, .view input').map((field) => app.screen.recordOf(field).value),
  ];
  const atFirst = new Map<ViewKey, unknown>();
  for (const [view, choose] of choices) {
    await openView(app, view);
    // Two views come up twice. Only the first visit counts, because by the second an earlier
    // choice has already changed them.
    if (!atFirst.has(view)) atFirst.set(view, shown());
    await choose(app);
  }
  await app.click('#logout-button');
  await signIn(app);
  expect(app.text('#page-title')).toBe('业绩分析');
  for (const [view, first] of atFirst) {
    await openView(app, view);
    expect(shown()).toEqual(first);
  }
});

test('the token is never stored, so a restart begins signed out', async () => {
  const app = await launchLeader();
  expect(storedKeys(app)).toEqual(['teamScopeId']);
  // Clears the host's record, so that the empty request list below speaks for the restart alone.
  app.host.forget();
  await app.restart();
  expect([app.has('#login-layer'), teamRequests(app)]).toEqual([true, []]);
});

test.each([
  ['a load', '#sync-button'],
  ['a command', '[data-alert-status="ACKNOWLEDGED"]'],
])('an expired session ends %s at the login layer, without a reload', async (_, control) => {
  const app = await launchLeader('risks');
  await app.click('[data-alert-id]');
  // One millisecond past the eight hours is enough; the next request, whether load or command,
  // meets an expired session.
  app.clock.jump(SESSION_MS + 1);
  await app.click(control);

  expect(app.text('#login-error')).toBe('登录会话已失效，请重新登录');
  expect([app.has('#app-shell'), app.has('#detail-drawer'), app.host.sent('reload')]).toEqual([false, false, []]);
  expect(storedKeys(app)).not.toContain('teamSessionToken');

  await signIn(app);
  // The open view outlives the expiry, which a reload of the page would not be needed for.
  expect(app.text('#page-title')).toBe('风险中心');
});

test('a scope that is refused gives way to the leader’s own network', async () => {
  // The second read, caused by choosing the branch, is answered with 403. The console must then
  // make a third one for its own network, and the leader sees an ordinary sync.
  const app = await launchWithReads(`(read, count) => count !== 2 ? read() : Promise.resolve({
    ok: false, status: 403, headers: new Headers(), json: async () => ({ error_code: 'TEAM_SCOPE_DENIED' }),
  })`);
  await signIn(app);
  await app.fill('#scope-select', 'TL1100');
  expect([app.field('#scope-select').value, toastOf(app)]).toEqual(['TL1000', '团队数据已同步']);
});

test('a read that gets no answer is tried once more, and only once', async () => {
  // Call 1 fails and its retry, call 2, succeeds after 150 ms. For the sync, calls 3 and 4 both
  // fail, and that ends at the login layer.
  const app = await launchWithReads(`(read, count) => count === 2 ? read() : Promise.reject(new Error('线路中断'))`);
  await signIn(app);
  await app.advance(150);
  expect(app.has('#app-shell')).toBe(true);

  await app.click('#sync-button');
  await app.advance(150);
  expect(app.text('#login-error')).toBe('线路中断');
});

test('a command whose reload fails signs out, and says what it has done', async () => {
  // Only the read at sign-in succeeds. The command itself goes through, but the read after it and
  // the retry both fail, so the message has to say that the change was made.
  const app = await launchWithReads(`(read, count) => count === 1 ? read() : Promise.reject(new Error('线路中断'))`);
  await signIn(app);
  await openView(app, 'risks');
  await app.click('[data-alert-id]');
  await app.click('标记知悉');
  await app.advance(150);
  expect(toastOf(app)).toBe('风险已更新为已知悉');
  expect(app.text('#login-error')).toBe('风险已更新为已知悉，但最新数据读取失败：线路中断');
});

test('a store that takes no more keeps nobody out, and the chosen scope holds until the app ends', async () => {
  const app = await launch('leader', {
    prepare({ host }) {
      // With both storage calls failing, the chosen scope can only be held in memory. The sync
      // must still use it.
      host.fail('storageSet');
      host.fail('storageRemove');
    },
  });
  await signIn(app);
  await app.fill('#scope-select', 'TL1100');
  await app.click('#sync-button');
  expect(app.field('#scope-select').value).toBe('TL1100');
  await app.click('#logout-button');
  expect(teamRequests(app).at(-1)).toBe('DELETE session 200');
});

test('a load that answers after sign-out is dropped', async () => {
  const app = await launchWithReads(
    '(read) => read().then((answer) => new Promise((resolve) => setTimeout(() => resolve(answer), 1000)))',
  );
  await signIn(app);
  // The read at sign-in is delayed as well and has to arrive before there is a sync button to
  // click.
  await app.advance(1000);
  await app.click('#sync-button');
  expect(app.has('#sync-button.loading')).toBe(true);

  await app.click('#logout-button');
  await app.advance(1000);
  // The late answer may neither bring the console back nor show a toast or an error on the login
  // layer.
  expect([app.has('#app-shell'), app.has('#toast'), app.text('#login-error')]).toEqual([false, false, '']);
});

test('a sign-in whose answer cannot be read fails, and keeps the typed key', async () => {
  // The status is a success, but parsing the body throws. The leader sees the general failure text
  // instead of the parser's message.
  const app = await launchMeddled(
    'leader',
    'team/session',
    `async () => ({ ok: true, status: 201, headers: new Headers(), json: async () => JSON.parse('<') })`,
  );
  await signIn(app, 'typed-key');
  expect([app.text('#login-error'), app.field('#access-key').value]).toEqual(['身份验证失败', 'typed-key']);
});

test('a document without its optional parts is still drawn and exported', async () => {
  // Drops six top-level parts and all of the diagnostics except the overall one. Name, scope and
  // report must then come from what remains.
  const app = await launchWithReads(`async (read) => {
    const answer = await read();
    const { viewer, scope, scope_options, access_audit, operating_metrics, dividend_center, ...rest } = await answer.json();
    const lean = { ...rest, diagnostics: { overall: rest.diagnostics.overall } };
    return { ok: true, status: 200, headers: answer.headers, json: async () => lean };
  }`);
  await signIn(app);
  expect(app.texts('#hero-name, #hero-scope-label')).toEqual(['沈明远', '数据范围：沈明远网体 · 递归 16 人']);
  await openView(app, 'diagnostics');
  expect(app.text('#diagnostic-action-count')).toBe('0 项建议');
  await app.click('#report-button');
  expect(toastOf(app)).toBe('经营报告已生成');
});

test('an account without access to the exchange is shown its team roles, and no login', async () => {
  const app = await launchMeddled(
    'leader',
    'exchange/identity',
    `async () => ({ ok: true, status: 200, headers: new Headers(), json: async () => ({
      business: { available: false },
      bindings: [{ scope: { type: 'platform' }, roles: ['AUDITOR'] }, { scope: { type: 'team' }, roles: ['甲', '乙'] }],
    }) })`,
  );
  // Only the roles bound to the team are listed; the platform's AUDITOR is left out.
  expect(app.text('[data-business-entry="team"] p')).toBe('已绑定角色：甲 / 乙。原生业务服务尚未启用。');
  expect(app.has('#login-layer')).toBe(false);
});
