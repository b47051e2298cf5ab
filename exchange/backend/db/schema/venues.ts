/**
 * Defines the SQLite tables for a catalogue of venues and for the bookings of their sessions, with
 * the matching row shapes. A venue owns halls and sections, a hall owns sessions, and a good is an
 * instrument placed in a section and optionally tied to a session. Accounts book a session through
 * appointments. Deleting a venue cascades through all of these, while deleting only a session
 * removes its appointments and leaves its goods with a null `session_id`. Instruments and accounts
 * are not covered by a cascade, so one that is still referenced cannot be deleted.
 */
export const VENUES_SCHEMA = `
CREATE TABLE IF NOT EXISTS venues (
  id TEXT PRIMARY KEY,
  name TEXT NOT NULL,
  pic_url TEXT NOT NULL DEFAULT '/h5/static/images/paimaizhuanchang.png',
  address TEXT NOT NULL DEFAULT '',
  introduction TEXT NOT NULL DEFAULT '',
  business_hours TEXT NOT NULL DEFAULT '09:00-18:00',
  contact_phone TEXT NOT NULL DEFAULT '',
  sort_order INTEGER NOT NULL DEFAULT 0,
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_venues_enabled_sort ON venues (enabled, sort_order, updated_at DESC, id);

CREATE TABLE IF NOT EXISTS exhibition_halls (
  id TEXT PRIMARY KEY,
  venue_id TEXT NOT NULL REFERENCES venues(id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  pic_url TEXT NOT NULL DEFAULT '/h5/static/images/goods_bg.png',
  description TEXT NOT NULL DEFAULT '',
  limit_type TEXT NOT NULL DEFAULT '0',
  limit_days INTEGER NOT NULL DEFAULT 0 CHECK (limit_days >= 0),
  sort_order INTEGER NOT NULL DEFAULT 0,
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_exhibition_halls_venue_sort ON exhibition_halls (venue_id, enabled, sort_order, id);

CREATE TABLE IF NOT EXISTS venue_sessions (
  id TEXT PRIMARY KEY,
  hall_id TEXT NOT NULL REFERENCES exhibition_halls(id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  start_time_str TEXT NOT NULL,
  end_time_str TEXT NOT NULL,
  capacity INTEGER NOT NULL DEFAULT 100 CHECK (capacity > 0),
  appointment_required INTEGER NOT NULL DEFAULT 1 CHECK (appointment_required IN (0, 1)),
  sort_order INTEGER NOT NULL DEFAULT 0,
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  CHECK (end_time_str > start_time_str)
);
CREATE INDEX IF NOT EXISTS idx_venue_sessions_hall_time ON venue_sessions (hall_id, enabled, start_time_str, id);

CREATE TABLE IF NOT EXISTS venue_sections (
  id TEXT PRIMARY KEY,
  venue_id TEXT NOT NULL REFERENCES venues(id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  sort_order INTEGER NOT NULL DEFAULT 0,
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (venue_id, name)
);
CREATE INDEX IF NOT EXISTS idx_venue_sections_venue_sort ON venue_sections (venue_id, enabled, sort_order, id);

CREATE TABLE IF NOT EXISTS venue_goods (
  id TEXT PRIMARY KEY,
  venue_id TEXT NOT NULL REFERENCES venues(id) ON DELETE CASCADE,
  section_id TEXT NOT NULL REFERENCES venue_sections(id) ON DELETE CASCADE,
  session_id TEXT REFERENCES venue_sessions(id) ON DELETE SET NULL,
  stock_code TEXT NOT NULL REFERENCES instruments(stock_code),
  apply_price INTEGER NOT NULL CHECK (apply_price > 0),
  pic_url TEXT NOT NULL DEFAULT '/h5/static/images/goods_bg.png',
  booth_no TEXT NOT NULL DEFAULT '',
  sort_order INTEGER NOT NULL DEFAULT 0,
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (venue_id, section_id, stock_code)
);
CREATE INDEX IF NOT EXISTS idx_venue_goods_section_sort ON venue_goods (venue_id, section_id, enabled, sort_order, id);
CREATE INDEX IF NOT EXISTS idx_venue_goods_session ON venue_goods (session_id, enabled, sort_order, id);

CREATE TABLE IF NOT EXISTS venue_appointments (
  appointment_no TEXT PRIMARY KEY,
  session_id TEXT NOT NULL REFERENCES venue_sessions(id) ON DELETE CASCADE,
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account),
  status TEXT NOT NULL DEFAULT 'RESERVED' CHECK (status IN ('RESERVED', 'CHECKED_IN', 'CANCELLED')),
  checked_in_at TEXT,
  cancelled_at TEXT,
  cancel_reason TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (session_id, fund_account)
);
CREATE INDEX IF NOT EXISTS idx_venue_appointments_session_status
  ON venue_appointments (session_id, status, created_at DESC, appointment_no DESC);
CREATE INDEX IF NOT EXISTS idx_venue_appointments_account_time
  ON venue_appointments (fund_account, created_at DESC, appointment_no DESC);
`;

