/*
 * Ships approved courier pickups and adds tracking events to their shipments. Both commands first
 * build a normalized request for the idempotency check, then do their work inside runCommand:
 * check the current state, write the shipment row and end in track. That function adds the event,
 * reads the shipment back, stores a message for the member and announces the result, so the
 * shipment row must be up to date before it is called. The row holds the latest status, while the
 * events keep the history.
 */
import { cutText } from '#runtime/text.ts';
import { isMobileNumber } from '../accounts/customer-fields.ts';
import { storeMessage } from '../accounts/messages.ts';
import { insertRow, queryOne, updateRows } from '../db/query.ts';
import type { LogisticsEventRow, LogisticsShipmentRow } from '../db/schema/pickup.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { textField, trimmed, upperCased } from '../domain/input.ts';
import { escapeMessageHtml } from '../domain/message-rules.ts';
import { normalizeCourierNo, normalizeLogisticsStatus, normalizeLogisticsTime } from '../domain/pickup-rules.ts';
import { makeId } from '../domain/record-numbers.ts';
import { runCommand } from '../ledger/commands.ts';
import { announce } from '../ledger/outbox.ts';
import { readActor } from './actor.ts';
import { type PickupView, pickupApplication } from './pickups.ts';
import { logisticsShipment, type ShipmentView } from './shipments.ts';

type ShipmentInput = Input<
  | 'pickupNo'
  | 'courierNo'
  | 'carrierCode'
  | 'carrierName'
  | 'recipientName'
  | 'recipientMobile'
  | 'shippingAddress'
  | 'actor'
  | 'idempotencyKey'
>;

type LogisticsEventInput = Input<
  'courierNo' | 'eventStatus' | 'eventTime' | 'location' | 'shippingStatus' | 'actor' | 'idempotencyKey'
>;

interface ShipmentNews {
  topic: string;
  subject: string;
  /** The message's paragraphs as plain text. */
  lines: string[];
}

const DEFAULT_CARRIER = { code: 'LOCAL', name: '本地演示快递' };

/** Appends a tracking event, and tells the member, the outbox and the bus of it. */
function track(exchange: ExchangeContext, event: Omit<LogisticsEventRow, 'id'>, news: ShipmentNews): ShipmentView {
  insertRow<LogisticsEventRow>(exchange.db, 'logistics_events', event);
  // Read after the insert, so that the events and latest_event already include the new one.
  const shipment = logisticsShipment(exchange, event.courier_no);
  // Each line is escaped before it is wrapped in a paragraph, so '<b>' in an event's text reaches
  // the member as visible text. Lines that already contained markup would be escaped as well.
  const message_no = storeMessage(exchange, {
    type: 'APPLY_MESSAGE',
    fundAccount: shipment.fund_account,
    subject: news.subject,
    text: news.lines.map((line) => `<p>${escapeMessageHtml(line)}</p>`).join(''),
    referenceNo: shipment.courier_no,
    publishedBy: event.created_by,
  });
  const aggregate = { aggregateType: 'LOGISTICS', aggregateId: shipment.courier_no };
  announce(exchange, { topic: news.topic, ...aggregate, payload: { shipment, message_no } }, shipment);
  return shipment;
}

function ensureShippable({ picking_type: type, status, courier_no: courierNo }: PickupView): void {
  invariant(type === 'DISPATCH', 'PICKUP_NOT_DISPATCH', '只有配送提货申请可以创建物流单', 409);
  invariant(status === 'APPROVED', 'PICKUP_NOT_APPROVED', '提货申请审核通过后才能创建物流单', 409);
  // The courier number comes from the joined shipment and is null until there is one.
  invariant(!courierNo, 'LOGISTICS_ALREADY_EXISTS', `提货申请已关联物流单 ${courierNo}`, 409);
}

