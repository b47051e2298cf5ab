/*
 * Merges the administrator route tables into one and registers each route with the router, wrapped
 * by `adminAction`.
 */
import type { Router } from '../../system/router.ts';
import type { Backend } from '../backend.ts';
import { registerTable } from '../route-table.ts';
import { adminAction } from './admin-action.ts';
import { approvalRoutes } from './approvals.ts';
import { AuditWriter } from './audit-writer.ts';
import { auditRoutes } from './audits.ts';
import { customerRoutes } from './customers.ts';
import { deliveryRoutes } from './deliveries.ts';
import { operationsRoutes } from './operations.ts';
import { reportRoutes } from './reports.ts';
import type { AdminRoute } from './route-kinds.ts';
import { teamRoutes } from './teams.ts';
import { tradingRoutes } from './trading.ts';
import { venueRoutes } from './venues.ts';
import { workRoutes } from './work.ts';

/**
 * Keys are method and path, and in a spread the later table silently replaces an equal key from an
 * earlier one.
 */
export const adminRoutes = {
  ...operationsRoutes,
  ...approvalRoutes,
  ...tradingRoutes,
  ...customerRoutes,
  ...venueRoutes,
  ...deliveryRoutes,
  ...reportRoutes,
  ...auditRoutes,
  ...workRoutes,
  ...teamRoutes,
};

export function registerAdminRoutes(router: Router, backend: Backend): void {
  // One writer for the whole table, so an event that failed on one route is retried by the next
  // request to any other.
  const writer = new AuditWriter(backend.service, router.log);
  registerTable<AdminRoute>(router, adminRoutes, (route) => adminAction(backend, writer, route));
}
