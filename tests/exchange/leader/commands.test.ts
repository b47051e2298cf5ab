/*
 * Drives the leader's console through its commands: tasks, follow-ups, fund observations, goals,
 * announcements and alerts. Tests start from a signed-in console, fill fields by label or
 * selector, click, and then compare the toast with what the screen shows afterwards. Where the
 * screen rounds or hides a value, the stored row is read from the exchange database instead.
 * Expected times follow from the app's clock, which stands at 03/11 10:00 unless a test moves it.
 * The last two tests are about redraws: an answer may clear what was sent, but not what is still
 * being typed.
 */
import { expect, test } from 'vitest';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { launchMeddled, toastOf } from '../journeys.ts';
import { drawerText, launchLeader, openView, signIn } from './console.ts';

test('a weak metric becomes a task, which is completed with a result', async () => {
  const app = await launchLeader('metrics');
  await app.click('#metric-priority-list .action');
  await app.click('＋ 派发为行动任务');
  expect(app.field('优先级').value).toBe('HIGH');
  await app.fill('责任人', 'TL1200');
  await app.click('创建任务并进入行动中心');
  expect([toastOf(app), app.text('#page-title')]).toEqual(['经营指标任务已创建并进入行动中心', '行动中心']);
  expect(drawerText(app)).toMatch(/完成时限7 天后到期责任人周景行.*任务来源经营指标/);

  // The first attempt carries no result and must be refused, leaving the task open so that the
  // second click can still complete it.
  await app.click('标记完成');
  expect(toastOf(app)).toBe('标记完成时请填写处理结果');
  await app.fill('#action-note', '已逐一辅导');
  await app.click('标记完成');
  expect(toastOf(app)).toBe('任务已更新为已完成');
  expect(app.text('.timeline-item.complete')).toContain('已完成 · 沈明远已逐一辅导');

  // The source filter belongs to the list behind the drawer, so the drawer is left first. The
  // finished task then counts once under completed and no longer under to-do.
  await app.back();
  await app.fill('#action-source-filter', 'METRIC');
  expect(app.texts('#action-todo-count, #action-completed-count')).toEqual(['0', '1']);
});

test('a follow-up is planned, and its completion plans the next', async () => {
  const app = await launchLeader('members');
  await app.click('[data-member-id="TL1100"]');
  // The tags in the objective must come back as plain text. The headings read at the end still
  // contain them literally, which they would not if the page had parsed them as markup.
  await app.fill('跟进目标', '确认 <b>四月</b> 计划');
  await app.click('建立跟进计划');
  expect(toastOf(app)).toBe('成员跟进计划已建立');
  // No time was entered, so the plan takes the default: 10:00 on the day after the clock's 03/11.
  expect(app.text('.followup-record.planned')).toContain('计划 03/12 10:00');
  expect(app.field('跟进目标').value).toBe('');

  // The next date is entered before the result on purpose. The refusal that follows must not
  // redraw the form and lose it.
  await app.fill('下一次跟进（可选）', '2026-03-20T15:30');
  await app.click('完成并留痕');
  expect([toastOf(app), app.field('下一次跟进（可选）').value]).toEqual([
    '完成跟进时请填写跟进结果',
    '2026-03-20T15:30',
  ]);
  await app.fill('完成时填写本次沟通结果', '计划已确认');
  await app.click('完成并留痕');
  expect(toastOf(app)).toBe('跟进结果已留痕');
  // Completing with a next date adds a second record with the same objective behind a prefix, and
  // it is listed before the one just completed.
  expect(app.texts('.followup-record h4')).toEqual(['后续跟进：确认 <b>四月</b> 计划', '确认 <b>四月</b> 计划']);
  expect(app.text('.followup-record.completed')).toContain('下一次安排 03/20 15:30');
});

