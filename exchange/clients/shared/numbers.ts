/** A number, or the decimal text of one. Anything missing counts as 0. */
export type Figure = number | string | null | undefined;

export function asNumber(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}

export const clamp = (value: number, least: number, most: number): number => Math.min(most, Math.max(least, value));

export function sumOf<Row>(rows: readonly Row[], value: (row: Row) => Figure): number {
  return rows.reduce((total, row) => total + asNumber(value(row)), 0);
}

/** Gives the widths of bars that compare the items, in percent. The largest item's bar is `full` wide. */
export function shareOfLargest<Item>(items: readonly Item[], value: (item: Item) => Figure, full = 100) {
  const largest = Math.max(1, ...items.map((item) => asNumber(value(item))));
  return (item: Item): number => (asNumber(value(item)) / largest) * full;
}
