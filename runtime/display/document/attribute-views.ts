/*
 * Gives elements `style` and `dataset` objects that hold no state of their own: a read looks at
 * the current attribute, and a write goes through the element's attribute methods. Several views
 * of one element therefore agree. `installAttributeViews` has to run before code relies on either
 * property.
 */
import type { Style } from '../../trees.ts';
import { dom, extend } from './model.ts';

/** One declaration; a semicolon inside parentheses, as in a data address, does not end it. */
const DECLARATION = /([\w-]+)\s*:((?:\([^)]*\)|[^;])*)/g;

/**
 * Empty values are skipped and a later declaration replaces an earlier one: `color: red; width:;
 * color: blue` gives only `color` with `blue`.
 */
export function parseInlineStyle(text: string | null | undefined): Style {
  const style: Style = {};
  for (const [, name = '', value = ''] of text?.matchAll(DECLARATION) ?? []) {
    if (value.trim()) style[name] = value.trim();
  }
  return style;
}

function dashed(name: string): string {
  // `backgroundColor` becomes `background-color`, but a custom property keeps its capitals,
  // because CSS treats those names as case-sensitive.
  return name.startsWith('--') ? name : name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
}

function inlineStyleOf(element: Element): object {
  const read = (name: string) => parseInlineStyle(element.getAttribute('style'))[name] ?? '';

  function write(name: string, value?: unknown): void {
    const style = parseInlineStyle(element.getAttribute('style'));
    const text = String(value ?? '');
    // An unchanged value must not touch the attribute, or observers would be told of a change that
    // is none. Null, undefined and the empty string all mean removal, and removing an absent
    // property ends here too.
    if (text === (style[name] ?? '')) return;
    if (text) style[name] = text;
    else delete style[name];
    const declarations = Object.entries(style).map((declaration) => declaration.join(':'));
    element.setAttribute('style', declarations.join(';'));
  }

  const methods = { getPropertyValue: read, setProperty: write, removeProperty: (name: string) => write(name) };
  return new Proxy(methods, {
    get(target, name) {
      if (name === 'cssText') return element.getAttribute('style') ?? '';
      // Only symbols and the three methods come from the target; `marginTop` is read as
      // `margin-top`, and an absent property gives the empty string.
      return typeof name === 'symbol' || name in target ? Reflect.get(target, name) : read(dashed(name));
    },
    set(_target, name, value) {
      if (name === 'cssText') element.setAttribute('style', value);
      else write(dashed(String(name)), value);
      return true;
    },
  });
}

function datasetOf(element: Element): object {
  const attribute = (key: string | symbol) => `data-${dashed(String(key))}`;
  const read = (key: string | symbol) => element.getAttribute(attribute(key)) ?? undefined;
  // The reverse of `attribute`: `data-user-id` becomes `userId`.
  const keyOf = (name: string) => name.slice('data-'.length).replace(/-([a-z])/g, (_, letter) => letter.toUpperCase());

  return new Proxy(
    {},
    {
      get: (_target, key) => read(key),
      has: (_target, key) => read(key) !== undefined,
      set(_target, key, value) {
        element.setAttribute(attribute(key), value);
        return true;
      },
      deleteProperty(_target, key) {
        element.removeAttribute(attribute(key));
        return true;
      },
      ownKeys: () => [...element.getAttributeNames()].filter((name) => name.startsWith('data-')).map(keyOf),
      getOwnPropertyDescriptor(_target, key) {
        const value = read(key);
        // `Object.keys` and spreading skip keys without an enumerable descriptor. It has to be
        // configurable, as a proxy may not report a fixed property that its empty target lacks.
        return value === undefined ? undefined : { value, enumerable: true, configurable: true };
      },
    },
  );
}

/**
 * Makes `style` and `dataset` plain views of the attributes. The model's own keep copies: its `style` changes the
 * attribute behind the back of mutation observers, and its `dataset` misses attributes that are added later.
 */
export function installAttributeViews(): void {
  extend(dom.Element, {
    get style(): object {
      return inlineStyleOf(this);
    },
    get dataset(): object {
      return datasetOf(this);
    },
  });
}
