import { defineGlobals, host } from '../../../bridge.ts';
import { PLATFORM_ORIGIN } from '../../../settings.ts';
import { parsePageAddress } from '../../../web/page-address.ts';
import { isMeant } from '../../document/double-taps.ts';
import { NodeTable } from '../../document/node-table.ts';
import { selectElement } from '../../document/nodes.ts';
import { clipboard, openPage, readableLocation } from '../../document/page.ts';
import { StyleEngine } from '../../style-engine/engine.ts';
import { cardStyleOptions } from '../../style-engine/options.ts';
import type { StyleRule } from '../../style-engine/style-rule.ts';
import { installStyledDisplay, LOCALE_KEY, pageSkeleton } from '../display.ts';
import { serialize } from '../serialize.ts';
import { deliverToHandlers } from './input.ts';

export const APP_ROOT = '/apps/quelm';

interface CardAdapter {
  /** The element that the pages are drawn into. */
  root: Element;
  /** Makes an app-relative path, with its query, the current address. */
  setPagePath(path: string): void;
  scheduleRender(): void;
}

function pageAddress(path: string): URL {
  const address = parsePageAddress(PLATFORM_ORIGIN + APP_ROOT + path);
  address.searchParams.set('lang', 'zh-CN');
  return address;
}

/** Pages never change the address themselves: they ask the host, which answers with `__page`. */
function installWindow(currentAddress: () => URL): void {
  defineGlobals({
    location: Object.assign(readableLocation(currentAddress), {
      assign: (url: unknown) => void host('navigate', { url: String(url) }),
      replace: (url: unknown) => void host('navigate', { url: String(url), replace: true }),
    }),
    navigator: { userAgent: 'IXU Native', language: 'zh-CN', clipboard },
    // Nothing is stored on the device.
    localStorage: { getItem: (key: string) => (key === LOCALE_KEY ? 'zh-CN' : null), setItem() {}, removeItem() {} },
  });
}

/** Gives the card client its document and browser objects, and keeps the host's picture of the page current. */
export function installCardAdapter(styleRules: StyleRule[]): CardAdapter {
  const config = host('config');
  openPage(pageSkeleton('quelm'), config);
  let address = pageAddress(config.path || '/');
  installWindow(() => address);

  const root = selectElement('#app');
  const context = { nodes: new NodeTable(), engine: new StyleEngine(styleRules, cardStyleOptions) };
  const display = installStyledDisplay({
    ...context,
    root,
    buildTree: () => [{ path: address.pathname }, serialize(context, root)],
    deliver(element, type, data) {
      if (isMeant(element, type)) deliverToHandlers(element, type, data);
    },
  });

  return {
    root,
    setPagePath(path) {
      address = pageAddress(path);
    },
    scheduleRender: display.requestRender,
  };
}
