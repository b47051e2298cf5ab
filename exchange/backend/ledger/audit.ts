import { groupBy } from '../../shared/lists.ts';
import { keptUntilWrite } from '../db/kept-read.ts';
import { queryAll, queryOne } from '../db/query.ts';
import type { AssetLedgerEntryRow, AssetType } from '../db/schema/ledger.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { GENESIS_HASH } from '../domain/hashing.ts';
import { ledgerEntryHash } from './asset-ledger.ts';
import { captureAllAssets } from './balances.ts';

export interface LedgerAudit {
  ok: boolean;
  issues: string[];
  entryCount: number;
  headHash: string;
}

/** A ledger entry as receipts show it, with both of its checks made afresh. */
export interface LedgerEvidence {
  ledger_id: number;
  asset_type: AssetType;
  /** Empty for cash. */
  stock_code: string;
  delta: number;
  balance_after: number;
  previous_hash: string;
  entry_hash: string;
  hash_valid: boolean;
  previous_link_valid: boolean;
  created_at: string;
}

const AUDIT_CHUNK = 500;

const assetKey = (fundAccount: string, stockCode: string, assetType: AssetType) =>
  JSON.stringify([fundAccount, stockCode, assetType]);

/** Rechecks one entry. Its link is to the entry before it in the whole ledger, whichever account that belongs to. */
export function checkLedgerEntry({ db }: ExchangeContext, entry: AssetLedgerEntryRow) {
  const predecessor = queryOne<{ entry_hash: string }>(
    db,
    'SELECT entry_hash FROM asset_ledger_entries WHERE id < ? ORDER BY id DESC LIMIT 1',
    entry.id,
  );
  return {
    hashValid: ledgerEntryHash(entry) === entry.entry_hash,
    linkValid: entry.previous_hash === (predecessor?.entry_hash ?? GENESIS_HASH),
  };
}

export function ledgerEvidence(exchange: ExchangeContext, entry: AssetLedgerEntryRow): LedgerEvidence {
  const { hashValid, linkValid } = checkLedgerEntry(exchange, entry);
  return {
    ledger_id: entry.id,
    asset_type: entry.asset_type,
    stock_code: entry.stock_code,
    delta: entry.delta,
    balance_after: entry.balance_after,
    previous_hash: entry.previous_hash,
    entry_hash: entry.entry_hash,
    hash_valid: hashValid,
    previous_link_valid: linkValid,
    created_at: entry.created_at,
  };
}

export const isIntact = (entries: readonly Pick<LedgerEvidence, 'hash_valid' | 'previous_link_valid'>[]): boolean =>
  entries.every((entry) => entry.hash_valid && entry.previous_link_valid);

/** For the views that show entries of several business events, so that each entry names its own. */
export function evidenceWithCause(exchange: ExchangeContext, entry: AssetLedgerEntryRow) {
  const { ledger_id, ...evidence } = ledgerEvidence(exchange, entry);
  const { batch_no, event_type, reference_no } = entry;
  return { ledger_id, batch_no, event_type, reference_no, ...evidence };
}

type EventEntry = Omit<ReturnType<typeof evidenceWithCause>, 'stock_code'>;

/** Rechecked entries, grouped by the business event that wrote them. */
export function ledgerEvents<Entry extends EventEntry>(entries: readonly Entry[]) {
  const events = groupBy(entries, (entry) => JSON.stringify([entry.batch_no, entry.event_type, entry.reference_no]));
  return [...events.values()].map((event) => {
    const [{ batch_no, event_type, reference_no, created_at }] = event;
    return { batch_no, event_type, reference_no, created_at, entries: [...event], hash_valid: isIntact(event) };
  });
}

/** Every entry, oldest first, a chunk at a time: the whole ledger need not fit into the engine's heap. */
function* wholeLedger({ db }: ExchangeContext): Generator<AssetLedgerEntryRow> {
  const sql = `SELECT * FROM asset_ledger_entries WHERE id > ? ORDER BY id LIMIT ${AUDIT_CHUNK}`;
  let chunk = queryAll<AssetLedgerEntryRow>(db, sql, Number.MIN_SAFE_INTEGER);
  while (chunk.length > 0) {
    yield* chunk;
    chunk = queryAll<AssetLedgerEntryRow>(db, sql, chunk.at(-1)?.id);
  }
}

function replayLedger(exchange: ExchangeContext): LedgerAudit {
  const issues: string[] = [];
  const replayed = new Map<string, number>();
  let headHash = GENESIS_HASH;
  let entryCount = 0;

  for (const entry of wholeLedger(exchange)) {
    const key = assetKey(entry.fund_account, entry.stock_code, entry.asset_type);
    const balance = (replayed.get(key) ?? 0) + entry.delta;
    if (entry.previous_hash !== headHash) issues.push(`流水 #${entry.id} 前序哈希不一致`);
    if (ledgerEntryHash(entry) !== entry.entry_hash) issues.push(`流水 #${entry.id} 内容哈希不一致`);
    if (balance !== entry.balance_after) issues.push(`流水 #${entry.id} 余额衔接不一致`);
    replayed.set(key, balance);
    headHash = entry.entry_hash;
    entryCount++;
  }

  for (const { fundAccount, stockCode, assetType, balance } of captureAllAssets(exchange)) {
    if (balance !== (replayed.get(assetKey(fundAccount, stockCode, assetType)) ?? 0)) {
      issues.push(`流水余额与账本不一致：${fundAccount}/${stockCode || '现金'}/${assetType}`);
    }
  }
  return { ok: issues.length === 0, issues, entryCount, headHash };
}

/** Replays the whole chain and compares where it ends with the accounts and positions. Bad data never fails it. */
export const ledgerAudit = keptUntilWrite(replayLedger);
