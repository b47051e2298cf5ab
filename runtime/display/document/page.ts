/** What the page environments of all the document-backed apps have in common. */
import { defineGlobals, host, hostWithJson } from '../../bridge.ts';
import { toBase64 } from '../../services/bytes.ts';
import type { HostBlob } from '../../web/blob.ts';
import { installAttributeViews } from './attribute-views.ts';
import { installControls } from './controls.ts';
import { mendDocumentModel, mendParsedTexts } from './mends.ts';
import { dom } from './model.ts';

declare const __blob: (key: string) => HostBlob | undefined;

const DEFAULT_VIEWPORT = { width: 360, height: 720 };

export function setViewport(width?: number, height?: number): void {
  defineGlobals({ innerWidth: width || DEFAULT_VIEWPORT.width, innerHeight: height || DEFAULT_VIEWPORT.height });
}

function setVisibility(visible: boolean): void {
  Object.assign(document, { hidden: !visible, visibilityState: visible ? 'visible' : 'hidden' });
}

export function changeForeground(active: boolean): void {
  setVisibility(active);
  document.dispatchEvent(new Event('visibilitychange'));
}

function scrollTo(x?: number | { top?: number }, y?: number): void {
  host('scroll', { y: (typeof x === 'object' ? x.top : y) ?? 0 });
}

/** Parses the page and makes it the script's document; the global scope is its window. Once for each script. */
export function openPage(markup: string, viewport: { width?: number; height?: number }): void {
  mendDocumentModel();
  installAttributeViews();
  installControls();

  const { document, addEventListener, removeEventListener, dispatchEvent } = dom.parseHTML(markup);
  defineGlobals({ window: globalThis, document, addEventListener, removeEventListener, dispatchEvent });
  defineGlobals({ Event: dom.Event, scrollTo });
  mendParsedTexts(document.documentElement);
  document.documentElement.lang = 'zh-CN';
  setVisibility(true);
  setViewport(viewport.width, viewport.height);
}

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

export const clipboard = {
  writeText: async (text: unknown) => host('clipboard', { text: String(text) }),
};

export function boxOf(width: number, height = 48) {
  return { x: 0, y: 0, left: 0, top: 0, right: width, bottom: height, width, height };
}

/** The blob behind an object address. Asked through the global, since another script may hold the table. */
export function blobAt(address: string): HostBlob | undefined {
  return __blob(address);
}

/** Hands a link to the host: as a download when it names a blob, else as an address to open. */
export function followLink(link: HTMLAnchorElement, defaultFileName: string): void {
  const blob = blobAt(link.href);
  if (blob) host('download', { name: link.download || defaultFileName, mime: blob.type, data: toBase64(blob.bytes) });
  else if (link.href) host('navigate', { url: link.href });
}

export function toggleDetails(summary: Element): void {
  summary.closest('details')?.toggleAttribute('open');
}

/** The part of `location` that every page has: the current address to read, and `reload`. */
export function readableLocation(current: () => URL) {
  return {
    get href(): string {
      return current().toString();
    },
    get origin(): string {
      return current().origin;
    },
    get pathname(): string {
      return current().pathname;
    },
    get search(): string {
      const query = current().searchParams.toString();
      return query && `?${query}`;
    },
    get hash(): string {
      return current().hash;
    },
    reload: () => void host('reload'),
  };
}
