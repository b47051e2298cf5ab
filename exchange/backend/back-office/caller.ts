import { Filter } from '../db/filter.ts';
import { queryAll, queryOne } from '../db/query.ts';
import type { AdminRole, AdminUserRow } from '../db/schema/control.ts';
import type { DatabaseSync, SqlArgument } from '../system/node-services/database.ts';

/** The authenticated administrator for whom an operation runs. */
export interface AdminCaller {
  readonly username: string;
  readonly role: AdminRole;
  readonly permissions: readonly string[];
}

export type RoleMember = Pick<AdminUserRow, 'username' | 'display_name' | 'role'>;

const ENABLED_MEMBERS = 'SELECT username, display_name, role FROM admin_users WHERE enabled = 1';

export const isSuperAdmin = (user: AdminCaller): boolean => user.role === 'SUPER_ADMIN';

/** A super administrator acts for every role, anyone else for their own. */
export const actsForRole = (user: AdminCaller, role: string): boolean => isSuperAdmin(user) || user.role === role;

/** Starts a filter with the records that the caller may see: all for a super administrator, else those that match. */
export const visibleTo = (user: AdminCaller, condition: string, ...args: SqlArgument[]): Filter =>
  new Filter().when(!isSuperAdmin(user), condition, ...args);

export const findEnabledAdmin = (db: DatabaseSync, username: string): RoleMember | undefined =>
  queryOne<RoleMember>(db, `${ENABLED_MEMBERS} AND username = ?`, username);

export const enabledAdminsOf = (db: DatabaseSync, role: AdminRole): RoleMember[] =>
  queryAll<RoleMember>(db, `${ENABLED_MEMBERS} AND role = ? ORDER BY display_name, username`, role);
