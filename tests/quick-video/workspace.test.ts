import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { badge, CONFLICT, generate, goTo, launchAt, OFFLINE, SYNCED, UPLOAD } from './steps.ts';

async function historyAfterRestart(app: AppDriver): Promise<string[]> {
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
  const tablet = await launchAt('#history', { beside: phone });
  expect([tablet.texts('.history-prompt'), badge(tablet)]).toEqual([['共同'], SYNCED]);

  for (const [device, text] of [
    [phone, '手机'],
    [tablet, '平板'],
  ] as const) {
    const reconnect = device.network.cut('workspace-state');
    await goTo(device, '#assets');
    await generate(device, text);
    expect(badge(device)).toBe(OFFLINE);
    reconnect();
  }

  expect([await historyAfterRestart(phone), badge(phone)]).toEqual([['手机', '共同'], SYNCED]);
  expect(await historyAfterRestart(tablet)).toEqual(['平板', '共同']);
  expect(badge(tablet)).toBe(CONFLICT);
});

test('an upload over the work of another device is refused', async () => {
  const phone = await launchAt('#assets');
  const tablet = await launchAt('#assets', { beside: phone });
  await generate(phone, '手机');
  await generate(tablet, '平板');

  expect(badge(tablet)).toContain('保存冲突');
  expect(await historyAfterRestart(phone)).toEqual(['手机']);
});

test("documents of another user are not taken for one's own", async () => {
  const app = await launchAt('#assets');
  await generate(app, '我的');
  const documents = [{ resource: 'video-history', revision: 99, value: '[]' }];
  app.network.intercept('workspace-state', () =>
    Response.json({ userId: 'user-zhou', appId: 'quick-video', documents }),
  );

  expect([await historyAfterRestart(app), badge(app)]).toEqual([['我的'], OFFLINE]);
});
