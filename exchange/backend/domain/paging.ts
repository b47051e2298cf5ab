import type { Input } from './context.ts';

export interface Page {
  limit: number;
  offset: number;
}

export type PageInput = Input<'limit' | 'offset'>;

/** A whole number held within a range. A value that is absent, zero or not a number counts as the fallback. */
export function clampInteger(value: unknown, fallback: number, min: number, max = Number.MAX_SAFE_INTEGER): number {
  return Math.trunc(Math.min(Math.max(Number(value) || fallback, min), max));
}

export function readPage({ limit, offset }: PageInput, defaultLimit: number, maxLimit: number): Page {
  return { limit: clampInteger(limit, defaultLimit, 1, maxLimit), offset: clampInteger(offset, 0, 0) };
}

/** The page of a legacy list, which counts pages from 1. */
export function readNumberedPage(input: Input<'pageSize' | 'currentPage'>, defaultSize: number, maxSize: number): Page {
  const limit = clampInteger(input.pageSize, defaultSize, 1, maxSize);
  const skipped = (clampInteger(input.currentPage, 1, 1) - 1) * limit;
  return { limit, offset: Math.min(skipped, Number.MAX_SAFE_INTEGER) };
}

/** Pages what SQL could not narrow. It takes no more from a lazy source than the page needs. */
export function slicePage<Item>(items: Iterable<Item>, { limit, offset }: Page): Item[] {
  const taken: Item[] = [];
  for (const item of items) {
    taken.push(item);
    if (taken.length >= offset + limit) break;
  }
  return taken.slice(offset);
}
