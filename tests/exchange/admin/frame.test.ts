/*
 * Checks what surrounds the single views of the admin console: signing in and out, what each role
 * is offered, the load that refreshes all data, dialogs and exports. Tests act through the page,
 * and use `callAs` or the database to change data behind its back. The page picks such changes up
 * when 刷新数据 is clicked or when the clock passes its 30-second refresh. Failures are injected with
 * `app.host.fail` or `launchMeddled`, in most cases after a good first load, so that a test can
 * tell what survives.
 */
import { parseHTML } from 'linkedom';
import { describe, expect, test } from 'vitest';
import type { ViewId } from '#exchange/clients/admin/frame/roles.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launch, openExchangeDatabase } from '#launcher/testing/launch.ts';
import { blankAreas, lastDownload, launchMeddled, toastOf } from '../journeys.ts';
import { callAs, keyOf, ROLES } from '../requests.ts';
import { answerLate, confirm, formField, launchAs, openView, rowsOf, signIn, submitForm } from './console.ts';

/**
 * Counts reads and commands alike, so an unchanged count means that the page sent no request at
 * all.
 */
const requestCount = (app: AppDriver) => app.host.sent('route').length;
const wholePage = async (app: AppDriver) => (await app.call('__inspect'))?.html ?? '';

/**
 * Takes the text as typed, so that a test can try a wrong, padded or newly created key, where
 * `signIn` takes a role.
 */
async function typeKey(app: AppDriver, key: string): Promise<void> {
  await app.fill('#login-key', key);
  await app.click('#login-submit');
}

describe('signing in', () => {
  test('refuses a wrong key, takes a padded one, and leaves no key in the page or in storage', async () => {
    const app = await launch('admin');
    await typeKey(app, 'not-the-key');
    expect(app.text('#login-error')).toBe('管理密钥不正确或该角色已被停用。');

    // The blanks on both sides must be dropped before the key is compared.
    await typeKey(app, `  ${keyOf('OPERATOR')} `);
    expect(app.text('#role-name')).toBe('运营专员 · local-operator');
    expect(toastOf(app)).toBe('数据已刷新');
    expect(app.host.sent('scroll')).toEqual([{ y: 0 }]);

    // Joins the page's HTML with everything written to storage, then looks for the keys of all
    // roles, not just the one that signed in.
    const exposed = (await wholePage(app)) + JSON.stringify(app.host.sent('storageSet'));
    for (const role of ROLES) expect(exposed).not.toContain(keyOf(role));

    await app.click('退出');
    expect(app.text('#login-error')).toBe('已安全退出当前管理角色。');
    // Counted after signing out. The 30 seconds would bring the next refresh, so an equal count
    // shows that the refresh has stopped with the session.
    const sent = requestCount(app);
    await app.advance(30_000);
    expect(requestCount(app)).toBe(sent);
  });

  test('returns a disabled administrator to the sign-in form at the next refresh, past any open dialog', async () => {
    const app = await launch('admin');
    // A separate account is disabled here, and the dialog opened below must go away together with
    // the shell.
    const user = { username: 'ops-a', role: 'OPERATOR', apiKey: 'a-key-of-its-own' };
    callAs(app, 'SUPER_ADMIN', 'POST /api/admin/users', { body: user });
    await typeKey(app, user.apiKey);
    await app.click('新建委托');

    callAs(app, 'SUPER_ADMIN', 'DELETE /api/admin/users/:username', { params: [user.username] });
    await app.advance(30_000);
    expect(app.text('#login-error')).toBe('当前管理会话已失效，请重新验证。');
    expect(app.has('#admin-shell, dialog')).toBe(false);
  });

  // Each row names a way in which the administrator dialog ends and gives the steps for it. Saving
  // and an expired session belong here too, because the typed key must go whichever way the dialog
  // closes.
  test.each<[string, (app: AppDriver) => Promise<unknown>]>([
    ['cancel', (app) => app.click('#dialog-cancel')],
    ['the close mark', (app) => app.click('#dialog-close')],
    ['Back', (app) => app.back()],
    ['saving', (app) => submitForm(app, { username: 'ops-b', displayName: '运营乙' })],
    [
      'an expired session',
      (app) => {
        // Disables the signed-in role directly in the database, so the page learns of it at the
        // refresh 30 seconds later.
        openExchangeDatabase(app).exec("UPDATE admin_users SET enabled = 0 WHERE role = 'SUPER_ADMIN'");
        return app.advance(30_000);
      },
    ],
  ])('leaves no field with a typed key in the page after %s', async (_, end) => {
    const app = await launchAs('SUPER_ADMIN', 'system');
    await app.click('新增管理员');
    await app.fill('[name="apiKey"]', 'a-key-of-its-own');
    // Shows that the inspected HTML does contain the field while the dialog is open. Without this,
    // its absence afterwards would prove nothing.
    expect(await wholePage(app)).toContain('name="apiKey"');
    await end(app);
    expect(await wholePage(app)).not.toContain('name="apiKey"');
  });

  test('keeps both font selects in step and stores the size', async () => {
    const app = await launch('admin');
    await app.fill('#login-font-size', 'large');
    expect(toastOf(app)).toBe('字体已切换为大字');
    // One entry in the list means that the choice was stored once. The key is matched by its
    // ending, whatever prefix stands before it.
    expect(app.host.sent('storageSet')).toEqual([{ key: expect.stringMatching(/:kvt-font-size$/), value: 'large' }]);
    // The sign-in form and the shell have a select each; the size chosen in the first must show in
    // the second.
    await signIn(app, 'AUDITOR');
    expect(app.field('#shell-font-size').value).toBe('large');
  });
});

