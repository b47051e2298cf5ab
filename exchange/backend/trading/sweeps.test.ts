/*
 * Runs buying and selling sweeps in a fresh test market per test, and checks their fills, their
 * plan hash and what a refusal leaves behind. The usual path places orders, takes a preflight and
 * hands its hash to the sweep. Comparing contents() before and after a refusal shows that no
 * partial fill stayed.
 */
import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { BUYER, refusalOf, SELLER, STOCK } from '../testing/exchange-fixture.ts';
import { createTestMarket, DEALER } from '../testing/market-fixture.ts';

test('a sweep is refused after the book changed, and verified after a new preview', () => {
  const { service, offer, sweep, contents, expectSoundBooks } = createTestMarket();
  // The dearest offer is placed first, so the expected fill order can only come from sorting by
  // price, and by age between the two offers at 100.00.
  const [dear, older, newer] = [offer(10, '102.00'), offer(3), offer(4, '100.00', DEALER)];
  const preview = () =>
    service.continuousBuyPreflight({ fundAccount: BUYER, stockCode: 'jade', amount: 9, maxPrice: '103' });
  const stale = preview().plan_hash;
  // One unit at 99.00 changes the path from 3 + 4 + 2 to 1 + 3 + 4 + 1, which makes the earlier
  // hash stale although the amount and the bound are the same.
  const cheap = offer(1, '99.00', DEALER);
  const before = contents();

  expect(refusalOf(() => sweep(9, { maxPrice: '103', expectedPlanHash: stale }))).toMatchObject({
    code: 'CONTINUOUS_PLAN_CHANGED',
    details: { expected_plan_hash: stale, current_plan_hash: preview().plan_hash },
  });
  expect(contents()).toEqual(before);

  const { plan_hash, estimate } = preview();
  // The upper-case hash must still match, because the sweep lower-cases it before comparing.
  const confirm = () => sweep(9, { maxPrice: '103', expectedPlanHash: plan_hash.toUpperCase(), idempotencyKey: 'k' });
  const result = confirm();
  expect(result.trades.map((trade) => [trade.sell_entrust_no, trade.business_amount])).toEqual([
    [cheap.entrust_no, 1],
    [older.entrust_no, 3],
    [newer.entrust_no, 4],
    [dear.entrust_no, 1],
  ]);
  // The same key gives the stored result back. A second run would fail, since the book no longer
  // matches the hash, and the cash check below shows a single debit.
  expect(confirm()).toEqual(result);
  expect(service.account(BUYER).cash_available).toBe(10_000_000 - estimate.cash_required);
  expect(
    service.continuousExecutionReceiptForAccount({ fundAccount: BUYER, executionNo: result.execution_no }),
  ).toMatchObject({ ledger_complete: true, plan: { verified: true, hash: plan_hash, boundary_price: 10_300 } });
  expectSoundBooks();
});

test('the plan hash is taken over a fixed text', () => {
  const { offer, sweep } = createTestMarket();
  const { entrust_no } = offer(5);
  // Keys are in alphabetical order without spaces, and a missing bound counts as 0. Any change to
  // this text changes the hashes that members confirm.
  const text =
    `{"amount":2,"boundary_price":0,"fills":[{"entrust_no":"${entrust_no}","fill_amount":2,"price":10000}],` +
    '"fund_account":"BUYER","plan_version":1,"side":"BUY","stock_code":"jade"}';
  expect(sweep(2).plan_hash).toBe(createHash('sha256').update(text).digest('hex'));
});

test('a selling sweep takes the highest bids within its bound, and never the member’s own', () => {
  const { service, bid, sweep, expectSoundBooks } = createTestMarket();
  bid(5, '105.00', SELLER);
  bid(5, '99.00');
  bid(2, '101.00', DEALER);
  bid(9, '98.99');
  const input = { fundAccount: SELLER, stockCode: STOCK, minPrice: '99.00' };
  // Within the bound are 5 at 99.00 and 2 at 101.00, so 7 in all: the seller's own 5 and the bid
  // at 98.99 do not count, and 8 is too many.
  expect(refusalOf(() => sweep(8, { ...input, entrustBs: '1' })).code).toBe('INSUFFICIENT_BOOK_AMOUNT');

  // Two at 10100 and four at 9900 make 59800. Less the fee of 219 that leaves 59581, and 59800 / 6
  // rounds to 9967.
  const preview = service.continuousSellPreflight({ ...input, amount: 6 });
  expect(preview).toMatchObject({
    range: { min_price: 9900, available_amount: 7, own_excluded_amount: 5, order_count: 2 },
    estimate: { notional: 59_800, fee: 219, net_proceeds: 59_581, average_price: 9967, worst_price: 9900 },
    limits: { max_executable_quantity: 7 },
  });
  const { trades } = sweep(6, { ...input, entrustBs: '1', expectedPlanHash: preview.plan_hash });
  expect(trades.map((trade) => trade.buyer_account)).toEqual([DEALER, BUYER]);
  expectSoundBooks();
});

// The first case also has a bad amount, which proves that the hash format is checked first. In the
// last, 40000 covers the first fill of 30000 but not the second of 30300.
test.each([
  ['INVALID_PLAN_HASH', { expectedPlanHash: 'a'.repeat(63), amount: 0 }, ''],
  ['ORDER_AMOUNT_LIMIT', {}, 'UPDATE instruments SET max_order_amount = 5'],
  [
    'ACCOUNT_TRADING_RESTRICTED',
    {},
    `UPDATE accounts SET trading_status = 'SUSPENDED' WHERE fund_account = '${DEALER}'`,
  ],
  ['INSUFFICIENT_FUNDS', {}, 'UPDATE accounts SET cash_available = 40000'],
])('a sweep refused with %s keeps none of its fills', (code, change, sql) => {
  const { db, service, offer, sweep, contents } = createTestMarket();
  offer(3);
  offer(3, '101.00', DEALER);
  db.exec(sql);
  const before = contents();

  expect(refusalOf(() => sweep(6, change)).code).toBe(code);
  expect(contents()).toEqual(before);
  expect(service.listRiskEvents()).toMatchObject([{ operation: 'CONTINUOUS_DELIST', error_code: code }]);
});
