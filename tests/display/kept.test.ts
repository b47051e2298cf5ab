/** What the exchange clients keep between renders: the rows of a list, and the serialised pieces of the page. */
import { expect, test } from 'vitest';
import type * as elements from '#exchange/clients/shared/elements.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import type * as markup from '#runtime/markup.ts';
import { launchFixture, notes, type PageTools } from './fixture-app.ts';

/** The fixture's globals, and the callback through which a test gives its script an order. */
declare const clientKit: Pick<typeof elements & typeof markup, 'draw' | 'drawAnew' | 'html' | 'rowList'>;
/**
 * Renders in the same turn. The scripts call it at the end of an order, so the test can read the
 * new tree as soon as the order returns.
 */
declare const __viewport: () => void;
type Orders = { __page(order: string): void };

/** Given a seed, makes a few random changes and renders in the same turn. Notes the overlays that are then open. */
function changeAtRandom({ draw, find, note }: PageTools): void {
  // The script reaches the engine as source text, so its helpers and markup have to stand inside
  // it. The row mixes elements whose state lives in attributes, in properties and in text.
  const row = `<div class="row"><span>名 <b>1</b></span><input type="radio" name="side"><textarea>注</textarea>
    <select><option>一</option><option>二</option></select><svg><g></g></svg><img><dialog><i>问</i></dialog></div>`;
  const list = `<section><span>题</span>${row.repeat(14)}</section>`;
  let seed = 0;
  // A multiplicative generator, so a seed always gives the same changes: from 11 the next value is
  // 530981, and a limit of 4 then yields 1. The products stay below 2^53 and are therefore exact.
  // A seed of 0 would remain 0, so the first order has to bring another.
  const random = (limit: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % limit;
  };
  // An empty list gives undefined, because the remainder by 0 is NaN and no item has that index.
  const oneOf = <Item>(items: ArrayLike<Item>) => items[random(items.length)];
  const detached: Element[] = [];
  // About one pick in four looks inside a detached element, if there is one. When nothing matches,
  // a new paragraph outside the page takes the change, so the callers need no check of their own.
  const any = (selector = '*') => {
    const root = (random(4) === 0 && oneOf(detached)) || find('#page');
    return oneOf(root.querySelectorAll<HTMLElement>(selector)) ?? document.createElement('p');
  };
  const put = (node: Node | undefined) => {
    const parent = any('section, div, span');
    // An element cannot be inserted into itself or its own descendants; the DOM would throw.
    // `contains` is also true for the node itself. A parent without children gets the node at its
    // end.
    if (node && !node.contains(parent)) parent.insertBefore(node, oneOf(parent.childNodes) ?? null);
  };
  // Several of these set properties such as `value` and `checked`, which leave the attributes as
  // they were. A renderer that watched attributes alone would keep an outdated piece.
  const changes = [
    () => any().setAttribute('title', String(seed)),
    () => any('[class]').removeAttribute('class'),
    () => any('span, input').toggleAttribute('hidden'),
    () => any('dialog').toggleAttribute('open'),
    () => any().classList.toggle('marked'),
    () => Object.assign(any().style, { width: `${seed}px` }),
    () => Object.assign(any().dataset, { panel: String(seed) }),
    () => Object.assign(any('input, textarea'), { value: String(seed) }),
    () => Object.assign(any('input'), { checked: true }),
    () => Object.assign(any('option'), { selected: true }),
    () => Object.assign(any('img'), { src: '/api/code' }),
    () => Object.assign(any('b, option'), { textContent: random(2) ? '' : String(seed) }),
    () => Object.assign(any('b, span').firstChild ?? {}, { data: String(seed) }),
    () => Object.assign(any('div'), { innerHTML: random(4) ? row : list }),
    () => Object.assign(any('section'), { id: 'receipt-share-qr' }).classList.toggle('ready'),
    () => any('span').insertAdjacentHTML('afterend', '<a>链</a>'),
    () => any('span').firstChild?.remove(),
    () => put(document.createTextNode('字')),
    () => put(any()),
    () => put(detached.pop()),
    () => {
      const element = any('div, span');
      element.remove();
      // Elements taken out stay within reach of `any` and may be put back later, so a kept piece
      // can change while it is outside the page.
      detached.push(element);
    },
  ];
  (globalThis as unknown as Orders).__page = (order) => {
    // A non-empty order is a seed and starts over with a fresh page. An empty one goes on from the
    // present state with one to three more changes.
    if (order) {
      seed = Number(order);
      detached.length = 0;
      draw(`<main>${list}${list}</main>`);
    }
    for (let count = 1 + random(3); count > 0; count--) oneOf(changes)?.();
    __viewport();
    note(document.querySelector('dialog[open]') !== null);
  };
}

test.each([11, 222, 3333])('after any changes, the tree is that of a fresh serialisation (seed %i)', async (seed) => {
  const app = await launchFixture('exchange', changeAtRandom);
  for (let step = 0; step < 120; step++) {
    // Goes through the session directly, as the driver's own call would force a render and hide an
    // outdated piece.
    app.session.call('__page', step === 0 ? String(seed) : '');
    const sent = app.tree;
    // Serialises the page afresh. Any difference from the tree sent before means that something
    // was kept although it had changed.
    app.session.call('__render');
    expect(app.tree, `step ${step}`).toEqual(sent);
    // A positive `modal` in the tree must agree with the script's last note on whether a dialog is
    // open.
    expect('modal' in sent && sent.modal > 0, `step ${step}`).toBe(notes(app).at(-1));
  }
});

