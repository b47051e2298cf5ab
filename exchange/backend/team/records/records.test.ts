/*
 * Runs the team's record commands against a fresh test team and checks what they refuse, store and
 * log. The refusal helper turns an outcome into text such as "403 TEAM_GOAL_DENIED", or "accepted"
 * if nothing was thrown. Time is moved by hand with passTime, because the order of histories, due
 * dates and period locks depend on the clock. Within a test the steps build on each other, so
 * their order matters.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '../../domain/dates.ts';
import { passTime } from '../../testing/clock.ts';
import { actingAs } from '../input.ts';
import type { TeamNetwork } from '../team-network.ts';
import { AS_EAST, AS_ROOT, createTestTeam, NOW, refusal } from '../testing/team-fixture.ts';

/**
 * Counts from the fixed NOW, not from the clock that passTime moves: inDays(-0.1) is 2.4 hours
 * before NOW.
 */
const inDays = (days: number) => new Date(Date.parse(NOW) + days * DAY_MS).toISOString();
/**
 * Takes the first TEAM_UPDATE in the list, which the tests rely on being the newest; undefined if
 * there is none.
 */
const latestActivity = (team: TeamNetwork) =>
  team.bootstrap().activities.find(({ event_type }) => event_type === 'TEAM_UPDATE');
const NORTH_ALERT = 'TA-20260829-001';

// Most of these inputs are empty or invalid on purpose: a 403 instead of a 400 shows that the
// scope is checked before the content. The action task gets a valid status, because
// updateActionTask checks the status before it looks for the task.
test.each<[string, (team: TeamNetwork) => unknown]>([
  ['TEAM_GOAL_DENIED', (team) => team.updateGoalTarget('GOAL-2026-08-TURNOVER', {}, AS_EAST)],
  ['TEAM_GOAL_DENIED', (team) => team.updateGoalTarget('GOAL-2026-08-TURNOVER', {}, { ...AS_EAST, scopeId: 'TL1000' })],
  ['TEAM_METRIC_ACTION_DENIED', (team) => team.createMetricAction({ ownerMemberId: 'M1210' }, AS_EAST)],
  ['TEAM_ACTION_DENIED', (team) => team.updateActionTask('MISSING', { status: 'TODO' }, AS_ROOT)],
  ['TEAM_ANNOUNCEMENT_DENIED', (team) => team.publishAnnouncement({}, { ...AS_EAST, scopeId: 'TL1200' })],
  ['TEAM_ALERT_DENIED', (team) => team.updateRiskAlert(NORTH_ALERT, { status: 'NONSENSE' }, AS_EAST)],
  ['TEAM_FOLLOWUP_DENIED', (team) => team.createMemberFollowup('M1111', {}, { ...AS_ROOT, scopeId: 'TL1100' })],
  ['TEAM_FOLLOWUP_DENIED', (team) => team.updateMemberFollowup('FUP-NORTH-001', {}, AS_EAST)],
  ['TEAM_FUND_OBSERVATION_DENIED', (team) => team.createFundObservation('M1210', {}, AS_EAST)],
  ['TEAM_FUND_OBSERVATION_DENIED', (team) => team.updateFundObservation('FOBS-NORTH-001', {}, AS_EAST)],
])('what lies outside the scope is refused with %s', (code, command) => {
  const { team } = createTestTeam();
  expect(refusal(() => command(team))).toBe(`403 ${code}`);
});

test("a goal's target changes within its range and its month, and keeps its versions", () => {
  const { team } = createTestTeam();
  // The root acts here within the scope of TL1100, which is why the history below names TL1000 as
  // the actor.
  const update = (targetValue: unknown, reason = '旺季上调') =>
    team.updateGoalTarget(
      'GOAL-TL1100-2026-08-ACTIVE_RATE',
      { targetValue, reason },
      { ...AS_ROOT, scopeId: 'TL1100' },
    );
  // The target is in basis points: 99 is too low, 10,001 would be more than 100 percent, and
  // 9500.5 is not a whole number.
  for (const target of [99, 10_001, 9500.5]) expect(refusal(() => update(target))).toBe('400 TEAM_GOAL_INVALID');
  // Spaces alone are no reason.
  expect(refusal(() => update(9500, '    '))).toBe('400 TEAM_GOAL_REASON_REQUIRED');
  expect(refusal(() => update(9000))).toBe('400 TEAM_GOAL_UNCHANGED');
  // Moves the clock on, so the new version cannot share its time with an earlier one and sorts
  // first.
  passTime(1);
  // A numeric string is accepted, and 10,000, or 100 percent, is still within the range.
  expect(update('10000')).toMatchObject({
    target_value: 10_000,
    history: [{ from_target_value: 9000, actor_member_id: 'TL1000' }, { reason: '自然月经营目标已建立。' }],
  });
  expect(latestActivity(team)?.description).toBe('成员活跃率目标已更新。调整依据：旺季上调');
  // The fixture's date is 26 August, so six days later it is September and the August goal is
  // locked.
  passTime(6 * DAY_MS);
  expect(refusal(() => update(9500))).toBe('409 TEAM_GOAL_PERIOD_LOCKED');
});

