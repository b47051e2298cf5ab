import { asciiJson } from '../../ascii-json.ts';
import type { Attributes, SnapshotElementRecord, SnapshotRole, SnapshotTextRecord } from '../../trees.ts';
import { controlState } from '../document/controls.ts';
import { keptUntilChanged } from '../document/kept.ts';
import { attributesOf, isElement, isText } from '../document/nodes.ts';
import type { LocalImages } from './pictures.ts';
import { innerScope, isSameScope, type NodeScope, scopeOf, type TargetHint, type Targets } from './targets.ts';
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

/**
 * An element with more text than this is put together from its children at every render, and their texts are kept in
 * place of its own. So no text is held twice, and a change costs no more than one short piece.
 */
const LONGEST_PIECE = 8000;

/** A serialised element, with the scope that it stood in and the hints of the interactive elements in it. */
interface Piece {
  json: string;
  outerScope: NodeScope;
  hints: TargetHint[];
}

const keptPieces = keptUntilChanged<Piece>();

export function forgetSerialised(element: Element): void {
  keptPieces.delete(element);
}

/** The record of a picture or a control, which lists no children; nothing for any other element. */
function leafRecord(
  { images }: SnapshotContext,
  element: Element,
  id: number,
  attrs: Attributes,
): SnapshotElementRecord | undefined {
  const type = element.localName;
  if (type === 'svg') return { id, type, svg: element.outerHTML.replace('</svg>', `${CHART_STYLE}</svg>`), attrs };
  if (type === 'img') {
    if (!attrs.src?.startsWith('/api/')) return { id, type, attrs };
    return { id, type: 'svg', attrs, svg: images.svgOf(element as HTMLImageElement, attrs.src) };
  }
  const control = controlState(element);
  return control && { id, type, attrs, ...control };
}

class RecordWriter {
  readonly texts: string[] = [];
  readonly hints: TargetHint[] = [];
  private length = 0;

  constructor(private readonly context: SnapshotContext) {}

  /** Writes an element's record. Answers it as a piece, unless it is too long to be one. */
  writeElement(element: Element, attrs: Attributes, outerScope: NodeScope): Piece | undefined {
    const kept = keptPieces.get(element);
    if (kept && isSameScope(kept.outerScope, outerScope)) {
      this.write(kept.json);
      this.hints.push(...kept.hints);
      return kept;
    }

    const start = { text: this.texts.length, hint: this.hints.length, length: this.length };
    const type = element.localName;
    const scope = innerScope(outerScope, type, attrs);
    const id = this.context.targets.enter(element, attrs, scope, this.hints);
    const leaf = leafRecord(this.context, element, id, attrs);
    if (leaf) {
      this.write(asciiJson(leaf));
    } else {
      this.write(asciiJson({ id, type, attrs, children: [] } satisfies SnapshotElementRecord).slice(0, -2));
      const children = this.writeChildren(element, scope);
      this.write(']}');
      if (this.length - start.length > LONGEST_PIECE) {
        for (const [child, piece] of children) keptPieces.set(child, piece);
        return undefined;
      }
    }
    const json = this.texts.splice(start.text).join('');
    this.texts.push(json);
    return { json, outerScope, hints: this.hints.slice(start.hint) };
  }

  private writeChildren(parent: Element, scope: NodeScope): [Element, Piece][] {
    const pieces: [Element, Piece][] = [];
    const start = this.length;
    for (let node = parent.firstChild; node; node = node.nextSibling) {
      if (isElement(node)) {
        const attrs = attributesOf(node);
        // Asked of kept children too, since the answer can depend on the parent.
        if (!visible(node, this.context.role, attrs)) continue;
        if (this.length > start) this.write(',');
        const piece = this.writeElement(node, attrs, scope);
        if (piece) pieces.push([node, piece]);
      } else if (isText(node)) {
        const text = node.data.trim();
        if (!text) continue;
        if (this.length > start) this.write(',');
        this.write(asciiJson({ type: '#text', text: text.replace(/\s+/g, ' ') } satisfies SnapshotTextRecord));
      }
    }
    return pieces;
  }

  private write(text: string): void {
    this.texts.push(text);
    this.length += text.length;
  }
}

/** The JSON text of the body's record, in parts. The same record is always cut into the same parts. */
export function serializeBody(context: SnapshotContext): string[] {
  const { body } = document;
  const writer = new RecordWriter(context);
  writer.writeElement(body, attributesOf(body), scopeOf(body.parentElement));
  context.targets.remember(writer.hints);
  return writer.texts;
}
