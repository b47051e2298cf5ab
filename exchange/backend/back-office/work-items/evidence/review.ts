import { wellFormed } from '#runtime/text.ts';
import { insertRow } from '../../../db/query.ts';
import type { EvidenceReviewRow } from '../../../db/schema/work-items.ts';
import { inSavepoint } from '../../../db/transaction.ts';
import type { Input } from '../../../domain/context.ts';
import { nowIso } from '../../../domain/dates.ts';
import { invariant } from '../../../domain/errors.ts';
import { textOf } from '../../../domain/input.ts';
import { randomUUID } from '../../../system/node-services/crypto.ts';
import type { DatabaseSync } from '../../../system/node-services/database.ts';
import type { AdminCaller } from '../../caller.ts';
import { cleanText, readCode } from '../../input.ts';
import { savedWorkItem, visibleWorkItem, type WorkItemDetailView, type WorkItemView } from '../queue.ts';
import { isTerminal } from '../sla.ts';
import { applyStep, type Step } from '../store.ts';
import { type EvidenceView, evidenceForWork, evidenceReviewHash, type SignedReview } from './records.ts';
import {
  createEvidenceRemediation,
  type RemediationView,
  reopenEvidenceRemediation,
  resolveEvidenceRemediation,
  updateOpenEvidenceRemediation,
} from './remediation.ts';

export type EvidenceReviewInput = Input<'decision' | 'note'>;

const DECISIONS = ['VERIFIED', 'REJECTED'] as const;

const DECISION_EVENTS = {
  VERIFIED: { action: 'EVIDENCE_VERIFY', verdict: '核验通过' },
  REJECTED: { action: 'EVIDENCE_REJECT', verdict: '标记异常' },
};

function snapshotToReview(db: DatabaseSync, item: WorkItemView, evidenceId: unknown, user: AdminCaller): EvidenceView {
  invariant(!isTerminal(item.status), 'WORK_ITEM_EVIDENCE_REVIEW_CLOSED', '已结束任务不能追加证据核验', 409);
  invariant(
    item.assignee === user.username,
    'WORK_ITEM_EVIDENCE_REVIEWER_REQUIRED',
    '请先认领任务，再以当前处理人身份核验证据',
    409,
  );
  const snapshot = evidenceForWork(db, item.work_no).find(({ id }) => id === Number(evidenceId));
  const notFound = `任务 ${item.work_no} 中不存在证据快照 #${textOf(evidenceId)}`;
  invariant(snapshot, 'WORK_ITEM_EVIDENCE_NOT_FOUND', notFound, 404);
  return snapshot;
}

function ensureVerifiable({ hash_valid, active_remediation: link }: EvidenceView): void {
  invariant(hash_valid, 'WORK_ITEM_EVIDENCE_TAMPERED', '证据内容哈希异常，不能签署核验通过', 409);
  if (!link) return;
  invariant(
    link.status === 'READY_FOR_REVIEW',
    'WORK_ITEM_EVIDENCE_REMEDIATION_PENDING',
    `证据整改任务 ${link.remediation_work_no} 尚未完成，不能签署复验通过`,
    409,
    { remediation_work_no: link.remediation_work_no },
  );
}

function signReview(snapshot: EvidenceView, input: EvidenceReviewInput, user: AdminCaller): SignedReview {
  const decision = readCode(input.decision, DECISIONS, [
    'INVALID_EVIDENCE_REVIEW_DECISION',
    '核验结论必须为 VERIFIED 或 REJECTED',
  ]);
  // A note cut inside a surrogate pair would be stored otherwise than it was hashed, and read as tampered with.
  const note = wellFormed(cleanText(input.note, 1000));
  invariant(note.length >= 2, 'WORK_ITEM_EVIDENCE_REVIEW_NOTE_REQUIRED', '证据核验必须填写至少 2 个字符的意见');
  if (decision === 'VERIFIED') ensureVerifiable(snapshot);
  return {
    review_no: `EVR-${randomUUID().toUpperCase()}`,
    evidence_id: snapshot.id,
    work_no: snapshot.work_no,
    reviewer: user.username,
    decision,
    observed_hash: snapshot.expected_hash,
    note,
    reviewed_at: nowIso(),
  };
}

/** Opens, reopens, annotates or resolves the snapshot's remediation, and gives its task's number if there is one. */
function followUp(db: DatabaseSync, link: RemediationView | null, review: SignedReview): string | undefined {
  if (!link) return review.decision === 'REJECTED' ? createEvidenceRemediation(db, review) : undefined;
  if (review.decision === 'VERIFIED') resolveEvidenceRemediation(db, link, review);
  else if (link.status === 'READY_FOR_REVIEW') reopenEvidenceRemediation(db, link, review);
  else updateOpenEvidenceRemediation(db, link, review);
  return link.remediation_work_no;
}

function reviewStep(review: SignedReview, remediationWorkNo: string | undefined): Step {
  const { action, verdict } = DECISION_EVENTS[review.decision];
  const remarks = [
    `证据快照 #${review.evidence_id} ${verdict}`,
    `观察哈希 ${review.observed_hash.slice(0, 16)}…`,
    review.note,
  ];
  if (remediationWorkNo) remarks.push(`整改任务 ${remediationWorkNo}`);
  return { action, actor: review.reviewer, note: remarks.join('；'), at: review.reviewed_at };
}

export function reviewEvidence(
  db: DatabaseSync,
  workNumber: unknown,
  evidenceId: unknown,
  input: EvidenceReviewInput,
  user: AdminCaller,
): WorkItemDetailView {
  const item = visibleWorkItem(db, workNumber, user);
  const snapshot = snapshotToReview(db, item, evidenceId, user);
  const review = signReview(snapshot, input, user);
  inSavepoint(db, 'admin_work_item_evidence_review', () => {
    const row = { ...review, review_hash: evidenceReviewHash(review) };
    insertRow<EvidenceReviewRow>(db, 'admin_work_item_evidence_reviews', row);
    const remediationWorkNo = followUp(db, snapshot.active_remediation, review);
    applyStep(db, item, reviewStep(review, remediationWorkNo));
  });
  return savedWorkItem(db, item.work_no);
}
