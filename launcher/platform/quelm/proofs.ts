import type { ProofPassportEntry } from '#quelm/lib/catalog.ts';
import type { CardStore, EvidenceRow, ProductRow } from './store.ts';
import { EVIDENCE_LABELS, EVIDENCE_TYPES } from './vocabulary.ts';

/** A product's evidence, newest first. */
export const evidenceOf = (store: CardStore, product: ProductRow): EvidenceRow[] =>
  store.evidence.filter(({ productId }) => productId === product.id).reverse();

/** The newest verified source of each type that has one. */
export function proofPassportOf(store: CardStore, product: ProductRow): ProofPassportEntry[] {
  const verified = evidenceOf(store, product).filter(({ status }) => status === 'verified');
  return EVIDENCE_TYPES.flatMap((type) => {
    const proof = verified.find(({ evidenceType }) => evidenceType === type);
    if (!proof) return [];
    const { id: evidenceId, title, statement, sourceHost, publicUrl, reviewedAt = '' } = proof;
    return { evidenceId, label: EVIDENCE_LABELS[type], title, statement, sourceHost, publicUrl, reviewedAt };
  });
}

/** What consumers may be shown: published products whose evidence is still complete. */
export const liveProducts = (store: CardStore): ProductRow[] =>
  store.products.filter(
    (product) => product.status === 'published' && proofPassportOf(store, product).length === EVIDENCE_TYPES.length,
  );