test('a metric action is open once for each owner, and completes with a note', () => {
  const { team } = createTestTeam();
  // The blanks and lower case in " gv " are deliberate: the source_ref below shows that the id is
  // stored as GV.
  const create = (change = {}) => team.createMetricAction({ metricId: ' gv ', dueAt: inDays(90), ...change }, AS_EAST);
  // Each entry spoils one field of an otherwise valid input. Ninety days ahead is still allowed;
  // 90.001 is about 86 seconds too far.
  for (const change of [
    { metricId: 'X' },
    { actionIndex: 1.5 },
    { priority: '' },
    { dueAt: NOW },
    { dueAt: inDays(90.001) },
  ]) {
    expect(refusal(() => create(change))).toBe('400 TEAM_METRIC_ACTION_INVALID');
  }
  const task = create();
  expect(task).toMatchObject({ title: '巩固团队业绩', source_ref: 'METRIC-TL1100-2026-08-GV-1', days_remaining: 90 });
  expect(refusal(create)).toBe('409 TEAM_METRIC_ACTION_DUPLICATE');
  // The same metric is free for another owner, as the duplicate rule applies to each owner
  // separately.
  expect(refusal(() => create({ ownerMemberId: 'M1110' }))).toBe('accepted');

  // The clock moves before each change, so events get distinct times and the newest can be told
  // apart.
  const move = (status: string, note = '') => {
    passTime(1);
    return team.updateActionTask(task.task_id, { status, note }, AS_EAST);
  };
  // The status is read regardless of case, and repeating the current one without a note adds no
  // event.
  expect(move('todo').history).toHaveLength(1);
  expect(refusal(() => move('COMPLETED'))).toBe('400 TEAM_ACTION_NOTE_REQUIRED');
  expect(move('COMPLETED', '已完成')).toMatchObject({ completion_note: '已完成', completed_at: expect.any(String) });
  // Once the first task is completed it no longer blocks a new one for the same owner and metric.
  expect(refusal(create)).toBe('accepted');
  // Reopening clears the completion fields. The object with key 0 checks the newest entry without
  // fixing the length of the history.
  expect(move('TODO')).toMatchObject({
    completion_note: '',
    completed_at: null,
    history: { 0: { note: '任务已重新打开。' } },
  });
});

test('an announcement is seen up and down its own line, and its first reading counts', () => {
  const { team } = createTestTeam();
  const content = { category: 'notice', title: '华东周会', summary: '本周五下午三点召开周会。' };
  // The number is generated, so it is taken out and matched by pattern: the date, then ten
  // hexadecimal digits.
  const { announcement_no: number, ...published } = team.publishAnnouncement(content, AS_EAST);
  expect(number).toMatch(/^ANN-20260826-[0-9A-F]{10}$/);
  expect(published).toMatchObject({ priority: 'NORMAL', is_read: true, audience_member_count: 6 });
  // TL1200 is on a neighbouring line and may not acknowledge it, while the root above the
  // publisher may.
  expect(refusal(() => team.acknowledgeAnnouncement(number, actingAs('TL1200')))).toBe('403 TEAM_ANNOUNCEMENT_DENIED');
  team.acknowledgeAnnouncement(number, AS_ROOT);
  passTime(DAY_MS);
  // Acknowledging again a day later keeps the time of the first reading, which was NOW.
  expect(team.acknowledgeAnnouncement(number, AS_ROOT)).toMatchObject({ read_at: NOW, is_inherited: false });
  expect(refusal(() => team.publishAnnouncement({ ...content, title: '长'.repeat(81) }, AS_EAST))).toBe(
    '400 TEAM_ANNOUNCEMENT_INVALID',
  );
});

