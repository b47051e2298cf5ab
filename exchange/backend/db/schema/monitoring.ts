/** What the operators watch: refused member operations, backups and the monitor's alerts. */

export interface RiskEventRow {
  id: number;
  operation: string;
  /**
   * The table has no foreign keys, so a refusal can be recorded even if the account or stock does
   * not exist. Details not given are empty text, not null.
   */
  fund_account: string;
  stock_code: string;
  reference_no: string;
  error_code: string;
  error_message: string;
  request_json: string;
  created_at: string;
}

/**
 * file_name is unique, so checking the same file again means updating its record, not adding one.
 */
export interface BackupRecordRow {
  backup_no: string;
  file_name: string;
  status: 'VALID' | 'INVALID';
  byte_size: number;
  checksum: string;
  integrity_result: string;
  created_by: string;
  created_at: string;
  /**
   * Required along with status and integrity_result, so a record can be written only once the
   * check has a result.
   */
  validated_at: string;
}

/**
 * Sorted as text, these come out as CRITICAL, INFO, WARNING, so a list by gravity needs its own
 * ranking.
 */
export type AlertSeverity = 'INFO' | 'WARNING' | 'CRITICAL';

/**
 * No unique rule covers alert_code and target, so code that wants to extend an open alert has to
 * look for the OPEN row itself; a plain insert adds another.
 */
export interface OperationalAlertRow {
  id: number;
  alert_code: string;
  severity: AlertSeverity;
  target: string;
  message: string;
  status: 'OPEN' | 'RESOLVED';
  details_json: string;
  first_seen_at: string;
  last_seen_at: string;
  /**
   * Null until the alert is resolved; the table does not tie it to the status.
   */
  resolved_at: string | null;
}

/**
 * None of these tables refers to another, so their rows neither require nor block changes
 * elsewhere. Alerts are indexed by last_seen_at and not by first_seen_at, so an old alert that is
 * seen again moves to the top of its status.
 */
export const MONITORING_SCHEMA = `
CREATE TABLE IF NOT EXISTS risk_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  operation TEXT NOT NULL,
  fund_account TEXT NOT NULL DEFAULT '',
  stock_code TEXT NOT NULL DEFAULT '',
  reference_no TEXT NOT NULL DEFAULT '',
  error_code TEXT NOT NULL,
  error_message TEXT NOT NULL,
  request_json TEXT NOT NULL DEFAULT '{}',
  created_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_risk_events_time ON risk_events (created_at DESC, id DESC);
CREATE INDEX IF NOT EXISTS idx_risk_events_account_time ON risk_events (fund_account, created_at DESC, id DESC);

CREATE TABLE IF NOT EXISTS backup_records (
  backup_no TEXT PRIMARY KEY,
  file_name TEXT NOT NULL UNIQUE,
  status TEXT NOT NULL CHECK (status IN ('VALID', 'INVALID')),
  byte_size INTEGER NOT NULL,
  checksum TEXT NOT NULL,
  integrity_result TEXT NOT NULL,
  created_by TEXT NOT NULL,
  created_at TEXT NOT NULL,
  validated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_backup_records_time ON backup_records (created_at DESC, backup_no DESC);

CREATE TABLE IF NOT EXISTS operational_alerts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  alert_code TEXT NOT NULL,
  severity TEXT NOT NULL CHECK (severity IN ('INFO', 'WARNING', 'CRITICAL')),
  target TEXT NOT NULL DEFAULT '',
  message TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('OPEN', 'RESOLVED')),
  details_json TEXT NOT NULL DEFAULT '{}',
  first_seen_at TEXT NOT NULL,
  last_seen_at TEXT NOT NULL,
  resolved_at TEXT
);
CREATE INDEX IF NOT EXISTS idx_operational_alerts_status_time
  ON operational_alerts (status, last_seen_at DESC, id DESC);
`;
