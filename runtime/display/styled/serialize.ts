import type { Attributes, NodeRecord, StyledElementRecord } from '../../trees.ts';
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

/** An element that only a style rule hides is sent all the same, and left to the host. */
function isDrawn(element: Element, attrs: Attributes): boolean {
  if ('hidden' in attrs || UNDRAWN_TAGS.has(element.localName)) return false;
  return !attrs.style || parseInlineStyle(attrs.style).display !== 'none';
}

function childRecords(context: StyledContext, parent: Element, styled: Styled): NodeRecord[] {
  const records: NodeRecord[] = [];
  let index = 0;
  for (let node = parent.firstChild; node; node = node.nextSibling) {
    if (isElement(node)) {
      const attrs = attributesOf(node);
      if (isDrawn(node, attrs)) {
        records.push(elementRecord(context, node, attrs, context.engine.style(node, styled, attrs, index)));
      }
      index += 1;
    } else if (isText(node) && node.data) {
      records.push({ id: context.nodes.idOf(node), type: '#text', text: node.data, style: styled.text });
    }
  }
  return records;
}

function elementRecord(context: StyledContext, element: Element, attrs: Attributes, styled: Styled) {
  const type = element.localName;
  const record: StyledElementRecord = { id: context.nodes.idOf(element), type, attrs, style: styled.style };
  if (type === 'svg') return { ...record, svg: element.outerHTML };
  const content = controlState(element) ?? context.specialContent?.(element, record);
  return Object.assign(record, content ?? { children: childRecords(context, element, styled) });
}

export function serialize(context: StyledContext, root: Element, parent = NO_PARENT): StyledElementRecord {
  return elementRecord(context, root, attributesOf(root), context.engine.style(root, parent));
}
