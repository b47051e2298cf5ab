/*
 * Checks that the preview carries typing, the caret, files, questions, turning and going back
 * between the phone in the browser and the app, whose output reaches the page as a stream of
 * events. Many of the tests put a small fixture app in the place of a product: openFixture builds
 * it, and its callback draws the view and reacts to it. The test then acts on the screen and reads
 * what came back. The last tests ask the server directly or use the trade app itself.
 */
import { once } from 'node:events';
import { cpSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { get } from 'node:http';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { APPS } from '#launcher/apps.ts';
import { browserTest } from '#launcher/testing/chromium.ts';
import { openInPreview, servePreview } from '#launcher/testing/preview.ts';
import { temporaryFolder } from '#launcher/testing/temporary-folder.ts';
import { fixtureApp, type PageTools } from '../display/fixture-app.ts';

/**
 * Declared for the type check alone. The fixture callback that calls it runs inside the app, where
 * the host provides it.
 */
declare const NativeHost: { call(operation: string, argumentsJson: string): string };

/** Opens a fixture app in the place of a product. */
async function openFixture(page: Page, name: 'admin' | 'video', script: (tools: PageTools) => unknown) {
  const { scripts, assetsFolder } = await fixtureApp(APPS[name].kind, script);
  const build = temporaryFolder();
  cpSync(assetsFolder, join(build, 'assets'), { recursive: true });
  mkdirSync(join(build, 'scripts'));
  // The app loads its scripts by their listed names, so each of them has to exist. The first gets
  // the whole fixture and the others stay empty.
  for (const [index, file] of APPS[name].scripts.entries()) {
    writeFileSync(join(build, 'scripts', file), index === 0 ? scripts.map(({ source }) => source).join('\n') : '');
  }
  return openInPreview(page, name, build);
}

browserTest('typing, choosing, going back and downloading reach an exchange client', async (page) => {
  const { screen, act } = await openFixture(page, 'admin', ({ draw, find }) => {
    draw(`<input id="note"><select><option value="a">甲</option><option value="b">乙</option></select>
      <label><input id="tick" type="checkbox">勾选</label><p></p><button id="open"><b>打开</b></button>
      <dialog><button id="save">导出</button><button class="dialog-close">关闭</button></dialog>`);
    const state = () => `${find('#note').value}|${find('select').value}|${find('#tick').checked}`;
    // Renders keep coming while the user types.
    setInterval(() => find('p').replaceChildren(`${state()} ${Date.now()}`), 10);
    find('#open').addEventListener('click', () => find<HTMLDialogElement>('dialog').showModal());
    find('.dialog-close').addEventListener('click', () => find<HTMLDialogElement>('dialog').close());
    find('#save').addEventListener('click', () => {
      const href = URL.createObjectURL(new Blob([state()]));
      Object.assign(document.createElement('a'), { href, download: '状态.txt' }).click();
    });
  });

  await act(screen.locator('#note').pressSequentially('first third'));
  // Goes back 5 places, one for each letter of third, so the next text is put in before that word.
  for (const _ of 'third') await act(page.keyboard.press('ArrowLeft'));
  await act(page.keyboard.type('第二 second '));
  await act(screen.locator('select').selectOption('b'));
  await act(screen.getByText('勾选').click());
  await act(screen.getByText('打开').click());

  const [download] = await Promise.all([page.waitForEvent('download'), act(screen.getByText('导出').click())]);
  // Chinese and Latin text have arrived in order and at the caret, although the view was redrawn
  // every 10 ms during the typing.
  expect(readFileSync(await download.path(), 'utf8')).toBe('first 第二 second third|b|true');

  // The first press closes the dialog and the second leaves the app for the launcher.
  await act(page.click('#back'));
  await screen.locator('dialog').waitFor({ state: 'detached' });
  await act(page.click('#back'));
  await page.getByText('IXU 启动器').waitFor();
});

browserTest('the caret stays where the user has put it', async (page) => {
  const { screen, act } = await openFixture(page, 'video', ({ draw, find }) => {
    draw('<textarea></textarea><button type="button">标记</button><input>');
    const text = find('textarea');
    find('button').addEventListener('click', () => {
      // Reads the caret as the app knows it, so the mark lands between the two characters only if
      // the arrow key in the browser has reached the app.
      const caret = text.selectionStart ?? 0;
      text.value = `${text.value.slice(0, caret)}|${text.value.slice(caret)}`;
    });
    const capitals = find('input');
    // Writes the value anew on each input, which in a browser would send the caret to the end.
    capitals.addEventListener('input', () => {
      capitals.value = capitals.value.toUpperCase();
    });
  });
  await act(screen.locator('textarea').pressSequentially('前后'));
  await act(page.keyboard.press('ArrowLeft'));
  await act(screen.getByText('标记').click());
  await expect.poll(() => screen.locator('textarea').inputValue()).toBe('前|后');

  await act(screen.locator('input').pressSequentially('ad'));
  // From AD with the caret before D, b gives ABD and c gives ABCD. A caret thrown to the end after
  // b would give ABDC.
  for (const key of ['ArrowLeft', 'b', 'c']) await act(page.keyboard.press(key));
  // Polled, because the app's capitals come back some time after the key press.
  await expect.poll(() => screen.locator('input').inputValue()).toBe('ABCD');
});

browserTest('what is typed after a text that the app has proposed follows it', async (page) => {
  const { screen, act } = await openFixture(page, 'video', ({ draw, find }) => {
    draw('<button type="button">建议</button><textarea></textarea><input>');
    find('button').addEventListener('click', () => {
      find('textarea').value = '问题';
      find('textarea').focus();
    });
    // The value is set while the field is receiving the focus, and the caret must still end up
    // behind it.
    find('input').addEventListener('focus', () => {
      find('input').value = '备注';
    });
  });
  await act(screen.getByText('建议').click());
  await act(page.keyboard.type('？'));
  await act(screen.locator('input').click());
  await act(page.keyboard.type('！'));
  expect(await screen.locator('textarea').inputValue()).toBe('问题？');
  expect(await screen.locator('input').inputValue()).toBe('备注！');
});

browserTest('a phone that is turned before its app has connected tells the app its size', async (page) => {
  // Holds back the app's connection until the phone has been turned. The request was made with the
  // former size, so the app can learn the new one only from a later message.
  await page.route('**/run/*', async (route) => {
    await page.evaluate(() => {
      // Listens before the click, so the resize cannot be missed.
      const resized = new Promise((resolve) => frames[0]?.addEventListener('resize', resolve));
      document.querySelector<HTMLElement>('#rotate')?.click();
      return resized;
    });
    await route.continue();
  });
  const { screen } = await openFixture(page, 'video', ({ draw, find }) => {
    draw('<p></p>');
    // Writes on a resize alone. If the app were not told, the paragraph would stay empty.
    addEventListener('resize', () => find('p').replaceChildren(`${innerWidth} × ${innerHeight}`));
  });
  expect(await screen.locator('p').textContent()).toBe('720 × 360');
});

browserTest('the job indicator is dragged with a mouse', async (page) => {
  const { screen, act } = await openFixture(page, 'video', ({ draw, find }) => {
    draw('<a id="videoBackgroundIndicator" href="#history">任务</a><p></p>');
    // A browser that starts its own dragging of the link ends the pointer's stream with
    // pointercancel. The test waits for pointerup, which means the app had the drag to its end.
    for (const type of ['pointerup', 'pointercancel']) {
      find('a').addEventListener(type, () => find('p').replaceChildren(type));
    }
  });
  await screen.getByText('任务').hover();
  await page.mouse.down();
  await page.mouse.move(300, 300, { steps: 5 });
  await act(page.mouse.up());
  await screen.getByText('pointerup').waitFor();
});

browserTest('a dialog that takes the place of a scrolled one is shown from its top', async (page) => {
  const { screen, act } = await openFixture(page, 'video', ({ draw, find }) => {
    const dialog = (
      title: string,
    ) => `<section role="dialog" aria-labelledby="${title}" style="height:99px;overflow:auto">
      <h2 id="${title}">${title}</h2><p style="height:900px"></p><button type="button">下一步</button></section>`;
    draw(dialog('first'));
    // The second dialog has the same structure as the first, so an update could reuse the element
    // along with its scroll position.
    find('button').addEventListener('click', () => draw(dialog('second')));
  });
  // The button lies below a paragraph of 900px in a box of 99px, so clicking it scrolls the first
  // dialog down.
  await act(screen.getByText('下一步').click());
  await screen.getByText('second').waitFor();
  expect(await screen.locator('section').evaluate((dialog) => dialog.scrollTop)).toBe(0);
});

browserTest('a question from before a restart is taken back', async (page) => {
  const { screen, act } = await openFixture(page, 'video', ({ draw, find }) => {
    draw('<button type="button">换人</button>');
    find('button').addEventListener('click', () => void NativeHost.call('accountChanged', '{}'));
  });
  await act(screen.getByText('换人').click());
  await page.getByText('账户已变更').waitFor();
  await page.click('#restart');
  // The question belongs to the run that asked it, so a restart has to remove it without an
  // answer.
  await page.getByText('账户已变更').waitFor({ state: 'hidden' });
});

browserTest('a picked file and a confirmation reach the video client', async (page) => {
  const { screen, act } = await openFixture(page, 'video', ({ draw, find }) => {
    draw('<label>上传<input type="file"></label><p></p>');
    find('input').addEventListener('change', () => {
      const reader = new FileReader();
      // The paragraph is filled only after confirm has returned, so the text proves both the file
      // and the answer.
      reader.onload = () => find('p').replaceChildren(`${reader.result} ${confirm('保留吗？')}`);
      reader.readAsDataURL(find('input').files?.[0] as File);
    });
  });
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), act(screen.getByText('上传').click())]);
  await act(chooser.setFiles({ name: 'a.png', mimeType: 'image/png', buffer: Buffer.from([1, 2, 3]) }));
  await act(page.getByText('确定').click());
  // The bytes 1, 2, 3 are AQID in base64, and true is the answer given by 确定.
  await screen.getByText('data:image/png;base64,AQID true').waitFor();
});

