/*
 * Checks that demo seeding gives a complete market and that it leaves existing data alone. The
 * test app comes already seeded, so calling the seed again shows what a second run does. The plain
 * test exchange stands for a store that belongs to someone else.
 */
import { expect, it } from 'vitest';
import { queryNumber } from '../../db/query.ts';
import { createTestExchange } from '../../testing/exchange-fixture.ts';
import { createTestApp, MEMBER } from '../testing/test-app.ts';
import { seedDemoData } from './seed.ts';

it('seeds a working market whose books balance', async () => {
  const { service } = (await createTestApp()).app;
  const { entrusts, trades, tradeReturns, auctionActivities, logisticsShipments } = service.state();

  // Twelve instruments with four orders each make 48, and two purchases in each of the first six
  // make 12.
  expect([entrusts.length, trades.length]).toEqual([48, 12]);
  expect(service.account(MEMBER).cash_available).toBe(99_577_156);
  // The member starts with 200 pieces and buys 3 and 2 more. The 4 in the pickup application are
  // still held but no longer available.
  expect(service.positions(MEMBER, 'wuhu1')).toMatchObject([{ current_amount: 205, enable_amount: 201 }]);
  // Prices are in fen: 258 yuan and 2 per cent more is 263.16. The return covers the 2 pieces
  // bought at that price.
  expect(tradeReturns).toMatchObject([{ stock_code: 'LTX', return_amount: 2, return_price: 26_316 }]);
  expect(service.unreadMessageCount(MEMBER)).toEqual({ total: 5, by_type: { PERSONAL_MESSAGE: 2, APPLY_MESSAGE: 3 } });
  // Four different names show that the offsets and the disabled flag put each activity in a state
  // of its own.
  expect(new Set(auctionActivities.map((activity) => activity.activity_status_name)).size).toBe(4);
  expect(logisticsShipments).toMatchObject([{ shipping_status: 'IN_TRANSIT' }]);
  expect(service.customerProfile('DEMOBUY2').full_address).toMatch(/^北京市.*街道/);
  expect(service.audit()).toMatchObject({ ok: true, issues: [] });
});

it('tops up only the sections that are empty', async () => {
  const { service, db } = (await createTestApp()).app;
  const count = (table: string) => queryNumber(db, `SELECT COUNT(*) FROM ${table}`);
  // Counted before the second run, to show that filling the venues again books nothing new in the
  // ledger.
  const ledgerEntries = count('asset_ledger_entries');
  db.exec('DELETE FROM venue_appointments; DELETE FROM venue_goods; DELETE FROM venues');

  // The result is false even though the venue tables are filled again, as the counts below show.
  expect(seedDemoData(service)).toBe(false);
  expect(['venues', 'venue_goods', 'venue_appointments', 'asset_ledger_entries'].map(count)).toEqual([
    2,
    9,
    1,
    ledgerEntries,
  ]);
});

it('leaves a profile empty that someone has emptied', async () => {
  const { service } = (await createTestApp()).app;
  const emptied = service.upsertCustomerProfile({ fundAccount: MEMBER, mobile: '', personAddress: '' });
  seedDemoData(service);
  // The whole profile is compared, including its update time, so writing the same values again
  // could be noticed too.
  expect(service.customerProfile(MEMBER)).toEqual(emptied);
});

it("leaves a store alone that holds other people's accounts, or only some of the demo's instruments", () => {
  const { service, countRows } = createTestExchange();
  // The fixture has two accounts of its own, which is why the final count is 3 once the member's
  // is added. That account and a single demo instrument are still not enough for seeding to start.
  expect(seedDemoData(service)).toBe(false);
  service.createAccount({ fundAccount: MEMBER });
  service.createInstrument({ stockCode: 'wuhu1', name: '华山五图', lastPrice: '100' });
  expect(seedDemoData(service)).toBe(false);
  expect([countRows('accounts'), countRows('venues')]).toEqual([3, 0]);
});
