import { healthRecord } from '../health.ts';
import { type AdminRoutes, audited, inBody, inPath, read } from './route-kinds.ts';

/** Administrators, health, the monitor, the outbox and backups. */
export const operationsRoutes = {
  'GET /api/admin/me': read(({ caller }) => caller),
  'GET /api/admin/users': read(({ adminAuth }) => adminAuth.listUsers(), 'USER_ADMIN'),
  'POST /api/admin/users': audited('USER_ADMIN', 'ADMIN_USER_UPSERT', inBody('username'), ({ adminAuth, body }) =>
    adminAuth.upsertUser(body),
  ),
  'DELETE /api/admin/users/:username': audited(
    'USER_ADMIN',
    'ADMIN_USER_DISABLE',
    inPath('username'),
    ({ adminAuth, param }) => adminAuth.disableUser(param('username')),
  ),

  'GET /api/admin/health': read(healthRecord),
  'GET /api/admin/metrics': read(({ requestMetrics }) => requestMetrics.snapshot()),
  'GET /api/admin/state': read(({ service }) => service.state()),

  'GET /api/admin/alerts': read(({ operationsMonitor, paged }) => operationsMonitor.listAlerts(paged('status'))),
  'POST /api/admin/alerts/evaluate': audited(
    'MONITOR_CONTROL',
    'OPERATIONS_HEALTH_CHECK',
    'operations-monitor',
    ({ operationsMonitor }) => operationsMonitor.evaluate(),
  ),

  'GET /api/admin/outbox': read(({ service, paged }) => service.listOutbox(paged('status'))),
  'POST /api/admin/outbox/dispatch': audited(
    'MONITOR_CONTROL',
    'OUTBOX_DISPATCH',
    'integration-outbox',
    ({ outboxDispatcher, fields }) => outboxDispatcher.dispatchOnce(fields('limit')),
  ),
  'POST /api/admin/outbox/:eventNo/retry': audited(
    'MONITOR_CONTROL',
    'OUTBOX_RETRY',
    inPath('eventNo'),
    ({ service, param }) => service.retryOutboxEvent(param('eventNo')),
  ),

  'GET /api/admin/backups': read(({ backups, paged }) => backups.list(paged())),
  'POST /api/admin/backups': audited('BACKUP_CREATE', 'DATABASE_BACKUP', 'exchange-database', ({ backups, actor }) =>
    backups.create({ actor }),
  ),
  'POST /api/admin/backups/:fileName/validate': audited(
    'BACKUP_VALIDATE',
    'BACKUP_VALIDATE',
    inPath('fileName'),
    ({ backups, param }) => backups.validate(param('fileName')),
  ),
} satisfies AdminRoutes;