/** The columns that every entry of the venue catalogue has. */
export interface CatalogueRow {
  id: string;
  /**
   * Defaults to 0, so ties are normal, and the indexes add `id` as the last key to keep the order
   * stable. Venues put the latest `updated_at` before that. The session index leaves this column
   * out and orders by start time.
   */
  sort_order: number;
  /**
   * 0 or 1, never a boolean; a new entry is enabled unless the insert says otherwise.
   */
  enabled: number;
  created_at: string;
  updated_at: string;
}

export interface VenueRow extends CatalogueRow {
  name: string;
  pic_url: string;
  address: string;
  introduction: string;
  /**
   * Free text with the default '09:00-18:00'. The table does not check its form, so do not rely on
   * being able to split it.
   */
  business_hours: string;
  contact_phone: string;
}

export interface ExhibitionHallRow extends CatalogueRow {
  venue_id: string;
  name: string;
  pic_url: string;
  description: string;
  /**
   * Text with the default '0' and no CHECK. Compare it with the string: `limit_type === 0` is
   * never true.
   */
  limit_type: string;
  /**
   * 0 or more. The table sets no rule between it and `limit_type`.
   */
  limit_days: number;
}

export interface VenueSessionRow extends CatalogueRow {
  hall_id: string;
  name: string;
  /**
   * The table demands that the end be greater than the start, comparing text. Hours need a leading
   * zero: '09:00' to '10:00' passes, but '9:00' to '10:00' is refused because '9' sorts after '1'.
   * Equal times are refused too.
   */
  start_time_str: string;
  end_time_str: string;
  /**
   * At least 1, and 100 by default. The table does not count appointments against it, so the limit
   * holds only where the booking code compares the two.
   */
  capacity: number;
  appointment_required: number;
}

/**
 * Names are unique within a venue; two venues may each have a section of the same name.
 */
export interface VenueSectionRow extends CatalogueRow {
  venue_id: string;
  name: string;
}

/**
 * One instrument can appear once in a section. `session_id` is not part of that unique key, so
 * placing it there again for a second session fails, while another section of the same venue may
 * hold it.
 */
export interface VenueGoodRow extends CatalogueRow {
  /**
   * Stored beside `section_id`, although the section has a venue of its own. The two foreign keys
   * are checked independently, so the writer must make them agree.
   */
  venue_id: string;
  section_id: string;
  session_id: string | null;
  stock_code: string;
  apply_price: number;
  pic_url: string;
  booth_no: string;
}

/**
 * The same three values stand in the table's CHECK; a new one has to be added in both places.
 */
export type AppointmentStatus = 'RESERVED' | 'CHECKED_IN' | 'CANCELLED';

/**
 * The unique key on session and account ignores `status`, so a cancelled appointment still
 * occupies the pair. Booking that session again has to update the existing row, because a second
 * insert fails.
 */
export interface VenueAppointmentRow {
  appointment_no: string;
  session_id: string;
  fund_account: string;
  status: AppointmentStatus;
  /**
   * This and `cancelled_at` are nullable and not tied to `status` by any constraint, so a status
   * change has to write the matching time itself.
   */
  checked_in_at: string | null;
  cancelled_at: string | null;
  cancel_reason: string;
  created_at: string;
  updated_at: string;
}
