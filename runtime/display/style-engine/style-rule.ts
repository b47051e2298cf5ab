import type { Style } from '../../trees.ts';

export type Orientation = 'portrait' | 'landscape';

/** One selector of a style sheet with its declarations, as the style compiler writes it. */
export interface StyleRule {
  selector: string;
  /** The media condition, or the empty text. */
  media: string;
  /** The selector's specificity; important declarations stand in rules of their own, a million higher. */
  spec: number;
  values: Style;
  /** The orientation that the rule is for; both when absent. */
  client?: Orientation;
}

const CLASS_SELECTOR = /\.[\w-]+/g;

/**
 * What an element must have for the selector to be tried on it: a class (".name") or a tag ("tag:name") of the last
 * compound. The selector is not parsed for this, so the style compiler refuses those that would be misread.
 */
export function indexKey(selector: string): string | undefined {
  if (/:is\(|:where\(|,/.test(selector)) return undefined;
  const compound = selector.split(/[ >+~]+/).at(-1) ?? '';
  const tag = /^[a-z][\w-]*/.exec(compound)?.[0];
  return compound.match(CLASS_SELECTOR)?.[0] ?? (tag && `tag:${tag}`);
}

/** The classes without which the selector can match nothing in a document, as far as that is plain to see. */
export function requiredClasses(selector: string, rootPrefix: string): string[] {
  const reduced = selector.replace(rootPrefix, '');
  return /[[()\\]/.test(reduced) ? [] : (reduced.match(CLASS_SELECTOR) ?? []);
}
