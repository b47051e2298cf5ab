/*
 * Serves the administration of venues, halls, sessions, venue goods, appointments and auction
 * activities, with their eligibility lists and pre-auction orders. Changes are audited under
 * `CONFIG`. For an upsert the audit target is usually the record's own id, or a second field such
 * as `name` or `hallId` when the body has no id, so a new record can still be traced. Eligibility
 * has no single id: creating and deleting both record activity and account joined by a slash, so
 * activity `7` and account `F1` give `7/F1` whether they came from the body or the path.
 */
import { type AdminRoutes, audited, csvExport, firstInBody, inBody, inPath, read } from './route-kinds.ts';

/**
 * Used by the pre-auction order list and its CSV export, so a filter added here reaches both; the
 * service methods behind them must then understand it too. The list also passes `limit` and
 * `offset`, the export only these four. They differ in audit as well: the list leaves no event,
 * the export records `PRE_AUCTION_EXPORT`.
 */
const PRE_AUCTION_FILTERS = ['fundAccount', 'activityId', 'status', 'query'] as const;

/** Venues and auction activities. */
export const venueRoutes = {
  'GET /api/admin/venue-center': read(({ service }) => service.venueCenter()),
  'GET /api/admin/venues': read(({ service, paged }) => service.listVenues(paged('query', 'enabled'))),
  'POST /api/admin/venues': audited('CONFIG', 'VENUE_UPSERT', firstInBody(['id', 'name']), ({ service, body }) =>
    service.upsertVenue(body),
  ),
  'POST /api/admin/exhibition-halls': audited(
    'CONFIG',
    'EXHIBITION_HALL_UPSERT',
    firstInBody(['id', 'venueId']),
    ({ service, body }) => service.upsertExhibitionHall(body),
  ),
  'POST /api/admin/venue-sessions': audited(
    'CONFIG',
    'VENUE_SESSION_UPSERT',
    firstInBody(['id', 'hallId']),
    ({ service, body }) => service.upsertVenueSession(body),
  ),
  'POST /api/admin/venue-goods': audited(
    'CONFIG',
    'VENUE_GOOD_UPSERT',
    firstInBody(['id', 'stockCode']),
    ({ service, body }) => service.upsertVenueGood(body),
  ),

  'GET /api/admin/venue-appointments': read(({ service, paged }) =>
    service.listVenueAppointments(paged('venueId', 'sessionId', 'fundAccount', 'status', 'query')),
  ),
  'POST /api/admin/venue-appointments/:appointmentNo/status': audited(
    'CONFIG',
    'VENUE_APPOINTMENT_STATUS',
    inPath('appointmentNo'),
    ({ service, param, fields }) =>
      service.transitionVenueAppointment({ appointmentNo: param('appointmentNo'), ...fields('status', 'reason') }),
  ),

  'GET /api/admin/auction-activities': read(({ service, paged }) =>
    service.listAuctionActivities(paged('status', 'stockCode')),
  ),
  'POST /api/admin/auction-activities': audited(
    'CONFIG',
    'AUCTION_ACTIVITY_UPSERT',
    firstInBody(['activityId', 'stockCode']),
    ({ service, body }) => service.upsertAuctionActivity(body),
  ),
  'POST /api/admin/auction-activities/:activityId/status': audited(
    'CONFIG',
    'AUCTION_ACTIVITY_STATUS_UPDATE',
    inPath('activityId'),
    ({ service, param, body }) =>
      service.setAuctionActivityEnabled({ activityId: param('activityId'), enabled: body.enabled }),
  ),

  'GET /api/admin/auction-eligibility': read(({ service, paged }) =>
    service.listAuctionEligibility(paged('activityId', 'query')),
  ),
  'POST /api/admin/auction-eligibility': audited(
    'CONFIG',
    'AUCTION_ELIGIBILITY_UPSERT',
    inBody('activityId', 'fundAccount'),
    ({ service, body }) => service.upsertAuctionEligibility(body),
  ),
  'DELETE /api/admin/auction-eligibility/:activityId/:fundAccount': audited(
    'CONFIG',
    'AUCTION_ELIGIBILITY_DELETE',
    inPath('activityId', 'fundAccount'),
    ({ service, param }) =>
      service.deleteAuctionEligibility({ activityId: param('activityId'), fundAccount: param('fundAccount') }),
  ),

  'GET /api/admin/pre-auction-orders': read(({ service, paged }) =>
    service.listPreAuctionOrders(paged(...PRE_AUCTION_FILTERS)),
  ),
  'GET /api/admin/pre-auction-orders.csv': csvExport('PRE_AUCTION_EXPORT', 'pre-auction-orders', ({ service, query }) =>
    service.preAuctionOrdersCsv(query(...PRE_AUCTION_FILTERS)),
  ),
  'POST /api/admin/pre-auction-orders/:preAuctionNo/cancel': audited(
    'CONFIG',
    'PRE_AUCTION_CANCEL',
    inPath('preAuctionNo'),
    ({ service, param, body, actor }) =>
      service.cancelPreAuction({ preAuctionNo: param('preAuctionNo'), reason: body.reason, cancelledBy: actor }),
  ),
} satisfies AdminRoutes;
