/*
 * Creates the tables for taking goods out: an application, at most one shipment for it, and the
 * events of that shipment. With foreign keys enforced, deleting an application removes its
 * shipment and, through that, the events. The pickup types and statuses come from the domain
 * modules, while the CHECKs repeat their values, so a new value has to be added in both places.
 */
import type { PickupType } from '../../domain/pickup-rules.ts';
import type { LogisticsStatus, PickupStatus } from '../../domain/statuses.ts';

/**
 * The status index on applications runs oldest first, which suits working through a queue, while
 * the account index runs newest first, as a member's history does.
 */
export const PICKUP_SCHEMA = `
CREATE TABLE IF NOT EXISTS pickup_applications (
  pickup_no TEXT PRIMARY KEY,
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account),
  stock_code TEXT NOT NULL REFERENCES instruments(stock_code),
  occur_amount INTEGER NOT NULL CHECK (occur_amount > 0),
  picking_type TEXT NOT NULL CHECK (picking_type IN ('SELF', 'DISPATCH')),
  picking_date TEXT NOT NULL,
  picking_address TEXT NOT NULL,
  picking_name TEXT NOT NULL,
  phone_code TEXT NOT NULL,
  id_card TEXT NOT NULL DEFAULT '',
  remark TEXT NOT NULL DEFAULT '',
  express_fee INTEGER NOT NULL DEFAULT 0 CHECK (express_fee >= 0),
  status TEXT NOT NULL DEFAULT 'PENDING'
    CHECK (status IN ('PENDING', 'REVOKED', 'APPROVED', 'COMPLETED', 'REJECTED')),
  review_note TEXT NOT NULL DEFAULT '',
  reviewed_by TEXT NOT NULL DEFAULT '',
  reviewed_at TEXT,
  completed_by TEXT NOT NULL DEFAULT '',
  completed_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_pickup_applications_account_time
  ON pickup_applications (fund_account, created_at DESC, pickup_no DESC);
CREATE INDEX IF NOT EXISTS idx_pickup_applications_status ON pickup_applications (status, created_at, pickup_no);

CREATE TABLE IF NOT EXISTS logistics_shipments (
  courier_no TEXT PRIMARY KEY,
  pickup_no TEXT NOT NULL UNIQUE REFERENCES pickup_applications(pickup_no) ON DELETE CASCADE,
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account),
  carrier_code TEXT NOT NULL DEFAULT 'LOCAL',
  carrier_name TEXT NOT NULL,
  shipping_status TEXT NOT NULL DEFAULT 'SHIPPED'
    CHECK (shipping_status IN ('PREPARING', 'SHIPPED', 'IN_TRANSIT', 'DELIVERING', 'DELIVERED', 'EXCEPTION')),
  recipient_name TEXT NOT NULL,
  recipient_mobile TEXT NOT NULL,
  shipping_address TEXT NOT NULL,
  created_by TEXT NOT NULL DEFAULT 'system',
  created_at TEXT NOT NULL,
  shipped_at TEXT,
  delivered_at TEXT,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_logistics_shipments_account_time
  ON logistics_shipments (fund_account, created_at DESC, courier_no DESC);
CREATE INDEX IF NOT EXISTS idx_logistics_shipments_status_time
  ON logistics_shipments (shipping_status, updated_at DESC, courier_no DESC);

CREATE TABLE IF NOT EXISTS logistics_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  courier_no TEXT NOT NULL REFERENCES logistics_shipments(courier_no) ON DELETE CASCADE,
  event_status TEXT NOT NULL,
  event_time TEXT NOT NULL,
  location TEXT NOT NULL DEFAULT '',
  shipping_status TEXT NOT NULL
    CHECK (shipping_status IN ('PREPARING', 'SHIPPED', 'IN_TRANSIT', 'DELIVERING', 'DELIVERED', 'EXCEPTION')),
  created_by TEXT NOT NULL DEFAULT 'system',
  created_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_logistics_events_courier_time ON logistics_events (courier_no, event_time DESC, id DESC);
`;

/**
 * The names of the reviewer and the completer default to empty text, but the matching times are
 * null until set, so the two need different tests for "not yet".
 */
export interface PickupApplicationRow {
  pickup_no: string;
  fund_account: string;
  stock_code: string;
  occur_amount: number;
  picking_type: PickupType;
  picking_date: string;
  picking_address: string;
  picking_name: string;
  phone_code: string;
  /** Always masked. */
  id_card: string;
  remark: string;
  /** The goods' value at the time of the application; despite its name, nothing is charged. */
  express_fee: number;
  /**
   * PENDING on insert. The CHECK limits the values and not the moves between them; the order of
   * steps is up to the code that updates the row.
   */
  status: PickupStatus;
  review_note: string;
  reviewed_by: string;
  reviewed_at: string | null;
  completed_by: string;
  completed_at: string | null;
  created_at: string;
  updated_at: string;
}

/**
 * Recipient and address have their own columns here, so a later change to the application does not
 * alter where the parcel was sent.
 */
export interface LogisticsShipmentRow {
  /**
   * Events refer to this number without ON UPDATE CASCADE, so with foreign keys enforced it cannot
   * be changed once an event exists.
   */
  courier_no: string;
  /**
   * Unique, so a second shipment for the same pickup fails.
   */
  pickup_no: string;
  fund_account: string;
  carrier_code: string;
  carrier_name: string;
  /**
   * Defaults to SHIPPED and not PREPARING, so a parcel still being packed must say so on insert.
   */
  shipping_status: LogisticsStatus;
  recipient_name: string;
  recipient_mobile: string;
  shipping_address: string;
  created_by: string;
  created_at: string;
  /**
   * The table does not fill this in when the status is SHIPPED; the writer supplies the time.
   */
  shipped_at: string | null;
  delivered_at: string | null;
  updated_at: string;
}

/**
 * The status is stored here and on the shipment, and no trigger links them, so code that adds an
 * event has to update the shipment as well if the two are to agree.
 */
export interface LogisticsEventRow {
  id: number;
  courier_no: string;
  /** Free text that describes the event. */
  event_status: string;
  /**
   * Separate from created_at, so an event entered late still takes its place by the time it
   * happened; id settles equal times.
   */
  event_time: string;
  location: string;
  shipping_status: LogisticsStatus;
  created_by: string;
  created_at: string;
}
