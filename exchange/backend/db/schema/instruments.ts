export const INSTRUMENTS_SCHEMA = `
  CREATE TABLE IF NOT EXISTS instruments (
    stock_code TEXT PRIMARY KEY COLLATE NOCASE,
    otc_name TEXT NOT NULL,
    last_price INTEGER NOT NULL CHECK (last_price >= 0),
    last_close_price INTEGER NOT NULL CHECK (last_close_price >= 0),
    open_price INTEGER NOT NULL CHECK (open_price >= 0),
    total_amount INTEGER NOT NULL DEFAULT 0,
    total_balance INTEGER NOT NULL DEFAULT 0,
    commission_rate_ppm INTEGER NOT NULL DEFAULT 3000,
    min_fee INTEGER NOT NULL DEFAULT 100,
    otc_percent REAL NOT NULL DEFAULT 0.03,
    max_order_amount INTEGER NOT NULL DEFAULT 10000 CHECK (max_order_amount > 0),
    enabled INTEGER NOT NULL DEFAULT 1
  );

  CREATE TABLE IF NOT EXISTS positions (
    fund_account TEXT NOT NULL REFERENCES accounts (fund_account),
    stock_code TEXT NOT NULL REFERENCES instruments (stock_code),
    current_amount INTEGER NOT NULL DEFAULT 0 CHECK (current_amount >= 0),
    enable_amount INTEGER NOT NULL DEFAULT 0 CHECK (enable_amount >= 0),
    frozen_amount INTEGER NOT NULL DEFAULT 0 CHECK (frozen_amount >= 0),
    unreceive_amount INTEGER NOT NULL DEFAULT 0 CHECK (unreceive_amount >= 0),
    cost_price INTEGER NOT NULL DEFAULT 0 CHECK (cost_price >= 0),
    today_buy_amount INTEGER NOT NULL DEFAULT 0,
    today_sell_amount INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (fund_account, stock_code)
  );

  CREATE TABLE IF NOT EXISTS quote_points (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    stock_code TEXT NOT NULL REFERENCES instruments (stock_code),
    price INTEGER NOT NULL,
    amount INTEGER NOT NULL,
    balance INTEGER NOT NULL,
    occurred_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_quote_points_stock_time ON quote_points (stock_code, occurred_at);
`;

export interface InstrumentRow {
  /** Looked up in any letter case; the other tables hold the code as it is stored here. */
  stock_code: string;
  otc_name: string;
  last_price: number;
  /** The centre of the price band. */
  last_close_price: number;
  open_price: number;
  total_amount: number;
  total_balance: number;
  commission_rate_ppm: number;
  min_fee: number;
  /** Half the width of the price band, as a fraction. */
  otc_percent: number;
  max_order_amount: number;
  enabled: number;
}

export interface PositionRow {
  fund_account: string;
  stock_code: string;
  current_amount: number;
  /** Free to sell or pick up. */
  enable_amount: number;
  /** Reserved by listed SELL orders and open pickups. */
  frozen_amount: number;
  unreceive_amount: number;
  /** The average price paid, without fees. */
  cost_price: number;
  today_buy_amount: number;
  today_sell_amount: number;
}

export interface QuotePointRow {
  id: number;
  stock_code: string;
  price: number;
  amount: number;
  balance: number;
  occurred_at: string;
}
