import type { Attributes, SnapshotRole } from '../../trees.ts';
import { NodeTable } from '../document/node-table.ts';
import { attributesOf, isDisabled } from '../document/nodes.ts';
import { activeModal, isModal, visibleWithAncestors } from './visibility.ts';

/** Where an element stands: the panel, and the ids of the modal and the form, that hold it. */
export interface NodeScope {
  panel: string;
  modal: string;
  form: string;
}

/** What an interactive element looked like when the host last saw it. */
export interface TargetHint {
  id: number;
  tag: string;
  attrs: Attributes;
  scope: NodeScope;
}

const OUTERMOST_SCOPE: NodeScope = { panel: '', modal: '', form: '' };
const INTERACTIVE_TAGS = new Set(['button', 'a', 'input', 'select', 'textarea', 'summary']);
const NAMING_ATTRIBUTE = /^(id$|name$|href$|data-)/;
const MAX_HINTS = 4000;
const HINTS_DROPPED_AT_ONCE = 1000;

/** An element's scope, given that of its parent. */
export function innerScope(outer: NodeScope, tag: string, attrs: Attributes): NodeScope {
  let scope = outer;
  const panel = attrs['data-panel'] ?? attrs['data-view-panel'];
  if (panel !== undefined) scope = { ...scope, panel };
  if (isModal(tag, attrs)) scope = { ...scope, modal: attrs.id ?? '' };
  if (tag === 'form') scope = { ...scope, form: attrs.id ?? '' };
  return scope;
}

export function scopeOf(element: Element | null): NodeScope {
  if (!element) return OUTERMOST_SCOPE;
  return innerScope(scopeOf(element.parentElement), element.localName, attributesOf(element));
}

/** The attributes that tell an element from its neighbours; its class when nothing better does. */
function tellingAttributes(attrs: Attributes): [string, string][] {
  const telling = Object.entries(attrs).filter(([name]) => NAMING_ATTRIBUTE.test(name));
  if (telling.length === 0) telling.push(['class', attrs.class ?? '']);
  if (attrs.type !== undefined) telling.push(['type', attrs.type]);
  return telling;
}

export function isSameScope(one: NodeScope, other: NodeScope): boolean {
  return one.panel === other.panel && one.modal === other.modal && one.form === other.form;
}

/**
 * The node table of a page that is redrawn from markup. A tap may name a button that a redraw has just replaced, so
 * each interactive element leaves a hint by which its successor is found.
 */
export class Targets {
  private readonly nodes = new NodeTable();
  private readonly targetHints = new Map<number, { hint: TargetHint; hash: string }>();

  constructor(private readonly role: SnapshotRole) {}

  idOf(element: Element): number {
    const hints: TargetHint[] = [];
    const id = this.enter(element, attributesOf(element), scopeOf(element), hints);
    this.remember(hints);
    return id;
  }

  /** Gives an element its id. Its hint, if it leaves one, is added to `hints`, to be remembered at every render. */
  enter(element: Element, attrs: Attributes, scope: NodeScope, hints: TargetHint[]): number {
    const id = this.nodes.idOf(element);
    const tag = element.localName;
    if (INTERACTIVE_TAGS.has(tag)) hints.push({ id, tag, attrs, scope });
    return id;
  }

  remember(hints: readonly TargetHint[]): void {
    const { hash } = location;
    for (const hint of hints) {
      // Moved to the end, or the rows that are kept longest would be the first to lose their hints.
      this.targetHints.delete(hint.id);
      this.targetHints.set(hint.id, { hint, hash });
      if (this.targetHints.size > MAX_HINTS) this.dropOldestHints();
    }
  }

  /** An element that is gone has its successor looked for in the whole page, so that must be finished by then. */
  find(id: number, finishPage?: () => void): Element | undefined {
    const element = this.nodes.connectedElement(id);
    if (element) return element;
    finishPage?.();
    return this.sameTarget(id);
  }

  drop(element: Element): void {
    this.nodes.drop(element);
  }

  private dropOldestHints(): void {
    for (const oldest of [...this.targetHints.keys()].slice(0, HINTS_DROPPED_AT_ONCE)) this.targetHints.delete(oldest);
  }

  /** Only an unmistakable successor will do: a tap must never land on another order's button. */
  private sameTarget(id: number): Element | undefined {
    const { hint, hash } = this.targetHints.get(id) ?? {};
    if (!hint || hash !== location.hash || hint.scope.modal !== (activeModal()?.id ?? '')) return undefined;
    const telling = tellingAttributes(hint.attrs);
    const candidates = [...document.getElementsByTagName(hint.tag)].filter(
      (element) =>
        telling.every(([name, value]) => element.getAttribute(name) === value) &&
        isSameScope(scopeOf(element), hint.scope) &&
        visibleWithAncestors(element, this.role) &&
        !isDisabled(element),
    );
    return candidates.length === 1 ? candidates[0] : undefined;
  }
}
