/*
 * Drives the trading client through money movements and their proofs: bank transfers, daily
 * statements and the return of a trade. Each test opens its own client, acts through the sheets,
 * and then checks what the member reads against balances or against rows altered directly in the
 * exchange database. Such an alteration bypasses the client, so it shows only once a receipt is
 * opened again.
 */
import { describe, expect, test } from 'vitest';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { underFourEyes } from '../requests.ts';
import { cashOf, confirmSheet, isSheetOpen, openClient, requestCount, sheetRows, toastOnConfirm } from './member.ts';

describe('a bank transfer', () => {
  test('is booked, listed and proved by the ledger', async () => {
    const app = await openClient('#/funds');
    await app.click('资金转入');
    expect(await toastOnConfirm(app)).toBe('请输入有效的转账金额');
    await app.fill('转账金额', '30001');
    expect(await toastOnConfirm(app)).toBe('单笔充值最大值不超过 30000 元');
    // A refused amount stays in the form, so the member corrects it instead of starting over.
    expect(app.field('转账金额').value).toBe('30001');

    // The amount is chosen to give a round total: 995,771.56 + 228.44 = 996,000.00, the three
    // figures the receipt shows below.
    await app.fill('转账金额', '228.44');
    expect(await toastOnConfirm(app)).toBe('资金已转入');
    expect(app.text('.bank-card .headline')).toBe('¥996,000.00');

    await app.click('[data-fund-filter="TRANSFER"]');
    expect(app.texts('.fund-flow')[0]).toContain('资金充值+¥228.44');
    await app.click('[data-fund-receipt]');
    expect(app.text('.receipt-status')).toContain('账本哈希校验通过');
    expect(app.texts('#sheet-body .figures strong')).toEqual(['¥995,771.56', '+¥228.44', '¥996,000.00']);
    await confirmSheet(app);

    // Overwriting the stored hash breaks the proof of a deposit that has just verified, so
    // reopening the same receipt must check the ledger again.
    openExchangeDatabase(app).exec(
      "UPDATE asset_ledger_entries SET entry_hash = 'x' WHERE event_type = 'FUND_DEPOSIT'",
    );
    await app.click('[data-fund-receipt]');
    expect(app.text('.receipt-status.invalid')).toContain('账本校验异常');
    expect(app.text('.receipt-entry')).toContain('链路异常');
  });

  test('goes in the direction last chosen, and is not offered again when the reload fails', async () => {
    const app = await openClient('#/funds');
    const cashBefore = cashOf(app);
    await app.click('资金转入');
    // The sheet was opened for a transfer in; the switch to direction 2 has to win, which the
    // balance falling by 100 confirms.
    await app.click('[data-transfer-direction="2"]');
    await app.fill('转账金额', '100');
    // Only statements that mention this table fail, so the transfer itself is booked while the
    // reload after it breaks. The failure is lifted before the balance and the list are read.
    const mend = app.host.fail('sqlQuery', ({ sql }) => sql.includes('auction_activities'));
    await confirmSheet(app);
    mend();

    // A sheet still open here would invite the member to send the same 100 twice.
    expect(isSheetOpen(app)).toBe(false);
    expect(cashOf(app)).toBeCloseTo(cashBefore - 100);
    await app.click('充值提现');
    expect(app.texts('.fund-transfer')[0]).toContain('-¥100.00');
  });

  test('can be started from the home view', async () => {
    const app = await openClient();
    await app.click('银商转账');
    await app.fill('转账金额', '1');
    expect(await toastOnConfirm(app)).toBe('资金已转入');
    expect(requestCount(app, '/332251.htm')).toBe(0);
  });
});

test('the snapshot needs no request, and a closed day is verified each time it is opened', async () => {
  const app = await openClient('#/statements');
  await app.click('[data-statement-preview]');
  expect(app.text('#sheet-title')).toBe('2026-03-11 当日快照');
  expect(sheetRows(app).快照编号).toBe('PREVIEW-20260311-DEMO1001');
  expect(requestCount(app, '/api/mobile/statements/receipt')).toBe(0);
  await confirmSheet(app);

  underFourEyes(app, 'POST /api/admin/settlements/close');
  await app.click('[data-refresh]');
  await app.click('[data-statement-receipt]');
  expect(app.text('.receipt-status')).toContain('客户日结单验签通过');
  await confirmSheet(app);

  // The card keeps the verified mark it was loaded with, while the receipt sets the stored hash
  // beside a freshly computed one of 64 hex digits.
  openExchangeDatabase(app).exec("UPDATE settlement_statements SET payload_hash = 'altered'");
  await app.click('[data-statement-receipt]');
  expect(app.text('.statement-card')).toContain('✓ 已验签');
  expect(app.text('.receipt-status.invalid')).toContain('客户日结单校验异常');
  expect(app.texts('.hash-line code')).toEqual(['altered', expect.stringMatching(/^[0-9a-f]{64}$/)]);
});

test('a trade is returned whole, once the rule is accepted, and its refund is proved', async () => {
  const app = await openClient('#/returns');
  const cashBefore = cashOf(app);
  await app.click('申请退货');
  expect(sheetRows(app)).toMatchObject({ 退款总额: '¥774.00', 服务费: '-¥2.32', 预计到账: '¥771.68' });
  expect(await toastOnConfirm(app)).toBe('请先确认整笔退货及即时退款规则');

  // Without this tick the confirmation above was refused. With it, the net amount is credited:
  // 774.00 - 2.32 = 771.68.
  await app.check('#return-confirm-check');
  expect(await toastOnConfirm(app)).toBe('退货退款已完成');
  expect(cashOf(app)).toBeCloseTo(cashBefore + 771.68);

  await app.click('查看退款凭证');
  expect(app.text('.receipt-status')).toContain('退款账本校验通过');
  expect(app.texts('#sheet-body .figures strong')).toEqual(['¥774.00', '-¥2.32', '¥771.68']);
});
