/** What the video client's and the card service's displays have in common. */
import { asciiJson } from '../../ascii-json.ts';
import { defineCallbacks, defineGlobals, host } from '../../bridge.ts';
import type { StyledEventData, StyledTree } from '../../trees.ts';
import { createTreeSender, observeBody } from '../document/changes.ts';
import { installLayoutMembers } from '../document/layout.ts';
import { isDisabled, selectElement } from '../document/nodes.ts';
import { setViewport } from '../document/page.ts';
import { type StyledContext, serialize } from './serialize.ts';

interface StyledDisplayOptions extends StyledContext {
  /** The element that `__inspect` reports. */
  root: Element;
  /** Runs at the start of each render pass; what it changes is in that pass's tree. */
  beforePass?(): void;
  /** What the tree holds beside its root, and the parts of the root's record as JSON text. */
  buildTree(): [head: Omit<StyledTree, 'root'>, root: string[]];
  /** Takes the user's input for an element that is connected and enabled. */
  deliver(element: Element, type: string, data: StyledEventData): void;
  viewportChanged?(): void;
}

export interface StyledDisplay {
  /** Any number of requests before the next microtask make one pass. */
  requestRender(): void;
  takeInput(id: number, type: string, data?: StyledEventData): void;
}

export const PAGE_MARGINS = 24;

export const LOCALE_KEY = 'ixu:locale';

function createRenderLoop({ nodes, engine, beforePass, buildTree }: StyledDisplayOptions): () => void {
  const send = createTreeSender();
  const forgetMutations = observeBody(requestRender);
  let scheduled = false;

  function flushRender(): void {
    scheduled = false;
    beforePass?.();
    forgetMutations();
    engine.beginStylePass();
    nodes.dropDisconnected();
    const [head, root] = buildTree();
    send([`${asciiJson(head).slice(0, -1)},"root":`, ...root, '}']);
  }

  function requestRender(): void {
    if (scheduled) return;
    scheduled = true;
    queueMicrotask(flushRender);
  }

  return requestRender;
}

function selectionData(value: unknown): StyledEventData {
  if (value === undefined || value === null) return {};
  return typeof value === 'object' ? value : { value: String(value) };
}

export function installStyledDisplay(options: StyledDisplayOptions): StyledDisplay {
  const { nodes } = options;
  const requestRender = createRenderLoop(options);

  function takeInput(id: number, type: string, data?: StyledEventData | null): void {
    const element = nodes.connectedElement(id);
    if (!element || isDisabled(element)) return;
    options.deliver(element, type, data ?? {});
    requestRender();
  }

  defineGlobals({
    confirm: (text: unknown) => host('confirm', { text: String(text) }),
    alert: (text: unknown) => void host('notice', { text: String(text) }),
  });
  installLayoutMembers(nodes, PAGE_MARGINS);
  defineCallbacks({
    __event: takeInput,
    __render: requestRender,
    __select: (selector, type, value) =>
      takeInput(nodes.idOf(selectElement(selector)), type ?? 'click', selectionData(value)),
    __inspect: () => ({ text: document.body.textContent, tree: JSON.parse(serialize(options, options.root).join('')) }),
    __viewport(width, height) {
      if (width === innerWidth && height === innerHeight) return;
      setViewport(width, height);
      options.viewportChanged?.();
      requestRender();
    },
  });
  return { requestRender, takeInput };
}

/** The empty page that an app draws its screens into. */
export function pageSkeleton(appId: string): string {
  const root = `<html data-app-id="${appId}" data-client="mobile-portrait">`;
  return `<!doctype html>${root}<head></head><body><div id="app"></div></body></html>`;
}
