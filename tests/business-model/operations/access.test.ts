/*
 * Drives the members page, the audit page and the read-only views of the back office through the
 * whole app, with some server answers held, replaced or refused. Each test opens a page as one
 * member, acts through visible labels, and then judges both what the screen shows and which
 * requests went out. Counting requests matters as much as the texts, because several rules here
 * are about reads that must happen again or must not happen at all. A replaced or held answer has
 * to be set up before the step that triggers the request.
 */
import { expect, test } from 'vitest';
import {
  continueAs,
  DEMO,
  lastBody,
  openAt,
  openPage,
  openProjectPage,
  openWorkbench,
  refusal,
  switchUser,
} from '../steps.ts';
import { buttons, message, perform, rows, serve } from './desk-steps.ts';

/**
 * The closing `$` counts only a URL that ends with the tenant, so a members read that carries
 * further parameters is not mistaken for this one.
 */
const tenantDirectory = /GET .*access\/members\?tenantId=tenant_demo$/;

test('a member is added to the project, the shell reads its members again, and the audit trail has it', async () => {
  const app = await openWorkbench();
  const answerFirstTrail = app.network.hold('security-audit');
  await openProjectPage(app, DEMO.channel, '成员与角色');
  expect(app.texts('.role-picker button')).not.toContain('租户管理员');
  // An issuer without a subject keeps the button disabled. The malformed address "shen" does not:
  // it is reported only once the button is pressed.
  await app.fillAll({ 成员姓名: '沈青', 成员邮箱: 'shen', 'OIDC Issuer': ' https://id.example.com ' });
  expect(app.isDisabled('添加成员')).toBe(true);
  await app.fill('OIDC Subject', 'shen-1');
  await app.click({ text: '制度运营', within: '.role-picker' });
  await perform(app, '添加成员', '邮箱格式无效');
  // The refused add left the directory alone: the single read is the one made on opening.
  expect(app.network.requests(tenantDirectory)).toHaveLength(1);

  await app.fill('成员邮箱', 'shen@example.com');
  // Only the first read of the trail is slow: its empty answer must not replace the newer one.
  const newerTrail = [
    { id: 'e1', action: 'access.members', actorUserId: 'user-lin', createdAt: '2026-03-11T02:00:00.000Z' },
  ];
  const stopServing = serve(app, '/access/security-audit', newerTrail);
  await perform(app, '添加成员', '租户成员和项目权限已保存');
  expect(lastBody(app, /POST .*access\/members/)).toEqual({
    tenantId: 'tenant_demo',
    email: 'shen@example.com',
    displayName: '沈青',
    oidcIssuer: 'https://id.example.com',
    oidcSubject: 'shen-1',
    roles: ['ROLLOUT_OPERATOR', 'GOVERNANCE_OPERATOR'],
    projectScope: 'SELECTED',
    projectIds: ['project_channel'],
  });
  expect(app.network.requests(tenantDirectory)).toHaveLength(2);
  // The driver joins the texts of nested elements without spaces, so the initial 沈 runs into the
  // name 沈青, and the roles into the project count.
  expect(app.texts('.member').at(-1)).toBe('沈沈青shen@example.com · OIDC 已绑定灰度执行 · 制度运营1 个项目');
  expect([app.field('成员姓名').value, app.texts('.role-picker .selected')]).toEqual(['', ['灰度执行']]);
  stopServing();
  answerFirstTrail();
  await app.settle();
  // The late answer to the first read has arrived by now and the newer event must still stand.
  // 02:00 UTC reads as 10:00, so times are shown eight hours ahead of UTC.
  expect(app.text('.audit-events small')).toContain('user-lin · 03/11 10:00');

  await openPage(app, '安全审计');
  // The numeric keys pick single cells of the row, which leaves the time and the other columns
  // unchecked.
  expect(rows(app)).toMatchObject([{ 1: 'user-lin', 2: 'access.members', 4: 'access.members.manage' }]);
});

