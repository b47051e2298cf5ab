/*
 * Serves the member's pickup requests: checking availability, applying, listing, cancelling,
 * tracking a parcel and reading a fixed warehouse entry. Handlers that touch member data read
 * request values through field(), which takes several alternative names, and pass the call's own
 * fund account to the service. What comes back is renamed into the response keys, with missing
 * shipment values turned into blanks. The two listings run the same query and differ only in row
 * shape and envelope.
 */
import { invariant } from '../../domain/errors.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import { jsonData, jsonDataUnlessEmpty, success } from './envelope.ts';
import { formatDateTime, localDate } from './formats.ts';
import type { CompatRoutes, MemberCall } from './member-call.ts';
import { rowLimit } from './paging.ts';

/**
 * Derived from the service's return type, so a column renamed there fails to compile in the row
 * builders here.
 */
type Pickup = ReturnType<ExchangeService['listPickupApplications']>[number];

export const WAREHOUSE = { partFullName: '本地仓储机构', name: '测试管理员', orgAddress: '本地联调环境' };

const ROW_SUCCEEDED = { error_no: '0', error_info: '' };
/**
 * Alternative request names for the goods code, spread into field() by both the availability and
 * the application route.
 */
const GOODS_CODE = ['otc_code', 'stock_code', 'stockCode'];

/**
 * Null shipment columns become blank strings, so a pickup that has no carrier yet still answers
 * with the same three keys.
 */
function shipmentOf({ carrier_name, courier_no, shipping_status }: Pickup) {
  return { logistic: carrier_name ?? '', courier_no: courier_no ?? '', shipping_status: shipping_status ?? '' };
}

/**
 * Builds a row for /619503.htm. The success pair is repeated inside the row, and the pickup number
 * goes out as both apply_no and pickup_no.
 */
function applicationRow(pickup: Pickup) {
  return {
    ...ROW_SUCCEEDED,
    apply_no: pickup.pickup_no,
    pickup_no: pickup.pickup_no,
    otc_account: pickup.fund_account,
    otc_code: pickup.stock_code,
    otc_name: pickup.otc_name,
    occur_amount: pickup.occur_amount,
    picking_type: pickup.picking_type_code,
    picking_date: pickup.picking_date,
    picking_address: pickup.picking_address,
    picking_name: pickup.picking_name,
    phone_code: pickup.phone_code,
    id_card: pickup.id_card,
    remark: pickup.remark,
    express_fee: pickup.express_fee,
    init_date: localDate(pickup.created_at),
    sdcpropapply_status: pickup.sdcpropapply_status,
    review_note: pickup.review_note,
    ...shipmentOf(pickup),
  };
}

/**
 * Presents the same pickup as applicationRow but under the key names of /314036.htm: the address
 * becomes express_address, the name receiver, the phone contact. The quantity is sent under two
 * keys and the pickup number under three, so a change to either value must reach all of its keys.
 */
function deliveryRow(pickup: Pickup) {
  const createdAt = formatDateTime(pickup.created_at);
  return {
    id: pickup.pickup_no,
    apply_no: pickup.pickup_no,
    pickup_no: pickup.pickup_no,
    stock_code: pickup.stock_code,
    stock_name: pickup.otc_name,
    dilivery_amount: pickup.occur_amount,
    occur_amount: pickup.occur_amount,
    picking_type: pickup.picking_type_code,
    picking_date: pickup.picking_date,
    express_address: pickup.picking_address,
    receiver: pickup.picking_name,
    contact: pickup.phone_code,
    memo: pickup.remark,
    ...shipmentOf(pickup),
    sdcpropapply_status: pickup.sdcpropapply_status,
    apply_date: createdAt,
    create_time: createdAt,
    review_note: pickup.review_note,
  };
}

/**
 * Takes the whole call because rowLimit needs it. The account comes from the call and not from a
 * request field, which keeps the listing to the calling member.
 */
function ownPickups(call: MemberCall) {
  const { service, fundAccount, field } = call;
  const stockCode = field('otc_code', 'stock_code');
  return service.listPickupApplications({ fundAccount, stockCode, limit: rowLimit(call) });
}

function tracking({ service, fundAccount, field }: MemberCall) {
  // This lookup takes only the courier number, so the account has to be compared afterwards,
  // before any of the shipment is returned.
  const shipment = service.logisticsShipment(field('courier_no', 'courierNo'));
  const { courier_no, shipping_status } = shipment;
  // Another member's shipment is answered exactly like a number that has none.
  invariant(shipment.fund_account === fundAccount, 'LOGISTICS_NOT_FOUND', `物流单 ${courier_no} 不存在`, 404);
  // An event with status "Sent" and location "Depot" reads "Sent · Depot"; without a location the
  // status stands alone and no separator is left dangling.
  const list = shipment.events.map(({ event_status, location, event_time }) => ({
    status: location ? `${event_status} · ${location}` : event_status,
    time: formatDateTime(event_time),
  }));
  return success({ exp_name: shipment.carrier_name, courier_no, shipping_status, list });
}

export const pickupRoutes = {
  '/310977.htm': ({ service, fundAccount, field }) => {
    const available = service.pickupAvailability({ fundAccount, stockCode: field(...GOODS_CODE) });
    return jsonData([
      {
        ...ROW_SUCCEEDED,
        otc_account: fundAccount,
        otc_code: available.stock_code,
        otc_name: available.otc_name,
        current_amount: available.current_amount,
        delivery_amount: available.delivery_amount,
        frozen_amount: available.frozen_amount,
        min_pickup_num: 1,
        self_pick_min_amount: 1,
      },
    ]);
  },

  '/619501.htm': ({ service, fundAccount, field, idempotencyKey }) => {
    // Only idCard gets a blank default; the other fields are passed on just as field() gives them.
    const { pickup_no } = service.createPickupApplication({
      fundAccount,
      stockCode: field(...GOODS_CODE),
      amount: field('occur_amount', 'amount'),
      pickingType: field('picking_type'),
      pickingDate: field('picking_date'),
      pickingAddress: field('picking_address'),
      pickingName: field('picking_name'),
      phoneCode: field('phone_code'),
      idCard: field('id_card', 'idCard') ?? '',
      remark: field('remark'),
      idempotencyKey,
    });
    // The new number is answered under both names, and the cancel route accepts either of them
    // back.
    return jsonData([{ ...ROW_SUCCEEDED, error_msg: '提货申请已提交', apply_no: pickup_no, pickup_no }]);
  },

  '/619503.htm': (call) => jsonDataUnlessEmpty(ownPickups(call).map(applicationRow)),
  '/314036.htm': (call) => jsonData([{ list: ownPickups(call).map(deliveryRow) }]),

  '/api/mobile/pickups/cancel': ({ service, fundAccount, field }) => {
    // The default reason applies only when the field is null or undefined; a blank reason that
    // field() returns is passed on as it is.
    const { pickup_no, status, sdcpropapply_status, review_note } = service.cancelPickupForAccount({
      fundAccount,
      pickupNo: field('pickup_no', 'pickupNo', 'apply_no'),
      reason: field('reason') ?? '用户撤销',
    });
    return success({ pickup_no, apply_no: pickup_no, status, sdcpropapply_status, review_note: review_note ?? '' });
  },

  '/314055.htm': tracking,
  '/310997.htm': () => jsonData([WAREHOUSE]),
} satisfies CompatRoutes;
