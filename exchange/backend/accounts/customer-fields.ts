import type { Input } from '../domain/context.ts';
import { textField } from '../domain/input.ts';
import type { RegionCodes } from './regions.ts';

/** The names under which a request may carry each field, in order of preference. */
type FieldNames = Record<string, readonly string[]>;

export type AliasedInput<Names extends FieldNames> = Input<Names[keyof Names][number]>;

const MAX_REGION_CODE_LENGTH = 24;

/** The console and the legacy pages name fields differently. The first name with a value other than null wins. */
export function readAliases<Names extends FieldNames>(names: Names, input: Input<string>) {
  const fields = Object.entries(names).map(([field, aliases]) => [
    field,
    aliases.map((alias) => input[alias]).find((value) => value !== undefined && value !== null),
  ]);
  return Object.fromEntries(fields) as Record<keyof Names, unknown>;
}

export const isMobileNumber = (text: string): boolean => /^1\d{10}$/.test(text);

/** A level that the request does not name keeps its current code. */
export function readRegionCodes(
  fields: Input<'province' | 'city' | 'county' | 'street'>,
  current: Partial<RegionCodes> = {},
): RegionCodes {
  return {
    province_code: textField(fields.province, current.province_code, MAX_REGION_CODE_LENGTH),
    city_code: textField(fields.city, current.city_code, MAX_REGION_CODE_LENGTH),
    county_code: textField(fields.county, current.county_code, MAX_REGION_CODE_LENGTH),
    district_code: textField(fields.street, current.district_code, MAX_REGION_CODE_LENGTH),
  };
}
