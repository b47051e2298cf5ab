/** The three tree formats in one shape, which the preview draws and the tests' driver searches. */
import type {
  Attributes,
  NodeRecord,
  OptionRecord,
  PropsNodeRecord,
  RenderTree,
  SnapshotNodeRecord,
  Style,
  StyledElementRecord,
} from '#runtime/trees.ts';

export interface ViewElement {
  id: number;
  tag: string;
  attrs: Attributes;
  /** The computed style of a styled tree; the other formats have only a `style` attribute. */
  style?: Style;
  /** The handlers of a component tree's node; the other formats take any input. */
  events?: string[];
  value?: string;
  checked?: boolean;
  options?: OptionRecord[];
  svg?: string;
  /** An HTML fragment that stands in the place of children. */
  html?: string;
  media?: StyledElementRecord['media'];
  children: ViewNode[];
}

export type ViewNode = ViewElement | string;

export interface View {
  root: ViewElement;
  /** The newest input that the tree reflects; styled trees do not say. */
  sequence?: number;
  /** The node id of the active modal, or 0. */
  modal: number;
  /** The fragment or path that the app shows. */
  location: string;
  fontSize?: string;
  theme?: string;
}

const ATTRIBUTE_NAMES: Record<string, string> = {
  className: 'class',
  htmlFor: 'for',
  defaultValue: 'value',
  defaultChecked: 'checked',
};
const RAW_HTML = 'dangerouslySetInnerHTML';
const CAMEL_CASE_ATTRIBUTES = new Set(['viewBox', 'preserveAspectRatio']);
/**
 * `fromComponent` hands these over as fields of the element, so for controls they are kept out of
 * the attributes.
 */
const CONTROL_PROPS = new Set(['value', 'checked']);
const CONTROLS = new Set(['input', 'textarea', 'select']);
/**
 * A number under these names stays bare, while others get `px`: `{ lineHeight: 1.5, width: 20 }`
 * becomes `line-height:1.5;width:20px`. Custom properties count as unitless too.
 */
const UNITLESS = /^(--|opacity$|z-index$|flex|order$|font-weight$|line-height$|grid-(row|column))/;

const kebabCase = (name: string) => name.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`);

function textOf(node: ViewNode): string {
  return typeof node === 'string' ? node : node.children.map(textOf).join('');
}

function styleText(style: object): string {
  const declarations = Object.entries(style).map(([key, value]) => {
    const name = key.startsWith('--') ? key : kebabCase(key);
    return `${name}:${value}${typeof value === 'number' && !UNITLESS.test(name) ? 'px' : ''}`;
  });
  return declarations.join(';');
}

/**
 * Turns `className` into `class`, `strokeWidth` into `stroke-width` and `tabIndex` into
 * `tabindex`. `viewBox` keeps its capital, because SVG attribute names are case-sensitive.
 */
function attributeName(prop: string): string {
  if (CAMEL_CASE_ATTRIBUTES.has(prop)) return prop;
  return ATTRIBUTE_NAMES[prop] ?? (/^(stroke|fill)/.test(prop) ? kebabCase(prop) : prop.toLowerCase());
}

function attributesOf({ type, props }: PropsNodeRecord): Attributes {
  const attrs: Attributes = {};
  for (const [prop, value] of Object.entries(props)) {
    if (value === null || prop === RAW_HTML || (CONTROLS.has(type) && CONTROL_PROPS.has(prop))) continue;
    if (prop === 'style') attrs.style = styleText(Object(value));
    else if (typeof value !== 'boolean' || /^(aria|data)-/.test(prop)) attrs[attributeName(prop)] = String(value);
    else if (value) attrs[attributeName(prop)] = '';
  }
  return attrs;
}

/**
 * Finds options at any depth, so those inside an `optgroup` join one flat list in document order.
 * An option without a `value` attribute is chosen by its text, as in HTML.
 */
function optionsBelow(nodes: ViewNode[]): OptionRecord[] {
  return nodes.flatMap((node) => {
    if (typeof node === 'string') return [];
    if (node.tag !== 'option') return optionsBelow(node.children);
    return { label: textOf(node), value: node.attrs.value ?? textOf(node), disabled: 'disabled' in node.attrs };
  });
}

function fromComponent(record: PropsNodeRecord): ViewNode {
  if (record.type === '#text') return record.text ?? '';
  const { id, type, props, events } = record;
  // A hidden child is dropped with everything below it, so it can be neither drawn nor found.
  const children = record.children.filter((child) => !child.hidden).map(fromComponent);
  const element = { id, tag: type === 'root' ? 'div' : type, attrs: attributesOf(record), events, children };
  if (props[RAW_HTML]) return { ...element, html: String(Object(props[RAW_HTML]).__html ?? '') };
  if (!CONTROLS.has(type)) return element;
  // An undefined `value` or `checked` means that the app does not set it, whereas a `value` of
  // null becomes an empty string. A select's options are read from its converted children before
  // these are emptied.
  return {
    ...element,
    value: props.value === undefined ? undefined : String(props.value ?? ''),
    checked: props.checked === undefined ? undefined : Boolean(props.checked),
    options: type === 'select' ? optionsBelow(children) : undefined,
    children: [],
  };
}

/**
 * Serves both formats that already use attribute names. A record without `attrs` is text; the
 * other fields pass through unchanged, and only the tag and the children are converted.
 */
function fromDocument(record: SnapshotNodeRecord | NodeRecord): ViewNode {
  if (!('attrs' in record)) return record.text;
  const { type, children = [], ...fields } = record;
  return { ...fields, tag: type === 'body' ? 'div' : type, children: children.map(fromDocument) };
}

/**
 * Tells the formats apart by a key that only one has: `props` marks a component tree and `path` a
 * styled one, and what remains has a `hash`. The casts rely on the root being an element, not
 * text.
 */
export function viewOf(tree: RenderTree): View {
  if ('props' in tree)
    return { root: fromComponent(tree) as ViewElement, sequence: tree.sequence, modal: 0, location: '' };
  const root = fromDocument(tree.root) as ViewElement;
  if ('path' in tree) return { root, modal: 0, location: tree.path, theme: tree.theme };
  return { root, sequence: tree.sequence, modal: tree.modal, location: tree.hash, fontSize: tree.fontSize };
}
