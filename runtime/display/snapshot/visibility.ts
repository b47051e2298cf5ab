import type { Attributes, SnapshotRole } from '../../trees.ts';
import { parseInlineStyle } from '../document/attribute-views.ts';
import { keptUntilChanged } from '../document/kept.ts';
import { attributesOf, classesOf } from '../document/nodes.ts';

const UNDRAWN_TAGS = new Set(['script', 'style', 'link', 'meta', 'head', 'template']);
const BACKDROP_IDS = new Set(['sheet-backdrop', 'receipt-share-backdrop']);
const DRAWER_CLASSES = new Set(['detail-drawer', 'drawer', 'drawer-panel']);

/** Lets the many elements that have none of the classes below skip the splitting of their class text. */
const TELLING_CLASS = /panel|view|drawer|toast/;

function tellingClasses(classText: string | null | undefined): string[] {
  return classText && TELLING_CLASS.test(classText) ? classesOf(classText) : [];
}

function isLoadedShareCodeCaption(element: Element): boolean {
  const parent = element.localName === 'span' ? element.parentElement : null;
  return parent?.id === 'receipt-share-qr' && parent.classList.contains('ready');
}

function isHiddenInline(styleText: string): boolean {
  const { display, visibility } = parseInlineStyle(styleText);
  return display === 'none' || visibility === 'hidden';
}

function isHiddenByClass(classes: string[], role: SnapshotRole): boolean {
  if (classes.length === 0) return false;
  const has = (name: string) => classes.includes(name);
  return (
    ((has('panel') || has('view')) && !has('active')) ||
    (has('detail-drawer') && !has('open')) ||
    (role !== 'trade' && has('toast') && !has('show') && !has('visible'))
  );
}

/** Whether an element is drawn, judged by itself alone. No style sheet is consulted: these rules stand in for one. */
export function visible(element: Element, role: SnapshotRole, attrs: Attributes = attributesOf(element)): boolean {
  return !(
    'hidden' in attrs ||
    UNDRAWN_TAGS.has(element.localName) ||
    (element.localName === 'dialog' && !('open' in attrs)) ||
    (attrs.style && isHiddenInline(attrs.style)) ||
    isHiddenByClass(tellingClasses(attrs.class), role) ||
    isLoadedShareCodeCaption(element)
  );
}

export function visibleWithAncestors(element: Element, role: SnapshotRole): boolean {
  return visible(element, role) && (!element.parentElement || visibleWithAncestors(element.parentElement, role));
}

/** Whether an element is of a kind that covers the page while it is open. */
export function isModal(tag: string, attrs: Attributes): boolean {
  if (tag === 'dialog' || BACKDROP_IDS.has(attrs.id ?? '')) return true;
  return tellingClasses(attrs.class).some((name) => DRAWER_CLASSES.has(name));
}

function isOpenModal(element: Element, classes: string[]): boolean {
  return (
    (element.localName === 'dialog' && element.hasAttribute('open')) ||
    (BACKDROP_IDS.has(element.id) && !element.hasAttribute('hidden')) ||
    (classes.includes('open') && classes.some((name) => DRAWER_CLASSES.has(name)))
  );
}

const holdsNoOverlay = keptUntilChanged<true>();

/** The toasts, shown or not, and the active modal: the last open one in the document. */
export function findOverlays(): { toasts: Element[]; modal: Element | undefined } {
  const toasts: Element[] = [];
  const modals: Element[] = [];
  const visit = (element: Element) => {
    // Most of a console's elements are in its tables, and no overlay is.
    if (element.localName === 'table' || holdsNoOverlay.has(element)) return;
    const foundBefore = toasts.length + modals.length;
    const classes = tellingClasses(element.getAttribute('class'));
    if (classes.includes('toast')) toasts.push(element);
    if (isOpenModal(element, classes)) modals.push(element);
    for (let child = element.firstElementChild; child; child = child.nextElementSibling) visit(child);
    if (toasts.length + modals.length === foundBefore) holdsNoOverlay.set(element, true);
  };
  visit(document.body);
  return { toasts, modal: modals.at(-1) };
}

export function activeModal(): Element | undefined {
  return findOverlays().modal;
}
