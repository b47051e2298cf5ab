import type { Attributes, Style } from '#runtime/trees.ts';
import type { View, ViewElement, ViewNode } from '../../screen/view.ts';
import { createInertElement, isInertAttribute, parseInertFragment, parseInertPicture, SVG_NAMESPACE } from './inert.ts';

interface PainterOptions {
  /** Where the page can load what the app names by a handle or a platform address. */
  resourceUrl(address: string): string;
  /** Whether the field holds input that the tree does not reflect yet. */
  isBeingEdited?(field: Element): boolean;
  onVideo?(video: HTMLVideoElement, record: ViewElement): void;
}

const isElement = (node: ViewNode): node is ViewElement => typeof node !== 'string';

function idsOf(record: ViewElement, ids = new Set<number>()): Set<number> {
  for (const child of record.children.filter(isElement)) idsOf(child, ids);
  return ids.add(record.id);
}

const depthOf = (property: string) => property.split('-').length;

/** A computed style holds shorthands beside their longhands, in no order; the longhands are the cascade's last word. */
const styleText = (style: Style) =>
  Object.entries(style)
    .filter(([, value]) => value !== '')
    .sort(([left], [right]) => depthOf(left) - depthOf(right))
    .map(([name, value]) => `${name}:${value}`)
    .join(';');

/** Whether a rebuilt node looks like the one that stood in its place. */
const succeeds = (old: ViewElement, fresh: ViewElement) =>
  old.tag === fresh.tag &&
  fresh.tag !== 'video' &&
  ['id', 'name', 'class', 'aria-labelledby'].every((name) => old.attrs[name] === fresh.attrs[name]);

/** The browser puts the caret behind a text that it is given, but who is writing in the middle of one stays there. */
function writeValue(field: HTMLInputElement, value: string): void {
  const { selectionStart, selectionEnd } = field;
  // Only a field that holds a text has a caret.
  const isInMiddle = typeof selectionStart === 'number' && selectionStart < field.value.length;
  field.value = value;
  if (isInMiddle && field === field.ownerDocument.activeElement) field.setSelectionRange(selectionStart, selectionEnd);
}

/** A dialog with a new title holds something else, which is read from its top. */
function rewindRetitledDialog(changed: Element | null): void {
  const dialog = changed?.closest('[role="dialog"]');
  if (!dialog || dialog.getAttribute('aria-labelledby') !== changed?.id) return;
  for (const part of [dialog, ...dialog.children]) part.scrollTop = 0;
}

/** Draws views into a document, changing only what differs, so that focus, caret and scroll position survive. */
export class Painter {
  private elements = new Map<number, Element>();
  private readonly records = new WeakMap<Node, ViewElement>();
  private readonly applied = new WeakMap<Element, Attributes>();
  private wanted = new Set<number>();
  private painted = new Map<number, Element>();
  view?: View;

  constructor(
    readonly document: Document,
    private readonly options: PainterOptions,
  ) {}

  elementOf(id: number): Element | undefined {
    return this.elements.get(id);
  }

  recordOf(element: Element): ViewElement | undefined {
    return this.records.get(element);
  }

  clear(): void {
    this.view = undefined;
    this.elements.clear();
    this.document.body.replaceChildren();
  }

  paint(view: View): void {
    this.view = view;
    this.document.documentElement.dataset.fontSize = view.fontSize ?? '';
    this.document.documentElement.style.colorScheme = view.theme ?? '';
    this.wanted = idsOf(view.root);
    this.painted = new Map();
    this.paintChildren(this.document.body, [view.root]);
    this.elements = this.painted;
  }

  /** Gives a field the value of its record, unless the user is ahead of the app. */
  syncField(element: Element): void {
    const record = this.records.get(element);
    if (!record || record.attrs.type === 'file' || this.options.isBeingEdited?.(element)) return;
    const field = element as HTMLInputElement;
    if (record.checked !== undefined) field.checked = record.checked;
    if (record.value !== undefined && field.value !== record.value) writeValue(field, record.value);
  }

