import { queryAll, queryRow } from '../../db/query.ts';
import type { AccountRow } from '../../db/schema/accounts.ts';
import type { ExchangeContext } from '../../domain/context.ts';
import { sumOf } from '../../domain/money.ts';

export interface StatementPosition {
  stock_code: string;
  otc_name: string;
  current_amount: number;
  enable_amount: number;
  frozen_amount: number;
  unreceive_amount: number;
  cost_price: number;
  settlement_price: number;
  market_value: number;
}

/** An account's day, in minor units. It is stored and hashed, so its field names are a file format. */
export type StatementPayload = ReturnType<typeof buildSettlementAccountPayload>;

interface SideTotals {
  count: number;
  amount: number;
  balance: number;
  fee: number;
}

const SELECT_POSITIONS = `
  SELECT p.stock_code, i.otc_name, p.current_amount, p.enable_amount, p.frozen_amount, p.unreceive_amount,
    p.cost_price, i.last_price AS settlement_price, p.current_amount * i.last_price AS market_value
  FROM positions p
  JOIN instruments i ON i.stock_code = p.stock_code
  WHERE p.fund_account = ? AND p.current_amount > 0
  ORDER BY p.stock_code`;

const selectSideTotals = (party: 'buyer' | 'seller') => `
  SELECT COUNT(*) AS count, COALESCE(SUM(business_amount), 0) AS amount,
    COALESCE(SUM(business_balance), 0) AS balance, COALESCE(SUM(${party}_fee), 0) AS fee
  FROM trades WHERE init_date = ? AND ${party}_account = ?`;

/** A number of a stored payload, which tampering may have replaced by anything. What is no amount counts as 0. */
export function storedNumber(value: unknown): number {
  const number = typeof value === 'object' ? 0 : Number(value);
  return Math.abs(number) <= Number.MAX_SAFE_INTEGER ? number : 0;
}

/** Also adds up the positions of a stored payload, so it relies on no entry being whole. */
export const positionTotals = (positions: readonly (Partial<StatementPosition> | null)[]) => ({
  position_count: positions.length,
  position_amount: sumOf(positions, (position) => storedNumber(position?.current_amount)),
  position_market_value: sumOf(positions, (position) => storedNumber(position?.market_value)),
});

export function buildSettlementAccountPayload({ db }: ExchangeContext, member: AccountRow, businessDate: string) {
  const { fund_account, user_name, cash_available, cash_frozen } = member;
  const bought = queryRow<SideTotals>(db, selectSideTotals('buyer'), businessDate, fund_account);
  const sold = queryRow<SideTotals>(db, selectSideTotals('seller'), businessDate, fund_account);
  const positions = queryAll<StatementPosition>(db, SELECT_POSITIONS, fund_account);
  const held = positionTotals(positions);
  const totalCash = cash_available + cash_frozen;
  return {
    account: { fund_account, user_name, cash_available, cash_frozen, total_cash: totalCash },
    trading: {
      buy_trade_count: bought.count,
      buy_amount: bought.amount,
      buy_balance: bought.balance,
      buyer_fee: bought.fee,
      sell_trade_count: sold.count,
      sell_amount: sold.amount,
      sell_balance: sold.balance,
      seller_fee: sold.fee,
    },
    positions,
    totals: { ...held, total_asset: totalCash + held.position_market_value },
  };
}

type Figures = StatementPayload['account'] & StatementPayload['trading'] & StatementPayload['totals'];

/** The name of any number in a payload; no two of its parts use the same one. */
export type Figure = Exclude<keyof Figures, 'fund_account' | 'user_name'>;

/** Reads one number of a stored payload, which tampering may have left in any shape. What is missing counts as 0. */
export function figureOf(payload: Partial<StatementPayload> | null, name: Figure): number {
  const figures: Partial<Figures> = { ...payload?.account, ...payload?.trading, ...payload?.totals };
  return storedNumber(figures[name]);
}
