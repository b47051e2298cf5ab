import { countBy } from '../../shared/lists.ts';
import { GENESIS_HASH, stableHash } from '../domain/hashing.ts';
import { textOf } from '../domain/input.ts';
import type { RowCheck } from './proven-rows.ts';
import type { AdminAuditEventRow } from './schema/control.ts';

export const ADMIN_AUDIT_GENESIS_HASH = GENESIS_HASH;
const ADMIN_AUDIT_CHAIN_VERSION = 1;

export type AuditLink = Pick<AdminAuditEventRow, 'id' | 'previous_hash' | 'event_hash'>;

interface AuditChainIssue {
  code: 'AUDIT_PREVIOUS_HASH_MISMATCH' | 'AUDIT_EVENT_HASH_MISMATCH';
  event_id: number;
  message: string;
  expected: string;
  actual: string;
}

interface AuditReceipt {
  eventId: number;
  previousLinkValid: boolean;
  contentValid: boolean;
  /** Judges this row by itself. */
  hashValid: boolean;
  /** This row and every row before it. */
  chainValid: boolean;
  expectedPreviousHash: string;
  expectedEventHash: string;
  previousHash: string;
  eventHash: string;
}

/** What is hashed of a stored row. Names and types are a file format: stored chains depend on them. */
function adminAuditHashPayload(row: AdminAuditEventRow, previousHash = row.previous_hash) {
  return {
    chainVersion: ADMIN_AUDIT_CHAIN_VERSION,
    id: Number(row.id),
    actor: textOf(row.actor),
    action: textOf(row.action),
    target: textOf(row.target),
    outcome: textOf(row.outcome),
    requestMethod: textOf(row.request_method),
    requestPath: textOf(row.request_path),
    detailJson: row.detail_json ?? '{}',
    errorCode: row.error_code,
    errorMessage: row.error_message,
    previousHash: textOf(previousHash),
    createdAt: textOf(row.created_at),
  };
}

export const adminAuditEventHash = (row: AdminAuditEventRow, previousHash = row.previous_hash): string =>
  stableHash(adminAuditHashPayload(row, previousHash));

export const storedAuditHash = (row: AuditLink): string => textOf(row.event_hash);

/** Whether a record is as it was written. */
export const ADMIN_AUDIT_HASHES: RowCheck<AdminAuditEventRow> = {
  table: 'admin_audit_events',
  key: 'id',
  passes: (row) => adminAuditEventHash(row) === storedAuditHash(row),
};

/**
 * A row is tested against its own stored link, and its link against the stored hash before it, so that a change
 * shows in one place and does not spoil every later row.
 */
function receiptOf(row: AuditLink, expectedEventHash: string, before: AuditReceipt | undefined): AuditReceipt {
  const previousHash = textOf(row.previous_hash);
  const eventHash = storedAuditHash(row);
  const expectedPreviousHash = before?.eventHash ?? ADMIN_AUDIT_GENESIS_HASH;
  const previousLinkValid = previousHash === expectedPreviousHash;
  const contentValid = eventHash === expectedEventHash;
  const hashValid = previousLinkValid && contentValid;
  return {
    eventId: row.id,
    previousLinkValid,
    contentValid,
    hashValid,
    chainValid: hashValid && (before?.chainValid ?? true),
    expectedPreviousHash,
    expectedEventHash,
    previousHash,
    eventHash,
  };
}

function issuesOf(receipt: AuditReceipt): AuditChainIssue[] {
  const issues: AuditChainIssue[] = [];
  if (!receipt.previousLinkValid) {
    issues.push({
      code: 'AUDIT_PREVIOUS_HASH_MISMATCH',
      event_id: receipt.eventId,
      message: `管理回执 #${receipt.eventId} 前序哈希不一致`,
      expected: receipt.expectedPreviousHash,
      actual: receipt.previousHash,
    });
  }
  if (!receipt.contentValid) {
    issues.push({
      code: 'AUDIT_EVENT_HASH_MISMATCH',
      event_id: receipt.eventId,
      message: `管理回执 #${receipt.eventId} 内容哈希不一致`,
      expected: receipt.expectedEventHash,
      actual: receipt.eventHash,
    });
  }
  return issues;
}

/** Walks rows given in ascending id. Breaks are reported, never thrown. */
export function inspectAuditLinks<Row extends AuditLink>(rows: readonly Row[], expectedHash: (row: Row) => string) {
  const receipts: AuditReceipt[] = [];
  for (const row of rows) receipts.push(receiptOf(row, expectedHash(row), receipts.at(-1)));
  const issues = receipts.flatMap(issuesOf);
  const head = receipts.at(-1);
  return {
    ok: issues.length === 0,
    issues,
    receipts,
    eventCount: rows.length,
    validEventCount: countBy(receipts, (receipt) => receipt.hashValid),
    firstBrokenId: issues[0]?.event_id ?? null,
    headHash: head?.eventHash || ADMIN_AUDIT_GENESIS_HASH,
    expectedHeadHash: head?.expectedEventHash ?? ADMIN_AUDIT_GENESIS_HASH,
  };
}

export const inspectAdminAuditChain = (rows: readonly AdminAuditEventRow[] = []) =>
  inspectAuditLinks(rows, (row) => adminAuditEventHash(row));
