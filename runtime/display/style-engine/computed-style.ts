import type { Style } from '../../trees.ts';

const INHERITED = new Set([
  'color',
  'font-size',
  'font-weight',
  'font-style',
  'font-family',
  'line-height',
  'letter-spacing',
  'text-align',
  'white-space',
  'text-decoration',
]);

const INLINE_TAGS = new Set(['a', 'span', 'strong', 'small', 'b', 'i', 'em', 'code', 'label']);
const BOLD_TAGS = new Set(['h1', 'h2', 'h3', 'h4', 'h5', 'strong', 'b']);

/** What "inherit" means where there is nothing to inherit. */
const ROOT_TEXT: Style = { 'font-size': '16px', 'font-weight': '400', color: '#1d1d1f' };

const DEFAULTS: Style = {
  '--ink': '#1d1d1f',
  '--muted': '#6e6e73',
  '--soft': '#f5f5f7',
  '--line': 'rgba(29,29,31,.1)',
  '--blue': '#4567e8',
  display: 'block',
  ...ROOT_TEXT,
  'font-family': 'Arial,sans-serif',
  'line-height': 'normal',
};

/** A reference whose fallback holds no parentheses; nested ones are resolved from the inside, a pass at a time. */
const REFERENCE = /var\((--[\w-]+)(?:,\s*([^()]*))?\)/g;
const MAX_REFERENCE_PASSES = 5;
const UNSET_REFERENCE = '#4567e8';

/** The style of a text: what it inherits from its parent. */
export function textStyle(parent: Style): Style {
  const style: Style = {};
  for (const name of INHERITED) {
    if (parent[name]) style[name] = parent[name];
  }
  return style;
}

/** The defaults of a tag, which override what it inherits. */
function tagDefaults(tag: string): Style | undefined {
  if (tag === 'button') return { 'text-align': 'center' };
  if (tag === 'a') return { color: '#0000ee', 'text-decoration': 'underline' };
  return BOLD_TAGS.has(tag) ? { 'font-weight': '700' } : undefined;
}

function resolveReferences(value: string, style: Style): string {
  let resolved = value;
  for (let pass = 0; pass < MAX_REFERENCE_PASSES && resolved.includes('var('); pass++) {
    resolved = resolved.replace(REFERENCE, (_, name, fallback) => style[name] || fallback || UNSET_REFERENCE);
  }
  return resolved;
}

/** An element's style, from its own declarations and its parent's style. */
export function computeStyle(tag: string, own: Style, parent: Style): Style {
  const style: Style = { ...DEFAULTS, display: INLINE_TAGS.has(tag) ? 'inline' : 'block' };
  for (const name in parent) {
    if (INHERITED.has(name) || name.startsWith('--')) style[name] = parent[name] ?? '';
  }
  Object.assign(style, tagDefaults(tag), own);

  for (const name in own) {
    if (own[name] === 'inherit') style[name] = parent[name] ?? ROOT_TEXT[name] ?? '';
  }
  for (const name in style) {
    const value = style[name];
    if (value?.includes('var(')) style[name] = resolveReferences(value, style);
  }
  return style;
}

/** The host keeps the page clear of notches and system bars itself, so every inset is nothing. */
export function resolveInsets(style: Style): void {
  for (const name in style) {
    const value = style[name];
    if (value?.includes('env(')) style[name] = value.replace(/env\([^)]*\)/g, '0px');
  }
}
