/*
 * Builds the list and detail views of shift schedules, and the choice of people for duty. Both
 * views refresh the stored statuses first, then compute checklist counts with subqueries and add
 * flags for what the caller may do. The list filters by visibility, status, role, duty date and
 * keyword. The detail checks visibility first and then reads the counts, checklist and events by
 * the number it found.
 */
import { queryAll, queryList, queryRow } from '../../db/query.ts';
import { rankSql } from '../../db/rank.ts';
import { ADMIN_ROLES } from '../../db/schema/control.ts';
import { SHIFT_STATUSES, type ShiftScheduleEventRow, type ShiftScheduleRow } from '../../db/schema/shifts.ts';
import type { Input } from '../../domain/context.ts';
import { invariant } from '../../domain/errors.ts';
import { type PageInput, readPage } from '../../domain/paging.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { type AdminCaller, actsForRole, enabledAdminsOf, type RoleMember } from '../caller.ts';
import { cleanKeyword, cleanText, readCode, readCodeFilter } from '../input.ts';
import { checklistWithWorkState } from './checklist.ts';
import { checkShiftDate, INVALID_SHIFT_ROLE } from './input.ts';
import {
  isFinished,
  isUnderWay,
  managesSchedule,
  scheduleVisibility,
  syncStatuses,
  visibleSchedule,
} from './schedule-store.ts';

export type ScheduleListInput = PageInput & Input<'status' | 'role' | 'query' | 'startDate' | 'endDate'>;

/**
 * The counts are computed by COUNTED_COLUMNS on each read and are not stored, so a plain schedule
 * row does not have them.
 */
interface CountedScheduleRow extends ShiftScheduleRow {
  checklist_total: number;
  checklist_done: number;
  checklist_pending_required: number;
  checklist_issue_count: number;
  checklist_issue_open_count: number;
  checklist_issue_closed_count: number;
}

const SEARCHED_COLUMNS = ['schedule_no', 'shift_label', 'assignee', 'backup_user', 'notes'];
/**
 * Running shifts lead, then those waiting for handover, then planned ones. Within a status the
 * earliest start comes first.
 */
const CURRENT_FIRST = `${rankSql('status', ['ACTIVE', 'HANDOVER', 'PLANNED'])}, start_at, schedule_no DESC`;

/**
 * False for an item with no matching task, so an issue that has no work item counts as open.
 */
const TASK_CLOSED = `EXISTS (
  SELECT 1 FROM admin_work_items task WHERE task.work_no = item.work_no AND task.status IN ('COMPLETED', 'CANCELLED'))`;

/**
 * The condition goes into the SQL as text, so pass only fixed strings written in the code. It can
 * refer to `item`, and the outer query has to call the schedules table `shift`.
 */
const countItems = (condition: string) =>
  `(SELECT COUNT(*) FROM admin_shift_checklist_items item WHERE item.schedule_no = shift.schedule_no AND ${condition})`;

/**
 * Open and closed issues always add up to checklist_issue_count: with three issues, of which two
 * have a completed or cancelled task, the counts are 3, 1 and 2. An item counts as done once it is
 * no longer PENDING, whatever its result.
 */
const COUNTED_COLUMNS = `shift.*,
  ${countItems('1')} AS checklist_total,
  ${countItems("item.status <> 'PENDING'")} AS checklist_done,
  ${countItems("item.required = 1 AND item.status = 'PENDING'")} AS checklist_pending_required,
  ${countItems("item.result = 'ISSUE'")} AS checklist_issue_count,
  ${countItems(`item.result = 'ISSUE' AND NOT ${TASK_CLOSED}`)} AS checklist_issue_open_count,
  ${countItems(`item.result = 'ISSUE' AND ${TASK_CLOSED}`)} AS checklist_issue_closed_count`;

/**
 * Only the list counts events; the detail view returns the events themselves.
 */
