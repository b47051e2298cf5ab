/*
 * Carries one request from the HTTP context to its route and back. The input is read, the tenant
 * and project scope are checked, and the route then validates its body and demands its permission.
 * An audit event follows a successful change. A refusal at any step is thrown and so leaves no
 * event.
 */
import type { Context } from 'hono';
import type { Permission } from '#business-model/domain/access-control.ts';
import { ensure } from '../../refusal.ts';
import { maySee, permissionsOf } from '../access/members.ts';
import { anyText, listOf, mapOf, optional, text } from './readers.ts';
import type { Call, Route } from './routes.ts';
import { type Member, type Store, TENANT } from './store.ts';

async function inputOf(c: Context): Promise<Record<string, unknown>> {
  if (c.req.method === 'GET') return c.req.query();
  const body = await c.req.json().catch(() => undefined);
  // Malformed JSON has become undefined by now and is refused here as not being an object. Member
  // values pass unchecked; the route's own shape checks them.
  return mapOf((value) => value)(body, 'body');
}

function projectOf(store: Store, member: Member, projectId: string | undefined) {
  if (projectId === undefined) return undefined;
  const records = store.projects.find(({ project }) => project.id === projectId);
  ensure(records, '项目不存在', 404);
  ensure(maySee(member, projectId), '当前成员不在该项目范围内', 403);
  return records;
}

/** Runs one route for a member: tenant, project scope and permission first, the audit trail last. */
export async function dispatch(route: Route, c: Context, store: Store, member: Member): Promise<unknown> {
  // The scope is split off because record refuses members that a shape does not define.
  const { tenantId, projectId, ...body } = await inputOf(c);
  if (!route.general) ensure(text(tenantId, 'tenantId') === TENANT.id, '当前用户不是该租户的成员', 403);

  let demanded: Permission | undefined;
  const call: Call = {
    store,
    member,
    id: c.req.param('id') ?? c.req.param('projectId') ?? '',
    query: c.req.query(),
    records: projectOf(store, member, c.req.param('projectId') ?? optional(text)(projectId, 'projectId')),
    // Noted after the check, so the audit event names a permission the member holds. A second
    // demand would replace the first.
    demand(permission) {
      ensure(permissionsOf(member).includes(permission), `当前成员缺少权限 ${permission}`, 403);
      demanded = permission;
    },
  };
  // Not awaited: a handler that did its work in a promise would be audited before it finished.
  const data = route.answer(call, body);

  if (demanded && route.method !== 'GET') {
    // "/channel/deals/:id/approve" becomes the action "channel.deals.approve" with the resource
    // type "channel".
    const segments = route.path.split('/').filter((segment) => segment && !segment.startsWith(':'));
    store.auditEvents.push({
      ...store.stamp('audit'),
      projectId: call.records?.project.id,
      actorUserId: member.user.id,
      action: segments.join('.'),
      resourceType: segments[0] ?? '',
      resourceId: call.id || String(Object(data).id ?? ''),
      permission: demanded,
      requestId: c.req.header('X-Request-ID') ?? '',
      evidenceRefs: listOf(anyText)(body.evidenceRefs ?? [], 'evidenceRefs'),
    });
  }
  return data;
}
