/*
 * Runs small scripts in the launcher's engine and checks what they can reach, what they leave
 * behind and how they fail. `bare` launches raw source with nothing around it, while `probe` and
 * `resultOf` run a function inside a `video` or `workbench` app and bring its value back. The
 * tests then compare that value, the collected `app.errors` or the messages the host was sent.
 * Where the two kinds differ on purpose, the expected value depends on the kind.
 */
import { createHash } from 'node:crypto';
import { describe, expect, test } from 'vitest';
import { launchPackage } from '#launcher/testing/launch.ts';
import { probe, resultOf } from './probe.ts';

describe('the engine', () => {
  const bare = (source: string) =>
    launchPackage(
      { kind: 'video', assetsFolder: '', scripts: [{ name: 'bare.js', source }] },
      { prepare: (app) => Object.assign(app, { allowsErrors: true }) },
    );

  test('holds only the language and the bridge', async () => {
    // `typeof` answers `undefined` for a name that does not exist instead of throwing, so the five
    // lookups cannot stop the script before it reports.
    const app = await bare(`NativeHost.call('notice', JSON.stringify({
      text: [typeof setTimeout, typeof Intl, typeof URL, typeof console, typeof process].join(),
    }))`);
    expect(app.host.sent('notice')).toEqual([{ text: 'undefined,undefined,undefined,undefined,undefined' }]);
  });

  // The heap case keeps its 16 MiB arrays (1 << 24 bytes) in `all`, so collecting garbage cannot
  // free them and the limit must be reached.
  test.each([
    ['throws', 'throw new TypeError("broken")', 'TypeError: broken'],
    ['recurses without end', '(function down() { down(); })()', 'stack overflow'],
    ['outgrows its heap', 'const all = []; for (;;) all.push(new Uint8Array(1 << 24));', 'out of memory'],
  ])('reports a script that %s', async (_, source, message) => {
    expect((await bare(source)).errors.join()).toContain(message);
  });

  test('keeps storage and committed rows over a reload, and drops an open transaction', async () => {
    const { result } = await probe('video', ({ host }) => {
      host('fs', { op: 'mkdir', path: '/store' });
      const id = host('sqlOpen', { path: '/store/probe.sqlite', readOnly: false });
      // The function runs a second time after the reload. Finding the mark shows that
      // `localStorage` survived, and this run returns the rows instead of writing again.
      if (localStorage.getItem('ran')) return host('sqlQuery', { id, sql: 'SELECT * FROM t', kind: 'all', args: [] });
      localStorage.setItem('ran', 'yes');
      // `whole` has text affinity, so the number 7 comes back as '7'. `missing` gets no argument
      // in the insert below, and reads as null.
      host('sqlExec', { id, sql: 'PRAGMA journal_mode = WAL; CREATE TABLE t (whole TEXT, missing)' });
      host('sqlQuery', { id, sql: 'INSERT INTO t VALUES (?, ?)', kind: 'run', args: [7] });
      // Nothing commits this transaction, so the row of eights must be absent after the reload.
      host('sqlExec', { id, sql: 'BEGIN IMMEDIATE; INSERT INTO t VALUES (8, 8)' });
      return host('reload');
    });
    expect(result()).toEqual([{ whole: '7', missing: null }]);
  });

  test('refuses every path that would leave its folder', async () => {
    const codes = await resultOf('video', ({ host }) => {
      // The source of the copy has to exist, so that its refusal can only be due to the target.
      host('fs', { op: 'write', path: '/inside', data: '' });
      // The first path enters one folder and climbs two, which ends one level above the root.
      const attempts = [
        () => host('fs', { op: 'exists', path: '/store/../../storage.json' }),
        () => host('fs', { op: 'copy', path: '/inside', target: '../outside' }),
        () => host('sqlOpen', { path: '../outside.sqlite', readOnly: false }),
        () => host('assetText', { path: '../scripts/exchange-backend.js' }),
      ];
      return attempts.map((attempt) => {
        try {
          return attempt();
        } catch (error) {
          // `Object()` allows reading `code` even if null was thrown. An attempt that succeeds
          // returns its own value instead, which fails the comparison.
          return Object(error).code;
        }
      });
    });
    expect(codes).toEqual(Array(4).fill('PATH_REFUSED'));
  });
});

describe('timers', () => {
  test('an interval runs until it clears itself or raises', async () => {
    const { app, result } = await probe(
      'video',
      async () => {
        const runs = { clearing: 0, raising: 0, cleared: 0 };
        const clearing = setInterval(() => ++runs.clearing === 3 && clearInterval(clearing), 100);
        setInterval(() => {
          throw new Error(`raised ${++runs.raising}`);
        }, 100);
        // The handle must still name its timer after conversion to a number; otherwise `cleared`
        // would become 1.
        clearTimeout(Number(setTimeout(() => runs.cleared++, 100)));
        // One second leaves room for about ten turns of 100 ms, so the counts 3 and 1 show that
        // the intervals stopped.
        await new Promise((resolve) => setTimeout(resolve, 1000));
        return runs;
      },
      { prepare: (app) => Object.assign(app, { allowsErrors: true }) },
    );
    await app.advance(1000);
    expect(result()).toEqual({ clearing: 3, raising: 1, cleared: 0 });
    expect(app.errors).toEqual([expect.stringContaining('raised 1')]);
  });

  // The workbench passes the second clearing on to the host as well; the video sends nothing for a
  // timer already cleared.
  test.each([
    ['video', 1],
    ['workbench', 2],
  ] as const)('clearing twice in the %s sends %i cancellations', async (kind, count) => {
    const { app } = await probe(kind, () => {
      const timer = setTimeout(() => {}, 500);
      clearTimeout(timer);
      clearTimeout(timer);
    });
    expect(app.host.sent('cancelTimer')).toHaveLength(count);
  });
});

describe.each(['video', 'workbench'] as const)('in the %s', (kind) => {
  // Node hashes a string as its UTF-8 bytes, here ten for four characters, so another encoding in
  // the engine would give a different digest.
  test('text is hashed as UTF-8', async () => {
    const digest = await resultOf(kind, async () => [
      ...new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode('摘牌 ✓'))),
    ]);
    expect(digest).toEqual([...createHash('sha256').update('摘牌 ✓').digest()]);
  });

  test('long console errors are cut', async () => {
    const prepare = (app: object) => Object.assign(app, { allowsErrors: true });
    const { app } = await probe(kind, () => console.error(new Error('a'), 'x'.repeat(3000)), { prepare });
    // The joined text has 9 + 3000 characters, and the limit covers the whole line, not one
    // argument.
    expect(app.errors).toEqual([`Error: a ${'x'.repeat(3000)}`.slice(0, kind === 'video' ? 2500 : 2000)]);
  });

  test('a failed operation is raised, or answered by the workbench', async () => {
    const result = await resultOf(kind, () => new Intl.DateTimeFormat('zh-CN', { timeZone: 'Nowhere/Else' }).format(0));
    expect(result).toHaveProperty(kind === 'video' ? 'failed' : '__error', expect.stringContaining('Nowhere/Else'));
  });
});

// Ordinary base64 would give `+//+AQ==`, so these bytes exercise both replaced characters and the
// dropped padding.
test('base64url has no padding and reads back', async () => {
  const result = await resultOf('video', () => {
    const text = Buffer.from([251, 255, 254, 1]).toString('base64url');
    return [text, [...Buffer.from(text, 'base64url')]];
  });
  expect(result).toEqual(['-__-AQ', [251, 255, 254, 1]]);
});
