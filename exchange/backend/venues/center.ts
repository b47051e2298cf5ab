/*
 * Reads the catalogue lists and the appointments through their own modules, then derives the
 * summary from those arrays in memory, so a page limit on a list also bounds the figures taken
 * from it.
 */
import { countBy } from '../../shared/lists.ts';
import type { AppointmentStatus } from '../db/schema/venues.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { sumOf } from '../domain/money.ts';
import { listVenueAppointments } from './appointments.ts';
import { listVenueGoods } from './goods.ts';
import { listExhibitionHalls } from './halls.ts';
import { listVenueSessions } from './sessions.ts';
import { listVenueSections, listVenues } from './venues.ts';

/** The whole catalogue with its appointments, for administrators. The summary counts what the lists hold. */
export function venueCenter(exchange: ExchangeContext) {
  // No filter is passed, so disabled entries are listed too; active_venue_count below picks out
  // the enabled venues.
  const venues = listVenues(exchange);
  const halls = listExhibitionHalls(exchange);
  const sessions = listVenueSessions(exchange);
  const sections = listVenueSections(exchange);
  const goods = listVenueGoods(exchange);
  const appointments = listVenueAppointments(exchange);
  // Matches one exact status, so a checked-in visitor is not in reserved_count here, unlike the
  // reserved_count of a session.
  const countIn = (wanted: AppointmentStatus) => countBy(appointments, ({ status }) => status === wanted);
  const summary = {
    venue_count: venues.length,
    active_venue_count: countBy(venues, (venue) => venue.enabled),
    hall_count: halls.length,
    session_count: sessions.length,
    goods_count: goods.length,
    reserved_count: countIn('RESERVED'),
    checked_in_count: countIn('CHECKED_IN'),
    cancelled_count: countIn('CANCELLED'),
    capacity: sumOf(sessions, (session) => session.capacity),
  };
  return { venues, halls, sessions, sections, goods, appointments, summary };
}
