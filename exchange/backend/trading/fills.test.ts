/*
 * Exercises fills against a test market, covering the cash and goods that move, the messages and
 * events that follow, and the refusals. Each test builds its own market, lists orders with offer
 * or bid, and tries to fill them with take. It then compares balances, rows or events with figures
 * that can be worked out by hand. Money is counted in hundredths, so '103.00' reads back as 10300.
 */
import { expect, test, vi } from 'vitest';
import { makeId } from '../domain/record-numbers.ts';
import { BUYER, refusalOf, SELLER, STOCK } from '../testing/exchange-fixture.ts';
import { createTestMarket, DEALER, type TestMarket } from '../testing/market-fixture.ts';

/**
 * Writes the column directly, past the ledger, so the tests that use it do not go on to check the
 * books. The amount is in hundredths.
 */
const setCash = ({ db }: TestMarket, fundAccount: string, cash: number) =>
  db.prepare('UPDATE accounts SET cash_available = ? WHERE fund_account = ?').run(cash, fundAccount);

test('taking an offer moves cash and goods, and tells both sides', () => {
  const { service, offer, take, cash, position, events, expectSoundBooks } = createTestMarket();
  const order = offer(10, '103.00');
  const trade = take(order, 5, { fundAccount: DEALER, levelPrice: '103' });

  // Five units at 10300 make 51500. The seller is the one who listed, so the sale side alone
  // carries an order number.
  expect(trade).toMatchObject({ sell_entrust_no: order.entrust_no, buy_entrust_no: null, business_balance: 51_500 });
  expect(cash(DEALER).available).toBe(10_000_000 - 51_500 - 155);
  expect(cash(SELLER).available).toBe(10_000_000 + 51_500 - 155);
  // The cost is an average without the fee: 100 units at 10000 plus 5 at 10300 is 1051500, and
  // over 105 units that gives 10014. With the fee of 155 it would round to 10016.
  expect(position(DEALER)).toMatchObject({ enable_amount: 105, cost_price: 10_014, today_buy_amount: 5 });
  expect(position(SELLER)).toMatchObject({ current_amount: 95, frozen_amount: 5, today_sell_amount: 5 });
  expect(service.getEntrust(order.entrust_no)).toMatchObject({ entrust_status: 7, charged_fee: 155 });
  expect(service.instrument(STOCK)).toMatchObject({ last_price: 10_300, total_amount: 5, total_balance: 51_500 });

  expect(service.listAdminMessages({ fundAccount: SELLER })).toMatchObject([
    {
      subject: '成交回报 · 卖出 青玉璧',
      message_text:
        `<p>成交编号：${trade.business_no}</p>` +
        '<p>您已卖出 青玉璧（JADE）5 份，成交价 103.00 元，成交金额 515.00 元，卖方手续费 1.55 元。</p>',
    },
  ]);
  expect(service.listAdminMessages({ fundAccount: DEALER })[0]?.message_text).toContain('买方手续费 1.55 元');
  const [outgoing] = service.listOutbox();
  expect(outgoing).toMatchObject({ topic: 'trade.executed', payload: { side: null, execution_no: '' } });
  // The outbox copy must not name the parties, while the internal event below has to carry both.
  expect(outgoing?.payload).not.toHaveProperty('buyer_account');
  expect(events.at(-1)?.data).toMatchObject({ buyer_account: DEALER, seller_account: SELLER });

  take(order, 5);
  expect(service.getEntrust(order.entrust_no)).toMatchObject({ entrust_status: 8, remaining_amount: 0 });
  expectSoundBooks();
});

// The listing freezes 1000 plus one minimum fee of 100. The first fill takes 500 + 100 and leaves
// 500 frozen, but the second needs 600 as well, so the missing 100 has to come from available
// cash: 99 is refused and 100 just passes.
test('a reserve that the per-fill minimum fee outruns is topped up from available cash', () => {
  const market = createTestMarket();
  market.relist('1.00');
  const order = market.bid(10, '1.00');
  market.take(order, 5);
  expect(market.cash(BUYER).frozen).toBe(500);

  setCash(market, BUYER, 99);
  expect(refusalOf(() => market.take(order, 5)).message).toBe('举牌方冻结资金不足');
  setCash(market, BUYER, 100);
  market.take(order, 5);
  expect(market.cash(BUYER)).toEqual({ available: 0, frozen: 0 });
});

// The fee on the whole order is 2.8, rounded to 3, which makes the reserve 1003. Each half pays
// 1.4, rounded to 1, so the two fills use 1002 and the last unit must be released.
test('what rounding leaves of a reserve goes back with the last fill', () => {
  const { relist, bid, take, cash, expectSoundBooks } = createTestMarket();
  relist('1.00', { minFee: '0', commissionRate: 0.0028 });
  const order = bid(10, '1.00');
  expect(order.reserved_cash).toBe(1003);
  take(order, 5);
  take(order, 5);
  expect(cash(BUYER)).toEqual({ available: 10_000_000 - 1002, frozen: 0 });
  expectSoundBooks();
});

// One unit at 50 with a minimum fee of 100 leaves the seller 50 short, so 49 in cash is refused
// and 50 ends at zero.
test('a seller whose fee is more than the proceeds must have the difference', () => {
  const market = createTestMarket();
  market.relist('0.50');
  const order = market.offer(1, '0.50');
  setCash(market, SELLER, 49);
  expect(refusalOf(() => market.take(order, 1)).code).toBe('INSUFFICIENT_FEE');
  setCash(market, SELLER, 50);
  market.take(order, 1);
  expect(market.cash(SELLER).available).toBe(0);
});

