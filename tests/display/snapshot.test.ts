/*
 * Launches a small fixture page for each test and checks the traffic between page and host in both
 * directions. A setup function draws markup and adds listeners; the test then drives the app
 * through clicks, fills, raw bridge calls or advanced time. Results are read from three places:
 * the tree last rendered, the messages the host was sent, and the notes that the page's own script
 * left. Because a redraw replaces elements, an id taken from the tree may be stale by the time it
 * is used, and several tests depend on exactly that.
 */
import { expect, test } from 'vitest';
import { launchFixture, notes } from './fixture-app.ts';

test('sends what is visible, with texts whole and white space folded', async () => {
  const app = await launchFixture('exchange', ({ draw, find, note }) => {
    // The five 藏 elements are hidden in five ways: by attribute, by inline style, as a closed
    // dialog, and two by their class alone.
    draw(`
      <p>  甲 &amp;\n\t乙 </p><!-- 注 --><textarea>a &lt; b</textarea>
      <select><option value="1">一</option><option value="2" selected disabled>二</option></select>
      <i hidden>藏</i><i style="display: none">藏</i><dialog>藏</dialog><i class="panel">藏</i><i class="toast">藏</i>
      <div hidden><i class="toast show">已保存</i></div>
      <svg viewBox="0 0 1 1"><linearGradient id="chart-area"/></svg>
      <img id="code" src="/api/code"><img id="lost" src="/api/lost">`);
    find('#code').onload = () => note('loaded');
    find('#lost').onerror = () => note('failed');
  });

  // Arrays compare by position, so this pins the exact set and order of the keys; the looser match
  // on the next line would let an extra key through.
  expect(Object.keys(app.tree)).toEqual(['role', 'sequence', 'fontSize', 'toast', 'root', 'modal', 'hash']);
  // The toast is read although its parent is hidden, so its text travels in a key of its own and
  // not as a child of the page.
  expect(app.tree).toMatchObject({ role: 'admin', fontSize: 'comfortable', toast: '已保存', modal: 0, hash: '' });
  // A match on an array still demands equal length, so these six entries also prove that the
  // comment and the hidden elements add no child. The paragraph's line break and tab fold into one
  // space and its outer spaces go, while the disabled option still supplies the select's value.
  expect(app.node('#page').children).toMatchObject([
    { tag: 'p', children: ['甲 & 乙'] },
    { tag: 'textarea', value: 'a < b', checked: false },
    { value: '2', options: [{ label: '一', value: '1', disabled: false }, { disabled: true }] },
    { svg: expect.stringMatching(/^<svg viewBox="0 0 1 1"><linearGradient .*<style>\.chart-grid.*<\/style><\/svg>$/) },
    { tag: 'svg', svg: '<svg>码</svg>' },
    { tag: 'svg', svg: '' },
  ]);
  // Sorted because the order in which the two images finish is not part of the check.
  expect(notes(app).sort()).toEqual(['failed', 'loaded']);
});

test('notices every kind of change that a timer makes, and sends nothing otherwise', async () => {
  const app = await launchFixture('exchange', ({ draw, find }) => {
    draw('<input id="text"><input id="tick" type="checkbox"><textarea></textarea>');
    // Setting value or checked as a property leaves the markup's attributes untouched, so watching
    // attributes alone would miss the first three changes. The second width checks that an altered
    // inline style is noticed as well as a new one.
    const changes = [
      () => Object.assign(find('#text'), { value: '值' }),
      () => Object.assign(find('textarea'), { value: '值' }),
      () => Object.assign(find('#tick'), { checked: true }),
      () => Object.assign(find('#text').style, { width: '1px' }),
      () => Object.assign(find('#text').style, { width: '2px' }),
      () => Object.assign(document.documentElement.dataset, { fontSize: 'large' }),
      () => history.pushState(null, '', '#next'),
    ];
    // One change a second, from 1 s to 7 s, keeps the changes from being merged into a shared
    // render.
    for (const [index, change] of changes.entries()) setTimeout(change, 1000 * (index + 1));
  });

  await app.advance(20_000);
  // One render at launch and seven for the changes make 8. The 13 s left after the last change
  // would push the count higher if idle ticks sent anything.
  expect(app.renders).toBe(8);
  expect(app.tree).toMatchObject({ fontSize: 'large', hash: '#next' });
});

