/** The schedule's side of a handover. The three writes run inside the handover sheet's transaction. */
import { execute, queryOne, updateRows } from '../../db/query.ts';
import type { ShiftScheduleEventRow, ShiftScheduleRow, ShiftStatus } from '../../db/schema/shifts.ts';
import { ensureChanged, invariant } from '../../domain/errors.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import type { AdminCaller } from '../caller.ts';
import { ensureChecklistHandled, isUnderWay, recordScheduleEvent, visibleSchedule } from './schedule-store.ts';

/** A step of a handover sheet. The schedule number is empty for a sheet without a schedule. */
export interface HandoverLink {
  scheduleNo: string;
  handoverNo: string;
  actor: string;
  at: string;
}

const TABLE = 'admin_shift_schedules';

function recordStep(db: DatabaseSync, link: HandoverLink, action: ShiftScheduleEventRow['action'], note: string): void {
  recordScheduleEvent(db, { schedule_no: link.scheduleNo, action, actor: link.actor, note, created_at: link.at });
}

/**
 * Both numbers must match. A sheet without a schedule finds no row, and neither does one whose
 * schedule now carries another handover number, so closing a sheet cannot touch a shift it does
 * not hold.
 */
function linkedSchedule(db: DatabaseSync, { scheduleNo, handoverNo }: HandoverLink): ShiftScheduleRow | undefined {
  const sql = `SELECT * FROM ${TABLE} WHERE schedule_no = ? AND handover_no = ?`;
  return queryOne<ShiftScheduleRow>(db, sql, scheduleNo, handoverNo);
}

/**
 * Works out the status a schedule would have without a sheet. For a shift from 08:00 to 16:00,
 * 07:59 gives PLANNED, 08:00 gives ACTIVE and 16:00 gives HANDOVER. The times are compared as
 * text, so they must share one format.
 */
function statusByTime(schedule: ShiftScheduleRow, now: string): ShiftStatus {
  if (schedule.end_at <= now) return 'HANDOVER';
  return schedule.start_at <= now ? 'ACTIVE' : 'PLANNED';
}

/** Gives the schedule if the caller may hand it over now. */
export function prepareHandover(db: DatabaseSync, scheduleNo: unknown, user: AdminCaller): ShiftScheduleRow {
  // This lookup brings statuses up to the clock first, so a shift still stored as PLANNED after
  // its start passes the check for being under way.
  const schedule = visibleSchedule(db, scheduleNo, user);
  // Stricter than managesSchedule: the backup, the creator and a super administrator are refused
  // unless they are the assignee.
  const isAssignee = schedule.assignee === user.username;
  invariant(isAssignee, 'SHIFT_HANDOVER_OWNER_REQUIRED', '只有该班次主值班人可以发起交接', 403);
  invariant(isUnderWay(schedule), 'SHIFT_NOT_READY_FOR_HANDOVER', '班次尚未开始或已经结束', 409);
  invariant(!schedule.handover_no, 'SHIFT_HANDOVER_EXISTS', '该班次已经关联交接单', 409);
  ensureChecklistHandled(db, schedule, '仍有必检事项未处理，请完成巡检后再交班');
  return schedule;
}

export function linkHandover(db: DatabaseSync, link: HandoverLink): void {
  // The WHERE clause repeats the conditions on status and link at write time, since the row may
  // have changed after prepareHandover read it. No matching row means a refusal, which also undoes
  // the sheet.
  const { changes } = execute(
    db,
    `UPDATE ${TABLE} SET status = 'HANDOVER', handover_no = ?, updated_at = ?
     WHERE schedule_no = ? AND handover_no = '' AND status IN ('ACTIVE', 'HANDOVER')`,
    link.handoverNo,
    link.at,
    link.scheduleNo,
  );
  ensureChanged(changes, 'SHIFT_HANDOVER_EXISTS', '排班已被其他交接单占用');
  recordStep(db, link, 'LINK_HANDOVER', `已关联交接单 ${link.handoverNo}。`);
}

export function completeHandover(db: DatabaseSync, link: HandoverLink): void {
  if (!linkedSchedule(db, link)) return;
  const changes = { status: 'COMPLETED', updated_at: link.at } as const;
  updateRows<ShiftScheduleRow>(db, TABLE, changes, { schedule_no: link.scheduleNo });
  recordStep(db, link, 'COMPLETE_HANDOVER', `交接单 ${link.handoverNo} 已确认，班次自动完成。`);
}

export function releaseHandover(db: DatabaseSync, link: HandoverLink): void {
  const schedule = linkedSchedule(db, link);
  if (!schedule) return;
  // Linking set the status to HANDOVER even for a shift still running, so it is worked out again
  // from the step's time. Clearing the number is what lets prepareHandover accept the schedule
  // again.
  const changes = { status: statusByTime(schedule, link.at), handover_no: '', updated_at: link.at };
  updateRows<ShiftScheduleRow>(db, TABLE, changes, { schedule_no: link.scheduleNo });
  recordStep(db, link, 'RELEASE_HANDOVER', `交接单 ${link.handoverNo} 已取消，班次恢复为可交接状态。`);
}
