import { ACTIVE_STATUSES } from '../domain/statuses.ts';

/** Orders, as `e`, with their instrument's name. */
export const SELECT_ENTRUSTS = `
  SELECT e.*, i.otc_name FROM entrusts e JOIN instruments i ON i.stock_code = e.stock_code`;

/** Trades, as `t`, with their instrument's name. */
export const SELECT_TRADES = `
  SELECT t.*, i.otc_name FROM trades t JOIN instruments i ON i.stock_code = t.stock_code`;

/** The condition that an order `e` is on the book. */
export const IS_ACTIVE = `e.entrust_status IN (${ACTIVE_STATUSES.join(', ')}) AND e.remaining_amount > 0`;
