/*
 * Reports the backend's condition over HTTP and measures the requests it serves. A pair of hooks
 * times each request and feeds `requestMetrics`, which `/metrics` then renders as text. `/health`
 * gathers a wide record from the service, the monitor and the outbox, `/health/live` needs nothing
 * but the clock, and `/health/ready` turns the monitor's critical alerts into a status code.
 */
import { nowIso } from '../domain/dates.ts';
import type { RouteRequest } from '../system/http.ts';
import type { Router } from '../system/router.ts';
import type { Backend } from './backend.ts';
import { scheduleOf } from './config.ts';

export type HealthRecord = ReturnType<typeof healthRecord>;

/**
 * `ok` is a constant here, so critical alerts do not change it: they count in `/health/ready`.
 * While platform identity is on, the default account is null, because the account then comes from
 * the caller's token.
 */
export function healthRecord({ config, service, operationsMonitor, outboxDispatcher }: Backend) {
  const schedule = scheduleOf(config);
  return {
    ok: true,
    service: 'kvt-local-exchange-backend',
    mode: 'entrust-delist',
    default_account: config.platformIdentity ? null : config.defaultUserId,
    market_control: service.marketControl(),
    trading_schedule: service.tradingSchedule(),
    logistics: service.logisticsAudit(),
    returns: service.returnAudit(),
    operations: operationsMonitor.summary(),
    scheduler: {
      monitor_interval_ms: schedule.monitorIntervalMs,
      outbox_interval_ms: schedule.outboxIntervalMs,
      auto_backup_enabled: schedule.autoBackupEnabled,
      backup_interval_hours: schedule.backupIntervalHours,
    },
    integration_outbox: outboxDispatcher.summary(),
    time: nowIso(),
  };
}

/**
 * Asks the monitor to detect on each call. A single CRITICAL alert makes `ok` false, while alerts
 * of other severities are dropped.
 */
function readinessRecord({ operationsMonitor }: Backend) {
  const critical = operationsMonitor.detect().filter((alert) => alert.severity === 'CRITICAL');
  return {
    ok: critical.length === 0,
    critical_count: critical.length,
    critical_alerts: critical.map(({ code, target, message }) => ({ code, target, message })),
    time: nowIso(),
  };
}

/** Counts every request under its route's pattern, so that record numbers in paths do not multiply the series. */
export function measureRequests(router: Router, { requestMetrics }: Backend): void {
  // Held weakly, so the start time of a request that gets no response goes away with the request.
  const startTimes = new WeakMap<RouteRequest, ReturnType<typeof requestMetrics.begin>>();
  router.addHook('onRequest', (request) => startTimes.set(request, requestMetrics.begin()));
  router.addHook('onResponse', (request, { statusCode }) => {
    const startedAt = startTimes.get(request);
    // Without a recorded start there is no duration to report.
    if (startedAt === undefined) return;
    requestMetrics.end({ method: request.method, route: request.routeOptions.url, statusCode, startedAt });
  });
}

/** These are for probes and scrapers, and need no key. */
export function registerHealthRoutes(router: Router, backend: Backend): void {
  router.get('/health', () => healthRecord(backend));
  router.get('/health/live', () => ({ ok: true, time: nowIso() }));
  router.get('/health/ready', (_request, reply) => {
    const readiness = readinessRecord(backend);
    // The body is the same in shape either way, so a 503 also says which alerts caused it.
    reply.code(readiness.ok ? 200 : 503).send(readiness);
  });
  router.get('/metrics', (_request, reply) => {
    const metrics = backend.requestMetrics.prometheus(backend.service, backend.operationsMonitor);
    reply.type('text/plain; version=0.0.4; charset=utf-8').send(metrics);
  });
}
