/** Duty shifts with their checklists, and the handover sheets between administrators. */
import type { AdminRole } from './control.ts';
import type { WorkPriority } from './work-items.ts';

/**
 * The CHECK clauses of both the schedule and the handover table spell these codes out again, and
 * the SQL is not built from this array. A code added here alone passes the type checker and is
 * then refused by SQLite on insert.
 */
export const SHIFT_CODES = ['DAY', 'EVENING', 'NIGHT', 'CUSTOM'] as const;
type ShiftCode = (typeof SHIFT_CODES)[number];

/**
 * The table accepts any of these values at any time and knows nothing of their order, so which
 * status may follow which is for the code that updates the row to enforce.
 */
export const SHIFT_STATUSES = ['PLANNED', 'ACTIVE', 'HANDOVER', 'COMPLETED', 'CANCELLED'] as const;
export type ShiftStatus = (typeof SHIFT_STATUSES)[number];

/**
 * Repeated as literals in the CHECK on `admin_shift_handovers.status`; change both together.
 */
export const HANDOVER_STATUSES = ['OPEN', 'ACCEPTED', 'CANCELLED'] as const;
type HandoverStatus = (typeof HANDOVER_STATUSES)[number];

/**
 * Text that does not apply is stored as an empty string, not null. `cancelled_at` is the one
 * nullable column, so test the others against ''.
 */
export interface ShiftScheduleRow {
  schedule_no: string;
  /** YYYY-MM-DD */
  shift_date: string;
  shift_code: ShiftCode;
  /**
   * Required even for the fixed codes: the column is NOT NULL and has no default, so an insert
   * must supply a label for DAY just as for CUSTOM.
   */
  shift_label: string;
  owner_role: AdminRole;
  assignee: string;
  backup_user: string;
  /**
   * SQLite compares these texts character by character. A range query on `start_at` and `end_at`
   * therefore works only if every writer uses one format that sorts in time order.
   */
  start_at: string;
  end_at: string;
  status: ShiftStatus;
  notes: string;
  /**
   * Empty while no handover is linked. It is no foreign key, and `ShiftHandoverRow.schedule_no`
   * points back in the same loose way, so the writer must keep the two sides in step.
   */
  handover_no: string;
  created_by: string;
  created_at: string;
  updated_at: string;
  cancelled_by: string;
  cancel_reason: string;
  cancelled_at: string | null;
}

/**
 * The history of one schedule, deleted along with it by the cascade. Its index ends in `id`, which
 * settles the order of events that share a `created_at`.
 */
export interface ShiftScheduleEventRow {
  id: number;
  schedule_no: string;
  action: 'CREATE' | 'START' | 'COMPLETE' | 'CANCEL' | 'LINK_HANDOVER' | 'COMPLETE_HANDOVER' | 'RELEASE_HANDOVER';
  actor: string;
  note: string;
  created_at: string;
}

/**
 * `item_code` is unique within a schedule, so adding the same item twice to one shift fails, while
 * two shifts may both carry it.
 */
export interface ShiftChecklistItemRow {
  id: number;
  schedule_no: string;
  item_code: string;
  title: string;
  /**
   * 1 for required, 0 for optional; a number because SQLite has no boolean type. An insert that
   * leaves it out makes the item required.
   */
  required: number;
  status: 'PENDING' | 'DONE' | 'SKIPPED';
  /**
   * Checked separately from `status`, and no constraint ties the two, so an update has to set
   * both. ISSUE exists only here: an item with a problem still needs one of the three values of
   * `status`.
   */
  result: 'PENDING' | 'NORMAL' | 'SKIPPED' | 'ISSUE';
  /**
   * The empty string means no priority and is listed in the CHECK for that reason; null would be
   * refused by NOT NULL.
   */
  issue_priority: WorkPriority | '';
  /** The task opened for an issue; empty for none. */
  work_no: string;
  note: string;
  completed_by: string;
  completed_at: string | null;
  created_at: string;
  updated_at: string;
}

/**
 * Holds its own copy of the shift's code, label and role and has no foreign key to the schedule.
 * It can exist without one, with `schedule_no` empty, and it stays when a schedule is deleted.
 */
export interface ShiftHandoverRow {
  handover_no: string;
  schedule_no: string;
  shift_code: ShiftCode;
  shift_label: string;
  owner_role: AdminRole;
  from_user: string;
  /** Empty when no receiver is named. */
  to_user: string;
  status: HandoverStatus;
  summary: string;
  /**
   * JSON text. The default '[]' lets a reader parse a row that was inserted without a snapshot and
   * get an empty list.
   */
  snapshot_json: string;
  /**
   * This and the next two counts are stored numbers that nothing in the schema recalculates, so
   * later changes to tasks do not reach them. The CHECKs refuse values below 0.
   */
  open_task_count: number;
  overdue_task_count: number;
  escalated_task_count: number;
  /**
   * Kept apart from `to_user`, which may be empty, so the person who accepts is recorded even when
   * no receiver was named.
   */
  accepted_by: string;
  acceptance_note: string;
  accepted_at: string | null;
  cancelled_by: string;
  cancel_reason: string;
  cancelled_at: string | null;
  created_at: string;
  updated_at: string;
}

export interface ShiftHandoverEventRow {
  id: number;
  handover_no: string;
  action: 'CREATE' | 'ACCEPT' | 'CANCEL';
  actor: string;
  note: string;
  created_at: string;
}

/**
 * Each statement has IF NOT EXISTS, so running the script again is harmless, but it also leaves an
 * existing table as it is: a new column or a longer CHECK list needs a migration of its own. The
 * cascades work only on connections where SQLite enforces foreign keys.
 */
