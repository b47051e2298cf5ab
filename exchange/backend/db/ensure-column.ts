import type { DatabaseSync } from '../system/node-services/database.ts';
import { queryAll } from './query.ts';

/** Adds a column that an older database lacks. All three texts are written into the SQL, so they come from code. */
export function ensureColumn(db: DatabaseSync, table: string, column: string, definition: string): void {
  const columns = queryAll<{ name: string }>(db, `PRAGMA table_info(${table})`);
  if (!columns.some(({ name }) => name === column)) db.exec(`ALTER TABLE ${table} ADD COLUMN ${column} ${definition}`);
}
