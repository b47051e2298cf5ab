import type { DatabaseSync } from '../system/node-services/database.ts';
import { columnNames, execute, queryAll, queryNumber } from './query.ts';
import { inSavepoint } from './transaction.ts';

/** A costly check, such as a hash, whose verdict depends on a single row. A table can have one. */
export interface RowCheck<Row, Key extends keyof Row & string = keyof Row & string> {
  table: string;
  key: Key;
  /** The columns that the check does not read, so that a change of them needs no new one. */
  unread?: readonly (keyof Row & string)[];
  passes(row: Row): boolean;
}

interface CheckedRows<Key> {
  /** The name of a table with exactly the rows that pass. */
  proven: string;
  /** The keys of the others. */
  failed: Key[];
}

const CHUNK = 500;

const quoted = (name: string) => `"${name.replaceAll('"', '""')}"`;

/**
 * Checks every row that the condition selects, but for those that have passed before and are still the same. Answers
 * nothing when some rows share a key, as they may in a table that was tampered with.
 *
 * A row that passed is copied into a temporary table, which dies with the connection. A copy only says that its content
 * passes, so no write and no rollback can make it wrong. Its columns have no type: a value stays as it was.
 */
export function checkRows<Row, Key extends keyof Row & string>(
  db: DatabaseSync,
  check: RowCheck<Row, Key>,
  where = '1',
): CheckedRows<Row[Key]> | undefined {
  const { table, key, unread = [], passes } = check;
  const copies = `proven_${table}`;
  const lastCopy = () => queryNumber(db, `SELECT MAX(rowid) FROM ${copies}`);

  return inSavepoint(db, 'proven_rows', () => {
    const ignored: readonly string[] = unread;
    const columns = columnNames(db, table).filter((name) => !ignored.includes(name));
    // The copies are told apart by their row numbers, which a column of that name would hide.
    if (!columns.includes(key) || columns.some((name) => name.toLowerCase() === 'rowid')) return undefined;
    const list = columns.map(quoted).join(', ');
    // Only a temporary table counts: one of the same name in the file would be a forger's.
    if (columnNames(db, copies, 'temp').join() !== columns.join()) {
      db.exec(`DROP TABLE IF EXISTS temp.${copies}; CREATE TEMP TABLE ${copies} (${list}, UNIQUE (${key}))`);
    }

    const rows = `(SELECT ${list} FROM ${table} WHERE ${where})`;
    const same = columns.map(quoted).map((name) => `+row.${name} IS copy.${name} COLLATE BINARY`);
    db.exec(`
      DELETE FROM ${copies} WHERE rowid NOT IN (
        SELECT copy.rowid FROM ${copies} copy JOIN ${rows} row ON row.${key} = copy.${key} WHERE ${same.join(' AND ')}
      )`);
    const failed: Row[Key][] = [];
    let checked = lastCopy();
    db.exec(`INSERT OR IGNORE INTO ${copies} SELECT * FROM ${rows}`);
    for (const last = lastCopy(); checked < last; checked += CHUNK) {
      const sql = `SELECT rowid AS rowid, * FROM ${copies} WHERE rowid > ? AND rowid <= ?`;
      for (const row of queryAll<Row & { rowid: number }>(db, sql, checked, checked + CHUNK)) {
        if (passes(row)) continue;
        failed.push(row[key]);
        execute(db, `DELETE FROM ${copies} WHERE rowid = ?`, row.rowid);
      }
    }
    const uncopied = queryNumber(db, `SELECT (SELECT COUNT(*) FROM ${rows}) - (SELECT COUNT(*) FROM ${copies})`);
    return uncopied === failed.length ? { proven: copies, failed } : undefined;
  });
}

/** The name of a table with exactly the rows of the checked one, when all of them pass. */
export function provenRows<Row>(db: DatabaseSync, check: RowCheck<Row>, where?: string): string | undefined {
  const checked = checkRows(db, check, where);
  return checked?.failed.length === 0 ? checked.proven : undefined;
}

/** Those of the table's newest rows that fail the check, newest first. */
export function failingRows<Row extends { created_at: string }>(
  db: DatabaseSync,
  check: RowCheck<Row>,
  limit: number,
): Row[] {
  const newest = `FROM ${check.table} ORDER BY created_at DESC LIMIT`;
  // The limit may part rows of one moment, in an order that only SQLite knows, so all of that moment have to pass.
  const isOlder = `created_at < (SELECT created_at ${newest} 1 OFFSET ${limit - 1})`;
  if (provenRows(db, check, `(${isOlder}) IS NOT 1`)) return [];
  return queryAll<Row>(db, `SELECT * ${newest} ${limit}`).filter((row) => !check.passes(row));
}
