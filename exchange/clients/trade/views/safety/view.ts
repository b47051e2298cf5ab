/** Every figure and verdict here is the exchange's. Until they have been read, nothing is shown as safe. */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import { asNumber } from '../../../shared/numbers.ts';
import type { TradingSafety } from '../../answers.ts';
import { cancelButton, cardsOr, emptyState, figures, mark, sectionHeading, statusChip } from '../../kit/blocks.ts';
import { compactDate } from '../../kit/dates.ts';
import { units } from '../../kit/format.ts';
import { riskTip, servicePage } from '../../kit/shell.ts';
import { RISK_OPERATION_NAMES, sideOf, TRADING_STATUS_NAMES } from '../../kit/vocabulary.ts';
import { state } from '../../state.ts';

/**
 * Partial, because the state may hold an answer that has not arrived. The sections reach into it
 * with optional chaining or defaults, so an empty object still draws the whole page.
 */
type Safety = Partial<TradingSafety>;

const EVENTS_SHOWN = 10;
const RISK_TIP =
  '撤单不受开市时间限制；批量撤单会作为一个原子操作执行，成功后立即释放剩余买单资金和卖单持仓，并逐单写入可验证资产账本。';

const statusName = ({ account }: Safety) => labelOf(TRADING_STATUS_NAMES, account?.trading_status || 'ACTIVE');

/**
 * The caller picks the words, this picks the tone. An undefined verdict is falsy and so takes the
 * bad label, which keeps an unread check from looking like a passed one.
 */
const check = (passed: boolean | undefined, good: string, bad: string) =>
  statusChip(passed ? { label: good, tone: 'good' } : { label: bad, tone: 'bad' });

function hero(safety: Safety): Markup {
  const { market, freeze_coverage } = safety;
  // Undefined until the coverage has been read, and it then picks the warning class, heading and
  // mark just as an explicit false does.
  const healthy = freeze_coverage?.healthy;
  return html`
    <section class="hero safety-hero ${healthy ? 'healthy' : 'warning'}">
      <header class="list-row">
        <div>
          <small>账户安全状态</small>
          <h2>${healthy ? '资产冻结核对正常' : '冻结覆盖需要关注'}</h2>
          <p>${state.account} · ${statusName(safety)}</p>
        </div>
        ${mark(healthy ? '✓' : '!')}
      </header>
      <footer class="card-footer">
        <i class="market-dot ${market?.open ? 'open' : 'closed'}"></i>
        <strong>${market?.open ? '市场交易中' : '市场已休市'}</strong>
        <small>${market?.message || '等待交易状态'}</small>
      </footer>
    </section>`;
}

/**
 * Leaving out `allowed` draws the tile as denied, so a permission that has not been read appears
 * as 受限.
 */
function permissionTile(label: string, allowed?: boolean): Markup {
  return html`
    <div class="boxed permission ${allowed ? 'allowed' : 'denied'}">
      <small>${label}</small>${allowed ? mark('✓', 'done') : mark('×', 'denied')}<strong>${allowed ? '允许' : '受限'}</strong>
    </div>`;
}

function permissionsCard(safety: Safety): Markup {
  const { account, permissions } = safety;
  // The account's own reason comes first. The general sentence stands in when the reason is
  // missing or empty.
  const note = account?.status_reason || '当前账户方向权限由交易后台统一控制';
  return html`
    <section class="card">
      ${sectionHeading('交易权限', note, html`<span class="status-chip">${statusName(safety)}</span>`)}
      <div class="tiles">
        ${permissionTile('买入权限', permissions?.buy_allowed)}
        ${permissionTile('卖出权限', permissions?.sell_allowed)}
        ${permissionTile('撤单权限', true)}
      </div>
    </section>`;
}

function coverageCard({ freeze_coverage: coverage, summary }: Safety): Markup {
  // A zero or missing amount is falsy and leaves the plain label 覆盖充足. An amount of 200 makes it
  // 覆盖充足 · 其他 200.
  const other = coverage?.position_other_frozen;
  const totals = [
    { label: '活动委托金额', value: yuan(summary?.active_notional) },
    { label: '活动委托', value: `${asNumber(summary?.active_order_count)} 笔` },
  ];
  // Each tile sets the orders' total beside the account's frozen total, but the verdict below is
  // read from the answer and not worked out from the two figures. Cash is judged by `cash_exact`
  // and holdings by `position_sufficient`, so frozen holdings may exceed what the sell orders need
  // and still pass.
  return html`
    <section class="card freeze-coverage">
      ${sectionHeading('冻结覆盖核对', '实时比对活动委托与资产账户冻结', check(coverage?.healthy, '核对通过', '存在差异'))}
      <div class="tiles">
        <div class="boxed stack">
          <small>买单冻结资金</small>
          <strong>${yuan(summary?.frozen_cash_from_orders)}</strong>
          <small>账户冻结 ${yuan(coverage?.cash_frozen)}</small>
          ${check(coverage?.cash_exact, '完全一致', '金额不一致')}
        </div>
        <div class="boxed stack">
          <small>卖单冻结持仓</small>
          <strong>${units(summary?.frozen_position_from_orders)}</strong>
          <small>总冻结 ${units(coverage?.position_frozen)}</small>
          ${check(coverage?.position_sufficient, other ? `覆盖充足 · 其他 ${other}` : '覆盖充足', '覆盖不足')}
        </div>
      </div>
      ${figures(totals)}
    </section>`;
}

