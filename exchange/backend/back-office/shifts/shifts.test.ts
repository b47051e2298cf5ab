/*
 * Runs shift schedules, handover sheets and the task queue against one test database per test,
 * with a clock that moves when a test asks it to. Each test starts from goOnDuty, which plans a
 * running shift and returns helpers bound to its number. A step is then judged by the view it
 * returns or by the refusal code that codeOf reads. The three parts affect each other: a checklist
 * issue opens a task, a sheet freezes the open tasks, and accepting the sheet completes the shift.
 */
import { describe, expect, it } from 'vitest';
import { minutesAfter } from '../../domain/dates.ts';
import { passMinutes } from '../../testing/clock.ts';
import {
  AUDITOR,
  codeOf,
  createTestOffice,
  only,
  REVIEWER,
  ROOT,
  SECOND_REVIEWER,
  START,
  THIRD_REVIEWER,
} from '../testing/office-fixture.ts';
import { AdminShiftHandovers } from './admin-shift-handovers.ts';
import { AdminShiftSchedules } from './admin-shift-schedules.ts';
import type { ChecklistInput } from './checklist.ts';
import type { CreateHandoverInput } from './handover-commands.ts';
import type { CreateScheduleInput } from './planning.ts';

/**
 * The offsets are minutes from START and may be negative: period(-60, 0) runs from 01:00 to 02:00
 * UTC and has just ended.
 */
const period = (from: number, to: number) => ({ startAt: minutesAfter(START, from), endAt: minutesAfter(START, to) });

/** The reviewer is on an eight-hour shift that has just begun. Its checklist items are 1, 2 and 3. */
function goOnDuty() {
  const office = createTestOffice();
  const schedules = new AdminShiftSchedules(office.db, office.workItems);
  const handovers = new AdminShiftHandovers(office.db);
  // The input is spread after the default label, so a test can replace the label as well as supply
  // the times.
  const plan = (input: CreateScheduleInput, user = REVIEWER) =>
    schedules.create({ shiftLabel: '复核白班', ...input }, user);
  const scheduleNo = plan(period(0, 480)).schedule_no;
  // A given input replaces the default finding entirely, so passing {} sends no result at all.
  const check = (id: number, input: ChecklistInput = { result: 'NORMAL' }, user = REVIEWER) =>
    schedules.updateChecklist(scheduleNo, id, input, user);
  const checkAll = () => [1, 2, 3].map((id) => check(id));
  // The fixed note has two characters, the minimum that a transition accepts, so a refusal seen
  // through this helper has another cause.
  const move = (status: string, user = REVIEWER) => schedules.transition(scheduleNo, { status, note: '说明' }, user);
  // Fields of the input win over the defaults, which lets a test name another schedule number or
  // receiver.
  const handOver = (input: CreateHandoverInput = {}, user = REVIEWER) =>
    handovers.create({ scheduleNo, summary: '一切正常', ...input }, user);
  return { ...office, schedules, handovers, scheduleNo, plan, check, checkAll, move, handOver };
}

