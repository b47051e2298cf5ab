/*
 * Covers the platform's side: creating the first owner with a key, inviting operators, managing
 * the team, and moving providers through the review stages. Tests act through the page and then
 * often repeat a forbidden action with callService, to show that the service refuses it too. The
 * helpers change who is signed in: teamWithAnalyst ends as the new analyst, so owner actions after
 * it need openAs with OPERATOR.
 */
import { describe, expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launch } from '#launcher/testing/launch.ts';
import { callService, DEMO_PROVIDER, followAs, OPERATOR, openAs, openCard, refusal } from './steps.ts';
import { factOf, shownOnce } from './team-steps.ts';

const TEAM_PAGE = '/platform/team';
const DAY_MS = 24 * 60 * 60 * 1000;

/**
 * Returns the link shown after the click, or an empty string when the creation failed, which the
 * revocation test relies on.
 */
async function invite(app: AppDriver, email: string, role = 'analyst'): Promise<string> {
  await app.fill('工作邮箱', email);
  await app.fill('最小角色', role);
  await app.click('创建安全邀请');
  return shownOnce(app);
}

async function teamWithAnalyst(): Promise<AppDriver> {
  const app = await openCard('/platform/team');
  await followAs(app, 'user-zhou', await invite(app, 'zhou@ixu.example'));
  await app.click('确认加入平台团队');
  return app;
}

test('the first owner needs a sign-in and the key, and there is no second one', async () => {
  const key = 'k'.repeat(32);
  const submit = '确认身份并初始化';
  // Uses launch directly because the bootstrap key has to be among the settings when the app
  // starts.
  const app = await launch('card', {
    config: { path: '/platform/bootstrap' },
    settings: { IXU_CARD_BOOTSTRAP_KEY: key },
  });
  app.platform.signIn(null);
  // Cutting one character leaves 31, and the button stays disabled until 32 are entered.
  await app.fill('一次性初始化密钥', key.slice(1));
  expect(app.isDisabled(submit)).toBe(true);

  // This key is long enough but wrong. A signed-out user must be sent to sign in first and learns
  // nothing about the key. The return address is percent-encoded and decodes to
  // /platform/bootstrap.
  await app.fill('一次性初始化密钥', 'x'.repeat(32));
  await app.click(submit);
  expect(app.node('先验证可信身份').attrs.href).toBe('/apps/quelm/auth/sign-in?return_to=%2Fplatform%2Fbootstrap');

  // Signing in happens without reopening the page, so the wrong key is still in the field and the
  // second submit reaches the key check.
  app.platform.signIn('user-chen');
  await app.click(submit);
  expect(app.text('.bootstrap-message')).toBe('初始化密钥不正确');
  expect(app.text()).not.toContain('先验证可信身份 →');

  await app.fill('一次性初始化密钥', key);
  await app.click(submit);
  // The last of several attempts counts. The key travels in the authorization header and the body
  // stays empty.
  const request = app.network.requests('platform/bootstrap').at(-1);
  expect([request?.body, request?.headers]).toEqual([null, { authorization: `Bearer ${key}` }]);
  expect(app.text('.hero-box')).toContain('平台负责人 · chen@ixu.example');

  // Even the right key is of no use to a second person once an owner exists.
  await openAs(app, 'user-xu', '/platform/bootstrap');
  await app.fill('一次性初始化密钥', key);
  await app.click(submit);
  expect(app.text('.bootstrap-message')).toContain('平台已经完成初始化');
});

