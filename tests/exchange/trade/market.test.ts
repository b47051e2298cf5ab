/*
 * Exercises the market list and the detail view: search, filters, favourites, price alerts and
 * order books. The tests work through the visible controls and read back rows, toasts and form
 * fields. Where it matters that the client stayed quiet or noticed a change made elsewhere, they
 * count requests or let a polling interval pass.
 */
import { expect, test } from 'vitest';
import { toastOf } from '../journeys.ts';
import { callAs } from '../requests.ts';
import { confirmSheet, isSheetOpen, openClient, POLL_MS, requestCount } from './member.ts';

const NAMES = '.market-row strong';

test('the quote list is searched in place, filtered and ordered', async () => {
  const app = await openClient('#/market');
  // The id is compared after two searches; a field replaced while the rows are redrawn would
  // interrupt the member's typing.
  const searchField = app.field('[data-market-search]').id;
  // Spaces around the text and upper case must not matter: this finds the instrument with the code
  // wuhu1.
  await app.type('[data-market-search]', ' WUHU ');
  expect(app.texts(NAMES)).toEqual(['华山五图']);
  // Unescaped, this text would end the field's value attribute and add markup. It has to come back
  // unchanged when the filter buttons redraw the view.
  await app.type('[data-market-search]', '"><b>');
  expect(app.text('#market-rows')).toContain('没有匹配的拍品');
  expect(app.field('[data-market-search]').id).toBe(searchField);

  await app.click('[data-market-filter="PRICE"]');
  expect(app.field('[data-market-search]').value).toBe('"><b>');
  await app.click('[data-clear-search]');
  expect(app.texts(NAMES).slice(0, 2)).toEqual(['兰亭序', '永乐青花瓷器']);
  await app.click('[data-market-filter="RISE"]');
  expect(app.texts(NAMES)).toHaveLength(6);
  await app.click('跌幅排行');
  expect(app.text()).toContain('当前暂无下跌拍品');
});

test('a star adds an instrument to the favourites and removes it', async () => {
  const app = await openClient('#/market');
  await app.click('[data-watchlist-toggle="DDD"]');
  expect(toastOf(app)).toBe('已加入我的自选');
  // The label carries the count, so the click works only if exactly one favourite is shown.
  await app.click('自选 1');
  expect(app.texts(NAMES)).toEqual(['长城']);

  await app.click('取消自选');
  expect(toastOf(app)).toBe('已取消自选');
  expect(app.text('#market-rows')).toContain('暂无自选拍品');
});

test('a price alert is checked, saved, offered again and cancelled', async () => {
  const app = await openClient('#/detail?code=KVTC');
  await app.click('价格提醒');
  expect(app.field('[data-alert-target]').value).toBe('66.66');

  await app.fill('[data-alert-target]', '0');
  await confirmSheet(app);
  expect(toastOf(app)).toBe('请输入大于 0 的目标价格');
  // Zero is stopped in the client, before the backend is asked.
  expect(requestCount(app, '/api/mobile/price-alerts/set')).toBe(0);

  await app.check('跌至');
  await app.fill('[data-alert-target]', '60.001');
  await confirmSheet(app);
  expect(app.text('#sheet-confirm')).toBe('重试');
  await app.fill('[data-alert-target]', '60');
  await confirmSheet(app);
  expect([toastOf(app), isSheetOpen(app)]).toEqual(['价格提醒已保存', false]);
  // No star was clicked in this test, yet the instrument reads as a favourite once its alert is
  // saved.
  expect(app.texts('.detail-tools span')).toEqual(['已加入自选', '价格提醒 · 1']);

  await app.click('价格提醒');
  expect(app.text('#sheet-confirm')).toBe('更新提醒');
  expect(app.field('跌至').checked).toBe(true);
  await app.click('[data-cancel-price-alert]');
  expect(app.text('#sheet-body')).toContain('已取消 · 跌至 ¥60.00');
  expect(app.text('#sheet-confirm')).toBe('保存提醒');
});

test('cancelling a price alert leaves the new one alone that is being typed', async () => {
  const app = await openClient('#/detail?code=KVTC');
  // The order counts: the alert saved last, 60 downwards, is the one the sheet offers when it is
  // reopened.
  for (const [direction, price] of [
    ['涨至', '70'],
    ['跌至', '60'],
  ] as const) {
    await app.click('价格提醒');
    await app.check(direction);
    await app.fill('[data-alert-target]', price);
    await confirmSheet(app);
  }
  const alert = () => [app.field('涨至').checked ? '涨至' : '跌至', app.field('[data-alert-target]').value];
  const cancelFirst = async () => {
    await app.click('[data-cancel-price-alert]');
    await app.advance(400);
  };

  await app.click('价格提醒');
  expect(alert()).toEqual(['跌至', '60.00']);
  await app.check('涨至');
  await cancelFirst();
  // Only the direction was changed by hand, so the price still comes from a saved alert, written
  // as 70.00. Once 65 has been typed, the next cancellation must leave it exactly as entered.
  expect(alert()).toEqual(['涨至', '70.00']);
  await app.check('跌至');
  await app.fill('[data-alert-target]', '65');
  await cancelFirst();
  expect(alert()).toEqual(['跌至', '65']);
});

test('the detail shows both books, and copes with an instrument that has none', async () => {
  const app = await openClient('#/detail?code=wuhu1');
  // The first book lists the orders singly and the second adds them up by price: 37 and 30 at
  // 100.00 become one level of 67 in 2 orders.
  expect(app.texts('.card.book-grid .book-level')).toEqual([
    '卖一100.0037',
    '卖二100.0030',
    '卖三102.0023',
    '买一98.0020',
  ]);
  expect(app.texts('.depth-level')).toEqual(['卖1100.0067 份2 笔', '卖2102.0023 份1 笔', '买198.0020 份1 笔']);
  expect(JSON.stringify(app.tree)).toContain('<linearGradient');

  callAs(app, 'SUPER_ADMIN', 'POST /api/admin/instruments', {
    body: { stockCode: 'NEW', name: '<i>新品</i>', lastPrice: '10.00' },
  });
  // The instrument was created behind the client's back, so a polling interval has to pass before
  // the list can offer it.
  await app.advance(POLL_MS);
  await app.click('[data-back]');
  await app.click('[data-stock="NEW"]');
  // A name containing tags is shown letter for letter, not rendered as italics.
  expect(app.text('h1')).toBe('<i>新品</i>');
  for (const text of ['暂无挂单', '单边盘口', '今日暂无成交']) expect(app.text()).toContain(text);
});
