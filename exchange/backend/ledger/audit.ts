import { groupBy } from '../../shared/lists.ts';
import { queryOne } from '../db/query.ts';
import type { AssetLedgerEntryRow, AssetType } from '../db/schema/ledger.ts';
import { inSavepoint } from '../db/transaction.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { GENESIS_HASH } from '../domain/hashing.ts';
import { ledgerEntryHash } from './asset-ledger.ts';
import { captureAllAssets } from './balances.ts';
import { assetKey, replayLedger } from './replay.ts';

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

/** Replays the whole chain and compares where it ends with the accounts and positions. Bad data never fails it. */
export function ledgerAudit(exchange: ExchangeContext): LedgerAudit {
  return inSavepoint(exchange.db, 'ledger_audit', () => {
    const { balances, entryCount, headHash, issues } = replayLedger(exchange);
    for (const asset of captureAllAssets(exchange)) {
      if (asset.balance === (balances.get(assetKey(asset)) ?? 0)) continue;
      issues.push(`流水余额与账本不一致：${asset.fundAccount}/${asset.stockCode || '现金'}/${asset.assetType}`);
    }
    return { ok: issues.length === 0, issues, entryCount, headHash };
  });
}
