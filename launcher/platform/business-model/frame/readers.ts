/*
 * Provides small checkers for request values and the means to combine them into shapes. A reader
 * returns the value or refuses the request with 400, naming the place where it failed. Lists, maps
 * and records extend that name as they descend, as in body.tiers[2].code, and the static type of a
 * body is derived from its shape.
 */
import { ensure } from '../../refusal.ts';

/** Checks one value of a request body; `name` is its place, for the refusal. */
export type Reader<Value> = (value: unknown, name: string) => Value;
export type Shape = Record<string, Reader<unknown>>;
export type Read<Fields extends Shape> = { [Name in keyof Fields]: ReturnType<Fields[Name]> };

/**
 * Checks without converting: the text "5" is no number. The cast is sound only if the predicate
 * really proves Value.
 */
function reader<Value>(expected: string, accepts: (value: unknown) => boolean): Reader<Value> {
  return (value, name) => {
    ensure(accepts(value), `请求字段 ${name} 必须是${expected}`, 400);
    return value as Value;
  };
}

export const anyText = reader<string>('文本', (value) => typeof value === 'string');
export const text = reader<string>('非空文本', (value) => typeof value === 'string' && value.trim() !== '');
export const flag = reader<boolean>('布尔值', (value) => typeof value === 'boolean');
export const number = reader<number>('数字', Number.isFinite);
/** Counts, basis points and minor units. */
export const whole = reader<number>('非负整数', (value) => Number.isSafeInteger(value) && Number(value) >= 0);
export const positive = reader<number>('正整数', (value) => Number.isSafeInteger(value) && Number(value) > 0);
/**
 * Accepts just the text that the date writes back: 2025-01-31T00:00:00.000Z passes, 2025-01-31
 * does not. For an invalid date toJSON gives null, where toISOString would throw.
 */
export const time = reader<string>(
  ' ISO 8601 时间',
  (value) => typeof value === 'string' && new Date(value).toJSON() === value,
);
export const scalar = reader<string | number | boolean>('文本、数字或布尔值', (value) =>
  ['string', 'number', 'boolean'].includes(typeof value),
);

const anyList = reader<unknown[]>('列表', Array.isArray);
const anyObject = reader<Record<string, unknown>>(
  '对象',
  (value) => typeof value === 'object' && value !== null && !Array.isArray(value),
);

export function oneOf<const Value extends string | boolean>(...values: readonly Value[]): Reader<Value> {
  return reader(` ${values.join('、')} 之一`, (value) => values.includes(value as Value));
}

/** Absent, not null. */
export function optional<Value>(read: Reader<Value>): Reader<Value | undefined> {
  // Null goes on to the inner reader, which decides about it.
  return (value, name) => (value === undefined ? undefined : read(value, name));
}

export function listOf<Value>(read: Reader<Value>): Reader<Value[]> {
  return (value, name) => anyList(value, name).map((item, index) => read(item, `${name}[${index}]`));
}

export function mapOf<Value>(read: Reader<Value>): Reader<Record<string, Value>> {
  return (value, name) => {
    const entries = Object.entries(anyObject(value, name));
    return Object.fromEntries(entries.map(([key, item]) => [key, read(item, `${name}.${key}`)]));
  };
}

/** An object of exactly these members: a misspelt one is refused, not passed over. */
export function record<Fields extends Shape>(fields: Fields): Reader<Read<Fields>> {
  return (value, name) => {
    const members = anyObject(value, name);
    // An own-property test, so that a member called "constructor" counts as stray instead of being
    // found on the prototype.
    const stray = Object.keys(members).find((key) => !Object.hasOwn(fields, key));
    ensure(stray === undefined, `请求字段 ${name}.${stray} 未定义`, 400);
    // Runs over the shape, not the input, so a missing member reaches its reader as undefined and
    // is refused unless optional.
    const entries = Object.entries(fields).map(([key, read]) => [key, read(members[key], `${name}.${key}`)]);
    return Object.fromEntries(entries);
  };
}

/**
 * Checks each bound alone; their order is left to checkPeriod.
 */
export const period = { periodStart: time, periodEnd: time };
export const review = { stage: oneOf('FINANCE', 'COMPLIANCE'), decision: oneOf('APPROVED', 'REJECTED'), comment: text };
/**
 * The list may be empty, but an entry may not be blank.
 */
export const evidence = { evidenceRefs: listOf(text) };
