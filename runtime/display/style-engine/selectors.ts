import { compile, type Options } from 'css-select';
import { isElement } from '../document/nodes.ts';

export type SelectorTest = (element: Element) => boolean;

const OPTIONS: Options<Node, Element> = {
  // A test is kept for good, and the matcher's caches would outlive the document that they describe.
  cacheResults: false,
  adapter: {
    isTag: isElement,
    getName: (element) => element.localName.toLowerCase(),
    getAttributeValue: (element, name) => element.getAttribute(name) ?? undefined,
    hasAttrib: (element, name) => element.hasAttribute(name),
    getText: (node) => node.textContent ?? '',
    getParent: (element) => element.parentNode,
    getChildren: (node) => [...node.childNodes],
    getSiblings: (node) => (node.parentNode ? [...node.parentNode.childNodes] : [node]),
    prevElementSibling: (node) => (node as Element).previousElementSibling,
    removeSubsets: (nodes) => nodes,
  },
};

/** A selector that cannot be compiled or tested matches nothing. */
export function selectorTest(selector: string): SelectorTest {
  let test: SelectorTest | undefined;
  return (element) => {
    try {
      if (selector.includes(':scope')) return element.matches(selector);
      test ??= compile(selector, OPTIONS);
      return test(element);
    } catch {
      return false;
    }
  };
}
