/**
 * Fills gaps in the engine's built-in prototypes and declares the list methods among them to the
 * compiler. `completeLanguage` hands groups of functions to `addMissing`, which leaves members
 * that already exist alone. The list and string functions work on `this`, so they only make sense
 * when called as methods.
 */
type Test<Item> = (item: Item, index: number, list: readonly Item[]) => unknown;

/** Declared here because the compiler's own library for these would also admit `toSpliced` and `with`. */
interface AddedListMethods<Item> {
  findLast(test: Test<Item>): Item | undefined;
  findLastIndex(test: Test<Item>): number;
  toSorted(compare?: (left: Item, right: Item) => number): Item[];
  toReversed(): Item[];
}

declare global {
  interface Array<T> extends AddedListMethods<T> {}
  interface ReadonlyArray<T> extends AddedListMethods<T> {}
}

function addMissing(target: object, members: object): void {
  for (const [name, value] of Object.entries(members)) {
    // `defineProperty` leaves the member non-enumerable; an enumerable one on `Array.prototype`
    // would turn up in every `for...in` over a list.
    if (!(name in target)) Object.defineProperty(target, name, { value, writable: true, configurable: true });
  }
}

function at<Item>(this: ArrayLike<Item>, index: number): Item | undefined {
  // NaN becomes 0. With a length of 5, -2 reads position 3, while -7 reads position -2 and so
  // gives undefined.
  const position = Math.trunc(index) || 0;
  return this[position < 0 ? this.length + position : position];
}

function findLastIndex<Item>(this: Item[], test: Test<Item>): number {
  let index = this.length - 1;
  while (index >= 0 && !test(this[index] as Item, index, this)) index--;
  return index;
}

function findLast<Item>(this: Item[], test: Test<Item>): Item | undefined {
  // Without a match the index is -1, and reading that position gives undefined.
  return this[this.findLastIndex(test)];
}

function toSorted<Item>(this: Item[], compare?: (left: Item, right: Item) => number): Item[] {
  return [...this].sort(compare);
}

function toReversed<Item>(this: Item[]): Item[] {
  return [...this].reverse();
}

function replaceAll(this: string, pattern: string | RegExp, replacement: string): string {
  // A text pattern is escaped, so `a.b` does not match `axb`.
  const everywhere =
    pattern instanceof RegExp ? pattern : new RegExp(pattern.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'), 'g');
  return this.replace(everywhere, replacement);
}

/** Adds the newer standard methods that the scripts use, where the phone's engine lacks them. */
export function completeLanguage(): void {
  addMissing(Array.prototype, { at, findLast, findLastIndex, toSorted, toReversed });
  addMissing(String.prototype, { at, replaceAll });
  addMissing(Uint8Array.prototype, { at });
  addMissing(Object, {
    hasOwn: (target: object, key: PropertyKey) => Object.getOwnPropertyDescriptor(target, key) !== undefined,
  });
}
