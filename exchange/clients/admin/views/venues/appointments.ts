/*
 * Lists venue appointments and lets an admin check one in or cancel it. Rows come from the store's
 * venue center and are filtered on the client by a text search and a status. A button in a row
 * carries the appointment number to one shared transition, which looks the row up again, asks for
 * confirmation and posts the new status. Only a reserved appointment can change, and both targets
 * are final.
 */
import type { MarkupValue } from '#runtime/markup.ts';
import { setText } from '../../../shared/elements.ts';
import { delegateClicks } from '../../../shared/events.ts';
import { filterRows } from '../../../shared/filters.ts';
import { rowButton, type Status, statusPill, twoLines } from '../../../shared/pieces.ts';
import { type Columns, drawTable } from '../../../shared/table.ts';
import { api } from '../../frame/api.ts';
import { confirmedCommand } from '../../frame/commands.ts';
import type { ConfirmationRequest } from '../../frame/confirmation.ts';
import type { AdminContext, AdminView } from '../../frame/context.ts';
import { dateTime } from '../../frame/format.ts';
import { accountCell } from '../../frame/records.ts';
import { bindFilters } from '../../frame/render.ts';
import type { VenueRow } from '../../frame/store.ts';
import { toastError } from '../../frame/toast.ts';

type Appointment = VenueRow<'appointments'>;

const STATUSES: Record<string, Status> = {
  RESERVED: ['待到场', 'pending'],
  CHECKED_IN: ['已核销', 'success'],
  CANCELLED: ['已取消', 'done'],
};

/**
 * Keyed by the target status, which is also the value sent to the server. The summary, impact and
 * tone go into the confirmation as they are; the action, reason and success text are used
 * separately. A new target needs an entry here as well as a button and a click handler.
 */
const TRANSITIONS = {
  CHECKED_IN: {
    action: '到场核销',
    summary: '确认客户已经到达场馆并完成身份核验。',
    impact: '核销后预约进入最终状态，不能再次取消。',
    tone: 'standard',
    reason: '',
    success: '预约已核销',
  },
  CANCELLED: {
    action: '取消预约',
    summary: '确认该场馆预约不再保留入场名额。',
    impact: '取消会释放场次容量，且不能再次核销。',
    tone: 'danger',
    reason: '管理端运营取消',
    success: '预约已取消',
  },
} as const;

function controls({ status, appointment_no }: Appointment): MarkupValue {
  // The two final states offer no buttons, in step with the check made in the transition.
  if (status !== 'RESERVED') return '—';
  return [
    rowButton('到场核销', { 'data-venue-check-in': appointment_no }),
    rowButton('取消', { 'data-venue-cancel': appointment_no }, 'danger'),
  ];
}

const COLUMNS: Columns<Appointment> = {
  '预约时间 / 单号': (row) => twoLines(dateTime(row.created_at), row.appointment_no),
  客户: accountCell,
  '场馆 / 展览': (row) => twoLines(row.venue_name, row.hall_name),
  场次: (row) => twoLines(row.session_name, `${row.start_time_str}–${row.end_time_str}`),
  状态: (row) => statusPill(STATUSES, row.status),
  // An appointment ends either by check-in or by cancellation, so whichever time is set is the one
  // shown.
  处理时间: (row) => dateTime(row.checked_in_at || row.cancelled_at),
  操作: controls,
};

/**
 * The count is that of the filtered rows, not of all appointments in the store.
 */
function renderAppointments({ store }: AdminContext): void {
  const rows = filterRows(store.venueCenter.appointments, {
    search: [
      'venue-appointment-search',
      (row) => [row.appointment_no, row.fund_account, row.user_name, row.venue_name, row.hall_name, row.session_name],
    ],
    selects: { 'venue-appointment-status': (row) => row.status },
  });
  setText('venue-appointment-count', `${rows.length} 笔预约`);
  drawTable('venue-appointment-table', { columns: COLUMNS, rows, empty: '没有匹配的到场预约' });
}

/**
 * Serves both buttons; the status picks the texts and is what the request asks for. It does not
 * touch the stored row itself.
 */
function transitionVenueAppointmentUi(
  admin: AdminContext,
  appointmentNo: string,
  status: keyof typeof TRANSITIONS,
): void {
  const appointment = admin.store.venueCenter.appointments.find((row) => row.appointment_no === appointmentNo);
  // Checked against the store at the click, since the row may have changed after its buttons were
  // drawn. A number that is no longer in the list gives undefined and is refused too, so the row
  // is certain to exist below.
  if (appointment?.status !== 'RESERVED') {
    toastError('预约状态已变化，请刷新后重试');
    return;
  }

  // Takes out the three entries that are no part of a confirmation, so the rest can be spread into
  // the request.
  const { action, reason, success, ...texts } = TRANSITIONS[status];
  const confirmation: ConfirmationRequest = {
    ...texts,
    kicker: 'VENUE APPOINTMENT',
    title: `确认${action}`,
    objects: [
      ['预约编号', appointmentNo],
      ['资金账户', appointment.fund_account],
      ['场馆', appointment.venue_name || appointment.venue_id],
      ['预约状态', action],
    ],
    confirmLabel: `确认${action}`,
  };
  // The request sits in the callback and is sent by confirmedCommand, not at once. Its reason is
  // the fixed one from the table above, and the returned text reports the success.
  confirmedCommand(admin, confirmation, async () => {
    await api(admin, 'POST /api/admin/venue-appointments/:appointmentNo/status', {
      params: [appointmentNo],
      body: { status, reason },
    });
    return success;
  });
}

export const appointmentsView: AdminView = {
  id: 'venues',
  render: renderAppointments,
  bind(admin) {
    bindFilters(admin, ['venue-appointment-search', 'venue-appointment-status'], renderAppointments);
    // Bound to the table rather than to the buttons, as those are drawn anew with the rows.
    delegateClicks('venue-appointment-table', {
      'data-venue-check-in': (no) => transitionVenueAppointmentUi(admin, no, 'CHECKED_IN'),
      'data-venue-cancel': (no) => transitionVenueAppointmentUi(admin, no, 'CANCELLED'),
    });
  },
};
