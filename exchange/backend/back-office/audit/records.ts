/*
 * Writes and lists the admin audit records, which form a chain: each stores the hash of the one
 * before it and a hash of its own. Recording inserts the row, reads it back, hashes it and then
 * fills in the hash, all in one transaction. Listing applies the shared audit filters and a page
 * limit. Both return rows with the detail parsed.
 */
import { cutText } from '#runtime/text.ts';
import { ADMIN_AUDIT_GENESIS_HASH, adminAuditEventHash } from '../../db/admin-audit-chain.ts';
import { insertRow, queryAll, queryOne, queryRow, updateRows } from '../../db/query.ts';
import type { AdminAuditEventRow, AuditOutcome } from '../../db/schema/control.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { parseStoredJson } from '../../domain/json.ts';
import { type PageInput, readPage } from '../../domain/paging.ts';
import { type AuditFilterInput, adminAuditFilters } from './filters.ts';

export interface AdminAuditInput
  extends Input<'actor' | 'action' | 'target' | 'requestMethod' | 'requestPath' | 'errorCode' | 'errorMessage'> {
  outcome: AuditOutcome;
  /** Stored as given: the caller redacts it first. */
  detail?: unknown;
}

export type AdminAuditView = ReturnType<typeof parseAdminAuditRow>;

/**
 * Also the size of the CSV export, which asks for one page of this length.
 */
export const MAX_AUDIT_PAGE = 500;
const MAX_DETAIL_LENGTH = 12_000;
const DETAIL_PREVIEW_LENGTH = 11_800;

/**
 * Any falsy value, 0 included, becomes an empty text.
 */
const cut = (value: unknown, maxLength: number) => cutText(String(value || ''), maxLength);

/**
 * The stored detail_json stays beside the parsed detail, as it is the text that the hash covers.
 */
export const parseAdminAuditRow = (row: AdminAuditEventRow) => ({
  ...row,
  detail: parseStoredJson<unknown>(row.detail_json, {}),
});

/**
 * Shared by the list and the audit center, so that both read a page request alike.
 */
export const readAuditPage = (input: PageInput) => readPage(input, 100, MAX_AUDIT_PAGE);

function detailJson(detail: unknown): string {
  const text = JSON.stringify(detail ?? {});
  // A text of exactly 12,000 characters is kept whole. From 12,001 on, a valid JSON object with
  // the first 11,800 characters takes its place, since a bare cut would leave JSON that cannot be
  // parsed.
  if (text.length <= MAX_DETAIL_LENGTH) return text;
  return JSON.stringify({ truncated: true, preview: cutText(text, DETAIL_PREVIEW_LENGTH) });
}

function headHash({ db }: ExchangeContext): string {
  const head = queryOne<AdminAuditEventRow>(db, 'SELECT event_hash FROM admin_audit_events ORDER BY id DESC LIMIT 1');
  // An empty table has no head, so the first record links to the genesis hash.
  return head?.event_hash || ADMIN_AUDIT_GENESIS_HASH;
}

/** Appends one record in a transaction of its own, so the audited command must have committed or rolled back. */
export function recordAdminAudit(exchange: ExchangeContext, input: AdminAuditInput): AdminAuditView {
  const { db } = exchange;
  return inTransaction(db, () => {
    // The values are gathered before the insert runs, so headHash finds the preceding record and
    // not this one. The event hash must wait, because it covers the id that the insert assigns.
    const { lastInsertRowid: id } = insertRow<AdminAuditEventRow>(db, 'admin_audit_events', {
      actor: cut(input.actor || 'local-admin', 80),
      action: cut(input.action || 'UNKNOWN', 80),
      target: cut(input.target, 160),
      outcome: input.outcome,
      request_method: cut(input.requestMethod, 12),
      request_path: cut(input.requestPath, 300),
      detail_json: detailJson(input.detail),
      error_code: cut(input.errorCode, 100) || null,
      error_message: cut(input.errorMessage, 500) || null,
      previous_hash: headHash(exchange),
      created_at: nowIso(),
    });
    // Hashed as read back: the database may store a text differently, such as one cut inside a surrogate pair.
    const stored = queryRow<AdminAuditEventRow>(db, 'SELECT * FROM admin_audit_events WHERE id = ?', id);
    const eventHash = adminAuditEventHash(stored);
    // In the same transaction as the insert, so a failure in between leaves no record without its
    // hash.
    updateRows<AdminAuditEventRow>(db, 'admin_audit_events', { event_hash: eventHash }, { id });
    // The row was read before its hash was written, so the hash is added here.
    return parseAdminAuditRow({ ...stored, event_hash: eventHash });
  });
}

export function listAdminAudit({ db }: ExchangeContext, input: AuditFilterInput & PageInput = {}): AdminAuditView[] {
  const { where, params } = adminAuditFilters(input);
  const { limit, offset } = readAuditPage(input);
  // The id settles the order of records with the same time, so that pages neither repeat nor skip
  // one. Limit and offset follow the filter's parameters, as their placeholders do.
  const sql = `SELECT * FROM admin_audit_events${where} ORDER BY created_at DESC, id DESC LIMIT ? OFFSET ?`;
  return queryAll<AdminAuditEventRow>(db, sql, ...params, limit, offset).map(parseAdminAuditRow);
}
