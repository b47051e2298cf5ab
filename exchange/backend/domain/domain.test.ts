/*
 * Pins the results of the pure domain helpers with worked values: money, canonical JSON, record
 * numbers, input reading, masking and CSV. Where an input must be refused, `refusalOf` runs the
 * call and hands back the refusal, so that its code, message or details can be compared. Times
 * without an offset are expected as on a device clock at UTC+08:00, so the suite needs that time
 * zone. The counter test also needs a module whose `makeId` has not been called before.
 */
import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { refusalOf } from '../testing/exchange-fixture.ts';
import { csvCell, csvFile, quotedCsvCell } from './csv.ts';
import { normalizeBusinessDate, parseInstant } from './dates.ts';
import { booleanFlag, maskSensitive, textField } from './input.ts';
import { stableJson } from './json.ts';
import { checkedMultiply, divideHalfUp, fromMinorUnits, positiveInteger, toMinorUnits } from './money.ts';
import { readPage } from './paging.ts';
import { normalizeCourierNo, normalizePickupDate } from './pickup-rules.ts';
import { makeId } from './record-numbers.ts';
import { actionSide, sideFromProp } from './sides.ts';

describe('money', () => {
  test('every safe amount survives being written and read', () => {
    // The range is 0 to 2^53 - 1. Negative amounts stay out because `fromMinorUnits` writes a sign
    // that `toMinorUnits` refuses.
    fc.assert(fc.property(fc.maxSafeNat(), (fen) => toMinorUnits(fromMinorUnits(fen)) === fen));
    // The arrow keeps the array index from arriving as the `field` argument. For "12.3" the
    // fraction is padded to "30" and joined to "12", which gives 1230.
    expect([' 12.3 ', 12.5, '0'].map((value) => toMinorUnits(value))).toEqual([1230, 1250, 0]);
    expect([7, -5, 100000].map(fromMinorUnits)).toEqual(['0.07', '-0.05', '1000.00']);
  });

  // The sum 0.1 + 0.2 is written as 0.30000000000000004, which has more than two decimals, and the
  // absent value is read as empty text.
  test.each(['', undefined, '-1', '01', '1.', '.5', '1.234', '1,000', '1e3', 0.1 + 0.2])('refuses %j', (value) => {
    expect(refusalOf(() => toMinorUnits(value, 'price'))).toMatchObject({
      code: 'INVALID_MONEY',
      details: { field: 'price', value },
    });
  });

  test('nothing passes 2^53 unnoticed', () => {
    // The digits join to 9007199254740991, which is 2^53 - 1; one fen more is 2^53, which a float
    // still holds exactly but which is no longer a safe integer.
    expect(toMinorUnits('90071992547409.91')).toBe(Number.MAX_SAFE_INTEGER);
    expect(refusalOf(() => toMinorUnits('90071992547409.92')).code).toBe('MONEY_OVERFLOW');
    // 94,906,266 is the smallest whole number whose square passes 2^53.
    expect(refusalOf(() => checkedMultiply(94_906_266, 94_906_266, '成交金额')).message).toBe('成交金额 超出安全范围');
    expect(refusalOf(() => positiveInteger(2 ** 53)).code).toBe('INVALID_INTEGER');
    // Half of 2^53 - 1 ends in .5 and so goes up. The product is far beyond 2^53, hence the bigint
    // operands.
    expect(divideHalfUp(9_007_199_254_740_991n * 500_000n, 1_000_000n)).toBe(4_503_599_627_370_496);
  });
});

test('canonical JSON sorts keys by code unit and writes absent as null', () => {
  // Keys sort as text, so "10" comes before "9" and "Z" before "z", whatever order the engine
  // lists them in. NaN turns into null and -0 into 0.
  const value = { b: 1, a: [true, undefined, { z: Number.NaN, Z: '甲\n' }], c: undefined, 10: 0, 9: -0 };
  expect(stableJson(value)).toBe('{"10":0,"9":0,"a":[true,null,{"Z":"甲\\n","z":null}],"b":1,"c":null}');
});

test('the record counter wraps after 10,000 numbers', () => {
  // Call 9,999 ends in 9999, call 10,000 wraps to 0000 and call 10,001 starts again at 0001.
  const numbers = Array.from({ length: 10_001 }, () => makeId('E'));
  expect(numbers[0]).toMatch(/^E\d{14}0001$/);
  expect(numbers.slice(-2).map((number) => number.slice(-4))).toEqual(['0000', '0001']);
});

