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

/** A function that sends a tree, given as the parts of its JSON text, unless they are the same as those before. */
export function createTreeSender(): (parts: readonly string[]) => void {
  let previous: readonly string[] = [];
  return (parts) => {
    if (parts.length === previous.length && parts.every((part, index) => part === previous[index])) return;
    const text = parts.join('');
    previous = parts;
    hostWithJson('render', text);
  };
}
