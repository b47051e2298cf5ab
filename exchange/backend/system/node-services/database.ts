import { host } from '#runtime/bridge.ts';
import type { SqlValue } from '#runtime/protocol.ts';

/** What can be bound to a "?" placeholder. An absent value is bound as null. */
export type SqlArgument = string | number | null | undefined;

export interface RunResult {
  changes: number;
  lastInsertRowid: number;
}

/** Nothing is compiled on the host: each execution sends the text again, so a faulty text fails only then. */
export class Statement {
  constructor(private readonly query: (kind: 'get' | 'all' | 'run', args: SqlArgument[]) => unknown) {}

  get<Row>(...args: SqlArgument[]): Row | undefined {
    return (this.query('get', args) ?? undefined) as Row | undefined;
  }

  all<Row>(...args: SqlArgument[]): Row[] {
    return this.query('all', args) as Row[];
  }

  run(...args: SqlArgument[]): RunResult {
    return this.query('run', args) as RunResult;
  }
}

/** One connection to the host's SQLite. */
export class DatabaseSync {
  readonly id;
  private owesRollback = false;

  constructor(path: string, { readOnly = false }: { readOnly?: boolean } = {}) {
    this.id = host('sqlOpen', { path, readOnly });
  }

  exec(sql: string): void {
    this.settleRollback();
    host('sqlExec', { id: this.id, sql });
  }

  prepare(sql: string): Statement {
    return new Statement((kind, args) => {
      this.settleRollback();
      // JSON writes an absent argument as null.
      return host('sqlQuery', { id: this.id, sql, kind, args: args as SqlValue[] });
    });
  }

  /**
   * For when a rollback has failed. No further statement runs until the transaction is gone: it would read half of a
   * command, or write what is never committed.
   */
  abandonTransaction(): void {
    this.owesRollback = true;
  }

  close(): void {
    host('sqlClose', { id: this.id });
  }

  private settleRollback(): void {
    if (!this.owesRollback) return;
    // SQLite may have rolled back by itself (a full disk). The savepoint makes sure that there is a transaction to end.
    for (const sql of ['SAVEPOINT abandoned', 'ROLLBACK']) host('sqlExec', { id: this.id, sql });
    this.owesRollback = false;
  }
}
