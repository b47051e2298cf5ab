/*
 * Reads shipments along with details of their pickup, member and instrument, and attaches the
 * tracking events to each. The single lookup and the list share one view function, which runs a
 * query for events per shipment, so a long page costs as many extra queries as it has rows.
 */
import { Filter } from '../db/filter.ts';
import { queryAll, queryList, queryOne } from '../db/query.ts';
import type { LogisticsEventRow, LogisticsShipmentRow } from '../db/schema/pickup.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { invariant } from '../domain/errors.ts';
import { trimmed } from '../domain/input.ts';
import { type PageInput, readPage } from '../domain/paging.ts';
import { normalizeCourierNo, normalizeLogisticsStatus } from '../domain/pickup-rules.ts';
import type { PickupStatus } from '../domain/statuses.ts';

interface JoinedShipment extends LogisticsShipmentRow {
  stock_code: string;
  occur_amount: number;
  /**
   * The pickup's own status under another name; the state of the parcel is in shipping_status.
   */
  pickup_status: PickupStatus;
  picking_date: string;
  remark: string;
  user_name: string;
  otc_name: string;
}

export interface ShipmentView extends JoinedShipment {
  /** Newest first. */
  events: LogisticsEventRow[];
  latest_event: LogisticsEventRow | null;
}

/**
 * All joins are inner ones, so a shipment whose pickup, account or instrument is missing is left
 * out of lists and reported as not found by the single lookup.
 */
const SELECT_SHIPMENTS = `
  SELECT s.*, p.stock_code, p.occur_amount, p.status AS pickup_status, p.picking_date, p.remark, u.user_name, i.otc_name
  FROM logistics_shipments s
  JOIN pickup_applications p ON p.pickup_no = s.pickup_no
  JOIN accounts u ON u.fund_account = s.fund_account
  JOIN instruments i ON i.stock_code = p.stock_code`;

const SEARCHED_COLUMNS = [
  's.courier_no',
  's.pickup_no',
  's.fund_account',
  's.carrier_name',
  's.recipient_name',
  's.recipient_mobile',
  's.shipping_address',
  'i.otc_name',
];

function shipmentView({ db }: ExchangeContext, shipment: JoinedShipment): ShipmentView {
  // Equal times do occur, because an event entered by the minute can take over the time of an
  // earlier one. The id then puts the later entry first.
  const events = queryAll<LogisticsEventRow>(
    db,
    'SELECT * FROM logistics_events WHERE courier_no = ? ORDER BY event_time DESC, id DESC',
    shipment.courier_no,
  );
  return { ...shipment, events, latest_event: events[0] ?? null };
}

export function logisticsShipment(exchange: ExchangeContext, value: unknown): ShipmentView {
  // Numbers are normalized here as they are on creation, so ' sf-1001 ' and 'SF-1001' name the
  // same shipment.
  const courierNo = normalizeCourierNo(value);
  const shipment = queryOne<JoinedShipment>(exchange.db, `${SELECT_SHIPMENTS} WHERE s.courier_no = ?`, courierNo);
  invariant(shipment, 'LOGISTICS_NOT_FOUND', `物流单 ${courierNo} 不存在`, 404);
  return shipmentView(exchange, shipment);
}

export function listLogisticsShipments(
  exchange: ExchangeContext,
  input: PageInput & Input<'fundAccount' | 'status' | 'query'> = {},
): ShipmentView[] {
  // The status is normalized only if one was given: adding an event relies on the normalizer
  // accepting a missing status, so calling it here without one could narrow the list.
  return queryList<JoinedShipment>(exchange.db, {
    select: SELECT_SHIPMENTS,
    filter: new Filter()
      .equals('s.fund_account', trimmed(input.fundAccount))
      .equals('s.shipping_status', input.status ? normalizeLogisticsStatus(input.status) : null)
      .search(SEARCHED_COLUMNS, input.query),
    orderBy: 's.updated_at DESC, s.courier_no DESC',
    page: readPage(input, 100, 1000),
  }).map((shipment) => shipmentView(exchange, shipment));
}
