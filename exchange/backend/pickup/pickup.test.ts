/*
 * Drives pickups through the fixture's service, from application and shipping to completion,
 * rejection or revocation, and checks what happens to the position on the way. Each test opens an
 * exchange of its own, so positions, messages and risk events start afresh. Refusals are compared
 * by code, status or message. Where a test needs records that contradict each other, it writes
 * them with SQL directly.
 */
import { describe, expect, it } from 'vitest';
import { queryAll } from '../db/query.ts';
import { passTime } from '../testing/clock.ts';
import { BUYER, createTestExchange, refusalOf, SELLER, STOCK } from '../testing/exchange-fixture.ts';
import type { PickupInput } from './application.ts';

/**
 * Ends in a lower-case x, which the identity check accepts. The masked form expected below keeps
 * the first three and last four characters.
 */
const ID_CARD = '33010619900101123x';
/**
 * The odd spelling of the type and the slashes in the date are deliberate input: the pickup must
 * come out as a courier one dated 20260818.
 */
const BY_COURIER = {
  fundAccount: SELLER,
  stockCode: STOCK,
  amount: 4,
  pickingType: 'DispatchingDilivery',
  pickingDate: '2026/08/18',
  pickingAddress: '西湖区孤山路 1 号',
  pickingName: '张三',
  phoneCode: '13800000000',
};

function openWarehouse() {
  const fixture = createTestExchange();
  const { service } = fixture;
  const apply = (input: PickupInput = {}) => service.createPickupApplication({ ...BY_COURIER, ...input }).pickup_no;
  // Returns the whole view after the change, while apply returns just the number.
  const move = (pickupNo: string, status: string) =>
    service.transitionPickupApplication({ pickupNo, status, actor: 'operator' });
  const approved = (input?: PickupInput) => move(apply(input), 'APPROVED').pickup_no;
  const holding = () => {
    const position = service.pickupAvailability({ fundAccount: SELLER, stockCode: STOCK });
    return { held: position.current_amount, available: position.delivery_amount, frozen: position.frozen_amount };
  };
  return { ...fixture, apply, move, approved, holding };
}

