/*
 * Adjusts an element's style in place, choosing the changes by its tag, id, classes and type
 * attribute. The tests are independent and run in order, so an element can match several, and a
 * later one wins where they set the same property.
 */
import type { Style } from '#runtime/trees.ts';

/** The host scrolls the page as a whole, so these grow with their content instead of scrolling within themselves. */
const GROWING_CLASSES = [
  'site-shell',
  'template-video-solution-main',
  'template-video-solution-mount',
  'ixu-template-shell',
  'creative-prep-workbench',
  'creative-prep-panel',
];
const GROWING: Style = { height: 'auto', 'min-height': '0', overflow: 'visible' };

const FLUSH_MAIN: Style = { 'padding-top': '0', 'padding-left': '0', 'padding-right': '0' };

const TOOLBAR: Style = {
  position: 'sticky',
  'min-height': '56px',
  'padding-left': '16px',
  'padding-right': '16px',
  'padding-top': '0',
  'padding-bottom': '0',
};

/**
 * Padding is zeroed both as a shorthand and side by side, because merging replaces only properties
 * of the same name and a side already set on its own would survive.
 */
const JOB_INDICATOR: Style = {
  height: '46px',
  'min-height': '46px',
  width: '46px',
  padding: '0',
  'padding-top': '0',
  'padding-right': '0',
  'padding-bottom': '0',
  'padding-left': '0',
};

/**
 * The height follows from the width: 320px wide gives 180px.
 */
const VIDEO: Style = { width: '100%', height: 'auto', 'aspect-ratio': '16 / 9' };

/** Fits the page to the host's native layout, whatever the style sheet says. */
export function overrideLayout(style: Style, element: Element, parent: Style): void {
  const { id, localName, classList } = element;
  const has = (name: string) => classList.contains(name);

  if (localName === 'body' || id === 'app' || GROWING_CLASSES.some(has)) Object.assign(style, GROWING);
  if (has('template-video-solution-main')) Object.assign(style, FLUSH_MAIN);
  if (has('unified-solution-toolbar')) Object.assign(style, TOOLBAR);
  // Cards take the row height of their parent grid; a missing or empty value falls back to 112px.
  if (has('ixu-template-card')) style.height = parent['grid-auto-rows'] || '112px';
  // Deleted, not overwritten, so the element is left with no such property at all.
  if (has('template-card-index')) delete style['place-items'];
  if (element.getAttribute('type') === 'file') style.display = 'none';
  if (id === 'videoBackgroundIndicator') Object.assign(style, JOB_INDICATOR);
  if (localName === 'video') Object.assign(style, VIDEO);
}
