import type { DatabaseSync } from '../system/node-services/database.ts';
import { queryNumber, queryRow } from './query.ts';

/** Between them they count the rows that this connection wrote, other connections' commits, and changed tables. */
const WRITE_COUNTERS = [
  'SELECT total_changes()',
  'PRAGMA data_version',
  'PRAGMA schema_version',
  'PRAGMA temp.schema_version',
];

/**
 * No counter moves when SQLite rolls back. This number, which is the connection's own and never reaches the file, is
 * rolled back together with whatever was written before it was set.
 */
const MARK = 'PRAGMA temp.user_version';

const lastSeen = new WeakMap<DatabaseSync, { counters: string; revision: number }>();

/** A number that stays the same only while the database, as this connection sees it, does. */
function revisionOf(db: DatabaseSync): number {
  const counters = JSON.stringify(WRITE_COUNTERS.map((sql) => queryRow(db, sql)));
  const seen = lastSeen.get(db);
  if (seen?.counters === counters && seen.revision === queryNumber(db, MARK)) return seen.revision;

  const revision = (seen?.revision ?? 0) + 1;
  db.exec(`${MARK} = ${revision}`);
  lastSeen.set(db, { counters, revision });
  return revision;
}

/**
 * For a costly read that depends on the database alone, not on the time, and whose result is plain JSON. It runs again
 * only when SQLite tells of a write or a rollback. Each caller gets a copy of its own.
 */
export function keptUntilWrite<Context extends { db: DatabaseSync }, Result>(read: (context: Context) => Result) {
  const results = new WeakMap<DatabaseSync, { revision: number; json: string }>();
  return (context: Context): Result => {
    // Taken first, so that what another connection writes during the read is a change to the next one.
    const revision = revisionOf(context.db);
    let kept = results.get(context.db);
    if (kept?.revision !== revision) {
      kept = { revision, json: JSON.stringify(read(context)) };
      results.set(context.db, kept);
    }
    return JSON.parse(kept.json);
  };
}
