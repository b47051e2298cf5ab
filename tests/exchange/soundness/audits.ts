import type { AppDriver } from '#launcher/testing/driver.ts';
import { callAs } from '../requests.ts';

/** What the backend's own audits object to. The first includes those of ledger, auctions, logistics and returns. */
export function auditFindings(app: AppDriver): unknown[] {
  const { invalid, legacy, ledger_incomplete } = callAs(app, 'SUPER_ADMIN', 'GET /api/admin/execution-batches').summary;
  const batches = { invalid, legacy, ledger_incomplete };
  return [
    ...callAs(app, 'SUPER_ADMIN', 'GET /api/admin/audit').issues,
    ...callAs(app, 'SUPER_ADMIN', 'GET /api/admin/audit-integrity').issues,
    ...Object.entries(batches).filter(([, count]) => count > 0),
  ];
}
