/*
 * Follows a provider organisation from its founding through invitations, two-person approval and
 * role changes to the removal of a member, and checks how its page copes with late or failed
 * answers. Tests begin with claimedOrganization, which leaves the demo provider signed in as
 * owner. The admit helper has the owner issue a link and the invited user accept it, so whoever
 * was admitted last is the one acting afterwards. A test that needs the owner again has to switch
 * back with openAs.
 */
import { expect, test } from 'vitest';
import type { UserId } from '#launcher/platform/context.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { callService, DEMO_PROVIDER, followAs, OPERATOR, openAs, openCard, refusal } from './steps.ts';
import { completeLaunchChecks, factOf, shownOnce } from './team-steps.ts';

const PAGE = '/provider/organization';

async function claimedOrganization(): Promise<AppDriver> {
  const app = await openCard('/provider/organization', DEMO_PROVIDER);
  await app.click('建立组织边界');
  return app;
}

/**
 * Returns the link on show right after the click. If the answer is still held back, the link is
 * not there yet and the caller has to read it later with shownOnce.
 */
async function invite(app: AppDriver, email: string, role: string): Promise<string> {
  await app.fill('受邀成员邮箱', email);
  await app.fill('受邀成员角色', role);
  await app.click('生成邀请');
  return shownOnce(app);
}

/** Leaves the new member signed in, on the organisation page. */
async function admit(app: AppDriver, user: UserId, role: string): Promise<void> {
  await openAs(app, DEMO_PROVIDER, PAGE);
  await followAs(app, user, await invite(app, `${user.replace('user-', '')}@ixu.example`, role));
  await app.click(`确认以 ${role} 身份加入`);
  await app.click('进入组织空间');
}

test('an invited admin approves what the owner cannot, and the platform then admits the provider', async () => {
  const app = await claimedOrganization();
  expect(app.isDisabled('完成六项检查后申请')).toBe(true);
  await completeLaunchChecks(app);
  await app.click('组织空间');
  await app.click('提交上线审批');
  expect(factOf(app, '上线状态')).toBe('待双人审批');
  // The person who applied may withdraw the request but gets no approve button. The direct call
  // below must fail as well, so the rule does not rest on a hidden button.
  expect(app.texts('.pending-approval button')).toEqual(['撤销申请']);
  const approval = { method: 'PATCH', body: { decision: 'approved' } };
  expect((await callService(app, 'production-requests/request-0001', approval)).status).toBe(403);

  await admit(app, 'user-chen', 'viewer');
  expect(app.text('.pending-approval')).toContain('只有Owner或Admin可审批');
  expect(app.has('.member-invite, .member-panel button')).toBe(false);
  // callService acts as whoever is signed in, here the viewer, so this 403 covers a second reason
  // for refusal: the role instead of being the applicant.
  expect((await callService(app, 'production-requests/request-0001', approval)).status).toBe(403);

  await admit(app, 'user-zhou', 'admin');
  await app.click('批准');
  expect(factOf(app, '上线状态')).toBe('已批准');
  // The newest audit entry comes first, so index 0 is the approval just given.
  expect(app.texts('.audit-panel li')[0]).toContain('批准生产上线zhou@ixu.example');

  await openAs(app, OPERATOR, '/platform');
  await app.click('审核这一步');
  await app.fill('写下判断依据', '检查与审批齐全');
  await app.click('确认推进到「正式通过」');
  expect(app.text('.provider-review-card.health-ready')).toContain('已进入正式连接目录');
});

test('only the owner changes roles, an admin may remove, and a removed member loses the organisation', async () => {
  const app = await claimedOrganization();
  await admit(app, 'user-chen', 'developer');
  await admit(app, 'user-zhou', 'admin');
  expect(app.has('.person select')).toBe(false);
  // Three people belong to the organisation, yet the admin sees one remove button. The click
  // further down shows that it belongs to user-chen, so neither the owner nor the admin's own row
  // offers it.
  expect(app.texts('.person button')).toEqual(['移除']);
  expect(app.field('受邀成员角色').options?.map(({ label }) => label)).toEqual(['Developer', 'Viewer']);

  await openAs(app, DEMO_PROVIDER, PAGE);
  const roleList = '修改 陈曦 的角色';
  // With no message in the refusal the page falls back to its own text, and the list must return
  // to the stored role instead of showing the rejected choice.
  const restore = app.network.intercept('PATCH', refusal(403));
  await app.fill(roleList, 'viewer');
  expect([app.text('.organization-error'), app.field(roleList).value]).toEqual(['角色更新失败', 'developer']);
  restore();
  await app.fill(roleList, 'viewer');
  expect(app.field(roleList).value).toBe('viewer');

  await openAs(app, 'user-zhou', PAGE);
  await app.click('移除');
  expect(factOf(app, '组织成员')).toBe('2');
  await openAs(app, 'user-chen', PAGE);
  expect(app.text('.sandbox-empty')).toContain('先建立一份卡商申请。');
});

test('the link outlives a switch of application, but not a revocation', async () => {
  const app = await claimedOrganization();
  // Holds the invitation's answer until another application is selected, so the result of invite
  // is of no use here and the link is read after the release.
  const release = app.network.hold('POST');
  await invite(app, 'xu@ixu.example', 'viewer');
  await app.fill('当前卡商申请', 'Nimbus');
  release();
  await app.settle();
  expect(app.text('.organization-notice')).toBe('✓ 邀请链接已生成，仅显示这一次。');
  const link = shownOnce(app);
  await app.fill('当前卡商申请', 'Harbor');
  expect(shownOnce(app)).toBe(link);
  // When the clipboard refuses, the link is still on the page, so the notice asks for copying by
  // hand.
  app.host.fail('clipboard');
  await app.click('复制链接');
  expect(app.text('.organization-notice')).toBe('✓ 请手动复制邀请链接。');

  await app.click('撤销');
  expect(shownOnce(app)).toBe('');
  await followAs(app, 'user-xu', link);
  expect(app.text('.join-error')).toContain('这份邀请已经被撤销');
});

test('a late portal of another application is dropped, and a failed reload clears the portal', async () => {
  const app = await claimedOrganization();
  await app.fill('当前卡商申请', 'Nimbus');
  // Harbor's portal is requested, held, and released after the return to Nimbus. Its answer
  // therefore arrives last and must not overwrite the current selection.
  const release = app.network.hold('portal?applicationId=application-0003');
  await app.fill('当前卡商申请', 'Harbor');
  await app.fill('当前卡商申请', 'Nimbus');
  release();
  await app.settle();
  expect(app.text('.organization-bootstrap')).toContain('Nimbus。');

  // Claiming succeeds but the reload after it brings no data. Success notice and load error then
  // stand side by side, and the outdated portal is removed.
  app.network.intercept('organizations/portal', () => Response.json({ data: null }));
  await app.click('建立组织边界');
  expect(app.has('.organization-bootstrap, .member-panel')).toBe(false);
  expect(app.text('.organization-notice')).toBe('✓ 组织边界已建立，当前身份成为Owner。');
  expect(app.text('.organization-error')).toBe('组织工作台读取失败');
});
