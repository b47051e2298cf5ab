import { host } from '../../bridge.ts';
import { dom, extend } from './model.ts';

const BOX_HEIGHT = 48;

/** Nothing is laid out in the engine: every element is taken to span the page between its margins. */
export function estimatedBox(pageMargins: number) {
  const width = innerWidth - pageMargins;
  return { x: 0, y: 0, left: 0, top: 0, right: width, bottom: BOX_HEIGHT, width, height: BOX_HEIGHT };
}

/** The members of an element that depend on where it is drawn, which only the host knows. */
export function installLayoutMembers(ids: { idOf(element: Element): number }, pageMargins: number): void {
  extend(dom.Element, {
    focus(): void {
      host('focus', { id: ids.idOf(this) });
    },
    scrollIntoView(): void {
      host('scroll', { id: ids.idOf(this) });
    },
    getBoundingClientRect: () => estimatedBox(pageMargins),
  });
}
