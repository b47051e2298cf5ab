/*
 * Saves and reads the sessions of a hall, with the places taken and left worked out from
 * appointments at each read. The counts are not stored, so a booking or cancellation shows up
 * without any update to the session row. One shared condition decides which appointments hold a
 * place, both in the view and in the check that stops a save from cutting capacity too far. The
 * detail of a hall combines its enabled sessions with the bookings of one account.
 */
import { resolveFundAccount } from '../accounts/accounts.ts';
import { Filter } from '../db/filter.ts';
import { queryAll, queryList, queryNumber } from '../db/query.ts';
import type { VenueSessionRow } from '../db/schema/venues.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { normalizeVenueClock } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { booleanFlag, textField, toFlag, trimmed } from '../domain/input.ts';
import { positiveInteger } from '../domain/money.ts';
import type { PageInput } from '../domain/paging.ts';
import {
  ACTIVE_APPOINTMENT,
  cataloguePage,
  type EntryInput,
  type EntryKind,
  readEntryId,
  readPlacement,
  requireEntry,
  saveEntry,
} from './catalogue.ts';
import { type ExhibitionHallView, exhibitionHall } from './halls.ts';

export interface VenueSessionView extends VenueSessionRow {
  hall_name: string;
  /**
   * Taken from the hall, as the session row has no venue of its own.
   */
  venue_id: string;
  venue_name: string;
  /** Places taken, by visitors who have checked in too. */
  reserved_count: number;
  checked_in_count: number;
  /**
   * Never below 0.
   */
  remaining_capacity: number;
}

interface ExhibitionDetail extends ExhibitionHallView {
  session_list: (VenueSessionView & { reserved: boolean })[];
}

type VenueSessionInput = EntryInput<'hallId' | 'name' | 'startTime' | 'endTime' | 'capacity' | 'appointmentRequired'>;

const SESSION: EntryKind = {
  table: 'venue_sessions',
  label: '场次',
  idPrefix: 'SESSION',
  notFoundCode: 'VENUE_SESSION_NOT_FOUND',
  invalidSortCode: 'INVALID_SESSION_SORT',
};

/**
 * Ends inside its WHERE clause, so that users can append AND conditions to pick a session.
 */
const COUNT_PLACES_TAKEN = `SELECT COUNT(*) FROM venue_appointments a WHERE ${ACTIVE_APPOINTMENT}`;

/**
 * With capacity 1 and one visitor reserved or checked in, reserved_count is 1 and
 * remaining_capacity 0. A checked-in visitor counts in both reserved_count and checked_in_count,
 * so the two must not be added together.
 */
const SELECT_SESSIONS = `
  SELECT s.*, h.name AS hall_name, h.venue_id, v.name AS venue_name,
    (${COUNT_PLACES_TAKEN} AND a.session_id = s.id) AS reserved_count,
    (SELECT COUNT(*) FROM venue_appointments WHERE session_id = s.id AND status = 'CHECKED_IN') AS checked_in_count,
    MAX(0, s.capacity - (${COUNT_PLACES_TAKEN} AND a.session_id = s.id)) AS remaining_capacity
  FROM venue_sessions s
  JOIN exhibition_halls h ON h.id = s.hall_id
  JOIN venues v ON v.id = h.venue_id`;

export const venueSession = (exchange: ExchangeContext, id: unknown): VenueSessionView =>
  requireEntry(exchange, SESSION, `${SELECT_SESSIONS} WHERE s.id = ?`, id);

export function listVenueSessions(
  { db }: ExchangeContext,
  input: PageInput & Input<'hallId' | 'venueId' | 'enabled'> = {},
): VenueSessionView[] {
  return queryList(db, {
    select: SELECT_SESSIONS,
    filter: new Filter()
      .equals('s.hall_id', trimmed(input.hallId))
      .equals('h.venue_id', trimmed(input.venueId))
      .flag('s.enabled', input.enabled),
    orderBy: 'h.sort_order, s.sort_order, s.start_time_str, s.id',
    page: cataloguePage(input),
  });
}

/** A hall with the sessions that members may see, marked where the account holds a place. */
export function exhibitionDetail(exchange: ExchangeContext, id: unknown, fundAccount?: unknown): ExhibitionDetail {
  const hall = exhibitionHall(exchange, id);
  // Collects the account's active bookings in any hall; matching by session id below narrows them
  // to this one. A cancelled appointment is not among them, so its session shows as not reserved.
  const booked = queryAll<{ session_id: string }>(
    exchange.db,
    `SELECT a.session_id FROM venue_appointments a WHERE a.fund_account = ? AND ${ACTIVE_APPOINTMENT}`,
    resolveFundAccount(exchange, fundAccount),
  ).map((appointment) => appointment.session_id);
  const sessions = listVenueSessions(exchange, { hallId: hall.id, enabled: true });
  return { ...hall, session_list: sessions.map((session) => ({ ...session, reserved: booked.includes(session.id) })) };
}

export function upsertVenueSession(exchange: ExchangeContext, input: VenueSessionInput): VenueSessionView {
  const hallId = exhibitionHall(exchange, input.hallId).id;
  const id = readEntryId(SESSION, input.id);
  // Both clocks must be in HH:mm form, so '9:00' is refused. The fixed width makes the text
  // comparison below follow time: '11:00' > '09:00'. A session cannot run past midnight or have
  // zero length.
  const start = normalizeVenueClock(input.startTime, '场次开始时间');
  const end = normalizeVenueClock(input.endTime, '场次结束时间');
  invariant(end > start, 'INVALID_VENUE_SESSION_WINDOW', '场次结束时间必须晚于开始时间');
  // Only an omitted capacity becomes 100; null is passed on and refused as not a positive integer.
  const capacity = input.capacity === undefined ? 100 : positiveInteger(input.capacity, 'capacity');
  const placement = readPlacement(SESSION, input);
  // Counts by the id about to be saved, which gives 0 for a new session. With two places taken, a
  // save with capacity 1 is refused with 409, while capacity 2 passes.
  const placesTaken = queryNumber(exchange.db, `${COUNT_PLACES_TAKEN} AND a.session_id = ?`, id);
  invariant(capacity >= placesTaken, 'SESSION_CAPACITY_BELOW_RESERVED', '场次容量不能小于当前有效预约数', 409);

  // Without a name, the session is called after its window, such as '09:00-11:00'. The entire row
  // is replaced, so an edit must repeat the fields it wants to keep.
  saveEntry<VenueSessionRow>(exchange, SESSION, {
    id,
    hall_id: hallId,
    name: textField(input.name, `${start}-${end}`, 160),
    start_time_str: start,
    end_time_str: end,
    capacity,
    appointment_required: toFlag(booleanFlag(input.appointmentRequired)),
    ...placement,
  });
  const saved = venueSession(exchange, id);
  exchange.eventBus?.publish('venue.session_updated', saved);
  return saved;
}
