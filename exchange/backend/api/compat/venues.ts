/*
 * Serves the exhibition side: venues, halls, sections, the goods on show, and the member's
 * appointments. Listings of venues, sections and goods ask the service for enabled entries only,
 * and picture paths are turned into URLs on the way out. Two goods routes share one paging
 * function and differ in the place they filter by. Making, listing and cancelling appointments go
 * through the call's fund account, which the hall detail also receives.
 */
import { slicePage } from '../../domain/paging.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import { jsonData, jsonDataUnlessEmpty, success } from './envelope.ts';
import { formatDateTime, h5ImageUrl, minorMoney } from './formats.ts';
import type { CompatRoutes, MemberCall } from './member-call.ts';
import { pageWindow } from './paging.ts';

type VenueGood = ReturnType<ExchangeService['listVenueGoods']>[number];
type Appointment = ReturnType<ExchangeService['listVenueAppointments']>[number];

/**
 * The most goods fetched for one request. Totals are counted from the fetched rows, so this is
 * also the ceiling of total_count for goods.
 */
const MOST_GOODS = 2000;
const SESSION_ID = ['session_info_id', 'sessionInfoId'];

/**
 * Returns a copy with pic_url replaced, and the generic keeps the row's other fields typed. It
 * serves venues, halls and the hall detail alike.
 */
const withPicture = <Row extends { pic_url: string }>(row: Row) => ({ ...row, pic_url: h5ImageUrl(row.pic_url) });

/**
 * The id and the stock code and name each go out under two keys. The total is that of the whole
 * result, not of the page, and is repeated on each row.
 */
function h5VenueGood(good: VenueGood, total: number) {
  return {
    id: good.id,
    good_id: good.id,
    venue_id: good.venue_id,
    section_id: good.section_id,
    session_info_id: good.session_id,
    stock_code: good.stock_code,
    otc_code: good.stock_code,
    stock_name: good.stock_name,
    otc_name: good.stock_name,
    apply_price: minorMoney(good.apply_price),
    match_price: minorMoney(good.last_price),
    pic_url: h5ImageUrl(good.pic_url),
    booth_no: good.booth_no,
    total_count: total,
  };
}

/**
 * Lists the fields to send one by one, so a column added to appointments does not reach the client
 * by itself. A null cancel reason becomes blank.
 */
function appointmentRow(appointment: Appointment) {
  return {
    appointment_no: appointment.appointment_no,
    session_id: appointment.session_id,
    session_name: appointment.session_name,
    start_time_str: appointment.start_time_str,
    end_time_str: appointment.end_time_str,
    hall_id: appointment.hall_id,
    hall_name: appointment.hall_name,
    venue_id: appointment.venue_id,
    venue_name: appointment.venue_name,
    status: appointment.status,
    gmt_create: formatDateTime(appointment.created_at),
    checked_in_at: formatDateTime(appointment.checked_in_at),
    cancelled_at: formatDateTime(appointment.cancelled_at),
    cancel_reason: appointment.cancel_reason ?? '',
  };
}

/**
 * The place is given by the route, either venue and section or a session, while search text, order
 * and page are read from the request here.
 */
function goodsPage(
  { service, field }: MemberCall,
  place: { venueId?: unknown; sectionId?: unknown; sessionId?: unknown },
) {
  const page = pageWindow(field('page_no'), field('page_size'), { standard: 20, cap: 1000 });
  // Fetches everything that matches, up to the limit, and not just one page, because the total is
  // needed too.
  const goods = service.listVenueGoods({
    ...place,
    query: field('stock_name', 'query'),
    order: field('order_str'),
    enabled: true,
    limit: MOST_GOODS,
  });
  // With 45 matching goods and a page size of 20, the third page holds 5 rows, and each of them
  // still says 45.
  const list = slicePage(goods, page).map((good) => h5VenueGood(good, goods.length));
  return jsonData([{ total_count: goods.length, list }]);
}

function goodsNames({ service, field }: MemberCall) {
  const goods = service.listVenueGoods({ sessionId: field(...SESSION_ID), enabled: true, limit: MOST_GOODS });
  // Groups goods by name. The first good seen supplies the stock code, and the map keeps the order
  // of first appearance: goods named A, B, A give two entries and a total_count of 2.
  const byName = new Map<string, { stock_code: string; stock_name: string }>();
  for (const { stock_code, stock_name } of goods) {
    if (!byName.has(stock_name)) byName.set(stock_name, { stock_code, stock_name });
  }
  return jsonData([{ total_count: byName.size, list: [...byName.values()] }]);
}

export const venueRoutes = {
  '/314020.htm': ({ service, field }) => {
    const page = pageWindow(field('page_no'), field('page_size'), { standard: 1000, cap: 2000 });
    const venues = service.listVenues({ query: field('name'), enabled: true, ...page });
    // On a venue row total_count means its number of halls, while the outer total_count below is
    // the number of venues in this answer.
    const list = venues.map((venue) => ({ ...withPicture(venue), total_count: venue.hall_count }));
    return { list, total_count: list.length };
  },

  '/314021.htm': ({ service, field }) => {
    const venue = service.venueDetail(field('id', 'venue_id'));
    // The halls carry pictures of their own, so they are converted first and the venue around them
    // after.
    return withPicture({ ...venue, hall_list: venue.hall_list.map(withPicture) });
  },

  '/314022.htm': ({ service, fundAccount, field }) =>
    withPicture(service.exhibitionDetail(field('id', 'hall_id'), fundAccount)),

  '/314023.htm': ({ service, fundAccount, field }) => {
    const sessionId = field('id', 'session_id', 'session_info_id');
    // The session id in the answer comes from the appointment made and not from the request. The
    // reserved flag is a constant, so it is sent whenever the service call returns.
    const { appointment_no, session_id, status } = service.makeVenueAppointment({ fundAccount, sessionId });
    return success({ appointment_no, id: session_id, reserved: true, status });
  },

  '/api/mobile/venue-appointments': ({ service, fundAccount, field }) => {
    // The status and page size are passed on as given, with no default set here.
    const filter = { fundAccount, status: field('status'), limit: field('page_size', 'pageSize') };
    return jsonDataUnlessEmpty(service.listVenueAppointments(filter).map(appointmentRow));
  },

  '/api/mobile/venue-appointments/cancel': ({ service, fundAccount, field }) => {
    // The account goes along with the appointment number, so the service can tell whose
    // appointment is to be cancelled. The default reason is used only when none is given.
    const appointment = service.cancelVenueAppointmentForAccount({
      fundAccount,
      appointmentNo: field('appointment_no', 'appointmentNo'),
      reason: field('reason') ?? '用户取消',
    });
    return success({
      appointment_no: appointment.appointment_no,
      session_id: appointment.session_id,
      status: appointment.status,
      cancelled_at: formatDateTime(appointment.cancelled_at),
      cancel_reason: appointment.cancel_reason ?? '',
    });
  },

  '/314013.htm': ({ service, field }) => {
    // Without a page size up to 1000 sections are asked for. There is no page number, so
    // total_count is simply the length of the list.
    const limit = field('page_size') ?? 1000;
    const list = service.listVenueSections({ venueId: field('venue_id', 'id'), enabled: true, limit });
    return jsonData([{ total_count: list.length, list }]);
  },

  '/314014.htm': (call) =>
    goodsPage(call, { venueId: call.field('venue_id', 'venueId'), sectionId: call.field('section_id', 'sectionId') }),

  '/314004.htm': (call) => goodsPage(call, { sessionId: call.field(...SESSION_ID) }),

  '/314007.htm': goodsNames,
} satisfies CompatRoutes;