it('works a shift, hands it over and escalates the issue that nobody claimed', () => {
  const { schedules, handovers, workItems, scheduleNo, check, handOver } = goOnDuty();
  // A finding may also arrive as a lower-case status: 'done' comes back as the result NORMAL.
  check(1, { status: 'done' });
  const shift = check(2, { result: 'issue', note: '风险事件激增' });
  // Reporting an issue handles its item, so two items count as done, yet item 3 is still pending
  // and blocks the handover.
  expect(shift).toMatchObject({ checklist_done: 2, checklist_issue_open_count: 1, can_handover: false });
  expect(shift.checklist).toMatchObject([
    { result: 'NORMAL', work_sla_state: '' },
    { status: 'DONE', issue_priority: 'P1', work_status: 'OPEN', work_sla_remaining_minutes: 60 },
    { status: 'PENDING', required: true },
  ]);
  // The issue has opened the one task in the queue. Its source key joins the schedule number and
  // the code of the checklist item, which ties the task to that item.
  const issue = only(workItems.list({}, REVIEWER));
  expect(issue).toMatchObject({ category: 'REVIEW', source_key: `SHIFT_CHECKLIST:${scheduleNo}:RISK_EVENTS` });
  expect(codeOf(handOver)).toBe('SHIFT_CHECKLIST_INCOMPLETE');
  // A skipped item counts as handled once it carries a note.
  expect(check(3, { result: 'SKIPPED', note: '今日未结算' }).can_handover).toBe(true);

  // The issue's task had 60 minutes left, so 61 puts it one minute past its deadline.
  passMinutes(61);
  // For a sheet tied to a shift, the label comes from the shift and the one passed here is
  // dropped. The sender may cancel the sheet but not accept it.
  const sheet = handOver({ toUsername: 'remy', shiftLabel: '不采用' });
  expect(sheet).toMatchObject({ shift_label: '复核白班', overdue_task_count: 1, can_accept: false, can_cancel: true });
  // Escalating between the creation and the acceptance of the sheet shows that the snapshot is
  // frozen: it still reports level 0 below.
  expect(workItems.escalateOverdue().workNos).toEqual([issue.work_no]);
  expect(handovers.accept(sheet.handover_no, { note: '收到' }, SECOND_REVIEWER)).toMatchObject({
    status: 'ACCEPTED',
    snapshot: [{ work_no: issue.work_no, overdue: true, escalation_level: 0 }],
    events: [{ note: '交接单已发起，冻结 1 项未完成任务快照。' }, { action: 'ACCEPT' }],
  });
  // Accepting the sheet has completed the shift in the receiver's name. Unlike the snapshot, the
  // checklist reads the task as it is now, hence ESCALATED.
  expect(schedules.detail(scheduleNo, REVIEWER)).toMatchObject({
    status: 'COMPLETED',
    checklist: [{}, { work_sla_state: 'ESCALATED', work_overdue: true }, {}],
    events: [{ action: 'CREATE' }, { action: 'LINK_HANDOVER' }, { action: 'COMPLETE_HANDOVER', actor: 'remy' }],
  });

  // Ending the task moves the issue from the open count to the closed one, even on a completed
  // shift, and adds no event to the three that the shift has.
  workItems.update(issue.work_no, { status: 'CANCELLED', resolution: '误报' }, SECOND_REVIEWER);
  const counts = { checklist_issue_open_count: 0, checklist_issue_closed_count: 1, event_count: 3 };
  expect(schedules.list({}, REVIEWER)).toMatchObject([counts]);
});

describe('planning', () => {
  // Each row spoils a plan for minutes 600 to 700, which is otherwise clear of the running shift.
  // The first row has two faults and shows that the start is read before the role. The duration
  // rows lie just outside the limits: 14 minutes is one too short, and 601 + 2160 - 600 = 2161
  // minutes is one over 36 hours. The conflict row overlaps rita's shift by its last minute, and
  // being a backup is enough to clash.
  it.each([
    [{ startAt: 'soon', ownerRole: 'x' }, 'INVALID_SHIFT_START'],
    [{ endAt: undefined }, 'INVALID_SHIFT_END'],
    [{ ownerRole: 'AUDITOR' }, 'SHIFT_ROLE_FORBIDDEN'],
    [{ shiftCode: 'NOON' }, 'INVALID_SHIFT_CODE'],
    [{ shiftLabel: '班' }, 'INVALID_SHIFT_LABEL'],
    [period(600, 600), 'INVALID_SHIFT_RANGE'],
    [period(600, 614), 'INVALID_SHIFT_DURATION'],
    [period(600, 601 + 36 * 60), 'INVALID_SHIFT_DURATION'],
    [period(-60, 0), 'SHIFT_ALREADY_ENDED'],
    [{ assignee: 'nobody' }, 'SHIFT_MEMBER_INVALID'],
    [{ backupUsername: 'alan' }, 'SHIFT_MEMBER_ROLE_MISMATCH'],
    [{ backupUsername: 'rita' }, 'SHIFT_BACKUP_DUPLICATE'],
    [{ ...period(479, 600), assignee: 'remy', backupUsername: 'rita' }, 'SHIFT_SCHEDULE_CONFLICT'],
    [{ shiftDate: '20260302' }, 'INVALID_SHIFT_DATE'],
  ])('refuses %j', (input, code) => {
    const { plan } = goOnDuty();
    // The row is spread last, so an explicit undefined removes the default end time too.
    expect(codeOf(() => plan({ ...period(600, 700), ...input }))).toBe(code);
  });

  it('allows back-to-back shifts and moves them along with the clock', () => {
    const { schedules, plan } = goOnDuty();
    // This shift starts in the minute in which the first one ends, which is no conflict, and its
    // 15 minutes are the shortest length allowed.
    plan({ ...period(480, 495), backupUsername: 'remy' });
    // Exactly 36 hours, the longest length allowed. The shift date follows the local day of the
    // +08:00 offset, although the start falls on the day before in UTC. It can be started by hand
    // 45 hours ahead.
    const early = plan({ startAt: '2026-03-04T07:00:00+08:00', endAt: '2026-03-05T19:00:00+08:00' });
    expect(early).toMatchObject({ shift_date: '2026-03-04', start_at: '2026-03-03T23:00:00.000Z', can_start: true });
    // Minute 480 ends the first shift and begins the second, so the list shows them as HANDOVER
    // and ACTIVE without any transition by hand.
    passMinutes(480);
    const statuses = (input = {}, user = REVIEWER) => schedules.list(input, user).map((shift) => shift.status);
    expect(statuses()).toEqual(['ACTIVE', 'HANDOVER', 'PLANNED']);
    // The search ignores case and finds remy as the backup of the second shift.
    expect(statuses({ query: 'REMY' })).toEqual(['ACTIVE']);
    // Both ends of the date range are inclusive, so equal dates select one day.
    expect(statuses({ startDate: '2026-03-04', endDate: '2026-03-04' })).toEqual(['PLANNED']);
    expect(statuses({}, AUDITOR)).toEqual([]);
  });

  it('offers the enabled administrators of a role that the caller acts for', () => {
    const { db, schedules, handovers } = goOnDuty();
    // Disabling ross takes him out of both lists below. The receivers leave out the caller as
    // well, since nobody hands over to themselves.
    db.exec("UPDATE admin_users SET enabled = 0 WHERE username = 'ross'");
    expect(schedules.members('reviewer', ROOT).map((admin) => admin.username)).toEqual(['remy', 'rita']);
    expect(handovers.receivers('', REVIEWER).map((admin) => admin.username)).toEqual(['remy']);
    expect(codeOf(() => schedules.members('REVIEWER', AUDITOR))).toBe('SHIFT_ROLE_FORBIDDEN');
    expect(codeOf(() => handovers.receivers('REVIEWER', AUDITOR))).toBe('HANDOVER_ROLE_FORBIDDEN');
  });
});