test.each([
  { when: 'the page is left before the answer', slow: /POST .*access\/members/, leaves: true },
  { when: 'the page is left during a reload that fails', slow: 'access/role', leaves: true },
  { when: 'the reload fails on the open page', slow: 'access/role', leaves: false },
])('the shell reads its members anew when $when', async ({ slow, leaves }) => {
  const app = await openAt(DEMO.channel, '成员与角色');
  await app.fillAll({ 成员姓名: '沈青', 成员邮箱: 'shen@example.com' });
  // A held role read is finally answered with a refusal, whereas a held POST gets the server's own
  // answer on release.
  const release = app.network.hold(slow, slow === 'access/role' ? () => refusal('角色目录维护中') : undefined);
  await app.click('添加成员');
  if (leaves) await openPage(app, '运营总览');
  release();
  await app.settle();
  // One read belongs to the opening and one to the successful add. The second must come even if
  // the page that asked for it is gone or its own reload failed.
  expect(app.network.requests(tenantDirectory)).toHaveLength(2);
  if (leaves) return;
  // The add itself succeeded, so its message stays above the reload's error and the form is
  // emptied.
  expect([message(app), app.field('成员姓名').value]).toEqual(['租户成员和项目权限已保存\n角色目录维护中', '']);
});

test('the access page lists the last 30 events and the audit page all; a failed trail leaves the directory', async () => {
  const app = await openWorkbench();
  // The index runs from 0 to 44, which gives minutes 10 to 54: always two digits and a valid time.
  // The events are served oldest first, yet action-44 must be listed first.
  const events = Array.from({ length: 45 }, (_, index) => ({
    id: `e${index}`,
    action: `action-${index}`,
    createdAt: `2026-03-01T00:${10 + index}:00.000Z`,
  }));
  serve(app, '/access/security-audit', events);
  await openProjectPage(app, DEMO.health, '成员与角色');
  const listed = app.texts('.audit-events strong');
  // The chip counts all 45 events although the list stops at 30.
  expect([listed.length, listed[0], app.texts('.card-header .chip').at(-1)]).toEqual([30, 'action-44', '45']);
  await openPage(app, '安全审计');
  expect([rows(app).length, rows(app)[0]?.[2]]).toEqual([45, 'action-44']);

  app.network.intercept('security-audit', () => refusal('审计库不可用'));
  await perform(app, '刷新', '审计库不可用');
  // A refresh that fails keeps the rows read before.
  expect(rows(app)).toHaveLength(45);
  await openPage(app, '成员与角色');
  expect([message(app), app.all('.member').length]).toEqual(['审计库不可用', 5]);
});

test('a member without permissions sees only lists, and nothing is read that needs one', async () => {
  const app = await openAt(DEMO.channel, '制度版本');
  await app.click('创建版本');
  const pages = {
    [DEMO.channel]: ['制度版本', '渠道伙伴', '区域授权', '项目报备', '项目报价', '返利与 MDF'],
    [DEMO.merchant]: ['制度版本', '商户拓展', '交易分账', '积分负债', '风控与退款'],
    [DEMO.binary]: ['推荐关系', '安置关系', '订单', '结算与对账', '成员与角色'],
  };
  for (const [project, titles] of Object.entries(pages)) {
    await switchUser(app, 'user-he');
    await openProjectPage(app, project, '运营总览');
    for (const title of titles) {
      await openPage(app, title);
      const offered = buttons(app).filter((label) => label !== '刷新');
      // The title is part of the compared value so that a failure names the page it happened on.
      expect([title, offered, message(app), app.has('.form-grid')]).toEqual([title, [], '', false]);
    }
  }
  expect(app.network.requests('reconciliation-runs')).toEqual([]);

  // The count so far is the baseline; the two pages opened next as user-xu must not add to it.
  const auditReads = app.network.requests('security-audit').length;
  await continueAs(app, 'user-xu', DEMO.binary, '成员与角色');
  expect(app.text()).toContain('需审计权限');
  await openPage(app, '安全审计');
  expect(app.text()).toContain('当前角色无权查看安全审计日志');
  expect(app.network.requests('security-audit')).toHaveLength(auditReads);
});
