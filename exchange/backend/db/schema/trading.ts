/*
 * Defines the SQLite tables for listed orders, their fills, sweeps of the book and returns,
 * together with the row shapes that queries read back. A fill in `trades` points to the listing it
 * consumed, and the fills of one sweep share the `execution_no` of a single batch row. A return
 * points to its fill through a unique `business_no`, so a fill can be returned at most once. Since
 * the foreign keys also lead to `accounts` and `instruments`, those tables must exist before rows
 * are written here.
 */
import type { Side } from '../../domain/sides.ts';

/**
 * Within one stock, side and status, `idx_entrust_book` yields listings by price, then
 * `created_at`, then `entrust_no`, which gives price-time order with a fixed tie-break. Moving a
 * column would cost that order. The two partial indexes on `trades` skip the null order number
 * that the taker's side leaves.
 */
export const TRADING_SCHEMA = `
  CREATE TABLE IF NOT EXISTS entrusts (
    entrust_no TEXT PRIMARY KEY,
    fund_account TEXT NOT NULL REFERENCES accounts (fund_account),
    stock_code TEXT NOT NULL REFERENCES instruments (stock_code),
    side TEXT NOT NULL CHECK (side IN ('BUY', 'SELL')),
    price INTEGER NOT NULL CHECK (price > 0),
    entrust_amount INTEGER NOT NULL CHECK (entrust_amount > 0),
    remaining_amount INTEGER NOT NULL CHECK (remaining_amount >= 0),
    business_amount INTEGER NOT NULL DEFAULT 0 CHECK (business_amount >= 0),
    entrust_status INTEGER NOT NULL DEFAULT 2,
    anonymous TEXT NOT NULL DEFAULT 'Y',
    protocol_id TEXT,
    reserved_cash INTEGER NOT NULL DEFAULT 0,
    charged_fee INTEGER NOT NULL DEFAULT 0,
    entrust_date TEXT NOT NULL,
    entrust_time TEXT NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_entrust_book
    ON entrusts (stock_code, side, entrust_status, price, created_at, entrust_no);
  CREATE INDEX IF NOT EXISTS idx_entrusts_account_time ON entrusts (fund_account, created_at);
  CREATE INDEX IF NOT EXISTS idx_entrusts_status_account ON entrusts (entrust_status, fund_account);

  CREATE TABLE IF NOT EXISTS trades (
    business_no TEXT PRIMARY KEY,
    stock_code TEXT NOT NULL REFERENCES instruments (stock_code),
    buy_entrust_no TEXT,
    sell_entrust_no TEXT,
    buyer_account TEXT NOT NULL REFERENCES accounts (fund_account),
    seller_account TEXT NOT NULL REFERENCES accounts (fund_account),
    business_price INTEGER NOT NULL,
    business_amount INTEGER NOT NULL,
    business_balance INTEGER NOT NULL,
    buyer_fee INTEGER NOT NULL,
    seller_fee INTEGER NOT NULL,
    execution_no TEXT NOT NULL DEFAULT '',
    init_date TEXT NOT NULL,
    business_time TEXT NOT NULL,
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_trades_accounts ON trades (init_date, buyer_account, seller_account, created_at);
  CREATE INDEX IF NOT EXISTS idx_trades_buyer_time ON trades (buyer_account, created_at);
  CREATE INDEX IF NOT EXISTS idx_trades_seller_time ON trades (seller_account, created_at);
  CREATE INDEX IF NOT EXISTS idx_trades_stock_time ON trades (stock_code, created_at);
  CREATE INDEX IF NOT EXISTS idx_trades_buy_entrust ON trades (buy_entrust_no) WHERE buy_entrust_no IS NOT NULL;
  CREATE INDEX IF NOT EXISTS idx_trades_sell_entrust ON trades (sell_entrust_no) WHERE sell_entrust_no IS NOT NULL;

  CREATE TABLE IF NOT EXISTS trade_execution_batches (
    execution_no TEXT PRIMARY KEY,
    taker_account TEXT NOT NULL REFERENCES accounts (fund_account),
    stock_code TEXT NOT NULL REFERENCES instruments (stock_code),
    side TEXT NOT NULL CHECK (side IN ('BUY', 'SELL')),
    requested_amount INTEGER NOT NULL CHECK (requested_amount > 0),
    boundary_price INTEGER NOT NULL CHECK (boundary_price >= 0),
    plan_version INTEGER NOT NULL DEFAULT 1 CHECK (plan_version > 0),
    plan_hash TEXT NOT NULL CHECK (length(plan_hash) = 64),
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_trade_execution_batches_account
    ON trade_execution_batches (taker_account, created_at DESC, execution_no);

  CREATE TABLE IF NOT EXISTS trade_returns (
    return_no TEXT PRIMARY KEY,
    business_no TEXT NOT NULL UNIQUE REFERENCES trades (business_no),
    fund_account TEXT NOT NULL REFERENCES accounts (fund_account),
    stock_code TEXT NOT NULL REFERENCES instruments (stock_code),
    return_amount INTEGER NOT NULL CHECK (return_amount > 0),
    original_price INTEGER NOT NULL CHECK (original_price > 0),
    return_price INTEGER NOT NULL CHECK (return_price > 0),
    return_balance INTEGER NOT NULL CHECK (return_balance > 0),
    service_fee INTEGER NOT NULL CHECK (service_fee >= 0),
    net_refund INTEGER NOT NULL CHECK (net_refund >= 0),
    returned_by TEXT NOT NULL DEFAULT 'customer',
    created_at TEXT NOT NULL,
    CHECK (return_balance = return_price * return_amount),
    CHECK (net_refund = return_balance - service_fee)
  );
  CREATE INDEX IF NOT EXISTS idx_trade_returns_account_time
    ON trade_returns (fund_account, created_at DESC, return_no DESC);
  CREATE INDEX IF NOT EXISTS idx_trade_returns_stock_time
    ON trade_returns (stock_code, created_at DESC, return_no DESC);
`;

