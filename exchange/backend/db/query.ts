import type { Page } from '../domain/paging.ts';
import type { DatabaseSync, RunResult, SqlArgument } from '../system/node-services/database.ts';
import type { Filter } from './filter.ts';

/** Some of a row's columns. Their names are written into the SQL, so they come from code, never from a request. */
export type Columns<Row> = { readonly [Column in keyof Row]?: Row[Column] & SqlArgument };

type AnyRow = Record<string, SqlArgument>;

const FIRST_CHUNK = 200;

export interface ListQuery {
  /** The statement up to, and without, its WHERE clause. */
  select: string;
  filter?: Filter;
  orderBy: string;
  page?: Page;
}

export const queryOne = <Row>(db: DatabaseSync, sql: string, ...args: SqlArgument[]): Row | undefined =>
  db.prepare(sql).get<Row>(...args);

export const queryAll = <Row>(db: DatabaseSync, sql: string, ...args: SqlArgument[]): Row[] =>
  db.prepare(sql).all<Row>(...args);

/** For a row that cannot be missing: an aggregate, or one that was just written. */
export function queryRow<Row>(db: DatabaseSync, sql: string, ...args: SqlArgument[]): Row {
  const row = queryOne<Row>(db, sql, ...args);
  if (row === undefined) throw new Error(`Expected a row from: ${sql}`);
  return row;
}

/** The single number that a query selects, such as a count or a sum; 0 for null or no row. */
export function queryNumber(db: DatabaseSync, sql: string, ...args: SqlArgument[]): number {
  const [value] = Object.values(queryOne<AnyRow>(db, sql, ...args) ?? {});
  return Number(value ?? 0);
}

/** The columns of a table or view, none if there is no such thing. Its name comes from code, as does the schema's. */
export function columnNames(db: DatabaseSync, table: string, schema?: 'temp'): string[] {
  const pragma = schema ? `${schema}.table_xinfo` : 'table_xinfo';
  return queryAll<{ name: string }>(db, `PRAGMA ${pragma}(${table})`).map(({ name }) => name);
}

export function queryList<Row>(db: DatabaseSync, { select, filter, orderBy, page }: ListQuery): Row[] {
  const sql = `${select} ${filter?.sql ?? ''} ORDER BY ${orderBy}`;
  const args = filter?.args ?? [];
  if (!page) return queryAll<Row>(db, sql, ...args);
  return queryAll<Row>(db, `${sql} LIMIT ? OFFSET ?`, ...args, page.limit, page.offset);
}

/** Reads a list in growing chunks, for callers that filter further and stop once they have enough. */
export function* scanList<Row>(db: DatabaseSync, query: Omit<ListQuery, 'page'>): Generator<Row> {
  let offset = 0;
  for (let limit = FIRST_CHUNK; ; limit *= 2) {
    const rows = queryList<Row>(db, { ...query, page: { limit, offset } });
    yield* rows;
    if (rows.length < limit) return;
    offset += limit;
  }
}

export const execute = (db: DatabaseSync, sql: string, ...args: SqlArgument[]): RunResult =>
  db.prepare(sql).run(...args);

/** One "?" for each value, for an IN list. */
export const placeholders = (values: readonly unknown[]): string => values.map(() => '?').join(', ');

const valuesOf = (columns: object): SqlArgument[] => Object.values(columns);

const equalities = (columns: object) => Object.keys(columns).map((column) => `${column} = ?`);

function insertSql(table: string, row: object): string {
  const columns = Object.keys(row);
  return `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${placeholders(columns)})`;
}

export function insertRow<Row = AnyRow>(db: DatabaseSync, table: string, row: Columns<NoInfer<Row>>): RunResult {
  return execute(db, insertSql(table, row), ...valuesOf(row));
}

/** The oldest SQLite that a host may have takes no more arguments in one statement. */
const MAX_ARGUMENTS = 999;

/** Inserts the rows whose keys are still free, in few statements. All rows have the columns of the first. */
export function insertMissing<Row = AnyRow>(db: DatabaseSync, table: string, rows: Columns<NoInfer<Row>>[]): void {
  const columns = Object.keys(rows[0] ?? {});
  const batchSize = Math.floor(MAX_ARGUMENTS / columns.length);
  for (let start = 0; start < rows.length; start += batchSize) {
    const batch = rows.slice(start, start + batchSize);
    const tuples = batch.map(() => `(${placeholders(columns)})`).join(', ');
    const values = batch.flatMap((row): SqlArgument[] => columns.map((column) => Reflect.get(row, column)));
    execute(db, `INSERT INTO ${table} (${columns.join(', ')}) VALUES ${tuples} ON CONFLICT DO NOTHING`, ...values);
  }
}

/** Inserts a row, or overwrites the one with the same key in every given column but the key and those to `keep`. */
export function upsertRow<Row = AnyRow>(
  db: DatabaseSync,
  table: string,
  row: Columns<NoInfer<Row>>,
  { key, keep = [] }: { key: readonly (keyof NoInfer<Row>)[]; keep?: readonly (keyof NoInfer<Row>)[] },
): RunResult {
  const untouched: PropertyKey[] = [...key, ...keep];
  const assignments = Object.keys(row)
    .filter((column) => !untouched.includes(column))
    .map((column) => `${column} = excluded.${column}`);
  const sql = `${insertSql(table, row)} ON CONFLICT (${key.join(', ')}) DO UPDATE SET ${assignments.join(', ')}`;
  return execute(db, sql, ...valuesOf(row));
}

/** Sets `changes` in the rows whose columns equal `where`, and tells how many there were. */
export function updateRows<Row = AnyRow>(
  db: DatabaseSync,
  table: string,
  changes: Columns<NoInfer<Row>>,
  where: Columns<NoInfer<Row>>,
): number {
  const sql = `UPDATE ${table} SET ${equalities(changes).join(', ')} WHERE ${equalities(where).join(' AND ')}`;
  return Number(execute(db, sql, ...valuesOf(changes), ...valuesOf(where)).changes);
}
