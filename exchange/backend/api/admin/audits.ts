/*
 * Read-only routes for the audits of the books, the execution batches and the administrators'
 * audit trail. Most of them pass straight to the service, while those for the trail first derive
 * from the caller's role whose events may be seen.
 */
import { type AdminCall, type AdminRoutes, csvExport, datedCsv, read } from './route-kinds.ts';

/**
 * Shared by the list and its CSV, so both filter alike; the CSV takes no `limit` or `offset`.
 */
const BATCH_FILTERS = ['status', 'side', 'startDate', 'endDate', 'query'] as const;

/** Only the super administrator and the auditor see other administrators' events. */
function adminAuditFiltersFor({ caller, paged, query }: AdminCall) {
  // Other roles have their `actor` filter dropped and their own name set as `scopeActor`.
  const seesAll = caller.role === 'SUPER_ADMIN' || caller.role === 'AUDITOR';
  return {
    ...paged('action', 'outcome', 'query', 'startDate', 'endDate'),
    actor: seesAll ? query('actor').actor : undefined,
    scopeActor: seesAll ? undefined : caller.username,
  };
}

function auditEvents(call: AdminCall) {
  const filters = adminAuditFiltersFor(call);
  // The scope wins over the filter. With `?actor=local-admin`, an auditor gets that
  // administrator's events, while `local-operator` gets their own.
  return call.service.listAdminAudit({ ...filters, actor: filters.scopeActor ?? filters.actor });
}

/** The checks of the books, the execution batches and the administrators' own audit trail. */
export const auditRoutes = {
  'GET /api/admin/audit': read(({ service }) => service.audit()),
  'GET /api/admin/auction-audit': read(({ service }) => service.auctionInventoryAudit()),
  'GET /api/admin/logistics-audit': read(({ service }) => service.logisticsAudit()),
  'GET /api/admin/return-audit': read(({ service }) => service.returnAudit()),
  'GET /api/admin/ledger-audit': read(({ service }) => service.ledgerAudit()),

  'GET /api/admin/execution-batches': read(
    ({ service, paged }) => service.executionBatchAudit(paged(...BATCH_FILTERS)),
    'EXECUTION_AUDIT',
  ),
  'GET /api/admin/execution-batches/:executionNo': read(
    ({ service, param }) => service.executionBatchAuditDetail(param('executionNo')),
    'EXECUTION_AUDIT',
  ),
  'GET /api/admin/execution-batches.csv': csvExport(
    'EXECUTION_BATCH_AUDIT_EXPORT',
    'execution-batches',
    ({ service, query }) => service.executionBatchAuditCsv(query(...BATCH_FILTERS)),
    'EXECUTION_AUDIT',
  ),

  'GET /api/admin/audit-center': read((call) => call.service.adminAuditCenter(adminAuditFiltersFor(call))),
  'GET /api/admin/audit-integrity': read(({ service }) => service.adminAuditIntegrity()),
  'GET /api/admin/audit-events': read(auditEvents),
  'GET /api/admin/audit-events.csv': read(
    datedCsv('admin-audit', (call) => call.service.adminAuditCsv(adminAuditFiltersFor(call))),
  ),
  'GET /api/admin/audit-events/:id/verify': read((call) =>
    call.service.verifyAdminAuditEvent({ id: call.param('id'), scopeActor: adminAuditFiltersFor(call).scopeActor }),
  ),
} satisfies AdminRoutes;
