/*
 * Exercises the work-item service of the back office through a test office: creation, listing,
 * updates, bulk claims and the escalation of late items. Most cases start from openQueue, whose
 * one P1 item the tests then change as different callers. Time stands at START until passMinutes
 * moves it, so deadlines can be compared exactly as minutes after START. Refusals are compared by
 * error code, and several cases then check that the refused call left nothing behind.
 */
import { describe, expect, it } from 'vitest';
import { minutesAfter } from '../../domain/dates.ts';
import { passMinutes } from '../../testing/clock.ts';
import type { AdminCaller } from '../caller.ts';
import {
  AUDITOR,
  codeOf,
  createTestOffice,
  OPERATOR,
  REVIEWER,
  ROOT,
  SECOND_REVIEWER,
  START,
} from '../testing/office-fixture.ts';
import type { CreateWorkItemInput } from './commands.ts';
import type { UpdateWorkItemInput } from './update.ts';

/** A queue with one P1 item that the super administrator has raised for the reviewers. */
function openQueue() {
  const office = createTestOffice();
  const { workItems } = office;
  // Fields in the input override these defaults, so a test names just what it varies. The
  // lower-case priority and role are deliberate input, since the service stores them in capitals.
  const create = (input: CreateWorkItemInput = {}, user = ROOT) =>
    workItems.create({ title: '复核一项申请', priority: 'p1', ownerRole: 'reviewer', ...input }, user).work_no;
  const workNo = create();
  // Bound to the first item. Tests that change another item must call workItems.update with its
  // number.
  const update = (input: UpdateWorkItemInput, user: AdminCaller = REVIEWER) => workItems.update(workNo, input, user);
  return { ...office, create, workNo, update };
}

describe('creating', () => {
  it('takes the defaults and their deadlines', () => {
    // P2 allows 240 minutes for a response and 1440 for completion. Nobody has claimed the item
    // yet, so the remaining time counts down to the nearer response deadline: 240, not 1440.
    expect(createTestOffice().workItems.create({ title: ' 检查仓库 ' }, OPERATOR)).toMatchObject({
      work_no: expect.stringMatching(/^WK-[0-9A-Z]{8}-[0-9A-F]{8}$/),
      title: '检查仓库',
      category: 'OPERATIONS',
      priority: 'P2',
      owner_role: 'OPERATOR',
      response_due_at: minutesAfter(START, 240),
      due_at: minutesAfter(START, 1440),
      sla_state: 'ON_TRACK',
      sla_remaining_minutes: 240,
      events: [{ action: 'CREATE', actor: 'olga', to_status: 'OPEN' }],
    });
  });

  // The first two rows each hold two bad fields and so fix the order of checks: title before
  // category, category before priority. The three-character title is refused, while the four
  // characters left after trimming in the test above are accepted.
  it.each([
    [{ title: '太短了', category: 'x' }, 'INVALID_WORK_ITEM_TITLE'],
    [{ category: 'x', priority: 'x' }, 'INVALID_WORK_ITEM_CATEGORY'],
    [{ priority: 'P4' }, 'INVALID_WORK_ITEM_PRIORITY'],
    [{ ownerRole: 'x' }, 'INVALID_WORK_ITEM_OWNER_ROLE'],
    [{ ownerRole: 'SUPER_ADMIN' }, 'WORK_ITEM_OWNER_FORBIDDEN'],
    [{ dueAt: 'soon' }, 'INVALID_WORK_ITEM_DATE'],
  ])('refuses %j', (input, code) => {
    const { create, countRows } = openQueue();
    expect(codeOf(() => create(input, OPERATOR))).toBe(code);
    // The one row is the item from openQueue, so the refused creation inserted nothing.
    expect(countRows('admin_work_items')).toBe(1);
  });

  it('seeds the starter items only into an empty queue', () => {
    const { workItems } = createTestOffice();
    workItems.seedDefaults();
    // The second call must add nothing; otherwise the list below would hold six items instead of
    // three.
    workItems.seedDefaults();
    expect(workItems.list({}, ROOT).map((item) => item.owner_role)).toEqual(['REVIEWER', 'OPERATOR', 'AUDITOR']);
  });
});

