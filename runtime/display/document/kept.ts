/**
 * Keeping what was worked out about an element for as long as nothing in it changes. A mutation observer will not do:
 * it reports late, overlooks detached nodes, and the model's does not name the parent that lost a child.
 */
import { dom } from './model.ts';

const tables: WeakMap<Node, unknown>[] = [];
let removed: Element[] = [];

/** A table whose entry for an element is deleted by any change of its attributes or of its content, at any depth. */
export function keptUntilChanged<Value>(): WeakMap<Element, Value> {
  const table = new WeakMap<Element, Value>();
  tables.push(table);
  return table;
}

export function markChanged(changed: Node | null): void {
  for (let node = changed; node; node = node.parentNode) {
    for (const table of tables) table.delete(node);
  }
}

/** The elements that were removed since the last call and have not been put back. */
export function takeDetached(): Element[] {
  const detached = removed.filter((element) => !element.isConnected);
  removed = [];
  return detached;
}

/** Has `note` called ahead of each use of these methods or setters. */
function before<Instance>(
  { prototype }: { prototype: Instance },
  names: (keyof Instance)[],
  note: (instance: Instance) => void,
): void {
  for (const name of names) {
    const own = Object.getOwnPropertyDescriptor(prototype, name);
    const original = own?.set ?? (prototype[name] as (...args: unknown[]) => unknown);
    function noting(this: Instance, ...args: unknown[]): unknown {
      note(this);
      return original.apply(this, args);
    }
    Object.defineProperty(prototype, name, own?.set ? { set: noting } : { value: noting, writable: true });
  }
}

/** Every write to the document model ends in one of these members. To be called before `openPage` builds on them. */
export function watchChanges(): void {
  before(dom.Element, ['setAttribute', 'removeAttribute', 'setAttributeNode', 'removeAttributeNode'], markChanged);
  before(dom.Attr, ['value'], (attribute) => markChanged(attribute.ownerElement));
  before(dom.Element, ['insertBefore'], markChanged);
  before(dom.CharacterData, ['data', 'remove'], (text) => markChanged(text.parentNode));
  before(dom.Element, ['remove'], (element) => {
    if (element.parentNode) removed.push(element);
    markChanged(element.parentNode);
  });
}