  private paintChildren(parent: Element, children: ViewNode[]): void {
    const before = [...parent.childNodes];
    const inPicture = parent.namespaceURI === SVG_NAMESPACE;
    const nodes = children.map((child, index) =>
      isElement(child) ? this.paintElement(child, before[index], inPicture) : this.paintText(child, before[index]),
    );
    // Leavers go first: moving a node that stays would take the focus from it.
    const staying = new Set(nodes);
    for (const node of before) if (!staying.has(node) && node.parentNode === parent) node.remove();
    let place = parent.firstChild;
    for (const node of nodes) {
      if (node === place) place = place.nextSibling;
      else parent.insertBefore(node, place);
    }
  }

  private paintText(text: string, inPlace?: ChildNode): ChildNode {
    if (inPlace?.nodeType !== Node.TEXT_NODE) return this.document.createTextNode(text);
    if (inPlace.nodeValue !== text) {
      inPlace.nodeValue = text;
      rewindRetitledDialog(inPlace.parentElement);
    }
    return inPlace;
  }

  private paintElement(record: ViewElement, inPlace: ChildNode | undefined, inPicture: boolean): ChildNode {
    const element = this.reusable(record, inPlace) ?? this.create(record, inPicture);
    const previous = this.records.get(element);
    this.records.set(element, record);
    this.painted.set(record.id, element);
    this.paintAttributes(element, record);

    if (record.options) this.paintOptions(element, record, previous);
    else if (record.html !== undefined) this.paintFragment(element, record.html, previous);
    else if (record.svg === undefined) this.paintChildren(element, record.children);
    this.syncField(element);
    if (record.tag === 'video') this.options.onVideo?.(element as HTMLVideoElement, record);
    return element;
  }

  private reusable(record: ViewElement, inPlace?: ChildNode): Element | undefined {
    const element = this.elements.get(record.id) ?? inPlace;
    const old = element && this.records.get(element);
    if (!old || old.tag !== record.tag || old.svg !== record.svg) return undefined;
    const fits = old.id === record.id || (!this.wanted.has(old.id) && succeeds(old, record));
    return fits ? (element as Element) : undefined;
  }

  private create({ tag, svg }: ViewElement, inPicture: boolean): Element {
    if (svg !== undefined) return parseInertPicture(this.document, svg);
    return createInertElement(this.document, tag, inPicture || tag === 'svg');
  }

  private attributesOf({ tag, attrs, style, value }: ViewElement): Attributes {
    const shown = Object.fromEntries(Object.entries(attrs).filter(([name]) => isInertAttribute(name)));
    // As an attribute, a field's text would leave the caret in front of it.
    if (value !== undefined) delete shown.value;
    if (style) shown.style = styleText(style);
    if (tag === 'a' && attrs.href) shown.href = '#';
    if (tag === 'form') shown.novalidate = '';
    for (const name of ['src', 'poster']) {
      const address = attrs[name];
      if (address && (tag === 'img' || tag === 'video')) {
        shown[name] = address.startsWith('data:') ? address : this.options.resourceUrl(address);
      }
    }
    return shown;
  }

  private paintAttributes(element: Element, record: ViewElement): void {
    const before = this.applied.get(element) ?? {};
    const after = this.attributesOf(record);
    for (const name of Object.keys(before)) if (!(name in after)) element.removeAttribute(name);
    for (const [name, value] of Object.entries(after)) if (before[name] !== value) element.setAttribute(name, value);
    this.applied.set(element, after);
  }

  private paintFragment(parent: Element, html: string, previous?: ViewElement): void {
    if (html !== previous?.html) parent.replaceChildren(parseInertFragment(this.document, html));
  }

  private paintOptions(select: Element, { options = [] }: ViewElement, previous?: ViewElement): void {
    if (JSON.stringify(options) === JSON.stringify(previous?.options)) return;
    select.replaceChildren(
      ...options.map((fields) =>
        Object.assign(this.document.createElement('option'), { textContent: fields.label }, fields),
      ),
    );
  }
}