describe('listing', () => {
  it('shows a caller what concerns them, in working order', () => {
    const { workItems, create, workNo } = openQueue();
    const urgent = create({ priority: 'P0', ownerRole: 'ALL', description: 'Server Room' });
    const claimed = create({ priority: 'P3' });
    const hidden = create({ ownerRole: 'AUDITOR' }, OPERATOR);
    workItems.update(claimed, { claim: true }, REVIEWER);
    // Sixteen minutes exceed the 15-minute response time of P0 but not the 60 minutes of P1, so
    // the urgent item alone becomes overdue.
    passMinutes(16);
    const numbers = (input = {}, user = REVIEWER) => workItems.list(input, user).map((item) => item.work_no);

    // The reviewer's own claimed item leads although it is P3; the unclaimed ones follow by
    // priority, P0 before P1. The auditor's item is absent.
    expect(numbers()).toEqual([claimed, urgent, workNo]);
    // The operator sees the item addressed to ALL and also the auditor's item, having raised that
    // one.
    expect(numbers({}, OPERATOR)).toEqual([urgent, hidden]);
    expect(numbers({ scope: 'mine' })).toEqual([claimed]);
    expect(numbers({ scope: 'unassigned', priority: 'p1' })).toEqual([workNo]);
    expect(numbers({ scope: 'overdue' })).toEqual([urgent]);
    expect(numbers({ query: 'SERVER', status: 'open' })).toEqual([urgent]);
    expect(codeOf(() => numbers({ scope: 'late' }))).toBe('INVALID_WORK_ITEM_SCOPE');
    // An item outside the caller's sight is answered as if it did not exist, so the error does not
    // reveal it.
    expect(codeOf(() => workItems.addNote(hidden, { note: '看看' }, REVIEWER))).toBe('WORK_ITEM_NOT_FOUND');
  });
});

describe('updating', () => {
  it('leaves one event for each step of an item’s life', () => {
    const { workItems, workNo, update } = openQueue();
    update({ claim: 'TRUE' });
    passMinutes(90);
    // Release keeps the time of the first claim. Ninety minutes exceed the 60-minute response time
    // of P1, yet the item is not overdue because it was claimed at START.
    expect(update({ assignee: '', status: 'OPEN' })).toMatchObject({ first_claimed_at: START, overdue: false });
    update({ assignee: 'remy' }, ROOT);
    update({ priority: 'P0' }, ROOT);
    // A reviewer's priority and deadline are ignored rather than refused, and the call still
    // leaves an UPDATE event. The deadline is still the 480 minutes of the original P1, so raising
    // the priority to P0 did not move it either.
    expect(update({ priority: 'P3', dueAt: '' })).toMatchObject({ priority: 'P0', due_at: minutesAfter(START, 480) });
    // The claim succeeds although the item was last assigned to someone else, and first_claimed_at
    // keeps the earlier time.
    expect(update({ claim: true })).toMatchObject({ assignee: 'rita', first_claimed_at: START });
    update({ status: 'BLOCKED', resolution: '等待材料' });
    update({ status: 'IN_PROGRESS', resolution: '' });
    const done = update({ status: 'COMPLETED', resolution: '已经复核' });
    expect(done).toMatchObject({ completed_at: minutesAfter(START, 90), sla_state: 'CLOSED' });
    // The status in the same request does not help: a completed item has to be reopened before it
    // can be claimed. This refusal, like the note below, leaves no entry in the event list checked
    // at the end.
    expect(codeOf(() => update({ claim: true, status: 'OPEN' }))).toBe('WORK_ITEM_NOT_CLAIMABLE');
    expect(workItems.addNote(workNo, { note: '补充说明' }, REVIEWER).notes).toMatchObject([{ author: 'rita' }]);

    const reopened = update({ status: 'OPEN' });
    expect(reopened).toMatchObject({ assignee: '', first_claimed_at: null, completed_at: null });
    // Reopening starts new deadlines from the current minute, 90, with the P0 times of 15 and 120
    // minutes: 90 + 15 = 105 and 90 + 120 = 210.
    expect([reopened.response_due_at, reopened.due_at]).toEqual([minutesAfter(START, 105), minutesAfter(START, 210)]);
    expect(reopened.events.map((event) => event.action).join(' ')).toBe(
      'CREATE CLAIM RELEASE ASSIGN PRIORITY_CHANGE UPDATE CLAIM BLOCK STATUS_CHANGE COMPLETE REOPEN',
    );
  });

  // Each input meets an item that REVIEWER has claimed. Completion needs both a resolution and an
  // assignee, and a second reviewer cannot release a colleague's claim. The auditor gets "not
  // found" instead of a role error because the item is not visible to that role.
  it.each([
    [{ status: 'DONE' }, REVIEWER, 'INVALID_WORK_ITEM_STATUS'],
    [{ status: 'COMPLETED' }, REVIEWER, 'WORK_ITEM_RESOLUTION_REQUIRED'],
    [{ status: 'COMPLETED', resolution: '完成', assignee: null }, REVIEWER, 'WORK_ITEM_ASSIGNEE_REQUIRED'],
    [{ assignee: 'remy' }, REVIEWER, 'WORK_ITEM_ASSIGN_FORBIDDEN'],
    [{ assignee: '' }, SECOND_REVIEWER, 'WORK_ITEM_ASSIGN_FORBIDDEN'],
    [{ assignee: 'nobody' }, ROOT, 'WORK_ITEM_ASSIGNEE_INVALID'],
    [{ assignee: 'alan' }, ROOT, 'WORK_ITEM_ASSIGNEE_ROLE_MISMATCH'],
    [{ claim: true }, AUDITOR, 'WORK_ITEM_NOT_FOUND'],
  ])('refuses %j on a claimed item', (input, user, code) => {
    const { workItems, workNo, update } = openQueue();
    const before = update({ claim: true });
    expect(codeOf(() => update(input, user))).toBe(code);
    // Compares the whole detail, events included, so a refused update may not leave even a trace
    // in the history.
    expect(workItems.detail(workNo, ROOT)).toEqual(before);
  });

  it('refuses to skip a status, or to claim for another role', () => {
    const { workItems, create, update } = openQueue();
    expect(codeOf(() => update({ status: 'COMPLETED', resolution: '完成' }))).toBe('INVALID_WORK_ITEM_TRANSITION');
    const raised = create({}, OPERATOR);
    // The operator raised this item and can therefore see it, so the refusal is about the role and
    // not "not found".
    expect(codeOf(() => workItems.update(raised, { claim: true }, OPERATOR))).toBe('WORK_ITEM_CLAIM_ROLE_MISMATCH');
  });

  it('answers an update that takes the item out of the caller’s sight', () => {
    const { workItems, create } = openQueue();
    const workNo = create({ ownerRole: 'OPERATOR' });
    // ROOT created the item, so the operator sees it through its owner role alone. The answer must
    // come from the update itself, because a fresh lookup as this caller fails, as the next line
    // shows.
    expect(workItems.update(workNo, { ownerRole: 'AUDITOR' }, OPERATOR).owner_role).toBe('AUDITOR');
    expect(codeOf(() => workItems.detail(workNo, OPERATOR))).toBe('WORK_ITEM_NOT_FOUND');
  });

  it('claims in bulk all or nothing', () => {
    const { workItems, create, workNo, update } = openQueue();
    const free = create();
    const claim = (workNos: unknown) => workItems.bulkClaim({ workNos }, REVIEWER);
    update({ claim: true }, SECOND_REVIEWER);
    // The free item comes first in the selection, so a claim made item by item would already have
    // taken it when the second one fails.
    expect(codeOf(() => claim([free, workNo]))).toBe('WORK_ITEM_ALREADY_ASSIGNED');
    expect(codeOf(() => claim([' ']))).toBe('INVALID_WORK_ITEM_SELECTION');
    expect(codeOf(() => claim(free))).toBe('INVALID_WORK_ITEM_SELECTION');
    // The same number with a leading space counts as a duplicate, giving one item and one
    // BULK_CLAIM event. That single event also shows that the failed attempt above left the free
    // item untouched.
    expect(claim([free, ` ${free}`])).toMatchObject([
      { status: 'IN_PROGRESS', assignee: 'rita', events: [{ action: 'CREATE' }, { action: 'BULK_CLAIM' }] },
    ]);
  });
});

