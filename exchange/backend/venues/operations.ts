/*
 * Gathers the venue functions of the sibling modules into one object, whose keys are the function
 * names, so renaming a function renames its operation too.
 */
import {
  cancelVenueAppointmentForAccount,
  listVenueAppointments,
  makeVenueAppointment,
  transitionVenueAppointment,
  venueAppointment,
} from './appointments.ts';
import { venueCenter } from './center.ts';
import { listVenueGoods, upsertVenueGood, venueGood } from './goods.ts';
import { exhibitionHall, listExhibitionHalls, upsertExhibitionHall, venueDetail } from './halls.ts';
import { exhibitionDetail, listVenueSessions, upsertVenueSession, venueSession } from './sessions.ts';
import { listVenueSections, listVenues, upsertVenue, upsertVenueSection, venue } from './venues.ts';

/**
 * Leaves out venueSection, which goods.ts imports directly; upsertVenueSection and
 * listVenueSections are the section operations here. A new function becomes an operation only once
 * it is added to this object.
 */
export const venueOperations = {
  venue,
  listVenues,
  upsertVenue,
  listVenueSections,
  upsertVenueSection,
  venueDetail,
  exhibitionHall,
  listExhibitionHalls,
  upsertExhibitionHall,
  exhibitionDetail,
  venueSession,
  listVenueSessions,
  upsertVenueSession,
  venueGood,
  listVenueGoods,
  upsertVenueGood,
  venueAppointment,
  listVenueAppointments,
  makeVenueAppointment,
  transitionVenueAppointment,
  cancelVenueAppointmentForAccount,
  venueCenter,
};
