import type { Attributes } from '../../trees.ts';

const ELEMENT_NODE = 1;
const TEXT_NODE = 3;

export function isElement(node: Node): node is Element {
  return node.nodeType === ELEMENT_NODE;
}

export function isText(node: Node): node is Text {
  return node.nodeType === TEXT_NODE;
}

export function isDisabled(element: Element): boolean {
  return element.hasAttribute('disabled');
}

export function attributesOf(element: Element): Attributes {
  const attributes: Attributes = {};
  for (const name of element.getAttributeNames()) attributes[name] = element.getAttribute(name) ?? '';
  return attributes;
}

export function classesOf(classText: string | null | undefined): string[] {
  return classText ? classText.trim().split(/\s+/) : [];
}

/** Visits an element and its descendants in document order; much cheaper than a selector query. */
export function walkElements(element: Element, visit: (element: Element) => void): void {
  visit(element);
  for (let child = element.firstElementChild; child; child = child.nextElementSibling) {
    walkElements(child, visit);
  }
}

/** The first element that a selector names, for the host's `__select`. */
export function selectElement(selector: string): Element {
  const element = document.querySelector(selector);
  if (!element) throw new Error(`Missing selector ${selector}`);
  return element;
}

/** Dispatches an event that bubbles and can be cancelled, as the user's own input does. */
export function dispatchUserEvent(target: EventTarget, type: string, fields: object = {}): Event {
  const event = Object.assign(new Event(type, { bubbles: true, cancelable: true }), fields);
  target.dispatchEvent(event);
  return event;
}
