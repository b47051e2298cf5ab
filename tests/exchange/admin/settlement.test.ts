/*
 * Follows a business day from trial statements through its close to a demo reset, and checks what
 * the settlement view shows at each stage. Closing and resetting need a second person: the page
 * files the request, and a reviewer approves and executes it through the API. Tampering is done
 * directly in the database, behind the page's back, so that verification has something to find.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { lastDownload, toastOf } from '../journeys.ts';
import { callAs } from '../requests.ts';
import { confirm, launchAs, openView, rowsOf } from './console.ts';

/**
 * One text for each statement row, so its length also tells how many accounts are listed.
 */
const integrityOf = (app: AppDriver) => app.texts('#settlement-statement-table [data-label="完整性"]');

/** Asks with one of the system panel's buttons, and has a reviewer carry the request out. */
async function requestAndExecute(app: AppDriver, button: string): Promise<void> {
  await app.click(button);
  // The toast ends in the request number. Splitting at the prefix gives an empty piece and the
  // number, and the slice keeps the number as the only path parameter.
  const params = (await confirm(app)).split('申请已提交：').slice(1);
  callAs(app, 'REVIEWER', 'POST /api/admin/approvals/:requestNo/approve', { params, body: { note: '核对无误' } });
  callAs(app, 'REVIEWER', 'POST /api/admin/approvals/:requestNo/execute', { params, body: {} });
  // The API calls go round the page, which learns of the result only by loading again.
  await app.click('#refresh-button');
}

test('the open day is a trial that can be searched but neither verified nor exported', async () => {
  const app = await launchAs('REVIEWER', 'settlement');
  expect(integrityOf(app)).toEqual(Array(4).fill('待收市固化'));
  expect(app.has('[data-verify-statement]')).toBe(false);
  expect(app.node('#settlement-export-button').attrs).toHaveProperty('disabled');

  // The search ignores the leading space and the case.
  await app.type('#settlement-statement-search', ' demosell2');
  await app.click('[data-statement-detail]');
  // The opened statement stays although its row is filtered out.
  await app.type('#settlement-statement-search', 'nobody');
  expect(app.text('#settlement-statement-count')).toBe('0 / 4 户日结单');
  expect(app.text('#settlement-statement-detail')).toMatch(/DEMOSELL2动态试算.*试算摘要/);
});

test('a closed day has four statements that verify, and gives away the altered ones', async () => {
  const app = await launchAs('OPERATOR', 'system');
  await app.click('执行日终对账');
  expect(toastOf(app)).toBe('日终对账通过');
  expect(rowsOf(app, 'reconciliation-table')).toEqual([expect.stringMatching(/^20260311.*通过/)]);

  await requestAndExecute(app, '申请业务日收市');
  // A second request is answered at once by a toast, with no confirmation.
  await app.click('申请业务日收市');
  expect(toastOf(app)).toBe('业务日 2026-03-11 已经收市');
  await app.click('导出 4 户 CSV');
  expect(lastDownload(app).name).toMatch(/^\w+-客户日结单\.csv$/);

  await app.click('[data-view-settlement]');
  expect(app.text('#settlement-center-audit')).toMatch(/^批次与日结单一致20260311.*已验签 4 户 · 异常 0 户/);
  expect(integrityOf(app)).toEqual(Array(4).fill('哈希有效'));
  expect(app.text('#settlement-refresh-button')).toBe('重新核验');

  // One payload stays valid JSON with a changed amount, the other cannot be parsed. Both must
  // count as altered, which leaves 2 of 4 verified.
  openExchangeDatabase(app).exec(`
    UPDATE settlement_statements SET payload_json = json_set(payload_json, '$.account.cash_available', 1)
    WHERE fund_account = 'DEMO1001';
    UPDATE settlement_statements SET payload_json = 'unreadable' WHERE fund_account = 'DEMOSELL2'`);
  await app.click('[data-verify-statement]');
  expect(app.text('#toast.error')).toMatch(/^日结单 \S+ 验签失败，正式结算批次已重新核验$/);
  expect(integrityOf(app).filter((text) => text === '内容异常')).toHaveLength(2);
  expect(app.text('#settlement-center-audit')).toMatch(/^\d+ 项结算异常.*已验签 2 户 · 异常 2 户/);
  expect(app.text('#settlement-statement-detail')).toContain('DEMO1001内容已被篡改');
});

test('a demo reset that removes the shown batch brings the trial back', async () => {
  const app = await launchAs('OPERATOR', 'system');
  await requestAndExecute(app, '申请业务日收市');
  // Visiting the view first makes the closed batch the shown one, so the reset removes a batch
  // that is still selected.
  await app.click('[data-view-settlement]');
  await openView(app, 'system');
  await requestAndExecute(app, '恢复演示数据');
  expect(toastOf(app)).toBe('数据已刷新');

  await openView(app, 'settlement');
  expect(app.field('#settlement-batch').value).toBe('PREVIEW');
  expect(app.text('#settlement-mode-label')).toBe('收市前动态试算');
});
