/*
 * Fills the store with the demo members and derives from a membership what its holder may do and
 * which projects are visible. Permissions are worked out from role codes on each call and not
 * stored, so a changed role list shows at once.
 */
import type { AccessMember, Permission } from '#business-model/domain/access-control.ts';
import { USERS, type UserId } from '../../context.ts';
import type { Member, Store } from '../frame/store.ts';
import { roleDefinitions } from './roles.ts';

/**
 * Spread so that every step that needs a second person has one. Whoever accepts a plan's coverage may review neither the
 * plan nor its payouts.
 */
const DEMO_ROLES: Record<UserId, string[]> = {
  'user-lin': ['TENANT_ADMIN'],
  'user-zhou': ['FINANCE_REVIEWER', 'CHANNEL_FINANCE', 'MERCHANT_FINANCE', 'FINANCE_RECONCILIATION'],
  'user-chen': ['COMPLIANCE_REVIEWER', 'CHANNEL_REVIEWER', 'MERCHANT_RISK', 'ROLLOUT_AUTHORIZER', 'RISK_CONTROLLER'],
  'user-xu': [
    'GOVERNANCE_OPERATOR',
    'COVERAGE_REVIEWER',
    'ROLLOUT_OPERATOR',
    'WALLET_POSTER',
    'CHANNEL_OPERATOR',
    'MERCHANT_OPERATOR',
  ],
  'user-he': ['AUDITOR', 'RECONCILIATION_REVIEWER', 'PAYOUT_REVIEWER'],
};

/**
 * Appends without looking for existing members, so a second call on the same store would list
 * everybody twice.
 */
export function seedMembers(store: Store): void {
  for (const user of USERS) {
    const { id } = store.stamp('membership');
    const roles = DEMO_ROLES[user.id];
    store.members.push({ user, membership: { id, status: 'active', roles, projectScope: 'ALL', projectIds: [] } });
  }
}

/**
 * Codes without a definition add nothing. The set drops permissions that several of the roles
 * share.
 */
export function permissionsOf({ membership }: Member): Permission[] {
  const roles = roleDefinitions.filter(({ code }) => membership.roles.includes(code));
  return [...new Set(roles.flatMap((role) => role.permissions))];
}

/**
 * `projectIds` counts only when the scope is not 'ALL'; an empty list then hides every project.
 */
export function maySee({ membership }: Member, projectId: string): boolean {
  return membership.projectScope === 'ALL' || membership.projectIds.includes(projectId);
}

export function memberView(member: Member): AccessMember {
  return { ...member, permissions: permissionsOf(member) };
}
