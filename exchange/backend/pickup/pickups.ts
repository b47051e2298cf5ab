/*
 * Reads pickups together with their member, instrument and shipment, singly or as a filtered list,
 * and gives both the same view. The functions that change a pickup finish with announcePickup,
 * which reads the row again through the single lookup, so what they return and what is published
 * are the same object. Nothing here writes to the pickup itself.
 */
import { Filter } from '../db/filter.ts';
import { queryList, queryOne } from '../db/query.ts';
import type { PickupApplicationRow } from '../db/schema/pickup.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { isOneOf, trimmed, upperCased } from '../domain/input.ts';
import { type PageInput, readPage } from '../domain/paging.ts';
import { pickupStatusCode } from '../domain/pickup-rules.ts';
import { type LogisticsStatus, PICKUP_STATUSES } from '../domain/statuses.ts';
import { announce } from '../ledger/outbox.ts';

/** The shipment's columns are null until there is one. */
interface JoinedPickup extends PickupApplicationRow {
  user_name: string;
  otc_name: string;
  last_price: number;
  courier_no: string | null;
  carrier_code: string | null;
  carrier_name: string | null;
  shipping_status: LogisticsStatus | null;
  shipped_at: string | null;
  delivered_at: string | null;
}

/** With the type and the status again as the codes that the legacy pages read. */
export interface PickupView extends JoinedPickup {
  picking_type_code: '01' | '02';
  sdcpropapply_status: string;
}

type PickupsQuery = PageInput & Input<'fundAccount' | 'stockCode' | 'status' | 'query'>;

/**
 * The shipment is joined from the left so that unshipped pickups still appear. Its columns are
 * listed one by one because logistics_shipments also has a fund_account, created_at and
 * updated_at, which could overwrite the pickup's own. A pickup with two shipments would show up
 * twice, which is why shipping refuses a second one.
 */
const SELECT_PICKUPS = `
  SELECT p.*, u.user_name, i.otc_name, i.last_price,
    s.courier_no, s.carrier_code, s.carrier_name, s.shipping_status, s.shipped_at, s.delivered_at
  FROM pickup_applications p
  JOIN accounts u ON u.fund_account = p.fund_account
  JOIN instruments i ON i.stock_code = p.stock_code
  LEFT JOIN logistics_shipments s ON s.pickup_no = p.pickup_no`;

const SEARCHED_COLUMNS = [
  'p.pickup_no',
  'p.fund_account',
  'p.stock_code',
  'u.user_name',
  'i.otc_name',
  'p.picking_name',
  's.courier_no',
];

const pickupView = (pickup: JoinedPickup): PickupView => ({
  ...pickup,
  picking_type_code: pickup.picking_type === 'SELF' ? '01' : '02',
  sdcpropapply_status: pickupStatusCode(pickup.status),
});

export function pickupApplication({ db }: ExchangeContext, value: unknown): PickupView {
  const pickupNo = trimmed(value);
  const pickup = queryOne<JoinedPickup>(db, `${SELECT_PICKUPS} WHERE p.pickup_no = ?`, pickupNo);
  invariant(pickup, 'PICKUP_NOT_FOUND', `提货申请 ${pickupNo} 不存在`, 404);
  return pickupView(pickup);
}

export function listPickupApplications({ db }: ExchangeContext, input: PickupsQuery = {}): PickupView[] {
  const status = upperCased(input.status);
  // An empty status means no filter, and case does not matter, so 'rejected' finds REJECTED. An
  // unknown status is refused rather than answered with an empty list.
  invariant(!status || isOneOf(PICKUP_STATUSES, status), 'INVALID_PICKUP_STATUS', '提货状态无效');
  // The pickup number in the ordering settles ties between equal creation times, so that pages do
  // not overlap or skip rows.
  return queryList<JoinedPickup>(db, {
    select: SELECT_PICKUPS,
    filter: new Filter()
      .equals('p.fund_account', trimmed(input.fundAccount))
      .equalsIgnoringCase('p.stock_code', trimmed(input.stockCode))
      .equals('p.status', status)
      .search(SEARCHED_COLUMNS, input.query),
    orderBy: 'p.created_at DESC, p.pickup_no DESC',
    page: readPage(input, 100, 1000),
  }).map(pickupView);
}

/** Reads a pickup back after a change, and tells the outbox and the bus of it. */
export function announcePickup(exchange: ExchangeContext, topic: string, pickupNo: string): PickupView {
  // Call this after the change has been written, or the old state is published. The payload is the
  // full view, including the identity number as stored, which is masked.
  const pickup = pickupApplication(exchange, pickupNo);
  announce(exchange, { topic, aggregateType: 'PICKUP', aggregateId: pickupNo, payload: pickup });
  return pickup;
}
