/*
 * Creates the services over one database handle and wires them to each other by constructor
 * arguments. The order of the statements follows those dependencies: the exchange service comes
 * before the objects that take it, and the operations monitor comes last because it inspects
 * backups, work items and the outbox. The event bus given to the exchange service is also
 * returned, so that the market stream can be attached to the same one. Nothing here starts a
 * timer; `buildApp` does that with the result.
 */
import { BackupManager } from '../back-office/backups/backup-manager.ts';
import { RequestMetrics } from '../back-office/metrics/request-metrics.ts';
import { OperationsMonitor } from '../back-office/monitor/operations-monitor.ts';
import { OutboxDispatcher } from '../back-office/outbox/outbox-dispatcher.ts';
import { AdminShiftHandovers } from '../back-office/shifts/admin-shift-handovers.ts';
import { AdminShiftSchedules } from '../back-office/shifts/admin-shift-schedules.ts';
import { AdminWorkItems } from '../back-office/work-items/admin-work-items.ts';
import { openDatabase } from '../db/open.ts';
import { createExchangeService } from '../exchange-service.ts';
import { ExchangeEventBus } from '../system/event-bus.ts';
import { createTeamNetwork } from '../team/team-network.ts';
import { AdminAuth, usesDevelopmentKey } from './admin-auth.ts';
import type { BackendConfig } from './config.ts';
import { seedDemoData } from './seed/seed.ts';

export interface BackendOptions {
  /** How the outbox dispatcher reaches its webhook. */
  fetchImpl: typeof fetch;
}

/** The service objects that the routes work with; each is made once. */
export type Backend = ReturnType<typeof createBackend>;

/** Opens the store and builds the services over it, seeding the demo data on the way when that is asked for. */
export function createBackend(config: BackendConfig, { fetchImpl }: BackendOptions) {
  const db = openDatabase(config.dbPath);
  const eventBus = new ExchangeEventBus();
  const service = createExchangeService(db, eventBus);
  // The team demo data depends on platform identity being off and not on `config.seedDemo`, so the
  // two kinds of demo data are switched separately.
  const teamNetwork = createTeamNetwork(db, {
    seedDemo: !config.platformIdentity,
    accessKey: config.teamLeaderKey,
    demoIdentities: config.teamDemoIdentities,
    sessionTtlHours: config.teamSessionTtlHours,
    loginMaxFailures: config.teamLoginMaxFailures,
  });
  // Takes the path besides the open handle, the same path that the monitor receives below.
  const backups = new BackupManager(db, config.dbPath);
  const outboxDispatcher = new OutboxDispatcher({
    db,
    service,
    webhookUrl: config.outboxWebhookUrl,
    webhookSecret: config.outboxWebhookSecret,
    maxAttempts: config.outboxMaxAttempts,
    requestTimeoutMs: config.outboxRequestTimeoutMs,
    fetchImpl,
  });
  const adminAuth = new AdminAuth(db, config);
  // Seeding goes through the service, so it can run no earlier than this object exists; the
  // default work items follow below, once their own store has been made.
  if (config.seedDemo) seedDemoData(service);

  const adminWorkItems = new AdminWorkItems(db);
  // Shares the `adminWorkItems` instance that is also given to the monitor and returned to the
  // routes.
  const shiftSchedules = new AdminShiftSchedules(db, adminWorkItems);
  const shiftHandovers = new AdminShiftHandovers(db);
  if (config.seedDemo) adminWorkItems.seedDefaults();

  // Receives the very instances that the routes use, so its findings concern the same backup
  // manager and dispatcher. The key check is evaluated once, here, so a later change to `config`
  // would not reach the monitor.
  const operationsMonitor = new OperationsMonitor({
    db,
    service,
    backupManager: backups,
    adminWorkItems,
    dbPath: config.dbPath,
    outboxDispatcher,
    approvalStaleHours: config.approvalStaleHours,
    backupStaleHours: config.backupStaleHours,
    usingDefaultAdminKeys: usesDevelopmentKey(config),
  });

  return {
    config,
    db,
    eventBus,
    service,
    teamNetwork,
    backups,
    adminAuth,
    adminWorkItems,
    shiftSchedules,
    shiftHandovers,
    operationsMonitor,
    outboxDispatcher,
    requestMetrics: new RequestMetrics(),
  };
}