test('an idle tick does not look at the page', async () => {
  const app = await launchFixture('exchange', ({ note }) => {
    // The body is fetched before the getter is replaced; reading document.body inside the getter
    // would call the getter again without end.
    const { body } = document;
    Object.defineProperty(document, 'body', {
      get() {
        note('looked');
        return body;
      },
    });
  });
  // Looks noted during the launch would otherwise remain in the list that is expected to be empty.
  app.host.forget();

  await app.advance(1200);
  expect(notes(app)).toEqual([]);
  // A forced render has to trip the getter, which proves that the empty list above came from
  // idleness and not from a getter that never fires.
  await app.call('__render');
  expect(notes(app)).toContain('looked');
});

test('a tap that crosses a redraw reaches the one successor of its button, or nothing', async () => {
  const app = await launchFixture('exchange', ({ draw, note }) => {
    // The two 撤 buttons agree in text and data-order and differ by their section, whereas the
    // twins have nothing to tell them apart.
    const redraw = () =>
      draw(`
        <section data-panel="a"><button data-order="1">撤</button><button class="twin">双</button>
          <button class="twin">双</button><button id="leave">走</button></section>
        <section data-panel="b"><button data-order="1">撤</button></section>`);
    // The listener sits on the document, so it outlives the redraw that follows each click.
    document.addEventListener('click', ({ target }) => {
      const button = target as HTMLElement;
      if (button.id === 'leave') history.pushState(null, '', '#away');
      else note(`${button.parentElement?.dataset.panel} ${button.textContent}`);
      redraw();
    });
    redraw();
  });
  // Both ids belong to the first drawing. The click on the button in section a redraws the page,
  // so they are already stale when the events below use them.
  const order = app.node('[data-panel=b] button').id;
  const twin = app.node('.twin').id;

  await app.click('[data-panel=a] button');
  await app.call('__event', order, 'click');
  await app.call('__event', twin, 'click');
  await app.click('#leave');
  // The same stale id that reached section b before now reaches nothing, because the click on 走
  // changed the address in between. The twin's id also leaves no note, as two buttons could
  // equally be its successor.
  await app.call('__event', order, 'click');
  expect(notes(app)).toEqual(['a 撤', 'b 撤']);
});

test('a form is submitted once its controls are valid', async () => {
  const app = await launchFixture('exchange', ({ draw, note }) => {
    draw(`<form>
      <input name="name" required><input name="count" type="number" min="1" max="9"><input name="off" disabled required>
      <input id="buy" name="side" type="radio" value="买" required checked>
      <input id="sell" name="side" type="radio" value="卖" required>
      <select name="unit"><option value="a">件</option><option value="b">箱</option></select>
      <button type="button">取消</button><button>提交</button></form>`);
    document.addEventListener('submit', async (event) => {
      // The form is read a microtask later, after the dispatch may have ended, so its target and
      // values must still be there.
      await null;
      note([...new FormData(event.target as HTMLFormElement)].join(' '));
    });
  });

  await app.click('提交');
  await app.fill('name', '甲');
  await app.fill('count', '10');
  await app.click('提交');
  // Each refused attempt focuses the first control that fails: the empty name, then the count,
  // since 10 exceeds the maximum of 9. The disabled control is required and empty, yet blocks
  // nothing.
  expect(app.host.sent('focus')).toEqual([{ id: app.field('name').id }, { id: app.field('count').id }]);
  expect(app.host.sent('notice')).toEqual(Array(2).fill({ text: '请检查必填项和输入范围' }));

  await app.fill('count', '9');
  await app.check('#sell');
  await app.fill('unit', '箱');
  await app.click('取消');
  await app.click('提交');
  // A single entry shows that 取消, a plain button, did not submit. The disabled control is left
  // out, 卖 has replaced the preselected 买, and the unit chosen by its label 箱 is sent as its value
  // b.
  expect(notes(app)).toEqual(['name,甲 count,9 side,卖 unit,b']);
});

test('back closes the active modal, then goes back in history, then is left to the host', async () => {
  const app = await launchFixture(
    'exchange',
    ({ draw, find, note }) => {
      draw('<dialog id="ask"><button id="ask-close">×</button></dialog>');
      const dialog = find<HTMLDialogElement>('#ask');
      find('#ask-close').addEventListener('click', () => dialog.close());
      addEventListener('popstate', () => note(location.pathname + location.hash));
      // Pushing a state fires no popstate, so the one note expected below can come only from going
      // back.
      history.pushState(null, '', '#detail');
      dialog.showModal();
    },
    { config: { hash: '#list' } },
  );
  expect(app.tree).toMatchObject({ modal: app.node('#ask').id, hash: '#detail' });

  // The array's awaits run in order: the first call closes the dialog, the second returns from
  // #detail to #list, and the third finds nothing left and answers false.
  expect([await app.back(), await app.back(), await app.back()]).toEqual([true, true, false]);
  expect(app.tree).toMatchObject({ modal: 0, hash: '#list' });
  expect(notes(app)).toEqual(['/apps/exchange/admin/#list']);
});

