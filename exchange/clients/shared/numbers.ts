/** A number, or the decimal text of one. Anything missing counts as 0. */
export type Figure = number | string | null | undefined;

/** What is no finite number counts as 0, as does a record or a list, which `Number` may throw on. */
export function asNumber(value: unknown): number {
  const number = typeof value === 'object' ? 0 : Number(value);
  return Number.isFinite(number) ? number : 0;
}

/**
 * A typed decimal in whole stored units, such as fen or basis points, halves upward. `storedPerUnit` is a power of ten.
 * The point is moved in the text, since 1.005 * 100 falls short of 100.5.
 */
export function toStoredUnits(typed: number | string, storedPerUnit = 100): number {
  const [digits, exponent] = Number(typed).toExponential().split('e');
  return Math.round(Number(`${digits}e${Number(exponent) + Math.round(Math.log10(storedPerUnit))}`));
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