test('each role sees its own views, and an auditor the same figures without a command', async () => {
  const app = await launchAs('OPERATOR', 'accounts');
  // The column is read as text for every account, so the two roles can be compared without naming
  // the amounts.
  const balances = () => app.texts('#account-table [data-label="可用资金"]');
  const operatorsFigures = balances();
  expect(app.all('.nav-item')).toHaveLength(20);

  await signIn(app, 'AUDITOR');
  expect(app.all('.nav-item')).toHaveLength(11);
  expect(balances()).toEqual(operatorsFigures);
  // Blanks and lower case are part of the check: ` demosell ` must still find two accounts.
  await app.type('#account-search', ' demosell ');
  expect(rowsOf(app, 'account-table')).toHaveLength(2);
  expect(app.has('[data-action], [data-account-status]')).toBe(false);

  // `__select` reaches controls that this role is not shown. The refusals prove that the actions
  // check the role themselves and do not rely on a hidden button.
  await app.call('__select', '[data-view="market"]');
  expect(toastOf(app)).toBe('当前角色没有该工作台的访问权限');
  await app.call('__select', '[data-action="order"]');
  expect(toastOf(app)).toBe('当前角色无权执行 TRADE 操作');

  await signIn(app, 'REVIEWER');
  expect(app.all('.nav-item')).toHaveLength(8);
  expect(app.text('#page-title')).toBe('拍卖总览');

  await signIn(app, 'SUPER_ADMIN', 'accounts');
  // One status button for each of the four accounts, which the auditor did not have.
  expect(app.all('[data-account-status]')).toHaveLength(4);
});

