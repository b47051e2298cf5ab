import Database from 'better-sqlite3';
import type { Operations, SqlRow, SqlValue } from '#runtime/protocol.ts';
import { confinedPath } from './confined-path.ts';
import { OperationError } from './dispatch.ts';

const STATEMENT_CACHE_LIMIT = 1000;
const QUOTED_OR_COMMENT = /'[^']*'|"[^"]*"|--[^\n]*|\/\*[\s\S]*?\*\//g;

interface Prepared {
  statement: Database.Statement<unknown[], SqlRow>;
  placeholders: number;
}

// The driver binds every number as a real, which would turn an integer division or a text column's 1 into 1.0.
const bindable = (value: SqlValue) => (Number.isSafeInteger(value) ? BigInt(Number(value)) : value);

class Connection {
  private readonly prepared = new Map<string, Prepared>();

  constructor(readonly database: Database.Database) {}

  query(sql: string, kind: 'get' | 'all' | 'run', args: SqlValue[]) {
    const { statement, placeholders } = this.prepare(sql);
    const values = args.map(bindable);
    while (values.length < placeholders) values.push(null);
    if (kind === 'get') return statement.get(values) ?? null;
    if (kind === 'all') return statement.all(values);
    const { changes, lastInsertRowid } = statement.run(values);
    return { changes, lastInsertRowid: Number(lastInsertRowid) };
  }

  private prepare(sql: string): Prepared {
    const cached = this.prepared.get(sql);
    if (cached) return cached;
    const fresh: Prepared = {
      statement: this.database.prepare(sql),
      placeholders: sql.replace(QUOTED_OR_COMMENT, '').split('?').length - 1,
    };
    if (this.prepared.size >= STATEMENT_CACHE_LIMIT) this.prepared.clear();
    // Some pragmas do their work while they are compiled, so a kept one would answer from the past.
    if (!/^\s*PRAGMA/i.test(sql)) this.prepared.set(sql, fresh);
    return fresh;
  }
}

/** An app's SQLite connections, on files below `folder`. */
export function sqlOperations(folder: string) {
  const connections = new Map<number, Connection>();
  let lastId = 0;

  function connection(id: number): Connection {
    const open = connections.get(id);
    if (!open) throw new OperationError(`Database ${id} is not open`, 'SQLITE_MISUSE');
    return open;
  }

  const operations: Pick<Operations, 'sqlOpen' | 'sqlExec' | 'sqlQuery' | 'sqlClose'> = {
    sqlOpen({ path, readOnly }) {
      const file = path === ':memory:' ? path : confinedPath(folder, path);
      connections.set(++lastId, new Connection(new Database(file, { readonly: readOnly })));
      return lastId;
    },
    sqlExec({ id, sql }) {
      connection(id).database.exec(sql);
      return null;
    },
    sqlQuery: ({ id, sql, kind, args }) => connection(id).query(sql, kind, args ?? []),
    sqlClose({ id }) {
      connection(id).database.close();
      connections.delete(id);
      return null;
    },
  };

  return {
    operations,
    hasOpenTransaction: () => [...connections.values()].some(({ database }) => database.inTransaction),
    /** Closing rolls back whatever was not committed, as the end of an app's process would. */
    closeAll(): void {
      for (const id of [...connections.keys()]) operations.sqlClose({ id });
    },
  };
}
