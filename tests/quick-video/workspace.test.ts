/*
 * Follows the job history between the device's storage and the account service. A generated video
 * adds a job to the local list, the list is uploaded, and the badge tells whether the two agree.
 * The tests put a second device beside the first, cut or hold the connection, and make single
 * writes to storage fail. Throughout, the badge may claim a save only if the current list was both
 * stored and uploaded, and a restart must not lose a job.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import {
  badge,
  CONFLICT,
  generate,
  goTo,
  jobStatus,
  launchAt,
  OFFLINE,
  POLL_INTERVAL_MS,
  SYNCED,
  submit,
  UPLOAD,
} from './steps.ts';

async function historyAfterRestart(app: AppDriver): Promise<string[]> {
  // After a restart the page's memory is gone, so the list can come only from storage or from the
  // service.
  await app.restart({ path: '#history' });
  return app.texts('.history-prompt');
}

test('a second device gets the history, and offline work on both ends in a conflict that loses nothing', async () => {
  const phone = await launchAt('#assets');
  await generate(phone, '共同');
  expect(phone.network.requests(UPLOAD)[0]?.headers).toEqual({
    'content-type': 'application/json',
    'x-ixu-user': 'user-lin',
  });
  // Launched beside the phone, the tablet works against the same platform and finds the phone's
  // upload there.
  const tablet = await launchAt('#history', { beside: phone });
  expect([tablet.texts('.history-prompt'), badge(tablet)]).toEqual([['共同'], SYNCED]);

  for (const [device, text] of [
    [phone, '手机'],
    [tablet, '平板'],
  ] as const) {
    // Each device is cut off only for its own job, so both add to the same shared list without
    // knowing of the other.
    const reconnect = device.network.cut('workspace-state');
    await goTo(device, '#assets');
    await generate(device, text);
    expect(badge(device)).toBe(OFFLINE);
    reconnect();
  }

  // The order matters: the phone restarts first and gets its list in, so the tablet then meets a
  // newer list than the one it built on. It reports the conflict and keeps its own job.
  expect([await historyAfterRestart(phone), badge(phone)]).toEqual([['手机', '共同'], SYNCED]);
  expect(await historyAfterRestart(tablet)).toEqual(['平板', '共同']);
  expect(badge(tablet)).toBe(CONFLICT);
});

test('an upload over the work of another device is refused', async () => {
  const phone = await launchAt('#assets');
  // Started before the phone has uploaded anything, so the tablet's later upload rests on an
  // outdated state.
  const tablet = await launchAt('#assets', { beside: phone });
  await generate(phone, '手机');
  await generate(tablet, '平板');

  expect(badge(tablet)).toContain('保存冲突');
  expect(await historyAfterRestart(phone)).toEqual(['手机']);
});

test("documents of another user are not taken for one's own", async () => {
  const app = await launchAt('#assets');
  await generate(app, '我的');
  // An empty list with a far higher revision would wipe the local history if the client went by
  // the revision and did not compare the user.
  const documents = [{ resource: 'video-history', revision: 99, value: '[]' }];
  app.network.intercept('workspace-state', () =>
    Response.json({ userId: 'user-zhou', appId: 'quick-video', documents }),
  );

  expect([await historyAfterRestart(app), badge(app)]).toEqual([['我的'], OFFLINE]);
});

/**
 * Returns the function that ends the failure. Matching the end of the key hits one record and lets
 * all other writes through.
 */
const failToStore = (app: AppDriver, keyEnd: string) => app.host.fail('storageSet', ({ key }) => key.endsWith(keyEnd));

test.each([
  ['the job list', ':jobs:v1'],
  ['its sync record', ':sync'],
])('while %s cannot be stored, the job is followed but not called saved', async (_record, keyEnd) => {
  const app = await launchAt('#assets');
  app.allowsErrors = true;
  const mend = failToStore(app, keyEnd);
  await generate(app, '第一支');
  expect([jobStatus(app), badge(app)]).toEqual(['视频生成完成', OFFLINE]);

  mend();
  await generate(app, '第二支');
  const tablet = await launchAt('#history', { beside: app });
  // The second upload carries the whole list, so the job that was not saved earlier reaches the
  // tablet as well.
  expect([badge(app), tablet.texts('.history-prompt')]).toEqual([SYNCED, ['第二支', '第一支']]);
});

test('the upload of an older list does not pass for the one that could not be stored', async () => {
  const app = await launchAt('#assets');
  app.allowsErrors = true;
  const release = app.network.hold(UPLOAD);
  await submit(app, '大纲');
  failToStore(app, ':jobs:v1');
  // The held upload carries the list as first submitted. One poll later the client has a newer
  // list to store, and that write fails.
  await app.advance(POLL_INTERVAL_MS);
  release();
  await app.settle();
  // The upload itself succeeded, but what it carried is no longer the current list.
  expect(badge(app)).toBe(OFFLINE);
});

test('a job whose sync record could not be stored is not lost to the older list at the next start', async () => {
  const app = await launchAt('#assets');
  app.allowsErrors = true;
  await generate(app, '第一支');
  const mend = failToStore(app, ':sync');
  await generate(app, '第二支');
  mend();
  // The stored list is ahead of its sync record here. Trusting the record would bring back the
  // uploaded list with only the first job.
  expect([await historyAfterRestart(app), badge(app)]).toEqual([['第二支', '第一支'], SYNCED]);
});
