import type { Logger } from '../system/http.ts';
import type { Backend } from './backend.ts';
import { scheduleOf } from './config.ts';

/** Brings the work items up to date with what they track, and escalates the overdue ones. */
export function refreshWorkItems({ adminWorkItems, service, operationsMonitor }: Backend): void {
  adminWorkItems.syncFromSources({ service, monitor: operationsMonitor });
  adminWorkItems.escalateOverdue();
}

function runMaintenance(backend: Backend): void {
  backend.operationsMonitor.maintenance(scheduleOf(backend.config));
  refreshWorkItems(backend);
  backend.teamNetwork.openMonth();
}

/** Runs a first pass, whose failure fails the start, and arms the two timers. Returns what stops them. */
export function startMaintenance(backend: Backend, log: Logger): () => void {
  const { monitorIntervalMs, outboxIntervalMs } = scheduleOf(backend.config);
  runMaintenance(backend);

  // An interval whose function throws is not armed again, so nothing may escape these two.
  const maintenanceTimer = setInterval(() => {
    try {
      runMaintenance(backend);
    } catch (error) {
      log.error('scheduled maintenance failed', { error });
    }
  }, monitorIntervalMs);
  const outboxTimer = setInterval(() => {
    backend.outboxDispatcher.dispatchOnce().catch((error) => log.error('outbox dispatch failed', { error }));
  }, outboxIntervalMs);

  return () => {
    clearInterval(maintenanceTimer);
    clearInterval(outboxTimer);
  };
}
