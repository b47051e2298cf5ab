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

const holderKey = ({ fundAccount, stockCode }: PositionKey) => JSON.stringify([fundAccount, stockCode.toUpperCase()]);

function holderBalances({ db }: ExchangeContext, { fundAccount, stockCode, assetType }: Asset): Balances {
  const row = isCashAsset(assetType)
    ? queryOne<Balances>(db, CASH_BALANCES, fundAccount)
    : queryOne<Balances>(db, POSITION_BALANCES, fundAccount, stockCode);
  return row ?? {};
}

/** Reads current balances with one query for each account or position. It must not be kept across a write. */
export function balanceReader(exchange: ExchangeContext): (asset: Asset) => number {
  const holders = new Map<string, Balances>();
  return (asset) => {
    const key = holderKey(asset);
    const balances = holders.get(key) ?? holderBalances(exchange, asset);
    holders.set(key, balances);
    return balances[asset.assetType] ?? 0;
  };
}

/** The holders' balances as they are now, cash before goods. The ledger is written in this order. */
export function captureAssets(
  exchange: ExchangeContext,
  { accounts = [], positions = [] }: AssetHolders = {},
): AssetBalance[] {
  const distinctAccounts = [...new Set(accounts.filter(Boolean))];
  const namedPositions = positions.filter(({ fundAccount, stockCode }) => fundAccount && stockCode);
  const distinctPositions = [...new Map(namedPositions.map((position) => [holderKey(position), position])).values()];

  const cash = distinctAccounts.flatMap((fundAccount) =>
    CASH_ASSETS.map((assetType) => ({ fundAccount, stockCode: '', assetType })),
  );
  const goods = distinctPositions.flatMap(({ fundAccount, stockCode }) =>
    POSITION_ASSETS.map((assetType) => ({ fundAccount, stockCode, assetType })),
  );
  const balanceOf = balanceReader(exchange);
  return [...cash, ...goods].map((asset) => ({ ...asset, balance: balanceOf(asset) }));
}

export function captureAllAssets(exchange: ExchangeContext): AssetBalance[] {
  const accounts = queryAll<{ id: string }>(exchange.db, 'SELECT fund_account AS id FROM accounts ORDER BY 1');
  const positions = queryAll<PositionKey>(
    exchange.db,
    'SELECT fund_account AS fundAccount, stock_code AS stockCode FROM positions ORDER BY fund_account, stock_code',
  );
  return captureAssets(exchange, { accounts: accounts.map(({ id }) => id), positions });
}