browserTest('nothing in a tree runs as script', async (page) => {
  const { screen, act } = await openFixture(page, 'admin', ({ draw }) => {
    // Tries event attributes, a nested document, an SVG script and javascript: addresses. Any that
    // ran would set top.ran.
    draw(`<img src="x" onerror="top.ran = 1"><iframe srcdoc="<script>top.ran = 1</script>"></iframe>
      <svg onload="top.ran = 1"><script>top.ran = 1</script><a href="javascript:top.ran = 1"></a></svg>
      <a href="javascript:top.ran = 1" onclick="top.ran = 1">链接</a>`);
  });
  await act(screen.getByText('链接').click());
  // The tapped link is treated as an address outside the app, and the check below makes sure that
  // it is not offered for the browser either.
  await page.getByText('这个地址不在小程序里').waitFor();
  expect(await screen.locator('body').innerHTML()).not.toContain('top.ran');
  expect(await page.getByText('在浏览器中打开').count()).toBe(0);
});

// A plain request is answered. A foreign host, a foreign origin or a cross-site mark is each
// enough for a 403.
test.each([
  [{}, 200],
  [{ host: 'attacker.example' }, 403],
  [{ origin: 'http://attacker.example' }, 403],
  [{ 'sec-fetch-site': 'cross-site' }, 403],
])('a request with %o is answered %i', async (headers, status) => {
  const address = `${await servePreview()}/phone/admin`;
  expect(
    await new Promise((resolve) => get(address, { headers }, (answer) => resolve(answer.resume().statusCode))),
  ).toBe(status);
});

