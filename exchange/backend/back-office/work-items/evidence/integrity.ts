import { queryAll } from '../../../db/query.ts';
import type { EvidenceReviewRow, EvidenceRow } from '../../../db/schema/work-items.ts';
import type { DatabaseSync } from '../../../system/node-services/database.ts';
import { checkSnapshot, publicEvidenceReview } from './records.ts';

function snapshotIssues(row: EvidenceRow) {
  const { hash_valid, expected_hash } = checkSnapshot(row);
  const issue = {
    code: 'WORK_ITEM_EVIDENCE_HASH_MISMATCH',
    evidence_id: row.id,
    work_no: row.work_no,
    expected: expected_hash,
    actual: row.payload_hash,
    message: `任务 ${row.work_no} 的证据快照 #${row.id} 内容哈希不一致`,
  };
  return hash_valid ? [] : [issue];
}

function reviewIssues(row: EvidenceReviewRow) {
  const { hash_valid, expected_hash } = publicEvidenceReview(row);
  const issue = {
    code: 'WORK_ITEM_EVIDENCE_REVIEW_HASH_MISMATCH',
    review_id: row.id,
    review_no: row.review_no,
    evidence_id: row.evidence_id,
    work_no: row.work_no,
    expected: expected_hash,
    actual: row.review_hash,
    message: `任务 ${row.work_no} 的证据核验 ${row.review_no} 内容哈希不一致`,
  };
  return hash_valid ? [] : [issue];
}

/** Rehashes every snapshot and every review of every item. */
export function evidenceIntegrity(db: DatabaseSync) {
  const snapshots = queryAll<EvidenceRow>(db, 'SELECT * FROM admin_work_item_evidence ORDER BY id');
  const reviews = queryAll<EvidenceReviewRow>(db, 'SELECT * FROM admin_work_item_evidence_reviews ORDER BY id');
  const brokenSnapshots = snapshots.flatMap(snapshotIssues);
  const brokenReviews = reviews.flatMap(reviewIssues);
  const issues = [...brokenSnapshots, ...brokenReviews];
  return {
    ok: issues.length === 0,
    issues,
    evidenceCount: snapshots.length,
    validEvidenceCount: snapshots.length - brokenSnapshots.length,
    reviewCount: reviews.length,
    validReviewCount: reviews.length - brokenReviews.length,
    firstBrokenEvidenceId: issues[0]?.evidence_id ?? null,
    firstBrokenWorkNo: issues[0]?.work_no ?? '',
  };
}
