/*
 * Puts the card service together: one store, filled with demo data, is handed to the route
 * function of each topic, and the finished routes are mounted under one base path. The topics
 * share data through that store.
 */
import { Hono } from 'hono';
import type { PlatformContext } from '../context.ts';
import { applicationRoutes } from './applications.ts';
import { catalogReviewRoutes } from './catalog-review.ts';
import { connectionRoutes } from './connections.ts';
import { profileRoutes } from './consumers.ts';
import { controlPlaneRoutes } from './control-plane.ts';
import { demandRoutes } from './demand.ts';
import { evidenceRoutes } from './evidence.ts';
import { interpretationRoutes } from './interpretation.ts';
import { mappingRoutes } from './mappings.ts';
import { operatorRoutes } from './operators.ts';
import { opportunityRoutes } from './opportunities.ts';
import { organizationRoutes } from './organizations.ts';
import { productionRoutes } from './production.ts';
import { productRoutes } from './products.ts';
import { rankingRoutes } from './ranking.ts';
import { receiptRoutes } from './receipts.ts';
import { seed } from './seed.ts';
import { CardStore } from './store.ts';
import { taskRoutes } from './tasks.ts';
import { webhookRoutes } from './webhooks.ts';

/**
 * A new topic takes effect once its function is listed here. Hono tries handlers in the order of
 * registration, so where two patterns overlap, the earlier topic answers first.
 */
const TOPICS: ((api: Hono, store: CardStore) => void)[] = [
  applicationRoutes,
  profileRoutes,
  interpretationRoutes,
  rankingRoutes,
  taskRoutes,
  receiptRoutes,
  productRoutes,
  evidenceRoutes,
  catalogReviewRoutes,
  demandRoutes,
  opportunityRoutes,
  operatorRoutes,
  controlPlaneRoutes,
  organizationRoutes,
  productionRoutes,
  mappingRoutes,
  connectionRoutes,
  webhookRoutes,
];

/** A stand-in for the card service, which is not ours. It keeps to what the pages rely on. */
export function cardService(platform: PlatformContext): Hono {
  // A new store for each call, so two services do not see each other's rows.
  const store = new CardStore(platform);
  seed(store);

  const api = new Hono();
  for (const addRoutes of TOPICS) addRoutes(api, store);
  // route copies the routes that api has at this moment, so the topics must be added before
  // mounting.
  return new Hono().route('/api/apps/quelm/v1', api);
}
