/*
 * Reads back the stored results of closed business days and adds up the trades of one day. The
 * single lookup and the list share one SELECT, which counts the stored statements beside each
 * settlement, and one view, which turns the stored summary text into an object. The day's totals
 * come straight from the trades table, so they can be asked for a day that has no settlement.
 */
import { queryList, queryOne, queryRow } from '../../db/query.ts';
import type { BusinessDaySettlementRow } from '../../db/schema/settlement.ts';
import type { ExchangeContext } from '../../domain/context.ts';
import { invariant } from '../../domain/errors.ts';
import { textOf } from '../../domain/input.ts';
import { parseStoredJson } from '../../domain/json.ts';
import { type PageInput, readPage } from '../../domain/paging.ts';

export interface CloseSummary {
  /** The expired orders, in the order in which they expired. */
  cancelled_entrusts: string[];
  ledger_batch_no: string;
  ledger_change_count: number;
  reconciliation_id: number;
  statement_count: number;
}

interface CountedSettlement extends BusinessDaySettlementRow {
  /** The statements that are stored now; the summary tells how many the close wrote. */
  statement_count: number;
}

export interface SettlementView extends CountedSettlement {
  /** Empty when the stored text cannot be read. */
  summary: Partial<CloseSummary>;
}

export type TradeTotals = Pick<
  BusinessDaySettlementRow,
  'trade_count' | 'trade_balance' | 'buyer_fees' | 'seller_fees'
>;

/**
 * Ends after the alias s so that a reader can append its own WHERE or ordering. The count is a
 * subquery, which keeps a settlement without statements in the result, with 0.
 */
const SELECT_SETTLEMENTS = `
  SELECT s.*, (SELECT COUNT(*) FROM settlement_statements WHERE settlement_no = s.settlement_no) AS statement_count
  FROM business_day_settlements s`;

const settlementView = (row: CountedSettlement): SettlementView => ({
  ...row,
  summary: parseStoredJson<CloseSummary | null>(row.summary_json, null) ?? {},
});

export function businessDaySettlement({ db }: ExchangeContext, value: unknown): SettlementView {
  const settlementNo = textOf(value);
  const row = queryOne<CountedSettlement>(db, `${SELECT_SETTLEMENTS} WHERE s.settlement_no = ?`, settlementNo);
  invariant(row, 'SETTLEMENT_NOT_FOUND', `收市批次 ${settlementNo} 不存在`, 404);
  return settlementView(row);
}

export function listBusinessDaySettlements({ db }: ExchangeContext, input: PageInput = {}): SettlementView[] {
  return queryList<CountedSettlement>(db, {
    select: SELECT_SETTLEMENTS,
    orderBy: 's.business_date DESC, s.created_at DESC',
    page: readPage(input, 30, 365),
  }).map(settlementView);
}

/**
 * SUM over no rows gives NULL, which COALESCE turns into 0, so a day without trades answers four
 * zeros.
 */
export function tradeTotalsOf({ db }: ExchangeContext, businessDate: string): TradeTotals {
  const sql = `
    SELECT COUNT(*) AS trade_count, COALESCE(SUM(business_balance), 0) AS trade_balance,
      COALESCE(SUM(buyer_fee), 0) AS buyer_fees, COALESCE(SUM(seller_fee), 0) AS seller_fees
    FROM trades WHERE init_date = ?`;
  return queryRow(db, sql, businessDate);
}