// Several cases break two rules at once to pin the order of the checks. SELF_TRADE also asks for
// 11 of 10 units, OVERFILL also carries a stale price, and PRICE_CHANGED also has no cash.
// BUY_ONLY is set on all accounts, so the buying taker passes and it is the seller's side that is
// refused.
test.each([
  ['TRADING_DISABLED', {}, 'UPDATE market_control SET trading_enabled = 0'],
  ['ENTRUST_NOT_FOUND', { entrustNo: 'E0' }, ''],
  ['PRICE_OUT_OF_RANGE', {}, 'UPDATE instruments SET last_close_price = 5000'],
  ['STOCK_MISMATCH', { stockCode: 'INK' }, ''],
  ['ENTRUST_INACTIVE', { entrustBs: '1' }, 'UPDATE entrusts SET entrust_status = 6'],
  ['SIDE_MISMATCH', { entrustBs: '1', fundAccount: SELLER }, ''],
  ['SELF_TRADE', { fundAccount: SELLER, amount: 11 }, ''],
  ['ACCOUNT_TRADING_RESTRICTED', { amount: 11 }, "UPDATE accounts SET trading_status = 'BUY_ONLY'"],
  ['OVERFILL', { amount: 11, levelPrice: '99' }, ''],
  ['PRICE_CHANGED', { levelPrice: '99' }, 'UPDATE accounts SET cash_available = 0'],
  ['INSUFFICIENT_FUNDS', {}, 'UPDATE accounts SET cash_available = 50149'],
  ['FROZEN_POSITION_MISMATCH', {}, 'UPDATE positions SET frozen_amount = 4'],
])('a fill refused with %s leaves only a risk event', (code, change, sql) => {
  const { db, service, offer, take, contents } = createTestMarket();
  // The second instrument has to exist, or the mismatch case would fail at the lookup before the
  // codes are compared.
  service.createInstrument({ stockCode: 'INK', lastPrice: '100.00' });
  const order = offer(10);
  db.exec(sql);
  // Taken after the case's SQL, so the comparison covers what the refused fill did and not the
  // setup.
  const before = contents();

  expect(refusalOf(() => take(order, 5, change)).code).toBe(code);
  expect(contents()).toEqual(before);
  expect(service.listRiskEvents()).toMatchObject([{ operation: 'DELIST_EXECUTE', error_code: code }]);
});

test('a listing or a fill that the funds do not cover uses up no record number', () => {
  const market = createTestMarket();
  const order = market.offer(10);
  setCash(market, BUYER, 0);
  // Reading the counter uses up a number itself, which is why the final check expects exactly one
  // more than before.
  const counter = () => Number(makeId('').slice(-4));
  const before = counter();

  refusalOf(() => market.bid(1));
  refusalOf(() => market.take(order, 1));
  expect(counter()).toBe(before + 1);
});

test('a repeated key fills once, even after the market has closed', () => {
  const { service, offer, take, contents } = createTestMarket();
  const order = offer(10);
  const trade = take(order, 5, { idempotencyKey: 'tap' });
  service.configureMarketControl({ tradingEnabled: false });
  const before = contents();

  // The text '5' counts as the same request as the number 5, and the stored trade comes back
  // although the market is closed. A different amount under the same key is a conflict.
  expect(take(order, 5, { idempotencyKey: 'tap', amount: '5' })).toEqual(trade);
  expect(refusalOf(() => take(order, 4, { idempotencyKey: 'tap' })).code).toBe('IDEMPOTENCY_CONFLICT');
  expect(contents()).toEqual(before);
});

test('a fill triggers a price alert once, ahead of its own event', () => {
  const { service, offer, take, events } = createTestMarket();
  service.setPriceAlert({ fundAccount: DEALER, stockCode: STOCK, direction: 'ABOVE', targetPrice: '102.00' });
  const order = offer(2, '102.00');
  take(order, 1);
  take(order, 1);
  const topics = events.map((event) => event.type).filter((type) => /^(trade|price_alert)\./.test(type));
  // Both fills are at the target price, yet the alert fires on the first alone.
  expect(topics).toEqual(['price_alert.triggered', 'trade.executed', 'trade.executed']);
});

test('no statement of a fill walks a table, so its cost does not grow with the history', () => {
  const { db, offer, bid, take } = createTestMarket();
  // One listing of each side, so that the statements for a buying and a selling maker are both
  // captured.
  const listings = [offer(1), bid(1)];
  const prepare = vi.spyOn(db, 'prepare');
  // Keys are scoped by taker, so the same text can serve both fills as long as the takers differ.
  for (const listing of listings) take(listing, 1, { idempotencyKey: 'key' });
  const statements = new Set(prepare.mock.calls.map(([sql]) => sql));
  // The spy has to go before the plans are asked for, or the EXPLAIN statements would pass through
  // it too.
  prepare.mockRestore();

  const scanning = [...statements].filter((sql) => {
    // One null per placeholder is enough, because EXPLAIN QUERY PLAN describes a statement without
    // running it, inserts and updates included.
    const args = Array.from(sql.matchAll(/\?/g), () => null);
    const plan = db.prepare(`EXPLAIN QUERY PLAN ${sql}`).all<{ detail: string }>(...args);
    return plan.some((step) => step.detail.startsWith('SCAN'));
  });
  // Reading the ledger's head starts a backward scan and stops at its first row.
  expect(scanning).toEqual([expect.stringMatching(/FROM asset_ledger_entries ORDER BY id DESC LIMIT 1$/)]);
});
