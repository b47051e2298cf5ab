/*
 * Opens, accepts and cancels shift handover sheets. Each command first cleans its input and checks
 * the caller, then builds one step holding the numbers, the actor and the time, and passes that
 * step to every write in a single transaction. The sheet, its event and the change to a linked
 * schedule therefore stand or fall together and carry the same timestamp. A sheet leaves OPEN
 * once, for ACCEPTED or CANCELLED. The schedule's side is delegated: prepared before the sheet
 * opens, linked as it opens, then completed or released as it closes.
 */
import { insertRow, updateRows } from '../../db/query.ts';
import { ADMIN_ROLES, type AdminRole } from '../../db/schema/control.ts';
import type { ShiftHandoverEventRow, ShiftHandoverRow } from '../../db/schema/shifts.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { ensureChanged, invariant } from '../../domain/errors.ts';
import { backOfficeNo } from '../../domain/record-numbers.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { type AdminCaller, actsForRole, findEnabledAdmin } from '../caller.ts';
import { cleanText, readCode } from '../input.ts';
import {
  completeHandover,
  type HandoverLink,
  linkHandover,
  prepareHandover,
  releaseHandover,
} from './handover-link.ts';
import { isAddressedTo, mayCancel, taskSnapshot, visibleHandover } from './handover-views.ts';
import { INVALID_HANDOVER_ROLE, MAX_NOTE_LENGTH, MAX_NUMBER_LENGTH, readShiftName } from './input.ts';

export type CreateHandoverInput = Input<
  'scheduleNo' | 'ownerRole' | 'shiftCode' | 'shiftLabel' | 'summary' | 'toUsername'
>;

const TABLE = 'admin_shift_handovers';

/**
 * Reads the clock once per command, so the sheet, its event and the linked schedule all show the
 * same instant. Build it once and pass it on; a second call would give a second time.
 */
const stepOn = (sheet: Pick<ShiftHandoverRow, 'schedule_no' | 'handover_no'>, user: AdminCaller): HandoverLink => ({
  scheduleNo: sheet.schedule_no,
  handoverNo: sheet.handover_no,
  actor: user.username,
  at: nowIso(),
});

function recordStep(db: DatabaseSync, step: HandoverLink, action: ShiftHandoverEventRow['action'], note: string): void {
  const event = { handover_no: step.handoverNo, action, actor: step.actor, note, created_at: step.at };
  insertRow<ShiftHandoverEventRow>(db, 'admin_shift_handover_events', event);
}

/**
 * Closes a sheet only if it is still OPEN at the moment of writing. If two callers both read the
 * sheet as open, the second update matches no row, and the refusal raised inside the transaction
 * undoes that caller's step.
 */
function closeSheet(db: DatabaseSync, step: HandoverLink, changes: Partial<ShiftHandoverRow>): void {
  const stillOpen = { handover_no: step.handoverNo, status: 'OPEN' } as const;
  const changed = updateRows<ShiftHandoverRow>(db, TABLE, { ...changes, updated_at: step.at }, stillOpen);
  ensureChanged(changed, 'HANDOVER_ALREADY_CLOSED', '交接单已被其他人处理');
}

function readReceiver(db: DatabaseSync, value: unknown, role: AdminRole, user: AdminCaller): string {
  const username = cleanText(value, 80);
  // An empty name skips the checks below and leaves the sheet open to anyone of its role who did
  // not start it.
  if (!username) return '';
  const receiver = findEnabledAdmin(db, username);
  invariant(receiver, 'HANDOVER_RECEIVER_INVALID', '指定接班人不存在或已停用');
  // The receiver must match the sheet's role rather than the caller's, because acceptHandover
  // demands that same match later.
  invariant(receiver.role === role, 'HANDOVER_RECEIVER_ROLE_MISMATCH', '接班人与交接角色不匹配');
  invariant(username !== user.username, 'HANDOVER_SELF_ACCEPT_FORBIDDEN', '不能将交接单指定给自己');
  return username;
}

/** A sheet for a schedule takes its role and its shift from the schedule, whatever the request says. */
function readSheet(db: DatabaseSync, input: CreateHandoverInput, user: AdminCaller) {
  const scheduleNo = cleanText(input.scheduleNo, MAX_NUMBER_LENGTH);
  // With a schedule number, this refuses early unless the caller may hand that shift over now.
  // Without one the sheet stands alone, and role and shift name come from the request.
  const schedule = scheduleNo ? prepareHandover(db, scheduleNo, user) : undefined;
  // The first filled value wins: the schedule's role, then the requested role, then the caller's
  // own.
  const role = readCode(schedule?.owner_role || input.ownerRole || user.role, ADMIN_ROLES, INVALID_HANDOVER_ROLE);
  invariant(actsForRole(user, role), 'HANDOVER_ROLE_FORBIDDEN', '只能发起当前角色的交接班', 403);
  const name = readShiftName(schedule?.shift_code ?? input.shiftCode, schedule?.shift_label ?? input.shiftLabel);
  const summary = cleanText(input.summary, 2000);
  // Measured after cleaning, so it is the stored text that must have four characters.
  invariant(summary.length >= 4, 'INVALID_HANDOVER_SUMMARY', '交接摘要至少需要 4 个字符');
  const receiver = readReceiver(db, input.toUsername, role, user);
  return { schedule_no: scheduleNo, ...name, owner_role: role, from_user: user.username, to_user: receiver, summary };
}

