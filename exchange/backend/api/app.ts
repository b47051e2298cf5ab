/*
 * Assembles the application: contract, services, request hooks, maintenance, then the routes, all
 * on one router. The services come from `createBackend` and are shared by the registrars, while
 * `members` bundles what the member-facing ones need. Nothing listens here; the caller receives
 * the router, decorated with the services so that they can be reached directly.
 */
import { Router } from '../system/router.ts';
import { registerAdminRoutes } from './admin/admin-routes.ts';
import { installApiContract } from './api-contract.ts';
import { type BackendOptions, createBackend } from './backend.ts';
import { registerCompatibilityRoutes } from './compat/compat-routes.ts';
import type { BackendConfig } from './config.ts';
import { measureRequests, registerHealthRoutes } from './health.ts';
import { startMaintenance } from './maintenance.ts';
import { registerMarketStream } from './market-stream.ts';
import { installPlatformIdentity } from './platform-identity.ts';
import { registerReceiptShareCode } from './receipt-share-code.ts';
import { registerRecordsExport } from './records-export.ts';
import { registerTeamRoutes } from './team-routes.ts';

const REDIRECTS = { '/': '/h5/', '/h5': '/h5/', '/admin': '/admin/', '/leader': '/leader/' };

export type App = Awaited<ReturnType<typeof buildApp>>;

/** Builds the whole backend behind one router. Hooks run, and routes match, in the order in which they are added. */
export async function buildApp(config: BackendConfig, options: BackendOptions) {
  const router = new Router();
  const contract = installApiContract(router);
  const backend = createBackend(config, options);
  const { service, eventBus } = backend;
  // The default user id travels with the service, so the member-facing routes work from the same
  // fallback.
  const members = { service, defaultUserId: config.defaultUserId };

  measureRequests(router, backend);
  installPlatformIdentity(router, config, service);
  const stopMaintenance = startMaintenance(backend, router.log);
  const marketStream = registerMarketStream(router, { ...members, eventBus });
  // The database closes last. Maintenance and the market stream are stopped first because a pass
  // still scheduled would query a closed handle.
  router.addHook('onClose', () => {
    stopMaintenance();
    marketStream.close();
    backend.db.close();
  });

  registerCompatibilityRoutes(router, members);
  for (const [path, location] of Object.entries(REDIRECTS)) {
    router.get(path, (_request, reply) => reply.redirect(location));
  }
  // Passed as a function and not called, so the document is built per request and includes the
  // routes registered further down.
  router.get('/api/meta/contract', contract.document);
  registerTeamRoutes(router, backend.teamNetwork, members);
  registerReceiptShareCode(router);
  registerRecordsExport(router, members);
  registerHealthRoutes(router, backend);
  registerAdminRoutes(router, backend);

  // The registry is the live array that the route hook fills, not a copy.
  return router.decorate({ ...backend, exchange: service, marketStream, apiContractRegistry: contract.registry });
}
