import { countBy } from '../../../../shared/lists.ts';
import { Filter } from '../../../db/filter.ts';
import { execute, queryAll, scanList } from '../../../db/query.ts';
import type { EvidenceReviewRow, EvidenceRow } from '../../../db/schema/work-items.ts';
import { nowIso } from '../../../domain/dates.ts';
import { sha256Hex } from '../../../domain/hashing.ts';
import { isFields, textOf } from '../../../domain/input.ts';
import { parseStoredJson } from '../../../domain/json.ts';
import type { OutboxSummary } from '../../../ledger/outbox.ts';
import type { DatabaseSync } from '../../../system/node-services/database.ts';
import { cleanText } from '../../input.ts';
import { MAX_WORK_NO_LENGTH } from '../input.ts';
import { type RemediationView, remediationsForWork } from './remediation.ts';

type EvidenceReviewView = ReturnType<typeof publicEvidenceReview>;
export type EvidenceView = ReturnType<typeof publicEvidence>;

/** A review as it is signed, before it is hashed and stored. */
export type SignedReview = Omit<EvidenceReviewRow, 'id' | 'review_hash'>;

interface EvidenceSource {
  sourceKey: string;
  referenceType?: string;
  /** Hashed as plain JSON, so the order of its keys matters. */
  evidence?: object;
}

export const SYNC_ACTOR = 'system-sync';

const NEWEST_FIRST = 'captured_at DESC, id DESC';

/** Hashed as plain JSON: the order of these keys is a file format. */
const evidenceReviewPayload = (review: SignedReview) => ({
  reviewNo: review.review_no,
  evidenceId: review.evidence_id,
  workNo: review.work_no,
  reviewer: review.reviewer,
  decision: review.decision,
  observedHash: review.observed_hash,
  note: review.note,
  reviewedAt: review.reviewed_at,
});

export const evidenceReviewHash = (review: SignedReview): string =>
  sha256Hex(JSON.stringify(evidenceReviewPayload(review)));

export function publicEvidenceReview(row: EvidenceReviewRow) {
  const expectedHash = evidenceReviewHash(row);
  return { ...row, expected_hash: expectedHash, hash_valid: expectedHash === row.review_hash };
}

/** The stored text hashed again, and whether that still is the hash taken at capture. */
export function checkSnapshot(row: EvidenceRow) {
  const expectedHash = sha256Hex(row.payload_json);
  return { expected_hash: expectedHash, hash_valid: expectedHash === row.payload_hash };
}

function publicEvidence(row: EvidenceRow, reviews: EvidenceReviewView[], remediations: RemediationView[]) {
  const check = checkSnapshot(row);
  const latest = reviews.at(-1) ?? null;
  const signedOff = latest?.decision === 'VERIFIED' && latest.hash_valid && latest.observed_hash === row.payload_hash;
  return {
    ...row,
    payload: parseStoredJson<unknown>(row.payload_json, {}),
    ...check,
    reviews,
    latest_review: latest,
    review_valid: check.hash_valid && signedOff,
    review_status: latest?.decision ?? ('PENDING' as const),
    remediations,
    active_remediation: remediations.find((link) => link.status !== 'RESOLVED') ?? null,
  };
}

const OUTBOX_COUNTS: (keyof OutboxSummary)[] = ['pending', 'processing', 'failed', 'delivered', 'dead', 'total'];

/** What an open alert's details tell of the moment. These move by themselves, with nothing new to look into. */
const MOVING_FIGURES = ['ageHours', 'freeBytes', 'freeRatio', 'headHash', ...OUTBOX_COUNTS];

/** The snapshot without such figures, one of which also begins the messages about the outbox. */
function settledText(payloadJson: string): string {
  const payload = parseStoredJson<unknown>(payloadJson, null);
  if (!isFields(payload) || !isFields(payload.details)) return payloadJson;
  const message = textOf(payload.message).replace(/^\d+ (?=条集成事件)/, '');
  const details = Object.entries(payload.details).filter(([name]) => !MOVING_FIGURES.includes(name));
  return JSON.stringify({ ...payload, message, details });
}

function holdsSnapshotLike(db: DatabaseSync, workNumber: string, payloadJson: string): boolean {
  const snapshots = scanList<Pick<EvidenceRow, 'payload_json'>>(db, {
    select: 'SELECT payload_json FROM admin_work_item_evidence',
    filter: new Filter().where('work_no = ?', workNumber),
    orderBy: NEWEST_FIRST,
  });
  const settled = settledText(payloadJson);
  for (const snapshot of snapshots) if (settledText(snapshot.payload_json) === settled) return true;
  return false;
}

/** Stores the source's snapshot unless the item already holds one of the same state, and tells whether it did. */
export function captureSourceEvidence(
  db: DatabaseSync,
  workNumber: string,
  source: EvidenceSource,
  capturedAt = nowIso(),
): boolean {
  if (!source.evidence) return false;
  const workNo = cleanText(workNumber, MAX_WORK_NO_LENGTH);
  const text = JSON.stringify(source.evidence);
  if (holdsSnapshotLike(db, workNo, text)) return false;
  const { changes } = execute(
    db,
    `INSERT OR IGNORE INTO admin_work_item_evidence
       (work_no, source_type, source_key, payload_json, payload_hash, captured_by, captured_at)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
    workNo,
    cleanText(source.referenceType || 'SOURCE', 80),
    cleanText(source.sourceKey, 240),
    text,
    sha256Hex(text),
    SYNC_ACTOR,
    capturedAt,
  );
  return changes > 0;
}

export function evidenceForWork(db: DatabaseSync, workNumber: string): EvidenceView[] {
  const snapshots = queryAll<EvidenceRow>(
    db,
    `SELECT * FROM admin_work_item_evidence WHERE work_no = ? ORDER BY ${NEWEST_FIRST}`,
    workNumber,
  );
  if (!snapshots.length) return [];
  const reviews = queryAll<EvidenceReviewRow>(
    db,
    'SELECT * FROM admin_work_item_evidence_reviews WHERE work_no = ? ORDER BY id',
    workNumber,
  ).map(publicEvidenceReview);
  const remediations = remediationsForWork(db, workNumber);
  return snapshots.map((snapshot) => {
    const belongs = (record: { evidence_id: number }) => record.evidence_id === snapshot.id;
    return publicEvidence(snapshot, reviews.filter(belongs), remediations.filter(belongs));
  });
}

export function evidenceReviewState(db: DatabaseSync, workNumber: string) {
  const evidence = evidenceForWork(db, workNumber);
  const pending = evidence.filter((snapshot) => !snapshot.review_valid);
  const isTampered = (snapshot: EvidenceView) => !snapshot.hash_valid || snapshot.latest_review?.hash_valid === false;
  return {
    evidence,
    total: evidence.length,
    verified: evidence.length - pending.length,
    rejected: countBy(evidence, (snapshot) => snapshot.review_status === 'REJECTED'),
    invalid: countBy(evidence, isTampered),
    pendingEvidenceIds: pending.map((snapshot) => snapshot.id),
    ready: evidence.length > 0 && pending.length === 0,
  };
}