describe('the full load', () => {
  test('keeps filters and an open form, and stores nothing when one read fails', async () => {
    const app = await launchAs('OPERATOR', 'accounts');
    // Posts around the page, so the transfer stays unknown to it until the next load.
    const deposit = (fundAccount: string) =>
      callAs(app, 'OPERATOR', 'POST /api/admin/fund-transfers', {
        body: { fundAccount, direction: 'DEPOSIT', amount: '10' },
      });
    await app.fill('#fund-transfer-account', 'DEMOBUY2');
    await app.click('模拟划转');
    // Typed but not submitted; the load must not draw the form anew over it.
    await app.fill('#field-amount', '12.5');

    deposit('DEMOBUY2');
    deposit('DEMO1001');
    await app.advance(30_000);
    // Two deposits were made, and the filter on DEMOBUY2 lets one of them through: the filter
    // outlived the load.
    expect(app.text('#fund-transfer-count')).toBe('1 笔划转');
    expect(formField(app, 'amount').value).toBe('12.5');
    await app.back();

    // This second deposit for DEMOBUY2 would raise the count to 2 if the load stored the reads
    // that worked. With the calendar table renamed one read fails, and the count must stay at 1.
    deposit('DEMOBUY2');
    openExchangeDatabase(app).exec('ALTER TABLE trading_calendar RENAME TO lost_calendar');
    app.allowsErrors = true;
    await app.click('#refresh-button');
    await app.advance(200);
    expect(app.has('#toast.error')).toBe(true);
    expect(app.text('#fund-transfer-count')).toBe('1 笔划转');
    expect(app.text('#refresh-button')).toBe('刷新数据');
  });

  test('shows the service as offline when only the health read answers with an error', async () => {
    const app = await launchAs('OPERATOR', 'system');
    app.allowsErrors = true;
    // The condition picks out a single query, so the other reads succeed and the load as a whole
    // still reports 数据已刷新.
    app.host.fail('sqlQuery', ({ sql }) => sql.includes('FROM integration_outbox GROUP BY status'));
    await app.click('#refresh-button');
    expect(toastOf(app)).toBe('数据已刷新');
    // A dash takes the place of the trading session. The `s` flag lets `.*` run across line
    // breaks.
    expect(app.text('#system-health')).toMatch(/服务状态\s*离线.*交易时段\s*—/s);
  });

  test('does not bring back an administrator who signed out while it ran', async () => {
    const app = await launchAs('OPERATOR');
    await answerLate(app, '/api/admin/users', () => app.click('#refresh-button'));
    await app.click('退出');
    // Being the last request on record, the users read shows both that the load had got that far
    // and that signing out was followed by no other.
    expect(app.host.sent('route').at(-1)?.path).toBe('/api/admin/users');
    // The root carries the role while someone is signed in, so a late answer that restored the
    // session would show here.
    expect(app.tree).not.toHaveProperty('root.attrs.data-role');
  });
});

describe('a command that is followed by a failing read', () => {
  // Each row holds a name, the view to start in, the path prefix of the read that will fail, the
  // steps of the command and the start of its toast. The prefix may cover several reads, as
  // `/api/admin/market/` does.
  const commands: [string, ViewId, string, (app: AppDriver) => Promise<unknown>, string][] = [
    [
      'a form',
      'accounts',
      '/api/admin/alerts',
      async (app) => {
        await app.click('模拟划转');
        await submitForm(app, { amount: '10' });
      },
      '充值 ¥10.00 已入账',
    ],
    ['a check', 'system', '/api/admin/fund-flows', (app) => app.click('运行健康巡检'), '巡检完成'],
    [
      "a team's command",
      'team',
      '/api/admin/team-center',
      async (app) => {
        await app.click('[data-team-admin-alert-status="ACKNOWLEDGED"]');
        await confirm(app);
      },
      '团队风险状态已更新',
    ],
    [
      'a command in the market view',
      'market',
      '/api/admin/market/',
      async (app) => {
        await app.click('新建委托');
        await submitForm(app, { fundAccount: 'DEMOBUY2', stockCode: 'wuhu1', price: '99', amount: '1' });
      },
      '新建交易委托成功',
    ],
  ];

  test.each(commands)('%s is told as done, and what failed behind it', async (_, view, read, run, done) => {
    const app = await launchAs('SUPER_ADMIN', view);
    // Set after the launch, so the first load is whole and the failure strikes the reads that
    // follow the command.
    app.host.fail('route', ({ path }) => path.startsWith(read));
    await run(app);
    await app.advance(200);
    // The command has taken effect by now, so the toast must open with its success and add the
    // failed read behind it. Reporting only the failure would invite the user to send the command
    // again.
    expect(toastOf(app)).toMatch(new RegExp(`^${done}.*，但最新数据读取失败：Injected`));
    // A form left open would suggest that the command is still to be sent.
    expect(app.has('dialog')).toBe(false);
  });
});

test('a refused form keeps what was typed, and an invalid one is never sent', async () => {
  const app = await launchAs('OPERATOR', 'accounts');
  await app.click('模拟划转');
  const sent = requestCount(app);
  // 30000.01 is stopped in the form with a notice and no request. 30000 passes that check and
  // meets the rule on the withdrawable amount, and 1200 goes through.
  await submitForm(app, { fundAccount: 'DEMOSELL1', direction: 'WITHDRAWAL', amount: '30000.01' });
  expect(app.host.sent('notice')).toEqual([{ text: '请检查必填项和输入范围' }]);
  expect(requestCount(app)).toBe(sent);

  // Account and direction are not filled again; they must still hold what the first attempt
  // entered.
  expect(await submitForm(app, { amount: '30000' })).toBe('提现金额不能大于可取金额');
  expect(formField(app, 'amount').value).toBe('30000');
  // The button has its own label back after the refusal, ready for another try.
  expect(app.text('#dialog-submit')).toBe('确认并立即入账');
  expect(await submitForm(app, { amount: '1200' })).toMatch(/^提现 ¥1,200\.00 已入账，单号 \w+$/);
});

