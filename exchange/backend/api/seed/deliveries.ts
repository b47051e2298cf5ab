/*
 * Seeds what happens to goods after a purchase: a pickup application, a shipment with a tracking
 * event, and a return. The shipment needs an open dispatch application, so the pickup seed belongs
 * before it, and all of them depend on what the member holds or has bought. Each function returns
 * false and writes nothing when its table has rows or its precondition is not met.
 */
import { findPosition } from '../../accounts/positions.ts';
import { compactDate, DAY_MS, fromNow, isoDate } from '../../domain/dates.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import { hasRows, SEED_ACTOR } from './common.ts';
import { MEMBER_MOBILE } from './customers.ts';
import { FIRST_INSTRUMENT, MEMBER } from './market.ts';

const PICKUP_AMOUNT = 4;
const COURIER_NO = 'LOCAL-SF-20260818001';

export function seedPickupApplication(service: ExchangeService): boolean {
  // A missing position counts as zero, so the seed is skipped instead of applying for pieces the
  // member does not have.
  const available = findPosition(service, MEMBER, FIRST_INSTRUMENT)?.enable_amount ?? 0;
  if (hasRows(service, 'pickup_applications') || available < PICKUP_AMOUNT) return false;
  service.createPickupApplication({
    fundAccount: MEMBER,
    stockCode: FIRST_INSTRUMENT,
    amount: PICKUP_AMOUNT,
    pickingType: 'DispatchingDilivery',
    pickingDate: compactDate(isoDate(fromNow(DAY_MS))),
    pickingAddress: '上海市浦东新区世纪大道 100 号（演示）',
    pickingName: '演示收货人',
    phoneCode: MEMBER_MOBILE,
    remark: '管理端提货审核与交割演示单',
    idempotencyKey: 'seed-pickup-demo-001',
  });
  return true;
}

export function seedLogistics(service: ExchangeService): boolean {
  if (hasRows(service, 'logistics_shipments')) return false;
  // The type reads DISPATCH here, not DispatchingDilivery as given on creation. Applications in
  // any other status are passed over.
  const pickup = service
    .listPickupApplications({ fundAccount: MEMBER, limit: 1000 })
    .find(({ picking_type, status }) => picking_type === 'DISPATCH' && ['PENDING', 'APPROVED'].includes(status));
  if (!pickup) return false;

  const pickupNo = pickup.pickup_no;
  // A pending application is approved before it is shipped. One that is already approved skips
  // this step.
  if (pickup.status === 'PENDING') {
    const note = '演示配送申请自动审核通过';
    service.transitionPickupApplication({ pickupNo, status: 'APPROVED', note, actor: SEED_ACTOR });
  }
  service.createLogisticsShipment({
    pickupNo,
    courierNo: COURIER_NO,
    carrierCode: 'LOCAL_SF',
    carrierName: '本地顺丰演示',
    actor: SEED_ACTOR,
    idempotencyKey: 'seed-logistics-demo-v021',
  });
  // The courier number ties the event to the shipment created above, so the order of the two calls
  // matters.
  service.addLogisticsEvent({
    courierNo: COURIER_NO,
    eventStatus: '快件已到达上海转运中心',
    location: '上海市浦东新区',
    shippingStatus: 'IN_TRANSIT',
    actor: SEED_ACTOR,
    idempotencyKey: 'seed-logistics-event-demo-v021',
  });
  return true;
}

export function seedTradeReturn(service: ExchangeService): boolean {
  if (hasRows(service, 'trade_returns')) return false;
  // With a limit of 1 there is at most one purchase, and an empty list leaves purchase undefined.
  const [purchase] = service.returnEligibility({ fundAccount: MEMBER, limit: 1 });
  if (!purchase) return false;
  service.returnPurchasedTrade({
    fundAccount: MEMBER,
    buyId: purchase.buy_id,
    actor: SEED_ACTOR,
    idempotencyKey: 'seed-trade-return-demo-v022',
  });
  return true;
}
