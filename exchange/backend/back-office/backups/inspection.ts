import { queryAll, queryNumber, queryOne } from '../../db/query.ts';
import { failureOf } from '../../domain/errors.ts';
import { DatabaseSync } from '../../system/node-services/database.ts';

const REQUIRED_TABLES = ['accounts', 'positions', 'entrusts', 'trades', 'asset_ledger_entries'];

export interface DatabaseInspection {
  ok: boolean;
  /** "ok", SQLite's first complaint, or why the file could not be read. */
  integrity: string;
  missingTables: string[];
  /** Rows by table, for the required tables that exist. */
  counts: Record<string, number>;
}

/** The first line of one of SQLite's self-checks: "ok" for a sound database. */
export function runSelfCheck(db: DatabaseSync, pragma: 'integrity_check' | 'quick_check'): string {
  const [verdict] = Object.values(queryOne<Record<string, string>>(db, `PRAGMA main.${pragma}`) ?? {});
  return verdict || 'unknown';
}

function inspect(db: DatabaseSync): DatabaseInspection {
  const integrity = runSelfCheck(db, 'integrity_check');
  const tables = queryAll<{ name: string }>(db, "SELECT name FROM sqlite_master WHERE type = 'table'");
  const present = REQUIRED_TABLES.filter((table) => tables.some(({ name }) => name === table));
  const missingTables = REQUIRED_TABLES.filter((table) => !present.includes(table));
  const counts = Object.fromEntries(present.map((table) => [table, queryNumber(db, `SELECT COUNT(*) FROM ${table}`)]));
  return { ok: integrity === 'ok' && missingTables.length === 0, integrity, missingTables, counts };
}

/** Examines a database file through a read-only connection of its own. A file that cannot be read is a verdict too. */
export function inspectDatabase(path: string): DatabaseInspection {
  try {
    const db = new DatabaseSync(path, { readOnly: true });
    try {
      return inspect(db);
    } finally {
      db.close();
    }
  } catch (error) {
    return { ok: false, integrity: failureOf(error).message ?? 'database-open-failed', missingTables: [], counts: {} };
  }
}
