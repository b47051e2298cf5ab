/*
 * Checks that the second half of a double tap does nothing when the first half has put a different
 * button under the finger. Taps that follow each other without advancing the clock stand for such
 * a double tap, and the toast or the state of the record tells which of them counted. The leader
 * console, the admin console and the trading client are all tried. The counterpart is checked too:
 * other buttons, page changes and taps after a short wait must work at once.
 */
import { expect, test } from 'vitest';
import { launchAs } from './admin/console.ts';
import { launchMeddled, toastOf } from './journeys.ts';
import { launchLeader, openView, signIn, teamRequests } from './leader/console.ts';
import { hashOf, openClient } from './trade/member.ts';

/**
 * How long the tests wait before they expect a tap on a newly shown button to count.
 */
const REACTION_MS = 400;

test('a double tap takes one step, and the next step is free a moment later', async () => {
  const app = await launchLeader('actions');
  await app.click('[data-action-task-id]');
  await app.click('开始处理');
  // This button has replaced the tapped one in the same instant. Were the tap to count, the task
  // would be back where it started.
  await app.click('退回待办');
  expect([toastOf(app), app.texts('[data-action-status]')]).toEqual(['任务已更新为进行中', ['退回待办', '标记完成']]);

  await app.advance(REACTION_MS);
  await app.click('退回待办');
  expect(toastOf(app)).toBe('任务已更新为待处理');
  // The button beside the tapped one was there before, and means what it says.
  await app.click('标记完成');
  // The complaint about the missing note proves that the tap was handled, though no time had
  // passed since the last step.
  expect(toastOf(app)).toBe('标记完成时请填写处理结果');

  await app.fill('#action-note', '已核对');
  await app.click('标记完成');
  await app.click('重新打开');
  expect([toastOf(app), app.texts('[data-action-status]')]).toEqual(['任务已更新为已完成', ['重新打开']]);

  await app.advance(REACTION_MS);
  await app.fill('#action-note', '另有疑问');
  await app.click('重新打开');
  // After the reopening this button stands where the tapped one was, so the toast must remain that
  // of the reopening.
  await app.click('开始处理');
  expect(toastOf(app)).toBe('任务已更新为待处理');
});

test('a command is not sent again before it is answered', async () => {
  // The function delays the sending by a second. The slash at the end of the path limits this to
  // single tasks, so the list itself loads without delay.
  const app = await launchMeddled(
    'leader',
    'team/actions/',
    '(send) => new Promise((resolve) => setTimeout(resolve, 1000)).then(send)',
  );
  await signIn(app);
  await openView(app, 'actions');
  await app.click('[data-action-task-id]');
  await app.click('开始处理');
  await app.click('开始处理');
  await app.advance(1000);
  // The clock passes the delay first, so a second command would have been sent by now and be
  // counted.
  expect(teamRequests(app).filter((request) => request.startsWith('PATCH'))).toHaveLength(1);
});

test('a step that adds a section above, and one that leaves a single button, keep their place', async () => {
  const app = await launchLeader('risks');
  await app.click('[data-alert-id]');
  await app.fill('#risk-note', '正在核对凭证');
  await app.click('标记知悉');
  // The section added above moves the buttons down, so the place on the page alone cannot tell
  // that this one replaced the tapped one.
  await app.click('退回研判');
  expect([toastOf(app), app.texts('[data-alert-status]')]).toEqual(['风险已更新为已知悉', ['退回研判', '解决风险']]);

  await app.fill('#risk-note', '凭证齐全');
  await app.click('解决风险');
  // Only one button is left where two stood, and it still counts as the successor of the tapped
  // one.
  await app.click('重新打开');
  expect(toastOf(app)).toBe('风险已更新为已解决');
});

test('a progress note is written once, though its button looks the same again', async () => {
  const app = await launchLeader('funds');
  await app.click('[data-fund-member-id="TL1000"]');
  await app.fill('观察目标', '核对大额流出');
  await app.click('建立只读观察事项');
  await app.fill('.record-update textarea', '用途已核实');
  await app.click('更新进展');
  // The button keeps its label after the update, so neither its text nor its look reveals that
  // this is the second half of the tap.
  await app.click('更新进展');
  expect(toastOf(app)).toBe('资金观察进展已更新');
});

