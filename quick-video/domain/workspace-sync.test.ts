/*
 * Runs the real sync and account cache over in-memory storage and a fake store, on a faked clock,
 * so that upload delays and answers pass only when a test advances time. A test seeds a device,
 * loads it and may then write through the account's storage, from where the sync queues an upload.
 * It judges the outcome by the last reported status, the device's value with its sync record, and
 * the uploads that the store received.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AccountCache, createAccountCache } from '#runtime/account/account-cache.ts';
import { memoryStorage } from '#runtime/web/storage.ts';
import { videoJobStorageKey } from './storage-keys.ts';
import { type SyncStatus, type WorkspaceDocument, WorkspaceSync } from './workspace-sync.ts';

/**
 * Has to equal the key that the account cache builds for user "u", because the tests seed and read
 * the device directly, past the cache.
 */
const KEY = `ixu:quick-video:user:u:cache:v2:${videoJobStorageKey}`;
const UPLOAD_MS = 1000;

interface Start {
  local?: string;
  meta?: { revision: number; dirty: boolean; sent?: string };
  server?: { revision: number; value: string | null };
}

/** A signed-in device before its load, against a store that takes a second over each upload. */
function startDevice({ local, meta, server }: Start) {
  const device = memoryStorage();
  vi.stubGlobal('localStorage', device);
  if (local) device.setItem(KEY, local);
  if (meta) device.setItem(`${KEY}:sync`, JSON.stringify(meta));

  const store = {
    uploads: [] as [number, string | null][],
    refusal: undefined as object | undefined,
    load: async () => (server ? [{ resource: 'video-history', ...server }] : []),
    async upload({ revision, value }: WorkspaceDocument) {
      // Recorded before the wait, so an upload that is under way or gets refused is listed too.
      store.uploads.push([revision, value]);
      await new Promise((resolve) => setTimeout(resolve, UPLOAD_MS));
      if (store.refusal) throw store.refusal;
      return revision + 1;
    },
  };
  // The sync's constructor only keeps its options, so the callback may name `account` before the
  // next line declares it.
  const sync = new WorkspaceSync({ account: () => account, device: () => device, store });
  const account: AccountCache = createAccountCache('quick-video', sync);
  account.bindAccountCache('u');
  let status: SyncStatus;
  sync.onWorkspaceSync((changed) => {
    status = changed;
  });

  return {
    store,
    // The timers run beside the load, which may wait for an upload: awaited alone, it would hang
    // on the faked clock.
    load: () => Promise.all([sync.loadWorkspace(), vi.runAllTimersAsync()]),
    write: (value: string) => account.accountStorage.setItem(videoJobStorageKey, value),
    state: () => ({ status, local: device.getItem(KEY), ...JSON.parse(device.getItem(`${KEY}:sync`) ?? '{}') }),
  };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers().unstubAllGlobals());

const clean = { revision: 3, dirty: false };
const dirty = { revision: 3, dirty: true };

// Each row gives the start, the expected state where it differs from synced and not dirty, and the
// expected uploads. In the lost-answer row the store's "S" equals `sent`, so revision 4 counts as
// the device's own, and "L" goes up on 4 and is answered with 5.
test.each<[string, Start, object, unknown[]]>([
  ['a first copy is uploaded', { local: 'L' }, { local: 'L', revision: 1 }, [[0, 'L']]],
  ['a clean copy yields', { local: 'L', meta: clean, server: { revision: 4, value: 'S' } }, { local: 'S' }, []],
  ['a removal arrives', { local: 'L', meta: clean, server: { revision: 4, value: null } }, { local: null }, []],
  [
    'a change is uploaded',
    { local: 'L', meta: dirty, server: { revision: 3, value: 'S' } },
    { revision: 4 },
    [[3, 'L']],
  ],
  ['a change has arrived', { local: 'L', meta: dirty, server: { revision: 4, value: 'L' } }, { revision: 4 }, []],
  [
    'a change follows its own upload whose answer was lost',
    { local: 'L', meta: { ...dirty, sent: 'S' }, server: { revision: 4, value: 'S' } },
    { revision: 5 },
    [[4, 'L']],
  ],
  [
    'a change on an older revision conflicts',
    { local: 'L', meta: dirty, server: { revision: 4, value: 'S' } },
    { status: 'conflict', local: 'L', ...dirty },
    [],
  ],
])('at the load, %s', async (_name, start, state, uploads) => {
  const device = startDevice(start);
  await device.load();
  expect(device.state()).toMatchObject({ status: 'synced', dirty: false, ...state });
  expect(device.store.uploads).toEqual(uploads);
});

test('a burst is one upload, and a write during it follows on the answered revision', async () => {
  const device = startDevice({});
  await device.load();
  // The writes fall at 0, 200 and 400 ms and each restarts the 250 ms delay, so only "c" goes up,
  // at 650 ms. "d" is written at 700 ms, during that upload, and follows on revision 1 once the
  // answer comes at 1650 ms.
  for (const value of ['a', 'b', 'c']) {
    device.write(value);
    await vi.advanceTimersByTimeAsync(200);
  }
  await vi.advanceTimersByTimeAsync(100);
  device.write('d');
  await vi.advanceTimersByTimeAsync(UPLOAD_MS);
  // Were the app closed now, the next start would find its change based on the store's revision.
  expect(device.state()).toMatchObject({ status: 'pending', local: 'd', revision: 1, dirty: true });

  await vi.runAllTimersAsync();
  expect(device.store.uploads).toEqual([
    [0, 'c'],
    [1, 'd'],
  ]);
  expect(device.state()).toEqual({ status: 'synced', local: 'd', revision: 2, dirty: false });
});

test.each([
  [409, 'conflict'],
  [500, 'offline'],
])('after an upload refused with %d nothing more is sent', async (httpStatus, status) => {
  const device = startDevice({ server: { revision: 3, value: 'S' } });
  await device.load();
  device.store.refusal = { status: httpStatus };
  for (const value of ['a', 'b']) {
    device.write(value);
    await vi.runAllTimersAsync();
  }
  expect(device.store.uploads).toEqual([[3, 'a']]);
  // The second write only marks the record dirty; it keeps revision 3 and `sent`, by which the
  // next load can recognise "a" in the store.
  expect(device.state()).toMatchObject({ status, local: 'b', ...dirty, sent: 'a' });
});