describe('a courier pickup', () => {
  it('runs from application through an exception to completion, and the goods leave the position', () => {
    const { service, events, apply, move, holding } = openWarehouse();
    const pickupNo = apply();
    expect(service.pickupApplication(pickupNo)).toMatchObject({ picking_date: '20260818', express_fee: 40000 });
    // Applying freezes goods without removing them, so the 100 held stay 100 until completion.
    expect(holding()).toEqual({ held: 100, available: 96, frozen: 4 });
    expect(refusalOf(() => service.createLogisticsShipment({ pickupNo })).code).toBe('PICKUP_NOT_APPROVED');

    move(pickupNo, 'approved');
    // A courier pickup cannot be completed on approval alone: first a shipment must exist, and
    // further down it must also be delivered.
    expect(refusalOf(() => move(pickupNo, 'COMPLETED')).code).toBe('LOGISTICS_REQUIRED');
    const { courier_no: courierNo, recipient_name: recipient } = service.createLogisticsShipment({ pickupNo });
    expect([courierNo, recipient]).toEqual([expect.stringMatching(/^LOC\d{18}$/), '张三']);
    // Once shipped, the pickup can no longer be rejected.
    expect(refusalOf(() => move(pickupNo, 'REJECTED')).code).toBe('PICKUP_ALREADY_SHIPPED');

    // An exception does not end a shipment, so the delivery below is still accepted.
    service.addLogisticsEvent({ courierNo, eventStatus: '包装破损', shippingStatus: 'exception' });
    expect(service.listLogisticsShipments({ status: 'EXCEPTION', query: '青玉' })).toHaveLength(1);
    expect(refusalOf(() => move(pickupNo, 'COMPLETED')).code).toBe('LOGISTICS_NOT_DELIVERED');
    // Nothing else happened to the shipment in that minute, so the time is stored with zero
    // seconds.
    const delivery = { courierNo, eventStatus: '已签收', shippingStatus: 'DELIVERED', eventTime: '2026-08-18T08:00Z' };
    expect(service.addLogisticsEvent(delivery).delivered_at).toBe('2026-08-18T08:00:00.000Z');
    expect(refusalOf(() => service.addLogisticsEvent(delivery)).code).toBe('LOGISTICS_ALREADY_DELIVERED');

    expect(move(pickupNo, 'COMPLETED')).toMatchObject({ sdcpropapply_status: '2', completed_by: 'operator' });
    // Completing again is accepted but has no effect: 96 stay held rather than 92, and
    // pickup.completed appears once in the events.
    move(pickupNo, 'COMPLETED');
    expect(holding()).toEqual({ held: 96, available: 96, frozen: 0 });
    expect(events.map(({ type }) => type)).toEqual([
      'pickup.submitted',
      'pickup.approved',
      'logistics.shipped',
      'logistics.updated',
      'logistics.delivered',
      'pickup.completed',
    ]);
    expect(service.logisticsAudit()).toMatchObject({ ok: true, shipmentCount: 1, deliveredCount: 1 });
    expect(service.ledgerAudit().issues).toEqual([]);
  });

  it.each([
    ['the minute in which it is entered means now', 20_000, '2026-03-13T02:00:40.000Z'],
    ['an earlier minute means no sooner than what happened in it', 60_000, '2026-03-13T02:00:20.000Z'],
  ])('takes whole minutes for an event: %s', (_, enteredAfter, expected) => {
    // The clock starts at 02:00:00Z and the shipment is made at 02:00:20, while the event gives
    // 10:00+08:00, the minute 02:00Z. Entered 20 seconds later, at 02:00:40, it falls in the
    // current minute and takes that moment. Entered 60 seconds later, at 02:01:20, the minute is
    // past, so it takes the time of the shipping event, 02:00:20.
    const { service, approved } = openWarehouse();
    passTime(20_000);
    const { courier_no: courierNo } = service.createLogisticsShipment({ pickupNo: approved() });
    passTime(enteredAfter);
    const event = { courierNo, eventStatus: '已揽收', eventTime: '2026-03-13T10:00+08:00' };
    expect(service.addLogisticsEvent(event).latest_event).toMatchObject({
      event_status: '已揽收',
      event_time: expected,
    });
  });

  it('tells the member of an event once, in escaped HTML', () => {
    const { service, approved } = openWarehouse();
    service.createLogisticsShipment({ pickupNo: approved(), courierNo: ' sf-1001 ' });
    const event = { courierNo: 'SF-1001', eventStatus: '<b>到达</b>', location: 'A&B', idempotencyKey: 'k' };
    service.addLogisticsEvent(event);
    // The second call repeats the key and the request, so it adds nothing: the two events are the
    // shipping one and this one, and a single message is stored.
    expect(service.addLogisticsEvent(event).events).toHaveLength(2);
    expect(service.listAdminMessages({ query: '物流状态已更新' })).toMatchObject([
      { message_text: '<p>&lt;b&gt;到达&lt;/b&gt;</p><p>地点：A&amp;B</p><p>运单号：SF-1001</p>' },
    ]);
  });

  // The first case conflicts because courier numbers are compared in upper case. An empty carrier
  // name is refused like a blank one; the default applies only when the name is left out.
  it.each([
    [{ courierNo: 'sf-1001' }, 'COURIER_NO_CONFLICT'],
    [{ courierNo: 'SF_1002' }, 'INVALID_COURIER_NO'],
    [{ carrierName: ' ' }, 'CARRIER_NAME_REQUIRED'],
    [{ carrierName: '' }, 'CARRIER_NAME_REQUIRED'],
    [{ recipientMobile: '123' }, 'INVALID_RECIPIENT_MOBILE'],
  ])('is not shipped with %o', (fault, code) => {
    const { service, approved } = openWarehouse();
    service.createLogisticsShipment({ pickupNo: approved(), courierNo: 'SF-1001' });
    // Ships a second approved pickup, since the first would be refused for already having a
    // shipment before its waybill was read.
    expect(refusalOf(() => service.createLogisticsShipment({ pickupNo: approved(), ...fault })).code).toBe(code);
  });

  it('is found out by the audit when its records do not fit together', () => {
    const { db, service, approved } = openWarehouse();
    const pickupNo = approved();
    service.createLogisticsShipment({ pickupNo, courierNo: 'SF-1001' });
    // One shipment is given all three faults at once: no events at all, a delivered status without
    // a delivery event, and a pickup that was rejected. The issues are expected in the order in
    // which the audit runs its queries.
    db.exec(`
      DELETE FROM logistics_events;
      UPDATE logistics_shipments SET shipping_status = 'DELIVERED';
      UPDATE pickup_applications SET status = 'REJECTED'`);
    expect(service.logisticsAudit().issues).toEqual([
      { code: 'INVALID_PICKUP_LINK', courierNo: 'SF-1001', pickupNo },
      { code: 'MISSING_LOGISTICS_EVENT', courierNo: 'SF-1001' },
      { code: 'DELIVERED_EVENT_MISSING', courierNo: 'SF-1001' },
    ]);
  });
});

