/*
 * Asks for a reason before a pre-auction order or a venue appointment is cancelled. Each entry
 * point finds the booking in state, refuses if it is gone or can no longer be cancelled, and
 * otherwise opens a sheet with its details. Nothing is sent until the sheet is confirmed; then the
 * request runs as a mutation, with the reload of the reservations passed along.
 */
import { yuan } from '../../../shared/format.ts';
import { own, post } from '../../api.ts';
import { loadReservationsData } from '../../data/services.ts';
import { runMutation } from '../../frame/mutation.ts';
import { openReasonSheet } from '../../frame/reason-sheet.ts';
import { refuse } from '../../frame/toast.ts';
import { openingHours } from '../../kit/dates.ts';
import { units } from '../../kit/format.ts';
import { state } from '../../state.ts';
import { isActiveOrder, isAwaitingVisit } from './view.ts';

/**
 * The parameter is named like the request field because the shorthand in the post below uses it as
 * the key. Renaming it would change the request.
 */
export function confirmPreAuctionCancellation(pre_auction_no: string) {
  const order = state.preAuctionOrders.find((candidate) => candidate.pre_auction_no === pre_auction_no);
  // The same test decides whether the card gets a cancel button, so button and refusal cannot
  // disagree on what is active.
  if (!order || !isActiveOrder(order)) return refuse('当前预拍状态不可取消');
  openReasonSheet({
    subject: 'pre-auction',
    verb: '取消',
    kicker: '预约管理',
    title: '取消线上预拍',
    confirm: '确认取消预拍',
    summary: [
      ['专场', order.activity_name],
      ['关联拍品', order.stock_code],
      ['预约数量', units(order.trade_num)],
      ['名义金额', yuan(order.trade_amount)],
    ],
    reasons: ['参与计划有变', '预约数量需要调整', '重复提交预约'],
    hint: '将记录在预约单中',
    notice: `取消后 ${order.trade_num} 份将立即回补到专场库存。本操作不会产生资金或持仓变动。`,
    // The post is wrapped in a function, so runMutation decides when it starts.
    onConfirm: (reason) =>
      runMutation(
        () => post('/api/mobile/pre-auction/cancel', own({ pre_auction_no, reason }), { idempotent: true }),
        '预拍预约已取消，活动库存已回补',
        { reloadOwn: loadReservationsData },
      ),
  });
}

export function confirmVenueAppointmentCancellation(appointment_no: string) {
  const appointment = state.venueAppointments.find((candidate) => candidate.appointment_no === appointment_no);
  // A missing appointment and one in any status but RESERVED, such as a visit already checked in,
  // get the same refusal.
  if (!appointment || !isAwaitingVisit(appointment)) return refuse('当前到场预约不可取消');
  openReasonSheet({
    subject: 'venue',
    verb: '取消',
    kicker: '预约管理',
    title: '取消到场预约',
    confirm: '确认取消到场',
    tone: 'green',
    summary: [
      ['展厅', appointment.venue_name],
      ['展览', appointment.hall_name],
      ['开放场次', appointment.session_name],
      ['开放时段', openingHours(appointment)],
    ],
    reasons: ['到场计划有变', '预约场次需要调整', '重复提交预约'],
    hint: '将记录在到场预约中',
    notice: '取消后将立即释放 1 个场次容量；已经完成到场核销的预约不能取消。',
    onConfirm: (reason) =>
      runMutation(
        () => post('/api/mobile/venue-appointments/cancel', own({ appointment_no, reason }), { idempotent: true }),
        '到场预约已取消，场次容量已释放',
        { reloadOwn: loadReservationsData },
      ),
  });
}
