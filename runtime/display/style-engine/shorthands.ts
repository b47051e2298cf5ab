/*
 * Rewrites CSS shorthands as longhands in two separate steps. `expand` works on a copy of a set of
 * declarations, while `resolveLogicalSides` changes the style that it is given. How a value is
 * split is left to the caller's `splitValue` in the first step, but is fixed to `tokens` in the
 * second.
 */
import type { Style } from '../../trees.ts';

export interface ShorthandOptions {
  splitValue(value: string): string[];
  /** The `background-color` that a gradient or a picture sets, if any. */
  colourBehindImages?: string;
}

const SIDES = ['top', 'right', 'bottom', 'left'];
/**
 * `bold 14px/1.5 Arial` gives the weight bold, the size 14px, the line height 1.5 and the family
 * Arial. The pattern is not anchored, so words before the weight or the size are passed over.
 */
const FONT = /(?:(bold|[1-9]00)\s+)?([\d.]+(?:px|rem|em))(?:\/([\d.]+(?:px|em)?))?\s+(.+)/s;
/**
 * The colour alternatives come first, so that `1px solid rgba(0, 0, 0, .5)` falls into three parts
 * and not six.
 */
const BORDER_PART = /rgba?\([^)]*\)|#[\da-f]+|\S+/gi;
const BORDERS = ['border', ...SIDES.map((side) => `border-${side}`)];

/** Each shorthand with the names of its four longhands, from the top clockwise. */
const FOUR_SIDED = Object.entries({
  margin: SIDES.map((side) => `margin-${side}`),
  padding: SIDES.map((side) => `padding-${side}`),
  'border-width': SIDES.map((side) => `border-${side}-width`),
  'border-color': SIDES.map((side) => `border-${side}-color`),
});

const LOGICAL_SIDES = [
  ['padding-inline', 'padding-left', 'padding-right'],
  ['margin-inline', 'margin-left', 'margin-right'],
  ['padding-block', 'padding-top', 'padding-bottom'],
  ['margin-block', 'margin-top', 'margin-bottom'],
] as const;

/** Splits a value at the white space outside parentheses. */
export function tokens(value: string): string[] {
  const found: string[] = [];
  let token = '';
  let depth = 0;
  for (const character of value) {
    if (character === '(') depth += 1;
    if (character === ')') depth -= 1;
    // White space inside parentheses is kept. A closing parenthesis has already lowered the depth,
    // but is kept as it is not blank.
    if (depth > 0 || character.trim()) {
      token += character;
    } else {
      found.push(token);
      token = '';
    }
  }
  // Runs of white space leave empty tokens, which are dropped here; an empty value gives an empty
  // list.
  return [...found, token].filter(Boolean);
}

/** Like `tokens`, for values whose functions are not nested. */
export function flatTokens(value: string): string[] {
  // White space is no boundary if a `)` follows with no `(` before it. In `calc(1px + var(--a))`
  // the inner `(` comes first, so the value would be cut inside `calc`.
  return value.split(/\s+(?![^(]*\))/);
}

function setPair(style: Style, [first = '', second = first]: string[], firstName: string, secondName: string): void {
  style[firstName] = first;
  style[secondName] = second;
}

function expandFont(style: Style): void {
  const [, weight = '400', size, lineHeight = 'normal', family] = FONT.exec(style.font ?? '') ?? [];
  // A value without both a size and a family adds nothing.
  if (!size || !family) return;
  Object.assign(style, { 'font-weight': weight, 'font-size': size, 'line-height': lineHeight, 'font-family': family });
}

function expandSides(style: Style, { splitValue }: ShorthandOptions): void {
  for (const [shorthand, longhands] of FOUR_SIDED) {
    const value = style[shorthand];
    if (!value) continue;
    // Missing sides are filled in as CSS does: `4px 8px` becomes 4, 8, 4, 8, and `1px 2px 3px`
    // takes its left side, 2px, from the right.
    const [top = '', right = top, bottom = top, left = right] = splitValue(value);
    const sides = [top, right, bottom, left];
    longhands.forEach((name, index) => {
      style[name] = sides[index] ?? top;
    });
  }
}

function expandBorders(style: Style): void {
  for (const border of BORDERS) {
    // Goes by position: width, line style, then the rest as colour. A lone `0` therefore sets only
    // the width.
    const [width, _lineStyle, ...colour] = style[border]?.match(BORDER_PART) ?? [];
    if (width) style[`${border}-width`] = width;
    if (colour.length > 0) style[`${border}-color`] = colour.join(' ');
  }
}

function expandBackground(style: Style, { colourBehindImages }: ShorthandOptions): void {
  const { background } = style;
  // With an image and no `colourBehindImages`, the colour is undefined and `background-color`
  // stays as it was.
  const colour = background && /gradient|url\(/.test(background) ? colourBehindImages : background;
  if (colour) style['background-color'] = colour;
}

/** A copy of the declarations with the longhands that the host reads added beside their shorthands. */
export function expand(values: Style, options: ShorthandOptions): Style {
  const style = { ...values };
  expandFont(style);
  expandSides(style, options);
  expandBorders(style);
  expandBackground(style, options);
  if (style.gap) setPair(style, options.splitValue(style.gap), 'row-gap', 'column-gap');
  return style;
}

export function resolveLogicalSides(style: Style): void {
  // The physical sides are overwritten: `padding-inline: 8px 16px` sets left to 8px and right to
  // 16px, whatever they held.
  for (const [logical, start, end] of LOGICAL_SIDES) {
    const value = style[logical];
    if (value) setPair(style, tokens(value), start, end);
  }
}
