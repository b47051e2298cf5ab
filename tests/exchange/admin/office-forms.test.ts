/*
 * Checks what the office forms propose, which choices they offer to a role, and what is stored
 * after submitting. Each test opens a form by its `data-action`, reads values or options from its
 * fields and submits it. Some then open the form again or query the API to see the stored result.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { callAs } from '../requests.ts';
import { formField, launchAs, openView, submitForm } from './console.ts';

/**
 * Gives undefined for a field without options, so a select that became a plain input fails the
 * comparison.
 */
const offered = (app: AppDriver, name: string) => formField(app, name).options?.map(({ value }) => value);

test('the calendar proposes the local day before 08:00, and the session form shows what is stored', async () => {
  // 07:30 at +08:00 is 23:30 UTC on 10 March, so a date taken from UTC would propose the day
  // before.
  const app = await launchAs('OPERATOR', 'system', { time: '2026-03-11T07:30:00+08:00' });
  await app.click('[data-action="calendar"]');
  expect(formField(app, 'businessDate').value).toBe('2026-03-11');
  expect(await submitForm(app, { name: '临时休市' })).toBe('设置特殊交易日成功');

  await app.click('[data-action="marketControl"]');
  await submitForm(app, { allowWeekends: 'false', sessionStart: '09:30' });
  await app.click('[data-action="marketControl"]');
  const shown = ['tradingEnabled', 'allowWeekends', 'sessionStart'].map((name) => formField(app, name).value);
  // `tradingEnabled` was left alone and must come back as it was, next to the two changed values.
  expect(shown).toEqual(['true', 'false', '09:30']);
});

test('a new administrator is saved without a trace of the key, and can be put on duty', async () => {
  const app = await launchAs('SUPER_ADMIN', 'system');
  await app.click('[data-action="adminUser"]');
  await app.fill('#field-role', 'AUDITOR');
  expect(app.text('#admin-role-preview')).toBe('业务只读、审计查询和备份校验');
  // No role is given here, because the one picked above stays in the form.
  const user = { username: 'audit-b', displayName: '审计乙', apiKey: 'a-key-of-its-own' };
  expect(await submitForm(app, user)).toBe('管理员 审计乙 已保存，当前状态：启用');
  expect((await app.call('__inspect'))?.html).not.toContain(user.apiKey);

  await openView(app, 'handovers');
  await app.click('[data-action="shiftSchedule"]');
  expect(offered(app, 'assignee')).toEqual(['local-admin']);
  await app.fill('#shift-schedule-owner-role', 'AUDITOR');
  // The same person is chosen as backup first and as assignee second. The backup list must then
  // drop that name, which leaves the blank choice and `local-auditor`.
  await app.fill('#shift-schedule-backup', 'audit-b');
  await app.fill('#shift-schedule-assignee', 'audit-b');
  expect(offered(app, 'backupUsername')).toEqual(['', 'local-auditor']);
  expect(await submitForm(app)).toMatch(/^排班已创建：/);
  expect(callAs(app, 'SUPER_ADMIN', 'GET /api/admin/shift-schedules')).toMatchObject([
    { assignee: 'audit-b', shift_label: '03/11 超级管理员白班', end_at: '2026-03-11T10:00:00.000Z' },
  ]);
});

test('an operator assigns a task and hands over within the own role', async () => {
  const app = await launchAs('OPERATOR', 'tasks');
  await app.click('[data-action="workItem"]');
  expect(offered(app, 'ownerRole')).toEqual(['OPERATOR', 'REVIEWER', 'AUDITOR', 'ALL']);
  expect(await submitForm(app, { title: '核对提货资料' })).toMatch(/^任务已创建并分派：/);

  await openView(app, 'handovers');
  await app.click('[data-action="handover"]');
  expect(offered(app, 'ownerRole')).toEqual(['OPERATOR']);
  // Only the blank choice is offered, as no second operator exists here; the sheet is still
  // accepted without a named receiver.
  expect(offered(app, 'toUsername')).toEqual(['']);
  expect(await submitForm(app, { summary: '留意待审核提货' })).toMatch(/^交接单已提交：/);
});
