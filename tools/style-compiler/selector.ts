import { indexKey } from '#runtime/display/style-engine/style-rule.ts';

const ATTRIBUTE = /\[[^\]]*\]/g;

/** The host tells the script nothing of these states, and draws no generated content. */
const UNKNOWN_STATE = /::|:(hover|active|focus|visited|target|invalid|valid|placeholder-shown|before|after)\b/;

/** The engine keeps an element's styles for as long as the element, its ancestors and its own position stay the same. */
const LOOKS_AROUND = /[+~]|:(has|empty|last-child|only-child|nth-last-child|[\w-]+-of-type)\b/;
const POSITION = /:nth-child\([^)]*\)/g;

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

/** Why the engine would get a rule with this selector wrong, if it would. */
export function selectorFault(selector: string): string | undefined {
  const text = selector.replace(ATTRIBUTE, '[]');
  if (UNKNOWN_STATE.test(text)) return 'pseudo-elements and states of interaction are not known to the style engine';
  if (LOOKS_AROUND.test(text.replace(POSITION, ''))) {
    return 'the engine would not apply it anew when only the siblings or the content of an element change';
  }
  const key = indexKey(selector);
  if (key && key !== indexKey(outline(selector))) {
    return `the engine would try it only on "${key}"; begin its last compound with a class, and put no space in it`;
  }
  return undefined;
}
