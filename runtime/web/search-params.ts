/*
 * Keeps query parameters as an ordered list of pairs, in which a name may occur more than once. A
 * query string is split and decoded, any other input is read as pairs, and the readers and writers
 * then work on that one list. The text form goes through `encode`, the step that the subclass
 * replaces.
 */
import { encodePart } from '../text.ts';

type Pair = [name: string, value: string];

type SearchParamsInit = string | Iterable<readonly [unknown, unknown]> | Record<string, unknown>;

/**
 * The plus signs must become spaces before the decoding: `a+b%2Bc` gives `a b+c`, whereas the
 * other order would lose the escaped plus. A malformed escape such as `%zz` throws.
 */
const decode = (text: string) => decodeURIComponent(text.replace(/\+/g, ' '));

function parseQuery(query: string): Pair[] {
  const pieces = query.replace(/^\?/, '').split('&').filter(Boolean);
  return pieces.map((piece) => {
    // Only the first `=` divides: `a=b=c` gives `a` and `b=c`.
    const cut = piece.indexOf('=');
    return cut < 0 ? [decode(piece), ''] : [decode(piece.slice(0, cut)), decode(piece.slice(cut + 1))];
  });
}

/** The pairs of a list or a record, as text. */
export function textPairs(source: Exclude<SearchParamsInit, string>): Pair[] {
  // Another parameter list is iterable too, and is thus copied pair by pair, repeated names
  // included.
  const pairs = Symbol.iterator in source ? [...source] : Object.entries(source);
  return pairs.map(([name, value]) => [String(name), String(value)]);
}

/** The query-parameter list of every app but the workbench. */
export class SearchParams {
  protected pairs: Pair[];

  constructor(init: SearchParamsInit = '') {
    this.pairs = typeof init === 'string' ? parseQuery(init) : textPairs(init);
  }

  get(name: string): string | null {
    return this.getAll(name)[0] ?? null;
  }

  getAll(name: string): string[] {
    return this.pairs.filter(([key]) => key === String(name)).map(([, value]) => value);
  }

  has(name: string): boolean {
    return this.get(name) !== null;
  }

  append(name: string, value: unknown): void {
    this.pairs.push([String(name), String(value)]);
  }

  delete(name: string): void {
    this.pairs = this.pairs.filter(([key]) => key !== String(name));
  }

  set(name: string, value: unknown): void {
    this.delete(name);
    this.append(name, value);
  }

  entries(): IterableIterator<Pair> {
    // Walks over copies, so a list that is changed during the loop, also one in `forEach`, does
    // not disturb it.
    return this.pairs.map(([name, value]): Pair => [name, value]).values();
  }

  keys(): IterableIterator<string> {
    return this.pairs.map(([name]) => name).values();
  }

  values(): IterableIterator<string> {
    return this.pairs.map(([, value]) => value).values();
  }

  [Symbol.iterator](): IterableIterator<Pair> {
    return this.entries();
  }

  forEach(visit: (value: string, name: string, list: this) => void, receiver?: unknown): void {
    for (const [name, value] of this) visit.call(receiver, value, name, this);
  }

  toString(): string {
    return this.pairs.map(([name, value]) => `${this.encode(name)}=${this.encode(value)}`).join('&');
  }

  protected encode(text: string): string {
    return encodePart(text);
  }
}

/** The workbench's list follows the URL Standard: `set` keeps a pair's place, and the text is form-encoded. */
export class WorkbenchSearchParams extends SearchParams {
  get size(): number {
    return this.pairs.length;
  }

  override set(name: string, value: unknown): void {
    // The index is that of the first match, so `delete` removes nothing before it and it stays
    // right: setting `a` to 9 in `a=1&b=2&a=3` gives `a=9&b=2`.
    const place = this.pairs.findIndex(([key]) => key === String(name));
    this.delete(name);
    this.pairs.splice(place < 0 ? this.size : place, 0, [String(name), String(value)]);
  }

  sort(): void {
    // Compares by code units, not by locale. The sort is stable, so pairs of one name keep their
    // order.
    this.pairs.sort(([left], [right]) => Number(left > right) - Number(left < right));
  }

  protected override encode(text: string): string {
    return super
      .encode(text)
      .replace(/[!'()~]/g, (mark) => `%${mark.charCodeAt(0).toString(16).toUpperCase()}`)
      .replace(/%20/g, '+');
  }
}
