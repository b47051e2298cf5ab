/*
 * Works out who is calling and what they may do, either as an operator of the platform or as one
 * of an application's people. Each check builds on a narrower one: the signed-in user is asked for
 * afresh, then matched with an operator row or a role in the application. A missing match or an
 * unlisted role throws a refusal, so a caller that gets a value back can go on without testing it
 * again.
 */
import type { OrganizationRole } from '#quelm/lib/applications.ts';
import type { PlatformRole } from '#quelm/lib/operators.ts';
import type { PlatformUser } from '../context.ts';
import { refusal } from '../refusal.ts';
import { forbidden, rowById } from './answers.ts';
import type { ApplicationRow, CardStore, OperatorRow } from './store.ts';
import { ownedBy } from './store.ts';

export const DECIDING_OPERATORS: PlatformRole[] = ['platform_owner', 'catalog_editor'];
export const MANAGING_MEMBERS: OrganizationRole[] = ['owner', 'admin'];
export const WRITING_MEMBERS: OrganizationRole[] = ['owner', 'admin', 'developer'];

export function requireUser(store: CardStore): PlatformUser {
  const user = store.platform.currentUser();
  if (!user) throw refusal(401, { code: 'AUTHENTICATION_REQUIRED', message: '请先验证可信身份' });
  return user;
}

/** The caller as an active operator, in one of `roles` when they are given. */
export function requireOperator(store: CardStore, roles?: PlatformRole[]): OperatorRow {
  const user = requireUser(store);
  const operator = store.operators.find(({ userId, status }) => userId === user.id && status === 'active');
  if (!operator) throw forbidden('当前身份不是平台运营成员');
  if (roles && !roles.includes(operator.role)) throw forbidden('当前平台角色不能执行这项操作');
  // Written after both checks, so a refused call leaves the last-seen time as it was.
  operator.lastSeenAt = store.time();
  return operator;
}

export function roleIn(
  store: CardStore,
  application: ApplicationRow,
  user: PlatformUser,
): OrganizationRole | undefined {
  const members = ownedBy(store.members, application.id);
  // Without member rows the creator alone counts, as owner. Once one row exists the rows alone
  // decide, and a creator who is not among them has no role.
  if (members.length === 0) return application.createdByUserId === user.id ? 'owner' : undefined;
  return members.find(({ userId }) => userId === user.id)?.role;
}

export function applicationById(store: CardStore, id: unknown): ApplicationRow {
  return rowById(store.applications, id, '没有找到这份卡商申请');
}

/** The caller as one of an application's people, in one of `roles` when they are given. */
export function requireMember(store: CardStore, applicationId: unknown, roles?: OrganizationRole[]) {
  const user = requireUser(store);
  // The order fixes which refusal wins: 401 when signed out, 404 for an unknown application, then
  // 403 for a missing or unlisted role.
  const application = applicationById(store, applicationId);
  const role = roleIn(store, application, user);
  if (!role) throw forbidden('当前身份不属于这个卡商组织');
  if (roles && !roles.includes(role)) throw forbidden('当前组织角色不能执行这项操作');
  return { user, application, role };
}
