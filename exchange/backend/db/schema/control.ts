/** Who may do what, who did it, and who had to agree: administrators, their audit chain and four-eyes approvals. */

export const ADMIN_ROLES = ['SUPER_ADMIN', 'OPERATOR', 'REVIEWER', 'AUDITOR'] as const;
/**
 * Taken from the array, so a role added there widens the type at once. The CHECK on
 * admin_users.role spells the roles out again and refuses the new one until it is changed too,
 * also in existing databases.
 */
export type AdminRole = (typeof ADMIN_ROLES)[number];

/**
 * An array as well as a type, so a value can be tested against it at run time. The CHECK on
 * admin_audit_events repeats the list.
 */
export const AUDIT_OUTCOMES = ['SUCCESS', 'REJECTED', 'DENIED'] as const;
export type AuditOutcome = (typeof AUDIT_OUTCOMES)[number];

/**
 * Has to match the CHECK in APPROVAL_SCHEMA. EXECUTING is separate from APPROVED, so a request
 * whose action has begun can be told from one still waiting to run.
 */
const APPROVAL_STATUSES = ['PENDING', 'APPROVED', 'REJECTED', 'EXECUTING', 'EXECUTED', 'FAILED'] as const;
type ApprovalStatus = (typeof APPROVAL_STATUSES)[number];

export interface AdminUserRow {
  username: string;
  display_name: string;
  role: AdminRole;
  /**
   * Unique in the table, so one hash leads to at most one administrator.
   */
  api_key_hash: string;
  enabled: number;
  /** 1 for the built-in identities, which only the configuration changes. */
  system_managed: number;
  created_at: string;
  updated_at: string;
}

/**
 * AUTOINCREMENT does not give an id out twice, even after a deletion, so walking the rows by id
 * follows the order in which they were inserted.
 */
export interface AdminAuditEventRow {
  id: number;
  actor: string;
  action: string;
  target: string;
  outcome: AuditOutcome;
  request_method: string;
  request_path: string;
  /**
   * Text that has to be parsed after reading; '{}' when the insert gives no details. The table
   * does not check that it is JSON.
   */
  detail_json: string;
  error_code: string | null;
  error_message: string | null;
  /**
   * Both hashes come from the code that writes the event; the database computes neither.
   */
  previous_hash: string;
  event_hash: string;
  created_at: string;
}

/**
 * requested_by is set from the start, while reviewed_by and executed_by stay null until their
 * step. The table does not compare the names, so the rule that a second person must agree rests on
 * the code that writes them.
 */
export interface AdminApprovalRequestRow {
  request_no: string;
  action: string;
  target: string;
  payload_json: string;
  payload_hash: string;
  status: ApprovalStatus;
  requested_by: string;
  reviewed_by: string | null;
  review_note: string | null;
  requested_at: string;
  reviewed_at: string | null;
  executed_by: string | null;
  /**
   * Kept apart from executed_at, so an execution that began and did not finish shows a start
   * without an end.
   */
  execution_started_at: string | null;
  executed_at: string | null;
  error_code: string | null;
  error_message: string | null;
}

/** Stands alone because the approval table of older databases is rebuilt to this layout. */
export const APPROVAL_SCHEMA = `
CREATE TABLE IF NOT EXISTS admin_approval_requests (
  request_no TEXT PRIMARY KEY,
  action TEXT NOT NULL,
  target TEXT NOT NULL DEFAULT '',
  payload_json TEXT NOT NULL,
  payload_hash TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('PENDING', 'APPROVED', 'REJECTED', 'EXECUTING', 'EXECUTED', 'FAILED')),
  requested_by TEXT NOT NULL,
  reviewed_by TEXT,
  review_note TEXT,
  requested_at TEXT NOT NULL,
  reviewed_at TEXT,
  executed_by TEXT,
  execution_started_at TEXT,
  executed_at TEXT,
  error_code TEXT,
  error_message TEXT
);
CREATE INDEX IF NOT EXISTS idx_admin_approval_status_time
  ON admin_approval_requests (status, requested_at DESC, request_no DESC);
`;

/**
 * Ends with APPROVAL_SCHEMA, so this one text creates all three control tables; that constant must
 * stay above this one, since the template reads it while the module loads. The audit indexes end
 * in created_at DESC, id DESC, which lets a list filtered by actor, action or outcome come out
 * newest first without a separate sort.
 */
export const CONTROL_SCHEMA = `
CREATE TABLE IF NOT EXISTS admin_users (
  username TEXT PRIMARY KEY,
  display_name TEXT NOT NULL,
  role TEXT NOT NULL CHECK (role IN ('SUPER_ADMIN', 'OPERATOR', 'REVIEWER', 'AUDITOR')),
  api_key_hash TEXT NOT NULL UNIQUE,
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  system_managed INTEGER NOT NULL DEFAULT 0 CHECK (system_managed IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_admin_users_role ON admin_users (role, enabled, username);

CREATE TABLE IF NOT EXISTS admin_audit_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  actor TEXT NOT NULL,
  action TEXT NOT NULL,
  target TEXT NOT NULL DEFAULT '',
  outcome TEXT NOT NULL CHECK (outcome IN ('SUCCESS', 'REJECTED', 'DENIED')),
  request_method TEXT NOT NULL,
  request_path TEXT NOT NULL,
  detail_json TEXT NOT NULL DEFAULT '{}',
  error_code TEXT,
  error_message TEXT,
  previous_hash TEXT NOT NULL DEFAULT '',
  event_hash TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_admin_audit_events_time ON admin_audit_events (created_at DESC, id DESC);
CREATE INDEX IF NOT EXISTS idx_admin_audit_events_actor_time ON admin_audit_events (actor, created_at DESC, id DESC);
CREATE INDEX IF NOT EXISTS idx_admin_audit_events_action_time ON admin_audit_events (action, created_at DESC, id DESC);
CREATE INDEX IF NOT EXISTS idx_admin_audit_events_outcome_time
  ON admin_audit_events (outcome, created_at DESC, id DESC);
${APPROVAL_SCHEMA}`;
