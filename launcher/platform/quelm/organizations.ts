/*
 * Runs the team behind a provider application: claiming it, inviting people, and changing or
 * removing members. The first claim makes the caller owner, and others join through an invitation
 * that fixes their application and role. Rows are tied to an application by `applicationId`, so
 * routes that receive only a row's id load the row first and then check the caller against its
 * application. Changes are recorded in the organization's audit.
 */
import type { Hono } from 'hono';
import type { OrganizationRole } from '#quelm/lib/applications.ts';
import type { OrganizationInvitationPreview, OrganizationPortal } from '#quelm/lib/organization.ts';
import { type Body, bodyOf } from '../body.ts';
import type { PlatformUser } from '../context.ts';
import { applicationById, MANAGING_MEMBERS, requireMember, requireUser } from './access.ts';
import { answer, conflict, forbidden, readChoice, readEmail, rowById } from './answers.ts';
import { recordAudit } from './audit.ts';
import {
  acceptInvitation,
  invitationView,
  isOpen,
  issueInvitation,
  openInvitation,
  revokeInvitation,
} from './invitations.ts';
import { launchReadinessOf } from './launch-checks.ts';
import { type CardStore, type MemberRow, ownedBy } from './store.ts';

/**
 * Leaves out 'owner', so neither an invitation nor a role change can hand out ownership. It comes
 * only from claiming the organization.
 */
const GRANTED_ROLES: OrganizationRole[] = ['admin', 'developer', 'viewer'];

/**
 * An application counts as claimed once it has a member. Before that there is no owner who could
 * answer for changes.
 */
export function requireClaimed(store: CardStore, applicationId: string): void {
  if (ownedBy(store.members, applicationId).length === 0) throw conflict('请先建立组织边界');
}

function addMember(store: CardStore, applicationId: string, user: PlatformUser, role: OrganizationRole): MemberRow {
  const { id: userId, displayName, email } = user;
  const member = {
    id: store.nextId('member'),
    applicationId,
    userId,
    displayName,
    email,
    role,
    createdAt: store.time(),
  };
  store.members.push(member);
  return member;
}

/**
 * Combines the team, the requests and the launch checklist in one answer. While `needsBootstrap`
 * is true there are no members, so `membership` is undefined.
 */
function portalOf(store: CardStore, applicationId: unknown): OrganizationPortal {
  const { user, application, role } = requireMember(store, applicationId);
  const members = ownedBy(store.members, application.id).reverse();
  // Members without a managing role get an empty list rather than an error, as the rest of the
  // portal is still theirs to see.
  const invitations = MANAGING_MEMBERS.includes(role) ? ownedBy(store.memberInvitations, application.id) : [];
  return {
    needsBootstrap: members.length === 0,
    user: { userId: user.id, displayName: user.displayName, email: user.email, source: 'gateway' },
    application,
    membership: members.find(({ userId }) => userId === user.id),
    members,
    invitations: invitations.filter((row) => isOpen(store, row)).map((row) => invitationView(store, row)),
    requests: ownedBy(store.productionRequests, application.id),
    audits: ownedBy(store.organizationAudit, application.id),
    ...launchReadinessOf(store, application),
  };
}

function claimOrganization(store: CardStore, body: Body): MemberRow {
  // Runs while the member list is still empty, so `requireMember` has to admit the applicant
  // without a member row.
  const { user, application } = requireMember(store, body.applicationId);
  // Owners cannot be removed, so the list does not become empty again and a claim happens at most
  // once.
  if (ownedBy(store.members, application.id).length > 0) throw conflict('这个组织已经被认领');
  recordAudit(store, application.id, 'organization.created', 'organization');
  return addMember(store, application.id, user, 'owner');
}

