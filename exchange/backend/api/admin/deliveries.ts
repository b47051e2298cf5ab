/*
 * Serves the administrator's side of physical delivery: pickup applications, shipments with their
 * events, and goods returns. The lists go through `read` with paging, while the four changes are
 * audited under `CONFIG` and pass the caller's user name to the service as `actor`. The three that
 * create something also pass an idempotency key.
 */
import { type AdminCall, type AdminRoutes, audited, inBody, inPath, read } from './route-kinds.ts';

function transitionPickup({ service, param, fields, actor }: AdminCall) {
  return service.transitionPickupApplication({ pickupNo: param('pickupNo'), ...fields('status', 'note'), actor });
}

function createShipment({ service, body, actor, headerKey }: AdminCall) {
  // Order matters in this object: `actor` and `idempotencyKey` follow the spread, so they replace
  // fields of the same name in the body. That holds even without the header, when the key becomes
  // undefined instead of falling back to the body's.
  return service.createLogisticsShipment({ ...body, actor, idempotencyKey: headerKey });
}

function addShipmentEvent({ service, body, param, actor, headerKey }: AdminCall) {
  // `courierNo` also follows the spread, so the event goes to the shipment named in the path,
  // which is the one audited.
  return service.addLogisticsEvent({ ...body, courierNo: param('courierNo'), actor, idempotencyKey: headerKey });
}

function returnGoods({ service, fields, actor, headerKey }: AdminCall) {
  const purchase = fields('fundAccount', 'buyId', 'stockCode', 'amount');
  return service.returnPurchasedTrade({ ...purchase, actor, idempotencyKey: headerKey });
}

/** Pickups, logistics and goods returns. */
export const deliveryRoutes = {
  'GET /api/admin/pickups': read(({ service, paged }) =>
    service.listPickupApplications(paged('fundAccount', 'stockCode', 'status', 'query')),
  ),
  'POST /api/admin/pickups/:pickupNo/status': audited(
    'CONFIG',
    'PICKUP_STATUS_UPDATE',
    inPath('pickupNo'),
    transitionPickup,
  ),

  'GET /api/admin/logistics': read(({ service, paged }) =>
    service.listLogisticsShipments(paged('fundAccount', 'status', 'query')),
  ),
  'POST /api/admin/logistics': audited('CONFIG', 'LOGISTICS_CREATE', inBody('pickupNo'), createShipment),
  'POST /api/admin/logistics/:courierNo/events': audited(
    'CONFIG',
    'LOGISTICS_EVENT_CREATE',
    inPath('courierNo'),
    addShipmentEvent,
  ),

  'GET /api/admin/return-eligibility': read(({ service, paged }) =>
    service.returnEligibility(paged('fundAccount', 'query')),
  ),
  'GET /api/admin/returns': read(({ service, paged }) =>
    service.listTradeReturns(paged('fundAccount', 'stockCode', 'query')),
  ),
  'POST /api/admin/returns': audited('CONFIG', 'GOODS_RETURN', inBody('buyId'), returnGoods),
} satisfies AdminRoutes;
