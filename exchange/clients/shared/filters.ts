import { controlValue } from './elements.ts';

type Searchable = string | number | null | undefined;

/** Whether the trimmed keyword occurs in the fields joined by blanks, whatever the case. */
export function matchesKeyword(keyword: string, fields: readonly Searchable[]): boolean {
  return fields.join(' ').toLowerCase().includes(keyword.trim().toLowerCase());
}

interface RowFilters<Row> {
  /** A search box's id, and the fields that it searches. */
  search?: readonly [id: string, fields: (row: Row) => readonly Searchable[]];
  /** By a select's id, the field that must equal its value. An empty value passes every row. */
  selects?: Record<string, (row: Row) => Searchable>;
}

/** The rows that pass the page's filter controls as they stand. */
export function filterRows<Row>(rows: readonly Row[], { search, selects = {} }: RowFilters<Row>): readonly Row[] {
  let passing = rows;
  for (const [id, field] of Object.entries(selects)) {
    const wanted = controlValue(id);
    if (wanted) passing = passing.filter((row) => String(field(row)) === wanted);
  }
  const keyword = search ? controlValue(search[0]) : '';
  return search && keyword ? passing.filter((row) => matchesKeyword(keyword, search[1](row))) : passing;
}
