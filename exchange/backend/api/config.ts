import { ADMIN_KEY, AUDITOR_KEY, OPERATOR_KEY, REVIEWER_KEY, TEAM_LEADER_KEY } from '../../settings.ts';

export interface RoleKeys {
  adminKey: string;
  operatorKey: string;
  reviewerKey: string;
  auditorKey: string;
}

export interface PlatformBinding {
  fundAccount: string;
  /** May use the administrator routes. */
  admin?: boolean;
  /** May use the team routes. */
  team?: boolean;
}

export interface PlatformIdentityConfig {
  environment: string;
  secret: string;
  /** By platform user id. */
  bindings: Record<string, PlatformBinding>;
  /** Opens an empty account for a user without a binding; honoured in "staging" only. */
  autoProvision?: boolean;
  existingUserIds?: string[];
}

export interface BackendConfig extends Partial<RoleKeys> {
  dbPath: string;
  seedDemo?: boolean;
  platformIdentity?: PlatformIdentityConfig | null;
  /** The member's account while platform identity is off. */
  defaultUserId?: string;
  teamLeaderKey?: string;
  teamDemoIdentities?: boolean;
  teamSessionTtlHours?: number;
  teamLoginMaxFailures?: number;
  outboxWebhookUrl?: string;
  outboxWebhookSecret?: string;
  outboxMaxAttempts?: number;
  outboxRequestTimeoutMs?: number;
  outboxIntervalMs?: number;
  monitorIntervalMs?: number;
  approvalStaleHours?: number;
  backupStaleHours?: number;
  autoBackupEnabled?: boolean;
  backupIntervalHours?: number;
}

export const DEVELOPMENT_ADMIN_KEYS: RoleKeys = {
  adminKey: ADMIN_KEY,
  operatorKey: OPERATOR_KEY,
  reviewerKey: REVIEWER_KEY,
  auditorKey: AUDITOR_KEY,
};

export const IN_APP_CONFIG = {
  dbPath: '/store/exchange.sqlite',
  seedDemo: true,
  platformIdentity: null,
  ...DEVELOPMENT_ADMIN_KEYS,
  teamLeaderKey: TEAM_LEADER_KEY,
  teamDemoIdentities: true,
  defaultUserId: 'DEMO1001',
  autoBackupEnabled: false,
  outboxWebhookUrl: '',
  outboxWebhookSecret: '',
  monitorIntervalMs: 60_000,
  outboxIntervalMs: 30_000,
} satisfies BackendConfig;

/** The intervals in force for the background work. */
export function scheduleOf(config: BackendConfig) {
  return {
    monitorIntervalMs: Math.max(5000, Number(config.monitorIntervalMs) || 60_000),
    outboxIntervalMs: Math.max(1000, Number(config.outboxIntervalMs) || 5000),
    autoBackupEnabled: config.autoBackupEnabled === true,
    backupIntervalHours: config.backupIntervalHours || 24,
  };
}
