/**
 * Creates the tables for bank transfers, watchlists and price alerts, each tied to an account, and
 * types their rows. With foreign keys enforced, deleting an account or instrument takes its
 * watchlist entries and alerts along, while an account that has transfers cannot be deleted. A
 * partial unique index allows one ACTIVE alert per account, stock and direction: an ABOVE and a
 * BELOW alert can stand side by side, but a second active ABOVE fails.
 */
export const FUNDS_SCHEMA = `
CREATE TABLE IF NOT EXISTS fund_transfers (
  transfer_no TEXT PRIMARY KEY,
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account),
  transfer_direction TEXT NOT NULL CHECK (transfer_direction IN ('DEPOSIT', 'WITHDRAWAL')),
  occur_balance INTEGER NOT NULL CHECK (occur_balance > 0),
  inbktrans_status INTEGER NOT NULL DEFAULT 2 CHECK (inbktrans_status IN (0, 1, 2, 3, 4, 5, 7, 8)),
  terminal TEXT NOT NULL DEFAULT '102',
  bank_name TEXT NOT NULL DEFAULT '北京银行',
  bank_account_masked TEXT NOT NULL DEFAULT '6217 **** **** 8888',
  channel_name TEXT NOT NULL DEFAULT '本地银商测试通道',
  remark TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL,
  completed_at TEXT
);
CREATE INDEX IF NOT EXISTS idx_fund_transfers_account_time
  ON fund_transfers (fund_account, created_at DESC, transfer_no DESC);
CREATE INDEX IF NOT EXISTS idx_fund_transfers_direction_time
  ON fund_transfers (transfer_direction, created_at DESC, transfer_no DESC);

CREATE TABLE IF NOT EXISTS watchlist_entries (
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account) ON DELETE CASCADE,
  stock_code TEXT NOT NULL REFERENCES instruments(stock_code) ON DELETE CASCADE,
  created_at TEXT NOT NULL,
  PRIMARY KEY (fund_account, stock_code)
);
CREATE INDEX IF NOT EXISTS idx_watchlist_entries_account_time
  ON watchlist_entries (fund_account, created_at DESC, stock_code);

CREATE TABLE IF NOT EXISTS price_alerts (
  alert_no TEXT PRIMARY KEY,
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account) ON DELETE CASCADE,
  stock_code TEXT NOT NULL REFERENCES instruments(stock_code) ON DELETE CASCADE,
  direction TEXT NOT NULL CHECK (direction IN ('ABOVE', 'BELOW')),
  target_price INTEGER NOT NULL CHECK (target_price > 0),
  status TEXT NOT NULL DEFAULT 'ACTIVE' CHECK (status IN ('ACTIVE', 'TRIGGERED', 'CANCELLED')),
  triggered_price INTEGER,
  triggered_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_price_alerts_account_status_time
  ON price_alerts (fund_account, status, updated_at DESC, alert_no DESC);
CREATE INDEX IF NOT EXISTS idx_price_alerts_stock_status_target
  ON price_alerts (stock_code, status, direction, target_price);
CREATE UNIQUE INDEX IF NOT EXISTS idx_price_alerts_active_rule
  ON price_alerts (fund_account, stock_code, direction) WHERE status = 'ACTIVE';
`;

export type TransferDirection = 'DEPOSIT' | 'WITHDRAWAL';

export interface FundTransferRow {
  transfer_no: string;
  fund_account: string;
  /**
   * Carries the sign, because occur_balance is above zero both ways. A deposit of 500 and a
   * withdrawal of 200 are stored as 500 and 200, so a net total has to subtract the second to
   * reach 300.
   */
  transfer_direction: TransferDirection;
  occur_balance: number;
  /**
   * Starts at 2 unless the insert says otherwise; the CHECK admits 0 to 8 except 6.
   */
  inbktrans_status: number;
  terminal: string;
  bank_name: string;
  /**
   * The column stores what it is given, so mask the number before the insert.
   */
  bank_account_masked: string;
  channel_name: string;
  remark: string;
  created_at: string;
  completed_at: string | null;
}

/**
 * The pair is the primary key, so adding a stock twice conflicts instead of listing it twice.
 */
export interface WatchlistEntryRow {
  fund_account: string;
  stock_code: string;
  created_at: string;
}

export type PriceAlertDirection = 'ABOVE' | 'BELOW';
/**
 * Leaving ACTIVE frees the alert's place under the unique index. Setting an old alert back to
 * ACTIVE fails if a newer one has taken that place.
 */
type PriceAlertStatus = 'ACTIVE' | 'TRIGGERED' | 'CANCELLED';

export interface PriceAlertRow {
  alert_no: string;
  fund_account: string;
  stock_code: string;
  direction: PriceAlertDirection;
  /**
   * Last in the index on stock, status and direction, so for a price of 120 the active ABOVE
   * alerts with targets up to 120 lie next to each other.
   */
  target_price: number;
  status: PriceAlertStatus;
  /**
   * The table does not tie this or triggered_at to the status, so the code that sets TRIGGERED has
   * to write them as well.
   */
  triggered_price: number | null;
  triggered_at: string | null;
  created_at: string;
  updated_at: string;
}
