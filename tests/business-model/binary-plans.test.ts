/*
 * Takes versions of a binary plan through the screen, from a preset over validation, trial run and
 * double approval to activation. The steps build on each other, so the order of the clicks
 * matters. The second test looks at a tap during a running action and at failures around a trial
 * run.
 */
import { expect, test } from 'vitest';
import { approveByTwo, currentSteps, errorOf, noticeOf, offers, openPlans, submit } from './plan-steps.ts';
import { API_ROOT, clickInTurn, DEMO, lastBody, refusal } from './steps.ts';

/**
 * The `$` keeps out longer addresses, such as those that go on with the id of a version.
 */
const CREATION = new RegExp(`^POST .*${API_ROOT}/binary/plan-versions$`);
const SCOPE = { tenantId: 'tenant_demo', projectId: 'project_binary' };

test('a binary version goes from a preset to active', async () => {
  const app = await openPlans(DEMO.binary);
  await app.click('基础两级');
  // The rank takes its thresholds along, so the second rank now asks for less than the first,
  // which blocks the draft until it is moved back.
  await app.click('上移高级经理');
  expect(app.text('.reward-designer [role="alert"]')).toContain('第 2 管理职级的资格门槛不能低于上一职级');
  expect(app.isDisabled('创建制度草稿')).toBe(true);
  await app.click('下移高级经理');
  await app.click('删除高级经理第 1 管理代');
  await app.click('添加一代');
  expect(app.text()).toContain('Model Spec 建议 2 代，当前制度版本将冻结为 3 代。');
  // The rate is typed in percent and sent in basis points, so 0.07 becomes 7. The code ` a1` is
  // sent trimmed and in capitals.
  await submit(app, { '第 3 培育代比例': '0.07', '第 1 级职级代码': ' a1' }, '创建制度草稿');
  expect(lastBody(app, CREATION)).toMatchObject({
    ...SCOPE,
    name: '二叉网络基础制度',
    validFrom: '2026-03-11T00:00:00.000Z',
    pairingRateBps: 1000,
    directSponsorRateBps: 800,
    cultivationGenerationRatesBps: [500, 200, 7],
    managementRanks: [
      { code: 'A1', order: 1, personalPvMin: 100, managementGenerationRatesBps: [500] },
      { code: 'M2', order: 2, teamPairingMinorMin: 50_000, managementGenerationRatesBps: [300] },
    ],
  });
  expect(noticeOf(app)).toBe('制度 v1 已创建，下一步请执行规则验证');
  expect(app.field('制度名称').value).toBe('二叉网络基础制度（新版本）');

  await app.click('验证规则');
  await app.click('运行试算');
  // The last day counts in full, up to its final millisecond.
  expect(lastBody(app, '/simulate')).toEqual({
    ...SCOPE,
    periodStart: '2026-03-11T00:00:00.000Z',
    periodEnd: '2026-03-18T23:59:59.999Z',
  });
  // The root pairs 2,000 BV, and the left child 600.
  expect(app.text('.gate.passed')).toContain('碰对基础2,600');
  // One day later the gate fails, although the run before had passed it, and the submission is no
  // longer offered. Going back to the 11th opens it again.
  await submit(app, { 开始日: '2026-03-12' }, '运行试算');
  expect(app.text('.gate')).toContain('闸门未通过');
  expect(offers(app, '提交双审')).toBe(false);

  await submit(app, { 开始日: '2026-03-11' }, '运行试算');
  await app.click('提交双审');
  expect(currentSteps(app)).toEqual(['财务与合规双审']);

  await approveByTwo(app, DEMO.binary);
  await app.click('激活制度');
  expect(noticeOf(app)).toBe('制度版本已经激活生效');
  expect(app.text('.version-counts')).toBe('1 历史版本1 生效版本0 待双审');
});

test('one action runs at a time, and it ends on the version that it began with', async () => {
  const app = await openPlans(DEMO.binary);
  // Two drafts are needed, so that there is a v1 to tap while v2 is being validated.
  await clickInTurn(app, '创建制度草稿', '创建制度草稿');
  const release = app.network.hold('/validate');
  await app.click('验证规则');
  expect(app.isDisabled('验证中…') && app.isDisabled('创建制度草稿')).toBe(true);
  await app.click({ css: '.version-entry', text: 'v1' });
  release();
  await app.settle();
  // The tap on v1 fell into the running validation, and v2 is still the selected version when it
  // ends.
  expect(app.text('.version-entry.selected')).toMatch(/^v2.*已验证$/);

  await submit(app, { 结束日: '' }, '运行试算');
  expect(errorOf(app)).toBe('日期无效，请重新选择');

  app.network.intercept('/binary/plan-approvals', () => refusal('审批记录暂不可用'));
  await submit(app, { 结束日: '2026-03-12' }, '运行试算');
  // The trial run itself succeeded and only the reading of the approvals failed, so the notice and
  // the error stand side by side.
  expect([errorOf(app), noticeOf(app)]).toEqual(['审批记录暂不可用', '沙箱试算已完成；正式账本未写入']);
});
