/*
 * Upgrades a database whose tables already exist: it appends the columns they lack, fills some of
 * them from older data, builds the indexes that need them and rebuilds an early approval table.
 * openDatabase calls migrate after the schema script, so the tables exist by then. The order of
 * steps matters, because later ones read or index columns that the first one adds. No version
 * number is kept here; the steps look at the data or the stored schema to see whether work is
 * left.
 */
import { GENESIS_HASH } from '../domain/hashing.ts';
import type { DatabaseSync } from '../system/node-services/database.ts';
import { adminAuditEventHash } from './admin-audit-chain.ts';
import { ensureColumn } from './ensure-column.ts';
import { queryAll, queryOne, updateRows } from './query.ts';
import { type AdminAuditEventRow, APPROVAL_SCHEMA } from './schema/control.ts';
import { inTransaction } from './transaction.ts';

/**
 * SQLite adds a NOT NULL column only together with a default that is not null, and the rows
 * already there take that default.
 */
const EMPTY_TEXT = "TEXT NOT NULL DEFAULT ''";

/** The columns that earlier versions lacked, in the order in which they are appended. */
const ADDED_COLUMNS: readonly (readonly [table: string, column: string, definition: string])[] = [
  ['instruments', 'max_order_amount', 'INTEGER NOT NULL DEFAULT 10000 CHECK (max_order_amount > 0)'],
  [
    'accounts',
    'trading_status',
    "TEXT NOT NULL DEFAULT 'ACTIVE' CHECK (trading_status IN ('ACTIVE', 'BUY_ONLY', 'SELL_ONLY', 'SUSPENDED'))",
  ],
  ['accounts', 'status_reason', EMPTY_TEXT],
  ['accounts', 'status_updated_at', EMPTY_TEXT],
  [
    'auction_activities',
    'participation_mode',
    "TEXT NOT NULL DEFAULT 'OPEN' CHECK (participation_mode IN ('OPEN', 'DIRECTIONAL'))",
  ],
  ['auction_activities', 'per_account_limit', 'INTEGER NOT NULL DEFAULT 0 CHECK (per_account_limit >= 0)'],
  ['pre_auction_orders', 'cancel_reason', EMPTY_TEXT],
  ['pre_auction_orders', 'cancelled_by', EMPTY_TEXT],
  ['pre_auction_orders', 'cancelled_at', 'TEXT'],
  ['trades', 'execution_no', EMPTY_TEXT],
  ['admin_approval_requests', 'execution_started_at', 'TEXT'],
  ['admin_work_items', 'source_key', EMPTY_TEXT],
  ['admin_work_items', 'auto_managed', 'INTEGER NOT NULL DEFAULT 0 CHECK (auto_managed IN (0, 1))'],
  ['admin_work_items', 'response_due_at', 'TEXT'],
  ['admin_work_items', 'first_claimed_at', 'TEXT'],
  ['admin_work_items', 'escalation_level', 'INTEGER NOT NULL DEFAULT 0 CHECK (escalation_level >= 0)'],
  ['admin_work_items', 'escalated_at', 'TEXT'],
  ['admin_shift_handovers', 'schedule_no', EMPTY_TEXT],
  [
    'admin_shift_checklist_items',
    'result',
    "TEXT NOT NULL DEFAULT 'PENDING' CHECK (result IN ('PENDING', 'NORMAL', 'SKIPPED', 'ISSUE'))",
  ],
  [
    'admin_shift_checklist_items',
    'issue_priority',
    "TEXT NOT NULL DEFAULT '' CHECK (issue_priority IN ('', 'P0', 'P1', 'P2', 'P3'))",
  ],
  ['admin_shift_checklist_items', 'work_no', EMPTY_TEXT],
  ['admin_audit_events', 'previous_hash', EMPTY_TEXT],
  ['admin_audit_events', 'event_hash', EMPTY_TEXT],
];

// These cannot be in the schema script, which runs while an older database still lacks their columns.
const INDEXES_ON_ADDED_COLUMNS = `
  CREATE UNIQUE INDEX IF NOT EXISTS idx_admin_work_items_source_key
    ON admin_work_items (source_key) WHERE source_key <> '';
  CREATE INDEX IF NOT EXISTS idx_trades_execution_no
    ON trades (execution_no, created_at, business_no) WHERE execution_no <> '';
  CREATE INDEX IF NOT EXISTS idx_admin_work_items_sla
    ON admin_work_items (status, escalation_level, response_due_at, due_at);
  CREATE INDEX IF NOT EXISTS idx_admin_shift_handovers_schedule
    ON admin_shift_handovers (schedule_no) WHERE schedule_no <> '';
  CREATE INDEX IF NOT EXISTS idx_admin_shift_checklist_work
    ON admin_shift_checklist_items (work_no) WHERE work_no <> '';
`;

/**
 * The WHERE clause lets only DONE and SKIPPED through, so ELSE stands for SKIPPED alone. Items in
 * another status stay PENDING. A converted row no longer matches, which makes a second run
 * harmless.
 */
