/*
 * Builds the refusals and the data envelope of the answers, and turns untrusted request values
 * into typed ones. A reader takes an unknown value and either returns it in its cleaned form or
 * throws a 400 whose message contains the field's label. Handlers can thus read a whole body first
 * and change records afterwards, with nothing half done when a field fails.
 */
import type { Context } from 'hono';
import { refusal } from '../refusal.ts';

export const invalid = (message: string) => refusal(400, { code: 'INVALID_INPUT', message });
export const forbidden = (message: string) => refusal(403, { code: 'FORBIDDEN', message });
export const conflict = (message: string) => refusal(409, { code: 'CONFLICT', message });

export function found<Row>(row: Row | undefined, message: string): Row {
  if (row === undefined) throw refusal(404, { code: 'NOT_FOUND', message });
  return row;
}

export const rowById = <Row extends { id: string }>(rows: Row[], id: unknown, message: string): Row =>
  found(
    rows.find((row) => row.id === id),
    message,
  );

export const answer = (c: Context, data: object, meta?: object) => c.json({ data, meta });

/**
 * Anything but a string counts as empty text, and the limits apply after trimming: with a shortest
 * of 2, " a " is refused because one character is left.
 */
export function readText(value: unknown, label: string, shortest: number, longest: number): string {
  const text = typeof value === 'string' ? value.trim() : '';
  if (text.length < shortest || text.length > longest) throw invalid(`${label}需要${shortest}至${longest}个字符`);
  return text;
}

/** The written reason that every operator decision carries. */
export const readReason = (value: unknown) => readText(value, '判断依据', 4, 500);

export function readEmail(value: unknown): string {
  const email = typeof value === 'string' ? value.trim().toLowerCase() : '';
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) throw invalid('请输入有效的邮箱地址');
  return email;
}

/**
 * Returns the matching entry of the list, which narrows the type without a cast. An empty list
 * refuses every value.
 */
export function readChoice<const Choice extends string>(value: unknown, label: string, choices: readonly Choice[]) {
  const choice = choices.find((offered) => offered === value);
  if (choice === undefined) throw invalid(`${label}不在可选范围内`);
  return choice;
}

/**
 * The minimum counts the items as sent; duplicates are merged afterwards, in order of first
 * appearance.
 */
export function readList<Item>(value: unknown, label: string, readItem: (item: unknown) => Item, fewest = 0): Item[] {
  if (!Array.isArray(value) || value.length < fewest) throw invalid(`请选择${label}`);
  return [...new Set(value.map(readItem))];
}

export function readWhole(value: unknown, label: string, least = 0): number {
  if (typeof value !== 'number' || !Number.isSafeInteger(value) || value < least) throw invalid(`${label}不是有效数值`);
  return value;
}

/** An address that anyone can open: HTTPS, and without a login in it. */
export function readPublicAddress(value: unknown, label: string): URL {
  const text = readText(value, label, 1, 500);
  // The URL constructor throws on bad text, so it is tested first; undefined then fails the
  // protocol test below and gives the same 400.
  const address = URL.canParse(text) ? new URL(text) : undefined;
  if (address?.protocol !== 'https:' || address.username || address.password) {
    throw invalid(`${label}必须是不含登录凭证的公开HTTPS地址`);
  }
  return address;
}
