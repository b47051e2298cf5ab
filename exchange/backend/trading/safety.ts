/*
 * Assembles one member's trading state: cash, permissions, market status, open orders, holdings
 * and refused requests. The active orders are loaded once and serve the summary, the list and the
 * freeze check. That check sets the frozen amounts stored on the account and its positions against
 * what the orders themselves call for, so it needs the position totals first.
 */
import { countBy } from '../../shared/lists.ts';
import { resolvedAccount, statusAllows } from '../accounts/accounts.ts';
import { queryAll } from '../db/query.ts';
import type { PositionRow } from '../db/schema/instruments.ts';
import type { RiskEventRow } from '../db/schema/monitoring.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { checkedMultiply, sumOf } from '../domain/money.ts';
import { clampInteger } from '../domain/paging.ts';
import { activeEntrustsOf, frozenBy } from './orders.ts';
import { type AtInstant, marketStatus } from './trading-hours.ts';
import { type Entrust, publicEntrust } from './views.ts';

/**
 * One error code with the number of refusals and the time of the latest.
 */
interface RiskGroup {
  error_code: string;
  count: number;
  last_seen_at: string;
}

function orderSummary(orders: readonly Entrust[]) {
  // Worked out from the orders, not read from the account, which is what makes it usable as a
  // comparison later.
  const frozen = frozenBy(orders);
  // The notional counts only what is still open: an order at 50 with 40 of its 100 units left adds
  // 2000.
  return {
    active_order_count: orders.length,
    buy_order_count: countBy(orders, (order) => order.side === 'BUY'),
    sell_order_count: countBy(orders, (order) => order.side === 'SELL'),
    active_notional: sumOf(orders, (order) => checkedMultiply(order.price, order.remaining_amount, '活动委托金额')),
    frozen_cash_from_orders: frozen.cash,
    frozen_position_from_orders: frozen.goods,
  };
}

function positionSummary({ db }: ExchangeContext, fundAccount: string) {
  // The join brings in each stock's last price, which the market value needs.
  const positions = queryAll<PositionRow & { last_price: number }>(
    db,
    `SELECT p.*, i.last_price FROM positions p JOIN instruments i ON i.stock_code = p.stock_code
     WHERE p.fund_account = ?`,
    fundAccount,
  );
  // Positions that have dropped to 0 are not counted as stocks held. The amounts are totals across
  // different stocks.
  return {
    position_stock_count: countBy(positions, (held) => held.current_amount > 0),
    position_current_amount: sumOf(positions, (held) => held.current_amount),
    position_available_amount: sumOf(positions, (held) => held.enable_amount),
    position_frozen_amount: sumOf(positions, (held) => held.frozen_amount),
    position_market_value: sumOf(positions, (held) =>
      checkedMultiply(held.last_price, held.current_amount, '持仓市值'),
    ),
  };
}

/** Only orders freeze cash, so that must match exactly. Pickups freeze goods too, so those may exceed the orders. */
function freezeCoverage(frozen: { cash: number; goods: number }, required: { cash: number; goods: number }) {
  const cashExact = frozen.cash === required.cash;
  const goodsSufficient = frozen.goods >= required.goods;
  // Frozen cash of 500 against a required 480 is unhealthy, although it is more than enough.
  // Frozen goods of 12 against 10 are healthy, with 2 reported as frozen for other reasons; 8
  // against 10 are insufficient, and the other part stays 0 instead of going negative. Goods are
  // compared as totals, not stock by stock.
  return {
    healthy: cashExact && goodsSufficient,
    cash_exact: cashExact,
    position_sufficient: goodsSufficient,
    cash_frozen: frozen.cash,
    order_cash_required: required.cash,
    position_frozen: frozen.goods,
    order_position_required: required.goods,
    position_other_frozen: Math.max(0, frozen.goods - required.goods),
  };
}

function refusedRequests({ db }: ExchangeContext, fundAccount: string, limit: number) {
  // Not subject to the limit, so the counts and their total cover the member's whole record, even
  // when the recent list is shorter.
  const grouped = queryAll<RiskGroup>(
    db,
    `SELECT error_code, COUNT(*) AS count, MAX(created_at) AS last_seen_at FROM risk_events
     WHERE fund_account = ? GROUP BY error_code ORDER BY count DESC, error_code`,
    fundAccount,
  );
  // The stored request body is left out of both the column list and the type. Events with equal
  // times are ordered by id, newest first.
  const recent = queryAll<Omit<RiskEventRow, 'request_json'>>(
    db,
    `SELECT id, operation, fund_account, stock_code, reference_no, error_code, error_message, created_at
     FROM risk_events WHERE fund_account = ? ORDER BY created_at DESC, id DESC LIMIT ?`,
    fundAccount,
    limit,
  );
  return { total_count: sumOf(grouped, (group) => group.count), grouped, recent_events: recent };
}

/** What a member may do, what their orders hold frozen, and which of their requests were refused. */
export function accountTradingSafety(exchange: ExchangeContext, input: Input<'fundAccount' | 'riskLimit'> & AtInstant) {
  const member = resolvedAccount(exchange, input.fundAccount);
  // Counts and sums do not depend on the order, so the reversal shows only in the list of active
  // orders.
  const orders = activeEntrustsOf(exchange, member.fund_account).reverse();
  const summary = { ...orderSummary(orders), ...positionSummary(exchange, member.fund_account) };
  // Frozen cash still belongs to the member, so it counts towards total cash and, with the market
  // value of the holdings, towards total assets.
  const totalCash = member.cash_available + member.cash_frozen;
  // Buying and selling follow the account's status, while cancelling is reported as allowed
  // whatever the status.
  return {
    fund_account: member.fund_account,
    generated_at: nowIso(),
    account: {
      user_name: member.user_name,
      trading_status: member.trading_status,
      status_reason: member.status_reason,
      status_updated_at: member.status_updated_at,
      cash_available: member.cash_available,
      cash_frozen: member.cash_frozen,
      total_cash: totalCash,
      total_asset: totalCash + summary.position_market_value,
    },
    permissions: {
      buy_allowed: statusAllows(member.trading_status, 'BUY'),
      sell_allowed: statusAllows(member.trading_status, 'SELL'),
      cancellation_allowed: true,
    },
    market: marketStatus(exchange, input.date),
    summary,
    freeze_coverage: freezeCoverage(
      { cash: member.cash_frozen, goods: summary.position_frozen_amount },
      frozenBy(orders),
    ),
    active_orders: orders.map(publicEntrust),
    risk: refusedRequests(exchange, member.fund_account, clampInteger(input.riskLimit, 20, 1, 50)),
  };
}