/** Draws the orders that it is given, between blanks, and notes each tap. The other rows make the list a long one. */
function drawOrders({ find, note }: PageTools): void {
  const { draw, drawAnew, html, rowList } = clientKit;
  // The attribute holds only the first letter, so `a` and `a2` are the same order with different
  // markup. This is how the tests make a changed row.
  const row = (order: string) => html`<p><button data-order="${order[0]}">${order}</button><input></p>`;
  const filler = Array.from({ length: 200 }, (_, index) => html`<p>${index}</p>`);
  const view = (orders: string[]) =>
    html`<h1>${orders.length}</h1><div id="list">${rowList(orders.map(row))}${rowList(filler)}</div>`;
  let list: Element;
  const commands: Record<string, (words: string[]) => unknown> = {
    draw: (orders) => draw('page', view(orders)),
    anew: (orders) => drawAnew('page', view(orders)),
    // Alters the row behind the back of `rowList`, so that it no longer counts as untouched.
    gate: ([order]) => find(`[data-order="${order}"]`).toggleAttribute('hidden'),
    visit: ([hash]) => history.pushState(null, '', hash),
    panel: ([panel = '']) => find('#page').setAttribute('data-panel', panel),
    crowd: () => find('#list').insertAdjacentHTML('beforeend', '<a></a>'.repeat(900)),
    detach: () => {
      list = find('#list');
      list.remove();
    },
    attach: () => find('#page').append(list),
  };
  // Notes the text of the element that was reached, which tells an old row from the one that
  // replaced it: `a` or `a2`.
  document.addEventListener('click', ({ target }) => note((target as Element).textContent));
  (globalThis as unknown as Orders).__page = (order) => {
    // `draw b a2` becomes the command `draw` with the orders `b` and `a2`.
    const [command = '', ...words] = order.split(' ');
    commands[command]?.(words);
    __viewport();
  };
}

/** Without the driver's forced render after each step, which would renew all that is kept. */
function order(app: AppDriver, ...commands: string[]): void {
  for (const command of commands) app.session.call('__page', command);
}

/**
 * Equal ids before and after a redraw mean that the row was kept and not built again.
 */
const buttonId = (app: AppDriver, name: string) => app.node(`[data-order="${name}"]`).id;

test('a redraw keeps the rows that are the same and untouched, and the page is as if parsed whole', async () => {
  const app = await launchFixture('exchange', drawOrders);
  order(app, 'draw a b c d e');
  const [a, b] = [buttonId(app, 'a'), buttonId(app, 'b')];
  order(app, 'gate c');
  // Index 3 is the input of `d`. Together with the hidden button of `c`, two of the five rows are
  // now touched.
  await app.type({ css: 'input', index: 3 }, '甲');

  // Turns the order round and asks for `a` twice, so equal rows must each get a node. `d` returns
  // with an empty input and `c` with a visible button, as both were built anew, while `a` and `b`
  // keep their ids.
  order(app, 'draw f d c b a a');
  expect(app.texts('h1, button')).toEqual(['6', 'f', 'd', 'c', 'b', 'a', 'a']);
  expect(app.field({ css: 'input', index: 1 }).value).toBe('');
  expect([buttonId(app, 'a'), buttonId(app, 'b')]).toEqual([a, b]);

  // The second command draws the same markup as before, so the page is left alone and `b` stays
  // hidden. `anew` draws regardless and brings it back.
  order(app, 'gate b', 'draw f d c b a a');
  expect(app.has('[data-order="b"]')).toBe(false);
  order(app, 'anew f d c b a a');
  expect(app.has('[data-order="b"]')).toBe(true);
});

// A row gives the commands between reading the id and the tap, and the texts then noted. The old
// id of a replaced row leads to its successor, so `a` reaches `a2`. A change of address ends this
// for rows replaced before it, but not for a row still kept at that time. The crowd adds 900 links
// five times, which makes the 4,500.
test.each([
  ['a kept row', ['draw b a'], ['a']],
  ['a changed row', ['draw b a2'], ['a2']],
  ['a row that is gone', ['draw c b'], []],
  ['a row that was kept through a change of address', ['visit #next', 'draw a2 b'], ['a2']],
  ['a row that was kept through a change of panel', ['panel other', 'draw a2 b'], ['a2']],
  [
    'a row that was kept while 4,500 links came and went',
    [...Array(5).fill(['anew a b', 'crowd']).flat(), 'draw a2'],
    ['a2'],
  ],
  ['a row that was replaced before a change of address', ['draw a2 b', 'visit #next'], []],
  ['a row that was taken out and put back', ['draw a b a', 'detach', 'attach'], ['a']],
])('a tap on the button of %s', async (_, commands, reached) => {
  const app = await launchFixture('exchange', drawOrders);
  order(app, 'draw a b');
  // Read before the commands, so the tap comes from a tree that is already out of date, as when a
  // finger is quicker than the next render.
  const id = buttonId(app, 'a');
  order(app, ...commands);
  await app.call('__event', id, 'click');
  expect(notes(app)).toEqual(reached);
});

test('a list that was drawn by its id is freed with the view around it', async () => {
  const app = await launchFixture('exchange', () => {
    const { draw, html, rowList } = clientKit;
    (globalThis as unknown as Orders).__page = (command) => {
      // Any order but `open` passes `false`, which leaves the page without the list's container.
      draw('page', command === 'open' && html`<div id="list"></div>`);
      if (command === 'open') draw('list', rowList(Array.from({ length: 500 }, (_, index) => html`<p>${index}</p>`)));
      __viewport();
    };
  });
  const emptyHeap = app.session.heapSize();
  order(app, 'open');
  await app.advance(1);
  const shown = app.session.heapSize() - emptyHeap;
  order(app, 'leave');
  await app.advance(1);
  // The heap need not return exactly to its start, so less than half of what the list took may
  // remain. If it took 400 KB, fewer than 200 KB may be left.
  expect(app.session.heapSize() - emptyHeap).toBeLessThan(shown / 2);
});
