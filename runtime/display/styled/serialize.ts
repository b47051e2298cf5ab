import { asciiJson } from '../../ascii-json.ts';
import type { Attributes, Style, StyledElementRecord, StyledTextRecord } from '../../trees.ts';
import { parseInlineStyle } from '../document/attribute-views.ts';
import { controlState } from '../document/controls.ts';
import type { NodeTable } from '../document/node-table.ts';
import { attributesOf, isElement, isText } from '../document/nodes.ts';
import { NO_PARENT, type Styled, type StyleEngine } from '../style-engine/engine.ts';

type Content = Pick<StyledElementRecord, 'value' | 'checked' | 'options' | 'media' | 'svg' | 'children'>;

export interface StyledContext {
  nodes: NodeTable;
  engine: StyleEngine;
  /** What an element's record holds in place of its children, for the elements that an app treats specially. */
  specialContent?(element: Element, record: StyledElementRecord): Content | undefined;
}

const UNDRAWN_TAGS = new Set(['script', 'style', 'link', 'head']);

/** Styles are most of a tree, and the style engine gives out the same ones again and again. */
const styleTexts = new WeakMap<Style, string>();

function styleText(style: Style): string {
  const text = styleTexts.get(style) ?? asciiJson(style);
  styleTexts.set(style, text);
  return text;
}

/** An element that only a style rule hides is sent all the same, and left to the host. */
function isDrawn(element: Element, attrs: Attributes): boolean {
  if ('hidden' in attrs || UNDRAWN_TAGS.has(element.localName)) return false;
  return !attrs.style || parseInlineStyle(attrs.style).display !== 'none';
}

/** Writes records as JSON text at once, since making them first would take as long again. */
class RecordWriter {
  readonly texts: string[] = [];

  constructor(private readonly context: StyledContext) {}

  writeElement(element: Element, attrs: Attributes, styled: Styled): void {
    const record = { id: this.context.nodes.idOf(element), type: element.localName, attrs };
    const content = this.contentOf(element, { ...record, style: styled.style });
    this.write({ ...record, ...content }, styled.style);
    if (!content) this.writeChildren(element, styled);
    this.texts.push('}');
  }

  private contentOf(element: Element, record: StyledElementRecord): Content | undefined {
    if (record.type === 'svg') return { svg: element.outerHTML };
    return controlState(element) ?? this.context.specialContent?.(element, record);
  }

  private writeChildren(parent: Element, styled: Styled): void {
    const { nodes, engine } = this.context;
    this.texts.push(',"children":[');
    const start = this.texts.length;
    let index = 0;
    for (let node = parent.firstChild; node; node = node.nextSibling) {
      if (isElement(node)) {
        const attrs = attributesOf(node);
        if (isDrawn(node, attrs)) {
          if (this.texts.length > start) this.texts.push(',');
          this.writeElement(node, attrs, engine.style(node, styled, attrs, index));
        }
        index += 1;
      } else if (isText(node) && node.data) {
        if (this.texts.length > start) this.texts.push(',');
        this.write({ id: nodes.idOf(node), type: '#text', text: node.data }, styled.text);
        this.texts.push('}');
      }
    }
    this.texts.push(']');
  }

  /** Leaves the record open, for its children. */
  private write(record: Omit<StyledElementRecord, 'style'> | Omit<StyledTextRecord, 'style'>, style: Style): void {
    this.texts.push(asciiJson(record).slice(0, -1), ',"style":', styleText(style));
  }
}

/** The JSON text of an element's record, in parts: the texts of styles are not copied. */
export function serialize(context: StyledContext, root: Element, parent = NO_PARENT): string[] {
  const writer = new RecordWriter(context);
  const attrs = attributesOf(root);
  writer.writeElement(root, attrs, context.engine.style(root, parent, attrs));
  return writer.texts;
}
