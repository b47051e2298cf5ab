/**
 * Creates the tables for auction activities, the accounts admitted to them and the pre-orders
 * placed on them, and types their rows. Tables and indexes are made only if absent, so the SQL can
 * run again, but a column or CHECK changed here does not reach a table that already exists.
 * Eligibility entries and orders refer to both an activity and an account, so with foreign keys
 * enforced those rows must exist first. The row types mirror the columns by hand and have to
 * change with them.
 */
export const AUCTIONS_SCHEMA = `
CREATE TABLE IF NOT EXISTS auction_activities (
  activity_id TEXT PRIMARY KEY,
  stock_code TEXT NOT NULL REFERENCES instruments(stock_code),
  activity_name TEXT NOT NULL,
  sort_name TEXT NOT NULL DEFAULT '艺术藏品',
  share_price INTEGER NOT NULL CHECK (share_price > 0),
  share_num INTEGER NOT NULL CHECK (share_num > 0),
  trade_success_num INTEGER NOT NULL DEFAULT 0 CHECK (trade_success_num >= 0),
  gmt_start TEXT NOT NULL,
  gmt_end TEXT NOT NULL,
  list_image TEXT NOT NULL DEFAULT '/h5/static/images/paimaizhuanchang.png',
  desc_image TEXT NOT NULL DEFAULT '/h5/static/images/info_bg.png',
  patch_info TEXT NOT NULL DEFAULT '',
  buy_know TEXT NOT NULL DEFAULT '',
  stock_source TEXT NOT NULL DEFAULT '拍卖交易系统',
  participation_mode TEXT NOT NULL DEFAULT 'OPEN' CHECK (participation_mode IN ('OPEN', 'DIRECTIONAL')),
  per_account_limit INTEGER NOT NULL DEFAULT 0 CHECK (per_account_limit >= 0),
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  CHECK (trade_success_num <= share_num),
  CHECK (gmt_end > gmt_start)
);
CREATE INDEX IF NOT EXISTS idx_auction_activities_time
  ON auction_activities (enabled, gmt_start, gmt_end, activity_id);

CREATE TABLE IF NOT EXISTS auction_activity_eligibility (
  activity_id TEXT NOT NULL REFERENCES auction_activities(activity_id),
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account),
  max_quantity INTEGER NOT NULL DEFAULT 0 CHECK (max_quantity >= 0),
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  note TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  PRIMARY KEY (activity_id, fund_account)
);
CREATE INDEX IF NOT EXISTS idx_auction_eligibility_account
  ON auction_activity_eligibility (fund_account, activity_id);

CREATE TABLE IF NOT EXISTS pre_auction_orders (
  pre_auction_no TEXT PRIMARY KEY,
  activity_id TEXT NOT NULL REFERENCES auction_activities(activity_id),
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account),
  trade_num INTEGER NOT NULL CHECK (trade_num > 0),
  trade_price INTEGER NOT NULL CHECK (trade_price > 0),
  trade_amount INTEGER NOT NULL CHECK (trade_amount > 0),
  trade_status INTEGER NOT NULL DEFAULT 5 CHECK (trade_status IN (1, 2, 3, 4, 5, 6, 7, 8, 9)),
  paid_account TEXT NOT NULL DEFAULT '',
  cancel_reason TEXT NOT NULL DEFAULT '',
  cancelled_by TEXT NOT NULL DEFAULT '',
  cancelled_at TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_pre_auction_orders_account_time
  ON pre_auction_orders (fund_account, created_at DESC, pre_auction_no DESC);
CREATE INDEX IF NOT EXISTS idx_pre_auction_orders_activity
  ON pre_auction_orders (activity_id, created_at DESC, pre_auction_no DESC);
`;

/** A directional activity admits whitelisted accounts only. */
export type ParticipationMode = 'OPEN' | 'DIRECTIONAL';

/**
 * The table refuses a row whose trade_success_num exceeds share_num: with 100 offered and 98
 * reserved, adding 3 gives 101 and the update fails, so a reservation has to be ready for that
 * error.
 */
export interface AuctionActivityRow {
  activity_id: string;
  stock_code: string;
  activity_name: string;
  sort_name: string;
  /**
   * Above zero. INTEGER affinity in SQLite still keeps a value such as 10.5 as a fraction, so
   * round before writing.
   */
  share_price: number;
  share_num: number;
  /** Shares reserved so far. */
  trade_success_num: number;
  /**
   * The CHECK compares this with gmt_end as text, so both need one fixed-width format whose text
   * order is time order; '9:00' would sort after '10:00'.
   */
  gmt_start: string;
  gmt_end: string;
  list_image: string;
  desc_image: string;
  patch_info: string;
  buy_know: string;
  stock_source: string;
  participation_mode: ParticipationMode;
  /** 0 for no limit. */
  per_account_limit: number;
  /**
   * 0 or 1, as SQLite has no boolean type. It leads the time index, so a search for enabled
   * activities narrows on it before the dates.
   */
  enabled: number;
  created_at: string;
  updated_at: string;
}

/**
 * The activity and the account form the primary key, so a second insert for the same pair
 * conflicts instead of raising max_quantity. The extra index turns the pair round for lookups that
 * start from the account.
 */
export interface AuctionEligibilityRow {
  activity_id: string;
  fund_account: string;
  /** 0 leaves the activity's own limit in force. */
  max_quantity: number;
  enabled: number;
  note: string;
  created_at: string;
  updated_at: string;
}

/**
 * The table checks the three trade figures one by one, each above zero; any relation between them
 * is up to the code that writes the row.
 */
export interface PreAuctionOrderRow {
  pre_auction_no: string;
  activity_id: string;
  fund_account: string;
  trade_num: number;
  trade_price: number;
  trade_amount: number;
  /**
   * A whole number from 1 to 9; an insert that names none gets 5.
   */
  trade_status: number;
  paid_account: string;
  cancel_reason: string;
  cancelled_by: string;
  /**
   * Null while no cancellation time is set, whereas cancel_reason and cancelled_by default to
   * empty text.
   */
  cancelled_at: string | null;
  /**
   * Both order indexes sort on this and then on pre_auction_no, which settles the order of rows
   * made at the same instant.
   */
  created_at: string;
}
