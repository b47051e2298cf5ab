import type { ProviderApplication } from './applications.ts';

export const providerEventTypes = ['authorization.approved', 'transaction.settled', 'refund.completed'] as const;

export type ProviderEventType = (typeof providerEventTypes)[number];

/** Where providers send their own payloads. The app only documents it. */
export const RAW_WEBHOOK_ENTRY = 'POST /api/v1/webhooks/provider/raw';
export const CONNECTION_HEADER = 'x-pamu-connection-id';

/** "Provider Event v1", the one form in which card events enter the service. */
export interface ProviderWebhookEvent {
  connectionId: string;
  externalEventId: string;
  eventType: ProviderEventType;
  occurredAt: string;
  transaction: { id: string; amountMinor: number; currency: string; merchantName: string };
}

/** An event as the service lists it back. */
export interface ReceivedEvent {
  id: string;
  eventType: string;
  externalEventId: string;
  verificationStatus: 'sandbox_verified' | 'api_key_verified';
  processingStatus: 'processed' | 'failed';
  receivedAt: string;
  errorMessage?: string | null;
}

export interface SandboxConnection {
  id: string;
  status: string;
  environment: string;
}

export interface ShadowLedgerEntry {
  id: string;
  eventType: ProviderEventType;
  merchantName: string;
  providerTransactionId: string;
  amountMinor: number;
  balanceImpactMinor: number;
  currency: string;
  status: 'authorized' | 'settled' | 'refunded';
}

export interface SandboxState {
  application: ProviderApplication;
  connection: SandboxConnection | null;
  events: ReceivedEvent[];
  ledger: ShadowLedgerEntry[];
}

export const isProcessed = (event: ReceivedEvent) => event.processingStatus === 'processed';
