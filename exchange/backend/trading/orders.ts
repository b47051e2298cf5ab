import { moveCash } from '../accounts/accounts.ts';
import { moveGoods } from '../accounts/positions.ts';
import { queryAll, queryNumber, queryOne, updateRows } from '../db/query.ts';
import type { AccountRow } from '../db/schema/accounts.ts';
import type { EntrustRow } from '../db/schema/trading.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { textOf } from '../domain/input.ts';
import { sumOf } from '../domain/money.ts';
import { IS_ACTIVE, SELECT_ENTRUSTS } from './queries.ts';
import type { Entrust } from './views.ts';

export const ENTRUST_STATUS = { listed: 2, cancelledAfterFill: 5, cancelled: 6, partlyFilled: 7, filled: 8 } as const;

export function getEntrust({ db }: ExchangeContext, entrustNo: unknown): Entrust {
  const number = textOf(entrustNo);
  const order = queryOne<Entrust>(db, `${SELECT_ENTRUSTS} WHERE e.entrust_no = ?`, number);
  invariant(order, 'ENTRUST_NOT_FOUND', `委托 ${number} 不存在`, 404);
  return order;
}

/** Oldest first. */
export function activeEntrustsOf({ db }: ExchangeContext, fundAccount: string): Entrust[] {
  const sql = `${SELECT_ENTRUSTS} WHERE e.fund_account = ? AND ${IS_ACTIVE} ORDER BY e.created_at, e.entrust_no`;
  return queryAll(db, sql, fundAccount);
}

export function updateEntrust({ db }: ExchangeContext, entrustNo: string, changes: Partial<EntrustRow>): void {
  updateRows<EntrustRow>(db, 'entrusts', changes, { entrust_no: entrustNo });
}

/** The position that an order draws on or adds to. */
export const positionOf = (order: EntrustRow) => ({ fundAccount: order.fund_account, stockCode: order.stock_code });

/** The cash and the goods that active orders hold frozen. */
export function frozenBy(orders: readonly EntrustRow[]): { cash: number; goods: number } {
  return {
    cash: sumOf(orders, (order) => (order.side === 'BUY' ? order.reserved_cash : 0)),
    goods: sumOf(orders, (order) => (order.side === 'SELL' ? order.remaining_amount : 0)),
  };
}

/** The minimum fee is charged per fill, so a reserve can run short; the owner's available cash then pays the rest. */
export function drawOnReserve(owner: AccountRow, order: EntrustRow, cost: number) {
  const fromReserve = Math.min(order.reserved_cash, cost);
  const fromAvailable = cost - fromReserve;
  const covered = owner.cash_frozen >= fromReserve && owner.cash_available >= fromAvailable;
  return { fromReserve, fromAvailable, covered };
}

/** Gives back the cash that a BUY listing still holds. The caller records the change in the ledger. */
export function releaseResidualBuyReserve(exchange: ExchangeContext, entrustNo: string, fundAccount: string): void {
  const residue = queryNumber(exchange.db, 'SELECT reserved_cash FROM entrusts WHERE entrust_no = ?', entrustNo);
  if (residue <= 0) return;
  moveCash(exchange, fundAccount, { available: residue, frozen: -residue });
  updateEntrust(exchange, entrustNo, { reserved_cash: 0 });
}

/** Takes an active order off the book and gives back what it froze. The caller records the change in the ledger. */
export function withdrawEntrust(exchange: ExchangeContext, order: EntrustRow, at = nowIso()): void {
  if (order.side === 'BUY') releaseResidualBuyReserve(exchange, order.entrust_no, order.fund_account);
  else moveGoods(exchange, positionOf(order), { available: order.remaining_amount, frozen: -order.remaining_amount });

  updateEntrust(exchange, order.entrust_no, {
    remaining_amount: 0,
    entrust_status: order.business_amount > 0 ? ENTRUST_STATUS.cancelledAfterFill : ENTRUST_STATUS.cancelled,
    updated_at: at,
  });
}
