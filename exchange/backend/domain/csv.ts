import { BYTE_ORDER_MARK, defuse, quote } from '../../shared/csv-text.ts';
import { textOf } from './input.ts';

/** A column of an export: its heading and how an item fills it. */
export type CsvColumn<Item> = readonly [heading: string, cell: (item: Item) => unknown];

interface CsvOptions {
  cell?: (value: unknown) => string;
  finalLineEnd?: boolean;
}

const LINE_END = '\r\n';
const SIGNED_NUMBER_OR_DASH = /^(?:[+-]\d+(?:\.\d+)?%?|-)$/;

/** The cell of the service's exports: quoted only where needed, and signed amounts stay numbers. */
export function csvCell(value: unknown): string {
  const raw = textOf(value);
  const text = SIGNED_NUMBER_OR_DASH.test(raw) ? raw : defuse(raw);
  return /[",\r\n]/.test(text) ? quote(text) : text;
}

/** The cell of the team centre's and the trading records' exports: always quoted, always on one line. */
export const quotedCsvCell = (value: unknown): string => quote(defuse(textOf(value).replace(/[\r\n]/g, ' ')));

export function csvFile(
  rows: readonly (readonly unknown[])[],
  { cell = csvCell, finalLineEnd = true }: CsvOptions = {},
): string {
  const lines = rows.map((row) => row.map((value) => cell(value)).join(','));
  return BYTE_ORDER_MARK + lines.join(LINE_END) + (finalLineEnd ? LINE_END : '');
}

/** A file of one header row and one row for each item. */
export function csvTable<Item>(
  columns: readonly CsvColumn<Item>[],
  items: readonly Item[],
  options?: CsvOptions,
): string {
  const headings = columns.map(([heading]) => heading);
  return csvFile([headings, ...items.map((item) => columns.map(([, cell]) => cell(item)))], options);
}
