/*
 * Defines browser globals such as `window`, `location` and `history` over plain objects, event
 * lists and calls to the host. The address lives in `pageLocation`, which `history.replaceState`
 * rewrites through `setPageAddress`. After the installation, two callbacks bring in changes of the
 * size and of the foreground, and each updates the state before it tells the listeners.
 */
import { defineCallbacks, defineGlobals, workbenchHost } from '../bridge.ts';
import { PLATFORM_ORIGIN } from '../settings.ts';
import { WorkbenchEvents } from './events.ts';
import { parsePageAddress } from './page-address.ts';
import { hostStorage } from './storage.ts';

const VIEWPORT = { width: 360, height: 720 };

/**
 * The object handed out as `location`. It is changed in place and not replaced, so code that holds
 * it sees the new address.
 */
const pageLocation = {
  origin: PLATFORM_ORIGIN,
  href: `${PLATFORM_ORIGIN}/apps/business-model/?lang=zh-CN`,
  pathname: '/apps/business-model/',
  search: '?lang=zh-CN',
  hash: '',
  assign: (address: unknown) => void workbenchHost('navigate', { url: String(address) }),
  reload: () => void workbenchHost('reload'),
};

/** Changes the page's address without navigating: a sign-in callback arrives this way and is tidied away this way. */
export function setPageAddress(address: string): void {
  const { origin, pathname, searchParams, hash } = parsePageAddress(address, pageLocation.href);
  // An address of another origin changes nothing and raises no error.
  if (origin !== pageLocation.origin) return;
  // The screens take their language from the address, and a callback need not name one.
  if (!searchParams.get('lang')) searchParams.set('lang', 'zh-CN');
  // Built after the language is filled in, so that `search` and `href` both carry it.
  const search = `?${searchParams}`;
  Object.assign(pageLocation, { href: origin + pathname + search + hash, pathname, search, hash });
}

class PageEvent {
  constructor(readonly type: string) {}
}

/** The workbench draws no document; this is the little of a page that its code touches. */
export function installWorkbenchPage(): void {
  const windowEvents = new WorkbenchEvents();
  // The size and the listeners sit on one object, which `__viewport` updates later.
  const visualViewport = Object.assign(new WorkbenchEvents(), VIEWPORT);
  const storage = hostStorage(workbenchHost);
  const pageDocument = Object.assign(new WorkbenchEvents(), {
    documentElement: { lang: 'zh-CN', dataset: {}, style: {} },
    visibilityState: 'visible',
    body: { replaceChildren: () => void workbenchHost('accountChanged') },
    createElement: (type: string) => ({ type }),
  });

  defineGlobals({
    window: globalThis,
    addEventListener: windowEvents.addEventListener.bind(windowEvents),
    removeEventListener: windowEvents.removeEventListener.bind(windowEvents),
    dispatchEvent: windowEvents.dispatchEvent.bind(windowEvents),
    Event: PageEvent,
    document: pageDocument,
    location: pageLocation,
    history: { replaceState: (_state: unknown, _title: string, address: string) => setPageAddress(address) },
    localStorage: storage,
    sessionStorage: storage,
    innerWidth: VIEWPORT.width,
    innerHeight: VIEWPORT.height,
    visualViewport,
    // Answers that no query matches, whatever is asked.
    matchMedia: () => Object.assign(new WorkbenchEvents(), { matches: false }),
    navigator: { language: 'zh-CN', userAgent: 'IXU Android Native' },
  });

  defineCallbacks({
    // The sizes must be set before the two events, or a listener that measures the page on
    // `resize` would read the old ones.
    __viewport(width, height) {
      defineGlobals({ innerWidth: width, innerHeight: height });
      Object.assign(visualViewport, { width, height });
      windowEvents.dispatchEvent({ type: 'resize' });
      visualViewport.dispatchEvent({ type: 'resize' });
    },
    __foreground(active) {
      // Set first, so that a listener of `focus` or `pagehide` already reads the new state.
      pageDocument.visibilityState = active ? 'visible' : 'hidden';
      windowEvents.dispatchEvent({ type: active ? 'focus' : 'pagehide' });
    },
  });
}
