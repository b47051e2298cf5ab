import type { Attributes, Style } from '../../trees.ts';
import { parseInlineStyle } from '../document/attribute-views.ts';
import { attributesOf } from '../document/nodes.ts';
import { Cascade, type CascadeOptions } from './cascade.ts';
import { computeStyle, textStyle } from './computed-style.ts';
import type { StyleRule } from './style-rule.ts';

export interface StyleOptions extends CascadeOptions {
  /** Names all that decides which rules match, apart from the element and its ancestors. */
  surroundings(): string;
  /** The last word on a computed style. It may depend on the element's tag and attributes and on its parent's style. */
  adjust?(style: Style, element: Element, parent: Style): void;
}

/** An element's computed style, with what its children need. The maps are shared between passes: never change them. */
export interface Styled {
  style: Style;
  /** The style of the texts in the element. */
  text: Style;
  /** The path signature: the element and its ancestors, each with its attributes and its place among its siblings. */
  path: string;
}

interface CacheEntry {
  declarations: Style;
  /** The latest pass that met the element. */
  pass: number;
  /** The last result, which stands for as long as the parent's style and the inline style do. */
  last?: { parent: Style; inline: string | undefined; styled: Styled };
}

export const NO_PARENT: Styled = { style: {}, text: {}, path: '' };

/** Beyond this, a pass begins by forgetting what the one before it did not meet. */
const MAX_CACHE_ENTRIES = 8000;
const LONG_VALUE_ENDS = 100;

/** A data address can run to megabytes, and a signature is kept for each descendant. Its ends and length will do. */
function abridged(value: string): string {
  if (value.length <= 2 * LONG_VALUE_ENDS) return value;
  return `${value.slice(0, LONG_VALUE_ENDS)}…${value.length}…${value.slice(-LONG_VALUE_ENDS)}`;
}

function pathOf(parent: Styled, tag: string, attrs: Attributes, index: number): string {
  const written = Object.entries(attrs).map(([name, value]) => `${name}=${abridged(value)}`);
  return `${parent.path}>${tag}:${written.join('|')}:${index}`;
}

function indexAmongSiblings(element: Element): number {
  return element.parentNode ? [...element.parentNode.children].indexOf(element) : -1;
}

/**
 * Computes styles from a rule table, parents before children. Matches are cached by path signature, so a change to an
 * element's siblings or descendants does not restyle it.
 */
export class StyleEngine {
  private readonly cascade: Cascade;
  private readonly cache = new Map<string, CacheEntry>();
  private surroundings = '';
  private pass = 0;

  constructor(
    rules: StyleRule[],
    private readonly options: StyleOptions,
  ) {
    this.cascade = new Cascade(rules, options);
    this.lookAround();
  }

  /** To be called before a whole page is styled. */
  beginStylePass(): void {
    this.lookAround();
    if (this.cache.size > MAX_CACHE_ENTRIES) this.forgetUnused();
    this.pass += 1;
  }

  /** To be called before a single element is styled: the page may have changed since the last pass. */
  lookAround(): void {
    this.cascade.beginPass();
    this.surroundings = this.options.surroundings();
  }

  /** The serialiser passes on the attributes and the index that it already has. */
  style(element: Element, parent = NO_PARENT, attrs = attributesOf(element), index = indexAmongSiblings(element)) {
    const path = pathOf(parent, element.localName, attrs, index);
    const entry = this.entryFor(element, `${this.surroundings}|${path}`);
    if (entry.last?.parent === parent.style && entry.last.inline === attrs.style) return entry.last.styled;

    const own = { ...entry.declarations, ...parseInlineStyle(attrs.style) };
    const style = computeStyle(element.localName, own, parent.style);
    this.options.adjust?.(style, element, parent.style);
    const styled: Styled = { style, text: textStyle(style), path };
    entry.last = { parent: parent.style, inline: attrs.style, styled };
    return styled;
  }

  private entryFor(element: Element, key: string): CacheEntry {
    let entry = this.cache.get(key);
    if (!entry) {
      entry = { declarations: this.cascade.declarationsFor(element), pass: this.pass };
      this.cache.set(key, entry);
    }
    entry.pass = this.pass;
    return entry;
  }

  /** Keeps all that the last pass met, however much that is: the next one needs it again. */
  private forgetUnused(): void {
    this.cache.forEach((entry, key) => {
      if (entry.pass !== this.pass) this.cache.delete(key);
    });
  }
}
