/*
 * Exercises the venue catalogue and the appointments through the service of a test exchange. The
 * first group covers saving, defaults, refusals and the undoing of half-finished saves; the second
 * follows bookings through cancellation, check-in and a full session. Most cases start from
 * openVenue, which sets up two venues, with one hall and one session in WEST. Tests change that
 * setup by saving the same ids again, which replaces the rows.
 */
import { describe, expect, it } from 'vitest';
import { BUYER, createTestExchange, refusalOf, SELLER, STOCK } from '../testing/exchange-fixture.ts';

/**
 * The capacity of 1 lets a single booking fill the session.
 */
const MORNING = { id: 'AM', hallId: 'HALL', startTime: '09:00', endTime: '11:00', capacity: 1 };

function openVenue() {
  const fixture = createTestExchange();
  const { service } = fixture;
  service.upsertVenue({ id: 'WEST', name: '西湖馆' });
  service.upsertVenue({ id: 'EAST', name: '东湖馆' });
  service.upsertExhibitionHall({ id: 'HALL', venueId: 'WEST', name: '玉器展' });
  service.upsertVenueSession(MORNING);
  // Drops the events published by the setup, so a test sees just its own.
  fixture.events.length = 0;
  return fixture;
}

describe('the venue catalogue', () => {
  it('gives a venue one first section, and resets the fields that a save leaves out', () => {
    const { service } = openVenue();
    // An empty businessHours is kept as empty, whereas leaving the field out, as the next save
    // does, brings back '09:00-18:00'.
    const edited = service.upsertVenue({ id: 'WEST', name: '西湖馆', address: '孤山路', businessHours: '' });
    expect(edited).toMatchObject({ address: '孤山路', business_hours: '', hall_count: 1 });
    const reset = service.upsertVenue({ id: 'WEST', name: '西湖馆' });
    expect(reset).toMatchObject({ address: '', business_hours: '09:00-18:00', created_at: edited.created_at });
    // WEST has been saved three times by now, yet still has one section.
    expect(service.listVenueSections({ venueId: 'WEST' })).toMatchObject([{ name: '精选拍品', sort_order: 10 }]);
    expect(service.listVenues({ query: '西湖' })).toMatchObject([{ id: 'WEST' }]);
  });

  it('saves no venue without its first section', () => {
    const { host, service } = createTestExchange();
    // The venue row is written before its section, so failing the section insert shows that the
    // savepoint takes the venue back as well.
    const repair = host.fail('sqlQuery', ({ sql }) => sql.startsWith('INSERT INTO venue_sections'));
    expect(() => service.upsertVenue({ id: 'WEST', name: '西湖馆' })).toThrow('Injected');
    repair();
    expect(service.listVenues()).toEqual([]);
  });

  it('hides a disabled hall from the detail but still counts it', () => {
    const { service } = openVenue();
    // Has no id, so it is a second hall beside HALL rather than an edit.
    service.upsertExhibitionHall({ venueId: 'WEST', name: '闭展', enabled: 'off' });
    expect(service.venueDetail(' WEST ')).toMatchObject({ hall_count: 2, hall_list: [{ id: 'HALL' }] });
  });

  // Each row changes one field of MORNING, which is valid otherwise, so the code can be traced to
  // that field. The start of 18:00 fails against the unchanged end of 11:00.
  it.each([
    [{ hallId: '' }, 'EXHIBITION_HALL_NOT_FOUND', '展览 (empty) 不存在'],
    [{ startTime: '9:00' }, 'INVALID_VENUE_CLOCK', '场次开始时间 必须使用 HH:mm 格式'],
    [{ startTime: '18:00' }, 'INVALID_VENUE_SESSION_WINDOW', '场次结束时间必须晚于开始时间'],
    [{ capacity: null }, 'INVALID_INTEGER', 'capacity 必须是正整数'],
    [{ sortOrder: 1.5 }, 'INVALID_SESSION_SORT', '场次排序必须是整数'],
  ])('refuses a session with %o', (fault, code, message) => {
    const { service } = openVenue();
    expect(refusalOf(() => service.upsertVenueSession({ ...MORNING, ...fault }))).toMatchObject({ code, message });
  });

  it('keeps one good for an instrument in a section, and orders goods by price on request', () => {
    const { service } = openVenue();
    const good = { venueId: 'WEST', stockCode: 'jade' };
    const first = service.upsertVenueGood({ ...good, id: 'G1', sessionId: 'AM' });
    expect(first).toMatchObject({ stock_code: STOCK, apply_price: 10000, hall_name: '玉器展' });
    // Names no section, so it lands in the default one where G1 already shows the instrument. G1
    // is edited and G2 never exists; the session left out becomes null.
    const again = service.upsertVenueGood({ ...good, id: 'G2', applyPrice: '120' });
    expect(again).toMatchObject({ id: 'G1', apply_price: 12000, session_id: null });

    // A different section is a different slot, so the same instrument can be shown again under G3.
    service.upsertVenueGood({ ...good, id: 'G3', sectionName: '特展', applyPrice: '300' });
    expect(service.listVenueGoods({ order: 'price DESC' })).toMatchObject([{ id: 'G3' }, { id: 'G1' }]);
    expect(service.listVenueGoods({ order: 'asc' })).toMatchObject([{ id: 'G1' }, { id: 'G3' }]);
    // Without sectionName this aims G3 at the default section, which G1 occupies.
    expect(refusalOf(() => service.upsertVenueGood({ ...good, id: 'G3' }))).toMatchObject({
      code: 'VENUE_GOOD_CONFLICT',
      statusCode: 409,
    });
  });

  // CASE and AM both belong to WEST while the good is saved in EAST. The price '0' is not blank,
  // so it does not fall back to the last price.
  it.each([
    [{ sectionId: 'CASE' }, 'VENUE_SECTION_MISMATCH'],
    [{ sessionId: 'AM' }, 'VENUE_SESSION_MISMATCH'],
    [{ applyPrice: '0' }, 'INVALID_VENUE_GOOD_PRICE'],
  ])('refuses a good with %o and leaves no section behind', (fault, code) => {
    const { service } = openVenue();
    service.upsertVenueSection({ id: 'CASE', venueId: 'WEST', name: '展柜' });
    const good = { venueId: 'EAST', stockCode: STOCK, sectionName: '新展区', ...fault };
    expect(refusalOf(() => service.upsertVenueGood(good)).code).toBe(code);
    // The one section left is the one EAST received when it was created. In the session and price
    // cases the new section had already been written when the refusal came.
    expect(service.listVenueSections({ venueId: 'EAST' })).toHaveLength(1);
  });

  it('knows a section by its name, and lets no other take its id', () => {
    const { service } = openVenue();
    service.upsertVenueSection({ id: 'CASE', venueId: 'WEST', name: '展柜' });
    // The name matches CASE, so CASE is edited and the id OTHER is ignored.
    const edited = service.upsertVenueSection({ id: 'OTHER', venueId: 'WEST', name: '展柜', sortOrder: -1 });
    expect(edited).toMatchObject({ id: 'CASE', sort_order: -1 });
    // In EAST the name is new, so the given id counts, and it is already in use in WEST.
    const clash = refusalOf(() => service.upsertVenueSection({ id: 'CASE', venueId: 'EAST', name: '展柜' }));
    expect(clash).toMatchObject({ code: 'VENUE_SECTION_CONFLICT', statusCode: 409 });
  });
});