test('an alert is resolved and reopened only with a note', () => {
  const { team } = createTestTeam();
  const move = (status: string, note = '') => {
    passTime(1);
    return team.updateRiskAlert(NORTH_ALERT, { status, note }, AS_ROOT);
  };
  // Repeating the current status without a note leaves the history as it was.
  expect(move('OPEN').history).toHaveLength(1);
  expect(move('ACKNOWLEDGED').latest_note).toBe('风险提醒已知悉，进入跟踪处理。');
  // Acknowledging an alert leaves no activity entry; reopening it does, as the end of this test
  // shows.
  expect(latestActivity(team)).toBeUndefined();
  expect(() => move('RESOLVED')).toThrow('解决风险时请填写处理结论');
  move('RESOLVED', '凭证齐全');
  // Going from RESOLVED to ACKNOWLEDGED counts as reopening too, so it needs a reason just as OPEN
  // does.
  expect(() => move('ACKNOWLEDGED')).toThrow('重新打开风险时请填写原因');
  move('OPEN', '再次流出');
  expect(latestActivity(team)).toMatchObject({ title: '风险提醒重新打开', description: '再次流出' });
});

test('completing a follow-up with a next time plans the next one', () => {
  const { team } = createTestTeam();
  // The objective is exactly 160 UTF-16 units long: 154, plus 2 for the surrogate pair 𠮷, plus 4.
  // The time lies 2.4 hours back, so the follow-up is overdue at once and yet due today.
  const planned = team.createMemberFollowup(
    'M1112',
    { objective: `${'访'.repeat(154)}𠮷访访访访`, scheduled_at: Date.parse(inDays(-0.1)) },
    AS_EAST,
  );
  expect(planned).toMatchObject({
    followup_type: 'BUSINESS',
    is_overdue: true,
    is_due_today: true,
    is_due_soon: false,
  });
  const complete = (change = {}) =>
    team.updateMemberFollowup(
      planned.followup_no,
      { status: 'COMPLETED', result: '已回访', next_followup_at: inDays(2), ...change },
      AS_ROOT,
    );
  expect(refusal(() => complete({ result: '' }))).toBe('400 TEAM_FOLLOWUP_RESULT_REQUIRED');
  // Text that a lenient date parser might accept, a day that doesn't exist, a year with five
  // digits, and a number beyond the range of Date.
  for (const next_followup_at of ['lot 12', '2027-02-30', Date.UTC(10_000, 0), 1e20]) {
    expect(refusal(() => complete({ next_followup_at }))).toBe('400 TEAM_FOLLOWUP_INVALID');
  }
  complete();
  // The prefix "后续跟进：" takes 5 units, and with the 154 characters that makes 159. The pair 𠮷 would
  // need two more and pass 160, so it is dropped whole instead of being cut in half. The new
  // follow-up belongs to TL1000, whose scope completed the old one.
  expect(team.memberFollowups('M1112')).toMatchObject([
    { status: 'PLANNED', scope_root_id: 'TL1000', objective: `后续跟进：${'访'.repeat(154)}`, is_due_soon: true },
    { status: 'COMPLETED', result: '已回访' },
  ]);
});

test('a fund observation is watched once, closes with a conclusion and reopens with a new review time', () => {
  const { team } = createTestTeam();
  const create = (review_at = inDays(1)) =>
    team.createFundObservation('M1112', { objective: '例行观察', review_at }, AS_EAST);
  // A review time equal to the present is not in the future.
  expect(refusal(() => create(NOW))).toBe('400 TEAM_FUND_OBSERVATION_INVALID');
  const { observation_no } = create();
  expect(refusal(create)).toBe('409 TEAM_FUND_OBSERVATION_DUPLICATE');

  const review = (status: string, note = '', review_at = '') => {
    passTime(1);
    return team.updateFundObservation(observation_no, { status, note, review_at }, AS_EAST);
  };
  // Matched by message, because several different refusals share the INVALID code.
  expect(() => review('WATCHING')).toThrow('请填写进展说明或更新复核时间');
  expect(review('WATCHING', '', inDays(3)).latest_note).toBe('资金观察复核时间已更新。');
  expect(refusal(() => review('RESOLVED', '正常'))).toBe('400 TEAM_FUND_OBSERVATION_NOTE_REQUIRED');
  expect(review('RESOLVED', '一切正常').conclusion).toBe('一切正常');
  expect(() => review('WATCHING', '再次观察')).toThrow('重新观察时必须设置新的复核时间');
  // The four entries are the opening, the new review time, the conclusion and the reopening; the
  // refused attempts in between left none.
  expect(review('WATCHING', '再次观察', inDays(5))).toMatchObject({
    conclusion: '',
    closed_at: null,
    history: { length: 4 },
  });
  expect(latestActivity(team)?.title).toBe('资金观察事项已重新打开');
});