describe('escalation', () => {
  // P1 allows 60 minutes to respond and 480 to finish. At 61 the response alone is late; at 481
  // both are, unless the item was claimed at START, which leaves just the completion deadline
  // missed.
  it.each([
    [61, false, '首响时限已逾期'],
    [481, false, '首响与处理时限均已逾期'],
    [481, true, '处理时限已逾期'],
  ])('after %i minutes (claimed: %s) happens once, for "%s"', (minutes, claim, reason) => {
    const { workItems, workNo, update } = openQueue();
    update({ claim });
    passMinutes(60);
    // At exactly 60 minutes the deadline is reached but not passed, so nothing is escalated yet.
    expect(workItems.escalateOverdue().escalated).toBe(0);
    passMinutes(minutes - 60);
    expect(workItems.escalateOverdue()).toEqual({ escalated: 1, workNos: [workNo] });
    // A repeated run must skip the item; otherwise each run would add another note, and the detail
    // below expects just one.
    expect(workItems.escalateOverdue().escalated).toBe(0);
    expect(workItems.detail(workNo, ROOT)).toMatchObject({
      sla_state: 'ESCALATED',
      notes: [{ author: 'system-sla', note: `${reason}，任务已自动升级并通知超级管理员关注。` }],
    });
  });

  it('first restores a deadline that was cleared', () => {
    const { workItems, workNo, update } = openQueue();
    expect(update({ dueAt: '' }, ROOT).due_at).toBeNull();
    passMinutes(5);
    workItems.escalateOverdue();
    // The restored deadline counts from creation, not from the run that restores it: 480 minutes
    // after START, although the run happens at minute 5.
    expect(workItems.item(workNo, ROOT).due_at).toBe(minutesAfter(START, 480));
  });
});
