/*
 * Checks the database's shape from two sides: a start on the last release's schema must end with
 * the same columns as a fresh one, and a reset must clear tables in an order that foreign keys
 * allow. Both tests read the layout back from SQLite through `tablesOf`, so a new table joins the
 * checks without being listed here.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { BUSINESS_TABLES } from '../db/clear.ts';
import { queryAll } from '../db/query.ts';
import { DatabaseSync } from '../system/node-services/database.ts';
import { createTestApp, startApp } from './testing/test-app.ts';

const tablesOf = (db: DatabaseSync) =>
  queryAll<{ name: string }>(db, "SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY name");

/**
 * Sorted by name and not by position, so a column that was added later to an old table still
 * compares equal.
 */
function columnsOf(db: DatabaseSync): string[] {
  const sql = 'SELECT name, type, "notnull", dflt_value, pk FROM pragma_table_info(?) ORDER BY name';
  return tablesOf(db).flatMap(({ name: table }) =>
    queryAll<object>(db, sql, table).map((column) => `${table} ${Object.values(column).join(' ')}`),
  );
}

test('a start on the last release’s database gives it all that a new one has', async () => {
  const expected = columnsOf((await createTestApp()).app.service.db);

  const dbPath = '/last-release.sqlite';
  const released = new DatabaseSync(dbPath);
  released.exec(readFileSync(new URL('../db/last-release.sql', import.meta.url), 'utf8'));
  released.close();
  expect(columnsOf((await startApp({ dbPath })).app.service.db)).toEqual(expected);
});

test('a demo reset clears each table before those that its rows refer to', async () => {
  const { db } = (await createTestApp()).app.service;
  const references = tablesOf(db).flatMap(({ name }) =>
    queryAll<{ table: string }>(db, `PRAGMA foreign_key_list(${name})`).map(({ table }) => [name, table] as const),
  );
  // Gives -1 for a table that the reset does not clear.
  const place = (table: string) => BUSINESS_TABLES.indexOf(table);
  // A reference is too late when its target is cleared but its own table is not, or only
  // afterwards. `<=` lets a table refer to itself.
  const tooLate = references.filter(([from, to]) => place(to) >= 0 && !(place(from) >= 0 && place(from) <= place(to)));
  // Without this, finding no foreign keys at all would pass as success.
  expect(references).not.toEqual([]);
  expect(tooLate).toEqual([]);
});
