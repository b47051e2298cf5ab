/*
 * Supplies the browser globals and element methods that the video client expects but that have no
 * real window behind them. Values come from three places: the host for storage, the style engine
 * for computed styles, and fixed answers or estimates where nothing is measured. `installWindow`
 * defines globals, while `installElementBehaviour` extends the document's prototypes and needs the
 * node table and the display.
 */
import { defineGlobals, host } from '../../../bridge.ts';
import { hostStorage, memoryStorage } from '../../../web/storage.ts';
import { mutationObserverClass } from '../../document/changes.ts';
import { estimatedBox } from '../../document/layout.ts';
import { dom, extend } from '../../document/model.ts';
import type { NodeTable } from '../../document/node-table.ts';
import { clipboard } from '../../document/page.ts';
import type { StyleEngine } from '../../style-engine/engine.ts';
import { LOCALE_KEY, PAGE_MARGINS, type StyledDisplay } from '../display.ts';
import { reportedBounds } from './input.ts';

/**
 * Listeners are accepted and dropped, so a media query or the screen orientation never announces a
 * change.
 */
const SILENT_TARGET = { addEventListener() {}, removeEventListener() {}, addListener() {}, removeListener() {} };

const DOCUMENT_CLASSES = [
  'Node',
  'Element',
  'HTMLElement',
  'HTMLAnchorElement',
  'HTMLButtonElement',
  'HTMLFormElement',
  'HTMLImageElement',
  'HTMLInputElement',
  'HTMLSelectElement',
  'HTMLTextAreaElement',
  'HTMLVideoElement',
  'CustomEvent',
] as const;

/** Nothing is laid out here, so the height of a text is estimated. */
const TEXTAREA = { minHeight: 120, lineHeight: 24, charactersPerLine: 28 };
const ANY_SCROLL_HEIGHT = 1000;

function matchMedia(media: string) {
  // The width test uses the first run of digits in the query: `(max-width: 600px)` matches at an
  // inner width of 412. Without digits the limit is NaN and the comparison is false.
  const matches =
    media.includes('pointer: coarse') ||
    (media.includes('max-width') && innerWidth <= Number(/\d+/.exec(media)?.[0])) ||
    (media.includes('orientation: portrait') && innerHeight > innerWidth);
  return { matches, media, ...SILENT_TARGET };
}

/** The browser objects that the video client uses besides its document and its address. */
export function installWindow(engine: StyleEngine): void {
  const storage = hostStorage(host);
  defineGlobals(Object.fromEntries(DOCUMENT_CLASSES.map((name) => [name, dom[name]])));
  // `getItem` is placed after the spread so that it replaces the stored one: the locale key reads
  // as `zh-CN` whatever was saved.
  defineGlobals({
    MutationObserver: mutationObserverClass(),
    navigator: { userAgent: 'IXU Android Native', language: 'zh-CN', clipboard },
    localStorage: { ...storage, getItem: (key: string) => (key === LOCALE_KEY ? 'zh-CN' : storage.getItem(key)) },
    sessionStorage: memoryStorage(),
    devicePixelRatio: 1,
    screen: { orientation: { type: 'portrait-primary', ...SILENT_TARGET } },
    matchMedia,
    getComputedStyle(element: Element) {
      engine.lookAround();
      const { style } = engine.style(element);
      // The styles are copied into a new object, so this is a snapshot. A property without a value
      // reads as an empty string, as in a browser.
      return { ...style, getPropertyValue: (name: string) => style[name] ?? '' };
    },
  });
}

export function installElementBehaviour(nodes: NodeTable, display: StyledDisplay): void {
  // Taken before the prototypes are extended; looked up inside the new `focus`, the name could
  // lead back to that same function.
  const { focus } = dom.HTMLElement.prototype;
  extend(dom.Element, {
    getBoundingClientRect(): object {
      // The host's last reported box wins; an element without one gets the estimate.
      return reportedBounds.get(this as Element) ?? estimatedBox(PAGE_MARGINS);
    },
    focus(): void {
      Object.assign(document, { activeElement: this });
      focus.call(this);
    },
    setPointerCapture(): void {},
    releasePointerCapture(): void {},
    hasPointerCapture: () => true,
    scrollHeight: ANY_SCROLL_HEIGHT,
  });
  extend(dom.HTMLElement, {
    blur(): void {
      this.dispatchEvent(new Event('focusout', { bubbles: true }));
    },
    click(): void {
      // Goes through the display by node id instead of firing an event on the element directly.
      display.takeInput(nodes.idOf(this), 'click');
    },
    setSelectionRange(selectionStart: number, selectionEnd: number): void {
      Object.assign(this, { selectionStart, selectionEnd });
    },
  });
  extend(dom.HTMLTextAreaElement, {
    get scrollHeight(): number {
      // 100 characters make 4 lines or 96, which the minimum raises to 120; 200 characters make 8
      // lines and 192.
      const lines = Math.ceil(this.value.length / TEXTAREA.charactersPerLine);
      return Math.max(TEXTAREA.minHeight, lines * TEXTAREA.lineHeight);
    },
  });
}
