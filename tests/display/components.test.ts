/*
 * Exercises the component renderer through the workbench fixture, then the identity page that it
 * can open. The first group sends events by node id and looks at the tree, the log and the host's
 * messages. The second replaces the identity answer with `intercept` and moves the clock, because
 * the page repeats its request on a timer and reacts to what has changed. An answer must be in
 * place before `__identity`, which makes the first request.
 */
import { describe, expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launchFixture } from './fixture-app.ts';

describe('the component renderer', () => {
  test('presents the dashboard and a project view for a phone', async () => {
    const app = await launchFixture('workbench');
    expect(app.tree).toMatchObject({ sequence: 0, id: 1, type: 'root', props: {}, events: [], hidden: false });
    expect(app.text()).toBe('层级技术模型新建项目列表');
    expect(app.node('.brand')).toMatchObject({ tag: 'h2', events: [] });
    expect(app.all('.topbar > *')).toHaveLength(1);

    await app.click('#open');
    expect(app.text('.preview-bar')).toBe('返回配置');
    await app.click('‹ 项目列表');
    expect(app.has('main.page')).toBe(true);
  });

  test('runs handlers and the default actions of links and submit buttons', async () => {
    const app = await launchFixture('workbench');
    await app.click('#open');
    await app.type('#name', '甲');
    await app.click('#save');
    // Sent straight to the locked element, the event does nothing, and the log stays as the submit
    // left it. The same event sent to its child below does reach a handler and adds `locked`.
    await app.call('__event', app.node('#locked').id, 'onClick', { sequence: 1 });
    expect(app.text('#log')).toBe('submit 甲');

    const [inside] = app.node('#locked').children;
    // Children can be plain strings as well as nodes, and only nodes have an id. The 0 merely
    // satisfies the type, as a string child would make the test fail.
    await app.call('__event', typeof inside === 'object' ? inside.id : 0, 'onClick', { sequence: 2 });
    expect(app.text('#log')).toBe('submit 甲, locked');
    expect(app.tree).toMatchObject({ sequence: 5 });

    // This link's handler keeps the page where it is, so the host hears of the second link only.
    await app.click('#stay');
    await app.click('#away');
    expect(app.host.sent('navigate')).toEqual([{ url: '/away' }]);
  });

  test('moves the launcher to where it was dropped', async () => {
    const app = await launchFixture('workbench');
    const { id } = app.node('.mlm-assistant-launcher');
    // The first two numbers after the id are the position, which returns as the style's `left` and
    // `top`. The 9 is the sequence number, which the next tree carries.
    await app.call('__launcherDrop', id, 20, 30, { x: 100, y: 500, width: 166, height: 48 }, 9, false);
    expect(app.node('.mlm-assistant-launcher').attrs.style).toBe('left:20px;top:30px');
    expect(app.tree).toMatchObject({ sequence: 9 });
  });

  test('sends an empty root when disposed of, and never gives an id twice', async () => {
    const app = await launchFixture('workbench');
    // This id belongs to a tree that is gone by the time it is used. The late event must hit
    // nothing, which holds because the new button gets a higher id instead of the old one.
    const before = app.node('#open').id;
    await app.call('__dispose');
    expect(app.tree).toMatchObject({ id: 1, children: [] });

    await app.call('__start');
    await app.call('__event', before, 'onClick');
    expect(app.node('#open').id).toBeGreaterThan(before);
    expect(JSON.parse(String(await app.call('__tree')))).toEqual(app.tree);
  });
});

