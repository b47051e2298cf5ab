/*
 * Checks the video client's side of the bridge: styled records, addresses, files, media state and
 * a detail panel that must outlive redraws. The setup functions build a page, the driver plays the
 * host, and the assertions compare the styled tree with the messages sent. A recurring theme is
 * who owns a piece of state: file bytes and playback progress belong to the host, while the page's
 * script holds handles and issues commands.
 */
import { expect, test } from 'vitest';
import type { StyledTree } from '#runtime/trees.ts';
import { launchFixture, notes } from './fixture-app.ts';

test('sends styled records, once for each change', async () => {
  const app = await launchFixture(
    'video',
    ({ draw, find }) => {
      document.documentElement.dataset.ixuTheme = 'dark';
      draw(`<p class="card">甲</p><p hidden>藏</p><output>0:00</output>
        <div style="grid-auto-rows: 90px"><button class="ixu-template-card">卡</button></div>`);
      find('button').addEventListener('click', () => Object.assign(find('output'), { value: '0:07' }));
    },
    { config: { path: '#history', width: 0 } },
  );
  const container = (app.tree as StyledTree).root.children?.[0];
  const output = app.node({ css: 'output' }).id;

  expect(app.tree).toMatchObject({ path: '#history', theme: 'dark', root: { type: 'body' } });
  expect(container).toMatchObject({ style: { height: 'auto', overflow: 'visible' } });
  expect(container).toHaveProperty('children.0.children.0.style.color', '#234acb');
  // An element's text has a record of its own, whose id is the element's id plus 1,000,000. The
  // output is child 1 because the hidden paragraph before it gets no record.
  expect(container).toHaveProperty('children.1.children.0.id', output + 1_000_000);
  expect(app.node('.card').style).toMatchObject({ 'margin-top': '9px', 'margin-left': '2px', 'column-gap': '12px' });
  // The button's height is taken from the grid-auto-rows of its container.
  expect(app.node('卡').style?.height).toBe('90px');

  await app.click('卡');
  await app.click('卡');
  await app.call('__render');
  // The launch and the first click make two renders. The second click writes the same 0:07, and
  // even the forced render then sends nothing.
  expect([app.renders, app.text('output')]).toEqual([2, '0:07']);

  await app.call('__viewport', 720, 360);
  expect(app.node('.card').style).not.toHaveProperty('gap');
});

test('addresses within the client change the screen, and others go to the host', async () => {
  const app = await launchFixture('video', ({ draw, note }) => {
    draw('<a href="#history">历史</a><a href="/apps/account-center/?to=/a">账户</a><a href="tel:110">电话</a>');
    addEventListener('hashchange', () => note(location.hash));
    // The listener has to be in place first, since this assignment counts as a change too: it
    // leads to both a route message and a hashchange, with the missing # added.
    location.hash = 'assets';
  });

  await app.click('历史');
  await app.click('账户');
  await app.click('电话');
  expect(app.host.sent('route')).toEqual([{ path: '#assets' }, { path: '#history' }]);
  expect(notes(app)).toEqual(['#assets', '#history']);
  // The path is made absolute against the platform's origin and the slash in its query is encoded,
  // while the tel address passes unchanged.
  expect(app.host.sent('navigate')).toEqual([
    { url: `${app.options.platformOrigin}/apps/account-center/?to=%2Fa` },
    { url: 'tel:110' },
  ]);
  expect(app.tree).toMatchObject({ path: '#history' });
});

test('a picked file stays with the host: it is read once, and downloaded by its handle', async () => {
  const app = await launchFixture('video', ({ draw, find, note }) => {
    draw('<label><span>添加</span><input type="file" accept="image/*" hidden></label><a download>保存</a>');
    document.addEventListener('change', () => {
      // The constructor is given no type, yet the copy is expected to report image/png, so it has
      // to stay linked to the picked file.
      const copy = new File([...(find('input').files ?? [])], 'copy.png');
      find<HTMLAnchorElement>('a').href = URL.createObjectURL(copy);
      // Two readers on one file check that the bytes are fetched from the host a single time and
      // shared.
      for (const reader of [new FileReader(), new FileReader()]) {
        reader.readAsDataURL(copy);
        reader.onload = () => note([copy.size, copy.type, reader.result]);
      }
    });
  });

  await app.click('添加');
  expect(app.host.sent('pick')).toMatchObject([{ accept: 'image/*', multiple: false }]);
  await app.pickFiles([{ name: 'a.png', mime: 'image/png', bytes: Buffer.from('png') }]);
  expect(notes(app)).toEqual(Array(2).fill([3, 'image/png', `data:image/png;base64,${btoa('png')}`]));

  await app.click('保存');
  const [read, ...readAgain] = app.host.sent('readMedia');
  expect(readAgain).toEqual([]);
  // The download names the same source as the read and carries null for data, so the bytes do not
  // travel back. The link's download attribute is empty, hence the default name.
  expect(app.host.sent('downloadMedia')).toEqual([{ source: read?.source, name: 'IXU-video.mp4', data: null }]);
});

test("a video's counters tell the script's commands from the host's reports", async () => {
  const app = await launchFixture('video', ({ draw, find, note }) => {
    draw('<video src="clip" muted></video>');
    const video = find<HTMLVideoElement>('video');
    for (const type of ['play', 'volumechange', 'loadedmetadata']) {
      video.addEventListener(type, () => note(`${type} ${video.readyState}`));
    }
  });
  const video = () => app.node({ css: 'video' });

  await app.call('__media', video().id, { event: 'loadedmetadata', duration: 8, currentTime: 3 });
  // The host's report moves the duration and time but leaves both counters at 0, so it cannot be
  // mistaken for a command.
  expect(video().media).toMatchObject({ src: 'clip', paused: true, currentTime: 3, revision: 0, seekVersion: 0 });

  await app.call('__videoControl', video().id, 'play');
  await app.call('__videoControl', video().id, 'mute');
  await app.call('__videoControl', video().id, 'seek', 5);
  // Play, mute and seek each raise the revision, giving 3, and the seek alone raises seekVersion
  // to 1. Mute acts as a toggle: the markup starts muted, so the result is false.
  expect(video().media).toMatchObject({ paused: false, muted: false, currentTime: 5, revision: 3, seekVersion: 1 });
  expect(notes(app)).toEqual(['loadedmetadata 1', 'play 1', 'volumechange 1']);
});

test('an open history detail survives redraws until it is closed', async () => {
  const app = await launchFixture(
    'video',
    ({ draw, find }) => {
      function redraw() {
        // The markup always starts with the detail hidden, so each redraw would close it unless
        // its open state were carried over.
        draw(`<button data-video-history-open="job-1">查看</button>
          <div data-video-history-detail hidden><button data-video-history-close>关闭</button></div>`);
        const hide = (hidden: boolean) => () => Object.assign(find('[data-video-history-detail]'), { hidden });
        find('[data-video-history-open]').addEventListener('click', hide(false));
        find('[data-video-history-close]').addEventListener('click', hide(true));
      }
      setInterval(redraw, 1000);
      redraw();
    },
    { config: { path: '#history' } },
  );

  await app.click('查看');
  await app.advance(3000);
  // This click can succeed only if the detail is still visible after three redraws. The three that
  // follow check that closing it lasts as well.
  await app.click('关闭');
  await app.advance(3000);
  expect(app.has('[data-video-history-detail]')).toBe(false);
});
