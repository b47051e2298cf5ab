/*
 * Keeps the administrators in the `admin_users` table and turns the key sent with a request into a
 * user whose permissions can be checked. A key is stored only as its digest, so authentication
 * hashes the presented key and looks for the row with that digest. Constructing the class rewrites
 * the four built-in users from the configured keys. Other users are created, changed and disabled
 * through its methods, which refuse to touch the built-in ones.
 */
import { cutText } from '#runtime/text.ts';
import { insertRow, queryAll, queryOne, updateRows, upsertRow } from '../db/query.ts';
import { ADMIN_ROLES, type AdminRole, type AdminUserRow } from '../db/schema/control.ts';
import { inTransaction } from '../db/transaction.ts';
import type { Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { releasedDigest, sha256Hex } from '../domain/hashing.ts';
import { isOneOf, textOf, toFlag, trimmed, upperCased } from '../domain/input.ts';
import type { DatabaseSync } from '../system/node-services/database.ts';
import { DEVELOPMENT_ADMIN_KEYS, type RoleKeys } from './config.ts';

/** `USER_ADMIN` and `SUPER_ADMIN` are in no role's list, so only the wildcard grants them. */
export type Permission =
  | 'READ'
  | 'TRADE'
  | 'CONFIG'
  | 'REQUEST_HIGH_RISK'
  | 'REVIEW_HIGH_RISK'
  | 'EXECUTE_HIGH_RISK'
  | 'RECONCILE'
  | 'MONITOR_CONTROL'
  | 'BACKUP_CREATE'
  | 'BACKUP_VALIDATE'
  | 'TASK_CREATE'
  | 'TASK_WORK'
  | 'EXECUTION_AUDIT'
  | 'USER_ADMIN'
  | 'SUPER_ADMIN';

/**
 * Operators may file high-risk requests but neither review nor execute them, and reviewers the
 * reverse. Without the wildcard, no single role can carry a request from filing to execution.
 */
export const ROLE_PERMISSIONS: Record<AdminRole, (Permission | '*')[]> = {
  SUPER_ADMIN: ['*'],
  OPERATOR: [
    'READ',
    'TRADE',
    'CONFIG',
    'REQUEST_HIGH_RISK',
    'RECONCILE',
    'MONITOR_CONTROL',
    'BACKUP_CREATE',
    'TASK_CREATE',
    'TASK_WORK',
    'EXECUTION_AUDIT',
  ],
  REVIEWER: ['READ', 'REVIEW_HIGH_RISK', 'EXECUTE_HIGH_RISK', 'BACKUP_VALIDATE', 'TASK_WORK'],
  AUDITOR: ['READ', 'BACKUP_VALIDATE', 'TASK_WORK', 'EXECUTION_AUDIT'],
};

/**
 * The constructor matches rows by `username`, so renaming an entry here creates a second row and
 * leaves the old one in the table.
 */
const SYSTEM_USERS = [
  { username: 'local-admin', displayName: '本地超级管理员', role: 'SUPER_ADMIN', keyName: 'adminKey' },
  { username: 'local-operator', displayName: '本地运营专员', role: 'OPERATOR', keyName: 'operatorKey' },
  { username: 'local-reviewer', displayName: '本地风险复核员', role: 'REVIEWER', keyName: 'reviewerKey' },
  { username: 'local-auditor', displayName: '本地审计观察员', role: 'AUDITOR', keyName: 'auditorKey' },
] as const;

/**
 * One leading letter or digit plus 2 to 39 further characters makes 3 to 40 in all: `a.b` passes,
 * `ab` and `.ab` do not.
 */
const USERNAME_PATTERN = /^[A-Za-z0-9][A-Za-z0-9._-]{2,39}$/;
const MIN_KEY_LENGTH = 12;

export type AdminUser = ReturnType<typeof publicUser>;
type UserInput = Input<'username' | 'displayName' | 'role' | 'apiKey' | 'enabled'>;

const hashApiKey = (key: unknown) => sha256Hex(textOf(key));
/**
 * `||` and not `??`, so a key configured as an empty string also falls back to the development
 * key.
 */
const roleKey = (keys: Partial<RoleKeys>, name: keyof RoleKeys) => keys[name] || DEVELOPMENT_ADMIN_KEYS[name];

/**
 * One role on its development key is enough for true, whether the key was left out or configured
 * with that same value.
 */
export const usesDevelopmentKey = (keys: Partial<RoleKeys>): boolean =>
  SYSTEM_USERS.some(({ keyName }) => roleKey(keys, keyName) === DEVELOPMENT_ADMIN_KEYS[keyName]);

/** The only form in which a user leaves this module. */
function publicUser(row: AdminUserRow) {
  // The digest itself stays inside; its first 12 characters are enough to tell which key a user
  // holds.
  return {
    username: row.username,
    display_name: row.display_name,
    role: row.role,
    enabled: Boolean(row.enabled),
    system_managed: Boolean(row.system_managed),
    key_fingerprint: row.api_key_hash.slice(0, 12),
    permissions: ROLE_PERMISSIONS[row.role],
    created_at: row.created_at,
    updated_at: row.updated_at,
  };
}

/** Who the administrators are and what each may do. There are no sessions: every request carries its key. */
export class AdminAuth {
  /** Re-enables the built-in users and gives them the configured keys, at every start. */
  constructor(
    private readonly db: DatabaseSync,
    keys: Partial<RoleKeys>,
  ) {
    // Keys are compared after the fallback, so giving one role the development key of another role
    // that has none configured fails too, before the database is touched.
    const distinctKeys = new Set(SYSTEM_USERS.map(({ keyName }) => roleKey(keys, keyName)));
    invariant(
      distinctKeys.size === SYSTEM_USERS.length,
      'ADMIN_KEYS_MUST_DIFFER',
      '四个内置角色的管理密钥必须互不相同',
    );
    inTransaction(db, () => {
      // Digests are unique, and a key may have passed from one role to another.
      for (const { username } of SYSTEM_USERS) {
        // If operator and reviewer swap keys, writing the operator first would collide with the
        // reviewer's row, which still holds that digest. On a first start this matches no row and
        // changes nothing.
        updateRows<AdminUserRow>(db, 'admin_users', { api_key_hash: releasedDigest(username) }, { username });
      }
      for (const { username, displayName, role, keyName } of SYSTEM_USERS) {
        this.upsertSystemUser(username, displayName, role, roleKey(keys, keyName));
      }
    });
  }

  authenticate(key: unknown): AdminUser {
    const row = key ? this.findByKeyHash(hashApiKey(key)) : undefined;
    // An unknown key and a disabled user get the same error, so the answer does not tell them
    // apart.
    invariant(row?.enabled, 'FORBIDDEN', '管理密钥无效', 403);
    return publicUser(row);
  }

  /**
   * Checks the permissions carried by the given user and does not read the row again. The user is
   * returned unchanged.
   */
  authorize(user: AdminUser, permission: Permission): AdminUser {
    const { role, permissions } = user;
    const allowed = permissions.includes('*') || permissions.includes(permission);
    invariant(allowed, 'RBAC_FORBIDDEN', `角色 ${role} 无权执行 ${permission}`, 403, { role, permission });
    return user;
  }

  listUsers(): AdminUser[] {
    const sql = 'SELECT * FROM admin_users ORDER BY system_managed DESC, role, username';
    return queryAll<AdminUserRow>(this.db, sql).map(publicUser);
  }

  user(username: string): AdminUser {
    const row = this.find(username);
    invariant(row, 'ADMIN_USER_NOT_FOUND', `管理员 ${username} 不存在`, 404);
    return publicUser(row);
  }

  /**
   * Creates or changes a user. A blank display name or key keeps the existing one, but the role
   * has to be sent each time, and leaving out `enabled` enables the user again.
   */
  upsertUser(input: UserInput): AdminUser {
    const username = trimmed(input.username);
    const usernameRule = '管理员账号须为 3-40 位字母、数字、点、下划线或连字符';
    invariant(USERNAME_PATTERN.test(username), 'INVALID_ADMIN_USERNAME', usernameRule);
    const role = upperCased(input.role);
    invariant(isOneOf(ADMIN_ROLES, role), 'INVALID_ADMIN_ROLE', `无效管理员角色 ${role}`);
    const existing = this.find(username);
    // A change to a built-in user would be overwritten by the constructor at the next start.
    invariant(!existing?.system_managed, 'SYSTEM_ADMIN_IMMUTABLE', '系统内置管理员必须通过环境配置修改', 409);

    const now = nowIso();
    const changes = {
      display_name: cutText(trimmed(input.displayName), 80) || (existing?.display_name ?? username),
      role,
      api_key_hash: existing && !input.apiKey ? existing.api_key_hash : this.newKeyHash(username, input.apiKey),
      enabled: toFlag(textOf(input.enabled).toLowerCase() !== 'false'),
      updated_at: now,
    };
    // Only the insert sets `system_managed` and `created_at`, so a change leaves both as they
    // were.
    if (existing) updateRows<AdminUserRow>(this.db, 'admin_users', changes, { username });
    else insertRow<AdminUserRow>(this.db, 'admin_users', { ...changes, username, system_managed: 0, created_at: now });
    return this.user(username);
  }

  disableUser(username: string): AdminUser {
    // `user` throws a 404 for an unknown name before the flag is looked at.
    invariant(!this.user(username).system_managed, 'SYSTEM_ADMIN_IMMUTABLE', '系统内置管理员不能停用', 409);
    updateRows<AdminUserRow>(this.db, 'admin_users', { enabled: 0, updated_at: nowIso() }, { username });
    return this.user(username);
  }

  private upsertSystemUser(username: string, displayName: string, role: AdminRole, key: string): void {
    const now = nowIso();
    const row: AdminUserRow = {
      username,
      display_name: displayName,
      role,
      api_key_hash: hashApiKey(key),
      enabled: 1,
      system_managed: 1,
      created_at: now,
      updated_at: now,
    };
    // `created_at` survives a restart, while the other columns take the values above, so a
    // built-in user comes back enabled.
    upsertRow<AdminUserRow>(this.db, 'admin_users', row, { key: ['username'], keep: ['created_at'] });
  }

  /**
   * A new user without a key ends up here too and is refused by the length check.
   */
  private newKeyHash(username: string, key: unknown): string {
    invariant(textOf(key).length >= MIN_KEY_LENGTH, 'ADMIN_KEY_TOO_SHORT', '新管理员密钥至少需要 12 个字符');
    const keyHash = hashApiKey(key);
    // A free digest counts as the user's own, and so does the key they already hold. Only a digest
    // on another user's row is refused.
    const holder = this.findByKeyHash(keyHash)?.username ?? username;
    invariant(holder === username, 'ADMIN_KEY_UNAVAILABLE', '该管理密钥不可用，请更换后重试');
    return keyHash;
  }

  private find(username: string) {
    return queryOne<AdminUserRow>(this.db, 'SELECT * FROM admin_users WHERE username = ?', username);
  }

  private findByKeyHash(keyHash: string) {
    return queryOne<AdminUserRow>(this.db, 'SELECT * FROM admin_users WHERE api_key_hash = ?', keyHash);
  }
}
