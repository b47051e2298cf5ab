/** Finding and wiring the elements of a screen by their `data-` hooks. */

/** Hosts differ in which of the two they report for a field that is entered or left; handlers must bear both. */
export const FOCUS_EVENTS = ['focus', 'focusin'];
export const BLUR_EVENTS = ['blur', 'focusout'];
/** The same for a text field that is left after typing. */
export const COMMIT_EVENTS = ['change', ...BLUR_EVENTS];

/** An element that the screen's own markup is known to hold. */
export function part<Found extends HTMLElement = HTMLElement>(scope: ParentNode, selector: string): Found {
  const found = scope.querySelector<Found>(selector);
  if (!found) throw new Error(`Missing element ${selector}`);
  return found;
}

export function parts<Found extends HTMLElement = HTMLElement>(scope: ParentNode, selector: string): Found[] {
  return [...scope.querySelectorAll<Found>(selector)];
}

export function listen(element: Element, types: string | string[], listener: (event: Event) => void): void {
  for (const type of [types].flat()) element.addEventListener(type, listener);
}

/** Listens for the elements in `scope` that carry the attribute `hook`, however often they are drawn anew. */
export function delegate<Hooked extends HTMLElement = HTMLElement>(
  scope: Element,
  types: string | string[],
  hook: string,
  handle: (value: string, element: Hooked, event: Event) => void,
): void {
  listen(scope, types, (event) => {
    const element = (event.target as Element).closest<Hooked>(`[${hook}]`);
    if (element && !element.hasAttribute('disabled')) handle(element.getAttribute(hook) ?? '', element, event);
  });
}

/** An unchanged text keeps its node, so that saying the same again is no change to the page. */
export function setText(element: Element, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}

export function twoDigits(number: number): string {
  return String(number).padStart(2, '0');
}
