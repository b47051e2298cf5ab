/*
 * Issues a receipt for a consumer's chosen product and exchanges it once for the provider's
 * address. The receipt holds a snapshot of the product's evidence, and the handoff compares that
 * snapshot with the present state before it answers. A receipt goes from prepared to handed_off,
 * and it is looked up among the current consumer's own. Changed evidence, an expired receipt or a
 * product no longer live calls for a new receipt.
 */
import type { Hono } from 'hono';
import type { SelectionContract } from '#quelm/lib/intent.ts';
import { bodyOf } from '../body.ts';
import { applicationById } from './access.ts';
import { answer, conflict, rowById } from './answers.ts';
import { requireConsumer } from './consumers.ts';
import { describe, readContract } from './interpretation.ts';
import { liveProducts, proofPassportOf } from './proofs.ts';
import type { CardStore, ProductRow, ReceiptRow } from './store.ts';

/**
 * Fifteen minutes, or 900000 milliseconds.
 */
const RECEIPT_LIFE_MS = 15 * 60_000;

/**
 * Builds the row without storing it, so the caller has to push it onto a consumer's list. The seed
 * relies on this to set another status first. Without a contract, the product's own main advantage
 * serves as the reason.
 */
export function newReceipt(store: CardStore, product: ProductRow, contract: SelectionContract | null): ReceiptRow {
  return {
    id: store.nextId('receipt'),
    referenceCode: store.nextId('SEL'),
    status: 'prepared',
    productId: product.id,
    product: {
      providerName: applicationById(store, product.applicationId).brand,
      productName: product.name,
      settlementCurrency: product.settlementCurrency,
      network: product.network,
    },
    selectionReason: contract ? `适合${describe(contract).summary}` : product.primaryAdvantage,
    destinationHost: new URL(product.handoffUrl).hostname,
    proofPassport: proofPassportOf(store, product),
    createdAt: store.time(),
    expiresAt: store.time(RECEIPT_LIFE_MS),
  };
}

function liveProduct(store: CardStore, id: unknown): ProductRow {
  const product = liveProducts(store).find((live) => live.id === id);
  if (!product) throw conflict('产品或它的公开证据已经变化，请重新确认');
  return product;
}

/** The provider's page, with nothing added but the source mark and the public product number. */
function destinationOf(store: CardStore, receipt: ReceiptRow): string {
  if (receipt.status === 'handed_off') throw conflict('这份选择凭证已经使用过');
  if (store.hasPassed(receipt.expiresAt)) throw conflict('选择凭证已经过期，请重新确认');
  const product = liveProduct(store, receipt.productId);
  // A newer verified source can replace an older one while the product stays live, so being live
  // is not enough. Comparing the JSON text works because proofPassportOf built both sides with the
  // same order of keys and types.
  if (JSON.stringify(proofPassportOf(store, product)) !== JSON.stringify(receipt.proofPassport)) {
    throw conflict('公开证据已经更新，请重新确认');
  }
  // The result ends in a query such as product=CARD-0001 after the source mark. The question mark
  // can be added plainly because readProductContract refuses addresses with a query or hash.
  return `${product.handoffUrl}?${new URLSearchParams({ source: 'pamu', product: product.productCode })}`;
}

export function receiptRoutes(api: Hono, store: CardStore): void {
  const ownReceipt = (id: string) => rowById(requireConsumer(store).receipts, id, '没有找到这份选择凭证');

  // toReversed makes a copy; reverse would turn round the stored list itself on each read.
  api.get('/selection-receipts', (c) => answer(c, { receipts: requireConsumer(store).receipts.toReversed() }));

  api.post('/selection-receipts', async (c) => {
    const consumer = requireConsumer(store);
    const { productId, contract } = await bodyOf(c);
    const receipt = newReceipt(store, liveProduct(store, productId), contract ? readContract(contract) : null);
    consumer.receipts.push(receipt);
    return answer(c, receipt);
  });

  api.post('/selection-receipts/:id/handoff', (c) => {
    const receipt = ownReceipt(c.req.param('id'));
    // destinationOf throws before the status changes, so a refused handoff does not use up the
    // receipt.
    const destination = destinationOf(store, receipt);
    receipt.status = 'handed_off';
    receipt.handedOffAt = store.time();
    return answer(c, { destination });
  });

  api.delete('/selection-receipts/:id', (c) => {
    const receipt = ownReceipt(c.req.param('id'));
    const consumer = requireConsumer(store);
    consumer.receipts = consumer.receipts.filter((kept) => kept !== receipt);
    return c.body(null, 204);
  });
}
