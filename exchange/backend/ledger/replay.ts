import { checkRows, type RowCheck } from '../db/proven-rows.ts';
import { queryAll, queryNumber, queryOne } from '../db/query.ts';
import type { AssetLedgerEntryRow } from '../db/schema/ledger.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { GENESIS_HASH } from '../domain/hashing.ts';
import { ledgerEntryHash } from './asset-ledger.ts';
import type { Asset } from './balances.ts';

export interface Replay {
  issues: string[];
  /** Where the entries leave each balance, by `assetKey`. */
  balances: Map<string, number>;
  entryCount: number;
  headHash: string;
}

const CHUNK = 500;

export const assetKey = ({ fundAccount, stockCode, assetType }: Asset) =>
  JSON.stringify([fundAccount, stockCode, assetType]);

const keyOf = ({ fund_account, stock_code, asset_type }: AssetLedgerEntryRow) =>
  assetKey({ fundAccount: fund_account, stockCode: stock_code, assetType: asset_type });

/** Every entry, oldest first, a chunk at a time: the whole ledger need not fit into the engine's heap. */
function* wholeLedger({ db }: ExchangeContext): Generator<AssetLedgerEntryRow> {
  // Chunks are told apart by their place: a script rounds large numbers, and would read some entries for ever.
  const sql = 'SELECT * FROM asset_ledger_entries WHERE id > ? ORDER BY id LIMIT ? OFFSET ?';
  let chunk: AssetLedgerEntryRow[];
  let offset = 0;
  do {
    chunk = queryAll(db, sql, Number.MIN_SAFE_INTEGER, CHUNK, offset);
    yield* chunk;
    offset += CHUNK;
  } while (chunk.length === CHUNK);
}

const hasValidHash = (entry: AssetLedgerEntryRow) => ledgerEntryHash(entry) === entry.entry_hash;

/** Adds every entry up and names each fault. Hashing them all takes seconds for a long ledger. */
export function replayEveryEntry(exchange: ExchangeContext, isIntact = hasValidHash): Replay {
  const replay: Replay = { issues: [], balances: new Map(), entryCount: 0, headHash: GENESIS_HASH };
  const { issues, balances } = replay;
  for (const entry of wholeLedger(exchange)) {
    const key = keyOf(entry);
    const balance = (balances.get(key) ?? 0) + entry.delta;
    if (entry.previous_hash !== replay.headHash) issues.push(`流水 #${entry.id} 前序哈希不一致`);
    if (!isIntact(entry)) issues.push(`流水 #${entry.id} 内容哈希不一致`);
    if (balance !== entry.balance_after) issues.push(`流水 #${entry.id} 余额衔接不一致`);
    balances.set(key, balance);
    replay.headHash = entry.entry_hash;
    replay.entryCount++;
  }
  return replay;
}

const ENTRY_HASHES: RowCheck<AssetLedgerEntryRow, 'id'> = {
  table: 'asset_ledger_entries',
  key: 'id',
  // Only among such numbers do SQL and a script order and add alike.
  passes: (entry) =>
    entry.id > 0 && [entry.id, entry.delta, entry.balance_after].every(Number.isSafeInteger) && hasValidHash(entry),
};

const ASSET = 'fund_account, stock_code, asset_type';

/** Finds an entry that does not continue the one before it, in the whole ledger or of its asset. */
const misplacedEntry = (entries: string) => `
  SELECT 1 FROM ${entries} entry
  WHERE previous_hash IS NOT COALESCE(
    (SELECT entry_hash FROM ${entries} WHERE id < entry.id ORDER BY id DESC LIMIT 1), '${GENESIS_HASH}'
  ) OR balance_after - delta IS NOT COALESCE((
    SELECT balance_after FROM ${entries}
    WHERE fund_account IS entry.fund_account AND stock_code IS entry.stock_code AND asset_type IS entry.asset_type
      AND id < entry.id
    ORDER BY id DESC LIMIT 1
  ), 0)
  LIMIT 1`;

/** The same replay by SQL, at a fraction of the time, of a ledger whose entries are proven and have no other fault. */
function replaySoundLedger({ db }: ExchangeContext, entries: string): Replay | undefined {
  db.exec(`CREATE INDEX IF NOT EXISTS temp.proven_balances ON ${entries} (${ASSET}, id, balance_after)`);
  if (queryOne(db, misplacedEntry(entries))) return undefined;

  const lastEntries = `SELECT ${ASSET}, balance_after, MAX(id) FROM ${entries} GROUP BY ${ASSET}`;
  const last = queryAll<AssetLedgerEntryRow>(db, lastEntries);
  const balances = new Map(last.map((entry) => [keyOf(entry), entry.balance_after]));
  // To a script, two texts that are not valid UTF-8 may be the same.
  if (balances.size < last.length) return undefined;
  const head = queryOne<AssetLedgerEntryRow>(db, `SELECT entry_hash FROM ${entries} ORDER BY id DESC LIMIT 1`);
  const entryCount = queryNumber(db, `SELECT COUNT(*) FROM ${entries}`);
  return { issues: [], balances, entryCount, headHash: head?.entry_hash ?? GENESIS_HASH };
}

/** Hashes only what has changed. It runs in a savepoint, so that no entry changes between its check and its replay. */
export function replayLedger(exchange: ExchangeContext): Replay {
  const checked = checkRows(exchange.db, ENTRY_HASHES);
  if (!checked) return replayEveryEntry(exchange);
  const failed = new Set(checked.failed);
  const isProven = ({ id }: AssetLedgerEntryRow) => Number.isSafeInteger(id) && !failed.has(id);
  return (
    (failed.size === 0 && replaySoundLedger(exchange, checked.proven)) ||
    replayEveryEntry(exchange, (entry) => isProven(entry) || hasValidHash(entry))
  );
}
