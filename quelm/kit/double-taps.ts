/** Nobody can have read a button any sooner: a tap that comes before this is the second half of a double tap. */
const DOUBLE_TAP_MS = 400;

const TAPS = new Set(['click', 'submit']);

/** An element and its ancestors, each with its position among its siblings. */
type Place = { element: Element; position: number }[];

let latest: { place: Place; doneAt: number } = { place: [], doneAt: 0 };

function placeOf(tapped: Element): Place {
  const place: Place = [];
  for (let element = tapped; element.parentElement; element = element.parentElement) {
    place.push({ element, position: [...element.parentElement.children].indexOf(element) });
  }
  return place;
}

/** Nothing is laid out here, so what has replaced an element is known by its position below what has stayed. */
function isSamePlace(before: Place, now: Place): boolean {
  const stayed = now.findIndex(({ element }, depth) => element === before[depth]?.element);
  return stayed >= 0 && now.slice(0, stayed).every(({ position }, depth) => position === before[depth]?.position);
}

/**
 * Whether the user means an input. The second half of a double tap is not meant for what the first half has brought to
 * its place: the next step, the next record's button, or the same button that is ready to send again.
 */
export function isMeant(element: Element, type: string): boolean {
  if (type === 'mousedown') return true;
  const place = placeOf(element.closest('button, a') ?? element);
  const isSecondHalf = TAPS.has(type) && Date.now() - latest.doneAt < DOUBLE_TAP_MS && isSamePlace(latest.place, place);
  if (!isSecondHalf) latest = { place, doneAt: 0 };
  return !isSecondHalf;
}

/** To be called as a command starts. The function returned is to be called once the command has gone through. */
export function followTap(): () => void {
  const tap = latest;
  return () => {
    tap.doneAt = Date.now();
  };
}
