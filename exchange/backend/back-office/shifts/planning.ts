/*
 * Turns a request into a planned shift. The period, role, name and crew are read and checked
 * first, and the crew is tested for clashes with other unfinished shifts. The schedule, its first
 * event and its checklist are then written in one transaction. A single reading of the clock
 * serves the checks, the starting status and the timestamps, so they cannot contradict each other.
 */
import { insertRow, placeholders, queryOne } from '../../db/query.ts';
import { ADMIN_ROLES, type AdminRole } from '../../db/schema/control.ts';
import type { ShiftScheduleRow } from '../../db/schema/shifts.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { HOUR_MS, MINUTE_MS, nowIso, parseInstant } from '../../domain/dates.ts';
import { DomainError, invariant } from '../../domain/errors.ts';
import { backOfficeNo } from '../../domain/record-numbers.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import { type AdminCaller, actsForRole, findEnabledAdmin } from '../caller.ts';
import { cleanText, readCode } from '../input.ts';
import { insertChecklist } from './checklist.ts';
import { checkShiftDate, INVALID_SHIFT_ROLE, readShiftName } from './input.ts';
import { recordScheduleEvent } from './schedule-store.ts';

export type CreateScheduleInput = Input<
  'ownerRole' | 'shiftCode' | 'shiftLabel' | 'assignee' | 'backupUsername' | 'notes' | 'startAt' | 'endAt' | 'shiftDate'
>;

type Period = Pick<ShiftScheduleRow, 'start_at' | 'end_at'>;
type Crew = Pick<ShiftScheduleRow, 'assignee' | 'backup_user'>;

const SHORTEST_SHIFT_MS = 15 * MINUTE_MS;
const LONGEST_SHIFT_MS = 36 * HOUR_MS;

/**
 * Start and end are replaced by what parseInstant gives, and later steps compare those values as
 * text, both here and in SQL. Pass on the parsed values, not the request's own.
 */
function readPeriod(input: CreateScheduleInput): Period {
  const start = parseInstant(input.startAt);
  invariant(start, 'INVALID_SHIFT_START', '排班开始时间无效');
  const end = parseInstant(input.endAt);
  invariant(end, 'INVALID_SHIFT_END', '排班结束时间无效');
  return { start_at: start, end_at: end };
}

/**
 * Both limits are inclusive: 08:00 to 08:15 is exactly 15 minutes and passes, 08:00 to 08:14 does
 * not. A start in the past is allowed as long as the end is still ahead.
 */
function assertWorkable(period: Period, now: string): void {
  const duration = Date.parse(period.end_at) - Date.parse(period.start_at);
  // Tested before the limits, so that reversed or equal times get their own message instead of one
  // about duration.
  invariant(duration > 0, 'INVALID_SHIFT_RANGE', '排班结束时间必须晚于开始时间');
  const withinLimits = duration >= SHORTEST_SHIFT_MS && duration <= LONGEST_SHIFT_MS;
  invariant(withinLimits, 'INVALID_SHIFT_DURATION', '单个班次时长须在 15 分钟至 36 小时之间');
  invariant(period.end_at > now, 'SHIFT_ALREADY_ENDED', '不能创建已经结束的排班');
}

function assertMember(db: DatabaseSync, username: string, role: AdminRole, label: string): void {
  const admin = findEnabledAdmin(db, username);
  invariant(admin, 'SHIFT_MEMBER_INVALID', `${label}不存在或已停用`);
  invariant(admin.role === role, 'SHIFT_MEMBER_ROLE_MISMATCH', `${label}与排班角色不匹配`);
}

function readCrew(db: DatabaseSync, input: CreateScheduleInput, role: AdminRole, user: AdminCaller): Crew {
  // The caller is the default assignee but still has to hold the shift's role. Someone planning
  // for another role must therefore name an assignee.
  const assignee = cleanText(input.assignee || user.username, 80);
  const backup = cleanText(input.backupUsername, 80);
  assertMember(db, assignee, role, '主值班人');
  if (backup) assertMember(db, backup, role, '备班人员');
  invariant(backup !== assignee, 'SHIFT_BACKUP_DUPLICATE', '主值班人与备班人员不能相同');
  return { assignee, backup_user: backup };
}

