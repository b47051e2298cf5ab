/*
 * Stores what the monitor's rules detect as rows of `operational_alerts` and lists them again.
 * `storeAlerts` compares a complete round of detections with the open rows and inserts, refreshes
 * or resolves accordingly; `listAlerts` reads rows back with their details parsed from JSON. An
 * alert is recognised from one round to the next by its code and target, so a rule whose target
 * changes opens a new row.
 */
import { Filter } from '../../db/filter.ts';
import { insertRow, queryAll, queryList, updateRows } from '../../db/query.ts';
import { rankSql } from '../../db/rank.ts';
import type { OperationalAlertRow } from '../../db/schema/monitoring.ts';
import type { Input } from '../../domain/context.ts';
import { upperCased } from '../../domain/input.ts';
import { parseStoredJson } from '../../domain/json.ts';
import { type PageInput, readPage } from '../../domain/paging.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';

/** Each rule gives details of its own; the named ones are those that work items read. */
export interface AlertDetails {
  firstBrokenId?: number | null;
  headHash?: string;
  executionNo?: string;
  issueCodes?: readonly string[];
  [name: string]: unknown;
}

export interface DetectedAlert {
  code: string;
  severity: 'CRITICAL' | 'WARNING';
  message: string;
  target: string;
  details: AlertDetails;
}

export interface AlertView extends OperationalAlertRow {
  details: AlertDetails;
}

export type AlertListInput = PageInput & Input<'status'>;

/** Whoever can list alerts: in the app, the operations monitor. */
export interface AlertReader {
  listAlerts(input: AlertListInput): AlertView[];
}

/**
 * The limit equals the largest page that `listAlerts` allows.
 */
export const ALL_OPEN_ALERTS = { status: 'OPEN', limit: 1000 };

const TABLE = 'operational_alerts';
const LAST_SEEN_FIRST = 'last_seen_at DESC, id DESC';
const GRAVEST_FIRST = `${rankSql('severity', ['CRITICAL', 'WARNING'])}, ${LAST_SEEN_FIRST}`;

/**
 * The NUL keeps the two parts apart: without it, "AB" with "C" and "A" with "BC" would share a
 * key.
 */
const alertKey = (code: string, target: string) => `${code}\0${target}`;

/** The open alerts unless a status is given; an empty one, or "ALL", lists every row. */
export function listAlerts(db: DatabaseSync, { status = 'OPEN', ...page }: AlertListInput = {}): AlertView[] {
  const wanted = upperCased(status) === 'ALL' ? '' : upperCased(status);
  return queryList<OperationalAlertRow>(db, {
    select: `SELECT * FROM ${TABLE}`,
    filter: new Filter().equals('status', wanted),
    orderBy: wanted ? GRAVEST_FIRST : LAST_SEEN_FIRST,
    page: readPage(page, 100, 1000),
  }).map((row) => ({ ...row, details: parseStoredJson<AlertDetails | null>(row.details_json, null) ?? {} }));
}

/** Makes the open rows match what was detected: at most one for each code and target, the others resolved. */
export function storeAlerts(db: DatabaseSync, detected: readonly DetectedAlert[], now: string): void {
  // Pass the whole round, not a part of it: an open row absent from `detected` is resolved, and an
  // empty list resolves them all. With A/x and B/y open and A/x and C/z detected, A/x is
  // refreshed, C/z inserted and B/y resolved.
  const open = queryAll<OperationalAlertRow>(db, `SELECT * FROM ${TABLE} WHERE status = 'OPEN'`);
  const openIds = new Map(open.map((row) => [alertKey(row.alert_code, row.target), row.id]));
  for (const { code, severity, message, target, details } of detected) {
    // Leaves out `first_seen_at`, so refreshing a row keeps the time it was opened. Severity is
    // included, so an open alert can grow graver or milder in place.
    const sighting = { severity, message, details_json: JSON.stringify(details), last_seen_at: now };
    const id = openIds.get(alertKey(code, target));
    if (id === undefined) {
      const opening = { alert_code: code, target, status: 'OPEN', first_seen_at: now } as const;
      insertRow<OperationalAlertRow>(db, TABLE, { ...opening, ...sighting });
    } else {
      updateRows<OperationalAlertRow>(db, TABLE, sighting, { id });
    }
  }

  const detectedKeys = new Set(detected.map(({ code, target }) => alertKey(code, target)));
  // Resolved rows are not read at the start of a round, so a problem that returns gets a new row
  // and the old one stays as history.
  for (const { id } of open.filter((row) => !detectedKeys.has(alertKey(row.alert_code, row.target)))) {
    updateRows<OperationalAlertRow>(db, TABLE, { status: 'RESOLVED', resolved_at: now, last_seen_at: now }, { id });
  }
}
