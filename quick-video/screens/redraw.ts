/** Drawing a part of the page anew around what the user is about to tap, is typing into or is watching. */
import { attributesOf, isElement, isText, walkElements } from '#runtime/display/document/nodes.ts';
import { type MarkupValue, setMarkup } from '#runtime/markup.ts';
import type { Attributes } from '#runtime/trees.ts';

interface Source {
  markup: string;
  attributes: Attributes;
}

/** What each element was last drawn from. What has happened to the element since is not in it. */
const sources = new WeakMap<Element, Source>();

const sourceOf = (fresh: Element): Source => ({ markup: fresh.outerHTML, attributes: attributesOf(fresh) });

/** `data-` hooks name what an element stands for, so that a tap meant for one thing never reaches another. */
function standsForSame(old: Node, fresh: Node): boolean {
  if (!isElement(old) || !isElement(fresh)) return old.nodeType === fresh.nodeType;
  const hooks = fresh.getAttributeNames().filter((name) => name.startsWith('data-'));
  return (
    old.localName === fresh.localName && hooks.every((name) => old.getAttribute(name) === fresh.getAttribute(name))
  );
}

/** Changes only what differs between the two, since a text that is being typed is an attribute as well. */
function takeAttributes(element: Element, before: Attributes, after: Attributes): void {
  for (const name in before) if (!(name in after)) element.removeAttribute(name);
  for (const name in after) if (after[name] !== before[name]) element.setAttribute(name, after[name] ?? '');
}

function update(old: ChildNode, fresh: ChildNode): ChildNode {
  if (isText(old) && isText(fresh) && old.data !== fresh.data) old.data = fresh.data;
  if (!isElement(old) || !isElement(fresh)) return old;
  const before = sources.get(old);
  const after = sourceOf(fresh);
  if (before?.markup === after.markup) return old;
  sources.set(old, after);
  takeAttributes(old, before?.attributes ?? attributesOf(old), after.attributes);
  replaceChildren(old, fresh);
  return old;
}

function add(fresh: ChildNode): ChildNode {
  if (isElement(fresh)) walkElements(fresh, (element) => sources.set(element, sourceOf(element)));
  return fresh;
}

function replaceChildren(parent: Element, fresh: Element): void {
  const before = [...parent.childNodes];
  const spare = [...before];
  const after = [...fresh.childNodes].map((node) => {
    const place = spare.findIndex((old) => standsForSame(old, node));
    const [kept] = place < 0 ? [] : spare.splice(place, 1);
    return kept ? update(kept, node) : add(node);
  });
  if (spare.length > 0 || after.some((node, index) => node !== before[index])) parent.replaceChildren(...after);
}

/**
 * Replaces the content of an element as `setMarkup` does, except that elements which stand for the same as before stay.
 * Those whose markup is the same are left as they are, with whatever was typed into them or played in them.
 */
export function redraw(element: Element, content: MarkupValue): void {
  const fresh = document.createElement('div');
  setMarkup(fresh, content);
  replaceChildren(element, fresh);
}
