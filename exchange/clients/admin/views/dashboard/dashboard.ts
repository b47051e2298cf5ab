/*
 * Draws the admin dashboard from the store: the health line, the key figures, market activity, the
 * newest orders, the audit summary and the allocation charts. Each part computes its own figures
 * from the loaded state, and nothing is passed from one part to the next. For a failed load the
 * view offers only the health line, which copes with missing health and audit results.
 */
import { html } from '#runtime/markup.ts';
import { byId, draw } from '../../../shared/elements.ts';
import { number } from '../../../shared/format.ts';
import { sumOf } from '../../../shared/numbers.ts';
import { bar, drawMetrics, emptyBlock, pill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { money } from '../../frame/format.ts';
import { instrumentCell, totalCash } from '../../frame/records.ts';
import type { State, StateRow, Store } from '../../frame/store.ts';
import { activeOrders } from './active-orders.ts';
import { renderAllocations } from './allocations.ts';

const ACTIVITY_ROWS = 6;
/**
 * Keeps a thin bar visible: an amount of 4 against a busiest 200 would be 2 percent wide and is
 * raised to 5.
 */
const SHORTEST_BAR_PERCENT = 5;
const RECENT_ORDERS = 7;

const ORDER_COLUMNS: Columns<StateRow<'entrusts'>> = {
  方向: (order) => (order.side === 'BUY' ? pill('购', 'buy') : pill('售', 'sell')),
  拍品: (order) => html`<strong>${order.stock_code}</strong>`,
  价格: (order) => money(order.price),
  剩余: (order) => number(order.remaining_amount),
};

function renderHero({ store: { health, audit } }: AdminContext): void {
  // A missing health or audit result counts as unhealthy. The operations part is judged more
  // loosely: only an explicit false fails it, so a health answer without that part still passes.
  const isHealthy = health?.ok && audit?.ok && health.operations?.ok !== false;
  byId('hero-status').classList.toggle('error', !isHealthy);
  draw('hero-status', isHealthy ? twoLines('运行正常', '接口在线 · 账务守恒') : twoLines('状态异常', '请查看系统审计'));
}

function renderMetrics(state: State): void {
  const { instruments, positions, accounts, trades } = state;
  // Codes go into a set so that an instrument held in several position rows counts once. Rows with
  // nothing left in them are not holdings.
  const held = new Set(positions.filter((row) => row.current_amount > 0).map((row) => row.stock_code));
  const { orders, buys, sells } = activeOrders(state);
  const turnover = sumOf(trades, (trade) => trade.business_balance);
  drawMetrics('metric-grid', [
    { label: '拍品数量', value: number(instruments.length), note: `${held.size} 个品种存在持仓`, icon: '品' },
    { label: '活动委托', value: number(orders.length), note: `买 ${buys} / 卖 ${sells}`, icon: '单' },
    {
      label: '账户总资金',
      value: money(sumOf(accounts, totalCash)),
      note: `${accounts.length} 个资金账户`,
      icon: '资',
    },
    { label: '累计成交额', value: money(turnover), note: `${trades.length} 笔成交`, icon: '成' },
  ]);
}

function renderActivity(state: State): void {
  const listed = new Map<string, number>();
  for (const { stock_code, remaining_amount } of activeOrders(state).orders) {
    // Buy and sell orders are added together here, so activity is the unfilled amount of both
    // sides.
    listed.set(stock_code, (listed.get(stock_code) ?? 0) + remaining_amount);
  }
  // Starting from the instruments keeps those without active orders in the list, with amount 0.
  // The sort works in place, but on the new array from map, so the store's own order is untouched.
  const busiest = state.instruments
    .map((instrument) => ({ instrument, amount: listed.get(instrument.stock_code) ?? 0 }))
    .sort((a, b) => b.amount - a.amount)
    .slice(0, ACTIVITY_ROWS);
  // The test is for zero as well as for a missing entry: if no instrument has active orders, the
  // top amount is 0 and dividing by it would give NaN.
  const scale = busiest[0]?.amount || 1;
  const rows = busiest.map(
    ({ instrument, amount }) => html`
      <div class="activity-row">
        <div>${instrumentCell(instrument)}</div>
        ${bar(Math.max(SHORTEST_BAR_PERCENT, (amount / scale) * 100))}
        <b>${number(amount)} 份</b>
      </div>`,
  );
  draw('market-activity', rows.length > 0 ? rows : emptyBlock('暂无拍品数据'));
}

function renderRecentOrders({ entrusts }: State): void {
  // Creation times are compared as text, which gives newest first only while they share one
  // sortable format. toSorted leaves the store's list in its own order.
  const rows = entrusts.toSorted((a, b) => b.created_at.localeCompare(a.created_at)).slice(0, RECENT_ORDERS);
  drawTable('recent-orders', { columns: ORDER_COLUMNS, rows, empty: '暂无委托' });
}

function renderAuditSummary({ audit }: Store): void {
  const issues = audit?.issues ?? [];
  const passed = html`
    <div class="banner">
      <b>✓</b><div>${twoLines('资金与持仓数量全部守恒', '冻结资金、冻结持仓、委托剩余量之间未发现差异')}</div>
    </div>`;
  const failed = html`
    <div class="banner error">
      <div><strong>发现 ${issues.length} 项异常</strong>${issues.map((issue) => html`<p>${issue}</p>`)}</div>
    </div>`;
  // Only an audit that reports ok gets the passing banner. Without a result the other banner is
  // drawn, with the issue list taken as empty.
  draw('audit-summary', audit?.ok ? passed : failed);
}

function renderDashboard(store: Store): void {
  renderActivity(store.state);
  renderRecentOrders(store.state);
  renderAuditSummary(store);
  renderAllocations(store);
}

export const dashboardView: AdminView = {
  id: 'dashboard',
  render(admin) {
    renderHero(admin);
    renderMetrics(admin.store.state);
    renderDashboard(admin.store);
  },
  onLoadFailure: renderHero,
};