function inviteMember(store: CardStore, body: Body) {
  const caller = requireMember(store, body.applicationId, MANAGING_MEMBERS);
  const applicationId = caller.application.id;
  requireClaimed(store, applicationId);
  const email = readEmail(body.email);
  const role = readChoice(body.role, '成员角色', GRANTED_ROLES);
  // An admin may invite developers and viewers, but more admins only come from the owner.
  if (role === 'admin' && caller.role !== 'owner') throw forbidden('只有Owner可以邀请Admin');
  if (ownedBy(store.members, applicationId).some((member) => member.email === email)) {
    throw conflict('这个邮箱已经是组织成员');
  }

  // Limited to this application, so a pending invitation for the same address to another
  // organization is left alone.
  const earlier = ownedBy(store.memberInvitations, applicationId);
  const { invitation, inviteUrl } = issueInvitation(store, earlier, { email, role, page: '/provider/join' });
  // Stores a copy that carries the application id. Acceptance depends on it, since the token is
  // the only thing the invited person sends.
  store.memberInvitations.push({ ...invitation, applicationId });
  recordAudit(store, applicationId, 'invitation.created', 'invitation');
  return { invitation: invitationView(store, invitation), inviteUrl };
}

/** A member whom the caller, in one of `roles`, may change: never an owner, and never the caller. */
function managedMember(store: CardStore, id: string, roles: OrganizationRole[]): MemberRow {
  const member = rowById(store.members, id, '没有找到这位成员');
  // The caller is checked against the member's own application, so a member id from another
  // organization gives no access to it.
  const { user } = requireMember(store, member.applicationId, roles);
  if (member.role === 'owner' || member.userId === user.id) throw forbidden('不能修改Owner或自己的成员身份');
  return member;
}

function invitationRoutes(api: Hono, store: CardStore): void {
  api.post('/organizations/invitations', async (c) => answer(c, inviteMember(store, await bodyOf(c))));

  api.get('/organizations/invitations/accept', (c) => {
    const user = requireUser(store);
    const row = openInvitation(store, store.memberInvitations, c.req.query('token'));
    // The preview needs the brand because the invited user is not a member yet and cannot open the
    // portal to see who is inviting.
    const organization = { name: applicationById(store, row.applicationId).brand };
    const preview: OrganizationInvitationPreview = { organization, invitation: invitationView(store, row), user };
    return answer(c, preview);
  });

  api.post('/organizations/invitations/accept', async (c) => {
    // Throws for a used, revoked or expired token and for a different address, so neither the
    // audit entry nor the member is written then.
    const { user, invitation } = acceptInvitation(store, store.memberInvitations, (await bodyOf(c)).token);
    recordAudit(store, invitation.applicationId, 'invitation.accepted', 'invitation');
    return answer(c, addMember(store, invitation.applicationId, user, invitation.role));
  });

  api.delete('/organizations/invitations/:id', (c) => {
    const invitation = rowById(store.memberInvitations, c.req.param('id'), '没有找到这份邀请');
    requireMember(store, invitation.applicationId, MANAGING_MEMBERS);
    revokeInvitation(invitation);
    recordAudit(store, invitation.applicationId, 'invitation.revoked', 'invitation');
    return answer(c, invitationView(store, invitation));
  });
}

export function organizationRoutes(api: Hono, store: CardStore): void {
  api.get('/organizations/portal', (c) => answer(c, portalOf(store, c.req.query('applicationId'))));
  api.post('/organizations/bootstrap', async (c) => answer(c, claimOrganization(store, await bodyOf(c))));
  invitationRoutes(api, store);

  api.patch('/organizations/members/:id', async (c) => {
    const { role } = await bodyOf(c);
    // Role changes are reserved for the owner, while removal below is open to the managing roles.
    const member = managedMember(store, c.req.param('id'), ['owner']);
    // An invalid role throws before the assignment, which leaves the member unchanged and the
    // audit without an entry.
    member.role = readChoice(role, '成员角色', GRANTED_ROLES);
    recordAudit(store, member.applicationId, 'membership.role_changed', 'membership');
    return answer(c, member);
  });

  api.delete('/organizations/members/:id', (c) => {
    const member = managedMember(store, c.req.param('id'), MANAGING_MEMBERS);
    // Compares by identity, so exactly this row goes. The array is replaced, but `member` still
    // holds the data that the audit and the answer need.
    store.members = store.members.filter((other) => other !== member);
    recordAudit(store, member.applicationId, 'membership.removed', 'membership');
    return answer(c, member);
  });
}
