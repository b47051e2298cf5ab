import type { DatabaseSync } from '../system/node-services/database.ts';
import type { LoginAttempt } from './access/login-limit.ts';
import type { CachedAdminCenter } from './admin/center.ts';

/** The first argument of every team operation. What is not in the database is lost with a restart. */
export interface TeamContext {
  readonly db: DatabaseSync;
  /** Built without the demo network: members' balances are then those of their exchange accounts. */
  readonly independent: boolean;
  readonly sessionTtlMs: number;
  readonly loginMaxFailures: number;
  /** By client id. */
  readonly loginAttempts: Map<string, LoginAttempt>;
  /** By database revision and scope, oldest first. */
  readonly adminCenterCache: Map<string, CachedAdminCenter>;
}
