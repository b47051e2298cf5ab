import { isElement, isText } from '#runtime/display/document/nodes.ts';

type Translate = (text: string) => string;

const SPOKEN_ATTRIBUTES = ['aria-label', 'title', 'placeholder', 'aria-valuetext'];

/** What users write is theirs, even where it equals one of the client's texts. */
const USER_TEXT = 'textarea, [translate="no"]';

// Only real changes are written: each write is reported to the observer, which would otherwise never rest.
function translateTree(node: Node, translate: Translate): void {
  if (isText(node) && !node.parentElement?.closest(USER_TEXT)) {
    const text = node.data.trim();
    const translated = translate(text);
    if (translated !== text) node.data = node.data.replace(text, () => translated);
  }
  if (!isElement(node)) return;

  for (const name of SPOKEN_ATTRIBUTES) {
    const text = node.getAttribute(name);
    if (text && translate(text) !== text) node.setAttribute(name, translate(text));
  }
  for (const child of node.childNodes) translateTree(child, translate);
}

/** Translates everything below `root`, now and whenever it changes. */
export function observeAndTranslate(root: Element, translate: Translate): MutationObserver {
  translateTree(root, translate);
  const observer = new MutationObserver((records) => {
    for (const { type, target, addedNodes } of records) {
      for (const node of type === 'childList' ? addedNodes : [target]) translateTree(node, translate);
    }
  });
  observer.observe(root, {
    subtree: true,
    childList: true,
    characterData: true,
    attributes: true,
    attributeFilter: SPOKEN_ATTRIBUTES,
  });
  return observer;
}