describe('operator invitations', () => {
  test('admit the invited address alone, and only once', async () => {
    const app = await openCard('/platform/team');
    const link = await invite(app, ' Zhou@IXU.example ', 'catalog_editor');
    // The address leaves the page exactly as typed, with spaces and capitals, while the notice
    // below shows it trimmed and in lower case.
    expect(app.network.requests(/POST .*operators/)[0]?.json).toEqual({
      email: ' Zhou@IXU.example ',
      role: 'catalog_editor',
    });
    expect(app.text('.platform-notice')).toBe('✓ 已为 zhou@ixu.example 创建一次性邀请链接。');
    await app.click('复制链接');
    expect(app.host.sent('clipboard')).toEqual([{ text: link }]);

    await followAs(app, 'user-chen', link);
    expect(app.text('.join-ready')).toContain('邀请发给 zhou@ixu.example，当前登录身份是 chen@ixu.example。');
    // The page warns about the mismatch but leaves the button usable, so the refusal is tested as
    // well. The failed attempt must not use up the link, which user-zhou needs next.
    await app.click('确认加入平台团队');
    expect(app.text('.join-error')).toContain('当前登录邮箱与邀请邮箱不一致');

    await followAs(app, 'user-zhou', link);
    expect(factOf(app, '平台角色')).toBe('目录运营');
    // Holding the answer makes the moment in between visible, when the disabled button prevents a
    // second submission.
    const release = app.network.hold('POST');
    await app.click('确认加入平台团队');
    expect(app.isDisabled('正在加入…')).toBe(true);
    release();
    await app.settle();
    await app.click('进入平台控制台');
    expect(app.text('.hero-box')).toContain('卡商目录运营 · zhou@ixu.example');

    await app.open(link);
    expect(app.text('.join-error')).toContain('这份邀请已经被使用');
  });

  test('end when they are revoked or a week old, and a failed one takes the shown link away', async () => {
    const app = await openCard('/platform/team');
    const expiring = await invite(app, 'chen@ixu.example');
    const revoked = await invite(app, 'zhou@ixu.example');
    // Two invitations are pending, and the refusals further down show that this click hits the
    // newer one. Its link stays on show until the failed creation below takes it away, while the
    // address typed for that attempt is kept for another try.
    await app.click('撤销');
    expect(shownOnce(app)).toBe(revoked);
    expect(await invite(app, 'lin@ixu.example')).toBe('');
    expect(app.field('工作邮箱').value).toBe('lin@ixu.example');

    // Exactly seven days is already enough for an invitation to expire.
    app.clock.jump(7 * DAY_MS);
    // Computed keys map each link to its expected refusal. The revoked link is a week old too, but
    // must name the revocation and not its age. The last address carries no token at all.
    const refusals = { [revoked]: '已经被撤销', [expiring]: '已经过期', '/quelm/platform/join': '邀请链接无效' };
    for (const [link, message] of Object.entries(refusals)) {
      await app.open(link);
      expect(app.text('.join-error')).toContain(message);
    }
    await app.open('/quelm/platform/team');
    expect(app.text('.platform-pending-list')).toContain('没有待接受邀请。');
  });
});

describe('the team page', () => {
  test('lets the owner change and deactivate others, and puts a refused role back', async () => {
    const app = await teamWithAnalyst();
    await openAs(app, OPERATOR, TEAM_PAGE);
    const roleList = '.platform-operator-list select';
    // The team has two members and one role list, so the owner cannot change their own role here.
    expect(app.all(roleList)).toHaveLength(1);

    // This refusal brings its own message, which the page shows as it is. The list must fall back
    // to analyst, the role still stored.
    const restore = app.network.intercept('PATCH', refusal(403, { message: '暂时不能修改' }));
    await app.fill(roleList, 'support');
    expect([app.text('.platform-error'), app.field(roleList).value]).toEqual(['暂时不能修改', 'analyst']);
    restore();
    await app.fill(roleList, 'support');
    expect(app.field(roleList).value).toBe('support');

    await app.click('停用');
    expect(app.text('.platform-operator-list .inactive')).toContain('恢复');
    expect(app.text('.platform-operator-list')).toContain('1 ACTIVE');
    // Newest entries come first, and the refused change has left none between these two.
    expect(app.texts('.platform-team-audit code').slice(0, 2)).toEqual([
      'operator.deactivated',
      'operator.role_changed',
    ]);
    await openAs(app, 'user-zhou', TEAM_PAGE);
    expect(app.text('.platform-error')).toBe('当前身份不是平台运营成员');
  });

  test('ends on the directory of the reload started last', async () => {
    const app = await teamWithAnalyst();
    await openAs(app, OPERATOR, TEAM_PAGE);
    // The invitation starts a reload that is held, and the deactivation starts a second one.
    // Releasing them in reverse order makes the older reload arrive last, when it could bring back
    // a count from before the deactivation.
    const releaseFirst = app.network.hold('GET');
    await invite(app, 'xu@ixu.example');
    const releaseSecond = app.network.hold('GET');
    await app.click('停用');
    for (const release of [releaseSecond, releaseFirst]) {
      release();
      await app.settle();
      expect(app.text('.platform-operator-list')).toContain('1 ACTIVE');
    }
  });

  test('shows an analyst no management, which the service refuses as well', async () => {
    const app = await teamWithAnalyst();
    await app.open('/quelm/platform/team');
    // One selector covers all three parts, so the check fails as soon as any of them appears.
    expect(app.has('.platform-team-invite, .platform-team-audit, select')).toBe(false);
    expect(app.text('.platform-pending-list')).toContain('只有平台负责人可以查看邀请。');
    expect(
      (await callService(app, 'platform/operators', { body: { email: 'xu@ixu.example', role: 'support' } })).status,
    ).toBe(403);
    await app.open('/quelm/platform');
    expect(app.isDisabled('当前角色只读')).toBe(true);
  });
});

