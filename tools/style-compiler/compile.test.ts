/*
 * Checks the rule table made from small style sheets, the specificity numbers, and the selectors
 * and at-rules that are refused. The sheets are written to a temporary folder because the compiler
 * reads files and resolves imports by path.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '#launcher/testing/temporary-folder.ts';
import { compileStyleSheet } from './compile.ts';
import { specificity } from './selector.ts';

/**
 * base.css is written even when empty, but counts only if the sheet imports it.
 */
function compile(css: string, imported = '') {
  const folder = temporaryFolder();
  writeFileSync(join(folder, 'index.css'), css);
  writeFileSync(join(folder, 'base.css'), imported);
  return compileStyleSheet(join(folder, 'index.css'));
}

test('writes a rule for each selector, condition and importance, in the order of the sheets', () => {
  const css = `
    @import "./base.css";
    @media (orientation: landscape) {
      @media (max-width: 900px) { .a, b { color: var(\n  --ink\n); top: 0 !important } }
    }`;
  const condition = { media: '(max-width: 900px)', client: 'landscape' };

  // margin-top follows its shorthand and so opens a second block for p, while font can share that
  // block.
  expect(compile(css, 'p { margin: 0; margin-top: 1px; font: 12px / 1.5 serif }')).toEqual([
    { selector: 'p', media: '', spec: 1, values: { margin: '0' } },
    { selector: 'p', media: '', spec: 1, values: { 'margin-top': '1px', font: '12px/1.5 serif' } },
    { selector: '.a', ...condition, spec: 10, values: { color: 'var(--ink)' } },
    { selector: '.a', ...condition, spec: 1_000_010, values: { top: '0' } },
    { selector: 'b', ...condition, spec: 1, values: { color: 'var(--ink)' } },
    { selector: 'b', ...condition, spec: 1_000_001, values: { top: '0' } },
  ]);
});

test.each([
  ['html *', 1],
  ['[data-app-id="quelm"] #app .tabs button.active', 131],
  ['a[href="#a.b"] > .c:has(p.d):nth-child(2n)', 51],
])('the specificity of %s is %i', (selector, expected) => {
  expect(specificity(selector)).toBe(expected);
});

test.each([
  'button:not(.a) { top: 0 }',
  '.a:has(> b) { top: 0 }',
  '.a + .b { top: 0 }',
  '.a:last-child { top: 0 }',
  '.a:hover { top: 0 }',
  '.a::before { top: 0 }',
  '.a { .b { top: 0 } }',
  '@media print { .a { top: 0 } }',
  '@keyframes spin { to { top: 0 } }',
])('refuses %s, which the engine would get wrong, and says where', (css) => {
  expect(() => compile(`\n${css}`)).toThrow(/index\.css:2/);
});