test('a fund observation is opened, resolved and watched again', async () => {
  const app = await launchLeader('funds');
  await app.click('[data-fund-member-id="TL1000"]');
  await app.fill('观察目标', '核对大额流出');
  await app.fill('复核时间', '2026-03-15T09:00');
  await app.click('建立只读观察事项');
  expect(toastOf(app)).toBe('资金观察事项已建立并进入复核台账');
  expect(app.text('.fund-observation-record.watching')).toContain('复核 03/15 09:00');

  await app.fill('.record-update textarea', '用途已核实');
  await app.click('完成结案');
  expect(toastOf(app)).toBe('资金观察事项已结案');
  expect(app.text('.fund-observation-record.resolved')).toContain('复核 03/15 09:00处理结论用途已核实');

  // Only a note is given when the resolved item is reopened. Its old review time of 03/15 09:00 is
  // not taken up again; the default of 03/12 10:00 applies.
  await app.fill('.record-update textarea', '又有新的流出');
  await app.click('[data-fund-observation-status="WATCHING"]');
  expect(toastOf(app)).toBe('资金观察进展已更新');
  expect(app.text('.fund-observation-record.watching')).toContain('复核 03/12 10:00');
});

test('progress on an observation keeps its review time, and needs something to say', async () => {
  const app = await launchLeader('funds');
  // The seconds and milliseconds matter: a field that holds minutes cannot carry them. If progress
  // sent the field's value back untouched, the stored time would lose its 42.5 seconds.
  const reviewAt = '2026-03-15T01:00:42.500Z';
  await app.click('[data-fund-member-id="TL1000"]');
  await app.fill('观察目标', '核对大额流出');
  await app.click('建立只读观察事项');
  const database = openExchangeDatabase(app);
  database.prepare('UPDATE team_fund_observations SET review_at = ?').run(reviewAt);
  // The row was changed behind the console's back, so the drawer is closed and the data loaded
  // again before the observation is reopened.
  await app.back();
  await app.click('#sync-button');

  await app.click('[data-fund-member-id="TL1000"]');
  await app.click('更新进展');
  expect(toastOf(app)).toBe('请填写进展说明或更新复核时间');
  await app.fill('.record-update textarea', '已联系');
  await app.click('更新进展');
  expect(toastOf(app)).toBe('资金观察进展已更新');
  expect(database.prepare('SELECT review_at FROM team_fund_observations').pluck().get()).toBe(reviewAt);
});

// Each row gives the value shown, the value typed, the integer stored and the change as displayed.
// Turnover is stored in hundredths, so 1500000.5 becomes 150000050; a rate of 85.5 percent becomes
// 8550 basis points; 7.4 people become 7.
test.each([
  ['TURNOVER', '1400000', '1500000.5', 150_000_050, '¥140.0万 → ¥150.0万'],
  ['ACTIVE_RATE', '90', '85.5', 8550, '90.0% → 85.5%'],
  ['NEW_MEMBER', '5', '7.4', 7, '5 人 → 7 人'],
])('the %s goal is typed in its own unit', async (type, shown, typed, stored, change) => {
  const app = await launchLeader('information');
  const goalId = `GOAL-2026-03-${type}`;
  await app.click(`[data-goal-id="${goalId}"]`);
  expect(app.field('#goal-target-input').value).toBe(shown);
  await app.fill('#goal-target-input', typed);
  await app.fill('调整依据', '按最新客户意向调整');
  await app.click('保存目标并重新预测');

  expect(toastOf(app)).toBe('经营目标已更新，预测与分支拆解已重算');
  expect(app.text('.goal-change > strong')).toBe(`${change} · 沈明远`);
  // The change on the screen is rounded, as 1500000.5 reads ¥150.0万, so only the stored integer
  // proves that nothing was lost.
  const target = openExchangeDatabase(app).prepare('SELECT target_value FROM team_goals WHERE goal_id = ?').pluck();
  expect(target.get(goalId)).toBe(stored);
});

