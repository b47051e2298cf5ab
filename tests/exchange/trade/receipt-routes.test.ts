/*
 * Checks that the route and the open receipt stay in step, and that damaged links and cancelled
 * orders leave the records view usable.
 */
import { expect, test } from 'vitest';
import { toastOf } from '../journeys.ts';
import { asMember } from '../requests.ts';
import { confirmSheet, hashOf, isSheetOpen, openClient } from './member.ts';

test('a receipt in the records view is part of the route for as long as it is open', async () => {
  // The period ends before it starts, so it is dropped and does not appear in the route below.
  const app = await openClient('#/records?tab=TRADES&range=CUSTOM&start=2026-03-12&end=2026-03-01');
  await app.click('[data-trade-receipt]');
  const reference = app.text('.receipt-share-toolbar small');
  expect(hashOf(app)).toBe(`#/records?tab=TRADES&receipt=TRADE&ref=${reference}`);

  await app.back();
  expect([hashOf(app), isSheetOpen(app)]).toEqual(['#/records?tab=TRADES', false]);

  // An unknown reference is reported and removed from the route, so the next reload does not fail
  // on it again.
  await app.restart({ hash: '#/records?receipt=ENTRUST&ref=E1' });
  expect([toastOf(app), hashOf(app)]).toEqual(['当前账期或账户下未找到该交易记录', '#/records']);
});

// One link breaks off inside a percent escape and the other has a bare percent sign;
// decodeURIComponent throws on both, yet the tab must still be read.
test.each(['#/records?tab=TRADES&q=%E9%95%B', '?from=100%#/records?tab=TRADES'])(
  'the link %s opens its view with the parameters that can be read',
  async (link) => {
    const app = await openClient(link);
    expect([app.has('[data-trade-receipt]'), app.text('[data-record-tab].active')]).toEqual([
      true,
      expect.stringContaining('成交'),
    ]);
  },
);

test('an order cancelled in the records view is listed anew', async () => {
  const app = await openClient();
  // The order is placed past the client, which picks it up on the restart. It freezes 199.00,
  // which is 1.00 more than 2 × 99.00, and cancelling releases the whole sum.
  asMember(app, '/619003.htm', { otc_code: 'wuhu1', otc_prop: 1, entrust_amount: 2, entrust_price: '99.00' });
  await app.restart({ hash: '#/records' });
  await app.click('[data-cancel-order]');
  await app.check('#entrust-cancel-check');
  await confirmSheet(app);
  expect(toastOf(app)).toBe('委托已撤销，¥199.00 冻结资金已释放');
  expect(app.text('#sheet-title')).toBe('求购挂牌 · 华山五图');
  expect(app.has('[data-cancel-order]')).toBe(false);
});
