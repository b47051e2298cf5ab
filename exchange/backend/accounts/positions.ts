/*
 * Reads, creates, moves and overwrites the holdings of an account in an instrument. Trading
 * changes go through relative updates, while an administrator's correction replaces the whole row.
 * Both kinds of change belong inside `withLedger`; the correction opens it itself, within a
 * transaction that also covers its checks.
 */
import { execute, queryOne, queryRow, upsertRow } from '../db/query.ts';
import type { PositionRow } from '../db/schema/instruments.ts';
import { inTransaction } from '../db/transaction.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { nonNegativeInteger, toMinorUnits } from '../domain/money.ts';
import { withLedger } from '../ledger/asset-ledger.ts';
import type { PositionKey } from '../ledger/balances.ts';
import { account } from './accounts.ts';
import { instrument } from './instruments.ts';

type PositionInput = Input<'fundAccount' | 'stockCode' | 'amount' | 'costPrice'>;

/**
 * Ignores ASCII letter case in the code. The account placeholder comes first, so arguments must
 * follow that order.
 */
const ONE_POSITION = 'fund_account = ? AND stock_code = ? COLLATE NOCASE';
const SELECT_POSITION = `SELECT * FROM positions WHERE ${ONE_POSITION}`;

export const findPosition = ({ db }: ExchangeContext, fundAccount: string, stockCode: string) =>
  queryOne<PositionRow>(db, SELECT_POSITION, fundAccount, stockCode);

/** The position, created empty on first use. The code must be spelt as the instrument stores it. */
export function ensurePosition({ db }: ExchangeContext, fundAccount: string, stockCode: string): PositionRow {
  // An existing row is left untouched, so repeated calls are harmless to its quantities.
  execute(db, 'INSERT OR IGNORE INTO positions (fund_account, stock_code) VALUES (?, ?)', fundAccount, stockCode);
  return queryRow(db, SELECT_POSITION, fundAccount, stockCode);
}

/** Adds signed quantities to a position that exists. Call it inside `withLedger`. */
export function moveGoods(
  { db }: ExchangeContext,
  { fundAccount, stockCode }: PositionKey,
  { current = 0, available = 0, frozen = 0 },
): void {
  // Adds in SQL rather than writing back values read earlier. Freezing 5 of 10 passes available -5
  // and frozen 5, which turns 10/10/0 into 10/5/5. If no row matches, nothing changes and no error
  // is raised.
  execute(
    db,
    `UPDATE positions
     SET current_amount = current_amount + ?, enable_amount = enable_amount + ?, frozen_amount = frozen_amount + ?
     WHERE ${ONE_POSITION}`,
    current,
    available,
    frozen,
    fundAccount,
    stockCode,
  );
}

/**
 * Makes the full quantity available and clears the frozen, unreceived and daily figures, so the
 * caller must first rule out a frozen balance.
 */
function overwritePosition(exchange: ExchangeContext, position: PositionKey, quantity: number, costPrice: number) {
  upsertRow<PositionRow>(
    exchange.db,
    'positions',
    {
      fund_account: position.fundAccount,
      stock_code: position.stockCode,
      current_amount: quantity,
      enable_amount: quantity,
      frozen_amount: 0,
      unreceive_amount: 0,
      cost_price: costPrice,
      today_buy_amount: 0,
      today_sell_amount: 0,
    },
    { key: ['fund_account', 'stock_code'] },
  );
  return ensurePosition(exchange, position.fundAccount, position.stockCode);
}

/** The administrator's overwrite of a holding. */
export function setPosition(exchange: ExchangeContext, input: PositionInput): PositionRow {
  return inTransaction(exchange.db, () => {
    const { fund_account: fundAccount } = account(exchange, input.fundAccount);
    // Takes the stored spelling of the code for all later steps, and allows suspended instruments
    // to be corrected.
    const { stock_code: stockCode, last_price } = instrument(exchange, input.stockCode, { requireEnabled: false });
    const quantity = nonNegativeInteger(input.amount, 'INVALID_POSITION', '持仓数量必须是非负整数');
    // Only a missing or null cost falls back to the last price; a cost of 0 counts as given.
    const hasCost = input.costPrice !== undefined && input.costPrice !== null;
    const costPrice = hasCost ? toMinorUnits(input.costPrice, 'costPrice') : last_price;
    const frozen = findPosition(exchange, fundAccount, stockCode)?.frozen_amount;
    // Passes both when there is no position yet and when its frozen amount is 0. Overwriting a
    // frozen holding would lose the quantity that open orders or deliveries still rely on.
    invariant(!frozen, 'POSITION_HAS_FROZEN_BALANCE', '该持仓存在委拍或提货冻结，不能直接覆盖', 409);

    const position = { fundAccount, stockCode };
    const cause = { eventType: 'POSITION_ADJUSTMENT', referenceNo: `${fundAccount}/${stockCode}` };
    // The position is named up front, and the overwrite runs only in the callback.
    return withLedger(exchange, { ...cause, positions: [position] }, () =>
      overwritePosition(exchange, position, quantity, costPrice),
    );
  });
}
