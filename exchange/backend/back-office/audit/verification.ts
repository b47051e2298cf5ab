/*
 * Checks the audit chain as a whole or for one record. The inspection reads the records in id
 * order and yields a receipt for each plus a verdict; the other two functions are built on it. One
 * drops the receipts and keeps the verdict, the other inspects up to the wanted record and reports
 * its last receipt.
 */
import {
  ADMIN_AUDIT_HASHES,
  type AuditLink,
  inspectAuditLinks,
  inspectAdminAuditChain as inspectRows,
  storedAuditHash,
} from '../../db/admin-audit-chain.ts';
import { Filter } from '../../db/filter.ts';
import { provenRows } from '../../db/proven-rows.ts';
import { queryList, queryOne } from '../../db/query.ts';
import type { AdminAuditEventRow } from '../../db/schema/control.ts';
import { inSavepoint } from '../../db/transaction.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { trimmed } from '../../domain/input.ts';
import { parseAdminAuditRow } from './records.ts';

const SELECT = 'SELECT * FROM admin_audit_events';

/** Checks the stored chain from its first record, to its end or up to `untilId`. */
export function inspectAdminAuditChain({ db }: ExchangeContext, { untilId = null }: { untilId?: number | null } = {}) {
  // Without an untilId no bound is added and the chain is read to its end.
  const filter = new Filter().when(untilId !== null, 'id <= ?', untilId);
  return inSavepoint(db, 'admin_audit_chain', () => {
    const proven = provenRows(db, ADMIN_AUDIT_HASHES);
    // Without a proven source, whole rows are read and inspected. With one, the id and the two
    // hashes are enough, and storedAuditHash takes the place of hashing the content again.
    if (!proven) return inspectRows(queryList<AdminAuditEventRow>(db, { select: SELECT, filter, orderBy: 'id' }));
    const select = `SELECT id, previous_hash, event_hash FROM ${proven}`;
    return inspectAuditLinks(queryList<AuditLink>(db, { select, filter, orderBy: 'id' }), storedAuditHash);
  });
}

export function adminAuditIntegrity(exchange: ExchangeContext) {
  // There is one receipt per record, so they are left out of a verdict on the whole chain.
  const { receipts: _, ...verdict } = inspectAdminAuditChain(exchange);
  return { ...verdict, checkedAt: nowIso() };
}

/** The receipt of one record. With a `scopeActor`, the records of other administrators count as missing. */
export function verifyAdminAuditEvent(exchange: ExchangeContext, input: Input<'id' | 'scopeActor'>) {
  const id = Number(input.id);
  // Text such as "3" is accepted; "one" gives NaN and is refused, as are 0, an empty text and 1.5.
  invariant(Number.isInteger(id) && id > 0, 'INVALID_ADMIN_AUDIT_ID', '管理回执序号无效');
  const scopeActor = trimmed(input.scopeActor);
  // The outer savepoint keeps the inspection and the row on the same state of the table.
  const { inspection, row } = inSavepoint(exchange.db, 'admin_audit_receipt', () => ({
    inspection: inspectAdminAuditChain(exchange, { untilId: id }),
    row: queryOne<AdminAuditEventRow>(exchange.db, `${SELECT} WHERE id = ?`, id),
  }));
  // The records are read up to this id, so the last receipt is the wanted one if the record
  // exists. For id 4 among three records it would belong to record 3, which is why the row is
  // required as well.
  const receipt = inspection.receipts.at(-1);
  invariant(
    row && receipt && (!scopeActor || row.actor === scopeActor),
    'ADMIN_AUDIT_EVENT_NOT_FOUND',
    `管理回执 #${id} 不存在或无权查证`,
    404,
  );
  return {
    receiptId: id,
    actor: row.actor,
    event: parseAdminAuditRow(row),
    hashValid: receipt.hashValid,
    chainValid: receipt.chainValid,
    contentValid: receipt.contentValid,
    previousLinkValid: receipt.previousLinkValid,
    previousHash: receipt.previousHash,
    eventHash: receipt.eventHash,
    expectedPreviousHash: receipt.expectedPreviousHash,
    expectedEventHash: receipt.expectedEventHash,
    firstBrokenId: inspection.firstBrokenId,
    checkedEventCount: inspection.eventCount,
    chainHeadHash: inspection.headHash,
    verifiedAt: nowIso(),
  };
}
