import type { Filter } from '../db/filter.ts';
import { scanList } from '../db/query.ts';
import type { AssetType } from '../db/schema/ledger.ts';
import type { ExchangeContext } from '../domain/context.ts';

/** What one ledger batch did to the cash of one account. */
export interface CashBatch {
  /** The id of its last cash entry. */
  ledger_id: number;
  batch_no: string;
  fund_account: string;
  user_name: string;
  event_type: string;
  reference_no: string;
  created_at: string;
  available_delta: number;
  frozen_delta: number;
  /** Available plus frozen cash afterwards. */
  post_balance: number;
}

const CASH_TYPES = "('CASH_AVAILABLE', 'CASH_FROZEN')";

const SAME_BATCH = `
  asset_ledger_entries INDEXED BY idx_asset_ledger_batch
  WHERE batch_no = entry.batch_no AND fund_account = entry.fund_account`;

const deltaOf = (assetType: AssetType) =>
  `(SELECT COALESCE(SUM(delta), 0) FROM ${SAME_BATCH} AND asset_type = '${assetType}')`;

const balanceOf = (assetType: AssetType) => `COALESCE((
  SELECT balance_after FROM asset_ledger_entries
  WHERE fund_account = entry.fund_account AND asset_type = '${assetType}' AND id <= entry.id
  ORDER BY id DESC LIMIT 1
), 0)`;

const SELECT_BATCHES = `
  SELECT entry.id AS ledger_id, entry.batch_no, entry.fund_account, entry.event_type, entry.reference_no,
    entry.created_at, COALESCE(NULLIF(accounts.user_name, ''), entry.fund_account) AS user_name,
    ${deltaOf('CASH_AVAILABLE')} AS available_delta,
    ${deltaOf('CASH_FROZEN')} AS frozen_delta,
    ${balanceOf('CASH_AVAILABLE')} + ${balanceOf('CASH_FROZEN')} AS post_balance
  FROM asset_ledger_entries entry LEFT JOIN accounts USING (fund_account)`;

// The "+" keeps SQLite on the index that is already in id order, so that it can stop after one chunk.
const IS_LAST_CASH_ENTRY = `
  +entry.asset_type IN ${CASH_TYPES}
  AND NOT EXISTS (SELECT 1 FROM ${SAME_BATCH} AND asset_type IN ${CASH_TYPES} AND id > entry.id)`;

/** Cash batches, newest first, read only as far as the caller goes. The filter's columns are those of `entry`. */
export function scanCashBatches({ db }: ExchangeContext, filter: Filter): Generator<CashBatch> {
  const query = { select: SELECT_BATCHES, filter: filter.where(IS_LAST_CASH_ENTRY), orderBy: 'entry.id DESC' };
  return scanList<CashBatch>(db, query);
}
