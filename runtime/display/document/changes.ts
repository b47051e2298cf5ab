/** Noticing that the document has changed, and telling the host. */
import { hostWithJson } from '../../bridge.ts';

export function mutationObserverClass(): typeof MutationObserver {
  return (document.defaultView as typeof globalThis).MutationObserver;
}

/** Calls `changed` after each batch of mutations in the body. The function returned forgets those not yet reported. */
export function observeBody(changed: () => void): () => void {
  const Observer = mutationObserverClass();
  const observer = new Observer((records) => {
    if (records.length > 0) changed();
  });
  observer.observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true });
  return () => void observer.takeRecords();
}

/** A function that sends a tree to the host, unless it is the same as the one before. */
export function createTreeSender<Tree>(): (tree: Tree) => void {
  let previous = '';
  return (tree) => {
    const text = JSON.stringify(tree);
    if (text === previous) return;
    previous = text;
    hostWithJson('render', text);
  };
}
