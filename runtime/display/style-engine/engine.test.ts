/*
 * Tests the style engine from rule table and markup to computed style. Most cases go through
 * `styleOf`, which redraws the one shared document and styles `#it` with a new engine, so nothing
 * cached passes from case to case. The last two tests instead keep one engine over several passes,
 * because they check when its cached styles are reused and when they give way.
 */
import { describe, expect, test } from 'vitest';
import type { Style } from '../../trees.ts';
import { selectElement } from '../document/nodes.ts';
import { openPage, setViewport } from '../document/page.ts';
import { type Styled, StyleEngine, type StyleOptions } from './engine.ts';
import { cardStyleOptions, videoStyleOptions } from './options.ts';
import type { StyleRule } from './style-rule.ts';

openPage('<html><head></head><body></body></html>', {});

const VIDEO = videoStyleOptions(() => {});
const PAGE = '<div class="outer"><p id="it" class="a b"></p></div>';

/**
 * `more` is spread last, so a case can override the empty media and the specificity of 10.
 */
function rule(selector: string, values: Style, more: Partial<StyleRule> = {}): StyleRule {
  return { selector, media: '', spec: 10, values, ...more };
}

/**
 * Styles the ancestors first, up to the root, which has no parent style to pass.
 */
function styledBy(engine: StyleEngine, element: Element): Styled {
  return engine.style(element, element.parentElement ? styledBy(engine, element.parentElement) : undefined);
}

/**
 * The viewport is set before styling because media conditions are judged against it. A page given
 * here must contain an element with the id `it`.
 */
function styleOf(rules: StyleRule[], options: StyleOptions = VIDEO, page = PAGE, [width, height] = [360, 720]): Style {
  setViewport(width, height);
  document.body.innerHTML = page;
  return styledBy(new StyleEngine(rules, options), selectElement('#it')).style;
}

test('specificity decides, then the order of the table, and an inline style beats both', () => {
  // `right` goes to specificity 20 although a rule of 10 stands later in the table; `bottom` is a
  // tie at 10, so the later rule wins. The last rule would take `bottom` with its 30 if its
  // unknown state matched.
  const rules = [
    rule('p', { top: 'important', left: 'important' }, { spec: 1_000_001 }),
    rule('.outer > .a', { top: 'specific', right: 'specific' }, { spec: 20 }),
    rule('.b', { bottom: 'earlier' }),
    rule('.a', { right: 'later', bottom: 'later' }),
    rule('.a:no-such-state', { bottom: 'broken' }, { spec: 30 }),
  ];
  const page = '<div class="outer"><p id="it" class="a b" style="left: inline"></p></div>';
  expect(styleOf(rules, VIDEO, page)).toMatchObject({
    top: 'important',
    right: 'specific',
    bottom: 'later',
    left: 'inline',
  });
});

// Limits are inclusive: 480 passes and 481 does not. In a comma list one part is enough, so 361 by
// 360 passes as landscape despite its height, while a square counts as portrait.
test.each<[string, Partial<StyleRule>, [number, number], boolean]>([
  ['video', { media: '(max-width: 480px)' }, [480, 720], true],
  ['video', { media: '(max-width: 480px)' }, [481, 720], false],
  ['video', { media: '(min-height: 800px), (orientation: landscape)' }, [361, 360], true],
  ['video', { media: '(prefers-reduced-motion: reduce)' }, [360, 720], false],
  ['video', { client: 'portrait' }, [360, 360], true],
  ['video', { client: 'portrait' }, [361, 360], false],
  ['card', { media: '(min-width: 600px)' }, [599, 720], false],
  ['card', { media: '(max-width:600px) and (max-width:300px)' }, [600, 720], true],
])('%s: a rule for %o at %j applies: %s', (app, condition, viewport, applies) => {
  const options = app === 'video' ? VIDEO : cardStyleOptions;
  // The defaults have no `top`, so the key is present only when the rule applied.
  expect('top' in styleOf([rule('.a', { top: '0' }, condition)], options, PAGE, viewport)).toBe(applies);
});

describe('values', () => {
  // Spaces inside parentheses must not split a shorthand, so the `clamp()` stays whole as the
  // second of three paddings. The nested reference is resolved from the inside: first `var(--also,
  // 8px)` becomes 8px, then `var(--unset, 8px)` does.
  test.each<[Style, Style]>([
    [{ padding: '1px clamp(1px, 2vw, 3px) 3px' }, { 'padding-bottom': '3px', 'padding-left': 'clamp(1px, 2vw, 3px)' }],
    [{ border: '1px solid rgba(0, 0, 0, 0.1)' }, { 'border-width': '1px', 'border-color': 'rgba(0, 0, 0, 0.1)' }],
    [{ font: 'italic 600 12px/1.5 a, b' }, { 'font-weight': '600', 'line-height': '1.5', 'font-family': 'a, b' }],
    [{ background: 'linear-gradient(red, blue)' }, { 'background-color': 'transparent' }],
    [
      { top: 'var(--unset)', left: 'var(--unset, var(--also, 8px))' },
      { top: '#4567e8', left: '8px' },
    ],
    [{ 'padding-block': 'env(safe-area-inset-top) 2px' }, { 'padding-top': '0px', 'padding-bottom': '2px' }],
  ])('%o computes to %o', (values, computed) => {
    expect(styleOf([rule('.a', values)])).toMatchObject(computed);
  });

  test('text properties and custom properties are inherited, except where a tag has a default', () => {
    // `top` and `left` are not inherited by themselves. Only `top` reaches the link, because its
    // inline style asks for it with `inherit`.
    const rules = [rule('.outer', { color: 'red', 'font-size': '9px', '--gap': '2px', top: '1px', left: '1px' })];
    const style = styleOf(rules, VIDEO, '<div class="outer"><a id="it" style="top: inherit"></a></div>');
    expect(style).toMatchObject({ color: '#0000ee', 'font-size': '9px', '--gap': '2px', top: '1px' });
    expect(style).not.toHaveProperty('left');
  });
});

test("a cached style gives way to a change in the middle of an ancestor's long inline style", () => {
  // With the filler on both sides, the two style texts have the same length, beginning and end,
  // and differ only in the colour between. A cache that compared just those would return the old
  // colour.
  const filler = `--picture: url(data:image/png;base64,${'A'.repeat(200)})`;
  const engine = new StyleEngine([], VIDEO);
  document.body.innerHTML = PAGE;

  for (const color of ['#111', '#222']) {
    selectElement('.outer').setAttribute('style', `${filler}; color: ${color}; ${filler}`);
    engine.beginStylePass();
    expect(styledBy(engine, selectElement('#it')).text.color).toBe(color);
  }
});

test('a page of any size is styled once, and again only after another page of that size', () => {
  const count = 9000;
  let computed = 0;
  // `adjust` serves as a counter here: it runs for a style that is computed, not for one taken
  // from the cache.
  const engine = new StyleEngine([], { ...VIDEO, adjust: () => void computed++ });

  function pass(tag: string): number {
    const element = document.createElement(tag);
    computed = 0;
    engine.beginStylePass();
    // The index makes each call a separate entry, though the element and its empty declarations
    // are the same throughout.
    for (let index = 0; index < count; index++) engine.style(element, undefined, {}, index);
    return computed;
  }

  // The order matters: each repeated tag costs nothing, and the final `i` pass computes all 9000
  // again because the `b` passes have displaced the earlier styles.
  expect(['i', 'i', 'b', 'b', 'i'].map(pass)).toEqual([count, 0, count, 0, count]);
});