const SELECT_LISTED = `
  SELECT ${COUNTED_COLUMNS},
    (SELECT COUNT(*) FROM admin_shift_schedule_events WHERE schedule_no = shift.schedule_no) AS event_count
  FROM admin_shift_schedules shift`;

/** `can_complete` does not look at the checklist: the refusal then tells the user what is missing. */
function publicSchedule<Row extends CountedScheduleRow>(row: Row, user: AdminCaller) {
  const manages = managesSchedule(user, row);
  // While a handover sheet holds the schedule, completing, cancelling and a second handover are
  // not offered. The sheet's own closing completes or releases the shift.
  const unlinked = !row.handover_no;
  // can_handover follows the checks in prepareHandover, so it asks for the assignee and no pending
  // required items. A backup may thus see can_complete without can_handover.
  return {
    ...row,
    can_start: manages && row.status === 'PLANNED',
    can_complete: manages && isUnderWay(row) && unlinked,
    can_cancel: manages && !isFinished(row) && unlinked,
    can_handover: row.assignee === user.username && isUnderWay(row) && unlinked && !row.checklist_pending_required,
    can_update_checklist: manages && !isFinished(row),
  };
}

export function listSchedules(db: DatabaseSync, input: ScheduleListInput, user: AdminCaller) {
  // Runs before the filter is applied; otherwise a search for ACTIVE would miss a shift that has
  // just begun.
  syncStatuses(db);
  const filter = scheduleVisibility(user)
    .equals('status', readCodeFilter(input.status, SHIFT_STATUSES, ['INVALID_SHIFT_STATUS', '无效排班状态']))
    .equals('owner_role', readCodeFilter(input.role, ADMIN_ROLES, INVALID_SHIFT_ROLE));
  const startDate = cleanText(input.startDate, 10);
  const endDate = cleanText(input.endDate, 10);
  // Both ends are inclusive and test the duty date, not the start time. The same day given twice
  // lists that single day.
  if (startDate) filter.where('shift_date >= ?', checkShiftDate(startDate, '开始日期'));
  if (endDate) filter.where('shift_date <= ?', checkShiftDate(endDate, '结束日期'));
  filter.searchJoined(SEARCHED_COLUMNS, cleanKeyword(input.query));

  return queryList<CountedScheduleRow & { event_count: number }>(db, {
    select: SELECT_LISTED,
    filter,
    orderBy: CURRENT_FIRST,
    page: readPage(input, 300, 500),
  }).map((row) => publicSchedule(row, user));
}

export function scheduleDetail(db: DatabaseSync, scheduleNo: unknown, user: AdminCaller) {
  // This lookup is the access check. The queries below go by number alone, so it must stay ahead
  // of them.
  const { schedule_no: number } = visibleSchedule(db, scheduleNo, user);
  const sql = `SELECT ${COUNTED_COLUMNS} FROM admin_shift_schedules shift WHERE schedule_no = ?`;
  return {
    ...publicSchedule(queryRow<CountedScheduleRow>(db, sql, number), user),
    checklist: checklistWithWorkState(db, number),
    events: queryAll<Omit<ShiftScheduleEventRow, 'schedule_no'>>(
      db,
      `SELECT id, action, actor, note, created_at FROM admin_shift_schedule_events
       WHERE schedule_no = ? ORDER BY created_at, id`,
      number,
    ),
  };
}

/** Who can be put on duty for a role. */
export function shiftMembers(db: DatabaseSync, wantedRole: unknown, user: AdminCaller): RoleMember[] {
  const role = readCode(wantedRole || user.role, ADMIN_ROLES, INVALID_SHIFT_ROLE);
  invariant(actsForRole(user, role), 'SHIFT_ROLE_FORBIDDEN', '只能查看当前角色的排班成员', 403);
  // Unlike handoverReceivers, this keeps the caller in the list, since people may put themselves
  // on duty.
  return enabledAdminsOf(db, role);
}
