/*
 * Decides whether the market is open at a given instant. A schedule is built first, from the
 * market clock, the calendar entry of that date and a finished settlement; the checks then read
 * nothing but this schedule. The same checks serve two kinds of callers: commands let the error
 * through, while views turn it into a code and a message.
 */
import { queryOne } from '../db/query.ts';
import type { TradingCalendarRow } from '../db/schema/market.ts';
import type { BusinessDaySettlementRow } from '../db/schema/settlement.ts';
import type { ExchangeContext } from '../domain/context.ts';
import { compactDate } from '../domain/dates.ts';
import { failureOf, invariant } from '../domain/errors.ts';
import { tradingDay } from './calendar.ts';
import { type MarketClock, marketClock } from './market-clock.ts';

interface TradingSchedule extends MarketClock {
  /**
   * Null when the date has no entry, in which case the weekend rule decides.
   */
  calendar: TradingCalendarRow | null;
  /** The close of this market date, once it has run. */
  settlement: BusinessDaySettlementRow | null;
  businessDayClosed: boolean;
  effectiveSessionStart: string;
  effectiveSessionEnd: string;
}

/** The market's clock and trading window, as views show them. */
interface MarketSession {
  business_date: string;
  current_time: string;
  timezone: string;
  session_start: string;
  session_end: string;
}

interface MarketStatusView extends MarketSession {
  open: boolean;
  code: string;
  message: string;
}

interface MarketRefusal {
  code: string;
  message: string;
  details: unknown;
}

/** The instant at which a view judges the market; now, when absent. */
export interface AtInstant {
  readonly date?: Date;
}

const WEEKEND = ['Sat', 'Sun'];

/**
 * Reads the calendar and the settlement for the date in the market's time zone, which can differ
 * from the UTC date of the instant.
 */
export function tradingSchedule(exchange: ExchangeContext, instant = new Date()): TradingSchedule {
  const clock = marketClock(exchange, instant);
  const calendar = tradingDay(exchange, clock.date);
  // Settlements are stored under the compact date, so 2026-03-07 is looked up as 20260307. A row
  // in another status does not close the day.
  const settlement = queryOne<BusinessDaySettlementRow>(
    exchange.db,
    "SELECT * FROM business_day_settlements WHERE business_date = ? AND status = 'CLOSED'",
    compactDate(clock.date),
  );
  // The hours fall back with || and not ??, so an entry with empty hours also takes the market's
  // own.
  return {
    ...clock,
    calendar,
    settlement: settlement ?? null,
    businessDayClosed: settlement !== undefined,
    effectiveSessionStart: calendar?.session_start || clock.control.session_start,
    effectiveSessionEnd: calendar?.session_end || clock.control.session_end,
  };
}

/** Both ends are included. A start later than the end is a window over midnight. */
function isWithinWindow(minute: string, start: string, end: string): boolean {
  // Text comparison works because both sides are zero-padded HH:mm. From 22:00 to 02:00, 23:30
  // passes as late enough and 01:15 as early enough, while 12:00 is neither. With equal ends the
  // window is that one minute.
  return start <= end ? minute >= start && minute <= end : minute >= start || minute <= end;
}

/**
 * The first failing check names the reason, so the order is part of the result: the switch, the
 * finished close, the day, and the hour last.
 */
function assertOpen(schedule: TradingSchedule): void {
  const { control, calendar, settlement, date, effectiveSessionStart: start, effectiveSessionEnd: end } = schedule;
  invariant(control.trading_enabled, 'TRADING_DISABLED', '市场当前已休市', 409);
  invariant(!settlement, 'BUSINESS_DAY_CLOSED', `${date} 已完成日终收市`, 409, {
    settlement_no: settlement?.settlement_no,
  });
  // An entry replaces the weekend rule in both directions: it can open a Saturday or close a
  // weekday. The hours below are still checked.
  if (calendar) {
    invariant(calendar.is_open, 'NON_TRADING_DAY', calendar.name || `${date} 为休市日`, 409);
  } else {
    const isTradingDay = control.allow_weekends || !WEEKEND.includes(schedule.weekday);
    invariant(isTradingDay, 'NON_TRADING_DAY', '当前日期不是交易日', 409);
  }
  invariant(
    isWithinWindow(schedule.minute, start, end),
    'OUTSIDE_TRADING_SESSION',
    `当前不在交易时段 ${start}-${end}`,
    409,
    { current: schedule.time, timezone: control.timezone, businessDate: date },
  );
}

/**
 * Throws while the market is closed. Otherwise the caller gets the schedule that was checked and
 * need not read the clock a second time.
 */
export function ensureMarketOpen(exchange: ExchangeContext, instant = new Date()): TradingSchedule {
  const schedule = tradingSchedule(exchange, instant);
  assertOpen(schedule);
  return schedule;
}

/** Why the market is closed, for the views that report it instead of failing. Nothing while it is open. */
export function marketRefusal(schedule: TradingSchedule): MarketRefusal | undefined {
  try {
    assertOpen(schedule);
    return undefined;
  } catch (error) {
    // The defaults fill in a code or message that the failure does not carry.
    const { code = 'MARKET_UNAVAILABLE', message = '市场当前不可交易', details } = failureOf(error);
    return { code, message, details };
  }
}

export function marketSession(schedule: TradingSchedule): MarketSession {
  return {
    business_date: schedule.date,
    current_time: schedule.time,
    timezone: schedule.control.timezone,
    session_start: schedule.effectiveSessionStart,
    session_end: schedule.effectiveSessionEnd,
  };
}

export function marketStatus(exchange: ExchangeContext, instant = new Date()): MarketStatusView {
  // The verdict and the clock shown beside it come from this one schedule, so they cannot fall on
  // different sides of a minute.
  const schedule = tradingSchedule(exchange, instant);
  const refusal = marketRefusal(schedule);
  return {
    open: !refusal,
    code: refusal?.code ?? 'OPEN',
    message: refusal?.message ?? '当前处于交易时段',
    ...marketSession(schedule),
  };
}