/** A listed order. */
export interface EntrustRow {
  entrust_no: string;
  fund_account: string;
  stock_code: string;
  side: Side;
  /**
   * Must be above 0. INTEGER in SQLite is only an affinity and would keep a fraction such as 1.5,
   * so whole numbers are up to the writer.
   */
  price: number;
  entrust_amount: number;
  /**
   * The CHECK only stops it from falling below 0. No constraint links it to `entrust_amount` and
   * `business_amount`, so a fill has to update the quantities together.
   */
  remaining_amount: number;
  /** The quantity filled so far. */
  business_amount: number;
  /** 2 listed, 7 partly filled, 8 filled, 5 cancelled after a fill, 6 cancelled without one. */
  entrust_status: number;
  /**
   * The table has no CHECK for the two letters, so only this type restricts them. An insert that
   * omits the column gets 'Y'.
   */
  anonymous: 'Y' | 'N';
  protocol_id: string | null;
  /** What is left of the cash that a BUY listing froze. */
  reserved_cash: number;
  charged_fee: number;
  /** YYYYMMDD on the market's clock. */
  entrust_date: string;
  /** HHMMSS on the market's clock. */
  entrust_time: string;
  /**
   * Decides which of two listings at the same price comes first in the book index, so it must be
   * written in a format that sorts by time.
   */
  created_at: string;
  updated_at: string;
}

/** One fill. The taker has no order, so exactly one of the two order numbers is set. */
export interface TradeRow {
  business_no: string;
  stock_code: string;
  /**
   * Null when the buyer is the taker: `sell_entrust_no` then names the listing that was hit. With
   * a selling taker it is the other way round. The table itself does not enforce this.
   */
  buy_entrust_no: string | null;
  sell_entrust_no: string | null;
  /**
   * Both accounts are filled in on every trade, the taker's included, so a member's fills can be
   * found here without going through `entrusts`.
   */
  buyer_account: string;
  seller_account: string;
  business_price: number;
  business_amount: number;
  /** The notional: price × quantity. */
  business_balance: number;
  /**
   * Fees are kept per side and are not part of `business_balance`: 3 units at 500 give 1500 there,
   * whatever either side pays.
   */
  buyer_fee: number;
  seller_fee: number;
  /** The sweep that made the fill; empty for a single fill. */
  execution_no: string;
  /** YYYYMMDD on the market's clock. */
  init_date: string;
  /** HHMMSS on the market's clock. */
  business_time: string;
  created_at: string;
}

/** One sweep of the book, with the fingerprint of the plan that it executed. */
export interface TradeExecutionBatchRow {
  /**
   * The value that the sweep's fills carry in `trades.execution_no`. That column is no foreign
   * key, since its empty default for single fills would match no batch.
   */
  execution_no: string;
  taker_account: string;
  stock_code: string;
  /** The taker's side. */
  side: Side;
  /**
   * The quantity asked for, above 0. Nothing in the schema compares it with the sum of the fills.
   */
  requested_amount: number;
  /** The worst price that the taker allowed; 0 for none. */
  boundary_price: number;
  plan_version: number;
  /**
   * Must be exactly 64 characters long; the CHECK looks at the length and not at which characters
   * they are.
   */
  plan_hash: string;
  created_at: string;
}

/**
 * Two CHECKs tie the amounts together, so they must be computed before the insert. Returning 2
 * units at a `return_price` of 900 needs a `return_balance` of 1800, and with a `service_fee` of
 * 50 a `net_refund` of 1750. Any other combination is refused, as is a fee above 1800, because the
 * refund may not go below 0.
 */
export interface TradeReturnRow {
  return_no: string;
  /**
   * Unique, so a return of part of a fill also uses up that fill's only return.
   */
  business_no: string;
  fund_account: string;
  stock_code: string;
  return_amount: number;
  /**
   * Recorded beside `return_price` but absent from the arithmetic: the balance is checked against
   * `return_price` alone.
   */
  original_price: number;
  return_price: number;
  return_balance: number;
  service_fee: number;
  net_refund: number;
  returned_by: string;
  created_at: string;
}
