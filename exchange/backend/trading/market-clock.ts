/*
 * Converts instants into the market's own date and time, and stores the settings that decide them.
 * A single control row holds the time zone, the session and the trading switches. clockAt does the
 * conversion for the other functions, which differ in whether they read that row anew or reuse one
 * already read. A new zone therefore applies from the next read on.
 */
import { keepLatest } from '../../shared/keep-latest.ts';
import { queryRow, updateRows } from '../db/query.ts';
import type { MarketControlRow } from '../db/schema/market.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { isClock, nowIso, type TimeParts, timeParts } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { booleanFlag, toFlag, trimmed } from '../domain/input.ts';

/**
 * The fields are zero-padded text, so values of the same field sort correctly as strings. The
 * control row comes along so that a caller can test the session without a second query.
 */
export interface MarketClock {
  control: MarketControlRow;
  /** YYYY-MM-DD */
  date: string;
  /** HH:MM:SS */
  time: string;
  /** HH:mm */
  minute: string;
  /** "Mon" to "Sun" */
  weekday: string;
}

type MarketControlInput = Input<'tradingEnabled' | 'allowWeekends' | 'sessionStart' | 'sessionEnd' | 'timezone'>;

/**
 * The h23 cycle makes midnight 00. A 24 there would break the order of times as text.
 */
const CLOCK_FIELDS: Intl.DateTimeFormatOptions = {
  year: 'numeric',
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  second: '2-digit',
  hourCycle: 'h23',
  weekday: 'short',
};

export const marketControl = ({ db }: ExchangeContext): MarketControlRow =>
  queryRow<MarketControlRow>(db, 'SELECT * FROM market_control WHERE id = 1');

/**
 * Formats the instant in the market's zone and reassembles the pieces. At 16:30:05 UTC on a
 * Monday, Asia/Shanghai gives 00:30:05, 'Tue' and the next day's date, so the business date can
 * differ from the UTC one.
 */
function clockAt(control: MarketControlRow, instant: Date): MarketClock {
  const format = new Intl.DateTimeFormat('en-US', { timeZone: control.timezone, ...CLOCK_FIELDS });
  // Separators share the type 'literal' and overwrite each other here, which does no harm as the
  // result is built from the named parts.
  const parts = Object.fromEntries(format.formatToParts(instant).map(({ type, value }) => [type, value]));
  const minute = `${parts.hour}:${parts.minute}`;
  return {
    control,
    date: `${parts.year}-${parts.month}-${parts.day}`,
    time: `${minute}:${parts.second}`,
    minute,
    weekday: parts.weekday ?? '',
  };
}

/**
 * Takes the control row as an argument so that dating a whole list needs no query per row.
 */
function partsAt(control: MarketControlRow, instant: Date): TimeParts {
  const { date, time } = clockAt(control, instant);
  return timeParts(instant, date, time);
}

/** An instant as the wall clock of the market's time zone shows it. */
export const marketClock = (exchange: ExchangeContext, instant = new Date()): MarketClock =>
  clockAt(marketControl(exchange), instant);

/** The business date and time that records are stamped with. */
export const businessNowParts = (exchange: ExchangeContext, instant = new Date()): TimeParts =>
  partsAt(marketControl(exchange), instant);

export type BusinessTimeReader = (timestamp: string) => TimeParts;

/** Dates the rows of one list: the time zone is read once, and the host asked once for a run of equal timestamps. */
export function businessTimeReader(exchange: ExchangeContext): BusinessTimeReader {
  // Held for the life of the reader, which will not notice a later change of zone. Make a new
  // reader for each list.
  const control = marketControl(exchange);
  return keepLatest((timestamp: string) => partsAt(control, new Date(timestamp)));
}

function isKnownTimeZone(timeZone: string): boolean {
  try {
    // The constructor throws a RangeError for a zone the host does not know, and that is the whole
    // test.
    new Intl.DateTimeFormat('en-US', { timeZone }).format(new Date());
    return true;
  } catch {
    return false;
  }
}

/**
 * Changes the settings that are given and keeps the rest. Everything is validated before the
 * single update, so a refused call leaves the row as it was.
 */
export function configureMarketControl(exchange: ExchangeContext, input: MarketControlInput = {}): MarketControlRow {
  const current = marketControl(exchange);
  const start = trimmed(input.sessionStart ?? current.session_start);
  const end = trimmed(input.sessionEnd ?? current.session_end);
  const timezone = trimmed(input.timezone ?? current.timezone);
  invariant(isClock(start) && isClock(end), 'INVALID_TRADING_SESSION', '交易时段必须使用 HH:mm 格式');
  // A bad zone must not be stored: clockAt would throw on it, and with it each later attempt to
  // read the market's clock.
  invariant(timezone && isKnownTimeZone(timezone), 'INVALID_TIMEZONE', `无效时区 ${timezone}`);

  const changes = {
    trading_enabled: toFlag(booleanFlag(input.tradingEnabled, Boolean(current.trading_enabled))),
    allow_weekends: toFlag(booleanFlag(input.allowWeekends, Boolean(current.allow_weekends))),
    session_start: start,
    session_end: end,
    timezone,
    updated_at: nowIso(),
  };
  updateRows<MarketControlRow>(exchange.db, 'market_control', changes, { id: 1 });
  return marketControl(exchange);
}
