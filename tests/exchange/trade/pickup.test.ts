/*
 * Covers physical pickup of a holding: applying for it, revoking the application and tracking the
 * shipment. Form errors are provoked one after another in the same open sheet, so each corrected
 * field uncovers the next complaint.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { openClient, toastOnConfirm } from './member.ts';

async function openApplication(): Promise<AppDriver> {
  const app = await openClient('#/pickup');
  await app.click('[data-apply-pickup="DDD"]');
  return app;
}

/**
 * Gives undefined when no application is stored, which is why the caller falls back to an empty
 * object.
 */
const storedApplication = (app: AppDriver) =>
  openExchangeDatabase(app).prepare("SELECT * FROM pickup_applications WHERE stock_code = 'DDD'").get();

test('a self pickup needs an identity number, and can be revoked with a reason', async () => {
  const app = await openApplication();
  await app.fill('提货数量', '206');
  expect(await toastOnConfirm(app)).toBe('提货数量应为 1-205 份');
  // The fraction passes the quantity check and is dropped: the complaint moves on to the identity
  // number, and the record later says 2.
  await app.fill('提货数量', '2.7');
  expect(await toastOnConfirm(app)).toBe('请输入有效的 18 位身份证号');
  // A lower-case x is accepted as the last of the 18 characters.
  await app.fill('身份证号', '31011519900101123x');
  expect(await toastOnConfirm(app)).toBe('提货申请已提交');
  expect(app.texts('.pickup-record')[0]).toMatch(/待审核.*长城.*2 份.*仓库自提.*2026-03-12/);

  await app.click('撤销申请');
  await app.fill('撤销原因', 'OTHER');
  await app.fill('原因说明', '好');
  expect(await toastOnConfirm(app)).toBe('撤销原因至少需要 2 个字符');
  // Choosing a listed reason needs no explanation of its own, and its text is what gets stored.
  await app.fill('撤销原因', '提货数量需要调整');
  expect(await toastOnConfirm(app)).toBe('提货申请已撤销，2 份持仓已恢复可用');
  expect(app.has('[data-cancel-pickup]')).toBe(false);
  expect(Object.values(storedApplication(app) ?? {}).join()).toContain('提货数量需要调整');
});

test('a delivery goes to the chosen address and its contact', async () => {
  const app = await openApplication();
  await app.fill('联系人', '别人');
  await app.click('物流配送');
  expect(app.has('#pickup-id-card')).toBe(false);
  // The name typed before the switch gives way to the contact of the preselected address.
  expect(app.field('联系人').value).toBe('林先生');

  await app.fill('#pickup-address', '测试收货人');
  expect(await toastOnConfirm(app)).toBe('提货申请已提交');
  expect(app.texts('.pickup-record')[0]).toMatch(/物流配送.*测试收货人 · 13900001001浙江省杭州市/);
});

test('a shipment is tracked from its newest event', async () => {
  const app = await openClient('#/pickup');
  await app.click('提货记录');
  await app.click('运输中');
  expect(app.text('#sheet-title')).toBe('本地顺丰演示');
  expect(app.text('.tracking-events .current')).toContain('快件已到达上海转运中心');
});
