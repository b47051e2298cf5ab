import { ascending, descending, groupBy, sorted } from '../../domain/lists.ts';
import { divideHalfUp } from '../../domain/money.ts';

/** Gives the items that have a key, in their order; none for a key that no item has. */
export function indexBy<Item>(items: readonly Item[], keyOf: (item: Item) => string): (key: string) => Item[] {
  const groups = groupBy(items, keyOf);
  return (key) => groups.get(key) ?? [];
}

/** Each value once, and the empty one not at all. */
export const distinct = (values: readonly string[]): string[] => [...new Set(values)].filter(Boolean);

/** Largest first; equal rows go by name. */
export function ranked<
  Size extends string,
  Name extends string,
  Row extends Record<Size, number> & Record<Name, string>,
>(rows: readonly Row[], size: Size, name: Name): Row[] {
  return sorted(
    rows,
    descending((row) => row[size]),
    ascending((row) => row[name]),
  );
}

/** A share in basis points, halves upward; 0 of nothing. */
export const basisPoints = (part: number, whole: number): number =>
  whole > 0 ? divideHalfUp(BigInt(part) * 10_000n, BigInt(whole)) : 0;
