/*
 * Fixes the exact HTML that `renderChatMarkdown` gives for chosen inputs, and then tests general
 * promises: deep nesting works, and input cannot add markup of its own. The expected strings
 * include attributes and their order, so a harmless change of markup fails here too.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { renderChatMarkdown } from './markdown.ts';

const link = (href: string, label: string) =>
  `<a href="${href}" target="_blank" rel="noopener noreferrer">${label}</a>`;

// Several rows pin limits of the syntax: seven hash marks are no heading, a fence followed by two
// words is plain text, and a divider cell needs three hyphens. A link's target ends at the first
// closing bracket, so the `javascript:` row keeps its label and one leftover bracket.
test.each([
  [' \n\u3000\n', ''],
  ['a\r\nb\rc\n===', '<p>a<br />b<br />c<br />===</p>'],
  ['a\n---\n***\n* * *', '<p>a</p><hr /><hr /><ul><li><em> </em></li></ul>'],
  ['## C# and F# \n####### x\n#y', '<h2>C# and F</h2><p>####### x<br />#y</p>'],
  ['- a\n  + b\n\n1. c\n2024) d\n* e', '<ul><li>a</li><li>b</li></ul><ol><li>c</li><li>d</li></ol><ul><li>e</li></ul>'],
  ['> a\n>> b\nc', '<blockquote><p>a</p><blockquote><p>b</p></blockquote></blockquote><p>c</p>'],
  ['```js\n<a>\n```x\n', '<pre class="chat-markdown-code"><code class="language-js">&lt;a&gt;\n```x\n</code></pre>'],
  ['> ```\n> *a*\nb', '<blockquote><pre class="chat-markdown-code"><code>*a*</code></pre></blockquote><p>b</p>'],
  ['```js x\ny', '<p>```js x<br />y</p>'],
  ['a|b\n:--|---', '<p>a|b<br />:--|---</p>'],
  [`<b c="d">&'`, '<p>&lt;b c=&quot;d&quot;&gt;&amp;&#39;</p>'],
  ['**a `*b*`** ~~c~~ d_e_f', '<p><strong>a <code>*b*</code></strong> <del>c</del> d<em>e</em>f</p>'],
  ['![*a* `b`](HTTPS://X.example/a_b_c)', `<p>!${link('https://x.example/a_b_c', '<em>a</em> `b`')}</p>`],
  ['[*a*](javascript:alert(1)) [b](ftp://x)', '<p>*a*) b</p>'],
  ['`$& \uE0001\uE001` `b` \uE0007\uE001', '<p><code>$&amp; \uE0001\uE001</code> <code>b</code> </p>'],
])('%j', (markdown, html) => {
  expect(renderChatMarkdown(markdown)).toBe(html);
});

test('a table has as many columns as its header, and ends at a line without a bar', () => {
  const row = (tag: string, first: string, second: string) =>
    `<tr><${tag} style="text-align:center">${first}</${tag}><${tag} style="text-align:right">${second}</${tag}></tr>`;
  // With two headers, the third cell of `1|2|3` is dropped and the row `|4|` gets an empty second
  // cell.
  expect(renderChatMarkdown('x\n| a | b |\n|:---:|---:|\n1|2|3\n|4|\ny')).toBe(
    '<p>x</p><div class="chat-markdown-table" role="region" aria-label="数据表格" tabindex="0"><table>' +
      `<thead>${row('th', 'a', 'b')}</thead><tbody>${row('td', '1', '2')}${row('td', '4', '')}</tbody>` +
      '</table></div><p>y</p>',
  );
});

// One function call per level could exhaust the call stack at this depth.
test('quotes nest to any depth', () => {
  const depth = 20_000;
  expect(renderChatMarkdown(`${'>'.repeat(depth)}a`)).toBe(
    `${'<blockquote>'.repeat(depth)}<p>a</p>${'</blockquote>'.repeat(depth)}`,
  );
});

// Joins the pieces at random, so that quotes, fences, tables and links are cut off in unforeseen
// places.
test('no input brings markup of its own', () => {
  const pieces = [
    '<img>',
    '" onx="',
    '`',
    '```',
    '\n',
    '> ',
    '|',
    '---',
    '*',
    '[a](',
    'https://x/',
    'javascript:',
    ')',
  ];
  fc.assert(
    fc.property(fc.array(fc.constantFrom(...pieces), { size: 'medium' }), (chosen) => {
      // Looks for an unescaped tag, a quote that breaks out of an attribute, and a link to
      // anything but `https:`, the one web scheme among the pieces.
      expect(renderChatMarkdown(chosen.join(''))).not.toMatch(/<img|" onx=|href="(?!https:)/);
    }),
  );
});
