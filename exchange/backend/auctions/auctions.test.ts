/*
 * Tests activities, eligibility and pre-auction orders together against a store of their own for
 * each test. openAuction creates the SPRING activity with ten pieces at 50 and returns a reserve
 * function for the buyer, which most tests then use to bring about the state they need. The clock
 * is set to the start of the period before each test, so SPRING is open unless a test moves the
 * time or changes the terms.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { setClock } from '../testing/clock.ts';
import { BUYER, createTestExchange, refusalOf, SELLER, STOCK } from '../testing/exchange-fixture.ts';
import type { AuctionActivityInput } from './activities.ts';
import type { PreAuctionInput } from './reservations.ts';

const START = '2026-03-01T00:00:00.000Z';
const END = '2026-03-08T00:00:00.000Z';
const SPRING = { activityId: 'SPRING', stockCode: STOCK, sharePrice: '50', shareNum: 10, startAt: START, endAt: END };
const ENTRY = { activityId: 'SPRING', fundAccount: BUYER };

/**
 * The terms given replace single fields of SPRING, so a test states only what differs.
 */
function openAuction(terms: AuctionActivityInput = {}) {
  const fixture = createTestExchange();
  fixture.service.upsertAuctionActivity({ ...SPRING, ...terms });
  const reserve = (tradeNum: number, input: PreAuctionInput = {}) =>
    fixture.service.createPreAuction({ ...ENTRY, tradeNum, ...input });
  return { ...fixture, reserve };
}

beforeEach(() => setClock(START));

describe('auction activities', () => {
  // The first three rows sit on the edges of the period: one millisecond before the start, the
  // start itself and the end. The last is also before the start, yet reads as paused, because the
  // flag is checked before the clock.
  it.each([
    ['2026-02-28T23:59:59.999Z', true, 'SCHEDULED', 2],
    [START, true, 'ACTIVE', 1],
    [END, true, 'ENDED', 3],
    ['2026-02-01T00:00:00.000Z', 'Off', 'PAUSED', 3],
  ])('at %s with enabled %s reads %s', (now, enabled, name, code) => {
    const { service } = openAuction();
    setClock(now);
    // The id carries an address fragment, which is cut off at the "#" before the lookup.
    expect(service.setAuctionActivityEnabled({ activityId: 'SPRING#/detail', enabled })).toMatchObject({
      activity_name: '青玉璧拍卖专场',
      activity_status_name: name,
      activity_status: code,
    });
  });

  it('pages after filtering by state', () => {
    const { service } = openAuction();
    service.upsertAuctionActivity({ ...SPRING, activityId: 'WINTER', enabled: false });
    // Both activities start at the same time, so WINTER comes first by descending id. Cutting to
    // one row before filtering would keep the paused WINTER and return nothing.
    expect(service.listAuctionActivities({ status: 'active', limit: 1 })).toMatchObject([{ activity_id: 'SPRING' }]);
    // The stock code is matched whatever its case.
    expect(service.listAuctionActivities({ status: 'all', stockCode: 'jade' })).toHaveLength(2);
  });

  it.each([
    [{ activityId: 'A#1' }, 'INVALID_ACTIVITY_ID'],
    [{ name: ' ' }, 'MISSING_ACTIVITY_NAME'],
    [{ sharePrice: '0' }, 'INVALID_ACTIVITY_PRICE'],
    [{ startAt: 'soon' }, 'INVALID_ACTIVITY_TIME'],
    [{ endAt: START }, 'INVALID_ACTIVITY_WINDOW'],
    [{ participationMode: 'secret' }, 'INVALID_PARTICIPATION_MODE'],
    [{ perAccountLimit: -1 }, 'INVALID_ACCOUNT_RESERVATION_LIMIT'],
  ])('refuses %o and stores nothing', (fault, code) => {
    const { service, countRows } = createTestExchange();
    // Each case spoils one field of valid terms, so the code returned can only come from that
    // field.
    expect(refusalOf(() => service.upsertAuctionActivity({ ...SPRING, ...fault })).code).toBe(code);
    expect(countRows('auction_activities')).toBe(0);
  });

  it('can be cut down to what is reserved, and no further', () => {
    const { service, reserve } = openAuction();
    reserve(4);
    const cutTo = (shareNum: number) => service.upsertAuctionActivity({ ...SPRING, shareNum });
    expect(refusalOf(() => cutTo(3)).code).toBe('ACTIVITY_QUANTITY_BELOW_SOLD');
    // Four offered and four reserved leave none, which ends the activity though its period still
    // runs.
    expect(cutTo(4)).toMatchObject({ trade_success_num: 4, activity_status_name: 'ENDED' });
  });
});

