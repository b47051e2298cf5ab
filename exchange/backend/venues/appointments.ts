/*
 * Books, lists, checks in and cancels visits to exhibition sessions. A member has at most one
 * appointment row per session: booking creates it or revives it, and a transition moves it from
 * RESERVED to a final status. After a write the row is read again through the shared joined query,
 * and that view is both published and returned. Cancelling for an account is the ordinary
 * transition with an ownership check in front.
 */
import { resolvedAccount, resolveFundAccount } from '../accounts/accounts.ts';
import { Filter } from '../db/filter.ts';
import { type Columns, queryList, queryOne, updateRows, upsertRow } from '../db/query.ts';
import type { AppointmentStatus, VenueAppointmentRow } from '../db/schema/venues.ts';
import { inTransaction } from '../db/transaction.ts';
import { readCancelReason } from '../domain/cancel-reason.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { isOneOf, textField, trimmed, upperCased } from '../domain/input.ts';
import type { PageInput } from '../domain/paging.ts';
import { makeId } from '../domain/record-numbers.ts';
import { cataloguePage, requireEntry } from './catalogue.ts';
import { exhibitionHall } from './halls.ts';
import { type VenueSessionView, venueSession } from './sessions.ts';
import { venue } from './venues.ts';

/**
 * The row plus the names, hours and ids that SELECT_APPOINTMENTS joins to it, so the two must
 * change together.
 */
interface VenueAppointmentView extends VenueAppointmentRow {
  session_name: string;
  start_time_str: string;
  end_time_str: string;
  hall_id: string;
  hall_name: string;
  venue_id: string;
  venue_name: string;
  user_name: string;
}

type VenueAppointmentsQuery = PageInput & Input<'venueId' | 'sessionId' | 'fundAccount' | 'status' | 'query'>;

const APPOINTMENT = { label: '预约', notFoundCode: 'VENUE_APPOINTMENT_NOT_FOUND' };
/**
 * The statuses that a transition accepts as input. Other text is refused before anything is
 * written.
 */
const STATUSES: readonly AppointmentStatus[] = ['RESERVED', 'CHECKED_IN', 'CANCELLED'];

/**
 * These are inner joins, so an appointment whose session, hall, venue or account has no row would
 * not be found or listed.
 */
const SELECT_APPOINTMENTS = `
  SELECT a.*, s.name AS session_name, s.start_time_str, s.end_time_str, s.hall_id, h.name AS hall_name,
    h.venue_id, v.name AS venue_name, u.user_name
  FROM venue_appointments a
  JOIN venue_sessions s ON s.id = a.session_id
  JOIN exhibition_halls h ON h.id = s.hall_id
  JOIN venues v ON v.id = h.venue_id
  JOIN accounts u ON u.fund_account = a.fund_account`;

export const venueAppointment = (exchange: ExchangeContext, appointmentNo: unknown): VenueAppointmentView =>
  requireEntry(exchange, APPOINTMENT, `${SELECT_APPOINTMENTS} WHERE a.appointment_no = ?`, appointmentNo);

/**
 * The conditions name the table aliases of SELECT_APPOINTMENTS. The appointment number in the
 * ordering separates rows created at the same time, which keeps pages stable.
 */
export function listVenueAppointments(
  exchange: ExchangeContext,
  input: VenueAppointmentsQuery = {},
): VenueAppointmentView[] {
  return queryList(exchange.db, {
    select: SELECT_APPOINTMENTS,
    filter: new Filter()
      .equals('h.venue_id', trimmed(input.venueId))
      .equals('a.session_id', trimmed(input.sessionId))
      .equals('a.fund_account', resolveFundAccount(exchange, input.fundAccount))
      .equals('a.status', upperCased(input.status))
      .search(['a.appointment_no', 'a.fund_account', 'u.user_name', 'v.name', 'h.name'], input.query),
    orderBy: 'a.created_at DESC, a.appointment_no DESC',
    page: cataloguePage(input),
  });
}

/**
 * A session can be booked only while its hall and its venue are enabled as well, so switching off
 * a venue stops booking in its halls without changing their sessions.
 */
function ensureBookable(exchange: ExchangeContext, session: VenueSessionView): void {
  const entries = [session, exhibitionHall(exchange, session.hall_id), venue(exchange, session.venue_id)];
  const open = entries.every((entry) => entry.enabled);
  invariant(open, 'VENUE_SESSION_DISABLED', '该展览场次当前不可预约', 409);
}

