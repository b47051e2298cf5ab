/** The books of a business day: reconciliations, closed days and their per-account statements. */

export interface DailyReconciliationRow {
  id: number;
  /** YYYYMMDD */
  business_date: string;
  status: 'PASSED' | 'FAILED';
  audit_json: string;
  /**
   * Together with ledger_entry_count this marks how far the ledger had got when the books were
   * checked.
   */
  ledger_head_hash: string;
  ledger_entry_count: number;
  account_count: number;
  position_count: number;
  trade_count: number;
  total_cash: number;
  total_market_value: number;
  created_at: string;
}

/**
 * business_date is unique here but not among the reconciliations, so a day can be reconciled
 * several times yet has one settlement row. A FAILED row holds that place too, so a further
 * attempt must update or replace it.
 */
export interface BusinessDaySettlementRow {
  settlement_no: string;
  /** YYYYMMDD */
  business_date: string;
  status: 'CLOSED' | 'FAILED';
  /**
   * Not a foreign key, so the database does not check that the reconciliation exists.
   */
  reconciliation_id: number;
  cancelled_entrust_count: number;
  released_cash: number;
  released_position: number;
  trade_count: number;
  trade_balance: number;
  buyer_fees: number;
  seller_fees: number;
  ledger_entry_count: number;
  ledger_head_hash: string;
  /**
   * This name and the next two are all required, whereas an approval request leaves its reviewer
   * and executor null at first. A settlement row can therefore be written only once all three are
   * known.
   */
  requested_by: string;
  reviewed_by: string;
  executed_by: string;
  summary_json: string;
  created_at: string;
}

/**
 * One statement per account and settlement, by the UNIQUE rule. The payload is stored as text, so
 * later changes to accounts or positions do not alter a statement already written.
 */
export interface SettlementStatementRow {
  statement_no: string;
  settlement_no: string;
  business_date: string;
  fund_account: string;
  payload_json: string;
  payload_hash: string;
  created_at: string;
}

/**
 * A settlement requires a reconciliation_id, which the database assigns on insert, so the
 * reconciliation has to be written first. Dates in the form YYYYMMDD sort correctly as text,
 * '20240131' before '20240201', and the descending indexes rely on that. The tables have no
 * foreign keys, so nothing here is removed by a cascade.
 */
export const SETTLEMENT_SCHEMA = `
CREATE TABLE IF NOT EXISTS daily_reconciliations (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  business_date TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('PASSED', 'FAILED')),
  audit_json TEXT NOT NULL,
  ledger_head_hash TEXT NOT NULL,
  ledger_entry_count INTEGER NOT NULL,
  account_count INTEGER NOT NULL,
  position_count INTEGER NOT NULL,
  trade_count INTEGER NOT NULL,
  total_cash INTEGER NOT NULL,
  total_market_value INTEGER NOT NULL,
  created_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_daily_reconciliations_date ON daily_reconciliations (business_date DESC, id DESC);

CREATE TABLE IF NOT EXISTS business_day_settlements (
  settlement_no TEXT PRIMARY KEY,
  business_date TEXT NOT NULL UNIQUE,
  status TEXT NOT NULL CHECK (status IN ('CLOSED', 'FAILED')),
  reconciliation_id INTEGER NOT NULL,
  cancelled_entrust_count INTEGER NOT NULL,
  released_cash INTEGER NOT NULL,
  released_position INTEGER NOT NULL,
  trade_count INTEGER NOT NULL,
  trade_balance INTEGER NOT NULL,
  buyer_fees INTEGER NOT NULL,
  seller_fees INTEGER NOT NULL,
  ledger_entry_count INTEGER NOT NULL,
  ledger_head_hash TEXT NOT NULL,
  requested_by TEXT NOT NULL,
  reviewed_by TEXT NOT NULL,
  executed_by TEXT NOT NULL,
  summary_json TEXT NOT NULL,
  created_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_business_day_settlements_date
  ON business_day_settlements (business_date DESC, created_at DESC);

CREATE TABLE IF NOT EXISTS settlement_statements (
  statement_no TEXT PRIMARY KEY,
  settlement_no TEXT NOT NULL,
  business_date TEXT NOT NULL,
  fund_account TEXT NOT NULL,
  payload_json TEXT NOT NULL,
  payload_hash TEXT NOT NULL,
  created_at TEXT NOT NULL,
  UNIQUE (settlement_no, fund_account)
);
CREATE INDEX IF NOT EXISTS idx_settlement_statements_batch_account
  ON settlement_statements (settlement_no, fund_account);
`;
