/**
 * The consoles' views, one panel each. A load runs every view's render, so that counters, selects and the store follow
 * it at once. What is costly waits here until its panel is shown: parsing markup, and making a table's rows.
 */

import { isUnfinished, onLateRows } from './rows.ts';

/** The newest content of one element. */
interface Drawing {
  fill(): void;
  empty(): void;
}

interface Panel {
  element: Element;
  view: string;
  isShown: boolean;
  drawings: Map<Element, Drawing>;
  /** The elements that do not hold their newest content. */
  waiting: Set<Element>;
  /** What the page was built with, in each element that was written to since. */
  built: Map<Element, string>;
}

interface Frame {
  /** The panels' attribute that names their view. */
  marker: `data-${string}`;
  /** Follows the drawings that have waited, before the host can see them. */
  onDrawn?(panel: Element): void;
  onFailure(error: unknown): void;
}

/** A shorter list is kept: it takes little memory, and coming back to it then costs nothing. */
const LONG_LIST_ROWS = 100;
/** The id that a selector begins with, unless the rest of it could lead out of that element. */
const LEADING_ID = /^#[\w-]+(?=$|[\s>.:[][^,+~]*$)/;

const panels = new Map<Element, Panel>();
let frame: Frame;

/** Takes charge of a container's children. The one with the class `active` is the one shown. */
export function adoptPanels(container: Element, owner: Frame): void {
  frame = owner;
  onLateRows(frame.onDrawn);
  for (const element of container.children) {
    const view = element.getAttribute(frame.marker) ?? '';
    const isShown = element.classList.contains('active');
    panels.set(element, { element, view, isShown, drawings: new Map(), waiting: new Set(), built: new Map() });
  }
}

function panelAround(element: Element | null): Panel | undefined {
  return element ? (panels.get(element) ?? panelAround(element.parentElement)) : undefined;
}

function panelToWriteIn(element: Element): Panel | undefined {
  const panel = panelAround(element);
  if (panel && !panel.built.has(element)) panel.built.set(element, element.innerHTML);
  return panel;
}

export function drawWhenShown(element: Element, drawing: Drawing): void {
  const panel = panelToWriteIn(element);
  // A select never waits: loads and forms read its value, shown or not.
  const canWait = element.localName !== 'select';
  if (canWait) panel?.drawings.set(element, drawing);
  if (canWait && panel && !panel.isShown) panel.waiting.add(element);
  else drawing.fill();
}

/** For an element that is given its content in another way. */
export function forgetDrawing(element: Element): void {
  panelToWriteIn(element)?.drawings.delete(element);
}

/** Forgets all drawings, and answers what the page was built with in the elements that were written to. */
export function forgetAllDrawings(): [Element, string][] {
  return [...panels.values()].flatMap(({ drawings, waiting, built }) => {
    drawings.clear();
    waiting.clear();
    return [...built];
  });
}

function catchUp({ element, drawings, waiting }: Panel): void {
  if (waiting.size === 0) return;
  for (const place of waiting) {
    try {
      drawings.get(place)?.fill();
      waiting.delete(place);
    } catch (error) {
      frame.onFailure(error);
    }
  }
  frame.onDrawn?.(element);
}

function releaseLongLists({ drawings, waiting }: Panel): void {
  for (const [place, drawing] of drawings) {
    if (place.childElementCount <= LONG_LIST_ROWS && !isUnfinished(place)) continue;
    drawing.empty();
    waiting.add(place);
  }
}

export function showPanel(view: string): void {
  let shown: Panel | undefined;
  for (const panel of panels.values()) {
    if (panel.view === view) shown = panel;
    else if (panel.isShown) releaseLongLists(panel);
    panel.isShown = panel === shown;
    panel.element.classList.toggle('active', panel.isShown);
  }
  // Last, so that two views' long lists are never held at once.
  if (shown) catchUp(shown);
}

/** The host may read the whole page, or look for a selector's first match. Draws the panels that could change that. */
export function drawHiddenPanels(selector?: string): void {
  const leadingId = selector?.match(LEADING_ID)?.[0];
  const root = leadingId && document.querySelector(leadingId);
  if (root && leadingId === selector) return;
  for (const panel of panels.values()) {
    if (root && !root.contains(panel.element) && !panel.element.contains(root)) continue;
    const matchesEarlier =
      selector && document.querySelector(`${selector}, [${frame.marker}="${panel.view}"]`) !== panel.element;
    if (matchesEarlier) return;
    catchUp(panel);
  }
}