describe('the identity page', () => {
  // The end anchor keeps requests to `/identity/check` out of the counts and the replaced answers.
  const IDENTITY = /GET \S*\/identity$/;
  const binding = {
    scopeId: 's1',
    scope: { label: '租户甲', type: 'tenant' },
    roles: ['OWNER', 'FINANCE'],
    revision: 3,
    permissions: ['*', 'project.manage'],
    projects: [{ id: 'p1', label: '一号项目' }],
    applications: [],
  };

  // The answer added last is the one that counts, so calling this again changes the account under
  // an open page.
  function answerAs(app: AppDriver, userId: string): void {
    app.network.intercept(IDENTITY, () => Response.json({ userId, displayName: '张三', bindings: [binding] }));
  }

  async function openIdentityPage(): Promise<AppDriver> {
    const app = await launchFixture('workbench');
    answerAs(app, 'u1');
    await app.call('__identity');
    return app;
  }

  test('shows the bindings and checks a permission', async () => {
    const app = await openIdentityPage();
    expect(app.texts('.identity-card > p')).toEqual(['角色：OWNER / FINANCE', '项目：一号项目', '卡商应用：未登记']);
    // `*` is held by the user but is not offered as a choice, while `READ` is offered without
    // being in the binding.
    expect(app.field('权限').options?.map(({ value }) => value)).toEqual(['project.manage', 'READ']);

    const stopGranting = app.network.intercept('/identity/check', () => Response.json({ allowed: true }));
    await app.fill('项目', 'p1');
    await app.click('校验此权限');
    expect(app.network.requests('POST')[0]?.json).toEqual({
      scopeId: 's1',
      permission: 'project.manage',
      projectId: 'p1',
    });
    expect(app.text('.form-error')).toBe('权限校验通过；未执行业务操作。');

    // Withdraws the replaced answer, so the next check goes to the server behind it, which does
    // not grant the permission.
    stopGranting();
    await app.click('校验此权限');
    expect(app.text('.form-error')).toBe('当前角色没有该权限');
  });

  test.each([
    ['another user', (app: AppDriver) => answerAs(app, 'u2'), ''],
    [
      'a 401 that is not JSON',
      (app: AppDriver) => app.network.intercept(IDENTITY, () => new Response('<html>', { status: 401 })),
      '请登录统一账户',
    ],
  ])('stays invalid after %s, until it is opened anew', async (_, changeAccount, message) => {
    const app = await openIdentityPage();
    changeAccount(app);
    // Thirty seconds leave room for several checks, yet the total below is two: the opening
    // request and the one that found the change. After that the page stops asking.
    await app.advance(30_000);
    expect(app.text()).toContain('账户已变更，请刷新重新连接。');
    expect(app.text('.form-error')).toBe(message);
    expect(app.has('.identity-card')).toBe(false);
    expect(app.network.requests(IDENTITY)).toHaveLength(2);

    // The new account's answer alone does not revive the page; it has to be left and opened again.
    answerAs(app, 'u2');
    await app.click('返回 App');
    await app.call('__identity');
    expect(app.text()).toContain('张三 / u2');
  });

  // Both answers name the same user, so they do not count as a changed account. One has no
  // bindings, the other a binding without any of its fields, and either makes the page fail while
  // drawing.
  test.each([{ userId: 'u1' }, { userId: 'u1', bindings: [{}] }])(
    'reads an answer such as %j anew, or leads back',
    async (answer) => {
      const app = await openIdentityPage();
      app.allowsErrors = true;
      // Calling `mend` uncovers the good answer that `openIdentityPage` put in place. Until then a
      // retry meets the same faulty answer and shows the same message.
      const mend = app.network.intercept(IDENTITY, () => Response.json(answer));
      await app.advance(10_000);
      await app.click('重试');
      expect(app.text()).toContain('服务端返回的数据无法显示');
      mend();
      await app.click('重试');
      expect(app.text('.identity-card h2')).toBe('租户甲');

      // Breaks the page once more to try the other way out, which must work while the answer is
      // still faulty.
      app.network.intercept(IDENTITY, () => Response.json(answer));
      await app.advance(10_000);
      await app.click('返回 App');
      expect(app.text('.brand')).toBe('层级技术模型');
    },
  );

  test('pauses its checks in the background, and checks at once on return', async () => {
    const app = await openIdentityPage();
    await app.call('__foreground', false);
    await app.advance(25_000);
    expect(app.network.requests(IDENTITY)).toHaveLength(1);
    // No time passes after the return, so the second request is made by coming back and not by the
    // timer.
    await app.call('__foreground', true);
    expect(app.network.requests(IDENTITY)).toHaveLength(2);
  });
});
