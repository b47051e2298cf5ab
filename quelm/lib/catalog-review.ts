/*
 * Describes the operator's queue of catalogue products and decides, from one entry at a time,
 * whether a filter shows it and whether it may be published. Both functions read the product's
 * status together with what the service computed for the entry. Neither changes the entry or calls
 * the service.
 */
import type { ProviderApplication } from './applications.ts';
import type { ProductEvidence } from './evidence.ts';
import type { OperatorIdentity } from './operators.ts';
import type { ProductStatus, ProviderProduct } from './products.ts';

/** One public difference between a live product and its revision, in the service's words. */
export interface RevisionChange {
  key: string;
  label: string;
  before: string;
  after: string;
}

export interface CatalogQueueEntry {
  product: ProviderProduct;
  application: ProviderApplication;
  supersededProduct?: ProviderProduct | null;
  revisionChanges: RevisionChange[];
  evidence: ProductEvidence[];
  evidenceCoverage: { verified: number; required: number };
  canPublish: boolean;
  publicationBlockers: string[];
}

export interface CatalogDecisionRecord {
  id: string;
  productId: string;
  fromStatus: ProductStatus;
  toStatus: ProductStatus;
  note: string;
  operatorEmail: string;
  createdAt: string;
}

export type CatalogCounter = 'total' | 'submitted' | 'revisions' | 'evidencePending' | 'published' | 'blocked';

export interface CatalogReviewQueue {
  operator: OperatorIdentity;
  /**
   * Any counter may be absent, as may the whole object, so a reader needs a fallback.
   */
  metrics?: Partial<Record<CatalogCounter, number>>;
  boundary?: string;
  products: CatalogQueueEntry[];
  reviews: CatalogDecisionRecord[];
}

export function passesFilter({ product, evidence, publicationBlockers }: CatalogQueueEntry, filter: string): boolean {
  const waiting = product.status === 'submitted';
  switch (filter) {
    case 'all':
      return true;
    case 'blocked':
      return waiting && publicationBlockers.length > 0;
    case 'revisions':
      return waiting && Boolean(product.supersedesProductId);
    // Looks at the evidence alone: a published product with one newly submitted proof passes too.
    case 'evidence':
      return evidence.some(({ status }) => status === 'submitted');
    // Other filters are taken as a status name, so `paused` shows paused products and an unknown
    // word shows none.
    default:
      return product.status === filter;
  }
}

export function mayPublish({ product, canPublish, publicationBlockers }: CatalogQueueEntry): boolean {
  if (product.status === 'submitted') return canPublish;
  // A paused product goes by its blockers and ignores `canPublish`; statuses other than submitted
  // and paused give false.
  return product.status === 'paused' && publicationBlockers.length === 0;
}