const BACKFILL_CHECKLIST_RESULTS = `
  UPDATE admin_shift_checklist_items
  SET result = CASE status WHEN 'DONE' THEN 'NORMAL' ELSE 'SKIPPED' END
  WHERE result = 'PENDING' AND status IN ('DONE', 'SKIPPED')
`;

/**
 * Gives each work item without events a first one that leads to its present status and assignee,
 * dated at the item's creation. An item with even one event is passed over, so repeated runs add
 * nothing.
 */
const BACKFILL_WORK_ITEM_EVENTS = `
  INSERT INTO admin_work_item_events
    (work_no, action, actor, from_status, to_status, from_assignee, to_assignee, note, created_at)
  SELECT work_no, 'BASELINE', COALESCE(NULLIF(created_by, ''), 'system-migration'), '', status, '', assignee,
    '升级至任务责任链版本时固化的既有状态基线。', created_at
  FROM admin_work_items item
  WHERE NOT EXISTS (SELECT 1 FROM admin_work_item_events event WHERE event.work_no = item.work_no)
`;

/**
 * Named on both sides of the copy, because an upgraded table has execution_started_at at its end,
 * wherever the schema puts it. A column left out here would lose its values in the rebuild.
 */
const APPROVAL_COLUMNS = `
  request_no, action, target, payload_json, payload_hash, status, requested_by, reviewed_by, review_note,
  requested_at, reviewed_at, executed_by, execution_started_at, executed_at, error_code, error_message
`;

/**
 * The index goes first: a renamed table keeps its indexes under their old names, so the name would
 * still be taken while the new table is set up.
 */
const REBUILD_APPROVALS = `
  DROP INDEX IF EXISTS idx_admin_approval_status_time;
  ALTER TABLE admin_approval_requests RENAME TO admin_approval_requests_legacy;
  ${APPROVAL_SCHEMA}
  INSERT INTO admin_approval_requests (${APPROVAL_COLUMNS})
    SELECT ${APPROVAL_COLUMNS} FROM admin_approval_requests_legacy;
  DROP TABLE admin_approval_requests_legacy;
`;

/**
 * Each row stores the hash of the one before it and its own, which covers that hash: row 1 gets
 * GENESIS_HASH and h1, row 2 gets h1 and h2. The order by id therefore decides every hash.
 */
function chainAuditRows(db: DatabaseSync): void {
  let previousHash = GENESIS_HASH;
  for (const row of queryAll<AdminAuditEventRow>(db, 'SELECT * FROM admin_audit_events ORDER BY id')) {
    const eventHash = adminAuditEventHash(row, previousHash);
    updateRows(db, 'admin_audit_events', { previous_hash: previousHash, event_hash: eventHash }, { id: row.id });
    previousHash = eventHash;
  }
}

/** Chains an audit log from before it was hashed. A partly hashed log is evidence, and is left for the inspection. */
function initializeAdminAuditChain(db: DatabaseSync): void {
  const hasRows = queryOne(db, 'SELECT 1 FROM admin_audit_events LIMIT 1');
  // A single hash is enough to leave the whole log as it is.
  const hasHashes = queryOne(db, "SELECT 1 FROM admin_audit_events WHERE event_hash <> '' LIMIT 1");
  // All or nothing: if a failure left only some rows hashed, the next start would take the log for
  // a partly hashed one and not finish it.
  if (hasRows && !hasHashes) inTransaction(db, () => chainAuditRows(db));
  db.exec(`
    CREATE UNIQUE INDEX IF NOT EXISTS idx_admin_audit_events_hash
      ON admin_audit_events (event_hash) WHERE event_hash <> ''
  `);
}

/** An early approval table allowed only the actions of its day, and SQLite drops a check only by a rebuild. */
function ensureExtensibleApprovalActions(db: DatabaseSync): void {
  // SQLite keeps the text of the CREATE statement here, and the text is the only place where a
  // check can be seen.
  const table = queryOne<{ sql: string }>(
    db,
    "SELECT sql FROM sqlite_master WHERE type = 'table' AND name = 'admin_approval_requests'",
  );
  // The match is on this exact spelling. APPROVAL_SCHEMA must not contain it, or the table would
  // be rebuilt at every start.
  if (table?.sql.includes('CHECK (action IN')) inTransaction(db, () => db.exec(REBUILD_APPROVALS));
}

/** Every step is repeatable, so an opening that failed halfway goes on from there the next time. */
export function migrate(db: DatabaseSync): void {
  // Must come first: the audit chain needs event_hash, the checklist backfill needs result, and
  // the approval rebuild copies execution_started_at.
  for (const [table, column, definition] of ADDED_COLUMNS) ensureColumn(db, table, column, definition);
  initializeAdminAuditChain(db);
  db.exec(BACKFILL_CHECKLIST_RESULTS);
  db.exec(INDEXES_ON_ADDED_COLUMNS);
  db.exec(BACKFILL_WORK_ITEM_EVENTS);
  ensureExtensibleApprovalActions(db);
}