test('an announcement is confirmed, and a new one is published once it is long enough', async () => {
  const app = await launchLeader('information');
  await app.click('.announcement-row.unread');
  await app.click('确认已读');
  expect([toastOf(app), app.text('#info-badge')]).toEqual(['阅读回执已保存', '1']);
  await app.back();

  await app.click('#publish-announcement');
  // Two characters are below the minimum of four. After the refusal only the title is filled
  // again, so the body must have survived it.
  await app.fill('通知标题', '复盘');
  await app.fill('通知正文', '请各分支周五前提交复盘材料。');
  await app.click('发布到沈明远网体');
  expect(toastOf(app)).toBe('公告标题需为 4 至 80 个字符');
  await app.fill('通知标题', '本周复盘安排');
  await app.click('发布到沈明远网体');
  expect([toastOf(app), app.text('#drawer-title')]).toEqual(['团队通知已发布并开始统计回执', '本周复盘安排']);
  // The publisher's own receipt is there at once, stamped with the time of publishing.
  expect(drawerText(app)).toContain('✓ 已于 03/11 10:00 完成阅读确认');
});

test('an alert is reached from its account, resolved, and leads on to its task', async () => {
  const app = await launchLeader('funds');
  await app.click('查看赵启航资金详情');
  await app.click('[data-open-risk]');
  await app.fill('#risk-note', '凭证齐全');
  await app.click('解决风险');
  expect([toastOf(app), app.text('#risk-badge')]).toEqual(['风险已更新为已解决', '3']);
  expect(app.texts('[data-alert-status]')).toEqual(['重新打开']);

  // The task is opened from the alert's drawer, which must still offer the link after the alert
  // has been resolved.
  await app.click('[data-open-action="ACT-NORTH-001"]');
  expect(app.text('#drawer-title')).toBe('核验赵启航大额流出凭证');
});

test('a command that is answered late leaves alone whatever the leader has turned to since', async () => {
  // The last argument is source text for a function that wraps the real request. Here the request
  // goes out at once, but its answer is held back for 1000 ms.
  const app = await launchMeddled(
    'leader',
    'team/followups',
    '(send) => send().then((answer) => new Promise((done) => setTimeout(() => done(answer), 1000)))',
  );
  await signIn(app);
  await openView(app, 'members');
  await app.click('[data-member-id="TL1100"]');
  await app.fill('跟进目标', '第一次沟通');
  await app.click('建立跟进计划');
  await app.click('取消计划');
  await app.back();
  await app.click('[data-member-id="TL1200"]');
  await app.type('跟进目标', '另一位成员');
  // Moving the clock by the whole delay lets the answers in while another member's drawer is open.
  // The toast shows that they were handled, the field that they did not overwrite the new text.
  await app.advance(1000);
  expect([toastOf(app), app.field('跟进目标').value]).toEqual(['跟进计划已取消', '另一位成员']);
});

test('a command leaves alone what is typed in the form beside it, but not what it has sent', async () => {
  const app = await launchLeader('members');
  await app.click('[data-member-id="TL1100"]');
  // Two plans are made so that one is still planned after the other is completed. Its result field
  // is the one that must then be empty.
  for (const objective of ['第一次沟通', '第二次沟通']) {
    await app.fill('跟进目标', objective);
    await app.click('建立跟进计划');
  }
  // These two fields belong to the form for a new plan and are not sent by the completion below,
  // so the redraw has to put them back.
  await app.fill('跟进类型', 'TRAINING');
  await app.fill('跟进目标', '第三次沟通');
  await app.fill('完成时填写本次沟通结果', '计划已确认');
  await app.click('完成并留痕');
  expect(toastOf(app)).toBe('跟进结果已留痕');
  expect(['跟进类型', '跟进目标'].map((label) => app.field(label).value)).toEqual(['TRAINING', '第三次沟通']);
  expect(app.field('完成时填写本次沟通结果').value).toBe('');

  await openView(app, 'funds');
  await app.click('[data-fund-member-id="TL1000"]');
  await app.fill('观察目标', '核对大额流出');
  await app.click('建立只读观察事项');
  await app.fill('观察目标', '核对冻结占比');
  await app.fill('.record-update textarea', '用途已核实');
  await app.click('更新进展');
  // The same rule within the fund drawer: the unsent objective stays, while the progress note that
  // was sent is cleared.
  expect([app.field('观察目标').value, app.field('.record-update textarea').value]).toEqual(['核对冻结占比', '']);

  await openView(app, 'risks');
  await app.click('[data-alert-id]');
  await app.fill('#risk-note', '正在核对凭证');
  await app.click('标记知悉');
  expect(app.field('#risk-note').value).toBe('');
});
