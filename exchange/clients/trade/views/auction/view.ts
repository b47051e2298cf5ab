/*
 * Renders the page of one auction activity with the member's eligibility and earlier reservations.
 * renderAuction reads the reservation terms once and passes them to its sections, so the offer,
 * the button and the order list agree on the same activity. The page only shows state; the reserve
 * button is marked with data-pre-auction and has no handler here.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { fixedPercent, yuan } from '../../../shared/format.ts';
import type { PreAuctionOrder } from '../../answers.ts';
import {
  cardsOr,
  emptyState,
  figures,
  mark,
  plainMessage,
  progressBar,
  sectionHeading,
  statusChip,
} from '../../kit/blocks.ts';
import { activityStatus, reservationProgress } from '../../kit/covers.ts';
import { units } from '../../kit/format.ts';
import { riskTip, servicePage } from '../../kit/shell.ts';
import { state } from '../../state.ts';
import { reservationTerms, type Terms } from './terms.ts';

/**
 * Compared as a string with trade_status. Every status but this one is shown as a valid
 * reservation.
 */
const CANCELLED = '7';

/**
 * Gives the first reason why reserving is impossible, or undefined if there is none. The order
 * matches the refusals in openPreAuctionReservation, so the disabled button and a refused opening
 * name the same cause first.
 */
function obstacleOf({ running, eligible, limit }: Terms): string | undefined {
  if (!running) return '当前不可预约';
  if (!eligible) return '当前账户无参与资格';
  return limit < 1 ? '账户额度已用完' : undefined;
}

function hero({ activity, instrument }: Terms): Markup {
  // The stock left is computed below as total minus reserved, so 100 with 30 reserved shows 70.
  const { total, reserved, percent } = reservationProgress(activity);
  const offer = [
    { label: '预约单价', value: yuan(activity.share_price) },
    { label: '可预约库存', value: units(total - reserved) },
  ];
  return html`
    <section class="hero auction-hero">
      <header class="split">${statusChip(activityStatus(activity))}<small>${activity.sort_name || '线上拍卖'}</small></header>
      <h2>${activity.activity_name || '专场详情'}</h2>
      <p>${instrument}</p>
      ${figures(offer, 'overview')}
      ${progressBar(percent)}
      <footer class="split"><small>已预约 ${reserved} / ${units(total)}</small><small>${fixedPercent(percent)}</small></footer>
    </section>`;
}

/**
 * The || puts the dash in place of an empty time as well as a missing one.
 */
function timeCard({ activity }: Terms): Markup {
  return html`
    <section class="card list-row auction-times">
      <div><small>开始时间</small><strong>${activity.gmt_start || '—'}</strong></div>
      <span class="muted">→</span>
      <div><small>结束时间</small><strong>${activity.gmt_end || '—'}</strong></div>
    </section>`;
}

/**
 * The heading follows eligible alone, but the card's class and the button follow the obstacle.
 * During a running activity, an eligible account with a limit of 0 therefore reads as approved
 * while the button is disabled and says the quota is used up.
 */
function participation(terms: Terms): Markup {
  const { activity, eligible, limit, admission } = terms;
  const obstacle = obstacleOf(terms);
  const allowance = [
    { label: '参与方式', value: admission },
    { label: '账户剩余额度', value: units(limit) },
  ];
  return html`
    <section class="card eligibility-card ${!obstacle && 'eligible'}">
      <header class="list-row">
        <div><small>账户参与资格</small><strong>${eligible ? '已通过资格校验' : '暂不具备参与资格'}</strong></div>
        ${eligible ? mark('✓', 'done') : mark('!')}
      </header>
      ${figures(allowance, 'boxed')}
      <small>资金账号 ${state.account}</small>
    </section>
    <button class="primary-button" data-pre-auction ${obstacle && 'disabled'}>
      ${obstacle ?? `预约份额 · 最多 ${units(limit)}`}
    </button>
    <button class="card split" data-stock="${activity.stock_code ?? ''}">
      <span>查看关联拍品实时行情</span><strong class="link">${yuan(activity.share_price)} 起 ›</strong>
    </button>`;
}

function introduction({ activity }: Terms): Markup {
  return html`
    ${sectionHeading('专场介绍', '活动说明与购买须知')}
    <section class="card auction-notes">
      <h3>活动介绍</h3>
      <p>${plainMessage(activity.patch_info)}</p>
      <h3>参与须知</h3>
      <p>${plainMessage(activity.buy_know)}</p>
    </section>`;
}

function orderCard(order: PreAuctionOrder): Markup {
  const isCancelled = order.trade_status === CANCELLED;
  return html`
    <article class="card pre-auction-record ${isCancelled && 'cancelled'}">
      <header class="list-row">
        ${statusChip(isCancelled ? { label: '已取消', tone: 'muted' } : { label: '预约有效', tone: 'approved' })}
        <div><strong>${order.activity_name}</strong></div>
        <b>${units(order.trade_num)}</b>
      </header>
      <div class="split"><small>预约金额</small><strong>${yuan(order.trade_amount)}</strong></div>
      <footer class="card-footer"><small>${order.gmt_create}</small><small>${order.pre_auction_no}</small></footer>
    </article>`;
}

export function renderAuction(): Markup {
  const terms = reservationTerms();
  // Drops reservations made for other activities. With no activity found, activity_id is
  // undefined, so an order that has an id doesn't match and the empty message appears.
  const orders = state.preAuctionOrders.filter((order) => order.activity_id === terms.activity.activity_id);
  const content = html`
    ${hero(terms)}
    ${timeCard(terms)}
    ${participation(terms)}
    ${introduction(terms)}
    ${sectionHeading('我的预拍', '本账户在当前专场的预约记录')}
    ${cardsOr(orders.map(orderCard), emptyState('约', '暂无预拍记录', '通过资格校验后可预约本专场份额'))}
    ${riskTip('预拍预约不会扣减余额、冻结资金或增加持仓；活动结束后的配售与退款规则需以后端正式规则为准。')}`;
  return servicePage('拍卖专场', content, 'home');
}