test('links go to the host: a blob as a download under its own name, from outside the document too', async () => {
  const app = await launchFixture('exchange', ({ draw }) => {
    draw('<a href="/帮助?a=%25">帮助</a>');
    const href = URL.createObjectURL(new Blob(['a,b'], { type: 'text/csv' }));
    // The link is never inserted into the document, so a listener on the document would not see
    // its click. The bare % in the name is not a valid escape, so decoding the name would fail.
    Object.assign(document.createElement('a'), { href, download: '成交 100%.csv' }).click();
  });

  await app.click('帮助');
  expect(app.host.sent('download')).toEqual([{ name: '成交 100%.csv', mime: 'text/csv', data: btoa('a,b') }]);
  expect(app.host.sent('navigate')).toEqual([{ url: '/帮助?a=%25' }]);
});

test('a tree crosses the bridge as ASCII, and every character arrives', async () => {
  const app = await launchFixture('exchange', ({ draw, find, note }) => {
    const { NativeHost: host } = globalThis as unknown as { NativeHost: { call(name: string, json: string): string } };
    const { call } = host;
    // The host's call is wrapped before anything is drawn, so renders of this markup pass the test
    // for printable ASCII, from space to tilde.
    host.call = (name, json) => {
      if (name === 'render') note(/^[ -~]*$/.test(json));
      return call(name, json);
    };
    draw('<p title="¥">é\\中 😀</p><input id="half"><i class="toast show">已保存</i>');
    // This is the first half of a surrogate pair without its second. UTF-8 cannot carry it, so it
    // arrives intact only as an escape.
    find('#half').value = '半\ud83d';
  });

  // The set makes the number of renders irrelevant, yet still fails if no render was noted at all.
  expect(new Set(notes(app))).toEqual(new Set([true]));
  expect([app.text('p[title="¥"]'), app.field('#half').value]).toEqual(['é\\中 😀', '半\ud83d']);
  expect(app.tree).toMatchObject({ toast: '已保存' });
});

test('redrawn markup is freed, with its listeners', async () => {
  const app = await launchFixture('exchange', ({ draw, find }) => {
    setInterval(() => {
      draw(`<div>${'<p class="row">行</p>'.repeat(100)}</div>`);
      const list = find('#page > div');
      // The listener refers to the element it is attached to, a cycle that reference counting
      // alone would not free.
      list.addEventListener('click', () => list.dataset.seen);
    }, 1000);
  });

  await app.advance(100_000);
  // Measured after 100 redraws, when caches have settled. Were old markup kept, the 300 further
  // redraws would add about three times as much again.
  const warm = app.session.heapSize();
  await app.advance(300_000);
  expect(app.session.heapSize()).toBeLessThan(warm * 2);
});

test("the host's own probes find elements by selector, and a tick may arrive as a change or as a click", async () => {
  const app = await launchFixture('exchange', ({ draw, find, note }) => {
    draw('<input id="name"><input id="tick" type="checkbox">');
    for (const type of ['click', 'input', 'change']) {
      find('#tick').addEventListener(type, () => note(`${type} ${find('#tick').checked}`));
    }
  });
  const { id } = app.field('#tick');
  // Either event from the host plays the full sequence of click, input and change, and the
  // listeners already see the new state during the click.
  await app.call('__event', id, 'change', { checked: true });
  await app.call('__event', id, 'click', { checked: false });
  expect(notes(app).join()).toBe('click true,input true,change true,click false,input false,click false');

  await app.call('__select', '#name', 'input', '甲');
  expect(app.field('#name').value).toBe('甲');
  expect(await app.call('__inspect')).toMatchObject({
    tree: Object(app.tree).root,
    html: expect.stringContaining('甲'),
  });
  // A selector without a match must reject, so that a probe cannot pass by doing nothing.
  await expect(app.call('__select', '#none')).rejects.toThrow('Missing selector #none');
});