/** Back-to-back shifts do not overlap. */
function assertNoConflict(db: DatabaseSync, crew: Crew, period: Period): void {
  // An absent backup is dropped here. Left in, its empty name would match the empty backup_user of
  // other schedules and report a clash between unrelated people.
  const people = [crew.assignee, crew.backup_user].filter(Boolean);
  // Two periods overlap when each starts before the other ends, hence the end is bound before the
  // start. Beside a shift from 08:00 to 16:00, a new one from 16:00 to 24:00 fails the test end_at
  // > 16:00 and is allowed. Each person is looked for in both posts, so the list is bound twice.
  const conflict = queryOne<ShiftScheduleRow>(
    db,
    `SELECT * FROM admin_shift_schedules
     WHERE status IN ('PLANNED', 'ACTIVE', 'HANDOVER') AND start_at < ? AND end_at > ?
       AND (assignee IN (${placeholders(people)}) OR backup_user IN (${placeholders(people)}))
     LIMIT 1`,
    period.end_at,
    period.start_at,
    ...people,
    ...people,
  );
  if (!conflict) return;
  const details = { scheduleNo: conflict.schedule_no };
  throw new DomainError('SHIFT_SCHEDULE_CONFLICT', `值班人员与排班 ${conflict.shift_label} 时间冲突`, 409, details);
}

function readPlan(db: DatabaseSync, input: CreateScheduleInput, user: AdminCaller, now: string) {
  const period = readPeriod(input);
  const role = readCode(input.ownerRole || user.role, ADMIN_ROLES, INVALID_SHIFT_ROLE);
  invariant(actsForRole(user, role), 'SHIFT_ROLE_FORBIDDEN', '只能安排当前角色的班次', 403);
  const name = readShiftName(input.shiftCode, input.shiftLabel);
  // The period is checked before the crew, so an impossible shift is refused without looking
  // anyone up.
  assertWorkable(period, now);
  const crew = readCrew(db, input, role, user);
  assertNoConflict(db, crew, period);
  // The date as the planner wrote it, which may differ from the date of the same instant in UTC.
  const shiftDate = checkShiftDate(cleanText(input.shiftDate) || cleanText(input.startAt, 10), '排班日期');
  return { ...name, ...period, ...crew, owner_role: role, shift_date: shiftDate, notes: cleanText(input.notes, 2000) };
}

/** Plans a shift with its role's checklist, and gives its number. */
export function createSchedule(db: DatabaseSync, input: CreateScheduleInput, user: AdminCaller): string {
  const now = nowIso();
  const plan = readPlan(db, input, user, now);
  const scheduleNo = backOfficeNo('SH');
  // Stays empty without a backup, so the note below simply ends after the assignee.
  const backup = plan.backup_user && `，备班 ${plan.backup_user}`;
  // The three writes belong together: ensureChecklistHandled counts pending items, so a schedule
  // saved without its checklist would pass as fully handled.
  inTransaction(db, () => {
    insertRow<ShiftScheduleRow>(db, 'admin_shift_schedules', {
      ...plan,
      schedule_no: scheduleNo,
      status: plan.start_at <= now ? 'ACTIVE' : 'PLANNED',
      created_by: user.username,
      created_at: now,
      updated_at: now,
    });
    recordScheduleEvent(db, {
      schedule_no: scheduleNo,
      action: 'CREATE',
      actor: user.username,
      note: `排班已创建，主值班人 ${plan.assignee}${backup}。`,
      created_at: now,
    });
    insertChecklist(db, scheduleNo, plan.owner_role, now);
  });
  return scheduleNo;
}
