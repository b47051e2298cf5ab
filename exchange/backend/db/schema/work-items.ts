/** Back-office tasks with their notes, responsibility events, evidence, reviews and remediations. */
import { ADMIN_ROLES } from './control.ts';

/**
 * Repeated as literals in the CHECK on `admin_work_items.category`, so the array and the SQL must
 * change together.
 */
export const WORK_CATEGORIES = ['OPERATIONS', 'REVIEW', 'AUDIT', 'SYSTEM'] as const;
export type WorkCategory = (typeof WORK_CATEGORIES)[number];

/**
 * The names sort as text from P0 to P3, and `idx_admin_work_items_role_status` relies on that to
 * return P0 first within a role and status. The checklist table in shifts.ts lists the same
 * values, plus an empty one.
 */
export const WORK_PRIORITIES = ['P0', 'P1', 'P2', 'P3'] as const;
export type WorkPriority = (typeof WORK_PRIORITIES)[number];

/**
 * The CHECK limits a task to these values but not the moves between them, so the table would
 * accept a step from COMPLETED back to OPEN.
 */
export const WORK_STATUSES = ['OPEN', 'IN_PROGRESS', 'BLOCKED', 'COMPLETED', 'CANCELLED'] as const;
export type WorkStatus = (typeof WORK_STATUSES)[number];

/**
 * Follows `ADMIN_ROLES` automatically, whereas the CHECK on `owner_role` lists the roles by hand.
 * A new admin role would be valid for this type at once and still be refused by the table. ALL is
 * an extra value for tasks and is not itself taken from the admin roles.
 */
export const WORK_OWNER_ROLES = ['ALL', ...ADMIN_ROLES] as const;
export type WorkOwnerRole = (typeof WORK_OWNER_ROLES)[number];

export interface WorkItemRow {
  work_no: string;
  title: string;
  category: WorkCategory;
  priority: WorkPriority;
  status: WorkStatus;
  owner_role: WorkOwnerRole;
  /** Empty while unassigned. */
  assignee: string;
  /**
   * Free text that defaults to empty, like `reference_no`. Neither is a foreign key, so the record
   * they name may be gone.
   */
  reference_type: string;
  reference_no: string;
  /** Key of the automatic source; empty for a manual task. */
  source_key: string;
  /**
   * 0 or 1. No constraint connects it with `source_key`, and that key is not unique, so avoiding a
   * second task for the same source is up to the writer.
   */
  auto_managed: number;
  description: string;
  /**
   * Null for no deadline, as with `due_at`. In SQL a comparison with null is never true, so a
   * filter such as `due_at < ?` passes over tasks without one.
   */
  response_due_at: string | null;
  due_at: string | null;
  first_claimed_at: string | null;
  /**
   * Starts at 0 and may not go below it; the table sets no upper limit.
   */
  escalation_level: number;
  escalated_at: string | null;
  resolution: string;
  created_by: string;
  created_at: string;
  updated_at: string;
  completed_at: string | null;
}

/**
 * Indexed newest first, with `id` deciding between notes of the same time. The events of a task
 * are indexed the other way, oldest first.
 */
export interface WorkItemNoteRow {
  id: number;
  work_no: string;
  author: string;
  note: string;
  created_at: string;
}

/**
 * One entry in a task's history. Unlike the shift events, `action` and both statuses have no
 * CHECK, so a misspelt value is stored without complaint.
 */
export interface WorkItemEventRow {
  id: number;
  work_no: string;
  action: string;
  actor: string;
  /**
   * This and the next three columns default to an empty string, so an event that changes neither
   * status nor assignee can leave them out.
   */
  from_status: string;
  to_status: string;
  from_assignee: string;
  to_assignee: string;
  note: string;
  created_at: string;
}

/**
 * The pair of task and `payload_hash` is unique: capturing an identical payload twice for one task
 * fails, but another task may hold the same one.
 */
export interface EvidenceRow {
  id: number;
  work_no: string;
  source_type: string;
  source_key: string;
  payload_json: string;
  payload_hash: string;
  captured_by: string;
  captured_at: string;
}

/**
 * A piece of evidence can have many reviews. The index lists them by latest `reviewed_at` and then
 * highest `id`, so the current decision is the first row for an `evidence_id`.
 */
export interface EvidenceReviewRow {
  id: number;
  review_no: string;
  evidence_id: number;
  /**
   * Repeats the task that the evidence already belongs to. Each foreign key is checked by itself,
   * so the writer has to take this value from the evidence row.
   */
  work_no: string;
  reviewer: string;
  decision: 'VERIFIED' | 'REJECTED';
  /**
   * Stored with the review and not compared with the evidence's `payload_hash` by any constraint;
   * a mismatch between the two is left for code to detect.
   */
  observed_hash: string;
  note: string;
  /**
   * Unique over the whole table, not just within one piece of evidence, so a second review with
   * the same hash is refused.
   */
  review_hash: string;
  reviewed_at: string;
}

/**
 * Links two tasks: the one whose evidence was reviewed and the one opened to put it right. A
 * source task can have several remediations, but `remediation_work_no` is unique, so each
 * follow-up task serves one. Deleting either task deletes the link.
 */
export interface EvidenceRemediationRow {
  id: number;
  remediation_no: string;
  evidence_id: number;
  source_work_no: string;
  remediation_work_no: string;
  /**
   * Has no cascade, so a review cannot be deleted alone while a remediation names it. Deleting the
   * evidence still works when both belong to it, because SQLite checks this key at the end of the
   * statement, after the cascades have removed both rows.
   */
  triggered_review_no: string;
  /**
   * Nullable, like `resolved_at`. No constraint ties them to `status`, so the step to RESOLVED
   * should write all three in one update.
   */
  resolved_review_no: string | null;
  status: 'OPEN' | 'READY_FOR_REVIEW' | 'RESOLVED';
  created_at: string;
  resolved_at: string | null;
}

