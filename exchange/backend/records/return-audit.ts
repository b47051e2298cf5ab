/*
 * Compares the stored returns with the trades they undo and with the ledger, and reports the
 * disagreements along with totals. Two queries yield issues in a common shape, which are joined
 * into one list, and a third sums the table. Nothing is repaired or written.
 */
import { queryAll, queryRow } from '../db/query.ts';
import type { ExchangeContext } from '../domain/context.ts';

type ReturnIssue =
  | { code: 'RETURN_TRADE_MISMATCH'; returnNo: string; businessNo: string }
  | { code: 'RETURN_LEDGER_MISSING'; returnNo: string };

interface ReturnTotals {
  returnCount: number;
  returnedAmount: number;
  returnBalance: number;
  serviceFee: number;
  netRefund: number;
}

interface ReturnAuditView extends ReturnTotals {
  ok: boolean;
  issues: ReturnIssue[];
}

/**
 * A return has to match its trade in buyer, stock, amount and price, and its own figures have to
 * add up: 6600 × 10 = 66_000, less a fee of 198, leaves 65_802.
 */
const MISMATCHED = `
  SELECT 'RETURN_TRADE_MISMATCH' AS code, r.return_no AS returnNo, r.business_no AS businessNo
  FROM trade_returns r JOIN trades t ON t.business_no = r.business_no
  WHERE r.fund_account <> t.buyer_account
    OR r.stock_code <> t.stock_code
    OR r.return_amount <> t.business_amount
    OR r.original_price <> t.business_price
    OR r.return_balance <> r.return_price * r.return_amount
    OR r.net_refund <> r.return_balance - r.service_fee
  ORDER BY r.rowid`;

/**
 * Asks whether an entry with the return's number exists, and does not compare the entry's amounts.
 */
const WITHOUT_LEDGER = `
  SELECT 'RETURN_LEDGER_MISSING' AS code, r.return_no AS returnNo
  FROM trade_returns r
  WHERE NOT EXISTS (
    SELECT 1 FROM asset_ledger_entries l WHERE l.event_type = 'GOODS_RETURN' AND l.reference_no = r.return_no
  )
  ORDER BY r.rowid`;

/**
 * SUM over no rows is NULL in SQL, so COALESCE turns the totals of an empty table into 0.
 */
const TOTALS = `
  SELECT COUNT(*) AS returnCount,
    COALESCE(SUM(return_amount), 0) AS returnedAmount,
    COALESCE(SUM(return_balance), 0) AS returnBalance,
    COALESCE(SUM(service_fee), 0) AS serviceFee,
    COALESCE(SUM(net_refund), 0) AS netRefund
  FROM trade_returns`;

/** Holds every return against its trade and the ledger. */
export function returnAudit({ db }: ExchangeContext): ReturnAuditView {
  // Mismatches come before missing entries, and a return with both problems is listed once under
  // each code.
  const issues = [MISMATCHED, WITHOUT_LEDGER].flatMap((sql) => queryAll<ReturnIssue>(db, sql));
  return { ok: issues.length === 0, issues, ...queryRow<ReturnTotals>(db, TOTALS) };
}