describe('a pickup application', () => {
  // Each case spoils one field of a valid application. 101 is one more than the 100 held, 30
  // February does not exist, and an identity number that is already masked does not pass as a real
  // one.
  it.each([
    [{ amount: 101 }, 'INSUFFICIENT_PICKUP_POSITION'],
    [{ pickingType: '03' }, 'INVALID_PICKUP_TYPE'],
    [{ pickingDate: '2026-02-30' }, 'INVALID_PICKUP_DATE'],
    [{ pickingAddress: ' ' }, 'PICKUP_ADDRESS_REQUIRED'],
    [{ phoneCode: '23800000000' }, 'INVALID_PICKUP_PHONE'],
    [{ pickingType: 'SELF', idCard: '330**********123x' }, 'INVALID_PICKUP_ID_CARD'],
  ])('with %o leaves nothing but a risk event', (fault, code) => {
    const { service, apply, holding } = openWarehouse();
    expect(refusalOf(() => apply(fault)).code).toBe(code);
    expect(holding().frozen).toBe(0);
    // The risk event has to outlive the refusal that undid everything else.
    expect(service.listRiskEvents()).toMatchObject([{ operation: 'PICKUP_APPLY', error_code: code }]);
  });

  it('stores the identity number masked, wherever it goes', () => {
    const { db, apply } = openWarehouse();
    apply({ pickingType: '01', idCard: ID_CARD, idempotencyKey: 'k' });
    // This call must fail, because a refused application is what puts a row into risk_events; the
    // one before it fills the other three tables.
    refusalOf(() => apply({ pickingType: '01', idCard: ID_CARD, amount: 999 }));
    for (const table of ['pickup_applications', 'idempotency_records', 'integration_outbox', 'risk_events']) {
      const stored = JSON.stringify(queryAll(db, `SELECT * FROM ${table}`));
      expect(stored).toContain('330**********123x');
      expect(stored).not.toContain(ID_CARD);
    }
  });

  it('can be revoked by its member until it is approved, and rejected after that', () => {
    const { service, apply, move, approved, holding } = openWarehouse();
    const revoke = (pickupNo: string, fundAccount = SELLER) =>
      service.cancelPickupForAccount({ pickupNo, fundAccount });
    // Both applications draw on the same position, 4 each. Revoking one and rejecting the other
    // must therefore bring the frozen amount back from 8 to 0.
    const [waiting, accepted] = [apply(), approved()];
    // A pickup that belongs to another account is refused with 403, and remains open for its own
    // member to revoke.
    expect(refusalOf(() => revoke(waiting, BUYER)).statusCode).toBe(403);
    expect(revoke(waiting)).toMatchObject({ status: 'REVOKED', review_note: '用户撤销', reviewed_by: '' });
    // After approval the member can no longer withdraw, but the operator can still reject, as the
    // next step shows.
    expect(refusalOf(() => revoke(accepted)).message).toBe('提货申请不能从 APPROVED 变更为 REVOKED');

    move(accepted, 'REJECTED');
    expect(holding()).toEqual({ held: 100, available: 100, frozen: 0 });
    expect(service.listPickupApplications({ status: 'rejected' })).toMatchObject([{ pickup_no: accepted }]);
    expect(service.ledgerAudit().issues).toEqual([]);
  });

  it('is not completed when its goods are no longer frozen', () => {
    const { db, move, approved } = openWarehouse();
    const pickupNo = approved({ pickingType: 'SELF', idCard: ID_CARD });
    // One less than the 4 that the pickup froze, so completion cannot take its goods out.
    db.exec('UPDATE positions SET frozen_amount = 3');
    expect(refusalOf(() => move(pickupNo, 'COMPLETED')).message).toBe('提货冻结持仓不足，交割已回滚');
  });
});
