import type { Style } from '../../trees.ts';
import { classesOf, walkElements } from '../document/nodes.ts';
import { orientation } from './media.ts';
import { type SelectorTest, selectorTest } from './selectors.ts';
import { expand, type ShorthandOptions } from './shorthands.ts';
import { indexKey, requiredClasses, type StyleRule } from './style-rule.ts';

export interface CascadeOptions extends ShorthandOptions {
  /** How selectors name the app's root element. */
  rootPrefix: string;
  mediaHolds(media: string): boolean;
}

interface IndexedRule extends StyleRule {
  order: number;
  requiredClasses: string[];
  matches: SelectorTest;
  expanded?: Style;
}

/** The key of the rules that are tried on every element. */
const BROAD = '*';

function classesInDocument(): Set<string> {
  const present = new Set<string>();
  walkElements(document.documentElement, (element) => {
    for (const name of classesOf(element.getAttribute('class'))) present.add(`.${name}`);
  });
  return present;
}

/** Finds the rules of a table that match an element, trying as few as it can. */
export class Cascade {
  private readonly candidates = new Map<string, IndexedRule[]>();
  /** Both describe one render pass, and are filled only when the pass meets an element that it does not know. */
  private readonly ruleCandidates = new Map<string, IndexedRule[]>();
  private presentClasses: Set<string> | undefined;

  constructor(
    rules: StyleRule[],
    private readonly options: CascadeOptions,
  ) {
    rules.forEach((rule, order) => {
      const key = indexKey(rule.selector) ?? BROAD;
      const filed = this.candidates.get(key) ?? [];
      filed.push({
        ...rule,
        order,
        requiredClasses: requiredClasses(rule.selector, options.rootPrefix),
        matches: selectorTest(rule.selector),
      });
      this.candidates.set(key, filed);
    });
  }

  beginPass(): void {
    this.ruleCandidates.clear();
    this.presentClasses = undefined;
  }

  /** The declarations of every matching rule, the stronger over the weaker. */
  declarationsFor(element: Element): Style {
    const declarations: Style = {};
    for (const rule of this.applicableRules(element)) {
      if (!rule.matches(element)) continue;
      rule.expanded ??= expand(rule.values, this.options);
      Object.assign(declarations, rule.expanded);
    }
    return declarations;
  }

  private applicableRules(element: Element): IndexedRule[] {
    const classText = element.getAttribute('class') ?? '';
    const memoKey = `${element.localName}|${classText}`;
    let rules = this.ruleCandidates.get(memoKey);
    if (!rules) {
      rules = [BROAD, `tag:${element.localName}`, ...classesOf(classText).map((name) => `.${name}`)]
        .flatMap((key) => this.candidates.get(key) ?? [])
        .filter((rule) => this.isAvailable(rule))
        .sort((one, other) => one.spec - other.spec || one.order - other.order);
      this.ruleCandidates.set(memoKey, rules);
    }
    return rules;
  }

  private isAvailable(rule: IndexedRule): boolean {
    const present = this.presentClasses ?? classesInDocument();
    this.presentClasses = present;
    return (
      (!rule.client || rule.client === orientation()) &&
      this.active(rule.media) &&
      rule.requiredClasses.every((name) => present.has(name))
    );
  }

  private active(media: string): boolean {
    return !media || (!media.includes('prefers-reduced-motion') && this.options.mediaHolds(media));
  }
}
