/*
 * Works out from the stored rows how far the platform is from a pilot. pilotReadinessOf is the
 * entry: it gathers counts, runs four yes-or-no listing checks and derives two flags from them,
 * which settle the status and the suggested next step. Nothing is stored or changed, so a later
 * call reflects the rows as they stand then. The caller passes in the provider scores, and the
 * rest comes from the store.
 */
import type { PilotCheck, PilotMetrics, PilotReadiness, ProviderControlEntry } from '#quelm/lib/platform-overview.ts';
import { isReviewed } from './applications.ts';
import { tasksInForce } from './consumers.ts';
import { liveProducts } from './proofs.ts';
import type { CardStore } from './store.ts';

/**
 * Both halves count: an approved application at 99 is not ready, and neither is one at 100 that is
 * not yet approved.
 */
export const isProductionReady = ({ application, launchScore }: ProviderControlEntry) =>
  application.status === 'approved' && launchScore === 100;

function metricsOf(store: CardStore, providers: ProviderControlEntry[]): PilotMetrics {
  const receipts = store.consumers.flatMap((consumer) => consumer.receipts);
  return {
    registeredUsers: store.consumers.length,
    activeTasks: store.consumers.flatMap((consumer) => tasksInForce(store, consumer)).length,
    selectionReceipts: receipts.length,
    handedOffReceipts: receipts.filter(({ status }) => status === 'handed_off').length,
    proofReadyProducts: liveProducts(store).length,
    productionReadyProviders: providers.filter(isProductionReady).length,
  };
}

/**
 * The order matters, because pilotReadinessOf offers the first failed entry as the next step. The
 * last two can differ: a published product passes the third check, yet the fourth stays open until
 * its verified evidence covers the full list of types.
 */
function listingChecksOf(store: CardStore): PilotCheck[] {
  const reviewed = store.applications.some(isReviewed);
  const published = store.products.some(({ status }) => status === 'published');
  const proven = liveProducts(store).length > 0;
  return [
    { key: 'provider', label: '已有卡商提交申请', passed: store.applications.length > 0, action: '/quelm/provider' },
    { key: 'review', label: '已有卡商通过初审', passed: reviewed, action: '/quelm/provider/review' },
    { key: 'product', label: '已有产品发布', passed: published, action: '/quelm/platform/catalog' },
    { key: 'proofs', label: '公开证据核验齐全', passed: proven, action: '/quelm/platform/catalog' },
  ];
}

function statusOf(listing: boolean, connected: boolean): PilotReadiness['status'] {
  if (connected) return 'connected_ready';
  return listing ? 'listing_ready' : 'action_required';
}

export function pilotReadinessOf(store: CardStore, providers: ProviderControlEntry[]): PilotReadiness {
  const metrics = metricsOf(store, providers);
  const listingChecks = listingChecksOf(store);
  const open = listingChecks.find(({ passed }) => !passed);
  const listing = open === undefined;
  // Connected implies listing, which is why statusOf may test connected first. With one listing
  // check failed and two production-ready providers, the status is still action_required and
  // nextAction is the failed check.
  const connected = listing && metrics.productionReadyProviders > 0;
  const nextAction = open ?? { label: '让一家卡商完成上线检查与双人审批', action: '/quelm/provider/developer' };
  return {
    status: statusOf(listing, connected),
    readyForListingPilot: listing,
    readyForConnectedPilot: connected,
    dataBoundary: '只读取聚合数量，不读取用户身份、任务内容和卡商密钥。',
    listingChecks,
    metrics,
    nextAction: connected ? null : nextAction,
  };
}
