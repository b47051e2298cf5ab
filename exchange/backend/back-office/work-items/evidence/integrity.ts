import { provenRows, type RowCheck } from '../../../db/proven-rows.ts';
import { queryAll, queryNumber } from '../../../db/query.ts';
import type { EvidenceReviewRow, EvidenceRow } from '../../../db/schema/work-items.ts';
import type { DatabaseSync } from '../../../system/node-services/database.ts';
import { checkSnapshot, publicEvidenceReview } from './records.ts';

const SNAPSHOT_HASHES: RowCheck<EvidenceRow> = {
  table: 'admin_work_item_evidence',
  key: 'id',
  passes: (row) => checkSnapshot(row).hash_valid,
};

const REVIEW_HASHES: RowCheck<EvidenceReviewRow> = {
  table: 'admin_work_item_evidence_reviews',
  key: 'id',
  passes: (row) => publicEvidenceReview(row).hash_valid,
};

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

/** Counts the table's rows, and names what is wrong with any of them. */
function inspect<Row, Issue>(db: DatabaseSync, check: RowCheck<Row>, issuesOf: (row: Row) => Issue[]) {
  const count = queryNumber(db, `SELECT COUNT(*) FROM ${check.table}`);
  if (provenRows(db, check)) return { count, issues: [] };
  return { count, issues: queryAll<Row>(db, `SELECT * FROM ${check.table} ORDER BY id`).flatMap(issuesOf) };
}

/** Checks every snapshot and every review of every item. */
export function evidenceIntegrity(db: DatabaseSync) {
  const snapshots = inspect(db, SNAPSHOT_HASHES, snapshotIssues);
  const reviews = inspect(db, REVIEW_HASHES, reviewIssues);
  const issues = [...snapshots.issues, ...reviews.issues];
  return {
    ok: issues.length === 0,
    issues,
    evidenceCount: snapshots.count,
    validEvidenceCount: snapshots.count - snapshots.issues.length,
    reviewCount: reviews.count,
    validReviewCount: reviews.count - reviews.issues.length,
    firstBrokenEvidenceId: issues[0]?.evidence_id ?? null,
    firstBrokenWorkNo: issues[0]?.work_no ?? '',
  };
}