describe('eligibility', () => {
  it('admits only enabled whitelist entries to a directional activity', () => {
    const { service, reserve } = openAuction({ participationMode: 'directional', perAccountLimit: 3 });
    // The quantity is reported even to an account that is refused; 3 is the activity's limit per
    // account.
    expect(service.auctionEligibility(ENTRY)).toMatchObject({ reason: 'NOT_IN_WHITELIST', trade_num: 3 });
    expect(service.upsertAuctionEligibility({ ...ENTRY, enabled: false }).reason).toBe('WHITELIST_ENTRY_DISABLED');
    expect(refusalOf(() => reserve(1))).toMatchObject({ code: 'AUCTION_ACCOUNT_NOT_ELIGIBLE', statusCode: 403 });

    service.upsertAuctionEligibility({ ...ENTRY, maxQuantity: 99 });
    // The entry's own limit takes the place of the activity's 3, and 99 comes out as 10, the whole
    // quantity on offer.
    expect(service.listAuctionEligibility({ query: '买家' })).toMatchObject([{ can_buy: true, account_limit: 10 }]);
    service.deleteAuctionEligibility(ENTRY);
    // A second delete finds no entry and is refused, unlike a second cancellation of an order.
    expect(refusalOf(() => service.deleteAuctionEligibility(ENTRY)).code).toBe('AUCTION_ELIGIBILITY_NOT_FOUND');
  });

  it('holds an account to its own limit, after the stock has been checked', () => {
    const { service, reserve } = openAuction();
    // The activity is open to all, so the disabled entry does not shut the buyer out, but its
    // limit of 2 still counts.
    service.upsertAuctionEligibility({ ...ENTRY, maxQuantity: 2, enabled: false });
    // Eleven breaks both limits, and the message shows that the stock is checked first.
    expect(refusalOf(() => reserve(11)).message).toBe('活动剩余数量不足，当前可预拍 10');
    expect(refusalOf(() => reserve(3)).message).toBe('本次最多可预约 2');
    reserve(2);
    // The two reserved pieces use up the limit, so the message no longer speaks of a single
    // request but of the account.
    expect(refusalOf(() => reserve(1)).message).toBe('当前账户已达到活动预约上限 2');
    expect(service.auctionEligibility(ENTRY)).toMatchObject({ reason: 'ACCOUNT_LIMIT_REACHED', trade_num: 0 });
  });

  it('turns away an account that may not buy', () => {
    const { db, service, reserve } = openAuction();
    // Changed directly in the database after the activity was opened, so the account's status has
    // to be read at the time of the request.
    db.exec("UPDATE accounts SET trading_status = 'SELL_ONLY'");
    expect(service.auctionEligibility(ENTRY).reason).toBe('ACCOUNT_TRADING_RESTRICTED');
    expect(refusalOf(() => reserve(1)).code).toBe('ACCOUNT_TRADING_RESTRICTED');
  });
});

describe('pre-auction orders', () => {
  it('take stock once for a key, and give it back once', () => {
    const { service, reserve } = openAuction();
    const order = reserve(10, { idempotencyKey: 'k' });
    // The same key returns the first order. A second reservation would fail, since the first took
    // all ten pieces.
    expect(reserve(10, { idempotencyKey: 'k' })).toEqual(order);
    expect(refusalOf(() => reserve(1)).message).toBe('拍卖活动当前状态为已结束');

    const cancel = (fundAccount: string) =>
      service.cancelPreAuctionForAccount({ preAuctionNo: order.pre_auction_no, fundAccount });
    // Ownership is checked before anything changes, so the buyer's own cancellation below still
    // succeeds.
    expect(refusalOf(() => cancel(SELLER)).statusCode).toBe(403);
    expect(cancel(BUYER)).toMatchObject({ trade_status: 7, cancel_reason: '用户取消', cancelled_by: 'customer:BUYER' });
    // Repeated on purpose: the checks below would show 20 pieces given back, a second cancelled
    // order or a third message if it took effect again.
    cancel(BUYER);
    expect(service.auctionActivity('SPRING')).toMatchObject({ remaining_num: 10, cancelled_order_count: 1 });
    // The newest message comes first.
    expect(service.listOutbox().map(({ topic }) => topic)).toEqual(['pre_auction.cancelled', 'pre_auction.completed']);
    expect(service.auctionInventoryAudit()).toMatchObject({ ok: true, reservedQuantity: 0, cancelledOrderCount: 1 });
  });

  it('stay active when the stock does not add up, and the audit says why', () => {
    const { db, service, reserve } = openAuction();
    const preAuctionNo = reserve(8).pre_auction_no;
    // Breaks two records at once: the activity counts 5 pieces although the order holds 8, and the
    // order's amount no longer fits its price.
    db.exec('UPDATE auction_activities SET trade_success_num = 5; UPDATE pre_auction_orders SET trade_amount = 1');
    // Giving 8 back to a counter of 5 would take it below zero, so the cancellation is refused and
    // the order keeps its status.
    const refusal = refusalOf(() => service.cancelPreAuction({ preAuctionNo }));
    expect(refusal.code).toBe('AUCTION_ACTIVITY_INVENTORY_MISMATCH');
    expect(service.listPreAuctionOrders({ status: '5' })).toHaveLength(1);
    // The audit works out what should be there from the orders: 8 pieces, and 8 times 5000 minor
    // units, which is 40000.
    expect(service.auctionInventoryAudit().issues).toMatchObject([
      { code: 'RESERVED_QUANTITY_MISMATCH', recorded: 5, expected: 8 },
      { code: 'ORDER_AMOUNT_MISMATCH', preAuctionNo, recorded: 1, expected: 40000 },
    ]);
  });

  it('are exported with the member’s text defused', () => {
    const { service, reserve } = openAuction({ name: '春拍,首场' });
    const orderNo = reserve(2, { paidAccount: '=1+1' }).pre_auction_no;
    // The first line holds the column names and is skipped.
    const [, row] = service.preAuctionOrdersCsv().split('\r\n');
    // The name is quoted because it contains a comma, and the account text gets a leading
    // apostrophe so that a spreadsheet shows =1+1 instead of calculating it. Amounts are written
    // in whole units with two decimals: two pieces at 50.00 make 100.00.
    expect(row).toBe(`${orderNo},SPRING,"春拍,首场",BUYER,JADE,2,50.00,100.00,有效预约,'=1+1,${START},,,`);
    expect(refusalOf(() => service.preAuctionOrdersCsv({ status: 'abc' })).code).toBe('INVALID_PRE_AUCTION_STATUS');
  });
});
