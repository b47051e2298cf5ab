import { html, type Markup, type MarkupValue, rowList } from '#runtime/markup.ts';
import { byId, draw } from './elements.ts';

/** Column heading to cell content, from left to right. */
export type Columns<Row> = Record<string, (row: Row) => MarkupValue>;

interface Table<Row> {
  columns: Columns<Row>;
  rows: readonly Row[];
  /** Shown across all columns when there is no row. Without it the body stays empty. */
  empty?: string;
  /** Attributes of a row's `<tr>`. */
  rowAttributes?(row: Row): MarkupValue;
}

export function emptyRow(columnCount: number, text: string): Markup {
  return html`<tr class="empty-row"><td colspan="${columnCount}">${text}</td></tr>`;
}

export function headings<Row>(columns: Columns<Row>): Markup {
  return html`${Object.keys(columns).map((heading) => html`<th>${heading}</th>`)}`;
}

function headRow<Row>({ columns }: Table<Row>): Markup {
  return html`<tr>${headings(columns)}</tr>`;
}

/** Each cell names its column, so that a narrow screen can stack a row and still label its values. */
export function bodyRows<Row>({ columns, rows, empty, rowAttributes }: Table<Row>): MarkupValue {
  const entries = Object.entries(columns);
  if (rows.length === 0) return empty && emptyRow(entries.length, empty);
  const drawn = rows.map((row) => {
    const cells = entries.map(([heading, cell]) => html`<td data-label="${heading}">${cell(row)}</td>`);
    return html`<tr ${rowAttributes?.(row)}>${cells}</tr>`;
  });
  return rowList(drawn);
}

/**
 * Fills a table of the page, which is written `<table><thead></thead><tbody id="…"></tbody></table>`. Its rows are made
 * when their panel is shown, so a cell reads its row and nothing that may have changed by then.
 */
export function drawTable<Row>(bodyId: string, table: Table<Row>): void {
  const body = byId(bodyId);
  if (body.previousElementSibling) draw(body.previousElementSibling, headRow(table));
  draw(body, () => bodyRows(table));
}

/** A whole table, for use inside other markup. */
export function tableMarkup<Row>(table: Table<Row>): Markup {
  return html`<table class="data-table"><thead>${headRow(table)}</thead><tbody>${bodyRows(table)}</tbody></table>`;
}
