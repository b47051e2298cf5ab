/*
 * Grades the risk of each account and each instrument from what is held, what is on order and
 * which risk events the caller passes in. One SQL statement per report adds up positions and
 * active orders. `accountRisks` and `productRisks` then take the same steps: total the value over
 * all rows, index the events by key, add counts and shares to each row, grade it, and rank the
 * rows. The total has to be known before a share can be worked out, and the share before a level.
 */
import { indexBy } from '../../../shared/lists.ts';
import { queryAll } from '../../db/query.ts';
import type { AccountRow } from '../../db/schema/accounts.ts';
import type { InstrumentRow } from '../../db/schema/instruments.ts';
import type { RiskEventRow } from '../../db/schema/monitoring.ts';
import type { ExchangeContext } from '../../domain/context.ts';
import { sumOf } from '../../domain/money.ts';
import type { RiskLevel } from '../../ledger/risk-events.ts';
import { IS_ACTIVE } from '../../trading/queries.ts';
import { basisPoints, ranked } from './aggregation.ts';

/** The share of the whole exchange, in basis points, from which one holder is a risk. */
export const ACCOUNT_CONCENTRATION = { high: 5000, medium: 3000 };
/**
 * An instrument reaches each level at a lower share than an account: on share alone, 3000 basis
 * points (30%) make an instrument HIGH but an account still MEDIUM.
 */
export const PRODUCT_CONCENTRATION = { high: 3000, medium: 1500 };

/**
 * A row as SELECT_ACCOUNT_HOLDINGS yields it. The frozen figures are what the account and position
 * rows say, while the required reserves are added up anew from the active orders, so the two can
 * be compared.
 */
interface AccountHoldings extends Omit<AccountRow, 'status_updated_at' | 'created_at'> {
  total_cash: number;
  position_count: number;
  position_amount: number;
  frozen_position_amount: number;
  position_market_value: number;
  total_asset: number;
  active_buy_order_count: number;
  active_sell_order_count: number;
  required_cash_reserve: number;
  /**
   * Counts goods on sell orders alone. Pickup applications freeze goods as well, so
   * frozen_position_amount can rightly be higher.
   */
  required_position_reserve: number;
}

export interface AccountRisk extends AccountHoldings {
  risk_event_count: number;
  asset_concentration_bps: number;
  frozen_cash_ratio_bps: number;
  risk_level: RiskLevel;
}

type ProductTerms = 'stock_code' | 'otc_name' | 'last_price' | 'last_close_price' | 'otc_percent' | 'max_order_amount';

interface ProductHoldings extends Pick<InstrumentRow, ProductTerms | 'enabled'> {
  holder_count: number;
  position_amount: number;
  frozen_amount: number;
  market_value: number;
  buy_order_count: number;
  sell_order_count: number;
}

/**
 * `enabled` is left out of the row type and declared anew, because `productRisks` turns the stored
 * value into a boolean.
 */
export interface ProductRisk extends Omit<ProductHoldings, 'enabled'> {
  enabled: boolean;
  risk_event_count: number;
  market_concentration_bps: number;
  risk_level: RiskLevel;
}

/** Joins the sums of positions (`held`) and of active orders (`listed`) for each account or each instrument. */
const joinSumsBy = (key: 'fund_account' | 'stock_code') => `
  LEFT JOIN (
    SELECT p.${key}, SUM(p.current_amount > 0) AS count, SUM(p.current_amount) AS amount,
      SUM(p.frozen_amount) AS frozen, SUM(p.current_amount * i.last_price) AS value
    FROM positions p JOIN instruments i ON i.stock_code = p.stock_code GROUP BY p.${key}
  ) held USING (${key})
  LEFT JOIN (
    SELECT ${key}, SUM(side = 'BUY') AS buys, SUM(side = 'SELL') AS sells,
      SUM(CASE side WHEN 'BUY' THEN reserved_cash END) AS cash,
      SUM(CASE side WHEN 'SELL' THEN remaining_amount END) AS goods
    FROM entrusts e WHERE ${IS_ACTIVE} GROUP BY ${key}
  ) listed USING (${key})`;

/**
 * The LEFT JOINs keep accounts without positions or orders, and COALESCE turns their missing sums
 * into 0. With 800 available, 200 frozen and 4 units priced at 50, total_cash is 1000 and
 * total_asset 1200.
 */
