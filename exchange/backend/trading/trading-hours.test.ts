/*
 * Checks when the market counts as open, using fixed instants in place of the real clock. Each
 * test configures an empty exchange through the service and then asks for the clock, the status or
 * a refusal. The calendar test is one long sequence: each step changes the settings left by the
 * step before, so its order matters.
 */
import { expect, test } from 'vitest';
import { createEmptyExchange, refusalOf } from '../testing/exchange-fixture.ts';
import { marketStatus } from './trading-hours.ts';

/** 7 March 2026 is a Saturday. */
const shanghai = (day: number, time: string) => new Date(`2026-03-0${day}T${time}+08:00`);

test('the market clock runs in the market’s time zone', () => {
  const { service } = createEmptyExchange();
  // Five past four in the afternoon UTC on Friday is 00:05 on Saturday in Shanghai, so the date
  // and the weekday must move along with the hour.
  const instant = new Date('2026-03-06T16:05:07Z');
  expect(service.marketClock(instant)).toMatchObject({ date: '2026-03-07', minute: '00:05', weekday: 'Sat' });
  service.configureMarketControl({ timezone: ' UTC ' });
  expect(service.businessNowParts(instant)).toMatchObject({ date: '20260306', time: '160507' });
});

// The window is compared by minute: 15:00:59 still belongs to the closing minute 15:00, and
// 15:01:00 does not. The last three cases cross midnight.
test.each([
  ['09:00', '15:00', '08:59:59', false],
  ['09:00', '15:00', '09:00:00', true],
  ['09:00', '15:00', '15:00:59', true],
  ['09:00', '15:00', '15:01:00', false],
  ['22:00', '02:00', '23:30:00', true],
  ['22:00', '02:00', '01:15:00', true],
  ['22:00', '02:00', '12:00:00', false],
])('with the window %s-%s, the market being open at %s is %s', (sessionStart, sessionEnd, time, open) => {
  const { exchange, service } = createEmptyExchange();
  service.configureMarketControl({ sessionStart, sessionEnd });
  const message = open ? '当前处于交易时段' : `当前不在交易时段 ${sessionStart}-${sessionEnd}`;
  expect(marketStatus(exchange, shanghai(6, time))).toMatchObject({ open, message, current_time: time });
});

test('a calendar entry overrides the weekend rule and the window, but not the switch', () => {
  const { service } = createEmptyExchange();
  const saturdayNoon = shanghai(7, '12:00:00');
  // Asks again at each call, so it sees the settings made just before.
  const refusal = () => refusalOf(() => service.ensureMarketOpen(saturdayNoon));

  service.configureMarketControl({ allowWeekends: 'off' });
  expect(refusal()).toMatchObject({ code: 'NON_TRADING_DAY', message: '当前日期不是交易日', statusCode: 409 });
  service.configureTradingDay({ businessDate: '20260307', isOpen: false });
  expect(refusal().message).toBe('2026-03-07 为休市日');
  service.configureTradingDay({ businessDate: '2026-03-07', isOpen: false, name: '盘点' });
  expect(refusal().message).toBe('盘点');
  // Noon lies outside 13:00-14:00, so the day is now open but the hour is refused.
  service.configureTradingDay({ businessDate: '20260307', sessionStart: '13:00', sessionEnd: '14:00' });
  expect(refusal().details).toEqual({ current: '12:00:00', timezone: 'Asia/Shanghai', businessDate: '2026-03-07' });
  // Leaving the hours out clears those of the entry, and the market's own window applies again.
  // The entry alone opens this Saturday, as weekends are still off.
  service.configureTradingDay({ businessDate: '20260307' });
  expect(service.ensureMarketOpen(saturdayNoon).effectiveSessionEnd).toBe('23:59');
  // A partial change keeps the other settings, so weekends stay off.
  expect(service.configureMarketControl({ tradingEnabled: '0' })).toMatchObject({ allow_weekends: 0 });
  expect(refusal().code).toBe('TRADING_DISABLED');

  // One row remains after dates written both with and without hyphens, so both forms name the same
  // day.
  expect(service.listTradingCalendar()).toMatchObject([{ business_date: '2026-03-07', updated_by: 'local-admin' }]);
  expect(service.deleteTradingDay('20260307')).toEqual({ ok: true, business_date: '2026-03-07' });
  expect(refusalOf(() => service.deleteTradingDay('20260307')).statusCode).toBe(404);
});

test('bad hours and unknown zones are refused', () => {
  const { service } = createEmptyExchange();
  const businessDate = '2026-03-07';
  // Hours need two digits, because the window check compares them as text. A day's start without
  // its end is refused, and so is 24:00.
  const refusals = [
    () => service.configureMarketControl({ sessionStart: '9:00' }),
    () => service.configureMarketControl({ timezone: 'Mars/Olympus' }),
    () => service.configureTradingDay({ businessDate, sessionStart: '09:00' }),
    () => service.configureTradingDay({ businessDate, sessionStart: '09:00', sessionEnd: '24:00' }),
  ];
  expect(refusals.map((action) => refusalOf(action).message)).toEqual([
    '交易时段必须使用 HH:mm 格式',
    '无效时区 Mars/Olympus',
    '交易日时段必须同时填写开始和结束时间',
    '交易日时段必须使用 HH:mm 格式',
  ]);
});
