import type { AssetType } from '../../db/schema/ledger.ts';
import { nowParts } from '../../domain/dates.ts';
import { fromMinorUnits } from '../../domain/money.ts';
import { isCashAsset } from '../../ledger/balances.ts';

const LOOPBACK_IMAGE_ORIGIN = 'http://127.0.0.1:3000';
const LOCAL_H5_IMAGE_ROOT = `${LOOPBACK_IMAGE_ORIGIN}/h5/static/images`;

type KeyOfAny<Record> = Record extends unknown ? keyof Record : never;
type TextOrNothing<Value> = Value extends null | undefined ? Value : string;
type WithText<Record, Keys> = { [Key in keyof Record]: Key extends Keys ? TextOrNothing<Record[Key]> : Record[Key] };

/** Minor units as yuan text. A half unit, as in the midpoint of a spread, is rounded. */
export const minorMoney = (value: unknown) => fromMinorUnits(Math.round(Number(value ?? 0)));

function converter(convert: (value: unknown) => string) {
  return <Source extends object, Keys extends KeyOfAny<Source>>(source: Source, ...keys: Keys[]) => {
    const copy = { ...source } as Record<PropertyKey, unknown>;
    for (const key of keys) {
      if (copy[key] !== undefined && copy[key] !== null) copy[key] = convert(copy[key]);
    }
    return copy as WithText<Source, Keys>;
  };
}

/** A copy of a record with the named amounts as yuan text. A null or absent amount stays as it is. */
export const inYuan = converter(minorMoney);

/** A copy of a record with the named quantities as text. */
export const inText = converter(String);

/** A ledger entry moves either cash or goods. */
export function ledgerEntry<Entry extends { asset_type: AssetType; delta: number; balance_after: number }>(
  entry: Entry,
) {
  const format: (value: number) => string = isCashAsset(entry.asset_type) ? minorMoney : String;
  const unconverted: Omit<Entry, 'delta' | 'balance_after'> = entry;
  return { ...unconverted, delta: format(entry.delta), balance_after: format(entry.balance_after) };
}

/** YYYYMMDD in the engine's time zone, not the market's. */
export const localDate = (instant: string | Date = new Date()) => nowParts(new Date(instant)).date;

/** YYYY-MM-DD HH:MM:SS in the engine's time zone; the empty text for something that has not happened. */
export const formatDateTime = (instant: string | null) => (instant ? nowParts(new Date(instant)).display : '');

export function h5ImageUrl(stored: string | null): string {
  const value = (stored ?? '').trim();
  if (/^https?:\/\//i.test(value)) return value;
  return value.startsWith('/') ? LOOPBACK_IMAGE_ORIGIN + value : `${LOCAL_H5_IMAGE_ROOT}/${value}`;
}
