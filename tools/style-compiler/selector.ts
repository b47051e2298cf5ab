import { indexKey } from '#runtime/display/style-engine/style-rule.ts';

const ATTRIBUTE = /\[[^\]]*\]/g;

/** The host tells the script nothing of these states, and draws no generated content. */
const UNKNOWN_STATE = /::|:(hover|active|focus|visited|target|invalid|valid|placeholder-shown|before|after)\b/;

function count(text: string, pattern: RegExp): number {
  return text.match(pattern)?.length ?? 0;
}

/** The selector without its attribute tests and without the arguments of its pseudo-classes. */
function outline(selector: string): string {
  let text = selector.replace(ATTRIBUTE, '[]');
  while (/\([^()]*\)/.test(text)) text = text.replace(/\([^()]*\)/g, '');
  return text;
}

/** 100 for an id, 10 for a class, an attribute or a pseudo-class, 1 for a tag outside parentheses. */
export function specificity(selector: string): number {
  const text = selector.replace(ATTRIBUTE, '[]');
  return 100 * count(text, /#/g) + 10 * count(text, /[.:[]/g) + count(outline(selector), /(^|[\s>+~])[a-z]/gi);
}

/** Why the engine would never apply a rule with this selector, if it would not. */
export function selectorFault(selector: string): string | undefined {
  if (UNKNOWN_STATE.test(selector.replace(ATTRIBUTE, '[]'))) {
    return 'pseudo-elements and states of interaction are not known to the style engine';
  }
  const key = indexKey(selector);
  if (key && key !== indexKey(outline(selector))) {
    return `the engine would try it only on "${key}"; begin its last compound with a class, and put no space in it`;
  }
  return undefined;
}