/**
 * Both buttons carry the `entrust_no` in a data attribute, and that is all that ties a drawn card
 * to its order. When `otc_name` is empty the stock code takes its place and so appears twice.
 */
function orderCard(order: TradingSafety['active_orders'][number]): Markup {
  const side = sideOf(order.side);
  return html`
    <article class="card safety-order">
      <header class="list-row">
        ${mark(side.mark, side.variant)}
        <div><strong>${order.otc_name || order.stock_code}</strong><small>${order.stock_code} · ${order.entrust_no}</small></div>
      </header>
      <footer class="card-footer">
        <span>${yuan(order.entrust_price)} × ${order.remaining_amount} 份待成交</span>
        <div class="actions">
          <button class="small-button" data-entrust-receipt="${order.entrust_no}">详情</button>
          ${cancelButton('data-cancel-order', order.entrust_no, '撤单')}
        </div>
      </footer>
    </article>`;
}

/**
 * The default covers an undefined list only; a null would get past it and fail at `length`. The
 * buy and sell counts come from the summary and not from this list, so they need not add up to the
 * number of cards.
 */
function activeOrders({ active_orders = [], summary }: Safety): Markup {
  const sides = `${asNumber(summary?.buy_order_count)} 笔买入 · ${asNumber(summary?.sell_order_count)} 笔卖出`;
  const cancelAll = html`<button class="small-button danger" data-cancel-all-orders>全部撤销</button>`;
  // With an empty list the third argument is `false` instead of a button, so cancelling everything
  // is offered only while there is at least one order.
  return html`
    ${sectionHeading('活动委托', sides, active_orders.length > 0 && cancelAll)}
    ${cardsOr(active_orders.map(orderCard), emptyState('安', '当前没有活动委托', '资金与委拍持仓均无待释放冻结'))}`;
}

/** The time is shown as it was stored, in UTC. */
function riskEventRow(event: TradingSafety['risk']['recent_events'][number]): Markup {
  // The stamp is cut by position and never parsed, so no time zone shift can creep in. For
  // '2030-01-02T09:30:00Z' the first ten characters give the date and characters 11 to 15 give
  // '09:30'. A stamp in another layout would be cut in the wrong places.
  return html`
    <div class="list-row risk-event">
      ${mark('!', 'denied')}
      <div>
        <strong>${labelOf(RISK_OPERATION_NAMES, event.operation) || '交易请求'}</strong>
        <small>${event.error_message || event.error_code}</small>
      </div>
      <time>${compactDate(event.created_at.slice(0, 10))}<br>${event.created_at.slice(11, 16)}</time>
    </div>`;
}

function riskCard({ risk }: Safety): Markup {
  // Takes the first ten in the order they came, without sorting. The count in the heading is the
  // separate `total_count`, so with 37 refusals the card says 37 条 above ten rows.
  const events = (risk?.recent_events ?? []).slice(0, EVENTS_SHOWN).map(riskEventRow);
  const none = html`<div class="list-row">${mark('✓', 'done')}<small>当前账户暂无风控拒绝记录</small></div>`;
  return html`
    <section class="card">
      ${sectionHeading('最近风控拒绝', '仅展示当前资金账户，不包含请求敏感数据', html`<b>${asNumber(risk?.total_count)} 条</b>`)}
      <div class="row-list">${events.length > 0 ? events : none}</div>
    </section>`;
}

export function renderSafety(): Markup {
  // The order of this array is the order on the page. Each section gets the same state object and
  // keeps nothing between calls, so a redraw shows whatever the state holds at that moment.
  const sections = [hero, permissionsCard, coverageCard, activeOrders, riskCard].map((draw) =>
    draw(state.tradingSafety),
  );
  return servicePage('交易安全中心', html`${sections}${riskTip(RISK_TIP)}`, 'profile');
}