test('a second tap that arrives after its dialog has closed sends nothing', async () => {
  const app = await launchAs('OPERATOR', 'accounts');
  const commandsAfterTwoTaps = async (target: string) => {
    // The node's id is taken before the first tap, since the target is gone from the page once its
    // dialog has closed. `__event` then delivers the second tap to that old id.
    const { id } = app.node(target);
    app.host.forget();
    await app.click(target);
    await app.call('__event', id, 'click', {});
    // Drops reads and keeps the status of every other request, so `[200]` means exactly one
    // command, and that it succeeded.
    return app.host.sent('route').flatMap(({ method, status }) => (method === 'GET' ? [] : status));
  };
  await app.click('模拟划转');
  await app.fill('#dialog-body [name="amount"]', '10');
  expect(await commandsAfterTwoTaps('#dialog-submit')).toEqual([200]);

  // Sent before the reviewer signs in, so that the reviewer's first load already includes it.
  callAs(app, 'OPERATOR', 'POST /api/admin/reset');
  await signIn(app, 'REVIEWER', 'system');
  await app.click('#approval-table button');
  await app.check('#approval-confirm');
  expect(await commandsAfterTwoTaps('#approval-approve-button')).toEqual([200]);
});

test('a file that the host refuses is told', async () => {
  const app = await launchAs('OPERATOR');
  app.host.fail('download');
  await app.click('导出当前数据');
  expect(app.text('#toast.error')).toContain('Injected');
});

describe('the next administrator', () => {
  test('finds nothing that the last has typed or read, even if the first load fails', async () => {
    const app = await launchAs('AUDITOR', 'reports');
    const dates = ['#report-start-date', '#report-end-date'];
    // One day in another year for the report, and again for the risk view below, so that a
    // leftover cannot be mistaken for a default.
    for (const date of dates) await app.fill(date, '2025-01-30');
    await app.click('生成报表');
    await openView(app, 'accounts');
    await app.type('#account-search', 'nobody');
    await openView(app, 'risk');
    for (const date of ['#risk-start-date', '#risk-end-date']) await app.fill(date, '2025-01-30');

    await signIn(app, 'OPERATOR');
    // A range left by the auditor would cover a single day.
    expect(app.text('#risk-range-label')).toContain('30 天');
    await openView(app, 'reports');
    // The 30 days up to today, both ends counted: 19 in February and 11 in March.
    expect(dates.map((date) => app.field(date).value)).toEqual(['2026-02-10', '2026-03-11']);
    await openView(app, 'accounts');
    // The search for `nobody` would hide all four accounts if it had outlived the sign-in.
    expect(rowsOf(app, 'account-table')).toHaveLength(4);

    // Now the first load after signing in fails, so no fresh data can cover up what the operator
    // had on screen.
    app.host.fail('route', ({ path }) => path === '/api/admin/metrics');
    await signIn(app, 'SUPER_ADMIN');
    await app.advance(200);
    expect(app.has('#toast.error')).toBe(true);
    await openView(app, 'reports');
    expect(app.text('#report-range-label')).toBe('等待生成');
    // The dates are empty, since the default range comes with a load that succeeds.
    expect(dates.map((date) => app.field(date).value)).toEqual(['', '']);
    const page = await wholePage(app);
    for (const account of ['DEMO1001', 'DEMOSELL1']) expect(page).not.toContain(account);
  });
});

test('the export holds the shown view whatever its filters, and every id is in the page once', async () => {
  const app = await launchAs('SUPER_ADMIN', 'customers');
  await app.type('#customer-search', 'nobody');
  await app.click('导出当前数据');
  expect(lastDownload(app).name).toBe('kvt-customers-2026-03-11.json');
  // The search matches no customer, yet the export has all four: it takes the data of the view and
  // not its drawn rows.
  expect(JSON.parse(lastDownload(app).text).profiles).toHaveLength(4);

  await openView(app, 'system');
  await app.click('导出当前数据');
  expect(Object.keys(JSON.parse(lastDownload(app).text))).toHaveLength(18);

  // The blank before `id` keeps attributes such as `data-x-id` out of the count.
  const ids: string[] = (await wholePage(app)).match(/ id="[^"]+"/g) ?? [];
  // Keeps an id whose first place in the list is an earlier one: of a, b, a the third remains. An
  // empty list therefore means no repeats.
  expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([]);
});

