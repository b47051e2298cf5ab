/*
 * Measures whether typing in the operators' card catalogue slows as the catalogue grows. The
 * platform's own answer is enlarged by copying, served in its place, and typed against at two
 * sizes.
 */
import type { CatalogReviewQueue } from '#quelm/lib/catalog-review.ts';
import { compared, type Finding, medianTimes } from './measuring.ts';
import { driverOf, frontEndOf } from './workshop.ts';

const PRODUCTS = 40;
const MANY_PRODUCTS = 100;
const ROUNDS = 9;
/** Every product code matches each of them. */
const SEARCHES = ['c', 'ca', 'car', 'card'];

/**
 * Needs at least one product to copy. From 3 products to 40 it makes 14 copies, 42 entries, and
 * cuts the last two. The copy's number in the ids keeps products and evidence distinct.
 */
const copied = (queue: CatalogReviewQueue, products: number): CatalogReviewQueue => ({
  ...queue,
  products: Array.from({ length: Math.ceil(products / queue.products.length) }, (_, copy) =>
    queue.products.map((entry) => ({
      ...entry,
      product: { ...entry.product, id: `${entry.product.id}-${copy}` },
      evidence: entry.evidence.map((proof) => ({ ...proof, id: `${proof.id}-${copy}` })),
    })),
  )
    .flat()
    .slice(0, products),
});

/** Answers a function that types one letter into the search, and one into the reason for a decision. */
async function openCatalogue(products: number): Promise<() => void> {
  const app = driverOf(frontEndOf('card'));
  const address = `${app.options.platformOrigin}/api/apps/quelm/v1/platform/catalog`;
  const { data } = await (await app.platform.fetch(new Request(address))).json();
  // Comes after the real answer has been fetched and before the restart, so that the app loads the
  // enlarged one.
  app.network.intercept('platform/catalog', () => Response.json({ data: copied(data, products) }));
  await app.restart();
  await app.open('/quelm/platform/catalog');
  // The fields are looked up once, so the search for them is not part of the timing.
  const fields = ['搜索', '核验依据'].map((label) => app.field(label).id);
  let typed = 0;
  return () => {
    // Cycles through the searches, so the value differs from that of the call before.
    const value = SEARCHES[typed++ % SEARCHES.length];
    for (const id of fields) app.session.call('__event', id, 'input', { value });
  };
}

export async function* catalogueFindings(): AsyncGenerator<Finding> {
  const times = medianTimes(ROUNDS, await openCatalogue(MANY_PRODUCTS), await openCatalogue(PRODUCTS));
  yield compared("two letters typed in the operators' card catalogue, 100 products against 40", times, 3);
}
