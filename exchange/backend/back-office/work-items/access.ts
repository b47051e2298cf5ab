/*
 * Decides who may see, claim and manage a task, from the caller's role and permissions and the
 * task's owner role and status.
 */
import type { Filter } from '../../db/filter.ts';
import type { WorkItemRow } from '../../db/schema/work-items.ts';
import { invariant } from '../../domain/errors.ts';
import { type AdminCaller, actsForRole, isSuperAdmin, visibleTo } from '../caller.ts';
import { isTerminal } from './sla.ts';

/** Managers may hand items to others and change their role, priority and deadline. */
export const canManage = (user: AdminCaller): boolean =>
  isSuperAdmin(user) || user.permissions.includes('*') || user.permissions.includes('TASK_CREATE');

export const canClaim = (user: AdminCaller, item: WorkItemRow): boolean =>
  item.owner_role === 'ALL' || actsForRole(user, item.owner_role);

/**
 * This looks at the status alone; whether the role fits is for canClaim to say, so a claim needs
 * both.
 */
export function ensureClaimable(item: WorkItemRow): void {
  invariant(!isTerminal(item.status), 'WORK_ITEM_NOT_CLAIMABLE', `任务 ${item.work_no} 已结束`, 409);
}

/**
 * The three values fill the placeholders in order: role, assignee, creator.
 */
export const visibilitySql = (user: AdminCaller): Filter =>
  visibleTo(
    user,
    "owner_role IN ('ALL', ?) OR assignee = ? OR created_by = ?",
    user.role,
    user.username,
    user.username,
  );
