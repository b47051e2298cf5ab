import { ascending, descending, sorted } from '../../../shared/lists.ts';
import { divideHalfUp } from '../../domain/money.ts';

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
