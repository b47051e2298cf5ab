import type { AccountTradingStatus } from '../../domain/statuses.ts';

/**
 * An existing table is left as it is, so a new column also needs an entry in ADDED_COLUMNS, as
 * trading_status has. The checks refuse a negative balance: taking 100 from 80 fails instead of
 * storing -20.
 */
export const ACCOUNTS_SCHEMA = `
  CREATE TABLE IF NOT EXISTS accounts (
    fund_account TEXT PRIMARY KEY,
    user_name TEXT NOT NULL,
    cash_available INTEGER NOT NULL DEFAULT 0 CHECK (cash_available >= 0),
    cash_frozen INTEGER NOT NULL DEFAULT 0 CHECK (cash_frozen >= 0),
    trading_status TEXT NOT NULL DEFAULT 'ACTIVE'
      CHECK (trading_status IN ('ACTIVE', 'BUY_ONLY', 'SELL_ONLY', 'SUSPENDED')),
    status_reason TEXT NOT NULL DEFAULT '',
    status_updated_at TEXT NOT NULL DEFAULT '',
    created_at TEXT NOT NULL
  );

  CREATE TABLE IF NOT EXISTS customer_profiles (
    fund_account TEXT PRIMARY KEY REFERENCES accounts (fund_account) ON DELETE CASCADE,
    user_id TEXT NOT NULL UNIQUE,
    person_name TEXT NOT NULL DEFAULT '',
    mobile TEXT NOT NULL DEFAULT '',
    cert_no_masked TEXT NOT NULL DEFAULT '',
    bank_account_masked TEXT NOT NULL DEFAULT '',
    province_code TEXT NOT NULL DEFAULT '',
    city_code TEXT NOT NULL DEFAULT '',
    county_code TEXT NOT NULL DEFAULT '',
    district_code TEXT NOT NULL DEFAULT '',
    person_address TEXT NOT NULL DEFAULT '',
    profile_status TEXT NOT NULL DEFAULT 'ACTIVE' CHECK (profile_status IN ('ACTIVE', 'CLOSED')),
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_customer_profiles_mobile ON customer_profiles (mobile, fund_account);

  CREATE TABLE IF NOT EXISTS customer_addresses (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    fund_account TEXT NOT NULL REFERENCES accounts (fund_account) ON DELETE CASCADE,
    contactor TEXT NOT NULL,
    tel TEXT NOT NULL,
    province_code TEXT NOT NULL DEFAULT '',
    city_code TEXT NOT NULL DEFAULT '',
    county_code TEXT NOT NULL DEFAULT '',
    district_code TEXT NOT NULL DEFAULT '',
    address TEXT NOT NULL,
    is_default INTEGER NOT NULL DEFAULT 0 CHECK (is_default IN (0, 1)),
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_customer_addresses_account_time
    ON customer_addresses (fund_account, is_default DESC, updated_at DESC, id DESC);
`;

export interface AccountRow {
  fund_account: string;
  user_name: string;
  cash_available: number;
  /** Cash reserved by the account's listed BUY orders. */
  cash_frozen: number;
  /**
   * The CHECK in the script lists the same statuses; a new one must be allowed there too, or
   * writing it fails.
   */
  trading_status: AccountTradingStatus;
  status_reason: string;
  /** Empty before the first status change. */
  status_updated_at: string;
  created_at: string;
}

type ProfileStatus = 'ACTIVE' | 'CLOSED';

/**
 * The account number is both key and reference, and user_id is unique, so a user has one account
 * at most.
 */
export interface CustomerProfileRow {
  fund_account: string;
  /** The platform user bound to the account. */
  user_id: string;
  person_name: string;
  mobile: string;
  cert_no_masked: string;
  bank_account_masked: string;
  province_code: string;
  city_code: string;
  county_code: string;
  district_code: string;
  person_address: string;
  profile_status: ProfileStatus;
  created_at: string;
  updated_at: string;
}

export interface CustomerAddressRow {
  /**
   * AUTOINCREMENT never gives the id of a deleted address to a new one.
   */
  id: number;
  fund_account: string;
  contactor: string;
  tel: string;
  province_code: string;
  city_code: string;
  county_code: string;
  district_code: string;
  address: string;
  /**
   * 0 or 1. The index sorts it descending, which puts default addresses first.
   */
  is_default: number;
  created_at: string;
  /**
   * Compared as text in the index, so newest first holds only if all times share one sortable
   * format.
   */
  updated_at: string;
}
