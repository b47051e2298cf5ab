/*
 * Pins down how `html`, `joinMarkup` and `rowList` turn values into text: what is escaped, what is
 * kept and what writes nothing.
 */
import { expect, test } from 'vitest';
import { html, joinMarkup, rowList } from './markup.ts';

test('values are escaped once, in text and in attributes, however deep they are nested', () => {
  const name = `<b>"A" & 'B'</b>`;
  const escaped = '&lt;b&gt;&quot;A&quot; &amp; &#39;B&#39;&lt;/b&gt;';
  const rows = [name, 0].map((value) => html`<li title="${value}">${value}</li>`);

  expect(String(html`<ul>${rows}</ul>`)).toBe(`<ul><li title="${escaped}">${escaped}</li><li title="0">0</li></ul>`);
  // The string is escaped, while the row and the separator are markup already and stay as they
  // are.
  expect(String(joinMarkup([name, html`<hr>`], html`<br>`))).toBe(`${escaped}<br><hr>`);
});

test('lists of rows read like any other markup, wherever they stand', () => {
  const items = (...names: string[]) => rowList(names.map((name) => html`<i>${name}</i>`));
  // A text that spells the list mark must come out escaped, not be taken for a list.
  const nested = rowList([html`<p>${items('<row-list></row-list>')}</p>`]);

  // `$&` would be expanded if rows were inserted as a replacement pattern, and the empty list must
  // not shift the lists after it.
  expect(String(html`${items('a', '$&')}-${items()}-${joinMarkup([nested, items('b')], '|')}`)).toBe(
    '<i>a</i><i>$&amp;</i>--<p><i>&lt;row-list&gt;&lt;/row-list&gt;</i></p>|<i>b</i>',
  );
});

test('a boolean writes nothing unless it is a whole attribute value', () => {
  const on = false;
  expect(String(html`<a aria-pressed="${on}" class="tab ${on && 'active'}" ${on && 'hidden'}>${null}</a>`)).toBe(
    '<a aria-pressed="false" class="tab " ></a>',
  );
});
