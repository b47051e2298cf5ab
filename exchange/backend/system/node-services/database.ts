import { host } from '#runtime/bridge.ts';

/** What can be bound to a "?" placeholder. An absent value is bound as null. */
export type SqlArgument = string | number | null | undefined;

export interface RunResult {
  changes: number;
  lastInsertRowid: number;
}

/** Nothing is compiled on the host: each execution sends the text again, so a faulty text fails only then. */
export interface Statement {
  get<Row>(...args: SqlArgument[]): Row | undefined;
  all<Row>(...args: SqlArgument[]): Row[];
  run(...args: SqlArgument[]): RunResult;
}

/** One connection to the host's SQLite. */
export class DatabaseSync {
  readonly id;

  constructor(path: string, { readOnly = false }: { readOnly?: boolean } = {}) {
    this.id = host('sqlOpen', { path, readOnly });
  }

  exec(sql: string): void {
    host('sqlExec', { id: this.id, sql });
  }

  prepare(sql: string): Statement {
    const query = (kind: keyof Statement, args: SqlArgument[]): unknown =>
      host('sqlQuery', { id: this.id, sql, kind, args: args.map((argument) => argument ?? null) });
    return {
      get: <Row>(...args: SqlArgument[]) => (query('get', args) ?? undefined) as Row | undefined,
      all: <Row>(...args: SqlArgument[]) => query('all', args) as Row[],
      run: (...args) => query('run', args) as RunResult,
    };
  }

  close(): void {
    host('sqlClose', { id: this.id });
  }
}
