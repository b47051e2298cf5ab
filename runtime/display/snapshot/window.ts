import { defineGlobals, host } from '../../bridge.ts';
import type { Arguments } from '../../protocol.ts';
import { PLATFORM_ORIGIN } from '../../settings.ts';
import type { SnapshotRole } from '../../trees.ts';
import { Events } from '../../web/events.ts';
import { parsePageAddress } from '../../web/page-address.ts';
import { hostStorage } from '../../web/storage.ts';
import { dom } from '../document/model.ts';
import { clipboard, readableLocation } from '../document/page.ts';
import { FormEntries } from './forms.ts';

function installNavigation(role: SnapshotRole, hash: string): void {
  const basePath = role === 'trade' ? '/h5/' : `/apps/exchange/${role}/`;
  let current = parsePageAddress(PLATFORM_ORIGIN + basePath + hash);
  const historyEntries = [current];

  const navigate = (url: unknown) => void host('navigate', { url: String(url) });
  // A missing or null url means the current address, so `pushState` without one adds a second
  // entry for the same place.
  const resolve = (url: unknown) => parsePageAddress(String(url ?? current.href), current.href);

  defineGlobals({
    location: Object.assign(
      readableLocation(() => current),
      { assign: navigate, replace: navigate },
    ),
    history: {
      get length() {
        return historyEntries.length;
      },
      pushState(_state: unknown, _title: string, url?: unknown) {
        current = resolve(url);
        historyEntries.push(current);
      },
      replaceState(_state: unknown, _title: string, url?: unknown) {
        current = resolve(url);
        historyEntries.splice(-1, 1, current);
      },
      back() {
        // With a single entry this is undefined, and nothing happens. The address changes before
        // `popstate` goes out, so listeners already read the earlier one.
        const previous = historyEntries.at(-2);
        if (!previous) return;
        historyEntries.pop();
        current = previous;
        dispatchEvent(new Event('popstate'));
      },
    },
  });
}

function matchMedia(query: string): Events {
  // For `(max-width: 480px)` the limit is 480, which holds at a width of 480 but not 481. The
  // answer is taken once, at the call.
  const limit = Number(/(\d+(?:\.\d+)?)px/.exec(query)?.[1] ?? 0);
  const matches = !query.includes('prefers-reduced-motion') && query.includes('max-width') && innerWidth <= limit;
  return Object.assign(new Events(), { matches });
}

/** The browser objects that the exchange clients use besides their document. */
export function installWindow(role: SnapshotRole, hash: string): void {
  // Both storage globals share this object, so a key written through one is found in the other.
  const storage = hostStorage(host);
  installNavigation(role, hash);
  // Nothing is copied, and a caller that falls back on this must not tell the user otherwise.
  Object.assign(document, { execCommand: () => false });
  defineGlobals({
    DOMParser: dom.DOMParser,
    FormData: FormEntries,
    CSS: { escape: (value: unknown) => String(value).replace(/[^\w-]/gu, '\\$&') },
    localStorage: storage,
    sessionStorage: storage,
    navigator: {
      language: 'zh-CN',
      clipboard,
      share: async (data: Arguments<'share'>) => host('share', data),
    },
    scrollY: 0,
    matchMedia,
  });
}
