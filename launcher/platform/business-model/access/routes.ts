/*
 * Serves the tenant, its roles, members and audit trail, and adds members. The two listings demand
 * their permission themselves and narrow their result when the call concerns a project; without
 * project records they cover the whole tenant. A new member is checked completely before being
 * stored.
 */
import { ensure } from '../../refusal.ts';
import { listOf, oneOf, optional, text } from '../frame/readers.ts';
import { type Call, generalRead, type Route, type Topic, tenantWrite } from '../frame/routes.ts';
import { type Member, TENANT } from '../frame/store.ts';
import { maySee, memberView } from './members.ts';
import { roleDefinitions } from './roles.ts';

/**
 * Inside a project, only members whose scope includes that project are listed.
 */
function listMembers({ store, records, demand }: Call) {
  demand('access.members.view');
  return store.members.filter((member) => !records || maySee(member, records.project.id)).map(memberView);
}

/** Events that concern the whole tenant, such as a new member, belong to every project's trail. */
function listAuditEvents({ store, records, demand }: Call) {
  demand('audit.security.view');
  return store.auditEvents.filter(({ projectId }) => !records || !projectId || projectId === records.project.id);
}

/**
 * Role codes are taken from the definitions, so an unknown role is refused while the body is read.
 */
const newMember = {
  email: text,
  displayName: text,
  oidcIssuer: optional(text),
  oidcSubject: optional(text),
  roles: listOf(oneOf(...roleDefinitions.map((role) => role.code))),
  projectScope: oneOf('ALL', 'SELECTED'),
  projectIds: listOf(text),
};

const createMember: Route = tenantWrite('/access/members', 'access.members.manage', newMember, ({ store }, body) => {
  const { displayName, oidcIssuer, oidcSubject, roles, projectScope, projectIds } = body;
  const email = body.email.trim().toLowerCase();
  ensure(/^\S+@\S+$/.test(email), '邮箱格式无效', 400);
  ensure(roles.length > 0, '至少选择一个角色', 400);
  // Passes when both are given or both are left out.
  ensure(!oidcIssuer === !oidcSubject, 'OIDC Issuer 与 Subject 必须同时填写', 400);
  ensure(!store.members.some(({ user }) => user.email === email), '该邮箱已是租户成员');

  const member: Member = {
    user: { id: store.stamp('user').id, displayName: displayName.trim(), email, oidcSubject },
    membership: { id: store.stamp('membership').id, status: 'active', roles, projectScope, projectIds },
  };
  store.members.push(member);
  // The spread view has no `id` of its own, so the user's id, not the membership's, is put beside
  // it.
  return { id: member.user.id, ...memberView(member) };
});

export const access: Topic = {
  routes: [
    generalRead('/tenants', () => [TENANT]),
    generalRead('/access/role-definitions', () => roleDefinitions),
    { method: 'GET', path: '/access/members', answer: listMembers },
    { method: 'GET', path: '/access/security-audit', answer: listAuditEvents },
    createMember,
  ],
};
