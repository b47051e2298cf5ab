/*
 * Offers two header maps over a plain `record` that can be read directly. `HeaderMap` folds names
 * on the way in, so a single lookup is enough. `WorkbenchHeaderMap` keeps the spellings and finds
 * them through `spellingsOf`, on which `get`, `set` and `delete` rely.
 */
import { textPairs } from './search-params.ts';

export type HeaderSource = Iterable<readonly [unknown, unknown]> | Record<string, unknown>;

/** The header map of every app but the workbench: names are lower case. */
export class HeaderMap {
  readonly record: Record<string, string>;

  constructor(source?: HeaderSource | null) {
    // Of names that differ only in case the last one wins: `A: 1` followed by `a: 2` leaves `a:
    // 2`.
    this.record = Object.fromEntries(textPairs(source ?? {}).map(([name, value]) => [name.toLowerCase(), value]));
  }

  get(name: string): string | null {
    // The check for an own property keeps a name such as `constructor` from finding a member of
    // `Object.prototype`.
    return this.has(name) ? (this.record[name.toLowerCase()] ?? null) : null;
  }

  has(name: string): boolean {
    return Object.hasOwn(this.record, name.toLowerCase());
  }

  set(name: string, value: unknown): void {
    this.record[name.toLowerCase()] = String(value);
  }

  entries(): IterableIterator<[string, string]> {
    return Object.entries(this.record).values();
  }

  [Symbol.iterator](): IterableIterator<[string, string]> {
    return this.entries();
  }
}

/** The workbench's header map keeps names in the case they were given in, except those written by `set`. */
export class WorkbenchHeaderMap {
  readonly record: Record<string, string>;

  constructor(source?: WorkbenchHeaderMap | HeaderSource | null) {
    this.record = Object.fromEntries(textPairs(source instanceof WorkbenchHeaderMap ? source.record : (source ?? {})));
  }

  get(name: string): string | null {
    // Several spellings of one name can be stored; the first is the one that answers.
    const [spelling] = this.spellingsOf(name);
    return spelling === undefined ? null : (this.record[spelling] ?? null);
  }

  set(name: string, value: unknown): void {
    // Clears the other spellings first: with `X-Id` stored, setting `x-ID` leaves `x-id` alone in
    // the record.
    this.delete(name);
    this.record[name.toLowerCase()] = String(value);
  }

  delete(name: string): void {
    for (const spelling of this.spellingsOf(name)) delete this.record[spelling];
  }

  private spellingsOf(name: string): string[] {
    return Object.keys(this.record).filter((stored) => stored.toLowerCase() === name.toLowerCase());
  }
}
