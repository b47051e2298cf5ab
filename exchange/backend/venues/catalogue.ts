import { type Columns, queryOne, upsertRow } from '../db/query.ts';
import type { CatalogueRow } from '../db/schema/venues.ts';
import type { ExchangeContext, Input } from '../domain/context.ts';
import { nowIso } from '../domain/dates.ts';
import { invariant } from '../domain/errors.ts';
import { booleanFlag, textField, toFlag, trimmed } from '../domain/input.ts';
import { type Page, type PageInput, readPage } from '../domain/paging.ts';
import { makeId } from '../domain/record-numbers.ts';

/** What tells one kind of catalogue entry from another in the rules that they all share. */
export interface EntryKind {
  table: string;
  /** The entry's name in messages. */
  label: string;
  idPrefix: string;
  notFoundCode: string;
  invalidSortCode: string;
}

export type EntryInput<Field extends string> = Input<'id' | 'sortOrder' | 'enabled' | Field>;

export const DEFAULT_SECTION_NAME = '精选拍品';

/** Holds for an appointment `a` that takes up a place in its session. */
export const ACTIVE_APPOINTMENT = "a.status IN ('RESERVED', 'CHECKED_IN')";

export const cataloguePage = (input: PageInput): Page => readPage(input, 1000, 2000);

export const readEntryId = (kind: EntryKind, value: unknown): string =>
  textField(value, '', 80) || makeId(kind.idPrefix);

/** Runs a query whose one argument is an entry's id, and refuses when it finds nothing. */
export function requireEntry<View>(
  { db }: ExchangeContext,
  kind: Pick<EntryKind, 'label' | 'notFoundCode'>,
  sql: string,
  value: unknown,
): View {
  const id = trimmed(value);
  const entry = queryOne<View>(db, sql, id);
  invariant(entry, kind.notFoundCode, `${kind.label} ${id || '(empty)'} 不存在`, 404);
  return entry;
}

/** Where an entry stands in its list, and whether members see it. */
export function readPlacement(kind: EntryKind, input: Input<'sortOrder' | 'enabled'>) {
  const sortOrder = Number(input.sortOrder || 0);
  invariant(Number.isSafeInteger(sortOrder), kind.invalidSortCode, `${kind.label}排序必须是整数`);
  return { sort_order: sortOrder, enabled: toFlag(booleanFlag(input.enabled)) };
}

/** Inserts the entry, or replaces all of it but its id and creation time. */
export function saveEntry<Row extends CatalogueRow>(
  { db }: ExchangeContext,
  kind: EntryKind,
  columns: Omit<Row, 'created_at' | 'updated_at'> & Columns<Row>,
): void {
  const now = nowIso();
  const row = { ...columns, created_at: now, updated_at: now };
  upsertRow<Row>(db, kind.table, row, { key: ['id'], keep: ['created_at'] });
}