/** Opens a sheet over a frozen snapshot of the role's tasks, and gives its number. */
export function createHandover(db: DatabaseSync, input: CreateHandoverInput, user: AdminCaller): string {
  const sheet = { ...readSheet(db, input, user), handover_no: backOfficeNo('HO') };
  // Uses the role settled by readSheet, so a sheet for a schedule freezes the tasks of the
  // schedule's role.
  const tasks = taskSnapshot(db, sheet.owner_role);
  const step = stepOn(sheet, user);
  inTransaction(db, () => {
    insertRow<ShiftHandoverRow>(db, TABLE, {
      ...sheet,
      status: 'OPEN',
      snapshot_json: JSON.stringify(tasks.rows),
      open_task_count: tasks.openCount,
      overdue_task_count: tasks.overdueCount,
      escalated_task_count: tasks.escalatedCount,
      created_at: step.at,
      updated_at: step.at,
    });
    // Claims the schedule in the same transaction. If another sheet has taken it since
    // prepareHandover looked, this refuses and the sheet inserted above is rolled back.
    if (sheet.schedule_no) linkHandover(db, step);
    recordStep(db, step, 'CREATE', `交接单已发起，冻结 ${tasks.openCount} 项未完成任务快照。`);
  });
  return sheet.handover_no;
}

export function acceptHandover(db: DatabaseSync, handoverNo: unknown, input: Input<'note'>, user: AdminCaller): void {
  const sheet = visibleHandover(db, handoverNo, user);
  const note = cleanText(input.note, MAX_NOTE_LENGTH);
  // Gives an early, clear refusal from the row just read. The guard that holds at write time is
  // the one in closeSheet.
  invariant(sheet.status === 'OPEN', 'HANDOVER_ALREADY_CLOSED', '交接单已结束，不能重复接班', 409);
  invariant(sheet.from_user !== user.username, 'HANDOVER_SELF_ACCEPT_FORBIDDEN', '交班人不能确认自己的交接单', 403);
  // Not even a super administrator takes another role's duty.
  invariant(sheet.owner_role === user.role, 'HANDOVER_ACCEPT_ROLE_MISMATCH', '只有对应角色可以确认接班', 403);
  invariant(isAddressedTo(user, sheet), 'HANDOVER_RECEIVER_MISMATCH', '该交接单已指定其他接班人', 403);
  invariant(note.length >= 2, 'HANDOVER_ACCEPTANCE_NOTE_REQUIRED', '接班确认说明至少需要 2 个字符');

  const step = stepOn(sheet, user);
  inTransaction(db, () => {
    // The receiver is overwritten with the person who accepted, so a sheet opened with no named
    // receiver ends up naming one.
    closeSheet(db, step, {
      status: 'ACCEPTED',
      to_user: user.username,
      accepted_by: user.username,
      acceptance_note: note,
      accepted_at: step.at,
    });
    recordStep(db, step, 'ACCEPT', note);
    // Does nothing when the sheet has no linked schedule, so both kinds of sheet share this path.
    completeHandover(db, step);
  });
}

export function cancelHandover(db: DatabaseSync, handoverNo: unknown, input: Input<'reason'>, user: AdminCaller): void {
  const sheet = visibleHandover(db, handoverNo, user);
  const reason = cleanText(input.reason, MAX_NOTE_LENGTH);
  invariant(sheet.status === 'OPEN', 'HANDOVER_ALREADY_CLOSED', '交接单已结束，不能取消', 409);
  invariant(mayCancel(user, sheet), 'HANDOVER_CANCEL_FORBIDDEN', '只有交班人或超级管理员可以取消', 403);
  invariant(reason.length >= 2, 'HANDOVER_CANCEL_REASON_REQUIRED', '取消原因至少需要 2 个字符');

  const step = stepOn(sheet, user);
  inTransaction(db, () => {
    closeSheet(db, step, {
      status: 'CANCELLED',
      cancelled_by: step.actor,
      cancel_reason: reason,
      cancelled_at: step.at,
    });
    recordStep(db, step, 'CANCEL', reason);
    // Frees the linked schedule, so that its assignee can open a new sheet for the same shift.
    releaseHandover(db, step);
  });
}
