/*
 * Checks the admin dashboard against the backend's state and against what each role may do.
 * Expected figures are computed from the state that a direct call returns, not written down, so
 * they follow the seeded data. Shortcuts are followed to where they lead, with the page title,
 * scroll message or form contents as evidence.
 */
import { expect, test } from 'vitest';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { lastDownload, toastOf } from '../journeys.ts';
import { callAs, ROLES } from '../requests.ts';
import { launchAs, openView, signIn } from './console.ts';

test('the figures, bars and donuts follow the state, and a broken balance shows', async () => {
  const app = await launchAs('AUDITOR');
  const { accounts, instruments } = callAs(app, 'AUDITOR', 'GET /api/admin/state');
  // Amounts are whole fen and are divided by 100 only for display: 123450 becomes ¥1,234.50.
  const fen = accounts.reduce((total, row) => total + row.cash_available + row.cash_frozen, 0);
  const capital = `¥${(fen / 100).toLocaleString('zh-CN', { minimumFractionDigits: 2 })}`;
  expect(app.texts('#metric-grid strong')).toEqual(expect.arrayContaining([String(instruments.length), capital]));
  expect(app.text('#hero-status strong')).toBe('运行正常');
  expect(app.all('#market-activity i')[0]?.getAttribute('style')).toContain('100%');

  expect(app.text('#capital-allocation .donut strong')).toBe(capital);
  expect(app.texts('#capital-allocation li span')).toEqual([...Array(3).fill(expect.any(String)), '其他']);
  // The gradient must run from 0.00% to 100.00%, so that the slices close the ring without a gap.
  expect(app.node('.donut').attrs.style).toMatch(/conic-gradient\(#\w+ 0\.00% .* 100\.00%\)/);

  // One fen is added to each account's frozen cash behind the application's back, so the balances
  // no longer reconcile.
  openExchangeDatabase(app).exec('UPDATE accounts SET cash_frozen = cash_frozen + 1');
  await app.click('刷新数据');
  expect(app.text('#hero-status.error strong')).toBe('状态异常');
  expect(app.text('#audit-summary')).toMatch(/发现 [1-9]\d* 项异常/);
  expect(app.texts('#workbench-tasks .high strong').filter((title) => title === '资产完整性异常')).toHaveLength(3);
});

test('each role has its own workbench, and every view link on it leads somewhere the role may go', async () => {
  const app = await launchAs('SUPER_ADMIN');
  expect(app.texts('#workbench-scope .status-pill')).toEqual(['全部权限']);
  const titles = [];
  for (const role of ROLES) {
    await signIn(app, role, 'dashboard');
    titles.push(app.text('#workbench-title'));
    expect(app.all('#workbench-stats > *')).toHaveLength(4);
    expect(app.all('#workbench-actions > button')).toHaveLength(5);
    // The navigation holds the views of the role now signed in, so a link without an entry there
    // would lead nowhere.
    for (const link of app.all('[data-workbench-view]')) {
      expect(app.has(`.nav-item[data-view="${link.getAttribute('data-workbench-view')}"]`)).toBe(true);
    }
  }
  // The titles follow the order of ROLES, so reordering that list changes this expectation.
  expect(titles).toEqual(['全局治理与权限待办', '今日运营任务台', '高风险操作复核台', '审计异常与证据台']);

  await app.click('导出当前证据');
  expect(lastDownload(app).name).toBe('kvt-dashboard-2026-03-11.json');
});

test("the super administrator's shortcuts run their commands and scroll to their card", async () => {
  const app = await launchAs('SUPER_ADMIN');
  expect(app.text('#workbench-stats .attention')).toContain('尚无可恢复备份');
  // Created disabled, this user becomes the one inactive identity that the shortcut below counts.
  const leaver = { username: 'leaver', role: 'AUDITOR', apiKey: 'a-key-no-longer-used', enabled: false };
  callAs(app, 'SUPER_ADMIN', 'POST /api/admin/users', { body: leaver });
  await app.click('创建数据库备份');
  // The toast is passed as the assertion's message, so a failed backup shows its reason.
  expect(app.texts('#workbench-stats strong').at(-1), toastOf(app)).toBe('有效');

  await app.click('1 个管理身份处于停用状态');
  expect(app.text('#page-title')).toBe('系统审计');
  // The scroll goes to the whole card, found as the article that contains the user table.
  expect(app.host.sent('scroll').at(-1)).toMatchObject({ id: app.node({ css: 'article:has(#admin-user-table)' }).id });
});

test('the shortcut for a new activity does not open the one that was edited last', async () => {
  const app = await launchAs('OPERATOR', 'activities');
  await app.click('[data-edit-activity]');
  // Reads the current values from the screen's records, once for the edited activity and once for
  // the new form.
  const typedValues = () => app.all('#dialog-body input').map((input) => app.screen.recordOf(input).value);
  const edited = typedValues();
  await app.back();

  await openView(app, 'dashboard');
  await app.click('创建拍卖活动');
  expect(typedValues()).not.toEqual(edited);
});
