import type { AccessMember, SecurityAuditEvent } from '#business-model/domain/access-control.ts';
import type { Project } from '#business-model/domain/project.ts';
import { ensure } from '../../refusal.ts';

export const TENANT = { id: 'tenant_demo', name: '星海商业集团' };

export type Member = Omit<AccessMember, 'permissions'>;

/** What the store gives every record. */
export interface Stamp {
  id: string;
  createdAt: string;
}

/** Names one kind of record that projects hold. The topic that owns the kind defines it; others import it. */
export interface Table<Row> {
  /** Begins the ids of its records. */
  prefix: string;
  /** What a user calls such a record. */
  noun: string;
  rowsByProject: WeakMap<ProjectRecords, (Row & Stamp)[]>;
}

export function defineTable<Row>(prefix: string, noun: string): Table<Row> {
  return { prefix, noun, rowsByProject: new WeakMap() };
}

/** One project and its records. Rows are held by reference: to change one, assign to it. */
export class ProjectRecords {
  constructor(
    readonly store: Store,
    readonly project: Project,
  ) {}

  /** Oldest first. */
  all<Row>(table: Table<Row>): (Row & Stamp)[] {
    const rows = table.rowsByProject.get(this) ?? [];
    table.rowsByProject.set(this, rows);
    return rows;
  }

  /** The rows that equal `filter` in each member that it gives a value for. */
  where<Row>(table: Table<Row>, filter: Partial<Row & Stamp>): (Row & Stamp)[] {
    const wanted = Object.entries(filter).filter(([, value]) => value !== undefined);
    return this.all(table).filter((row) => wanted.every(([name, value]) => Reflect.get(row, name) === value));
  }

  has<Row>(table: Table<Row>, filter: Partial<Row & Stamp>): boolean {
    return this.where(table, filter).length > 0;
  }

  /** Refuses the request when the project has no such record. */
  find<Row>(table: Table<Row>, id: string): Row & Stamp {
    const row = this.all(table).find((candidate) => candidate.id === id);
    ensure(row, `${table.noun}不存在`, 404);
    return row;
  }

  add<Row>(table: Table<Row>, fields: NoInfer<Omit<Row, keyof Stamp>>): Row & Stamp {
    const row = { ...this.store.stamp(table.prefix), ...fields } as Row & Stamp;
    this.all(table).push(row);
    return row;
  }
}

/** The server's memory: one tenant. */
export class Store {
  readonly members: Member[] = [];
  readonly projects: ProjectRecords[] = [];
  readonly auditEvents: (SecurityAuditEvent & { projectId?: string })[] = [];
  private sequence = 0;

  constructor(private readonly clock: () => number) {}

  /** The platform's time as ISO text. */
  now(): string {
    return new Date(this.clock()).toISOString();
  }

  stamp(prefix: string): Stamp {
    return { id: `${prefix}_${String(++this.sequence).padStart(6, '0')}`, createdAt: this.now() };
  }
}
