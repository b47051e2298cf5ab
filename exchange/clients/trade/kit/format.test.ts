/*
 * Pins the exact text that the amount and date helpers produce. Each row calls its helper while
 * the table is being built, so the test body only compares two finished strings.
 */
import { expect, test } from 'vitest';
import { compactDate, compactTime, dateTime, shiftInputDate } from './dates.ts';
import { compactNumber, money, signedRate, signedYuan } from './format.ts';
import { ledgerAssetValue } from './ledger.ts';

test.each([
  [money('abc'), '0.00'],
  [money('1234.5'), '1,234.50'],
  [compactNumber(9999), '9,999'],
  [compactNumber(-25_000), '-2.50万'],
  [compactNumber(250_000_000), '2.50亿'],
  [signedYuan('0.00'), '+¥0.00'],
  [signedRate(-0.0123), '-1.23%'],
  [ledgerAssetValue('-1.50', 'CASH_AVAILABLE', true), '-¥1.50'],
  [ledgerAssetValue('12000', 'POSITION_CURRENT'), '12,000 份'],
])('an amount reads %s', (shown, expected) => expect(shown).toBe(expected));

// The two 14:03 rows hold while the schedule's time zone is unset or eight hours ahead of UTC;
// 2028 is a leap year.
test.each([
  [compactDate('20260311'), '2026-03-11'],
  [compactDate(''), '—'],
  [compactTime('93000'), '93000'],
  [dateTime('2026-05-21T06:03:00.000Z'), '05-21 14:03'],
  [dateTime(String(Date.UTC(2026, 4, 21, 6, 3))), '05-21 14:03'],
  [dateTime('20260521'), '20260521'],
  [shiftInputDate('2028-03-01', -1), '2028-02-29'],
  [shiftInputDate('', 1), ''],
])('a date reads %s', (shown, expected) => expect(shown).toBe(expected));
