/*
 * Gathers the ledger, audit, outbox and risk event functions under their own names in one object;
 * `announce` is left out and must be imported directly.
 */
import { listAssetLedger } from './asset-ledger.ts';
import { ledgerAudit } from './audit.ts';
import { enqueueIntegrationEvent, listOutbox, outboxEvent, outboxSummary, retryOutboxEvent } from './outbox.ts';
import { listRiskEvents, recordRiskEvent } from './risk-events.ts';

export const ledgerOperations = {
  listAssetLedger,
  ledgerAudit,
  enqueueIntegrationEvent,
  outboxEvent,
  listOutbox,
  outboxSummary,
  retryOutboxEvent,
  recordRiskEvent,
  listRiskEvents,
};
