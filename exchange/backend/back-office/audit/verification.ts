import { inspectAdminAuditChain as inspectRows } from '../../db/admin-audit-chain.ts';
import { Filter } from '../../db/filter.ts';
import { queryList } from '../../db/query.ts';
import type { AdminAuditEventRow } from '../../db/schema/control.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { trimmed } from '../../domain/input.ts';
import { parseAdminAuditRow } from './records.ts';

function chainRows({ db }: ExchangeContext, untilId: number | null): AdminAuditEventRow[] {
  const filter = new Filter().when(untilId !== null, 'id <= ?', untilId);
  return queryList<AdminAuditEventRow>(db, { select: 'SELECT * FROM admin_audit_events', filter, orderBy: 'id' });
}

/** Rehashes the stored chain from its first record, to its end or up to `untilId`. */
export function inspectAdminAuditChain(exchange: ExchangeContext, options: { untilId?: number | null } = {}) {
  return inspectRows(chainRows(exchange, options.untilId ?? null));
}

export function adminAuditIntegrity(exchange: ExchangeContext) {
  const { receipts: _, ...verdict } = inspectAdminAuditChain(exchange);
  return { ...verdict, checkedAt: nowIso() };
}

/** The receipt of one record. With a `scopeActor`, the records of other administrators count as missing. */
export function verifyAdminAuditEvent(exchange: ExchangeContext, input: Input<'id' | 'scopeActor'>) {
  const id = Number(input.id);
  invariant(Number.isInteger(id) && id > 0, 'INVALID_ADMIN_AUDIT_ID', '管理回执序号无效');
  const scopeActor = trimmed(input.scopeActor);
  const rows = chainRows(exchange, id);
  const inspection = inspectRows(rows);
  const row = rows.at(-1);
  const receipt = inspection.receipts.at(-1);
  invariant(
    row?.id === id && receipt && (!scopeActor || row.actor === scopeActor),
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
