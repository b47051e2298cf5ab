/*
 * Follows high-risk requests through their review: an operator files one, and a reviewer approves,
 * executes or rejects it in the console. Most tests start from a helper that files the request by
 * a direct call while the reviewer is already on screen, then refreshes and opens the dialog.
 * Outcomes are checked twice where it matters, in the toast and table on screen and in the state
 * the backend answers.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { toastOf } from '../journeys.ts';
import { callAs } from '../requests.ts';
import { isDisabled, launchAs, openView, rowsOf, signIn, submitForm } from './console.ts';

const NEW_ACCOUNT = { fundAccount: 'FOUREYES1', userName: '四眼测试', balance: '1234.50' };

/**
 * Asks the backend as an auditor, so the answer does not depend on what the signed-in role sees on
 * screen.
 */
const hasNewAccount = (app: AppDriver) =>
  callAs(app, 'AUDITOR', 'GET /api/admin/state').accounts.some((row) => row.fund_account === NEW_ACCOUNT.fundAccount);

/**
 * Ticks the confirmation box before pressing the button; a test of the unconfirmed case has to
 * click the button directly.
 */
async function decide(app: AppDriver, button: string): Promise<string> {
  await app.check('#approval-confirm');
  await app.click(button);
  return toastOf(app);
}

async function openFiledRequest(tamper?: (app: AppDriver) => void): Promise<AppDriver> {
  const app = await launchAs('REVIEWER', 'system');
  callAs(app, 'OPERATOR', 'POST /api/admin/accounts', { body: NEW_ACCOUNT });
  // Tampering comes after the filing, so that there is a row to alter, and before the refresh, so
  // that the dialog opens on the altered data.
  tamper?.(app);
  await app.click('刷新数据');
  await app.click('查看并复核');
  return app;
}

test("a reviewer approves and executes an operator's request from the workbench", async () => {
  const app = await launchAs('OPERATOR', 'accounts');
  await app.click('[data-action="account"]');
  await submitForm(app, NEW_ACCOUNT);
  await openView(app, 'system');
  expect(app.text('#approval-count')).toBe('1 条待处理');
  // The operator sees that a request is waiting but is offered no way to review it.
  expect(app.has('[data-review-request]')).toBe(false);

  await signIn(app, 'REVIEWER', 'dashboard');
  await app.click('待复核：账户资金调整');
  expect(app.text('#approval-dialog-title')).toBe('复核 · 账户资金调整');
  expect(JSON.parse(app.text('#approval-payload'))).toMatchObject(NEW_ACCOUNT);
  // Pressed without the confirmation box, so the request must be refused and the account must not
  // yet exist.
  await app.click('批准并执行');
  expect(toastOf(app)).toBe('请先确认已完成四项复核检查');
  expect(hasNewAccount(app)).toBe(false);

  expect(await decide(app, '批准并执行')).toBe('高风险操作已复核并执行成功');
  expect(hasNewAccount(app)).toBe(true);
  expect(app.has('dialog, [data-workbench-approval]')).toBe(false);
});

test('an approval without execution is taken up again with its stored note', async () => {
  const app = await openFiledRequest();
  expect(await decide(app, '仅批准')).toBe('复核申请已批准，等待执行');
  expect(hasNewAccount(app)).toBe(false);

  await app.click('查看并执行');
  expect(app.texts('#approval-dialog .dialog-foot button')).toEqual(['执行已批准操作']);
  expect(app.field('#approval-note').value).toBe('证据核验通过');
  // The stored note comes back but the confirmation does not: executing needs a fresh tick.
  expect(app.field('#approval-confirm').checked).toBeFalsy();
  await decide(app, '执行已批准操作');
  expect(rowsOf(app, 'approval-table')[0]).toContain('已执行');
  expect(app.text('#approval-count')).toBe('0 条待处理');
});

test('a request that waits behind a hundred newer ones is still listed and decided', async () => {
  const app = await openFiledRequest((launched) => {
    // The numbers run from 1 to 100 and are joined with the table, so each existing request is
    // copied a hundred times under new request numbers. The copies are already rejected, which is
    // why the pending count stays at 1.
    openExchangeDatabase(launched).exec(`
      WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 100)
      INSERT INTO admin_approval_requests (
        request_no, action, target, payload_json, payload_hash, status, requested_by, requested_at)
      SELECT 'LATER' || n, action, target, payload_json, payload_hash, 'REJECTED', requested_by, '2026-03-12'
      FROM admin_approval_requests, numbers`);
  });
  expect(app.text('#approval-count')).toBe('1 条待处理');
  expect(await decide(app, '批准并执行')).toBe('高风险操作已复核并执行成功');
  expect(hasNewAccount(app)).toBe(true);
});

test('a rejection needs its reason', async () => {
  const app = await openFiledRequest();
  // Blanks alone count as no reason.
  await app.fill('#approval-note', '  ');
  expect(await decide(app, '驳回申请')).toBe('驳回申请必须填写复核原因');
  await app.fill('#approval-note', '金额没有依据');
  expect(await decide(app, '驳回申请')).toBe('复核申请已驳回并记录意见');
  expect(rowsOf(app, 'approval-table')[0]).toContain('已驳回');
});

test('an altered request cannot be approved, before or after a refused rejection', async () => {
  const app = await openFiledRequest((launched) => {
    // The target changes while the stored payload hash stays, so the two no longer agree.
    openExchangeDatabase(launched).exec("UPDATE admin_approval_requests SET target = 'SOMEONE-ELSE'");
  });
  const disabled = () => ['驳回申请', '仅批准', '批准并执行'].map((button) => isDisabled(app, button));
  expect(app.text('#approval-integrity.integrity-error')).toBe('✕ 载荷完整性异常');
  expect(disabled()).toEqual([false, true, true]);

  await app.fill('#approval-note', '载荷被改动');
  expect(await decide(app, '驳回申请')).toBe('复核申请载荷哈希不一致');
  // The buttons are read again after the refusal: approval must stay blocked, and the typed note
  // must not be lost.
  expect(disabled()).toEqual([false, true, true]);
  expect(app.field('#approval-note').value).toBe('载荷被改动');
});
