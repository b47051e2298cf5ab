/** What the member is told when a command has taken effect but its results cannot be read. */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { launchMeddled, toastOf } from '../journeys.ts';
import { CHECK_MS, confirmSheet, isSheetOpen } from './member.ts';

/** Starts the client with every request refused that matches `path`, once a command has succeeded. */
function openLosingTouch(hash: string, command: string, path = ''): Promise<AppDriver> {
  // This is source text, with both fragments pasted in as string literals. The flag is set after
  // the command's answer has arrived, so the command itself gets through and later requests fail.
  // An empty path is contained in every address and so refuses them all.
  const meddle = `async (send, _, address) => {
    if (globalThis.outOfTouch && address.includes('${path}')) {
      return { status: 500, ok: false, headers: new Headers(), json: async () => ({ error_info: '系统繁忙' }) };
    }
    const answer = await send();
    globalThis.outOfTouch ||= address.includes('${command}');
    return answer;
  }`;
  return launchMeddled('trade', '/', meddle, { config: { hash } });
}

/**
 * Each row gives the start of the expected toast, the route, a fragment of the command's address
 * and the clicks leading to it.
 */
const FORMS: [done: string, hash: string, command: string, steps: (app: AppDriver) => Promise<void>][] = [
  [
    '资金已转入',
    '#/funds',
    '/333000.htm',
    async (app) => {
      await app.click('资金转入');
      await app.fill('转账金额', '100');
      await confirmSheet(app);
    },
  ],
  [
    '行动任务已开始',
    '#/team',
    '/team-actions/',
    async (app) => {
      await app.click('[data-team-tab="MANAGEMENT"]');
      await app.click('[data-team-task="ACT-ROOT-002"]');
      await confirmSheet(app);
    },
  ],
  [
    '价格提醒已取消',
    '#/detail?code=LTX',
    '/price-alerts/cancel',
    async (app) => {
      // The first round saves an alert so that there is one to cancel. Contact is lost only at the
      // cancellation, so the sheet can still be reopened in between.
      await app.click('[data-price-alert]');
      await confirmSheet(app);
      await app.click('[data-price-alert]');
      await app.click('[data-cancel-price-alert]');
    },
  ],
  ['已加入我的自选', '#/detail?code=LTX', '/watchlist/toggle', (app) => app.click('[data-watchlist-toggle]')],
];

test.each(FORMS)('"%s" is said although the reload fails', async (done, hash, command, steps) => {
  const app = await openLosingTouch(hash, command);
  await steps(app);
  // The toast must open with the success and end with the reload's error, so the member does not
  // repeat a command that worked.
  expect(toastOf(app)).toMatch(new RegExp(`^${done}.*系统繁忙$`));
  expect([isSheetOpen(app), app.has('.loading-mask')]).toEqual([false, false]);
});

test('after a buy whose results cannot be read, the next one waits for a check of its own', async () => {
  // Only addresses containing .htm are refused after the buy, and they stay refused to the end of
  // the test.
  const app = await openLosingTouch('#/trade?code=wuhu1', '/310971.htm', '.htm');
  await app.click('确认买入');
  await confirmSheet(app);
  expect(toastOf(app)).toMatch(/^买入成交已完成.*系统繁忙$/);
  // The button stays locked because the earlier check belonged to the buy just made; it opens
  // after the delay of a new check.
  expect([isSheetOpen(app), app.isDisabled('确认买入')]).toEqual([false, true]);
  expect(app.text('.option-row')).toContain('¥100.00');

  await app.advance(CHECK_MS);
  expect(app.isDisabled('确认买入')).toBe(false);
});

test('a receipt that cannot be read does not hide that the buy was made', async () => {
  // Here just the receipt is refused, and the toast must still lead with the completed buy.
  const app = await openLosingTouch('#/trade?code=wuhu1', '/310971.htm', '/trades/receipt');
  await app.click('确认买入');
  await confirmSheet(app);
  expect(toastOf(app)).toMatch(/^买入成交已完成.*系统繁忙$/);
});