/** The waybill as given, with the pickup's own recipient wherever no other is named. */
function readWaybill({ db }: ExchangeContext, input: ShipmentInput, pickup: PickupView) {
  // An empty courier number is replaced by a generated one, and empty recipient fields by those of
  // the pickup. The carrier's code falls back to the default when it is blank, but its name only
  // when it is left out, so an empty name is refused below.
  const waybill = {
    courier_no: normalizeCourierNo(input.courierNo || makeId('LOC')),
    carrier_code: cutText(upperCased(input.carrierCode), 32) || DEFAULT_CARRIER.code,
    carrier_name: textField(input.carrierName, DEFAULT_CARRIER.name, 120),
    recipient_name: textField(input.recipientName || pickup.picking_name, '', 120),
    recipient_mobile: textField(input.recipientMobile || pickup.phone_code, '', 30),
    shipping_address: textField(input.shippingAddress || pickup.picking_address, '', 500),
  };
  invariant(waybill.carrier_name, 'CARRIER_NAME_REQUIRED', '承运商名称不能为空');
  invariant(waybill.recipient_name, 'RECIPIENT_REQUIRED', '收货人不能为空');
  invariant(isMobileNumber(waybill.recipient_mobile), 'INVALID_RECIPIENT_MOBILE', '收货手机号格式不正确');
  invariant(waybill.shipping_address, 'SHIPPING_ADDRESS_REQUIRED', '配送地址不能为空');
  // Looks up the normalized number, so 'sf-1001' collides with an existing 'SF-1001', and the
  // caller gets a conflict that names the number.
  const taken = queryOne(db, 'SELECT 1 FROM logistics_shipments WHERE courier_no = ?', waybill.courier_no);
  invariant(!taken, 'COURIER_NO_CONFLICT', `承运单号 ${waybill.courier_no} 已被其他物流单使用`, 409);
  return waybill;
}

/**
 * What a retry is compared by. Carrier defaults are filled in, so leaving the carrier out equals
 * naming the default one. An empty courier number stays empty: a number generated here would
 * differ on each attempt, and no retry would match.
 */
const shipmentRequest = (input: ShipmentInput) => ({
  pickupNo: trimmed(input.pickupNo),
  courierNo: trimmed(input.courierNo),
  carrierCode: trimmed(input.carrierCode) || DEFAULT_CARRIER.code,
  carrierName: trimmed(input.carrierName ?? DEFAULT_CARRIER.name),
  recipientName: trimmed(input.recipientName),
  recipientMobile: trimmed(input.recipientMobile),
  shippingAddress: trimmed(input.shippingAddress),
});

/** Ships an approved courier pickup. Its goods stay frozen until the pickup is completed. */
export function createLogisticsShipment(exchange: ExchangeContext, input: ShipmentInput): ShipmentView {
  const request = shipmentRequest(input);
  const { pickupNo } = request;
  return runCommand(exchange, { scope: `LOGISTICS_CREATE:${pickupNo}`, key: input.idempotencyKey, request }, () => {
    // Read inside the command, so that the checks see the pickup as it is when the shipment is
    // written.
    const pickup = pickupApplication(exchange, pickupNo);
    ensureShippable(pickup);
    const waybill = readWaybill(exchange, input, pickup);

    const now = nowIso();
    // Shared by the shipment row and its first event, so that status, author and creation time
    // agree in both.
    const shipped = { shipping_status: 'SHIPPED', created_by: readActor(input.actor), created_at: now } as const;
    insertRow<LogisticsShipmentRow>(exchange.db, 'logistics_shipments', {
      ...waybill,
      ...shipped,
      pickup_no: pickupNo,
      fund_account: pickup.fund_account,
      shipped_at: now,
      updated_at: now,
    });
    // A shipment starts with an event of its own; the audit reports one without any as
    // MISSING_LOGISTICS_EVENT.
    const firstEvent = {
      courier_no: waybill.courier_no,
      event_status: '拍品已出库，等待承运商转运',
      event_time: now,
      location: '本地交割仓',
      ...shipped,
    };
    return track(exchange, firstEvent, {
      topic: 'logistics.shipped',
      subject: '提货申请已发货',
      lines: [`您的提货申请 ${pickupNo} 已发货。`, `${waybill.carrier_name}：${waybill.courier_no}`],
    });
  });
}

