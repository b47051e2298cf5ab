/*
 * Maintains the calendar entries for single business dates: open or closed, a name and, if wanted,
 * a trading session of their own. The date is the key, and it is normalised before a lookup, a
 * write or a deletion, so that they all meet the same row.
 */
import { execute, queryList, queryOne, upsertRow } from '../db/query.ts';
import type { TradingCalendarRow } from '../db/schema/market.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { isClock, normalizeBusinessDate, nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { booleanFlag, textField, toFlag, trimmed } from '../domain/input.ts';
import { type PageInput, readPage } from '../domain/paging.ts';

type TradingDayInput = Input<'businessDate' | 'isOpen' | 'name' | 'sessionStart' | 'sessionEnd' | 'updatedBy'>;

export function tradingDay({ db }: ExchangeContext, businessDate: unknown): TradingCalendarRow | null {
  const date = normalizeBusinessDate(businessDate);
  // `null` means that the date has no entry; whether the market is open then is for the caller to
  // decide.
  return queryOne<TradingCalendarRow>(db, 'SELECT * FROM trading_calendar WHERE business_date = ?', date) ?? null;
}

export function listTradingCalendar({ db }: ExchangeContext, input: PageInput = {}): TradingCalendarRow[] {
  const page = readPage(input, 120, 500);
  return queryList(db, { select: 'SELECT * FROM trading_calendar', orderBy: 'business_date DESC', page });
}

function readOwnSession(input: TradingDayInput): Pick<TradingCalendarRow, 'session_start' | 'session_end'> {
  const start = trimmed(input.sessionStart);
  const end = trimmed(input.sessionEnd);
  // No times at all is valid and stores two nulls. A start without an end, such as 09:30 alone, is
  // refused below.
  if (!start && !end) return { session_start: null, session_end: null };
  invariant(start && end, 'INVALID_TRADING_SESSION', '交易日时段必须同时填写开始和结束时间');
  invariant(isClock(start) && isClock(end), 'INVALID_TRADING_SESSION', '交易日时段必须使用 HH:mm 格式');
  return { session_start: start, session_end: end };
}

export function configureTradingDay({ db }: ExchangeContext, input: TradingDayInput): TradingCalendarRow {
  // This is a complete row and no patch: a call that leaves out the session times writes null for
  // both, even if the date had a session before.
  const day: TradingCalendarRow = {
    business_date: normalizeBusinessDate(input.businessDate),
    is_open: toFlag(booleanFlag(input.isOpen)),
    name: textField(input.name, '', 120),
    ...readOwnSession(input),
    updated_by: textField(input.updatedBy || 'local-admin', '', 80),
    updated_at: nowIso(),
  };
  // Configuring a date again overwrites its entry instead of adding a second one.
  upsertRow<TradingCalendarRow>(db, 'trading_calendar', day, { key: ['business_date'] });
  return day;
}

export function deleteTradingDay({ db }: ExchangeContext, businessDate: unknown) {
  const date = normalizeBusinessDate(businessDate);
  const { changes } = execute(db, 'DELETE FROM trading_calendar WHERE business_date = ?', date);
  // Nothing deleted means there was no entry, so a repeated deletion ends in a 404.
  invariant(changes > 0, 'TRADING_DAY_NOT_FOUND', `交易日 ${date} 不存在`, 404);
  return { ok: true, business_date: date };
}
