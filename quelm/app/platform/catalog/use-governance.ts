/*
 * Loads the catalog queue and provides the two writes that change it: a product's status and a
 * verdict on its evidence. Both go through useReasons, which is given the reason's length warning
 * and a send function, and both hooks share one actions object, so messages meet in one place.
 * Each also receives reloadQuietly, the means to bring the queue up to date.
 */
import { useReasons } from '../../../kit/reasons.tsx';
import { useActions } from '../../../kit/use-actions.ts';
import { useRemote } from '../../../kit/use-remote.ts';
import type { CatalogQueueEntry, CatalogReviewQueue } from '../../../lib/catalog-review.ts';
import type { ProductEvidence } from '../../../lib/evidence.ts';
import { mayDecide } from '../../../lib/operators.ts';
import type { ProductStatus } from '../../../lib/products.ts';
import { get, patch, requestData } from '../../../lib/service.ts';
import { evidenceStatusLabel, evidenceTypes, productStatusLabel } from './labels.ts';

const loadCatalogQueue = () => requestData<CatalogReviewQueue>(get('platform/catalog'), '发布目录读取失败');

/**
 * Derived from the hook, so a field added to its return value reaches the components' types by
 * itself.
 */
export type Governance = ReturnType<typeof useGovernance>;

/** What the parts of one queue entry are given. */
export interface EntryProps {
  governance: Governance;
  entry: CatalogQueueEntry;
}

export function useGovernance() {
  const actions = useActions();
  const { data: queue, loading, reload, reloadQuietly } = useRemote(actions, loadCatalogQueue);
  // Kept apart from verifications so that each has its own open panel and running write: a product
  // decision and an evidence verdict don't close or lock one another.
  const decisions = useReasons(actions, reloadQuietly);
  const verifications = useReasons(actions, reloadQuietly);

  function decideCatalogProduct({ product, application }: CatalogQueueEntry, status: ProductStatus): Promise<void> {
    return decisions.decide(product.id, {
      tooShort: '发布决定必须写下至少4个字的判断依据。',
      async send(note) {
        // Awaited before the message is built, so a rejected request never yields the success
        // text.
        await requestData(patch(`platform/catalog/${product.id}`, { status, note }), '发布决定写入失败');
        return `${application.brand} · ${product.name} 已更新为「${productStatusLabel(status)}」。`;
      },
    });
  }

  function reviewProductEvidence(
    { application }: CatalogQueueEntry,
    { id, evidenceType }: ProductEvidence,
    status: 'verified' | 'rejected',
  ): Promise<void> {
    return verifications.decide(id, {
      tooShort: '证据核验必须写下至少4个字的判断依据。',
      async send(note) {
        await requestData(patch(`platform/product-evidence/${id}`, { status, note }), '公开证据核验失败');
        return `${application.brand} · ${evidenceTypes[evidenceType].label}已更新为「${evidenceStatusLabel(status)}」。`;
      },
    });
  }

  return {
    actions,
    queue,
    loading,
    deciding: mayDecide(queue?.operator),
    decisions,
    verifications,
    reload,
    decideCatalogProduct,
    reviewProductEvidence,
  };
}
