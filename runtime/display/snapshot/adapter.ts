import { defineCallbacks, host } from '../../bridge.ts';
import type { SnapshotEventData, SnapshotRole } from '../../trees.ts';
import { writeInput } from '../document/controls.ts';
import { followTap, isMeant } from '../document/double-taps.ts';
import { watchChanges } from '../document/kept.ts';
import { dispatchUserEvent, selectElement } from '../document/nodes.ts';
import { changeForeground, openPage, setViewport } from '../document/page.ts';
import { click, installElementBehaviour } from './elements.ts';
import { SnapshotRenderer } from './renderer.ts';
import { serializeBody } from './serialize.ts';
import { activeModal } from './visibility.ts';
import { installWindow } from './window.ts';

interface AdapterOptions {
  /** Lets a page draw what it has put off, before the host reads all of it or looks for a selector in it. */
  beforeSearch?(selector?: string): void;
  /** Lets a page finish what it draws piece by piece, before anything is looked for in all of it. */
  finishDrawing?(): void;
}

const CLOSE_CONTROL = '[id$="close"], .dialog-close, .drawer-close';

/** Raises the events that a browser would for one act of the user. */
function deliver(element: Element, type: string, data: SnapshotEventData): void {
  const announceInput = () => element.dispatchEvent(new Event('input', { bubbles: true }));

  writeInput(element, data);
  if (data.checked !== undefined) {
    dispatchUserEvent(element, 'click');
    announceInput();
  }
  if (type === 'change' && element.localName === 'select') announceInput();
  if (type === 'click') click(element);
  else dispatchUserEvent(element, type);
}

let tapped: Element | undefined;
/** The buttons whose commands are under way. */
const unanswered = new Set<Element | undefined>();
let drawNow = () => {};

/**
 * Runs the sending of a command with all that shows its effect. Until then the tapped button takes no other tap, and what
 * has replaced it takes no second half of a double tap. That counts from the drawing, which can take long on a slow phone.
 */
export async function asCommand<Result>(work: () => Promise<Result>): Promise<Result> {
  const noteDone = followTap();
  const button = tapped;
  unanswered.add(button);
  try {
    const result = await work();
    drawNow();
    noteDone();
    return result;
  } finally {
    unanswered.delete(button);
  }
}

function installCallbacks(renderer: SnapshotRenderer, { beforeSearch, finishDrawing }: AdapterOptions): void {
  function takeInput(id: number, type: string, data?: SnapshotEventData | null): void {
    const element = renderer.targets.find(id, finishDrawing);
    if (element) {
      if (data?.sequence) renderer.inputSequence = data.sequence;
      if (!unanswered.has(element) && isMeant(element, type, id)) {
        if (type === 'click') tapped = element;
        deliver(element, type, data ?? {});
      }
    }
    renderer.render();
  }

  function goBack(): boolean {
    const closeControl = activeModal()?.querySelector(CLOSE_CONTROL);
    if (closeControl) {
      click(closeControl);
      renderer.render();
      return true;
    }
    if (history.length === 1) return false;
    history.back();
    return true;
  }

  defineCallbacks({
    __event: takeInput,
    __back: goBack,
    __foreground: changeForeground,
    __render: () => renderer.renderAfresh(),
    __select(selector, type, value) {
      beforeSearch?.(selector);
      finishDrawing?.();
      const data = value === undefined || value === null ? {} : { value: String(value) };
      takeInput(renderer.targets.idOf(selectElement(selector)), type ?? 'click', data);
    },
    __inspect() {
      beforeSearch?.();
      finishDrawing?.();
      const tree = JSON.parse(serializeBody(renderer).join(''));
      return { text: document.body.textContent, html: document.body.innerHTML, tree };
    },
    __viewport(width, height) {
      setViewport(width, height);
      dispatchEvent(new Event('resize'));
      renderer.render();
    },
  });
}

/** Opens the packaged page of the launch role as the script's document, and keeps the host's picture of it current. */
export function installSnapshotAdapter(options: AdapterOptions = {}): SnapshotRole {
  const config = host('config');
  const role = config.role ?? 'trade';

  watchChanges();
  openPage(host('assetText', { path: `commodity-trading/${role}.html` }), config);
  document.documentElement.setAttribute('data-font-size', 'comfortable');
  installWindow(role, config.hash ?? '');

  const renderer = new SnapshotRenderer(role);
  drawNow = () => renderer.render();
  installElementBehaviour(renderer.targets);
  installCallbacks(renderer, options);
  return role;
}
