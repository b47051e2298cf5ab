/*
 * Reads handover sheets for lists, details and the commands, and takes the task snapshot that a
 * new sheet freezes. Every read of a sheet goes through one visibility filter, so lists and single
 * lookups agree on who sees what. Rows leave for display with flags that tell what the caller may
 * do, built on the same rules the commands enforce. The snapshot is computed from live work items
 * when a sheet is opened; the detail view later shows the stored copy, not the current tasks.
 */
import { countBy } from '../../../shared/lists.ts';
import { queryAll, queryList, queryOne } from '../../db/query.ts';
import { rankSql } from '../../db/rank.ts';
import { ADMIN_ROLES, type AdminRole } from '../../db/schema/control.ts';
import { HANDOVER_STATUSES, type ShiftHandoverEventRow, type ShiftHandoverRow } from '../../db/schema/shifts.ts';
import type { WorkItemRow } from '../../db/schema/work-items.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { textOf } from '../../domain/input.ts';
import { parseStoredJson } from '../../domain/json.ts';
import { type PageInput, readPage } from '../../domain/paging.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { type AdminCaller, actsForRole, enabledAdminsOf, isSuperAdmin, type RoleMember, visibleTo } from '../caller.ts';
import { cleanKeyword, cleanText, readCode, readCodeFilter } from '../input.ts';
import { MOST_URGENT_FIRST_SQL, slaView, UNFINISHED_SQL } from '../work-items/sla.ts';
import { INVALID_HANDOVER_ROLE, MAX_NUMBER_LENGTH } from './input.ts';

export type HandoverListInput = PageInput & Input<'status' | 'role' | 'query'>;
type ShiftHandoverView = ReturnType<typeof publicHandover>;
type TaskSnapshotRow = Pick<WorkItemRow, (typeof SNAPSHOT_COLUMNS)[number]> & { overdue: boolean };

const SELECT = 'SELECT * FROM admin_shift_handovers';
const SEARCHED_COLUMNS = ['handover_no', 'shift_label', 'summary', 'from_user', 'to_user'];
/**
 * Open sheets lead, then accepted ones, newest first within a status. The number breaks ties
 * between equal times, which keeps the order stable from page to page.
 */
const OPEN_FIRST = `${rankSql('status', ['OPEN', 'ACCEPTED'])}, created_at DESC, handover_no DESC`;
/**
 * Limits only the stored rows; the counts on the sheet still cover every unfinished task.
 */
const MAX_SNAPSHOT_ROWS = 200;

/**
 * Feeds both the SQL and the row type, so the two cannot drift apart. Sheets already stored keep
 * the columns they were written with.
 */
const SNAPSHOT_COLUMNS = [
  'work_no',
  'title',
  'category',
  'priority',
  'status',
  'assignee',
  'reference_type',
  'reference_no',
  'response_due_at',
  'due_at',
  'first_claimed_at',
  'escalation_level',
  'escalated_at',
] as const;

/**
 * The two username terms let the giver and the named receiver find a sheet even when their own
 * role differs from the sheet's.
 */
const handoverVisibility = (user: AdminCaller) =>
  visibleTo(user, 'owner_role = ? OR from_user = ? OR to_user = ?', user.role, user.username, user.username);

export const mayCancel = (user: AdminCaller, sheet: ShiftHandoverRow): boolean =>
  isSuperAdmin(user) || sheet.from_user === user.username;

/** A sheet that names no receiver is for anyone of its role. */
export const isAddressedTo = (user: AdminCaller, sheet: ShiftHandoverRow): boolean =>
  !sheet.to_user || sheet.to_user === user.username;

function publicHandover(row: ShiftHandoverRow, user: AdminCaller) {
  // The raw snapshot text can hold up to 200 tasks, so it is left out here; handoverDetail adds it
  // back in parsed form.
  const { snapshot_json: _, ...sheet } = row;
  const isOpen = row.status === 'OPEN';
  // The flags repeat the conditions in acceptHandover and cancelHandover, apart from the length of
  // the note or reason. Change both places together, or a user is offered an action that is then
  // refused.
  return {
    ...sheet,
    can_accept: isOpen && row.from_user !== user.username && row.owner_role === user.role && isAddressedTo(user, row),
    can_cancel: isOpen && mayCancel(user, row),
  };
}