test.each(ROLES)('%s opens every view on offer, and none shows a missing value', async (role) => {
  const app = await launchAs(role);
  // The list comes from the navigation as drawn for this role, so a view added there is covered
  // without a change here.
  for (const view of app.all('.nav-item').map((item) => item.getAttribute('data-view'))) {
    await app.click(`.nav-item[data-view="${view}"]`);
    // The lookahead searches the whole panel, across line breaks, for the traces of a missing
    // value, and `.+` demands some text.
    expect(app.text(`[data-panel="${view}"]`)).toMatch(/^(?!.*(undefined|NaN|\[object)).+$/s);
    expect(blankAreas(app)).toEqual([]);
  }
});

test('rows that were drawn before a drawing failed are gated too', async () => {
  // Sends the real request but hands the page `[null]` in place of its rows, which breaks the
  // drawing of the fund flows.
  const app = await launchMeddled(
    'admin',
    'admin/fund-flows',
    '(send) => send().then(() => ({ ok: true, status: 200, headers: new Headers(), json: async () => [null] }))',
  );
  await signIn(app, 'AUDITOR', 'accounts');
  const body = { fundAccount: 'DEMOBUY2', direction: 'DEPOSIT', amount: '10' };
  callAs(app, 'OPERATOR', 'POST /api/admin/fund-transfers', { body });
  await app.click('#refresh-button');
  expect([rowsOf(app, 'account-table').length, rowsOf(app, 'fund-flow-table').length]).toEqual([4, 0]);
  // The account rows were drawn before the failure. Hiding their buttons must not depend on the
  // drawing running to its end.
  expect(app.texts('#account-table button')).toEqual([]);
});

/**
 * Kept in sorted order, because the test sorts what it finds and compares the two lists as they
 * stand. A name is the button's id, its `data-action` value or the name of its `data-` attribute.
 */
const OFFERED_TO_AN_AUDITOR = `
  data-audit-outcome data-audit-receipt data-execution-status data-open-work-item data-risk-account data-risk-product
  data-statement-detail data-team-admin-scope data-team-network-node data-validate-backup data-workbench-command
  data-workbench-task data-workbench-view execution-audit-export execution-audit-query execution-audit-reset
  fund-flow-export-button fund-transfer-export-button handover market-refresh operation-audit-export
  operation-audit-query operation-audit-reset pre-auction-export-button report-export-button report-refresh-button
  risk-export-button risk-refresh-button settlement-refresh-button shiftSchedule team-admin-export
  team-admin-network-preview`;

// A new command button is offered to every role until it has a row in `RESTRICTED_SELECTORS`.
test('over all views, an auditor is offered these buttons and no others', async () => {
  const app = await launchAs('AUDITOR');
  // This and the backup give the auditor's views rows to show, so that buttons which come with a
  // row, such as `data-validate-backup`, are counted.
  callAs(app, 'OPERATOR', 'POST /api/admin/reset');
  callAs(app, 'OPERATOR', 'POST /api/admin/backups');
  await app.click('#refresh-button');
  const { document } = parseHTML((await app.call('__inspect'))?.html ?? '');
  // Leaves out buttons that are hidden themselves, stand inside something hidden or are disabled.
  const offered = [...document.querySelectorAll('.panel button:not([hidden], [hidden] *, [disabled])')];
  const markersOf = (button: Element) => button.getAttributeNames().filter((name) => /^data-(?!view)/.test(name));
  const names = offered.map((button) => button.id || button.getAttribute('data-action') || markersOf(button).join(' '));
  // Many rows repeat the same button, so names are made unique. Buttons whose sole marker begins
  // with `data-view` have an empty name and drop out.
  expect([...new Set(names)].filter(Boolean).sort()).toEqual(OFFERED_TO_AN_AUDITOR.trim().split(/\s+/));
});
