/*
 * Describes a provider organisation as its portal shows it, with members, invitations, production
 * requests and audits, and derives from that what the viewer may do and how far the launch has
 * come. The permission checks build on one another: owner, then manager, then removal, then change
 * of role. They read the viewer's role from the membership, so a portal without one grants
 * nothing.
 */
import type { OrganizationRole, ProviderApplication } from './applications.ts';
import type { LaunchCheck } from './developer.ts';

export interface OrganizationMember {
  id: string;
  userId: string;
  displayName: string;
  email: string;
  role: OrganizationRole;
}

export interface OrganizationInvitation {
  id: string;
  email: string;
  role: OrganizationRole;
  expiresAt: string;
}

export interface OrganizationInvitationPreview {
  organization: { name: string };
  invitation: OrganizationInvitation;
  user: { email: string };
}

export type ProductionDecision = 'approved' | 'rejected' | 'cancelled';

export interface ProductionRequest {
  id: string;
  status: 'pending' | ProductionDecision;
  requestedByUserId: string;
  requestedByEmail: string;
}

export interface OrganizationAuditEntry {
  id: string;
  action: string;
  actorEmail: string;
  targetType: string;
  createdAt: string;
}

/** An unclaimed organisation may come without its lists and its score. */
export interface OrganizationPortal {
  needsBootstrap: boolean;
  user: { userId: string; displayName: string; email: string; source: string };
  application: ProviderApplication;
  membership?: { role: OrganizationRole } | null;
  members?: OrganizationMember[];
  invitations?: OrganizationInvitation[];
  /** The latest first. */
  requests?: ProductionRequest[];
  launchScore?: number;
  checklist?: LaunchCheck[];
  audits?: OrganizationAuditEntry[];
}

// What follows only hides controls: the card service enforces each rule.

export const isOwner = ({ membership }: OrganizationPortal) => membership?.role === 'owner';

export const mayManage = (portal: OrganizationPortal) => isOwner(portal) || portal.membership?.role === 'admin';

/**
 * An owner cannot be removed by anyone, nor can viewers remove themselves: an admin may remove
 * another admin, but not the owner.
 */
export const mayRemove = (portal: OrganizationPortal, member: OrganizationMember) =>
  mayManage(portal) && member.role !== 'owner' && member.userId !== portal.user.userId;

/**
 * Narrower than removal: it takes an owner, and inherits the bars on touching an owner or oneself.
 */
export const mayChangeRole = (portal: OrganizationPortal, member: OrganizationMember) =>
  isOwner(portal) && mayRemove(portal, member);

/**
 * Accepts an undefined portal, so it can be called before the data has arrived.
 */
export const pendingRequestOf = (portal: OrganizationPortal | undefined) =>
  portal?.requests?.find(({ status }) => status === 'pending');

/**
 * A pending request anywhere in the list decides first. Otherwise only the first entry counts: if
 * the latest was rejected and an older one approved, the result is "未申请", the same as for a
 * missing portal or an empty list.
 */
export function launchStatusOf(portal: OrganizationPortal | undefined): string {
  if (pendingRequestOf(portal)) return '待双人审批';
  return portal?.requests?.[0]?.status === 'approved' ? '已批准' : '未申请';
}
