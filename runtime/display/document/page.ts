/** What the page environments of all the document-backed apps have in common. */
import { defineGlobals, host } from '../../bridge.ts';
import { installAttributeViews } from './attribute-views.ts';
import { installControls } from './controls.ts';
import { mendDocumentModel, mendParsedTexts } from './mends.ts';
import { dom } from './model.ts';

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

export const clipboard = {
  writeText: async (text: unknown) => host('clipboard', { text: String(text) }),
};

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
