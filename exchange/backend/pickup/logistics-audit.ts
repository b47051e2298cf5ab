/*
 * Looks for shipments that contradict their pickup or their tracking events, and counts the
 * shipments by state. Each kind of fault has its own query, so one shipment can be reported under
 * several codes. The audit only reads, and its ok depends on the findings alone, not on the
 * counts.
 */
import { queryAll, queryRow } from '../db/query.ts';
import type { ExchangeContext } from '../domain/context.ts';

/**
 * Refers to the alias s of the query around it, so it works only where logistics_shipments is
 * named s. It ends in its WHERE clause so that a further AND can follow.
 */
const EVENTS_OF_SHIPMENT = 'SELECT 1 FROM logistics_events e WHERE e.courier_no = s.courier_no';

/** Each query selects the shipments that have the fault, under the names that the issue reports. */
const FINDINGS = [
  {
    code: 'INVALID_PICKUP_LINK',
    sql: `
      SELECT s.courier_no AS courierNo, s.pickup_no AS pickupNo
      FROM logistics_shipments s
      JOIN pickup_applications p ON p.pickup_no = s.pickup_no
      WHERE p.picking_type <> 'DISPATCH' OR p.status IN ('PENDING', 'REVOKED', 'REJECTED')`,
  },
  {
    code: 'MISSING_LOGISTICS_EVENT',
    sql: `SELECT s.courier_no AS courierNo FROM logistics_shipments s WHERE NOT EXISTS (${EVENTS_OF_SHIPMENT})`,
  },
  {
    code: 'DELIVERED_EVENT_MISSING',
    sql: `
      SELECT s.courier_no AS courierNo FROM logistics_shipments s
      WHERE s.shipping_status = 'DELIVERED' AND NOT EXISTS (${EVENTS_OF_SHIPMENT} AND e.shipping_status = 'DELIVERED')`,
  },
] as const;

/**
 * A CASE without ELSE gives NULL, which COUNT skips, so an empty table yields zeros.
 */
const SELECT_COUNTS = `
  SELECT COUNT(*) AS shipmentCount,
    COUNT(CASE WHEN shipping_status = 'DELIVERED' THEN 1 END) AS deliveredCount,
    COUNT(CASE WHEN shipping_status = 'EXCEPTION' THEN 1 END) AS exceptionCount
  FROM logistics_shipments`;

interface LogisticsIssue {
  code: (typeof FINDINGS)[number]['code'];
  courierNo: string;
  pickupNo?: string;
}

interface ShipmentCounts {
  shipmentCount: number;
  deliveredCount: number;
  exceptionCount: number;
}

interface LogisticsAudit extends ShipmentCounts {
  ok: boolean;
  issues: LogisticsIssue[];
}

export function logisticsAudit({ db }: ExchangeContext): LogisticsAudit {
  const issues = FINDINGS.flatMap(({ code, sql }) =>
    queryAll<Omit<LogisticsIssue, 'code'>>(db, sql).map((finding) => ({ code, ...finding })),
  );
  return { ok: issues.length === 0, issues, ...queryRow<ShipmentCounts>(db, SELECT_COUNTS) };
}
