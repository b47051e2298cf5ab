/*
 * Reports to a provider what consumers are looking for and how far its own products meet that
 * demand, without giving figures for small groups. Tasks in force are grouped by consumer, turned
 * into signals and counted by person; receipts of the last 30 days give the funnel from preparing
 * to handing off. Counts of people pass through one threshold before they are reported, and rates
 * and shares are built from counts that have passed it. Market demand covers all consumers, while
 * coverage and funnel look at the provider's own products.
 */
import type { Hono } from 'hono';
import type { DemandReport, DemandSignal, Protected } from '#quelm/lib/demand.ts';
import type { SavedIntent } from '#quelm/lib/intent.ts';
import type { SignalType } from '#quelm/lib/opportunities.ts';
import { DAY_MS } from '../context.ts';
import { requireMember } from './access.ts';
import { answer } from './answers.ts';
import { tasksInForce } from './consumers.ts';
import type { ApplicationRow, CardStore, ProductRow, ReceiptRow } from './store.ts';
import { ownedBy } from './store.ts';

/** No figure is released with fewer distinct people behind it. */
const THRESHOLD = 5;
const WINDOW_MS = 30 * DAY_MS;

/**
 * Picks the key to count by and the label to show. A condition without a region or wallet is
 * counted under "unspecified", and of several priorities the first alone counts.
 */
const SIGNAL_OF: Record<SignalType, (intent: SavedIntent) => { key: string; label: string }> = {
  scenario: ({ scenario, scenarioLabel }) => ({ key: scenario, label: scenarioLabel }),
  region: ({ region, regionLabel }) => ({ key: region ?? 'unspecified', label: regionLabel ?? '不限地区' }),
  wallet: ({ requestedWallet }) => ({ key: requestedWallet ?? 'unspecified', label: requestedWallet ?? '不限钱包' }),
  priority: ({ priorities, priorityLabels }) => ({ key: priorities[0] ?? '', label: priorityLabels[0] ?? '' }),
};

/**
 * With a threshold of 5, a count of 5 is given as it is and 4 becomes null. Zero becomes null too,
 * so "nobody" and "too few" look the same.
 */
const released = (count: number): Protected => (count >= THRESHOLD ? count : null);
const percent = (part: number, whole: number) => Math.round((part / whole) * 100);

/** The conditions that each consumer has in force; consumers without any are left out. */
function demandByConsumer(store: CardStore): SavedIntent[][] {
  // Keeping one list per consumer is what lets later steps count people: someone with three tasks
  // for the same scenario is still one.
  return store.consumers
    .map((consumer) => tasksInForce(store, consumer))
    .filter((tasks) => tasks.length > 0)
    .map((tasks) => tasks.map(({ intent }) => intent));
}

/** The released signals of one kind, strongest first. */
export function signalsOf(store: CardStore, type: SignalType): DemandSignal[] {
  const demand = demandByConsumer(store).map((intents) => intents.map(SIGNAL_OF[type]));
  // One label per key: where the same key comes with different labels, the last one read is shown.
  const labels = new Map(demand.flat().map(({ key, label }) => [key, label]));
  return [...labels]
    .map(([key, label]) => {
      // Counts consumers with at least one matching condition. If 6 of 8 consumers want a key, the
      // count is 6 and the share 75. Shares can add up to more than 100, as one person may have
      // several conditions.
      const count = demand.filter((own) => own.some((signal) => signal.key === key)).length;
      return { key, label, count, share: percent(count, demand.length) };
    })
    .filter(({ count }) => count >= THRESHOLD)
    .sort((first, second) => second.count - first.count);
}

/**
 * Takes any set of products, so it serves both the provider's total and each product alone.
 * Someone with receipts for two products counts in both product funnels but once in the total.
 */
function funnelOf(store: CardStore, products: ProductRow[]) {
  const counts = (receipt: ReceiptRow) =>
    products.some(({ id }) => id === receipt.productId) && receipt.createdAt > store.time(-WINDOW_MS);
  const choosers = store.consumers.map(({ receipts }) => receipts.filter(counts)).filter((own) => own.length > 0);
  const preparedUsers = released(choosers.length);
  const handedOffUsers = released(choosers.filter((own) => own.some(({ status }) => status === 'handed_off')).length);
  // Either count being null makes the rate null, so a hidden count cannot be worked back from it.
  // Ten prepared and six handed off give 60; ten and four give null.
  const handoffRate = preparedUsers && handedOffUsers && percent(handedOffUsers, preparedUsers);
  return { preparedUsers, handedOffUsers, handoffRate };
}

function productFunnels(store: CardStore, products: ProductRow[]) {
  return products.flatMap((product) => {
    const { preparedUsers, ...handoffs } = funnelOf(store, [product]);
    const { id: productId, productCode, name } = product;
    // A product with too few people is left out whole, so the list does not even show that it had
    // some.
    return preparedUsers === null ? [] : { productId, productCode, name, preparedUsers, ...handoffs };
  });
}

function reportFor(store: CardStore, application: ApplicationRow): DemandReport {
  // The total is protected as well; when it is null the report is marked as suppressed, and the
  // matched scenario count becomes null with it.
  const activeDemandUsers = released(demandByConsumer(store).length);
  const segments = {
    scenarios: signalsOf(store, 'scenario'),
    regions: signalsOf(store, 'region'),
    wallets: signalsOf(store, 'wallet'),
    priorities: signalsOf(store, 'priority'),
  };
  const products = ownedBy(store.products, application.id);
  const published = products.filter(({ status }) => status === 'published');
  // Built from the released scenarios alone, so a scenario with too few people behind it is not
  // hinted at here either. It counts as covered when a published product lists its key; drafts and
  // paused products do not help.
  const opportunities = segments.scenarios.map(({ key, label, count }) => {
    return { key, label, count, covered: published.some(({ scenarios }) => scenarios.includes(key)) };
  });
  return {
    provider: { brand: application.brand },
    privacy: { rule: `任何少于${THRESHOLD}个独立用户的维度都不会显示。`, suppressed: activeDemandUsers === null },
    market: { activeDemandUsers, unlockedSegments: Object.values(segments).flat().length, segments },
    coverage: {
      productCount: products.length,
      publishedCount: published.length,
      matchedScenarioCount: activeDemandUsers && opportunities.filter(({ covered }) => covered).length,
      opportunities,
    },
    funnel: { ...funnelOf(store, products), products: productFunnels(store, products) },
    generatedAt: store.time(),
  };
}

export function demandRoutes(api: Hono, store: CardStore): void {
  api.get('/provider-demand', (c) => {
    const { application } = requireMember(store, c.req.query('applicationId'));
    return answer(c, reportFor(store, application));
  });
}