const SELECT_ACCOUNT_HOLDINGS = `
  SELECT fund_account, user_name, trading_status, status_reason, cash_available, cash_frozen,
    cash_available + cash_frozen AS total_cash,
    COALESCE(held.count, 0) AS position_count,
    COALESCE(held.amount, 0) AS position_amount,
    COALESCE(held.frozen, 0) AS frozen_position_amount,
    COALESCE(held.value, 0) AS position_market_value,
    cash_available + cash_frozen + COALESCE(held.value, 0) AS total_asset,
    COALESCE(listed.buys, 0) AS active_buy_order_count,
    COALESCE(listed.sells, 0) AS active_sell_order_count,
    COALESCE(listed.cash, 0) AS required_cash_reserve,
    COALESCE(listed.goods, 0) AS required_position_reserve
  FROM accounts ${joinSumsBy('fund_account')}`;

/**
 * Grouped by instrument, the count of positions above zero becomes the number of holders; an
 * emptied position does not count.
 */
const SELECT_PRODUCT_HOLDINGS = `
  SELECT stock_code, otc_name, last_price, last_close_price, otc_percent, max_order_amount, enabled,
    COALESCE(held.count, 0) AS holder_count,
    COALESCE(held.amount, 0) AS position_amount,
    COALESCE(held.frozen, 0) AS frozen_amount,
    COALESCE(held.value, 0) AS market_value,
    COALESCE(listed.buys, 0) AS buy_order_count,
    COALESCE(listed.sells, 0) AS sell_order_count
  FROM instruments ${joinSumsBy('stock_code')}`;

/**
 * Suspension or a HIGH share decides first. After that a status other than ACTIVE, a MEDIUM share
 * or a single event is enough for MEDIUM. Both limits are inclusive: two active accounts with
 * equal assets stand at 5000 each, and both are HIGH.
 */
function accountLevel(account: Omit<AccountRisk, 'risk_level'>): RiskLevel {
  const { trading_status: status, asset_concentration_bps: share, risk_event_count: refusals } = account;
  if (status === 'SUSPENDED' || share >= ACCOUNT_CONCENTRATION.high) return 'HIGH';
  return status !== 'ACTIVE' || share >= ACCOUNT_CONCENTRATION.medium || refusals > 0 ? 'MEDIUM' : 'LOW';
}

/**
 * A disabled instrument is HIGH however little of it is held. If just one instrument has any
 * value, its share is the whole market, so it is HIGH too.
 */
function productLevel(product: Omit<ProductRisk, 'risk_level'>): RiskLevel {
  const { enabled, market_concentration_bps: share, risk_event_count: refusals } = product;
  if (!enabled || share >= PRODUCT_CONCENTRATION.high) return 'HIGH';
  return share >= PRODUCT_CONCENTRATION.medium || refusals > 0 ? 'MEDIUM' : 'LOW';
}

/** Every account, the richest first. */
export function accountRisks({ db }: ExchangeContext, events: readonly RiskEventRow[]): AccountRisk[] {
  const accounts = queryAll<AccountHoldings>(db, SELECT_ACCOUNT_HOLDINGS);
  const allAssets = sumOf(accounts, (account) => account.total_asset);
  const eventsOf = indexBy(events, (event) => event.fund_account);
  const rows = accounts
    .map((account) => ({
      ...account,
      risk_event_count: eventsOf(account.fund_account).length,
      asset_concentration_bps: basisPoints(account.total_asset, allAssets),
      frozen_cash_ratio_bps: basisPoints(account.cash_frozen, account.total_cash),
    }))
    .map((account) => ({ ...account, risk_level: accountLevel(account) }));
  return ranked(rows, 'total_asset', 'fund_account');
}

/** Every instrument, the most valuable first. */
export function productRisks({ db }: ExchangeContext, events: readonly RiskEventRow[]): ProductRisk[] {
  const products = queryAll<ProductHoldings>(db, SELECT_PRODUCT_HOLDINGS);
  const wholeMarket = sumOf(products, (product) => product.market_value);
  const eventsOf = indexBy(events, (event) => event.stock_code);
  const rows = products
    .map((product) => ({
      ...product,
      enabled: Boolean(product.enabled),
      risk_event_count: eventsOf(product.stock_code).length,
      market_concentration_bps: basisPoints(product.market_value, wholeMarket),
    }))
    .map((product) => ({ ...product, risk_level: productLevel(product) }));
  return ranked(rows, 'market_value', 'stock_code');
}
