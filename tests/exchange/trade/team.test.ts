/*
 * Works through the team view: its tabs, and the tasks, announcements, alerts and goals that are
 * handled in it. Tests that need a certain tab start from openTab, which gives each its own
 * client. An action opens a sheet, toastOnConfirm confirms it and gives the message, and the view
 * is then read again to see that the item has changed or gone.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { openClient, requestCount, toastOnConfirm } from './member.ts';

async function openTab(tab: string): Promise<AppDriver> {
  const app = await openClient('#/team');
  await app.click(`[data-team-tab="${tab}"]`);
  return app;
}

test('the tabs are drawn from one load', async () => {
  const app = await openTab('PEOPLE');
  expect(app.all('.team-member')).toHaveLength(16);
  await app.click('分析');
  expect(app.all('.team-metric')).toHaveLength(13);
  await app.click('概览');
  expect(app.texts('.team-branch .ordinal')).toEqual(['01', '02', '03']);
  // Changing tabs twice must not load again; all three are drawn from the first answer.
  expect(requestCount(app, '/api/mobile/team-workspace')).toBe(1);
});

test('an account without a place in a team is told so', async () => {
  const app = await openClient('#/team');
  // Takes the link away after the view has loaded, so the refresh has to replace a filled view,
  // tabs included, with the empty state.
  openExchangeDatabase(app).exec('DELETE FROM team_account_links');
  await app.click('[data-refresh]');
  expect(app.text('.empty-state')).toContain('当前账户尚未关联团队身份');
  expect(app.has('[data-team-tab]')).toBe(false);
});

test('a task is started and completed with a result', async () => {
  const app = await openTab('MANAGEMENT');
  const task = '[data-team-task="ACT-ROOT-002"]';
  await app.click(task);
  expect(app.field('开始记录').value).toBe('已开始处理并进入跟进。');
  expect(await toastOnConfirm(app)).toBe('行动任务已开始');

  await app.click(task);
  await app.fill('处理结果', '已复核');
  // 已复核 has 3 characters and is refused, while 已复核完毕 has 5 and passes the minimum of 4.
  expect(await toastOnConfirm(app)).toBe('处理结果至少需要 4 个字符');
  await app.fill('处理结果', '已复核完毕');
  expect(await toastOnConfirm(app)).toBe('行动任务已完成');
  expect(app.has(task)).toBe(false);
});

test('an announcement is acknowledged, and an alert followed up and resolved', async () => {
  const app = await openTab('MANAGEMENT');
  await app.click('[data-team-announcement="ANN-001"]');
  expect(await toastOnConfirm(app)).toBe('团队信息已确认并记录回执');
  expect(app.text('[data-team-announcement="ANN-001"][disabled]')).toBe('已确认');

  const alert = '[data-team-alert="TA-20260829-001"]';
  await app.click(alert);
  expect(await toastOnConfirm(app)).toBe('风险提醒已进入跟进');
  // The same alert now offers its second step, so the next click on it asks for a conclusion.
  expect(app.texts(alert)).toEqual(['提交结论']);
  await app.click(alert);
  await app.fill('处理结论', '用途已经核实');
  expect(await toastOnConfirm(app)).toBe('风险提醒已解决');
  expect(app.has(alert)).toBe(false);
});

test("a goal is typed in its own unit, and a refusal gives the server's reason", async () => {
  const app = await openTab('PERFORMANCE');
  // Matches the end of the attribute, whatever comes before the name of the goal.
  await app.click('[data-team-goal$="ACTIVE_RATE"]');
  expect(app.field('新目标').value).toBe('90');
  await app.fill('新目标', '101');
  await app.fill('调整依据', '成员结构变化');
  expect(await toastOnConfirm(app)).toBe('目标值超出当前指标允许范围');
  // The sheet stays open with the reason still filled in, so only the target is typed again. 101
  // is refused as a percentage and 85.5 is taken.
  expect(app.text('#sheet-confirm')).toBe('重试');

  await app.fill('新目标', '85.5');
  expect(await toastOnConfirm(app)).toBe('经营目标已调整');
  expect(app.texts('.team-goal').at(-1)).toContain('目标 85.5%');
});