/**
 * Everything hangs on `admin_work_items`: deleting a task also deletes its notes, events,
 * evidence, reviews and remediations, and with them the audit trail. To keep the history, end a
 * task by changing its status instead.
 */
export const WORK_ITEM_SCHEMA = `
CREATE TABLE IF NOT EXISTS admin_work_items (
  work_no TEXT PRIMARY KEY,
  title TEXT NOT NULL,
  category TEXT NOT NULL CHECK (category IN ('OPERATIONS', 'REVIEW', 'AUDIT', 'SYSTEM')),
  priority TEXT NOT NULL CHECK (priority IN ('P0', 'P1', 'P2', 'P3')),
  status TEXT NOT NULL CHECK (status IN ('OPEN', 'IN_PROGRESS', 'BLOCKED', 'COMPLETED', 'CANCELLED')),
  owner_role TEXT NOT NULL CHECK (owner_role IN ('ALL', 'SUPER_ADMIN', 'OPERATOR', 'REVIEWER', 'AUDITOR')),
  assignee TEXT NOT NULL DEFAULT '',
  reference_type TEXT NOT NULL DEFAULT '',
  reference_no TEXT NOT NULL DEFAULT '',
  source_key TEXT NOT NULL DEFAULT '',
  auto_managed INTEGER NOT NULL DEFAULT 0 CHECK (auto_managed IN (0, 1)),
  description TEXT NOT NULL DEFAULT '',
  response_due_at TEXT,
  due_at TEXT,
  first_claimed_at TEXT,
  escalation_level INTEGER NOT NULL DEFAULT 0 CHECK (escalation_level >= 0),
  escalated_at TEXT,
  resolution TEXT NOT NULL DEFAULT '',
  created_by TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  completed_at TEXT
);
CREATE INDEX IF NOT EXISTS idx_admin_work_items_role_status
  ON admin_work_items (owner_role, status, priority, due_at, updated_at DESC);
CREATE INDEX IF NOT EXISTS idx_admin_work_items_assignee ON admin_work_items (assignee, status, updated_at DESC);

CREATE TABLE IF NOT EXISTS admin_work_item_notes (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  work_no TEXT NOT NULL REFERENCES admin_work_items (work_no) ON DELETE CASCADE,
  author TEXT NOT NULL,
  note TEXT NOT NULL,
  created_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_admin_work_item_notes_time ON admin_work_item_notes (work_no, created_at DESC, id DESC);

CREATE TABLE IF NOT EXISTS admin_work_item_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  work_no TEXT NOT NULL REFERENCES admin_work_items (work_no) ON DELETE CASCADE,
  action TEXT NOT NULL,
  actor TEXT NOT NULL,
  from_status TEXT NOT NULL DEFAULT '',
  to_status TEXT NOT NULL DEFAULT '',
  from_assignee TEXT NOT NULL DEFAULT '',
  to_assignee TEXT NOT NULL DEFAULT '',
  note TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_admin_work_item_events_time ON admin_work_item_events (work_no, created_at ASC, id ASC);

CREATE TABLE IF NOT EXISTS admin_work_item_evidence (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  work_no TEXT NOT NULL REFERENCES admin_work_items (work_no) ON DELETE CASCADE,
  source_type TEXT NOT NULL,
  source_key TEXT NOT NULL,
  payload_json TEXT NOT NULL,
  payload_hash TEXT NOT NULL,
  captured_by TEXT NOT NULL,
  captured_at TEXT NOT NULL,
  UNIQUE (work_no, payload_hash)
);
CREATE INDEX IF NOT EXISTS idx_admin_work_item_evidence_time
  ON admin_work_item_evidence (work_no, captured_at DESC, id DESC);

CREATE TABLE IF NOT EXISTS admin_work_item_evidence_reviews (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  review_no TEXT NOT NULL UNIQUE,
  evidence_id INTEGER NOT NULL REFERENCES admin_work_item_evidence (id) ON DELETE CASCADE,
  work_no TEXT NOT NULL REFERENCES admin_work_items (work_no) ON DELETE CASCADE,
  reviewer TEXT NOT NULL,
  decision TEXT NOT NULL CHECK (decision IN ('VERIFIED', 'REJECTED')),
  observed_hash TEXT NOT NULL,
  note TEXT NOT NULL,
  review_hash TEXT NOT NULL UNIQUE,
  reviewed_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_admin_work_item_evidence_reviews_time
  ON admin_work_item_evidence_reviews (evidence_id, reviewed_at DESC, id DESC);

CREATE TABLE IF NOT EXISTS admin_work_item_evidence_remediations (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  remediation_no TEXT NOT NULL UNIQUE,
  evidence_id INTEGER NOT NULL REFERENCES admin_work_item_evidence (id) ON DELETE CASCADE,
  source_work_no TEXT NOT NULL REFERENCES admin_work_items (work_no) ON DELETE CASCADE,
  remediation_work_no TEXT NOT NULL UNIQUE REFERENCES admin_work_items (work_no) ON DELETE CASCADE,
  triggered_review_no TEXT NOT NULL REFERENCES admin_work_item_evidence_reviews (review_no),
  resolved_review_no TEXT REFERENCES admin_work_item_evidence_reviews (review_no),
  status TEXT NOT NULL CHECK (status IN ('OPEN', 'READY_FOR_REVIEW', 'RESOLVED')),
  created_at TEXT NOT NULL,
  resolved_at TEXT
);
CREATE INDEX IF NOT EXISTS idx_admin_work_item_evidence_remediations_source
  ON admin_work_item_evidence_remediations (source_work_no, evidence_id, status, id DESC);
`;