test('front ends that are opened together on a new database all start', async () => {
  const address = await servePreview();
  // Collects the error events of a start up to the first answered event. The stream stays open
  // after that, so it is destroyed here; otherwise the connection would linger.
  async function errorsOfStart(name: string): Promise<string[]> {
    const [stream] = await once(get(`${address}/run/${name}?width=360&height=720`), 'response');
    const errors: string[] = [];
    for await (const line of createInterface(stream)) {
      if (line.startsWith('data: {"type":"error"')) errors.push(line);
      if (line.startsWith('data: {"type":"answered"')) break;
    }
    stream.destroy();
    return errors;
  }
  // The three starts overlap, so they meet while the database is still being set up.
  expect(await Promise.all(['trade', 'admin', 'leader'].map(errorsOfStart))).toEqual([[], [], []]);
});

browserTest('a receipt that replaces a scrolled sheet is shown from its top', async (page) => {
  const { screen, act } = await openInPreview(page, 'trade');
  const body = screen.locator('#sheet-body');
  await act(screen.locator('[data-nav="asset"]').click());
  await act(screen.locator('[data-position-detail="wuhu1"]').click());
  // Scrolls the sheet that the receipt will replace. Both use the same body element, which would
  // keep the 350 if nothing reset it.
  await body.evaluate((element) => element.scrollTo(0, 350));
  await act(body.locator('[data-trade-receipt]').first().click());
  await screen.getByText('成交账本校验通过').waitFor();
  expect(await body.evaluate((element) => element.scrollTop)).toBe(0);
});
