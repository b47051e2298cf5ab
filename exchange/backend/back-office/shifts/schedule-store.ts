/*
 * Holds what the schedule commands and views share: the status rules, who may see or manage a
 * schedule, the lookup of a single one, and the writing of its events. Statuses depend on the
 * clock but are stored, so they are refreshed before rows are read. Code that selects schedules by
 * itself must call the refresh first, or it may act on an outdated status.
 */
import type { Filter } from '../../db/filter.ts';
import { execute, insertRow, queryNumber, queryOne } from '../../db/query.ts';
import type { ShiftScheduleEventRow, ShiftScheduleRow } from '../../db/schema/shifts.ts';
import { nowIso } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { textOf } from '../../domain/input.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { type AdminCaller, isSuperAdmin, visibleTo } from '../caller.ts';
import { cleanText } from '../input.ts';
import { MAX_NUMBER_LENGTH } from './input.ts';

/** Begun, or past its end and waiting to be handed over. */
export const isUnderWay = ({ status }: ShiftScheduleRow): boolean => status === 'ACTIVE' || status === 'HANDOVER';

export const isFinished = ({ status }: ShiftScheduleRow): boolean => status === 'COMPLETED' || status === 'CANCELLED';

/**
 * Managing is open to the creator and the backup too, while handing over is reserved for the
 * assignee in prepareHandover.
 */
export const managesSchedule = (user: AdminCaller, schedule: ShiftScheduleRow): boolean =>
  isSuperAdmin(user) || [schedule.created_by, schedule.assignee, schedule.backup_user].includes(user.username);

export const scheduleVisibility = (user: AdminCaller): Filter =>
  visibleTo(user, 'owner_role = ? OR assignee = ? OR backup_user = ?', user.role, user.username, user.username);

/** No timer moves schedules along: every read first brings them up to the clock. */
export function syncStatuses(db: DatabaseSync): void {
  const now = nowIso();
  // The test on end_at leaves out shifts that are already over; the second update takes those.
  execute(
    db,
    `UPDATE admin_shift_schedules SET status = 'ACTIVE', updated_at = ?
     WHERE status = 'PLANNED' AND start_at <= ? AND end_at > ?`,
    now,
    now,
    now,
  );
  // PLANNED is included for shifts that began and ended between two reads. One planned from 08:00
  // to 10:00 and first read at 11:00 goes straight to HANDOVER.
  execute(
    db,
    `UPDATE admin_shift_schedules SET status = 'HANDOVER', updated_at = ?
     WHERE status IN ('PLANNED', 'ACTIVE') AND end_at <= ?`,
    now,
    now,
  );
}

/** A schedule that the caller may not see counts as missing. */
export function visibleSchedule(db: DatabaseSync, scheduleNo: unknown, user: AdminCaller): ShiftScheduleRow {
  // Must come before the query, so that the returned row has the status callers check with
  // isUnderWay.
  syncStatuses(db);
  const filter = scheduleVisibility(user).where('schedule_no = ?', cleanText(scheduleNo, MAX_NUMBER_LENGTH));
  const row = queryOne<ShiftScheduleRow>(db, `SELECT * FROM admin_shift_schedules ${filter.sql}`, ...filter.args);
  invariant(row, 'SHIFT_SCHEDULE_NOT_FOUND', `排班 ${textOf(scheduleNo)} 不存在或当前角色不可见`, 404);
  return row;
}

export function ensureChecklistHandled(db: DatabaseSync, schedule: ShiftScheduleRow, message: string): void {
  // Only required items still PENDING block. Optional items do not, and a schedule with no items
  // passes. An item handled with an ISSUE result does not block by itself either.
  const pending = queryNumber(
    db,
    "SELECT COUNT(*) FROM admin_shift_checklist_items WHERE schedule_no = ? AND required = 1 AND status = 'PENDING'",
    schedule.schedule_no,
  );
  invariant(pending === 0, 'SHIFT_CHECKLIST_INCOMPLETE', message, 409);
}

export function recordScheduleEvent(db: DatabaseSync, event: Omit<ShiftScheduleEventRow, 'id'>): void {
  insertRow<ShiftScheduleEventRow>(db, 'admin_shift_schedule_events', event);
}
