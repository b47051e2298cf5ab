/*
 * Lets operators look through the card products and decide which are published, paused or sent
 * back to draft. The queue entry of a product gathers its application, evidence and differences
 * from the version it replaces, and derives from them what blocks publication. The patch route
 * builds the same entry again before it publishes, so the decision rests on the records of that
 * moment and not on what a screen showed earlier. Each change of status goes through one helper
 * that also writes the decision and the audit entry.
 */
import type { Hono } from 'hono';
import type { CatalogQueueEntry, CatalogReviewQueue, RevisionChange } from '#quelm/lib/catalog-review.ts';
import type { ProductContract, ProductStatus } from '#quelm/lib/products.ts';
import { bodyOf } from '../body.ts';
import { applicationById, DECIDING_OPERATORS, requireOperator } from './access.ts';
import { answer, conflict, readChoice, readReason } from './answers.ts';
import { isReviewed } from './applications.ts';
import { recordAudit } from './audit.ts';
import { findProduct, productById } from './products.ts';
import { evidenceOf, proofPassportOf } from './proofs.ts';
import type { CardStore, OperatorRow, ProductRow } from './store.ts';
import { EVIDENCE_TYPES } from './vocabulary.ts';

/**
 * The moves an operator may make from each status. A draft has none, so every decision about it is
 * refused as outside the choices.
 */
const NEXT_STATUSES: Record<ProductStatus, ProductStatus[]> = {
  draft: [],
  submitted: ['published', 'draft'],
  published: ['paused'],
  paused: ['published'],
};

const COMPARED_FIELDS: [keyof ProductContract, label: string][] = [
  ['name', '产品名称'],
  ['network', '卡组织'],
  ['cardType', '卡形态'],
  ['settlementCurrency', '结算币种'],
  ['supportedRegions', '支持地区'],
  ['fundingAssets', '入金资产'],
  ['wallets', '移动钱包'],
  ['scenarios', '消费场景'],
  ['primaryAdvantage', '核心优势'],
  ['limitation', '主要限制'],
  ['issueFeeMinor', '开卡费'],
  ['monthlyFeeMinor', '月费'],
  ['fxMarkupBps', '汇率加价'],
  ['transactionFeeBps', '交易手续费'],
  ['atmFeeMinor', 'ATM固定费'],
  ['monthlySpendLimitMinor', '月消费限额'],
  ['handoffUrl', '交接地址'],
];

/**
 * Basis points and minor units are both divided by 100: 150 in a Bps field reads "1.5%", and 250
 * in another number field reads "$2.5". The ending of the key tells them apart, so a new rate
 * field must end in Bps.
 */
function wordingOf(product: ProductRow, key: keyof ProductContract): string {
  const value = product[key];
  if (typeof value === 'number') return key.endsWith('Bps') ? `${value / 100}%` : `$${value / 100}`;
  // Sorted in a copy, so that a list given in another order does not show up as a change.
  return Array.isArray(value) ? value.toSorted().join(' · ') || '无' : value;
}

/**
 * Compares the wording and not the raw values, so a listed change is one that a reader can see.
 */
function changesBetween(live: ProductRow, revision: ProductRow): RevisionChange[] {
  return COMPARED_FIELDS.map(([key, label]) => ({
    key,
    label,
    before: wordingOf(live, key),
    after: wordingOf(revision, key),
  })).filter(({ before, after }) => before !== after);
}

function entryOf(store: CardStore, product: ProductRow): CatalogQueueEntry {
  const application = applicationById(store, product.applicationId);
  const supersededProduct = findProduct(store, product.supersedesProductId);
  const revisionChanges = supersededProduct ? changesBetween(supersededProduct, product) : [];
  const evidenceCoverage = { verified: proofPassportOf(store, product).length, required: EVIDENCE_TYPES.length };
  // Bars an older version from going live again while its published successor is there; the
  // successor has to be paused first.
  const replaced = store.products.some(
    (later) => later.supersedesProductId === product.id && later.status === 'published',
  );
  // A condition that does not hold leaves false or undefined in the list, and the filter keeps
  // just the messages. The third applies to revisions alone, as a first version has nothing to
  // differ from.
  const publicationBlockers = [
    !isReviewed(application) && '卡商需要达到沙盒就绪',
    evidenceCoverage.verified < evidenceCoverage.required && '三类公开证据需要全部核验',
    supersededProduct && revisionChanges.length === 0 && '升级版本需要有公开差异',
    replaced && '需要先暂停替换它的新版本',
  ].filter((blocker) => typeof blocker === 'string');
  return {
    product,
    application,
    supersededProduct,
    revisionChanges,
    evidence: evidenceOf(store, product),
    evidenceCoverage,
    canPublish: product.status === 'submitted' && publicationBlockers.length === 0,
    publicationBlockers,
  };
}

function queueFor(store: CardStore, operator: OperatorRow): CatalogReviewQueue {
  const products = store.products.map((product) => entryOf(store, product)).reverse();
  // Submitted, revisions and blocked are counted among these waiting products, while total and
  // published cover the whole catalogue.
  const waiting = products.filter(({ product }) => product.status === 'submitted');
  return {
    operator,
    metrics: {
      total: products.length,
      submitted: waiting.length,
      revisions: waiting.filter(({ supersededProduct }) => supersededProduct).length,
      evidencePending: store.evidence.filter(({ status }) => status === 'submitted').length,
      published: store.products.filter(({ status }) => status === 'published').length,
      blocked: waiting.filter(({ canPublish }) => !canPublish).length,
    },
    boundary: '不读取API密钥、原始Webhook、交易明细或客户资料。',
    products,
    reviews: store.catalogDecisions.toReversed(),
  };
}

export function catalogReviewRoutes(api: Hono, store: CardStore): void {
  // Writes the decision before the status changes, because the old status is read from the product
  // itself. It makes no checks, so callers must have settled that the move is allowed.
  function move(product: ProductRow, toStatus: ProductStatus, note: string, operatorEmail: string): void {
    const moved = { productId: product.id, fromStatus: product.status, toStatus };
    store.catalogDecisions.push({
      id: store.nextId('decision'),
      ...moved,
      note,
      operatorEmail,
      createdAt: store.time(),
    });
    product.status = toStatus;
    recordAudit(store, product.applicationId, 'platform.card_product_status_changed', 'card_product');
  }

  api.get('/platform/catalog', (c) => answer(c, queueFor(store, requireOperator(store))));

  api.patch('/platform/catalog/:id', async (c) => {
    const { email } = requireOperator(store, DECIDING_OPERATORS);
    const product = productById(store, c.req.param('id'));
    const body = await bodyOf(c);
    // The choices depend on the present status, so a decision that has already been carried out is
    // refused when it is sent again.
    const status = readChoice(body.status, '发布决定', NEXT_STATUSES[product.status]);
    const note = readReason(body.note);
    if (status === 'published') {
      // Applies to republishing a paused product as well as to a submitted one; the entry's
      // canPublish is true for submitted ones alone.
      const { publicationBlockers } = entryOf(store, product);
      if (publicationBlockers.length > 0) throw conflict(publicationBlockers.join('；'));
      const live = findProduct(store, product.supersedesProductId);
      // The version being replaced is paused first, with a decision of its own. If B supersedes
      // the published A, publishing B records A from published to paused, then B from submitted to
      // published.
      if (live?.status === 'published') move(live, 'paused', `由 ${product.productCode} 替换：${note}`, email);
    }
    move(product, status, note, email);
    return answer(c, product);
  });
}
