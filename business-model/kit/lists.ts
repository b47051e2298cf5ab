import { compareTimes } from './dates.ts';

/** A reversed copy of a list that the server gives oldest first. */
export function latestFirst<Row>(rows: readonly Row[]): Row[] {
  return [...rows].reverse();
}

/** A copy with the largest row first; equal rows keep the server's order. */
export function largestFirst<Row>(rows: readonly Row[], sizeOf: (row: Row) => number): Row[] {
  return [...rows].sort((a, b) => sizeOf(b) - sizeOf(a));
}

/** A copy with the newest record first; records of the same time keep the server's order. */
export function newestFirst<Item extends { createdAt: string }>(items: readonly Item[]): Item[] {
  return [...items].sort((a, b) => compareTimes(b.createdAt, a.createdAt));
}

export function oldestFirst<Item extends { createdAt: string }>(items: readonly Item[]): Item[] {
  return [...items].sort((a, b) => compareTimes(a.createdAt, b.createdAt));
}

export function sumOf<Item>(items: readonly Item[], amountOf: (item: Item) => number): number {
  return items.reduce((sum, item) => sum + amountOf(item), 0);
}
