/*
 * Checks the system view: which cards and commands a role gets, the maintenance commands, the
 * receipts of administrative operations and the health lines. Actions go through the page where
 * its behaviour is tested and through the API where only their effect is needed, in which case a
 * refresh follows. The receipt tests rely on a fixed order of operations, because receipts are
 * addressed by their ids and each one is chained to those before it. Damage is written straight
 * into the database to show that the checks notice it.
 */
import { describe, expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { lastDownload, toastOf } from '../journeys.ts';
import { callAs } from '../requests.ts';
import { answerLate, confirm, formField, launchAs, rowsOf, signIn } from './console.ts';

/**
 * Prefixes of table ids, listed for the cards that at least one of the roles below does not get.
 */
const RESTRICTED_CARDS = ['operational-alert', 'request-metric', 'outbox', 'calendar', 'admin-user', 'approval'];

/**
 * Gives the rest of the health line after its label, as 断点 #2 for the receipt chain, or undefined
 * when no line starts with the label.
 */
const healthLine = (app: AppDriver, label: string) =>
  app
    .texts('#system-health > div')
    .find((line) => line.startsWith(label))
    ?.slice(label.length);

test('each role gets its own cards and commands', async () => {
  const app = await launchAs('SUPER_ADMIN', 'system');
  // A function, because the page has to be read again after each sign-in.
  const offered = () => ({
    cards: RESTRICTED_CARDS.filter((card) => app.has(`#${card}-table`)),
    commands: app.all('.system-commands button').length,
  });
  expect(offered()).toEqual({ cards: RESTRICTED_CARDS, commands: 9 });
  expect(app.text('#system-health')).not.toMatch(/异常|断点|离线|undefined/);
  expect(rowsOf(app, 'request-metric-table').length).toBeLessThanOrEqual(20);

  await signIn(app, 'OPERATOR');
  // An operator lacks the administrators' card and one of the nine commands.
  expect(offered()).toEqual({ cards: RESTRICTED_CARDS.filter((card) => card !== 'admin-user'), commands: 8 });
  await signIn(app, 'REVIEWER');
  expect(offered()).toEqual({ cards: ['approval'], commands: 0 });
  await signIn(app, 'AUDITOR');
  expect(offered()).toEqual({ cards: ['operational-alert', 'request-metric'], commands: 0 });
});

test('a backup is made and checked, and a dead event is queued again', async () => {
  const app = await launchAs('SUPER_ADMIN', 'system');
  // Delivery is switched off here, so no event can fail by itself. The dead one is therefore
  // written into the table below.
  await app.click('立即投递集成事件');
  expect(app.text('#toast.error')).toBe('事件投递未执行：DISABLED');

  openExchangeDatabase(app).exec(`
    UPDATE integration_outbox SET status = 'DEAD', last_error = 'HTTP 500'
    WHERE rowid = (SELECT MAX(rowid) FROM integration_outbox)`);
  await app.click('创建数据库备份');
  expect(toastOf(app)).toMatch(/^备份已创建并校验：/);
  await app.click('[data-validate-backup]');
  expect(toastOf(app)).toBe('备份完整性与校验和均正常');

  // The row is found by its retry button, so the match also proves that the button belongs to the
  // dead event.
  expect(app.text('#outbox-table tr:has([data-retry-outbox])')).toMatch(/死信.*HTTP 500/);
  await app.click('[data-retry-outbox]');
  expect(await confirm(app)).toBe('集成事件已重新进入投递队列');
  expect(app.has('[data-retry-outbox]')).toBe(false);
});

test('an added administrator is edited and disabled, and a special day is deleted', async () => {
  const app = await launchAs('SUPER_ADMIN', 'system');
  const user = { username: 'ops-a', role: 'OPERATOR', apiKey: 'a-key-of-its-own' };
  callAs(app, 'SUPER_ADMIN', 'POST /api/admin/users', { body: user });
  callAs(app, 'OPERATOR', 'POST /api/admin/trading-calendar', { body: { businessDate: '2026-10-01', isOpen: false } });
  // Both records were made through the API, so the page does not list them until it loads again.
  await app.click('#refresh-button');

  // Only the added administrator can be edited.
  expect(app.all('[data-edit-admin-user]')).toHaveLength(1);
  await app.click('编辑 / 换密钥');
  expect(formField(app, 'username').value).toBe('ops-a');
  // The edit form has to be closed before the button in the table behind it is used.
  await app.back();
  await app.click('[data-disable-admin-user]');
  expect(await confirm(app)).toBe('管理员已停用');
  expect(app.has('[data-disable-admin-user]')).toBe(false);

  // The day is closed but sets no hours of its own, so the row refers to the global ones.
  expect(app.text('#calendar-table')).toMatch(/^2026-10-01星期四.*休市沿用全局时段/);
  await app.click('[data-delete-trading-day]');
  expect(await confirm(app)).toBe('特殊交易日已删除');
  expect(app.text('#calendar-count')).toBe('0 条特殊日期');
});

describe('the receipt centre', () => {
  /** Leaves three receipts: an operator's success, an operator's refusal, and a reviewer's denial. */
  async function launchWithReceipts(): Promise<AppDriver> {
    // The order below fixes the ids: 1 is the health check, 2 the refused calendar entry, 3 the
    // denied backup.
    const app = await launchAs('OPERATOR', 'system');
    await app.click('运行健康巡检');
    expect(toastOf(app)).toMatch(/^巡检完成：\d+ 条警告$/);
    const body = { businessDate: 'never' };
    // A business date that is no date fails with 400 and still leaves a receipt.
    expect(() => callAs(app, 'OPERATOR', 'POST /api/admin/trading-calendar', { body })).toThrow('400');
    expect(() => callAs(app, 'REVIEWER', 'POST /api/admin/backups')).toThrow('403');
    return app;
  }

  test('shows an operator the own receipts and an auditor all, filtered and exported alike', async () => {
    const app = await launchWithReceipts();
    await app.click('[data-audit-outcome="REJECTED"]');
    expect(app.text('#operation-audit-scope')).toBe('仅本人 · local-operator');
    // The figures cover both of the operator's receipts even while the list is filtered to the
    // rejected one: 2 in all, 1 success, 1 refusal, 0 denials.
    expect(app.texts('#operation-audit-metrics strong')).toEqual(['2', '1', '1', '0']);
    expect(app.has('#operation-audit-actor')).toBe(false);
    await app.click('验签回执');
    expect(app.text('#audit-receipt-error')).toContain('YYYY-MM-DD');
    // The rejected receipt has id 2, so the chain is checked from the first receipt up to it.
    expect(app.text('#audit-receipt-chain-summary')).toBe('已连续校验前 2 条回执，内容与链路一致');
    await app.click('完成查证');

    await signIn(app, 'AUDITOR');
    expect(app.text('#operation-audit-count')).toBe('3 条匹配 · 已载入 3 条');
    await app.fill('#operation-audit-actor', 'local-reviewer');
    // The filter has to hold while half a minute passes on the app's clock.
    await app.advance(30_000);
    expect(rowsOf(app, 'operation-audit-table')).toEqual([expect.stringContaining('鉴权拒绝local-reviewer')]);
    await app.click('#operation-audit-export');
    expect(lastDownload(app).name).toBe('管理操作回执-2026-03-11.csv');
    // The export contains what the filter shows, not all that the auditor may see.
    expect(lastDownload(app).text).not.toContain('local-operator');

    await app.click('#operation-audit-reset');
    expect(toastOf(app)).toBe('已载入 3 条匹配操作回执');
  });

  test('drops the answer for a filter that another has replaced, whether its view or a load had asked', async () => {
    const app = await launchWithReceipts();
    const showOutcome = (outcome: string) => app.click(`[data-audit-outcome="${outcome}"]`);
    // The audit centre is asked by a filter and also by a load of the whole view, so both ways are
    // tried as the slow request.
    for (const askFirst of [() => showOutcome('SUCCESS'), () => app.click('#refresh-button')]) {
      await answerLate(app, '/api/admin/audit-center', askFirst);
      await showOutcome('REJECTED');
      // Time for the held answer to arrive after the newer one. If it were applied, the list would
      // no longer show just the one rejected receipt.
      await app.advance(200);
      expect(app.text('#operation-audit-count')).toBe('1 条匹配 · 已载入 1 条');
      expect(rowsOf(app, 'operation-audit-table')).toEqual([expect.stringContaining('业务拒绝')]);
      // Clears the filter, so that the second round starts from the same state as the first.
      await showOutcome('');
    }
  });

  test('drops a verification that is answered after another receipt was opened', async () => {
    const app = await launchWithReceipts();
    await app.click('查询回执');
    // The answer for receipt 1 is held back, so its dialog is still verifying when it is closed.
    await answerLate(app, '/api/admin/audit-events/1/verify', () => app.click('[data-audit-receipt="1"]'));
    expect(app.text('#audit-receipt-chain-status')).toBe('证据链验签中');
    app.session.call('__back');
    await app.click('[data-audit-receipt="2"]');
    // Proves that the late answer for receipt 1 did arrive, and with success. Without this the
    // next line could pass merely because nothing had come yet.
    expect(app.host.sent('route').at(-1)).toMatchObject({ path: '/api/admin/audit-events/1/verify', status: 200 });
    expect(app.text('#audit-receipt-chain-summary')).toBe('已连续校验前 2 条回执，内容与链路一致');
  });

  test('marks an altered receipt and all after it, and raises a critical alert', async () => {
    const app = await launchWithReceipts();
    const database = openExchangeDatabase(app);
    database.exec("UPDATE admin_audit_events SET target = 'altered' WHERE id = 2");
    // The check itself writes receipt 4, after the alteration of receipt 2.
    await app.click('运行健康巡检');
    expect(app.text('#toast.error')).toBe('巡检发现 1 条严重告警');
    expect(app.text('#operational-alert-table')).toMatch(/^严重.*处置工单/);
    expect(healthLine(app, '管理回执证据链')).toBe('断点 #2');
    expect(app.text('#operation-audit-integrity')).toBe('证据链断裂 · #2');
    // Newest first, the operator's own receipts are 4, 2 and 1. The break at 2 spoils 2 and 4,
    // while 1 lies before it and stays verifiable. Receipt 3 is the reviewer's and is not listed.
    expect(app.texts('[data-audit-receipt]')).toEqual(['查验异常', '查验异常', '验签回执']);

    await app.click('[data-audit-receipt="4"]');
    // Receipt 4 is itself unaltered, but its check stops at the first break.
    expect(app.text('#audit-receipt-chain-summary')).toBe('在回执 #2 检测到内容或前序链路不一致');
    await app.back();

    // The row for receipt 1 is still on the page, so its button now asks for a receipt that is
    // gone.
    database.exec('DELETE FROM admin_audit_events WHERE id = 1');
    await app.click('[data-audit-receipt="1"]');
    expect(app.text('#audit-receipt-chain-status')).toBe('证据链暂不可验');
    await app.back();

    await app.click('[data-open-alert-task]');
    expect(app.text('#page-title')).toBe('任务中心');
    expect(app.has('#work-item-dialog')).toBe(true);
  });
});

test('a load replays no sound ledger, yet an entry that is altered after an audit is found by the next', async () => {
  const app = await launchAs('SUPER_ADMIN', 'system');
  // The host must be told to record queries before the load that is examined.
  app.host.keep('sqlQuery');
  await app.click('#refresh-button');
  expect(healthLine(app, '流水完整性')).not.toContain('异常');
  // A full replay is recognised by its first argument, the lowest safe integer. This filter has to
  // follow that query, or the empty list proves nothing.
  const replays = app.host.sent('sqlQuery').filter(({ args }) => args?.[0] === Number.MIN_SAFE_INTEGER);
  expect(replays).toEqual([]);

  // The entry changes after a load has already found the ledger sound, so a remembered result
  // would hide it.
  openExchangeDatabase(app).exec("UPDATE asset_ledger_entries SET reference_no = 'forged' WHERE id = 1");
  await app.click('#refresh-button');
  expect(healthLine(app, '流水完整性')).toBe('1 项异常');
});
