/*
 * Audits the books and keeps the outcome as a row with totals, the ledger's head and the full
 * audit as JSON. `createDailyReconciliation` does the work and expects an open transaction;
 * `runDailyReconciliation` opens one for a run on its own, while the close of the day calls the
 * former within its own. Reading goes through `reconciliationView`, which parses the stored audit.
 */
import { insertRow, queryList, queryOne, queryRow } from '../../db/query.ts';
import type { DailyReconciliationRow } from '../../db/schema/settlement.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { invariant } from '../../domain/errors.ts';
import { textOf } from '../../domain/input.ts';
import { parseStoredJson } from '../../domain/json.ts';
import { type PageInput, readPage } from '../../domain/paging.ts';
import { businessNowParts } from '../../trading/market-clock.ts';
import { auditBooks, type BooksAudit } from './asset-audit.ts';

export interface ReconciliationView extends DailyReconciliationRow {
  /** Empty when the stored text cannot be read. */
  audit: Partial<BooksAudit>;
}

type Totals = Pick<
  DailyReconciliationRow,
  'account_count' | 'position_count' | 'trade_count' | 'total_cash' | 'total_market_value'
>;

/**
 * The date goes into the trade count alone; cash and holdings are as they stand now, even for a
 * past date. SUM over no rows is null, so an empty exchange needs the COALESCE to report 0.
 */
const SELECT_TOTALS = `
  SELECT
    (SELECT COUNT(*) FROM accounts) AS account_count,
    (SELECT COUNT(*) FROM positions) AS position_count,
    (SELECT COUNT(*) FROM trades WHERE init_date = ?) AS trade_count,
    (SELECT COALESCE(SUM(cash_available + cash_frozen), 0) FROM accounts) AS total_cash,
    (SELECT COALESCE(SUM(p.current_amount * i.last_price), 0)
      FROM positions p JOIN instruments i ON i.stock_code = p.stock_code) AS total_market_value`;

const reconciliationView = (row: DailyReconciliationRow): ReconciliationView => ({
  ...row,
  audit: parseStoredJson(row.audit_json, {}),
});

export function getReconciliation({ db }: ExchangeContext, id: unknown): ReconciliationView {
  const row = queryOne<DailyReconciliationRow>(db, 'SELECT * FROM daily_reconciliations WHERE id = ?', textOf(id));
  invariant(row, 'RECONCILIATION_NOT_FOUND', `对账记录 ${textOf(id)} 不存在`, 404);
  return reconciliationView(row);
}

export function listReconciliations({ db }: ExchangeContext, input: PageInput = {}): ReconciliationView[] {
  // The id settles the order of runs that were stored with the same time.
  return queryList<DailyReconciliationRow>(db, {
    select: 'SELECT * FROM daily_reconciliations',
    orderBy: 'created_at DESC, id DESC',
    page: readPage(input, 30, 365),
  }).map(reconciliationView);
}

/** Audits the books as they stand and stores the outcome, passed or not, inside the caller's transaction. */
export function createDailyReconciliation(exchange: ExchangeContext, date: string): ReconciliationView {
  const { db } = exchange;
  // One audit supplies the status, the stored JSON and the ledger figures, so they cannot
  // contradict each other.
  const { assetAudit, ledger } = auditBooks(exchange);
  const { lastInsertRowid } = insertRow<DailyReconciliationRow>(db, 'daily_reconciliations', {
    business_date: date,
    status: assetAudit.ok && ledger.ok ? 'PASSED' : 'FAILED',
    audit_json: JSON.stringify({ assetAudit, ledger }),
    ledger_head_hash: ledger.headHash,
    ledger_entry_count: ledger.entryCount,
    ...queryRow<Totals>(db, SELECT_TOTALS, date),
    created_at: nowIso(),
  });
  // Read back from the table, so the result has the same form as a later lookup.
  return getReconciliation(exchange, lastInsertRowid);
}

/** The date only labels the run and picks the trades to count, so its form is all that is checked. */
export function runDailyReconciliation(
  exchange: ExchangeContext,
  { businessDate }: Input<'businessDate'> = {},
): ReconciliationView {
  return inTransaction(exchange.db, () => {
    const date = textOf(businessDate || businessNowParts(exchange).date);
    // Eight digits suffice: 20260230 passes although there is no such day, and 2026-02-28 is
    // refused for its hyphens.
    invariant(/^\d{8}$/.test(date), 'INVALID_BUSINESS_DATE', '业务日期必须使用 YYYYMMDD 格式');
    return createDailyReconciliation(exchange, date);
  });
}
