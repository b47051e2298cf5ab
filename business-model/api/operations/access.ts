/*
 * Reads role definitions, members and audit events, and creates or updates the members of a
 * tenant. An update goes by PUT to the path of the user it concerns, while a new member is posted
 * to the list's own route.
 */
import type { AccessMember, ProjectScope, RoleDefinition, SecurityAuditEvent } from '../../domain/access-control.ts';
import { request } from '../request.ts';
import { create, fillPath, getList, send, tenantList, withQuery } from '../rows.ts';

interface NewAccessMember {
  tenantId: string;
  email: string;
  displayName: string;
  oidcIssuer?: string;
  oidcSubject?: string;
  roles: string[];
  projectScope: ProjectScope;
  projectIds: string[];
}

export const accessOperations = {
  accessRoleDefinitions: () => getList<RoleDefinition>('/api/access/role-definitions'),
  // `projectId` is in the optional group, so a principal can be asked for with the tenant alone.
  accessPrincipal: (tenantId: string, projectId?: string) =>
    request<unknown>(withQuery('/api/access/principal', { tenantId }, { projectId })),
  accessMembers: tenantList<AccessMember>('/api/access/members'),
  createAccessMember: create<NewAccessMember>('/api/access/members'),
  updateAccessMembership: (userId: string, body: object) =>
    send('PUT', fillPath('/api/access/members/{userId}', userId), body),
  securityAuditEvents: tenantList<SecurityAuditEvent>('/api/access/security-audit'),
};
