/** The words in which the administrator route tables are written. */

import type { Input } from '../../domain/context.ts';
import { isoDate } from '../../domain/dates.ts';
import type { Fields } from '../../domain/input.ts';
import type { Reply, RouteRequest } from '../../system/http.ts';
import type { AdminUser, Permission } from '../admin-auth.ts';
import type { Backend } from '../backend.ts';
import { bodyOf, first } from '../request-fields.ts';

/** What a handler works with once the caller is authenticated and authorized. */
export interface AdminCall extends Backend {
  reply: Reply;
  caller: AdminUser;
  /** The caller's user name, as the services record it. */
  actor: string;
  body: Fields;
  /** The header's idempotency key, else one from the body. */
  requestKey: unknown;
  /** The header's idempotency key alone. */
  headerKey: string | undefined;
  param(name: string): string;
  /** The named fields of the body. */
  fields<Name extends string>(...names: Name[]): Input<Name>;
  /** The named fields of the query. */
  query<Name extends string>(...names: Name[]): Input<Name>;
  /** The named fields of the query, with `limit` and `offset`. */
  paged<Name extends string = never>(...names: Name[]): Input<Name | 'limit' | 'offset'>;
}

type AdminHandler<Answer> = (call: AdminCall) => Answer;
export type AuditTarget = string | ((request: RouteRequest) => unknown);

export interface AdminRoute<Answer = unknown> {
  permission: Permission;
  /** A route without this leaves no audit event, whatever its outcome. */
  audit?: { action: string; target: AuditTarget };
  handle: AdminHandler<Answer>;
}

/** "METHOD path" to route, in the order in which they are tried. */
export type AdminRoutes = Record<`${'GET' | 'POST' | 'PATCH' | 'DELETE'} /api/admin/${string}`, AdminRoute>;

/** Changes nothing and is not audited. */
export function read<Answer>(handle: AdminHandler<Answer>, permission: Permission = 'READ'): AdminRoute<Answer> {
  return { permission, handle };
}

export function audited<Answer>(
  permission: Permission,
  action: string,
  target: AuditTarget,
  handle: AdminHandler<Answer>,
): AdminRoute<Answer> {
  return { permission, audit: { action, target }, handle };
}

/** Marks the answer as a file. It takes the finished content, so that a failure is never answered as one. */
export function attachment(reply: Reply, fileName: string, mediaType: string, content: string): string {
  const safeName = fileName.replace(/["\\\r\n]/g, '_');
  reply.type(`${mediaType}; charset=utf-8`).header('content-disposition', `attachment; filename="${safeName}"`);
  return content;
}

/** A CSV file named after its subject and today's UTC date. */
export function datedCsv(subject: string, content: AdminHandler<string>): AdminHandler<string> {
  return (call) => attachment(call.reply, `${subject}-${isoDate()}.csv`, 'text/csv', content(call));
}

export function csvExport(action: string, subject: string, content: AdminHandler<string>, permission?: Permission) {
  return audited(permission ?? 'READ', action, subject, datedCsv(subject, content));
}

// A refused caller's body is audited too, so turning it into text must not be able to fail.
const targetText = (value: unknown) => (typeof value === 'object' && value ? JSON.stringify(value) : (value ?? ''));

/** The named path parameters, joined by "/". */
export function inPath(...names: string[]): AuditTarget {
  return ({ params }) => names.map((name) => params[name]).join('/');
}

/** The named body fields, joined by "/". */
export function inBody(...names: string[]): AuditTarget {
  return (request) => names.map((name) => targetText(bodyOf(request)[name])).join('/');
}

/** The first of the named body fields that is present. */
export function firstInBody(names: string[], fallback = ''): AuditTarget {
  return (request) => targetText(first(...names.map((name) => bodyOf(request)[name]), fallback));
}
