import { parseHTML } from 'linkedom';
import { TAP_TARGETS } from '../screen/input.ts';
import type { View, ViewElement, ViewNode } from '../screen/view.ts';

/**
 * Names something on the screen: by a selector when it begins with "#", "." or "[", else by its visible text or, for
 * a field, its label. Texts are compared without white space; a whole match is preferred to a partial one.
 */
export type Target = string | { css?: string; text?: string; within?: string; index?: number };

const FIELDS = 'input, textarea, select';

const squeezed = (text: string | null | undefined) => (text ?? '').replace(/\s+/g, '');

function specOf(target: Target): Exclude<Target, string> {
  if (typeof target !== 'string') return target;
  return /^[#.[][A-Za-z]/.test(target) ? { css: target } : { text: target };
}

function bestMatches(candidates: Element[], text: string, namesOf: (element: Element) => (string | null)[]): Element[] {
  const wanted = squeezed(text);
  const passing = (test: (name: string) => boolean) =>
    candidates.filter((element) => namesOf(element).map(squeezed).some(test));
  const rounds = [
    passing((name) => name === wanted),
    passing((name) => name.startsWith(wanted)),
    passing((name) => name.includes(wanted)),
  ];
  const found = rounds.find((round) => round.length > 0) ?? [];
  return found.filter((outer) => !found.some((inner) => inner !== outer && outer.contains(inner)));
}

/** One render tree as a document, for a test to search. It holds only what a user would see. */
export class Screen {
  readonly root: Element;
  private readonly records = new Map<Element, ViewElement>();
  private readonly modal?: Element;

  constructor(readonly view: View) {
    const { document } = parseHTML('<html><body></body></html>');
    const build = (node: ViewNode): Node[] => {
      if (typeof node === 'string') return [document.createTextNode(node)];
      if (node.style?.display === 'none' && node.attrs.type !== 'file') return [];
      const element = document.createElement(node.tag);
      for (const [name, value] of Object.entries(node.attrs)) element.setAttribute(name, value);
      element.append(...node.children.flatMap(build));
      if (node.html !== undefined) element.innerHTML = node.html;
      this.records.set(element, node);
      return [element];
    };
    document.body.append(...build(view.root));
    this.root = document.body;
    this.modal = [...this.records].find(([, record]) => record.id === view.modal)?.[0];
  }

  recordOf(element: Element): ViewElement {
    const record = this.records.get(element);
    if (!record) throw new Error(`<${element.localName}> is not part of the tree`);
    return record;
  }

  /** What a tap on the target reaches. Buttons and links are tried before plain text. */
  tappable(target: Target): Element {
    const namesOf = (element: Element) => [
      element.textContent,
      element.getAttribute('aria-label'),
      element.getAttribute('title'),
    ];
    const element = this.search(target, [TAP_TARGETS, '*'], namesOf);
    return element.closest(TAP_TARGETS) ?? element;
  }

  field(target: Target): Element {
    return this.search(target, [FIELDS], (field) => {
      const label = field.closest('label') ?? (field.id ? this.root.querySelector(`label[for="${field.id}"]`) : null);
      const names = ['aria-label', 'placeholder', 'name'].map((name) => field.getAttribute(name));
      return [label?.textContent ?? null, label?.firstChild?.textContent ?? null, ...names];
    });
  }

  private search(target: Target, kinds: string[], namesOf: (element: Element) => (string | null)[]): Element {
    const { css, text, within, index = 0 } = specOf(target);
    // An open modal covers the page: a text can only mean something inside it.
    const page = css ? this.root : (this.modal ?? this.root);
    const scopes = within ? [...this.root.querySelectorAll(within)] : [page];
    for (const selector of css ? [css] : kinds) {
      const candidates = scopes.flatMap((scope) => [...scope.querySelectorAll(selector)]);
      const found = (text === undefined ? candidates : bestMatches(candidates, text, namesOf))[index];
      if (found) return found;
    }
    throw new Error(
      `Nothing on the screen matches ${JSON.stringify(target)}. It shows:\n${page.textContent?.slice(0, 1500)}`,
    );
  }
}
