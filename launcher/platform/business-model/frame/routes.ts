import type { Permission } from '#business-model/domain/access-control.ts';
import type { Scope } from '#business-model/domain/common-fields.ts';
import { ensure } from '../../refusal.ts';
import { type Read, record, type Shape } from './readers.ts';
import type { Member, ProjectRecords, Store, Table } from './store.ts';

/** A request of an authenticated member of the tenant. */
export interface Call {
  store: Store;
  member: Member;
  /** The value of the path's `:id` (or `:projectId`). */
  id: string;
  query: Record<string, string | undefined>;
  /** The project that the request names, which the member may see. */
  records?: ProjectRecords;
  /** Refuses the request unless the member holds the permission; the audit trail names it. */
  demand(permission: Permission): void;
}

export interface ProjectCall extends Call {
  records: ProjectRecords;
}

/** A request body as a handler gets it. */
export type Unscoped<Body> = Omit<Body, keyof Scope>;

export interface Route {
  method: 'GET' | 'POST' | 'PUT';
  /** Below the app's API root, such as "/channel/deals/:id/approve". */
  path: string;
  /** The request need not name the tenant. */
  general?: boolean;
  /** `body` comes without `tenantId` and `projectId`. The result is the reply's `data`. */
  answer(call: Call, body: unknown): unknown;
}

/** A subject of the server: its routes, and the records with which each demo project starts. */
export interface Topic {
  routes: Route[];
  seed?(records: ProjectRecords): void;
}

/** Keeps a project's business records, and prepares its binary plans and policies for their review. */
export const OPERATE = 'business.operations.manage';

/** A permission, or the one that a body calls for, such as that of a review's stage. */
type Needs<Fields extends Shape> = Permission | ((body: Read<Fields>) => Permission);

function inProject(call: Call): ProjectCall {
  const { records } = call;
  ensure(records, '请求缺少 projectId', 400);
  return { ...call, records };
}

/** A read of one project, open to its members. */
export function read(path: string, answer: (call: ProjectCall) => unknown): Route {
  return { method: 'GET', path, answer: (call) => answer(inProject(call)) };
}

/** A read of one table; each filter is an optional query parameter named like the member that it compares. */
export function listing<Row>(path: string, table: Table<Row>, ...filters: NoInfer<keyof Row & string>[]): Route {
  return read(path, ({ records, query }) => {
    const matches = (row: Row) => filters.every((name) => !query[name] || row[name] === query[name]);
    return records.all(table).filter(matches);
  });
}

/** A change to the tenant. Nothing is rolled back, so a handler makes its checks before its first change. */
export function tenantWrite<Fields extends Shape>(
  path: string,
  needs: Needs<Fields>,
  fields: Fields,
  answer: (call: Call, body: Read<Fields>) => unknown,
): Route {
  return {
    method: 'POST',
    path,
    answer(call, given) {
      const body = record(fields)(given, 'body');
      call.demand(typeof needs === 'function' ? needs(body) : needs);
      return answer(call, body);
    },
  };
}

/** A change to one project. */
export function write<Fields extends Shape>(
  path: string,
  needs: Needs<Fields>,
  fields: Fields,
  answer: (call: ProjectCall, body: Read<Fields>) => unknown,
): Route {
  return tenantWrite(path, needs, fields, (call, body) => answer(inProject(call), body));
}

export const asPut = (route: Route): Route => ({ ...route, method: 'PUT' });

/** A read that concerns no tenant in particular. */
export function generalRead(path: string, answer: (call: Call) => unknown): Route {
  return { method: 'GET', path, general: true, answer };
}