/** A role's unfinished tasks: the most urgent as rows, all of them in the counts. */
export function taskSnapshot(db: DatabaseSync, role: AdminRole) {
  // One instant for all tasks, so that none is judged overdue by a later clock than its neighbour.
  const now = nowIso();
  // Tasks owned by ALL belong to every role's snapshot, so the same task can appear on the sheets
  // of several roles.
  const tasks = queryAll<Omit<TaskSnapshotRow, 'overdue'>>(
    db,
    `SELECT ${SNAPSHOT_COLUMNS.join(', ')} FROM admin_work_items
     WHERE owner_role IN ('ALL', ?) AND ${UNFINISHED_SQL} ORDER BY ${MOST_URGENT_FIRST_SQL}`,
    role,
  ).map((task): TaskSnapshotRow => ({ ...task, overdue: slaView(task, now).overdue }));
  // With 250 unfinished tasks, the rows hold the 200 most urgent while openCount is 250. The
  // overdue and escalated counts likewise include the 50 tasks left out.
  return {
    rows: tasks.slice(0, MAX_SNAPSHOT_ROWS),
    openCount: tasks.length,
    overdueCount: countBy(tasks, (task) => task.overdue),
    escalatedCount: countBy(tasks, (task) => task.escalation_level > 0),
  };
}

export function handoverReceivers(db: DatabaseSync, wantedRole: unknown, user: AdminCaller): RoleMember[] {
  const role = readCode(wantedRole || user.role, ADMIN_ROLES, INVALID_HANDOVER_ROLE);
  invariant(actsForRole(user, role), 'HANDOVER_ROLE_FORBIDDEN', '只能查看当前角色的接班人员', 403);
  // The caller is left out because a sheet cannot be addressed to the person who opens it.
  return enabledAdminsOf(db, role).filter((admin) => admin.username !== user.username);
}

export function listHandovers(db: DatabaseSync, input: HandoverListInput, user: AdminCaller): ShiftHandoverView[] {
  const filter = handoverVisibility(user)
    .equals('status', readCodeFilter(input.status, HANDOVER_STATUSES, ['INVALID_HANDOVER_STATUS', '无效交接状态']))
    .equals('owner_role', readCodeFilter(input.role, ADMIN_ROLES, INVALID_HANDOVER_ROLE));
  filter.searchJoined(SEARCHED_COLUMNS, cleanKeyword(input.query));
  const page = readPage(input, 200, 500);
  const rows = queryList<ShiftHandoverRow>(db, { select: SELECT, filter, orderBy: OPEN_FIRST, page });
  return rows.map((row) => publicHandover(row, user));
}

/** A sheet that the caller may not see counts as missing. */
export function visibleHandover(db: DatabaseSync, handoverNo: unknown, user: AdminCaller): ShiftHandoverRow {
  // Visibility and number are tested in one query, so a hidden sheet and an unknown number give
  // the same refusal and do not reveal which it was.
  const filter = handoverVisibility(user).where('handover_no = ?', cleanText(handoverNo, MAX_NUMBER_LENGTH));
  const row = queryOne<ShiftHandoverRow>(db, `${SELECT} ${filter.sql}`, ...filter.args);
  invariant(row, 'HANDOVER_NOT_FOUND', `交接单 ${textOf(handoverNo)} 不存在或当前角色不可见`, 404);
  return row;
}

export function handoverDetail(db: DatabaseSync, handoverNo: unknown, user: AdminCaller) {
  const row = visibleHandover(db, handoverNo, user);
  // Stored JSON that parses to something other than a list is shown as an empty snapshot, so the
  // rest of the sheet can still be displayed.
  const snapshot = parseStoredJson<TaskSnapshotRow[]>(row.snapshot_json, []);
  return {
    ...publicHandover(row, user),
    snapshot: Array.isArray(snapshot) ? snapshot : [],
    events: queryAll<Omit<ShiftHandoverEventRow, 'handover_no'>>(
      db,
      `SELECT id, action, actor, note, created_at FROM admin_shift_handover_events
       WHERE handover_no = ? ORDER BY created_at, id`,
      row.handover_no,
    ),
  };
}
