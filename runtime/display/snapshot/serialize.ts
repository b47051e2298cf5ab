import type { Attributes, SnapshotElementRecord, SnapshotNodeRecord, SnapshotRole } from '../../trees.ts';
import { controlState } from '../document/controls.ts';
import { attributesOf, isElement, isText } from '../document/nodes.ts';
import type { LocalImages } from './pictures.ts';
import { innerScope, type NodeScope, scopeOf, type Targets } from './targets.ts';
import { visible } from './visibility.ts';

export interface SnapshotContext {
  role: SnapshotRole;
  targets: Targets;
  images: LocalImages;
}

/** The host draws a picture without the page's style sheet, so the charts' classes go into each one. */
const CHART_STYLE = [
  '<style>',
  '.chart-grid{stroke:#e5e3df;stroke-width:1}',
  '.chart-label{fill:#849097;stroke:none;font-size:11px}',
  '.chart-line{fill:none;stroke-width:2.5;stroke-linecap:round;stroke-linejoin:round}',
  '.chart-area{fill:url(#chart-area);stroke:none}',
  '.chart-dot{fill:#2f7a70;stroke:#fff;stroke-width:2}',
  '</style>',
].join('');

function childRecords(context: SnapshotContext, parent: Element, scope: NodeScope): SnapshotNodeRecord[] {
  const records: SnapshotNodeRecord[] = [];
  for (let node = parent.firstChild; node; node = node.nextSibling) {
    if (isElement(node)) {
      const attrs = attributesOf(node);
      if (visible(node, context.role, attrs)) records.push(elementRecord(context, node, attrs, scope));
    } else if (isText(node)) {
      const text = node.data.trim();
      if (text) records.push({ type: '#text', text: text.replace(/\s+/g, ' ') });
    }
  }
  return records;
}

function elementRecord(
  context: SnapshotContext,
  element: Element,
  attrs: Attributes,
  outerScope: NodeScope,
): SnapshotElementRecord {
  const type = element.localName;
  const scope = innerScope(outerScope, type, attrs);
  const id = context.targets.idOf(element, attrs, scope);

  if (type === 'svg') return { id, type, svg: element.outerHTML.replace('</svg>', `${CHART_STYLE}</svg>`), attrs };
  if (type === 'img') {
    if (!attrs.src?.startsWith('/api/')) return { id, type, attrs };
    return { id, type: 'svg', attrs, svg: context.images.svgOf(element as HTMLImageElement, attrs.src) };
  }
  const control = controlState(element);
  if (control) return { id, type, attrs, ...control };
  return { id, type, attrs, children: childRecords(context, element, scope) };
}

export function serializeBody(context: SnapshotContext): SnapshotElementRecord {
  const { body } = document;
  return elementRecord(context, body, attributesOf(body), scopeOf(body.parentElement));
}
