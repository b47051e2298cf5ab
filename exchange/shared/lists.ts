export type NonEmpty<Item> = readonly [Item, ...Item[]];

export const isNonEmpty = <Item>(items: readonly Item[]): items is NonEmpty<Item> => items.length > 0;

export const lastOf = <Item>(items: NonEmpty<Item>): Item => items.at(-1) ?? items[0];

export function countBy<Item>(items: readonly Item[], matches: (item: Item) => unknown): number {
  return items.filter(matches).length;
}

/** Groups in order of first appearance, each in the order of the list. */
export function groupBy<Item, Key>(items: readonly Item[], keyOf: (item: Item) => Key): Map<Key, [Item, ...Item[]]> {
  const groups = new Map<Key, [Item, ...Item[]]>();
  for (const item of items) {
    const key = keyOf(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
}

/** Answers with a look-up of the items that have a key, in their order; none for a key that no item has. */
export function indexBy<Item, Key>(items: readonly Item[], keyOf: (item: Item) => Key): (key: Key) => Item[] {
  const groups = groupBy(items, keyOf);
  return (key) => groups.get(key) ?? [];
}

type Order<Item> = (a: Item, b: Item) => number;

/** Numbers by size, texts in plain character order. */
export function ascending<Item>(keyOf: (item: Item) => number | string): Order<Item> {
  return (a, b) => {
    const left = keyOf(a);
    const right = keyOf(b);
    if (left === right) return 0;
    return left < right ? -1 : 1;
  };
}

export function descending<Item>(keyOf: (item: Item) => number | string): Order<Item> {
  const order = ascending(keyOf);
  return (a, b) => order(b, a);
}

/** A sorted copy: each order settles the ties of the one before, and what is still tied keeps its place. */
export function sorted<Item>(items: readonly Item[], ...orders: Order<NoInfer<Item>>[]): Item[] {
  return [...items].sort((a, b) => orders.reduce((result, order) => result || order(a, b), 0));
}

/** The named fields of a record, in the order given. */
export function pick<Source, Field extends keyof Source>(source: Source, ...fields: Field[]): Pick<Source, Field> {
  return Object.fromEntries(fields.map((field) => [field, source[field]])) as Pick<Source, Field>;
}
