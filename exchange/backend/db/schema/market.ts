/**
 * Creates the market's settings and a calendar of dates that depart from them, and types both. The
 * settings are a single row, since the primary key admits no id but 1. INSERT OR IGNORE adds that
 * row on the first run and leaves an edited one untouched on later runs.
 */
export const MARKET_SCHEMA = `
  CREATE TABLE IF NOT EXISTS market_control (
    id INTEGER PRIMARY KEY CHECK (id = 1),
    trading_enabled INTEGER NOT NULL DEFAULT 1,
    allow_weekends INTEGER NOT NULL DEFAULT 1,
    session_start TEXT NOT NULL DEFAULT '00:00',
    session_end TEXT NOT NULL DEFAULT '23:59',
    timezone TEXT NOT NULL DEFAULT 'Asia/Shanghai',
    updated_at TEXT NOT NULL
  );
  INSERT OR IGNORE INTO market_control
    (id, trading_enabled, allow_weekends, session_start, session_end, timezone, updated_at)
  VALUES (1, 1, 1, '00:00', '23:59', 'Asia/Shanghai', datetime('now'));

  CREATE TABLE IF NOT EXISTS trading_calendar (
    business_date TEXT PRIMARY KEY,
    is_open INTEGER NOT NULL CHECK (is_open IN (0, 1)),
    name TEXT NOT NULL DEFAULT '',
    session_start TEXT,
    session_end TEXT,
    updated_by TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_trading_calendar_date ON trading_calendar (business_date DESC);
`;

export interface MarketControlRow {
  id: number;
  trading_enabled: number;
  allow_weekends: number;
  /** HH:mm; a start later than the end is a window over midnight. */
  session_start: string;
  session_end: string;
  timezone: string;
  /**
   * The seed row gets datetime('now'), which is UTC and not the time of the timezone column.
   */
  updated_at: string;
}

/** A date that departs from the market's usual week or hours. */
export interface TradingCalendarRow {
  /** YYYY-MM-DD */
  business_date: string;
  /**
   * Has no default, so an entry must say whether the date is open.
   */
  is_open: number;
  name: string;
  /**
   * Null when the entry sets no start of its own.
   */
  session_start: string | null;
  session_end: string | null;
  updated_by: string;
  updated_at: string;
}
