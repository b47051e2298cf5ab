import type { DatabaseSync } from '../system/node-services/database.ts';
import { columnNames } from './query.ts';

/** Adds a column that an older database lacks. All three texts are written into the SQL, so they come from code. */
export function ensureColumn(db: DatabaseSync, table: string, column: string, definition: string): void {
  if (!columnNames(db, table).includes(column)) db.exec(`ALTER TABLE ${table} ADD COLUMN ${column} ${definition}`);
}
