/*
 * Values an account's holdings against their cost and measures how much of the total sits in the
 * largest one. The rows are read once, their values are summed, and only then is each position
 * built, because its share needs that total. The summary reuses the same `valuation` as the
 * positions.
 */
import { resolvedAccount } from '../accounts/accounts.ts';
import { queryAll } from '../db/query.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { checkedMultiply, sumOf } from '../domain/money.ts';
import { type HoldingRow, holdingQuantities, marketValue, SELECT_HOLDINGS } from './holdings.ts';

type ConcentrationLevel = 'HIGH' | 'MEDIUM' | 'BALANCED';

/**
 * An empty portfolio or a zero cost gives 0 instead of NaN or Infinity.
 */
const ratio = (part: number, whole: number) => (whole ? part / whole : 0);

/**
 * Both limits are inclusive: 0.5 is already HIGH and 0.3 already MEDIUM.
 */
function concentrationLevel(largestShare: number): ConcentrationLevel {
  if (largestShare >= 0.5) return 'HIGH';
  return largestShare >= 0.3 ? 'MEDIUM' : 'BALANCED';
}

/**
 * A cost of 1,000 and a value of 1,200 give a gain of 200 and a rate of 0.2.
 */
function valuation(cost: number, value: number) {
  return {
    cost_value: cost,
    market_value: value,
    unrealized_pnl: value - cost,
    unrealized_rate: ratio(value - cost, cost),
  };
}

function valuedPosition(row: HoldingRow, portfolioValue: number) {
  const value = marketValue(row);
  return {
    ...holdingQuantities(row),
    cost_price: row.cost_price,
    last_price: row.last_price,
    ...valuation(checkedMultiply(row.current_amount, row.cost_price, '持仓成本'), value),
    concentration: ratio(value, portfolioValue),
  };
}

/** Every holding at its last price against its cost. Amounts are fen; rates are fractions, not percentages. */
export function portfolioForAccount(exchange: ExchangeContext, input: Input<'fundAccount'>) {
  const { fund_account } = resolvedAccount(exchange, input.fundAccount);
  // Holdings with nothing current stay listed while something is frozen or still to be received,
  // at a value of 0.
  const rows = queryAll<HoldingRow>(
    exchange.db,
    `${SELECT_HOLDINGS}
     WHERE fund_account = ? AND (current_amount > 0 OR frozen_amount > 0 OR unreceive_amount > 0)
     ORDER BY current_amount * last_price DESC, positions.stock_code`,
    fund_account,
  );
  const value = sumOf(rows, marketValue);
  const positions = rows.map((row) => valuedPosition(row, value));
  const cost = sumOf(positions, (position) => position.cost_value);
  // Relies on the query's order by value, highest first; with another order this would not be the
  // largest share. No rows gives 0, which reads as BALANCED.
  const largestShare = positions[0]?.concentration ?? 0;
  return {
    fund_account,
    summary: {
      position_count: positions.length,
      total_quantity: sumOf(positions, (position) => position.current_amount),
      frozen_quantity: sumOf(positions, (position) => position.frozen_amount),
      ...valuation(cost, value),
      largest_concentration: largestShare,
      concentration_level: concentrationLevel(largestShare),
    },
    positions,
  };
}
