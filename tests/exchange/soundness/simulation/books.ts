import type Database from 'better-sqlite3';

export type Side = 'BUY' | 'SELL';

/** Cash in fen, or a quantity of goods. */
export interface Balance {
  free: number;
  frozen: number;
}

export interface Holding {
  account: string;
  code: string;
}

export interface Order extends Holding {
  side: Side;
  price: number;
  remaining: number;
  reserve: number;
}

interface Trade {
  buyer: string;
  seller: string;
  code: string;
  price: number;
  quantity: number;
  returned: 0 | 1;
}

interface Pickup extends Holding {
  quantity: number;
  status: string;
}

export interface Approval {
  action: string;
  payload: { fundAccount?: string; stockCode?: string; balance?: string; amount?: number; businessDate?: string };
  status: string;
}

/** All that the model and the store must agree on. A record is known by its place in its list, oldest first. */
export interface Books {
  cash: Record<string, Balance>;
  /** By `holdingKey`. */
  goods: Record<string, Balance>;
  prices: Record<string, { last: number; close: number }>;
  orders: Order[];
  trades: Trade[];
  pickups: Pickup[];
  approvals: Approval[];
  transfers: { account: string; change: number }[];
  closedDates: string[];
}

/** New orders keep to a few instruments, so that the accounts get in each other's way. */
export const CODES = ['wuhu1', 'DDD', 'KVTC'] as const;
export const ACCOUNTS = ['DEMO1001', 'DEMOSELL1', 'DEMOSELL2', 'DEMOBUY2'] as const;

export const holdingKey = ({ account, code }: Holding) => `${account}/${code}`;

const NUMBERED = {
  orders: ['entrusts', 'entrust_no'],
  trades: ['trades', 'business_no'],
  pickups: ['pickup_applications', 'pickup_no'],
  approvals: ['admin_approval_requests', 'request_no'],
};

export type NumberedList = keyof typeof NUMBERED;

/** The number that the backend gave to the record in this place. */
export function recordNumber(database: Database.Database, list: NumberedList, place: number): string {
  const [table, column] = NUMBERED[list];
  return String(database.prepare(`SELECT ${column} FROM ${table} ORDER BY rowid LIMIT 1 OFFSET ?`).pluck().get(place));
}

/** Reads what has been committed, past the backend. */
export function readBooks(database: Database.Database): Books {
  const rows = <Row>(sql: string) => database.prepare<[], Row>(sql).all();
  const byName = <Row>(sql: string) =>
    Object.fromEntries(rows<Row & { name: string }>(sql).map(({ name, ...row }) => [name, row]));

  return {
    cash: byName<Balance>('SELECT fund_account name, cash_available free, cash_frozen frozen FROM accounts'),
    goods: byName<Balance>(`
      SELECT a.fund_account || '/' || i.stock_code name, IFNULL(enable_amount, 0) free, IFNULL(frozen_amount, 0) frozen
      FROM accounts a JOIN instruments i LEFT JOIN positions USING (fund_account, stock_code)`),
    prices: byName<Books['prices'][string]>(
      'SELECT stock_code name, last_price last, last_close_price close FROM instruments',
    ),
    orders: rows(`
      SELECT fund_account account, stock_code code, side, price, remaining_amount remaining, reserved_cash reserve
      FROM entrusts ORDER BY rowid`),
    trades: rows(`
      SELECT buyer_account buyer, seller_account seller, stock_code code, business_price price, business_amount quantity,
        (SELECT COUNT(*) FROM trade_returns r WHERE r.business_no = t.business_no) returned
      FROM trades t ORDER BY rowid`),
    pickups: rows(`
      SELECT fund_account account, stock_code code, occur_amount quantity, status
      FROM pickup_applications ORDER BY rowid`),
    approvals: rows<{ action: string; payload: string; status: string }>(
      'SELECT action, payload_json payload, status FROM admin_approval_requests ORDER BY rowid',
    ).map((row) => ({ ...row, payload: JSON.parse(row.payload) })),
    transfers: rows(`
      SELECT fund_account account, IIF(transfer_direction = 'DEPOSIT', occur_balance, -occur_balance) change
      FROM fund_transfers ORDER BY rowid`),
    closedDates: rows<{ date: string }>('SELECT business_date date FROM business_day_settlements ORDER BY rowid').map(
      ({ date }) => date,
    ),
  };
}
