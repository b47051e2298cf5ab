import { execute, queryAll, queryOne, upsertRow } from '../db/query.ts';
import type { AccountRow } from '../db/schema/accounts.ts';
import { inTransaction } from '../db/transaction.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { isOneOf, textOf, trimmed, upperCased } from '../domain/input.ts';
import { toMinorUnits, withinRange } from '../domain/money.ts';
import type { Side } from '../domain/sides.ts';
import { ACCOUNT_TRADING_STATUSES, type AccountTradingStatus } from '../domain/statuses.ts';
import { withLedger } from '../ledger/asset-ledger.ts';

const ALLOWED_SIDES: Record<AccountTradingStatus, readonly Side[]> = {
  ACTIVE: ['BUY', 'SELL'],
  BUY_ONLY: ['BUY'],
  SELL_ONLY: ['SELL'],
  SUSPENDED: [],
};

export const statusAllows = (status: AccountTradingStatus, side: Side): boolean => ALLOWED_SIDES[status].includes(side);

const findAccount = ({ db }: ExchangeContext, fundAccount: string): AccountRow | undefined =>
  queryOne(db, 'SELECT * FROM accounts WHERE fund_account = ?', fundAccount);

export const allAccounts = ({ db }: ExchangeContext): AccountRow[] =>
  queryAll(db, 'SELECT * FROM accounts ORDER BY fund_account');

/** The account of exactly this id: it is neither trimmed nor resolved. */
export function account(exchange: ExchangeContext, fundAccount: unknown): AccountRow {
  const id = textOf(fundAccount);
  const row = findAccount(exchange, id);
  invariant(row, 'ACCOUNT_NOT_FOUND', `资金账号 ${id} 不存在`, 404);
  return row;
}

/** Takes an account id or a platform user id. A text that is neither comes back, for `account` to refuse by name. */
export function resolveFundAccount(exchange: ExchangeContext, identifier: unknown): string {
  const id = trimmed(identifier);
  if (!id || findAccount(exchange, id)) return id;
  const sql = 'SELECT fund_account FROM customer_profiles WHERE user_id = ?';
  return queryOne<{ fund_account: string }>(exchange.db, sql, id)?.fund_account ?? id;
}

/** The existing account behind an account id or a platform user id. */
export const resolvedAccount = (exchange: ExchangeContext, identifier: unknown): AccountRow =>
  account(exchange, resolveFundAccount(exchange, identifier));

/** The account filter of a list: empty for every account, otherwise the id of one that exists. */
export function optionalAccount(exchange: ExchangeContext, fundAccount: unknown): string {
  const id = trimmed(fundAccount);
  return id && account(exchange, id).fund_account;
}

export function normalizeAccountTradingStatus(value: unknown): AccountTradingStatus {
  const status = upperCased(value);
  invariant(
    isOneOf(ACCOUNT_TRADING_STATUSES, status),
    'INVALID_ACCOUNT_TRADING_STATUS',
    '账户交易状态必须为 ACTIVE、BUY_ONLY、SELL_ONLY 或 SUSPENDED',
  );
  return status;
}

export function ensureAccountCanTrade(
  exchange: ExchangeContext,
  holder: AccountRow | string,
  requestedSide: string,
): AccountRow {
  const row = typeof holder === 'string' ? account(exchange, holder) : holder;
  const side = requestedSide.toUpperCase();
  invariant(side === 'BUY' || side === 'SELL', 'INVALID_SIDE', '账户交易方向无效');

  const { fund_account, trading_status, status_reason } = row;
  invariant(
    statusAllows(trading_status, side),
    'ACCOUNT_TRADING_RESTRICTED',
    `账户 ${fund_account} 当前状态 ${trading_status}，${side === 'BUY' ? '不允许买入' : '不允许卖出'}`,
    409,
    { fund_account, trading_status, requested_side: side, reason: status_reason },
  );
  return row;
}

/** Adds signed amounts to an account's cash. Call it inside `withLedger`. */
export function moveCash(exchange: ExchangeContext, fundAccount: string, { available = 0, frozen = 0 }): void {
  const credit = available + frozen;
  if (credit > 0) {
    // Frozen cash counts too, so that releasing it can never be refused.
    const { cash_available, cash_frozen } = account(exchange, fundAccount);
    withinRange(cash_available + cash_frozen + credit, '账户资金');
  }
  execute(
    exchange.db,
    'UPDATE accounts SET cash_available = cash_available + ?, cash_frozen = cash_frozen + ? WHERE fund_account = ?',
    available,
    frozen,
    fundAccount,
  );
}

/** Opens an account or resets one. A reset zeroes frozen cash, so callers first rule out live buy orders. */
export function createAccount(
  exchange: ExchangeContext,
  { fundAccount, userName, balance = '0.00' }: Input<'fundAccount' | 'userName' | 'balance'>,
): AccountRow {
  const { db } = exchange;
  const id = trimmed(fundAccount);
  invariant(id, 'MISSING_ACCOUNT', '资金账号不能为空');
  const cash = toMinorUnits(balance, 'balance');
  const name = textOf(userName || id);
  const now = nowIso();

  return inTransaction(db, () =>
    withLedger(exchange, { eventType: 'ACCOUNT_ADJUSTMENT', referenceNo: id, accounts: [id] }, () => {
      upsertRow<AccountRow>(
        db,
        'accounts',
        { fund_account: id, user_name: name, cash_available: cash, cash_frozen: 0, created_at: now },
        { key: ['fund_account'], keep: ['created_at'] },
      );
      execute(
        db,
        `INSERT OR IGNORE INTO customer_profiles (fund_account, user_id, person_name, created_at, updated_at)
         VALUES (?, ?, ?, ?, ?)`,
        id,
        id,
        name,
        now,
        now,
      );
      return account(exchange, id);
    }),
  );
}