describe('the control plane', () => {
  const brands = (app: AppDriver) => app.texts('.provider-review-card h3');

  test('moves a provider one stage at a time, each with a reason, until a gate stops it', async () => {
    const app = await openCard('/provider/review');
    const passport = {
      brand: 'Juniper',
      contactEmail: 'lin@ixu.example',
      market: '泰国',
      advantage: '泰国线下消费没有货币转换费用',
      scenario: 'travel',
      integrationMode: 'connect',
      wallets: [],
    };
    // The application is posted past the open page, which therefore has to be refreshed before it
    // can list Juniper.
    await callService(app, 'provider-applications', { body: passport });
    await app.click('刷新');
    await app.click('推进中');
    expect(brands(app)).not.toContain('Juniper');
    await app.click('全部');
    // The search has to ignore case and the spaces around the term.
    await app.fill('搜索', ' JUNI ');
    expect(brands(app)).toEqual(['Juniper']);
    expect([factOf(app, '移动钱包'), factOf(app, '组织成员')]).toEqual(['待确认', '未建立']);

    await app.click('审核这一步');
    // Without its spaces this note has two characters, below the minimum of four. The single PATCH
    // recorded further down proves that it was not sent, and that the accepted note was trimmed.
    await app.fill('写下判断依据', ' 可以 ');
    await app.click('确认推进到「审核中」');
    expect(app.text('.platform-error')).toBe('推进审核前，请写下至少4个字的判断依据。');
    await app.fill('写下判断依据', ' 资料已核对 ');
    await app.click('确认推进到「审核中」');
    expect(app.network.requests('PATCH').map(({ json }) => json)).toEqual([
      { status: 'reviewing', note: '资料已核对' },
    ]);
    // The first stage is done, the second is current, and the other two still show their numbers.
    expect(app.texts('.stage-ladder .mark')).toEqual(['✓', '•', '3', '4']);
    expect(app.text('.platform-history')).toContain('Juniper · 待受理 → 审核中');

    await app.click('审核这一步');
    // This reason is long enough, so what stops the step is the unmet gate.
    await app.fill('写下判断依据', '可以进入沙盒');
    await app.click('确认推进到「沙盒就绪」');
    expect(app.text('.review-verdict')).toContain('先完成 6 项门槛');
    expect(app.isDisabled('门槛未满足')).toBe(true);
    // Tries to jump straight to approval without the page. The service answers 409, so the gates
    // hold there as well.
    const forced = { method: 'PATCH', body: { status: 'approved', note: '跳过门槛' } };
    expect((await callService(app, 'platform/providers/application-0001', forced)).status).toBe(409);
  });

  test('shows someone who is no operator the refusal and its defaults', async () => {
    const app = await openCard('/platform', DEMO_PROVIDER);
    expect(app.text('.platform-error')).toBe('当前身份不是平台运营成员');
    // All figures fall back to zero, so a refused request leaves a complete page and no gaps.
    expect(app.texts('.metrics strong')).toEqual(['0', '0', '0', '0', '0']);
    for (const text of ['未识别', '验证中', '0/4', 'ACTION REQUIRED', '没有符合条件的卡商']) {
      expect(app.text()).toContain(text);
    }
  });
});
