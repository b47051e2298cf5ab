/** An instrument that is suspended can still be looked at. */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { toastOf } from '../journeys.ts';
import { asMember } from '../requests.ts';
import { confirmSheet, openClient, POLL_MS } from './member.ts';

const REFUSAL = '藏品 wuhu1 已停牌';

/**
 * Writes to the database behind the client's back: 0 suspends and 1 lifts it. An open client finds
 * out from a later poll, a restart or an answer to its own request.
 */
const setEnabled = (app: AppDriver, enabled: 0 | 1) =>
  openExchangeDatabase(app).exec(`UPDATE instruments SET enabled = ${enabled} WHERE stock_code = 'wuhu1'`);

test('a form that is open when it happens gives the reason, and goes on when it is over', async () => {
  const app = await openClient('#/trade?code=wuhu1');
  setEnabled(app, 0);
  await app.advance(2 * POLL_MS);
  // The empty toast is part of the rule: a suspension found by a poll blocks the button and is
  // explained inside the form, without a message popping up. Prices and the live mark stay.
  expect([app.isDisabled('确认买入'), toastOf(app)]).toEqual([true, '']);
  expect(app.text('#trade-preflight')).toContain('该拍品当前已停牌');
  expect(app.text('.option-row')).toContain('¥100.00');
  expect(app.text('.topbar')).toContain('实时');

  setEnabled(app, 1);
  await app.advance(POLL_MS);
  expect(app.isDisabled('确认买入')).toBe(false);
});

test.each(['trade', 'detail'])('the client can start at #/%s, which says why', async (view) => {
  const app = await openClient();
  setEnabled(app, 0);
  // Makes the suspended instrument the first view, so the refusal comes during the start and must
  // not leave the boot screen standing.
  await app.restart({ hash: `#/${view}?code=wuhu1` });
  expect(toastOf(app)).toBe(REFUSAL);
  expect(app.text('#app')).toContain('wuhu1');
  expect(app.has('.boot-screen')).toBe(false);
});

test('its page opens from the list and by the back key, says why each time, and takes a price alert', async () => {
  const app = await openClient('#/detail?code=wuhu1');
  setEnabled(app, 0);
  await app.click('[data-nav="market"]');
  await app.advance(POLL_MS);
  await app.click('[data-stock="wuhu1"]');
  expect([toastOf(app), app.text('h1')]).toEqual([REFUSAL, '华山五图']);
  expect(app.text('.depth-card')).toContain('100.00');

  await app.click('[data-price-alert]');
  await app.type('[data-alert-target]', '123');
  await confirmSheet(app);
  expect(toastOf(app)).toBe('价格提醒已保存');

  await app.click('[data-nav="home"]');
  await app.back();
  // The toast before this was about the price alert, so the refusal cannot be left over from the
  // first opening.
  expect([toastOf(app), app.text('h1')]).toEqual([REFUSAL, '华山五图']);
});

test('its auction activity shows what the member has reserved and may still reserve', async () => {
  const app = await openClient();
  const [activity] = JSON.parse(asMember(app, '/319220.htm').data ?? '[]').filter(
    (row: { stock_code: string; activity_status: string }) => row.stock_code === 'wuhu1' && row.activity_status === '1',
  );
  // Reserves while the instrument still trades; the suspension comes after, and the 2 shares must
  // still show as valid.
  asMember(app, '/319223.htm', { activity_id: activity.activity_id, trade_num: 2 });
  setEnabled(app, 0);
  await app.restart({ hash: `#/auction?activity=${activity.activity_id}` });
  expect(app.text('.eligibility-card')).toContain('已通过资格校验');
  expect(app.texts('.pre-auction-record')[0]).toMatch(/预约有效.*2 份/);
});
