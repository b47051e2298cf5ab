import { type Control, controlsOf, isCheckable } from '#runtime/display/document/controls.ts';
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { drawWhenShown, forgetAllDrawings, forgetDrawing } from './panels.ts';
import { replaceContent } from './rows.ts';

/** An element, or its id. */
export type Place = string | Element;

// A search by id walks the whole document, and the consoles' documents are large.
const elementsById = new Map<string, HTMLElement>();
const drawnMarkup = new WeakMap<Element, Markup>();

export function findById<Found extends HTMLElement = HTMLElement>(id: string): Found | undefined {
  const known = elementsById.get(id);
  const element = known?.isConnected ? known : document.getElementById(id);
  if (element) elementsById.set(id, element);
  return (element ?? undefined) as Found | undefined;
}

/** An element that the page is known to hold. */
export function byId<Found extends HTMLElement = HTMLElement>(id: string): Found {
  const element = findById<Found>(id);
  if (!element) throw new Error(`The page has no element #${id}`);
  return element;
}

export function queryAll<Found extends Element = HTMLElement>(selector: string, root: ParentNode = document): Found[] {
  return [...root.querySelectorAll<Found>(selector)];
}

export function elementAt(place: Place): Element {
  return typeof place === 'string' ? byId(place) : place;
}

function drawInto(element: Element, markup: Markup, inPlace: boolean): void {
  drawnMarkup.set(element, markup);
  replaceContent(element, markup, inPlace);
  // One remembered element would keep all of the old content alive.
  for (const [id, known] of elementsById) if (!known.isConnected) elementsById.delete(id);
}

/** Replaces an element's content at once. Even when that is the same, whatever was typed or changed in it is undone. */
export function drawAnew(place: Place, markup: Markup): void {
  drawInto(elementAt(place), markup, false);
}

function drawIfChanged(element: Element, content: MarkupValue): void {
  const markup = html`${content}`;
  if (!drawnMarkup.get(element)?.equals(markup)) drawInto(element, markup, true);
}

/**
 * Replaces an element's content, unless it is what was drawn there last. Not for content that the user types into.
 * In a hidden panel this waits until the panel is shown, and so does the making of content that is given as a function.
 */
export function draw(place: Place, content: MarkupValue | (() => MarkupValue)): void {
  const element = elementAt(place);
  drawWhenShown(element, {
    fill: () => drawIfChanged(element, typeof content === 'function' ? content() : content),
    empty: () => drawIfChanged(element, ''),
  });
}

export function setText(place: Place, text: string): void {
  const element = elementAt(place);
  drawnMarkup.delete(element);
  forgetDrawing(element);
  if (element.textContent !== text) element.textContent = text;
}

/** Gives the panels back the texts, lists and choices that the page was built with. What was typed stays. */
export function blankPanels(): void {
  for (const [element, markup] of forgetAllDrawings()) {
    drawnMarkup.delete(element);
    element.innerHTML = markup;
  }
}

/** Sets the text of several elements, by id. */
export function setTexts(texts: Record<string, string>): void {
  for (const [id, text] of Object.entries(texts)) setText(id, text);
}

export function setShown(place: Place, shown: boolean): void {
  const element = elementAt(place);
  if (element.hasAttribute('hidden') === shown) element.toggleAttribute('hidden', !shown);
}

export function setDisabled(place: Place, disabled: boolean): void {
  elementAt(place).toggleAttribute('disabled', disabled);
}

export const controlValue = (id: string): string => byId<Control>(id).value;

/** What a field of a sheet or a drawer holds, trimmed; empty when it is not on the page. */
export const fieldValue = (id: string): string => findById<Control>(id)?.value.trim() ?? '';

export function setControlValue(id: string, value: string): void {
  byId<Control>(id).value = value;
}

/** Gives the fields back what the page was built with, where the first choice of each select is its default. */
export function resetFields(container: Element): void {
  for (const control of controlsOf(container)) {
    if (isCheckable(control)) control.checked = false;
    else control.value = 'defaultValue' in control ? control.defaultValue : '';
  }
}

export function clearControls(ids: readonly string[]): void {
  for (const id of ids) setControlValue(id, '');
}

/** The trimmed values of controls under the given names: `{ query: 'search-box' }` gives `{ query: 'typed text' }`. */
export function controlValues<Name extends string>(ids: Record<Name, string>): Record<Name, string> {
  const entries = Object.entries<string>(ids).map(([name, id]) => [name, controlValue(id).trim()]);
  return Object.fromEntries(entries);
}

/** Moves the focus on the next turn, once the host has been sent the element. */
export function focusSoon(id: string): void {
  setTimeout(() => findById(id)?.focus(), 0);
}

export function openDialog(id: string): void {
  const dialog = byId<HTMLDialogElement>(id);
  if (!dialog.open) dialog.showModal();
}

export function closeDialog(id: string): void {
  const dialog = byId<HTMLDialogElement>(id);
  if (dialog.open) dialog.close();
}

/** Disables a button while some work runs, and leaves its label to that work. */
export async function whileDisabled<Result>(place: Place, work: () => Promise<Result>): Promise<Result> {
  setDisabled(place, true);
  try {
    return await work();
  } finally {
    setDisabled(place, false);
  }
}

/** Disables a button and relabels it while some work runs. */
export async function whileBusy<Result>(place: Place, busyLabel: string, work: () => Promise<Result>): Promise<Result> {
  const button = elementAt(place);
  // An earlier run holds the idle label and will put it back.
  if (button.hasAttribute('disabled')) return work();

  const idleLabel = button.textContent ?? '';
  setText(button, busyLabel);
  try {
    return await whileDisabled(button, work);
  } finally {
    setText(button, idleLabel);
  }
}