describe('a shift', () => {
  it('is completed by its own people, once its checklist is handled', () => {
    const { check, checkAll, move } = goOnDuty();
    // The refusals come in the order of the checks. The auditor cannot see the shift and learns
    // only that it was not found, while a fellow reviewer sees it but may not change it.
    expect(codeOf(() => move('COMPLETED', AUDITOR))).toBe('SHIFT_SCHEDULE_NOT_FOUND');
    expect(codeOf(() => move('COMPLETED', SECOND_REVIEWER))).toBe('SHIFT_UPDATE_FORBIDDEN');
    expect(codeOf(() => check(1, {}, SECOND_REVIEWER))).toBe('SHIFT_CHECKLIST_FORBIDDEN');
    // HANDOVER is a status that a shift can have, but not one that can be requested.
    expect(codeOf(() => move('HANDOVER'))).toBe('INVALID_SHIFT_TRANSITION');
    expect(codeOf(() => move('ACTIVE'))).toBe('SHIFT_TRANSITION_CONFLICT');
    expect(codeOf(() => move('COMPLETED'))).toBe('SHIFT_CHECKLIST_INCOMPLETE');
    checkAll();
    expect(codeOf(() => check(1))).toBe('SHIFT_CHECKLIST_ALREADY_HANDLED');
    expect(move('completed')).toMatchObject({ status: 'COMPLETED', cancelled_at: null, can_cancel: false });
    // Item 1 is already handled, yet the refusal names the closed shift, so that check comes
    // first.
    expect(codeOf(() => check(1))).toBe('SHIFT_CHECKLIST_CLOSED');
  });

  it('frees its time when cancelled', () => {
    const { plan, move } = goOnDuty();
    // The super administrator may cancel a shift that is not theirs. The clock has not moved, so
    // the cancellation is stamped START.
    expect(move('CANCELLED', ROOT)).toMatchObject({ cancelled_by: 'root', cancel_reason: '说明', cancelled_at: START });
    // The same person and period would conflict if the cancelled shift still counted.
    expect(plan(period(0, 480)).status).toBe('ACTIVE');
  });

  // An issue needs a longer note than a skip: three characters are refused, while four get as far
  // as the check of the priority. The checklist has items 1 to 3, so 4 is unknown.
  it.each([
    [1, { status: 'PENDING' }, 'INVALID_CHECKLIST_RESULT'],
    [1, { result: 'SKIPPED' }, 'CHECKLIST_SKIP_NOTE_REQUIRED'],
    [1, { result: 'ISSUE', note: '有问题' }, 'CHECKLIST_ISSUE_NOTE_REQUIRED'],
    [1, { result: 'ISSUE', note: '问题很大', priority: 'P9' }, 'INVALID_CHECKLIST_ISSUE_PRIORITY'],
    [4, { result: 'NORMAL' }, 'SHIFT_CHECKLIST_NOT_FOUND'],
  ])('refuses for item %i the finding %j', (id, input, code) => {
    const { check } = goOnDuty();
    expect(codeOf(() => check(id, input))).toBe(code);
  });

  it('keeps no task for an issue that could not be recorded', () => {
    const { db, check, countRows } = goOnDuty();
    // The trigger makes the update of the checklist item fail. The task must be rolled back with
    // it, or the queue would hold an issue that no item refers to.
    db.exec("CREATE TRIGGER fail BEFORE UPDATE ON admin_shift_checklist_items BEGIN SELECT RAISE(ABORT, 'full'); END");
    expect(() => check(1, { result: 'ISSUE', note: '问题很大' })).toThrow('full');
    expect(countRows('admin_work_items')).toBe(0);
  });
});