/**
 * Runs before the command starts, because the courier number is part of its scope and the
 * normalized values form the request to compare. Malformed input is therefore refused without
 * entering the command.
 */
function readEventRequest(input: LogisticsEventInput) {
  const givenTime = trimmed(input.eventTime);
  const request = {
    courierNo: normalizeCourierNo(input.courierNo),
    shippingStatus: normalizeLogisticsStatus(input.shippingStatus),
    // A time that was left out stays empty here, or a retry would never match its first attempt.
    eventTime: givenTime && normalizeLogisticsTime(givenTime),
    eventStatus: textField(input.eventStatus, '', 300),
    location: textField(input.location, '', 160),
  };
  invariant(request.eventStatus, 'LOGISTICS_EVENT_REQUIRED', '物流轨迹说明不能为空');
  return request;
}

/**
 * The administrators' form gives whole minutes. One of those that has begun or has events already stands for the latest
 * `moments` in it, or the event would come before what it follows.
 */
function eventTimeOf(given: string, moments: readonly string[]): string {
  // Turns '2026-03-13T02:00:00.000Z' into the prefix '2026-03-13T02:00:', which matches any moment
  // in that minute. A time with other seconds is left whole and matches only itself. An empty time
  // gives an empty prefix, which every moment starts with, so the first one is taken.
  const minute = given.replace(/00\.000Z$/, '');
  // The first match wins, so the moments must come newest first with the present at the head. That
  // is also what makes a time that was left out mean now.
  return moments.find((moment) => moment.startsWith(minute)) ?? given;
}

function trackingNews({ courier_no, event_status, location, shipping_status }: Omit<LogisticsEventRow, 'id'>) {
  const lines = [event_status, ...(location ? [`地点：${location}`] : []), `运单号：${courier_no}`];
  // Only a delivery has a topic of its own; an exception is announced as an ordinary update.
  return shipping_status === 'DELIVERED'
    ? { topic: 'logistics.delivered', subject: '配送已签收', lines }
    : { topic: 'logistics.updated', subject: '物流状态已更新', lines };
}

/** Statuses may follow one another in any order; only a delivery is final. */
export function addLogisticsEvent(exchange: ExchangeContext, input: LogisticsEventInput): ShipmentView {
  const request = readEventRequest(input);
  const { courierNo, shippingStatus } = request;
  return runCommand(exchange, { scope: `LOGISTICS_EVENT:${courierNo}`, key: input.idempotencyKey, request }, () => {
    const shipment = logisticsShipment(exchange, courierNo);
    // The status on the row decides, not the newest event, since events may be entered with
    // earlier times than those already there.
    const underWay = shipment.shipping_status !== 'DELIVERED';
    invariant(underWay, 'LOGISTICS_ALREADY_DELIVERED', '已签收物流单不能继续追加轨迹', 409);

    const now = nowIso();
    // The present comes first and the existing events follow newest first, the order that
    // eventTimeOf depends on. Without a given time the event therefore gets the present, the same
    // as created_at.
    const event = {
      courier_no: courierNo,
      event_status: request.eventStatus,
      event_time: eventTimeOf(request.eventTime, [now, ...shipment.events.map((event) => event.event_time)]),
      location: request.location,
      shipping_status: shippingStatus,
      created_by: readActor(input.actor),
      created_at: now,
    };
    // A delivery counts from the time of its event, which may lie well before the time of entry;
    // other statuses leave the field as it was.
    const deliveredAt = shippingStatus === 'DELIVERED' ? event.event_time : shipment.delivered_at;
    // Has to precede track, which reads this row back for the announcement and the return value.
    updateRows<LogisticsShipmentRow>(
      exchange.db,
      'logistics_shipments',
      { shipping_status: shippingStatus, delivered_at: deliveredAt, updated_at: now },
      { courier_no: courierNo },
    );
    return track(exchange, event, trackingNews(event));
  });
}
