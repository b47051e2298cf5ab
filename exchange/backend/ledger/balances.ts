/*
 * Reads cash and position balances and hands them out by asset type. A holder without a stock code
 * is read from its account row and one with a stock code from its position row; both queries name
 * their columns after the asset types, so a row can be indexed by type directly. The capture
 * functions return flat snapshots, one element per holder and type, while the reader answers for
 * one asset at a time and remembers the last holder. Nothing here writes.
 */
import { queryAll, queryOne } from '../db/query.ts';
import type { AssetType } from '../db/schema/ledger.ts';
import type { ExchangeContext } from '../domain/context.ts';

export interface PositionKey {
  fundAccount: string;
  stockCode: string;
}

/** One balance of an account or a position. The stock code is empty for cash. */
export interface Asset extends PositionKey {
  assetType: AssetType;
}

export interface AssetBalance extends Asset {
  balance: number;
}

/** The accounts whose cash, and the positions whose goods, a command may change. */
export interface AssetHolders {
  accounts?: readonly string[];
  positions?: readonly PositionKey[];
}

/**
 * Partial, since a cash row has no position types and a missing holder yields an empty object.
 * Readers take an absent type as 0.
 */
type Balances = Partial<Record<AssetType, number>>;

const CASH_ASSETS: readonly AssetType[] = ['CASH_AVAILABLE', 'CASH_FROZEN'];
const POSITION_ASSETS: readonly AssetType[] = [
  'POSITION_CURRENT',
  'POSITION_AVAILABLE',
  'POSITION_FROZEN',
  'POSITION_UNRECEIVED',
];

const CASH_BALANCES = `
  SELECT cash_available AS CASH_AVAILABLE, cash_frozen AS CASH_FROZEN FROM accounts WHERE fund_account = ?`;
const POSITION_BALANCES = `
  SELECT current_amount AS POSITION_CURRENT, enable_amount AS POSITION_AVAILABLE,
    frozen_amount AS POSITION_FROZEN, unreceive_amount AS POSITION_UNRECEIVED
  FROM positions WHERE fund_account = ? AND stock_code = ? COLLATE NOCASE`;

export const isCashAsset = (assetType: AssetType): boolean => CASH_ASSETS.includes(assetType);

/**
 * JSON keeps the two parts apart: joined bare, "A1" with "2" and "A" with "12" would collide. Only
 * the stock code ignores case, as in the position query.
 */
const holderKey = ({ fundAccount, stockCode }: PositionKey) => JSON.stringify([fundAccount, stockCode.toUpperCase()]);

function holderBalances({ db }: ExchangeContext, { fundAccount, stockCode }: PositionKey): Balances {
  const row = stockCode
    ? queryOne<Balances>(db, POSITION_BALANCES, fundAccount, stockCode)
    : queryOne<Balances>(db, CASH_BALANCES, fundAccount);
  return row ?? {};
}

/** Reads current balances, with one query for a run of assets of one holder. It must not be kept across a write. */
export function balanceReader(exchange: ExchangeContext): (asset: Asset) => number {
  let holder: PositionKey | undefined;
  let balances: Balances = {};
  return (asset) => {
    // One holder is remembered, so assets that alternate between two holders cost a query each
    // time.
    if (asset.fundAccount !== holder?.fundAccount || asset.stockCode !== holder.stockCode) {
      holder = asset;
      balances = holderBalances(exchange, holder);
    }
    return balances[asset.assetType] ?? 0;
  };
}

function assetsOf(exchange: ExchangeContext, { fundAccount, stockCode }: PositionKey): AssetBalance[] {
  const balances = holderBalances(exchange, { fundAccount, stockCode });
  const assetTypes = stockCode ? POSITION_ASSETS : CASH_ASSETS;
  return assetTypes.map((assetType) => ({ fundAccount, stockCode, assetType, balance: balances[assetType] ?? 0 }));
}

/** The holders' balances as they are now, cash before goods. The ledger is written in this order. */
export function captureAssets(
  exchange: ExchangeContext,
  { accounts = [], positions = [] }: AssetHolders = {},
): AssetBalance[] {
  const cash = [...new Set(accounts.filter(Boolean))].map((fundAccount) => ({ fundAccount, stockCode: '' }));
  const namedPositions = positions.filter(({ fundAccount, stockCode }) => fundAccount && stockCode);
  // A Map keeps the first place but the last value of a key, so "jade" followed by "JADE" gives
  // one holder, spelled "JADE".
  const goods = new Map(namedPositions.map((position) => [holderKey(position), position])).values();
  return [...cash, ...goods].flatMap((holder) => assetsOf(exchange, holder));
}

export function captureAllAssets(exchange: ExchangeContext): AssetBalance[] {
  const accounts = queryAll<{ id: string }>(exchange.db, 'SELECT fund_account AS id FROM accounts ORDER BY 1');
  const positions = queryAll<PositionKey>(
    exchange.db,
    'SELECT fund_account AS fundAccount, stock_code AS stockCode FROM positions ORDER BY fund_account, stock_code',
  );
  return captureAssets(exchange, { accounts: accounts.map(({ id }) => id), positions });
}