describe('a handover sheet', () => {
  it('holds its shift until it is cancelled', () => {
    const { schedules, handovers, scheduleNo, checkAll, move, handOver } = goOnDuty();
    // With pending items, each handover below would be refused for the checklist instead.
    checkAll();
    // Managing a shift is not enough to hand it over; that is left to the person on duty.
    expect(codeOf(() => handOver({}, ROOT))).toBe('SHIFT_HANDOVER_OWNER_REQUIRED');
    expect(codeOf(() => handOver({ toUsername: 'rita' }))).toBe('HANDOVER_SELF_ACCEPT_FORBIDDEN');
    expect(codeOf(() => handOver({ toUsername: 'alan' }))).toBe('HANDOVER_RECEIVER_ROLE_MISMATCH');
    const sheetNo = handOver().handover_no;
    const cancel = (user = ROOT) => handovers.cancel(sheetNo, { reason: '填错了' }, user);
    expect(codeOf(handOver)).toBe('SHIFT_HANDOVER_EXISTS');
    expect(codeOf(() => move('CANCELLED'))).toBe('SHIFT_HANDOVER_IN_PROGRESS');
    expect(codeOf(() => cancel(SECOND_REVIEWER))).toBe('HANDOVER_CANCEL_FORBIDDEN');
    // Cancelling the sheet releases the shift, which is active again and can be handed over a
    // second time. The cancelled sheet stays in the list.
    cancel();
    expect(codeOf(cancel)).toBe('HANDOVER_ALREADY_CLOSED');
    expect(schedules.detail(scheduleNo, REVIEWER)).toMatchObject({ status: 'ACTIVE', can_handover: true });
    handOver();
    expect(handovers.list({}, SECOND_REVIEWER)).toMatchObject([{ can_accept: true }, { status: 'CANCELLED' }]);
  });

  // No row sends a note, but only the named receiver gets as far as being asked for one. The
  // others are stopped by who they are.
  it.each([
    [REVIEWER, 'HANDOVER_SELF_ACCEPT_FORBIDDEN'],
    [ROOT, 'HANDOVER_ACCEPT_ROLE_MISMATCH'],
    [AUDITOR, 'HANDOVER_NOT_FOUND'],
    [THIRD_REVIEWER, 'HANDOVER_RECEIVER_MISMATCH'],
    [SECOND_REVIEWER, 'HANDOVER_ACCEPTANCE_NOTE_REQUIRED'],
  ])('is not accepted without a note by $username', (user, code) => {
    const { handovers, handOver } = goOnDuty();
    const sheet = handOver({ scheduleNo: '', shiftLabel: '临时班', toUsername: 'remy' });
    expect(codeOf(() => handovers.accept(sheet.handover_no, {}, user))).toBe(code);
  });

  it('shows the 200 most urgent of the role’s tasks and counts them all', () => {
    const { workItems, handOver } = goOnDuty();
    const raise = (priority: string, ownerRole: string) =>
      workItems.create({ title: '待办事项', priority, ownerRole }, ROOT);
    // The P3 task is counted but falls outside the 200 places, because the P2 tasks are more
    // urgent. The auditor's P0 task is neither counted nor shown, so the total is 200 + 1 = 201.
    raise('P3', 'REVIEWER');
    raise('P0', 'AUDITOR');
    for (let raised = 0; raised < 200; raised++) raise('P2', 'ALL');
    const { snapshot, open_task_count } = handOver({ scheduleNo: '', shiftLabel: '临时班' });
    expect(open_task_count).toBe(201);
    expect(snapshot.map((task) => task.priority)).toEqual(Array(200).fill('P2'));
  });
});
