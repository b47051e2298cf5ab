/*
 * Moves a shift to another status on request, in two stages. First the shift is loaded as far as
 * the caller may see it, and the caller's rights, the requested status, the note, the current
 * status, the checklist and any linked handover are checked in that order, so the first failure
 * decides the refusal. Then the new status and its event are written in one transaction, so
 * neither exists without the other.
 */
import { updateRows } from '../../db/query.ts';
import type { ShiftScheduleEventRow, ShiftScheduleRow, ShiftStatus } from '../../db/schema/shifts.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { ensureChanged, invariant } from '../../domain/errors.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import type { AdminCaller } from '../caller.ts';
import { cleanText, readCode } from '../input.ts';
import { MAX_NOTE_LENGTH } from './input.ts';
import { ensureChecklistHandled, managesSchedule, recordScheduleEvent, visibleSchedule } from './schedule-store.ts';

export type TransitionInput = Input<'status' | 'note'>;

interface Transition {
  from: readonly ShiftStatus[];
  action: ShiftScheduleEventRow['action'];
  refusal: string;
}

/**
 * HANDOVER is missing on purpose: requesting it is refused as an unsupported operation.
 */
const TARGETS = ['ACTIVE', 'COMPLETED', 'CANCELLED'] as const;

/**
 * A shift can be completed or cancelled from HANDOVER too, but one that is still PLANNED must be
 * started before it can be completed.
 */
const TRANSITIONS: Record<(typeof TARGETS)[number], Transition> = {
  ACTIVE: { from: ['PLANNED'], action: 'START', refusal: '只有计划中的班次可以启班' },
  COMPLETED: { from: ['ACTIVE', 'HANDOVER'], action: 'COMPLETE', refusal: '当前班次不能直接完成' },
  CANCELLED: { from: ['PLANNED', 'ACTIVE', 'HANDOVER'], action: 'CANCEL', refusal: '当前班次不能取消' },
};

/** Starts, completes or cancels a shift by hand. */
export function transitionSchedule(
  db: DatabaseSync,
  scheduleNo: unknown,
  input: TransitionInput,
  user: AdminCaller,
): void {
  const schedule = visibleSchedule(db, scheduleNo, user);
  invariant(
    managesSchedule(user, schedule),
    'SHIFT_UPDATE_FORBIDDEN',
    '只有排班创建人、值班人员或超级管理员可以更新班次',
    403,
  );
  const status = readCode(input.status, TARGETS, ['INVALID_SHIFT_TRANSITION', '不支持该排班状态操作']);
  const note = cleanText(input.note, MAX_NOTE_LENGTH);
  invariant(note.length >= 2, 'SHIFT_STATUS_NOTE_REQUIRED', '状态说明至少需要 2 个字符');
  const { from, action, refusal } = TRANSITIONS[status];
  invariant(from.includes(schedule.status), 'SHIFT_TRANSITION_CONFLICT', refusal, 409);
  if (status === 'COMPLETED') ensureChecklistHandled(db, schedule, '仍有必检事项未处理，不能完成班次');
  // This applies to each target, so a linked sheet must be accepted or cancelled first.
  invariant(!schedule.handover_no, 'SHIFT_HANDOVER_IN_PROGRESS', '班次已关联交接单，请先完成或取消交接', 409);

  const now = nowIso();
  const { schedule_no } = schedule;
  const cancellation = { cancelled_by: user.username, cancel_reason: note, cancelled_at: now };
  inTransaction(db, () => {
    // The status checked above is part of the condition. If someone has changed it since, no row
    // matches, and the count of zero goes to ensureChanged before an event is recorded.
    const changed = updateRows<ShiftScheduleRow>(
      db,
      'admin_shift_schedules',
      { status, updated_at: now, ...(status === 'CANCELLED' && cancellation) },
      { schedule_no, status: schedule.status },
    );
    ensureChanged(changed, 'SHIFT_TRANSITION_CONFLICT', '排班状态已被其他人更新');
    recordScheduleEvent(db, { schedule_no, action, actor: user.username, note, created_at: now });
  });
}
