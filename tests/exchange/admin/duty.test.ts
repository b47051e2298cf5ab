/*
 * Walks shift schedules, their checklists and handover sheets through the admin console, judging
 * by toasts, table text and offered buttons. Two tests start from `launchWithSchedule`, the third
 * from a handover sheet without a schedule. The steps of a test build on one another: the reported
 * issue makes the task that the colleague finishes, and that conclusion then appears in the
 * checklist.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { toastOf } from '../journeys.ts';
import { callAs } from '../requests.ts';
import { confirm, launchAs, openView, rowsOf, saveTaskStatus, signIn, submitForm } from './console.ts';

const COLLEAGUE = { username: 'ops-night', role: 'OPERATOR', apiKey: 'the-night-shift-key' };

/**
 * Reads the action cells of all rows, so the labels belong to one shift as long as a test creates
 * one schedule.
 */
const scheduleButtons = (app: AppDriver) => app.texts('#shift-schedule-table [data-label="操作"] button');

/**
 * The colleague is added by a direct request, since the page is signed in as an operator. `fields`
 * is spread last and so overrides the default label.
 */
async function launchWithSchedule(fields: Record<string, string> = {}): Promise<AppDriver> {
  const app = await launchAs('OPERATOR', 'handovers');
  callAs(app, 'SUPER_ADMIN', 'POST /api/admin/users', { body: COLLEAGUE });
  await app.click('新建排班');
  await submitForm(app, { shiftLabel: '周三白班', ...fields });
  return app;
}

/**
 * Expects a result button to have been clicked already. Returns the toast for a refusal as well as
 * for a success.
 */
async function explain(app: AppDriver, note: string): Promise<string> {
  await app.fill('#checklist-result-note', note);
  await app.click('提交结果');
  return toastOf(app);
}

test('a checklist issue travels through a handover into the task centre', async () => {
  const app = await launchWithSchedule();
  expect(app.text('#shift-schedule-metric-grid')).toContain('1 / 1当前角色已有值班覆盖');
  expect(scheduleButtons(app)).toEqual(['详情', '完成', '取消']);

  await app.click('详情');
  await app.click('[data-checklist-result="NORMAL"]');
  expect(toastOf(app)).toBe('巡检结果已确认正常');
  await app.click('[data-checklist-result="ISSUE"]');
  await app.fill('#checklist-result-priority', 'P0');
  // The refused note leaves the form open with P0 still chosen, so the next call needs to replace
  // the note alone.
  expect(await explain(app, '太短了')).toBe('请填写完整的处理说明');
  expect(await explain(app, '告警积压无人处理')).toBe('异常已上报并生成 P0 处置任务');
  await app.click('[data-checklist-result="SKIPPED"]');
  expect(app.has('#checklist-result-priority')).toBe(false);
  // Two characters are enough for a skipped item, though three were refused for an issue.
  expect(await explain(app, '无单')).toBe('巡检项已记录为跳过');
  expect(app.texts('.checklist-item > header .status-pill')).toEqual(['结果正常', '发现异常', '已跳过']);
  await app.back();

  await app.click('[data-schedule-handover]');
  await submitForm(app, { summary: '告警积压待处理' });
  // Once handed over, the shift can no longer be completed or cancelled from its row.
  expect(scheduleButtons(app)).toEqual(['详情']);

  await app.click('退出');
  await app.fill('#login-key', COLLEAGUE.apiKey);
  await app.click('#login-submit');
  await app.click({ css: '#handover-table button', text: '接班' });
  expect(app.text('#handover-snapshot-table')).toContain('巡检异常：核对运行告警、逾期任务与升级任务');
  await app.click('#handover-accept-button');
  expect(toastOf(app)).toBe('请填写接班确认说明');
  await app.fill('#handover-acceptance-note', '已核对，继续跟进');
  await app.click('#handover-accept-button');
  expect(toastOf(app)).toBe('接班确认已完成并写入交接轨迹');
  // Accepting the handover is what completes the shift; nobody clicked 完成.
  expect(rowsOf(app, 'shift-schedule-table')[0]).toContain('已完成');

  await app.click('详情');
  await app.click('查看处置');
  expect(app.text('#page-title')).toBe('任务中心');
  await app.click('认领任务');
  await saveTaskStatus(app, 'COMPLETED', '告警已全部处理');
  await app.click('返回巡检班次');
  expect(app.text('.checklist-item.closed')).toMatch(/异常已闭环.*处置结论告警已全部处理查看结论/);
  await app.click('查看关联交接');
  expect(app.text('#handover-overview')).toContain(`接班人${COLLEAGUE.username}`);
});

test('a planned shift is started and cancelled, but not completed over its open checklist', async () => {
  // A start at 12:00 is still ahead when the test runs, so the shift is planned and not yet on
  // duty.
  const app = await launchWithSchedule({ startAt: '2026-03-11T12:00' });
  await app.click('[data-schedule-status="CANCELLED"]');
  // Backing out of the confirmation must leave the shift planned.
  await app.click('返回检查');
  expect(rowsOf(app, 'shift-schedule-table')[0]).toContain('03/11 12:00 → 03/11 18:00计划中');

  await app.click('启班');
  expect(await confirm(app)).toBe('排班已更新为“值班中”');
  await app.click('[data-schedule-status="COMPLETED"]');
  // The refusal changes nothing, so the same shift can still be cancelled below.
  expect(await confirm(app)).toBe('仍有必检事项未处理，不能完成班次');
  await app.click('[data-schedule-status="CANCELLED"]');
  await confirm(app, '临时休市');
  await app.click('详情');
  expect(app.texts('#shift-schedule-events > *').at(-1)).toMatch(/取消班次 · local-operator.*临时休市/);
  expect(app.has('[data-checklist-result]')).toBe(false);
});

test("the super administrator can cancel another role's sheet, but not accept it", async () => {
  const app = await launchAs('OPERATOR', 'handovers');
  await app.click('[data-action="handover"]');
  await submitForm(app, { shiftLabel: '临时交接', summary: '没有排班的交接' });

  await signIn(app, 'SUPER_ADMIN', 'dashboard');
  expect(app.text('#workbench-tasks')).toContain('开放交接：临时交接');
  await openView(app, 'handovers');
  await app.click('[data-open-handover]');
  expect(app.text('#handover-overview')).toContain('独立交接');
  expect(app.has('#handover-accept-button, #handover-acceptance-field')).toBe(false);
  await app.click('取消交接单');
  // Back closes the confirmation and leaves the sheet beneath it, hence exactly one heading.
  await app.back();
  expect(app.texts('dialog h2')).toEqual(['临时交接']);

  await app.click('取消交接单');
  expect(await confirm(app)).toBe('交接单已取消');
  expect(app.has('dialog')).toBe(false);
  await app.fill('#handover-status', 'OPEN');
  // The placeholder counts as a row, so an empty table gives one text and not an empty list.
  expect(rowsOf(app, 'handover-table')).toEqual(['没有匹配的交接记录']);
});
