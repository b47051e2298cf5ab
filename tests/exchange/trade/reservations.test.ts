/*
 * Books through the client as a member would, once for shares of an auction activity and once for
 * a visit to a hall, and then cancels. Each test opens its own client, makes the booking in the
 * view that offers it and goes by openReservations to the member's own list, where the cancelling
 * is done and its reason shown.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { hashOf, openClient, toastOnConfirm } from './member.ts';

async function openReservations(app: AppDriver): Promise<void> {
  await app.click('[data-nav="profile"]');
  await app.click('我的预约');
}

test('shares are reserved up to the limit and given back', async () => {
  const app = await openClient('#/discover');
  await app.click('[data-activity="ACT-DEMO-002"]');
  expect(app.text('[data-pre-auction][disabled]')).toBe('当前不可预约');
  await app.click('[data-back]');

  await app.click('[data-activity="ACT-DEMO-001"]');
  await app.click('预约份额 · 最多 7 份');
  await app.fill('预约数量', '8');
  // 8 is refused with the sheet still open, so the next fill corrects the same field to 7, the
  // highest amount allowed.
  expect(await toastOnConfirm(app)).toBe('预约数量应为 1-7 份');
  await app.fill('#pre-auction-quantity', '7');
  expect(await toastOnConfirm(app)).toBe('已预约 7 份活动份额');
  expect(app.text('.auction-hero')).toContain('已预约 10 / 300 份');
  expect(app.has('[data-pre-auction][disabled]')).toBe(true);

  await openReservations(app);
  await app.click('取消预约');
  expect(await toastOnConfirm(app)).toBe('预拍预约已取消，活动库存已回补');
  expect(app.texts('.reservation-card')[0]).toMatch(/已取消.*7 份.*取消原因：参与计划有变/);
});

test('a visit is booked in the chosen hall and cancelled with a note', async () => {
  const app = await openClient('#/venue');
  expect(app.text('[data-venue-appointment][disabled]')).toBe('本账户已预约');
  const firstHallGoods = app.texts('.venue-good');

  // Done before the hall is chosen, so that the card drawn next reads 1 of 1 left.
  openExchangeDatabase(app).exec('UPDATE venue_sessions SET capacity = 1');
  await app.click('版权典藏专题展');
  expect(app.text('.session-card')).toContain('余 1 / 1 人');
  expect(app.texts('.venue-good').filter((good) => firstHallGoods.includes(good))).toEqual([]);
  const route = hashOf(app);
  await app.click('预约到场');
  expect(await toastOnConfirm(app)).toBe('展厅到场预约已提交');
  expect(app.has('.session-card.reserved')).toBe(true);
  // Booking must leave the member in the chosen hall.
  expect(hashOf(app)).toBe(route);

  await openReservations(app);
  await app.click('线下到场');
  await app.click('取消到场');
  await app.fill('取消原因', 'OTHER');
  await app.fill('原因说明', '<b>出差</b>');
  expect(await toastOnConfirm(app)).toBe('到场预约已取消，场次容量已释放');
  // The tags must come back as plain text. Drawn as markup, they would be missing from the card's
  // text.
  expect(app.texts('.reservation-card').find((card) => card.includes('版权'))).toContain('取消原因：<b>出差</b>');
});
