/*
 * Takes public sources that back up a card product and moves them through review. A member's post
 * becomes a 'submitted' row, which an operator turns into 'verified' or 'rejected' and a member
 * can turn into 'withdrawn'. Rows stay in `store.evidence` and are changed in place, so the status
 * on the row decides which step is still allowed.
 */
import type { Hono } from 'hono';
import type { EvidenceForm } from '#quelm/lib/evidence.ts';
import { bodyOf } from '../body.ts';
import { DECIDING_OPERATORS, requireMember, requireOperator, WRITING_MEMBERS } from './access.ts';
import { answer, conflict, readChoice, readPublicAddress, readReason, readText, rowById } from './answers.ts';
import { ownProduct } from './products.ts';
import type { CardStore, EvidenceRow, ProductRow } from './store.ts';
import { ownedBy } from './store.ts';
import { EVIDENCE_TYPES } from './vocabulary.ts';

/**
 * The host is derived from `publicUrl` by `new URL`, which throws on a malformed address, so
 * callers must pass an absolute URL. The route does so by handing over the `href` of an address it
 * has already parsed.
 */
export function addEvidence(store: CardStore, product: ProductRow, source: EvidenceForm, email: string): EvidenceRow {
  const record: EvidenceRow = {
    ...source,
    id: store.nextId('evidence'),
    applicationId: product.applicationId,
    productId: product.id,
    sourceHost: new URL(source.publicUrl).hostname,
    status: 'submitted',
    createdByEmail: email,
  };
  store.evidence.push(record);
  return record;
}

interface Review {
  status: 'verified' | 'rejected';
  reviewNote: string;
  reviewedByEmail: string;
}

/**
 * Writes into the stored row itself, so a second review replaces the status, note, reviewer and
 * time of the first.
 */
export const reviewEvidence = (store: CardStore, record: EvidenceRow, review: Review) =>
  Object.assign(record, review, { reviewedAt: store.time() });

export function evidenceRoutes(api: Hono, store: CardStore): void {
  const evidenceById = (id: string) => rowById(store.evidence, id, '没有找到这份公开证据');

  api.get('/provider-product-evidence', (c) => {
    const { application } = requireMember(store, c.req.query('applicationId'));
    return answer(c, ownedBy(store.evidence, application.id));
  });

  api.post('/provider-product-evidence', async (c) => {
    const body = await bodyOf(c);
    const { application, user } = requireMember(store, body.applicationId, WRITING_MEMBERS);
    const source = {
      evidenceType: readChoice(body.evidenceType, '证据类型', EVIDENCE_TYPES),
      title: readText(body.title, '证据标题', 4, 100),
      statement: readText(body.statement, '证据说明', 10, 240),
      publicUrl: readPublicAddress(body.publicUrl, '证据来源').href,
    };
    return answer(c, addEvidence(store, ownProduct(store, application.id, body.productId), source, user.email));
  });

  api.patch('/provider-product-evidence/:id', async (c) => {
    // The row is looked up before the membership check because only the row tells which
    // application the caller must belong to.
    const record = evidenceById(c.req.param('id'));
    requireMember(store, record.applicationId, WRITING_MEMBERS);
    readChoice((await bodyOf(c)).action, '证据操作', ['withdraw']);
    // Verified evidence cannot be withdrawn, and a second withdrawal also ends here.
    if (record.status !== 'submitted' && record.status !== 'rejected') throw conflict('这份证据当前不能撤回');
    record.status = 'withdrawn';
    return answer(c, record);
  });

  api.patch('/platform/product-evidence/:id', async (c) => {
    const operator = requireOperator(store, DECIDING_OPERATORS);
    const record = evidenceById(c.req.param('id'));
    const body = await bodyOf(c);
    // Withdrawal is final for operators too, while a verified or rejected row may be judged again.
    // The check comes after the body has been awaited, so a withdrawal that arrives during that
    // wait is still noticed.
    if (record.status === 'withdrawn') throw conflict('卡商已经撤回这份证据');
    const status = readChoice(body.status, '核验结论', ['verified', 'rejected']);
    const review = { status, reviewNote: readReason(body.note), reviewedByEmail: operator.email };
    return answer(c, reviewEvidence(store, record, review));
  });
}