test('a second tap that still names the replaced button is known wherever its successor stands', async () => {
  const app = await launchLeader('funds');
  await app.click('[data-fund-member-id="TL1000"]');
  await app.fill('观察目标', '核对大额流出');
  await app.click('建立只读观察事项');
  await app.fill('.record-update textarea', '用途已核实');
  await app.click('完成结案');
  await app.fill('.record-update textarea', '又有新的流出');
  const { id } = app.node('重新观察');
  // Calls the event entry with a fixed id, since click would look the control up anew. The second
  // call thus names a node that the first may already have replaced.
  for (const _half of [1, 2]) await app.call('__event', id, 'click');
  expect(toastOf(app)).toBe('资金观察进展已更新');
});

test('a record that moves up into the tapped place is not cancelled with the first', async () => {
  const app = await launchLeader('members');
  await app.click('[data-member-id="TL1100"]');
  for (const objective of ['第一次沟通', '第二次沟通', '第三次沟通']) {
    await app.fill('跟进目标', objective);
    await app.click('建立跟进计划');
  }
  const cancelFirst = () => app.click('[data-followup-status="CANCELLED"]');
  await cancelFirst();
  // The second record has moved up, so the same selector now finds its button. If the tap counted,
  // only one of the three plans would be left.
  await cancelFirst();
  expect(app.all('.followup-record.planned')).toHaveLength(2);

  // The same button of another record stands elsewhere, and is free at once.
  await app.click({ css: '[data-followup-status="CANCELLED"]', index: 1 });
  expect(app.all('.followup-record.planned')).toHaveLength(1);
});

test('the second half of a double tap releases no claimed task, misses no sent note and takes no star back', async () => {
  const console = await launchAs('OPERATOR', 'tasks');
  await console.fill('#task-search', '核验今日提货');
  await console.click('[data-open-work-item]');
  await console.click('认领任务');
  await console.click('释放任务');
  expect(toastOf(console)).toBe('任务已认领并进入处理中');

  await console.fill('#work-item-note', '已联系仓库');
  await console.click('添加记录');
  await console.click('添加记录');
  expect(toastOf(console)).toBe('处理记录已添加');

  const client = await openClient('#/market');
  await client.click('[data-watchlist-toggle="DDD"]');
  await client.click('[data-watchlist-toggle="DDD"]');
  expect(toastOf(client)).toBe('已加入我的自选');
  await client.click('[data-watchlist-toggle="KVTC"]');
  // The count of 2 shows both results: DDD kept its star through the second tap, and KVTC was
  // starred without a wait.
  expect(client.text()).toContain('自选 2');
});

test('a clock that is set back after a command holds no tap up', async () => {
  const app = await launchAs('OPERATOR', 'tasks');
  await app.click('[data-open-work-item]');
  await app.click('认领任务');
  // With the clock an hour back, the time since the last step is negative. A plain test for less
  // than 400 ms would then hold every tap up for an hour.
  app.clock.jump(-3_600_000);
  await app.click('释放任务');
  expect(toastOf(app)).toBe('任务已释放');
});

test('a double tap makes one backup', async () => {
  const app = await launchAs('SUPER_ADMIN', 'system');
  await app.click('#backup-button');
  await app.click('#backup-button');
  expect(app.text('#backup-count')).toBe('1 份备份');
});

test('every quick tap counts that only leads to another page', async () => {
  const app = await openClient();
  await app.click('[data-open-discover]');
  await app.click('[data-activity]');
  const views = [];
  for (const control of ['[data-back]', '[data-back]', '[data-nav="market"]', '[data-nav="home"]']) {
    // Both taps on the back control fall on the same place without a pause, and each has to lead
    // one page further back.
    await app.click(control);
    views.push(hashOf(app));
  }
  expect(views).toEqual(['#/discover', '#/home', '#/market', '#/home']);
});
