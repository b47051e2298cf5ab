/** Drawing a part of the page anew around what the user is about to tap, is typing into or is watching. */
import { isElement, isText, walkElements } from '#runtime/display/document/nodes.ts';
import { type MarkupValue, setMarkup } from '#runtime/markup.ts';

/** The markup that each element was last drawn from. What has happened to the element since is not in it. */
const sources = new WeakMap<Element, string>();

/** `data-` hooks name what an element stands for, so that a tap meant for one thing never reaches another. */
function standsForSame(old: Node, fresh: Node): boolean {
  if (!isElement(old) || !isElement(fresh)) return old.nodeType === fresh.nodeType;
  const hooks = fresh.getAttributeNames().filter((name) => name.startsWith('data-'));
  return (
    old.localName === fresh.localName && hooks.every((name) => old.getAttribute(name) === fresh.getAttribute(name))
  );
}

function takeAttributes(element: Element, fresh: Element): void {
  for (const name of element.getAttributeNames()) if (!fresh.hasAttribute(name)) element.removeAttribute(name);
  for (const name of fresh.getAttributeNames()) element.setAttribute(name, fresh.getAttribute(name) ?? '');
}

function update(old: ChildNode, fresh: ChildNode): ChildNode {
  if (isText(old) && isText(fresh) && old.data !== fresh.data) old.data = fresh.data;
  if (!isElement(old) || !isElement(fresh) || sources.get(old) === fresh.outerHTML) return old;
  sources.set(old, fresh.outerHTML);
  takeAttributes(old, fresh);
  replaceChildren(old, fresh);
  return old;
}

function add(fresh: ChildNode): ChildNode {
  if (isElement(fresh)) walkElements(fresh, (element) => sources.set(element, element.outerHTML));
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