/** Booking twice is harmless, and booking after a cancellation brings the same appointment back. */
export function makeVenueAppointment(
  exchange: ExchangeContext,
  input: Input<'sessionId' | 'fundAccount'>,
): VenueAppointmentView {
  const { db } = exchange;
  // The capacity is read and the place is taken in one transaction, so the count that was checked
  // still holds when the row is written.
  return inTransaction(db, () => {
    const session = venueSession(exchange, input.sessionId);
    const visitor = resolvedAccount(exchange, input.fundAccount);
    ensureBookable(exchange, session);
    const earlier = queryOne<VenueAppointmentView>(
      db,
      `${SELECT_APPOINTMENTS} WHERE a.session_id = ? AND a.fund_account = ?`,
      session.id,
      visitor.fund_account,
    );
    // Comes before the capacity check, so a member who already holds a place gets it back even
    // when the session is full. A checked-in appointment is returned as well.
    if (earlier && earlier.status !== 'CANCELLED') return earlier;
    // A cancelled appointment has no claim to its old place: reviving it needs a free one like a
    // new booking.
    invariant(session.remaining_capacity > 0, 'VENUE_SESSION_FULL', '该场次预约名额已满', 409);

    const now = nowIso();
    // Written out in full so that a revival also clears the cancellation time and reason of the
    // earlier booking.
    const row: VenueAppointmentRow = {
      appointment_no: earlier?.appointment_no ?? makeId('VISIT'),
      session_id: session.id,
      fund_account: visitor.fund_account,
      status: 'RESERVED',
      checked_in_at: null,
      cancelled_at: null,
      cancel_reason: '',
      created_at: now,
      updated_at: now,
    };
    // The session and the account identify the row. On a revival the number and the creation time
    // stay as they were, while the status and the other fields are overwritten.
    upsertRow<VenueAppointmentRow>(db, 'venue_appointments', row, {
      key: ['session_id', 'fund_account'],
      keep: ['appointment_no', 'created_at'],
    });
    // Read back because the stored creation time can be older than the one in row, and because the
    // view needs the joined names.
    const booked = venueAppointment(exchange, row.appointment_no);
    exchange.eventBus?.publish('venue.appointment_created', booked);
    return booked;
  });
}

export function transitionVenueAppointment(
  exchange: ExchangeContext,
  input: Input<'appointmentNo' | 'status' | 'reason'>,
): VenueAppointmentView {
  const current = venueAppointment(exchange, input.appointmentNo);
  const status = upperCased(input.status);
  invariant(isOneOf(STATUSES, status), 'INVALID_VENUE_APPOINTMENT_STATUS', '预约状态无效');
  // Repeating a transition changes nothing and publishes nothing: a second cancellation keeps the
  // time and reason of the first.
  if (status === current.status) return current;
  // CHECKED_IN and CANCELLED are final here. The way back from a cancellation is a new booking,
  // not a transition to RESERVED.
  invariant(current.status === 'RESERVED', 'VENUE_APPOINTMENT_FINAL', '已核销或已取消的预约不能再次变更', 409);

  const now = nowIso();
  // The status can no longer be RESERVED at this point: the current one is, and an equal status
  // has already returned. So whatever is not a check-in is a cancellation.
  const outcome: Columns<VenueAppointmentRow> =
    status === 'CHECKED_IN' ? { checked_in_at: now } : { cancelled_at: now, cancel_reason: textField(input.reason) };
  updateRows<VenueAppointmentRow>(
    exchange.db,
    'venue_appointments',
    { status, ...outcome, updated_at: now },
    { appointment_no: current.appointment_no },
  );
  const changed = venueAppointment(exchange, current.appointment_no);
  exchange.eventBus?.publish('venue.appointment_updated', changed);
  return changed;
}

export function cancelVenueAppointmentForAccount(
  exchange: ExchangeContext,
  { appointmentNo, fundAccount, reason }: Input<'appointmentNo' | 'fundAccount' | 'reason'>,
): VenueAppointmentView {
  // Looks the appointment up first, so an unknown number fails as not found and another member's
  // as a mismatch.
  const isOwn = venueAppointment(exchange, appointmentNo).fund_account === resolveFundAccount(exchange, fundAccount);
  invariant(isOwn, 'VENUE_APPOINTMENT_ACCOUNT_MISMATCH', '只能取消当前账户自己的到场预约', 403);
  // The reason is read before the transition starts, so one that is too short is refused even for
  // an appointment that is already cancelled.
  return transitionVenueAppointment(exchange, {
    appointmentNo,
    status: 'CANCELLED',
    reason: readCancelReason(reason, {
      fallback: '用户取消',
      code: 'VENUE_APPOINTMENT_CANCEL_REASON_REQUIRED',
      message: '取消原因至少需要 2 个字符',
    }),
  });
}
