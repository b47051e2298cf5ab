import { DoubleTaps } from '#runtime/display/double-taps.ts';

const TAPS = new Set(['click', 'submit']);

const doubleTaps = new DoubleTaps<Element>({
  parentOf: ({ parentElement }) => parentElement,
  positionOf: (element) => [...(element.parentElement?.children ?? [])].indexOf(element),
});

/** Whether the user means an input, and not what a command has just put in the place of the tapped button. */
export const isMeant = (element: Element, type: string): boolean =>
  type === 'mousedown' || doubleTaps.isMeant(element.closest('button, a') ?? element, TAPS.has(type));

/** To be called as a command starts. The function returned is to be called once the command has gone through. */
export const followTap = () => doubleTaps.follow();
