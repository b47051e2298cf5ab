/*
 * Keeps the client's one current address and builds `location` and `history` around it.
 * Assignments to `location` and the host's `__page` calls all pass through `navigate`, which
 * either changes the screen or hands the address to the host. The two `history` methods change the
 * address without a `hashchange` event.
 */
import { defineCallbacks, defineGlobals, host } from '../../../bridge.ts';
import { PLATFORM_ORIGIN } from '../../../settings.ts';
import { parsePageAddress } from '../../../web/page-address.ts';
import { readableLocation } from '../../document/page.ts';

const HOME_ADDRESS = '/apps/quick-video/mobile-portrait/?lang=zh-CN';
const HOME_FRAGMENT = '#template';

/** The fragment that names the screen on show. */
export function currentRoute(): string {
  return location.hash || HOME_FRAGMENT;
}

/** Installs `location`, `history` and `__page`. Addresses within the client change the screen; others are the host's. */
export function installNavigation(launchPath: string | undefined, requestRender: () => void): void {
  let current = parsePageAddress(PLATFORM_ORIGIN + HOME_ADDRESS + (launchPath || HOME_FRAGMENT));

  // A missing address resolves to the current one, so `replaceState(state, '')` leaves it
  // unchanged.
  const resolve = (address: unknown) => parsePageAddress(String(address ?? current), current.toString());
  const reportRoute = () => void host('route', { path: currentRoute() });

  function navigate(address: unknown): void {
    const target = resolve(address);
    if (target.origin !== current.origin || !target.pathname.includes('/quick-video/')) {
      // The text form begins with the origin, which an address such as "mailto:" does not have.
      host('navigate', { url: /^https?:/.test(target.href) ? target.toString() : target.href });
      return;
    }
    // Must come first: the route report and the `hashchange` listeners read the address through
    // `location`, which looks at `current`.
    current = target;
    reportRoute();
    dispatchEvent(new Event('hashchange'));
    requestRender();
  }

  // The getter function keeps `location` in step with `current`. Its `hash` setter takes `feed`
  // and `#feed` alike.
  const pageLocation = Object.defineProperties(
    readableLocation(() => current),
    {
      href: { set: navigate },
      hash: { set: (fragment: string) => navigate(String(fragment).replace(/^#?/, '#')) },
      assign: { value: navigate },
      replace: { value: navigate },
    },
  );
  const pageHistory = {
    state: {} as unknown,
    replaceState(state: unknown, _title: string, address?: unknown) {
      pageHistory.state = state;
      current = resolve(address);
    },
    pushState(state: unknown, title: string, address?: unknown) {
      // No list of entries is kept; a push differs from a replacement by the route report alone.
      pageHistory.replaceState(state, title, address);
      reportRoute();
    },
  };

  defineGlobals({ location: pageLocation, history: pageHistory });
  defineCallbacks({ __page: navigate });
}
