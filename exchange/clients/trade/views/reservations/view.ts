/*
 * Draws the user's reservations as two tabs, online pre-auction orders and venue appointments,
 * under an overview that counts both. Everything is read from state when rendering; no data is
 * loaded or changed here. The status tests are the common ground: they drive the overview counts
 * and choose between a cancel button and an end time on each card, and the cancellation code uses
 * two of them to refuse bookings that have ended.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import type { PreAuctionOrder, VenueAppointment } from '../../answers.ts';
import { type Choice, cancelButton, cardsOr, emptyState, figures, mark, statusChip, tabs } from '../../kit/blocks.ts';
import { openingHours } from '../../kit/dates.ts';
import { units } from '../../kit/format.ts';
import { riskTip, servicePage } from '../../kit/shell.ts';
import { PRE_AUCTION_STATUS, statusOf, VENUE_APPOINTMENT_STATUS } from '../../kit/vocabulary.ts';
import { state } from '../../state.ts';

/**
 * VENUE is the code that renderReservations tests for, so it must match there.
 */
const TABS: Choice[] = [
  ['PRE_AUCTION', '线上预拍'],
  ['VENUE', '线下到场'],
];

/**
 * The status is a string, and strict comparison would reject the number 5. Every other status
 * counts as ended, so its card offers no cancellation.
 */
export const isActiveOrder = (order: PreAuctionOrder) => order.trade_status === '5';
/**
 * Exported because cancelling an appointment repeats this test against the list in state when the
 * button is used.
 */
export const isAwaitingVisit = (appointment: VenueAppointment) => appointment.status === 'RESERVED';
const isCheckedIn = (appointment: VenueAppointment) => appointment.status === 'CHECKED_IN';

/**
 * An absent reason is returned as it is, so a card without one does not get a label with nothing
 * after it.
 */
const cancelReason = (reason: string) => reason && html`<small>取消原因：${reason}</small>`;
/**
 * Falls back to a general text when the record has no end time, so the footer is never blank.
 */
const endedAt = (time: string) => html`<small>${time || '状态已完成'}</small>`;

/**
 * Counts both lists whichever tab is open. Ended orders and cancelled appointments are in none of
 * the three numbers.
 */
function overview(): Markup {
  const { preAuctionOrders, venueAppointments } = state;
  const items = [
    { label: '有效预拍', value: preAuctionOrders.filter(isActiveOrder).length, note: '笔活动预约' },
    { label: '待到场', value: venueAppointments.filter(isAwaitingVisit).length, note: '个开放场次' },
    { label: '已核销', value: venueAppointments.filter(isCheckedIn).length, note: '次到场记录' },
  ];
  return figures(items, 'hero overview');
}

/**
 * The status is resolved once and used twice, for the chip and for the text among the figures, so
 * the two match.
 */
function orderCard(order: PreAuctionOrder): Markup {
  const status = statusOf(PRE_AUCTION_STATUS, order.trade_status);
  const items = [
    { label: '预约单价', value: yuan(order.trade_price) },
    { label: '名义金额', value: yuan(order.trade_amount) },
    { label: '预约状态', value: status.label },
  ];
  // An active order offers cancellation. Any other shows when it was cancelled, or the general
  // text if it ended without a cancellation time.
  const ending = isActiveOrder(order)
    ? cancelButton('data-cancel-pre-auction', order.pre_auction_no, '取消预约')
    : endedAt(order.cancelled_at);
  return html`
    <article class="card reservation-card">
      <header class="list-row">
        ${statusChip(status)}<div><small>${order.gmt_create || '—'}</small></div><b>${units(order.trade_num)}</b>
      </header>
      <div><h3>${order.activity_name}</h3><small>${order.sort_name || '线上专场'} · ${order.stock_code}</small></div>
      ${figures(items, 'boxed')}
      ${cancelReason(order.cancel_reason)}
      <footer class="card-footer"><small>${order.pre_auction_no}</small>${ending}</footer>
    </article>`;
}

/**
 * Unlike an order, an appointment has no price or amount, so its only figure is the opening time.
 */
function appointmentCard(appointment: VenueAppointment): Markup {
  // The visit time is tried first: a checked-in appointment shows it, a cancelled one shows its
  // cancellation time, and one with neither gets the general text.
  const ending = isAwaitingVisit(appointment)
    ? cancelButton('data-cancel-venue-appointment', appointment.appointment_no, '取消到场')
    : endedAt(appointment.checked_in_at || appointment.cancelled_at);
  // The tick stands for a completed visit only. Waiting and cancelled appointments share the
  // neutral mark and differ by their status chip.
  return html`
    <article class="card reservation-card">
      <header class="list-row">
        ${statusChip(statusOf(VENUE_APPOINTMENT_STATUS, appointment.status))}
        <div><small>${appointment.gmt_create || '—'}</small></div>
        ${isCheckedIn(appointment) ? mark('✓', 'done') : mark('馆')}
      </header>
      <div><h3>${appointment.venue_name}</h3><small>${appointment.hall_name} · ${appointment.session_name}</small></div>
      ${figures([{ label: '开放时段', value: openingHours(appointment) }], 'boxed')}
      ${cancelReason(appointment.cancel_reason)}
      <footer class="card-footer"><small>${appointment.appointment_no}</small>${ending}</footer>
    </article>`;
}

/**
 * The cards follow the order of the list in state; nothing is sorted or filtered, so ended orders
 * stay among the active ones.
 */
function renderPreAuctionReservations(): Markup {
  const empty = emptyState('拍', '暂无预拍预约', '参与线上专场后，预约记录将在这里汇总');
  return cardsOr(state.preAuctionOrders.map(orderCard), empty);
}

function renderVenueReservations(): Markup {
  const empty = emptyState('馆', '暂无线下预约', '预约开放场次后，到场记录将在这里汇总');
  return cardsOr(state.venueAppointments.map(appointmentCard), empty);
}

/**
 * Any tab value other than VENUE shows the pre-auction orders, so an unexpected value still gives
 * a usable page.
 */
export function renderReservations(): Markup {
  return servicePage(
    '我的预约',
    html`
      ${overview()}
      ${tabs('data-reservation-tab', TABS, state.reservationTab)}
      ${state.reservationTab === 'VENUE' ? renderVenueReservations() : renderPreAuctionReservations()}
      ${riskTip('取消有效预拍会立即回补活动库存；取消待到场预约会立即释放 1 个场次容量。已核销或已结束记录不能取消。')}`,
  );
}
