/** The double-tap rule for pages that are documents. */
import { DoubleTaps } from '../double-taps.ts';

const TAPS = new Set(['click', 'submit']);

function positionOf(element: Element): string | number | undefined {
  const siblings = [...(element.parentElement?.children ?? [])];
  // An only button fills its row.
  if (element.localName === 'button' && siblings.length === 1) return undefined;
  // A section is known by its heading, since others come and go above it.
  const heading = element.localName === 'section' && element.querySelector('h3')?.textContent;
  return heading || siblings.indexOf(element);
}

const doubleTaps = new DoubleTaps<Element>({ parentOf: ({ parentElement }) => parentElement, positionOf });

/** Whether the user means an input, and not what a command has just put in the place of the tapped button. */
export const isMeant = (element: Element, type: string, id?: number): boolean =>
  type === 'mousedown' || doubleTaps.isMeant(element.closest('button, a, summary') ?? element, TAPS.has(type), id);

/** To be called as a command starts. The function returned is to be called once the command has gone through. */
export const followTap = () => doubleTaps.follow();
