/**
 * Drawing markup without parsing again the rows that the page already shows, and a long list piece by piece: the host
 * has the first rows, and can deliver a tap on them, while the others are still to come.
 */
import { keptUntilChanged } from '#runtime/display/document/kept.ts';
import { LIST_TAG, type Markup, type RowTexts } from '#runtime/markup.ts';

/** More than a screen shows. */
const FIRST_ROWS = 40;
/** The size of a later piece, against the rows before it. Each piece sends the whole page again, so they must be few. */
const GROWTH = 0.5;

/** A row that the page held already, or the markup to parse. */
type Row = Element | string;

/** A list that still lacks rows. The next one goes before `end`, an empty text that no reader of the page sees. */
interface OpenList {
  end: Text;
  rows: Row[];
}

/** By the element that was drawn into. */
const rowCounts = new WeakMap<Element, number>();
const unfinished = new Map<Element, OpenList[]>();
let isContinuing = false;
let prepareLateRows: ((drawn: Element) => void) | undefined;

/** Whatever is done to a view's rows after they were drawn is done to the late ones here, before the host sees them. */
export function onLateRows(prepare?: (drawn: Element) => void): void {
  prepareLateRows = prepare;
}

/** What each row was parsed from. One that was gated, disabled or typed into since is no longer that, and is not reused. */
const rowTexts = keptUntilChanged<string>();

function untouchedRows(parent: Element, rows = new Map<string, Element>()): Map<string, Element> {
  for (let child = parent.firstElementChild; child; child = child.nextElementSibling) {
    const text = rowTexts.get(child);
    if (text === undefined) untouchedRows(child, rows);
    else rows.set(text, child);
  }
  return rows;
}

/** The inputs outside the lists, by all that tells one from another. */
function inputsIn(parent: Element, inputs = new Map<string, Element>()): Map<string, Element> {
  for (let child = parent.firstElementChild; child; child = child.nextElementSibling) {
    if (child.localName === 'input') {
      const names = child.getAttributeNames().filter((name) => name !== 'value');
      inputs.set(names.map((name) => `${name}=${child.getAttribute(name)}`).join(), child);
    } else if (!rowTexts.has(child)) {
      inputsIn(child, inputs);
    }
  }
  return inputs;
}

/** Lets an element be redrawn around its inputs, which keep their focus, their caret and what was typed. */
export function keepInputs(element: Element, redraw: () => void): void {
  const inputs = inputsIn(element);
  redraw();
  if (inputs.size === 0) return;
  for (const [name, successor] of inputsIn(element)) {
    const input = inputs.get(name);
    if (input && input !== successor) successor.replaceWith(input);
  }
}

/** A row is reused only for the very same markup, so its buttons keep their meaning. */
function rowsFor(texts: RowTexts, spare: Map<string, Element>): Row[] {
  return texts.map((text) => {
    const row = spare.get(text) ?? text;
    spare.delete(text);
    return row;
  });
}

function parseRows(texts: RowTexts): Element[] {
  const holder = document.createElement('div');
  holder.innerHTML = texts.join('');
  const rows = [...holder.children];
  if (rows.length !== texts.length) throw new Error('Each row of a list must be one element');
  return rows;
}

/** Takes rows off a list until `limit` of them need parsing. Those that the page held already cost next to nothing. */
function takeRows(rows: Row[], limit: number): Row[] {
  let parsed = 0;
  const end = rows.findIndex((row) => typeof row === 'string' && ++parsed > limit);
  return rows.splice(0, end < 0 ? rows.length : end);
}

/** Puts rows before a list's end, and tells how many had to be parsed. */
function insertRows(end: Text, rows: Row[]): number {
  const texts = rows.filter((row) => typeof row === 'string');
  const parsed = parseRows(texts);
  parsed.forEach((row, index) => void rowTexts.set(row, texts[index] ?? ''));
  const fresh = parsed.values();
  for (const row of rows) {
    end.parentNode?.insertBefore(typeof row === 'string' ? (fresh.next().value as Element) : row, end);
  }
  return texts.length;
}

/** Continues an element's lists, the first one first, until `limit` rows have been parsed. */
function showRows(element: Element, openLists: OpenList[], limit: number): void {
  let count = rowCounts.get(element) ?? 0;
  let left = limit;
  for (let list = openLists[0]; list && left > 0; list = openLists[0]) {
    const rows = takeRows(list.rows, left);
    count += rows.length;
    left -= insertRows(list.end, rows);
    if (list.rows.length > 0) break;
    list.end.remove();
    openLists.shift();
  }
  rowCounts.set(element, count);
  if (openLists.length > 0) unfinished.set(element, openLists);
  else unfinished.delete(element);
}

function showLateRows(element: Element, openLists: OpenList[], limit: number): void {
  // A part of the page may have been redrawn since.
  const stillOpen = openLists.filter(({ end }) => end.isConnected);
  showRows(element, stillOpen, limit);
  prepareLateRows?.(element);
}

/** Each piece is a task of its own: the host is sent what there is, and may deliver a tap, in between. */
function continueSoon(): void {
  isContinuing = unfinished.size > 0;
  if (!isContinuing) return;
  setTimeout(() => {
    const [next] = unfinished;
    try {
      if (next) showLateRows(...next, Math.max(FIRST_ROWS, (rowCounts.get(next[0]) ?? 0) * GROWTH));
    } finally {
      continueSoon();
    }
  }, 0);
}

/** For a reader of the whole page. */
export function finishLists(): void {
  for (const [element, openLists] of unfinished) showLateRows(element, openLists, Number.POSITIVE_INFINITY);
}

export const isUnfinished = (element: Element): boolean => unfinished.has(element);

/**
 * Leaves an element as setting its `innerHTML` would, but reuses the rows of any `rowList` that it held, and shows a long
 * list piece by piece. In place, it shows as many rows at once as before, so the page does not shrink under a finger.
 */
export function replaceContent(element: Element, { frame, lists }: Markup, inPlace: boolean): void {
  const rowsAtOnce = Math.max(FIRST_ROWS, (inPlace && rowCounts.get(element)) || 0);
  const spare = lists.length > 0 ? untouchedRows(element) : new Map<string, Element>();
  element.innerHTML = frame;
  const openLists = [...element.getElementsByTagName(LIST_TAG)].map((mark, index) => {
    const end = document.createTextNode('');
    mark.replaceWith(end);
    return { end, rows: rowsFor(lists[index] ?? [], spare) };
  });
  rowCounts.delete(element);
  showRows(element, openLists, rowsAtOnce);
  if (!isContinuing) continueSoon();
}
