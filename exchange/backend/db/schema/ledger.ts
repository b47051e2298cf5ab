/**
 * Creates the ledger of changes to cash and positions, and types its entries. An entry records a
 * change to one asset of an account together with the balance it leaves, and its two hashes link
 * it to the entry before. Entries that belong together share a batch_no. The index on account,
 * asset type and id gives quick access to the latest balance of a kind.
 */
export const LEDGER_SCHEMA = `
  CREATE TABLE IF NOT EXISTS asset_ledger_entries (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    batch_no TEXT NOT NULL,
    event_type TEXT NOT NULL,
    reference_no TEXT NOT NULL DEFAULT '',
    fund_account TEXT NOT NULL,
    stock_code TEXT NOT NULL DEFAULT '',
    asset_type TEXT NOT NULL CHECK (asset_type IN (
      'CASH_AVAILABLE', 'CASH_FROZEN',
      'POSITION_CURRENT', 'POSITION_AVAILABLE', 'POSITION_FROZEN', 'POSITION_UNRECEIVED'
    )),
    delta INTEGER NOT NULL,
    balance_after INTEGER NOT NULL CHECK (balance_after >= 0),
    previous_hash TEXT NOT NULL,
    entry_hash TEXT NOT NULL UNIQUE,
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_asset_ledger_account_time
    ON asset_ledger_entries (fund_account, created_at DESC, id DESC);
  CREATE INDEX IF NOT EXISTS idx_asset_ledger_reference ON asset_ledger_entries (event_type, reference_no, id);
  CREATE INDEX IF NOT EXISTS idx_asset_ledger_account_order ON asset_ledger_entries (fund_account, id);
  CREATE INDEX IF NOT EXISTS idx_asset_ledger_account_reference ON asset_ledger_entries (fund_account, reference_no);
  CREATE INDEX IF NOT EXISTS idx_asset_ledger_balance ON asset_ledger_entries (fund_account, asset_type, id);
  CREATE INDEX IF NOT EXISTS idx_asset_ledger_batch ON asset_ledger_entries (batch_no, fund_account, asset_type);
`;

/**
 * Has to match the CHECK list in the table; a name added only here compiles but fails on insert.
 */
export type AssetType =
  | 'CASH_AVAILABLE'
  | 'CASH_FROZEN'
  | 'POSITION_CURRENT'
  | 'POSITION_AVAILABLE'
  | 'POSITION_FROZEN'
  | 'POSITION_UNRECEIVED';

export interface AssetLedgerEntryRow {
  /** The entry's place in the hash chain. */
  id: number;
  batch_no: string;
  event_type: string;
  reference_no: string;
  fund_account: string;
  /** Empty for cash. */
  stock_code: string;
  asset_type: AssetType;
  /**
   * Signed, while balance_after may not fall below zero: from 500, a delta of -200 leaves 300, but
   * -600 would leave -100 and the insert fails.
   */
  delta: number;
  balance_after: number;
  /**
   * Required and without a default, so even the first entry needs a value here.
   */
  previous_hash: string;
  entry_hash: string;
  created_at: string;
}