describe('input rules', () => {
  test('"1" lists a buy but takes as a seller', () => {
    expect([sideFromProp(1), actionSide(1)]).toEqual(['BUY', 'SELL']);
    // Sides are upper-cased but not trimmed, so a leading blank is enough for a refusal.
    expect(refusalOf(() => sideFromProp(' 1')).code).toBe('INVALID_SIDE');
  });

  test('dates must exist', () => {
    expect(normalizeBusinessDate('20240229')).toBe('2024-02-29');
    // This text has the right form and fails only the calendar check, while "2026-2-9" below
    // already fails the form; the messages tell the two apart.
    expect(refusalOf(() => normalizeBusinessDate('20260229')).message).toBe('无效交易日 2026-02-29');
    expect(refusalOf(() => normalizeBusinessDate('2026-2-9')).message).toBe('交易日必须使用 YYYY-MM-DD 格式');
    expect(normalizePickupDate('2026/03/01')).toBe('20260301');
    expect(refusalOf(() => normalizePickupDate('2026-02-30')).message).toBe('提货日期无效');
  });

  // A fraction is padded or cut to three digits: .5 becomes .500 and .123456 becomes .123. The
  // hour 24:00 is taken as the start of the next day.
  test.each([
    [' 2028-02-29 ', '2028-02-29T00:00:00.000Z'],
    ['2028-02-29T10:00', '2028-02-29T02:00:00.000Z'],
    ['2028-02-29 10:00:30', '2028-02-29T02:00:30.000Z'],
    ['2028-02-29t10:00:30.5z', '2028-02-29T10:00:30.500Z'],
    ['2028-02-29T10:00:30.123456-05:30', '2028-02-29T15:30:30.123Z'],
    ['2028-03-01 07:00 +0800', '2028-02-29T23:00:00.000Z'],
    ['2028-02-29T24:00Z', '2028-03-01T00:00:00.000Z'],
    ['9999-12-31T23:59:59.999Z', '9999-12-31T23:59:59.999Z'],
  ])('reads the time %j', (text, instant) => expect(parseInstant(text)).toBe(instant));

  // The last two rows are well formed, but in UTC they fall in the year 10000 and in the year
  // before 0000, which four digits cannot hold.
  test.each([
    'lot 12',
    '1',
    1,
    '2027-2-30',
    '2027/02/30 10:00',
    '2027-02-29T08:00+08:00',
    '2027-02-28T24:01',
    '2027-02-28T10:60',
    '2027-02-28T10:00+24:00',
    '2027-02-28 noon',
    '+010000-01-01T00:00:00Z',
    '9999-12-31T23:00-08:00',
    '0000-01-01T00:00+08:00',
  ])('takes %j for no time', (value) => expect(parseInstant(value)).toBeUndefined());

  test('texts, flags and pages', () => {
    // Absent keeps the fallback, null empties the field, and a given text is trimmed before it is
    // cut to three characters.
    expect([undefined, null, ' abcd '].map((value) => textField(value, 'kept', 3))).toEqual(['kept', '', 'abc']);
    // "N" is not among the false words and so counts as true; the empty text takes the fallback,
    // which is true.
    expect(['N', ' Off ', 0, '', false].map((value) => booleanFlag(value))).toEqual([true, false, false, true, false]);
    expect([normalizeCourierNo(' sf-1234 '), normalizeCourierNo('', { required: false })]).toEqual(['SF-1234', '']);
    expect(readPage({ limit: '2.9', offset: -4 }, 100, 500)).toEqual({ limit: 2, offset: 0 });
    expect([0, 'x', 1e9].map((limit) => readPage({ limit }, 100, 500).limit)).toEqual([100, 100, 500]);
  });

  // Of 18 digits 11 are hidden, but the stars stop at 10. In the fourth row both edges cut through
  // a surrogate pair, so each such character is hidden whole and five stars stand for five code
  // units.
  test.each([
    ['110101199001011234', '110**********1234'],
    ['12345678', '123*5678'],
    ['123456', '******'],
    ['12𠮷5𠮷890', '12*****890'],
    ['62 ** 88', '62 ** 88'],
  ])('masks %s', (value, masked) => expect(maskSensitive(value)).toBe(masked));
});

test('CSV cells are quoted where needed and never run as formulas', () => {
  expect(['=SUM(A1)', '@a,b', '-1+1', '-12.00', -3, 'a"b', null].map(csvCell)).toEqual([
    "'=SUM(A1)",
    `"'@a,b"`,
    "'-1+1",
    '-12.00',
    '-3',
    '"a""b"',
    '',
  ]);
  // `quotedCsvCell` also puts the apostrophe before a plain negative number, and turns CR and LF
  // into one blank each.
  expect(['-12.00', 'a\r\nb'].map(quotedCsvCell)).toEqual([`"'-12.00"`, '"a  b"']);
  expect(
    csvFile([
      ['a', 'b'],
      [1, 2],
    ]),
  ).toBe('\uFEFFa,b\r\n1,2\r\n');
});