describe('visit appointments', () => {
  const visit = { sessionId: 'AM', fundAccount: BUYER };

  it('takes a place once, frees it on cancellation, and revives the same appointment', () => {
    const { service, events } = openVenue();
    const { appointment_no: appointmentNo } = service.makeVenueAppointment(visit);
    // Booking again returns the appointment already held, and the check on events below shows that
    // no second one is announced.
    expect(service.makeVenueAppointment(visit).appointment_no).toBe(appointmentNo);
    expect(events.map(({ type }) => type)).toEqual(['venue.appointment_created']);
    expect(service.exhibitionDetail('HALL', BUYER).session_list).toMatchObject([
      { name: '09:00-11:00', reserved: true, remaining_capacity: 0 },
    ]);
    // The buyer holds the only place, so another account finds the session full.
    const rival = { ...visit, fundAccount: SELLER };
    expect(refusalOf(() => service.makeVenueAppointment(rival)).code).toBe('VENUE_SESSION_FULL');

    // Later spreads win, so passing rival swaps in the seller's account and tries to cancel the
    // buyer's appointment.
    const cancel = (input: object) => service.cancelVenueAppointmentForAccount({ appointmentNo, ...visit, ...input });
    expect(refusalOf(() => cancel(rival)).statusCode).toBe(403);
    // A reason of one letter between spaces is refused, while leaving the reason out uses the
    // default text.
    expect(refusalOf(() => cancel({ reason: ' x ' })).code).toBe('VENUE_APPOINTMENT_CANCEL_REASON_REQUIRED');
    expect(cancel({})).toMatchObject({ status: 'CANCELLED', cancel_reason: '用户取消' });
    expect(service.exhibitionDetail('HALL', BUYER).session_list).toMatchObject([
      { reserved: false, remaining_capacity: 1 },
    ]);
    // The new booking reuses the cancelled appointment's number and clears the traces of its
    // cancellation.
    expect(service.makeVenueAppointment(visit)).toMatchObject({
      appointment_no: appointmentNo,
      status: 'RESERVED',
      cancel_reason: '',
      cancelled_at: null,
    });
  });

  it('holds the place of a visitor who has checked in', () => {
    const { service } = openVenue();
    // Raises the capacity of AM to 2 by saving the same id, to make room for both accounts.
    service.upsertVenueSession({ ...MORNING, capacity: 2 });
    const { appointment_no: appointmentNo } = service.makeVenueAppointment(visit);
    service.makeVenueAppointment({ ...visit, fundAccount: SELLER });
    // The status is accepted in lower case.
    service.transitionVenueAppointment({ appointmentNo, status: 'checked_in' });

    const cancellation = refusalOf(() => service.transitionVenueAppointment({ appointmentNo, status: 'CANCELLED' }));
    expect(cancellation.code).toBe('VENUE_APPOINTMENT_FINAL');
    // MORNING asks for capacity 1, but the checked-in buyer and the reserved seller hold two
    // places.
    expect(refusalOf(() => service.upsertVenueSession(MORNING)).code).toBe('SESSION_CAPACITY_BELOW_RESERVED');
    // The buyer is now checked in, so the seller's is the one appointment still reserved.
    expect(service.listVenueAppointments({ status: 'reserved', query: '西湖' })).toMatchObject([{ user_name: '卖家' }]);
    expect(service.venueCenter().summary).toMatchObject({ reserved_count: 1, checked_in_count: 1, capacity: 2 });
  });

  it('takes no booking in a disabled venue', () => {
    const { service } = openVenue();
    // The hall and the session stay enabled; disabling the venue above them is enough to refuse
    // the booking. The name is repeated because a save without one is refused.
    service.upsertVenue({ id: 'WEST', name: '西湖馆', enabled: false });
    expect(refusalOf(() => service.makeVenueAppointment(visit)).code).toBe('VENUE_SESSION_DISABLED');
  });
});
