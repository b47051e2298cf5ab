import { Filter } from '../db/filter.ts';
import { insertRow, queryAll, queryList, queryOne } from '../db/query.ts';
import type { AssetLedgerEntryRow } from '../db/schema/ledger.ts';
import { inTransaction } from '../db/transaction.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { GENESIS_HASH, sha256Hex } from '../domain/hashing.ts';
import { trimmed } from '../domain/input.ts';
import { type PageInput, readPage } from '../domain/paging.ts';
import { makeId } from '../domain/record-numbers.ts';
import { type AssetBalance, type AssetHolders, balanceReader, captureAllAssets, captureAssets } from './balances.ts';

/** The business event behind a batch of entries, and the number of the record that it is about. */
interface LedgerCause {
  eventType: string;
  referenceNo?: string;
}

type HashedColumns = Omit<AssetLedgerEntryRow, 'id' | 'entry_hash'>;

/** The names and types of these ten fields are a file format: every stored chain was hashed with them. */
export function ledgerEntryHash(entry: HashedColumns): string {
  // The keys stand in sorted order and no value is absent, so this is canonical JSON at a fraction of its cost.
  const canonical = JSON.stringify({
    assetType: entry.asset_type,
    balanceAfter: entry.balance_after,
    batchNo: entry.batch_no,
    createdAt: entry.created_at,
    delta: entry.delta,
    eventType: entry.event_type,
    fundAccount: entry.fund_account,
    previousHash: entry.previous_hash,
    referenceNo: entry.reference_no,
    stockCode: entry.stock_code,
  });
  return sha256Hex(canonical);
}

const lastEntry = ({ db }: ExchangeContext) =>
  queryOne<{ entry_hash: string }>(db, 'SELECT entry_hash FROM asset_ledger_entries ORDER BY id DESC LIMIT 1');

function appendAssetLedgerEntry({ db }: ExchangeContext, columns: HashedColumns): string {
  const entryHash = ledgerEntryHash(columns);
  insertRow<AssetLedgerEntryRow>(db, 'asset_ledger_entries', { ...columns, entry_hash: entryHash });
  return entryHash;
}

function recordBatch(exchange: ExchangeContext, batchNo: string, before: readonly AssetBalance[], cause: LedgerCause) {
  const createdAt = nowIso();
  const balanceOf = balanceReader(exchange);
  const moved = before
    .map((asset) => ({ asset, after: balanceOf(asset) }))
    .filter(({ asset, after }) => after !== asset.balance);
  let head = lastEntry(exchange)?.entry_hash ?? GENESIS_HASH;
  for (const { asset, after } of moved) {
    head = appendAssetLedgerEntry(exchange, {
      batch_no: batchNo,
      event_type: cause.eventType,
      reference_no: cause.referenceNo ?? '',
      fund_account: asset.fundAccount,
      stock_code: asset.stockCode,
      asset_type: asset.assetType,
      delta: after - asset.balance,
      balance_after: after,
      previous_hash: head,
      created_at: createdAt,
    });
  }
  return { batchNo, count: moved.length };
}

/** Writes one entry for each balance of the snapshot that has moved since. */
export function recordAssetChanges(exchange: ExchangeContext, snapshot: readonly AssetBalance[], cause: LedgerCause) {
  return recordBatch(exchange, makeId('L'), snapshot, cause);
}

/**
 * Runs a change of balances and writes what it moved to the ledger, inside the caller's transaction.
 * A holder that is not named here gets no entry, and the audit will report it.
 */
export function withLedger<Result>(
  exchange: ExchangeContext,
  { accounts, positions, ...cause }: LedgerCause & AssetHolders,
  change: () => Result,
): Result {
  const snapshot = captureAssets(exchange, { accounts, positions });
  const result = change();
  recordAssetChanges(exchange, snapshot, cause);
  return result;
}

/** Opens the ledger of a database that held balances before it had one. */
export function initializeLedgerBaseline(exchange: ExchangeContext): void {
  if (lastEntry(exchange)) return;
  inTransaction(exchange.db, () => {
    const fromNothing = captureAllAssets(exchange).map((asset) => ({ ...asset, balance: 0 }));
    const cause = { eventType: 'MIGRATION_BASELINE', referenceNo: 'existing-database' };
    recordBatch(exchange, makeId('LBASE'), fromNothing, cause);
  });
}

/** What one business event wrote to one account, in chain order. */
export function entriesOfEvent({ db }: ExchangeContext, fundAccount: string, eventType: string, referenceNo: string) {
  return queryAll<AssetLedgerEntryRow>(
    db,
    'SELECT * FROM asset_ledger_entries WHERE event_type = ? AND reference_no = ? AND fund_account = ? ORDER BY id',
    eventType,
    referenceNo,
    fundAccount,
  );
}

export function listAssetLedger(
  { db }: ExchangeContext,
  input: PageInput & Input<'fundAccount' | 'referenceNo'> = {},
): AssetLedgerEntryRow[] {
  return queryList(db, {
    select: 'SELECT * FROM asset_ledger_entries',
    filter: new Filter()
      .equals('fund_account', trimmed(input.fundAccount))
      .equals('reference_no', trimmed(input.referenceNo)),
    orderBy: 'id DESC',
    page: readPage(input, 200, 1000),
  });
}