export const SHIFT_SCHEMA = `
CREATE TABLE IF NOT EXISTS admin_shift_schedules (
  schedule_no TEXT PRIMARY KEY,
  shift_date TEXT NOT NULL,
  shift_code TEXT NOT NULL CHECK (shift_code IN ('DAY', 'EVENING', 'NIGHT', 'CUSTOM')),
  shift_label TEXT NOT NULL,
  owner_role TEXT NOT NULL CHECK (owner_role IN ('SUPER_ADMIN', 'OPERATOR', 'REVIEWER', 'AUDITOR')),
  assignee TEXT NOT NULL,
  backup_user TEXT NOT NULL DEFAULT '',
  start_at TEXT NOT NULL,
  end_at TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('PLANNED', 'ACTIVE', 'HANDOVER', 'COMPLETED', 'CANCELLED')),
  notes TEXT NOT NULL DEFAULT '',
  handover_no TEXT NOT NULL DEFAULT '',
  created_by TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  cancelled_by TEXT NOT NULL DEFAULT '',
  cancel_reason TEXT NOT NULL DEFAULT '',
  cancelled_at TEXT
);
CREATE INDEX IF NOT EXISTS idx_admin_shift_schedules_role_time
  ON admin_shift_schedules (owner_role, start_at, end_at, status);
CREATE INDEX IF NOT EXISTS idx_admin_shift_schedules_assignee_time
  ON admin_shift_schedules (assignee, backup_user, start_at, end_at, status);

CREATE TABLE IF NOT EXISTS admin_shift_schedule_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  schedule_no TEXT NOT NULL REFERENCES admin_shift_schedules (schedule_no) ON DELETE CASCADE,
  action TEXT NOT NULL CHECK (
    action IN ('CREATE', 'START', 'COMPLETE', 'CANCEL', 'LINK_HANDOVER', 'COMPLETE_HANDOVER', 'RELEASE_HANDOVER')
  ),
  actor TEXT NOT NULL,
  note TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_admin_shift_schedule_events_time
  ON admin_shift_schedule_events (schedule_no, created_at, id);

CREATE TABLE IF NOT EXISTS admin_shift_checklist_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  schedule_no TEXT NOT NULL REFERENCES admin_shift_schedules (schedule_no) ON DELETE CASCADE,
  item_code TEXT NOT NULL,
  title TEXT NOT NULL,
  required INTEGER NOT NULL DEFAULT 1 CHECK (required IN (0, 1)),
  status TEXT NOT NULL DEFAULT 'PENDING' CHECK (status IN ('PENDING', 'DONE', 'SKIPPED')),
  result TEXT NOT NULL DEFAULT 'PENDING' CHECK (result IN ('PENDING', 'NORMAL', 'SKIPPED', 'ISSUE')),
  issue_priority TEXT NOT NULL DEFAULT '' CHECK (issue_priority IN ('', 'P0', 'P1', 'P2', 'P3')),
  work_no TEXT NOT NULL DEFAULT '',
  note TEXT NOT NULL DEFAULT '',
  completed_by TEXT NOT NULL DEFAULT '',
  completed_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (schedule_no, item_code)
);
CREATE INDEX IF NOT EXISTS idx_admin_shift_checklist_status
  ON admin_shift_checklist_items (schedule_no, status, required, id);

CREATE TABLE IF NOT EXISTS admin_shift_handovers (
  handover_no TEXT PRIMARY KEY,
  schedule_no TEXT NOT NULL DEFAULT '',
  shift_code TEXT NOT NULL CHECK (shift_code IN ('DAY', 'EVENING', 'NIGHT', 'CUSTOM')),
  shift_label TEXT NOT NULL,
  owner_role TEXT NOT NULL CHECK (owner_role IN ('SUPER_ADMIN', 'OPERATOR', 'REVIEWER', 'AUDITOR')),
  from_user TEXT NOT NULL,
  to_user TEXT NOT NULL DEFAULT '',
  status TEXT NOT NULL CHECK (status IN ('OPEN', 'ACCEPTED', 'CANCELLED')),
  summary TEXT NOT NULL,
  snapshot_json TEXT NOT NULL DEFAULT '[]',
  open_task_count INTEGER NOT NULL DEFAULT 0 CHECK (open_task_count >= 0),
  overdue_task_count INTEGER NOT NULL DEFAULT 0 CHECK (overdue_task_count >= 0),
  escalated_task_count INTEGER NOT NULL DEFAULT 0 CHECK (escalated_task_count >= 0),
  accepted_by TEXT NOT NULL DEFAULT '',
  acceptance_note TEXT NOT NULL DEFAULT '',
  accepted_at TEXT,
  cancelled_by TEXT NOT NULL DEFAULT '',
  cancel_reason TEXT NOT NULL DEFAULT '',
  cancelled_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_admin_shift_handovers_role_status
  ON admin_shift_handovers (owner_role, status, created_at DESC);
CREATE INDEX IF NOT EXISTS idx_admin_shift_handovers_receiver
  ON admin_shift_handovers (to_user, status, created_at DESC);

CREATE TABLE IF NOT EXISTS admin_shift_handover_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  handover_no TEXT NOT NULL REFERENCES admin_shift_handovers (handover_no) ON DELETE CASCADE,
  action TEXT NOT NULL CHECK (action IN ('CREATE', 'ACCEPT', 'CANCEL')),
  actor TEXT NOT NULL,
  note TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_admin_shift_handover_events_time
  ON admin_shift_handover_events (handover_no, created_at, id);
`;
