import type { PublishedMapping } from './mappings.ts';
import type { ReceivedEvent, SandboxConnection } from './webhooks.ts';

export interface WebhookCredential {
  id: string;
  label: string;
  /** The visible start of the key. The whole key is answered once, when it is created. */
  keyPrefix: string;
  status: 'active' | 'revoked';
  lastUsedAt?: string | null;
}

export interface LaunchCheck {
  key: string;
  label: string;
  detail: string;
  passed: boolean;
}

export interface DeveloperPortal {
  connection: SandboxConnection | null;
  /** The latest first. */
  mappings: PublishedMapping[];
  credentials: WebhookCredential[];
  events: ReceivedEvent[];
  checklist: LaunchCheck[];
  launchScore: number;
}

export const isActiveKey = (credential: WebhookCredential) => credential.status === 'active';
