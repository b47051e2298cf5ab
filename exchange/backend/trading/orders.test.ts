/*
 * Follows orders through listing, cancelling and account restrictions, and checks that cash and
 * goods move between available and frozen without loss. A test starts from a fresh market, acts
 * through the service, then compares balances, statuses, events or the whole stored contents.
 * Refusals are compared by code or HTTP status, and some tests also check what a refusal leaves
 * behind. Direct SQL appears only where a state is needed that the test does not reach through
 * orders.
 */
import { describe, expect, test } from 'vitest';
import { setClock } from '../testing/clock.ts';
import { BUYER, refusalOf, SELLER, STOCK } from '../testing/exchange-fixture.ts';
import { createTestMarket, DEALER } from '../testing/market-fixture.ts';

describe('listing', () => {
  // The bid holds 100,000 plus a fee of 300, so available cash drops from 10,000,000 to 9,899,700.
  // The clock reads 16:05 on 6 March in UTC, which is already 00:05 on 7 March in the market, and
  // the order carries that later date. The offer at 95.00 lies below the bid, yet no trade
  // follows: a listing waits until someone takes it.
  test('a bid reserves notional and fee, an offer freezes goods, and crossed listings do not trade', () => {
    setClock('2026-03-06T16:05:07Z');
    const { service, bid, offer, cash, position, countRows, expectSoundBooks } = createTestMarket();
    expect(bid(10)).toMatchObject({ reserved_cash: 100_300, entrust_date: '20260307', entrust_time: '000507' });
    expect(offer(100, '95.00')).toMatchObject({ anonymous: 'Y', protocol_id: 'entrust-local', otc_name: '青玉璧' });

    expect(cash(BUYER)).toEqual({ available: 9_899_700, frozen: 100_300 });
    expect(position(SELLER)).toMatchObject({ current_amount: 100, enable_amount: 0, frozen_amount: 100 });
    expect(countRows('trades')).toBe(0);
    expect(service.listOutbox()[0]).toMatchObject({ topic: 'entrust.created', payload: { otc_prop: '0S0' } });
    expectSoundBooks();
  });

  // Each case also breaks a later rule where it can, which pins the order of the checks.
  test.each([
    [{ fundAccount: 'NOBODY', stockCode: 'NONE' }, 'ACCOUNT_NOT_FOUND'],
    [{ stockCode: 'NONE', amount: 0 }, 'STOCK_NOT_FOUND'],
    [{ amount: 1.5, price: '01.00' }, 'INVALID_INTEGER'],
    [{ price: '0', amount: 10_001 }, 'INVALID_PRICE'],
    [{ amount: 10_001, price: '110.01' }, 'ORDER_AMOUNT_LIMIT'],
    [{ price: '110.01', otcProp: '3' }, 'PRICE_OUT_OF_RANGE'],
    [{ otcProp: '3' }, 'INVALID_SIDE'],
    [{ amount: 1000 }, 'INSUFFICIENT_FUNDS'],
    [{ otcProp: '2' }, 'INSUFFICIENT_POSITION'],
  ])('%o is refused with %s and leaves only a risk event', (change, code) => {
    const { service, contents } = createTestMarket();
    const before = contents();
    // The change is spread last, so a case replaces just the fields it names in an otherwise valid
    // bid. With an amount of 1000 the notional equals the buyer's 10,000,000 exactly, and it is
    // the fee that makes the funds fall short.
    const listing = { fundAccount: BUYER, stockCode: STOCK, amount: 1, price: '100.00', otcProp: '1', ...change };
    expect(refusalOf(() => service.placeEntrust({ ...listing, idempotencyKey: 'k' })).code).toBe(code);
    // The contents compare equal even though a risk event was written, so that snapshot does not
    // include risk events.
    expect(contents()).toEqual(before);
    expect(service.listRiskEvents()).toMatchObject([{ operation: 'ENTRUST_CREATE', error_code: code }]);
  });

  test('the book shows a taker the other side, best price first, then oldest', () => {
    const { service, bid, offer, take } = createTestMarket();
    // The dearest offer is listed first and the two at 100.00 follow, so insertion order alone
    // would give the wrong book.
    const [dear, older, newer] = [offer(1, '102.00'), offer(5), offer(3, '100.00', DEALER)];
    const [low, high] = [bid(1, '95.00'), bid(1, '99.00')];
    // A partial fill does not cost the order its place ahead of the newer one at the same price.
    // The book then shows 4, the remainder, in both amount fields.
    take(older, 1);
    const book = (input: object) => service.listBook({ stockCode: 'jade', entrustBs: '2', ...input });
    const numbers = (rows: { entrust_no: string }[]) => rows.map((row) => row.entrust_no);

    expect(numbers(book({}))).toEqual(numbers([older, newer, dear]));
    expect(book({})[0]).toMatchObject({ amount: 4, entrust_amount: 4, level_price: '100.00' });
    expect(numbers(book({ entrustBs: '1' }))).toEqual(numbers([high, low]));
    // The price limits include their own value: a maximum of 100 keeps the offers at 100.00, and a
    // minimum of 102 keeps the one at 102.00. The excluded account is matched after its
    // surrounding spaces are removed.
    expect(numbers(book({ maxPrice: '100', excludeFundAccount: ` ${SELLER} ` }))).toEqual(numbers([newer]));
    expect(numbers(book({ minPrice: '102' }))).toEqual(numbers([dear]));
  });
});

describe('cancelling', () => {
  // Four units at 99.99 cost 39,996, and the fee on that, 119.988, is charged as 120. Everything
  // else that the bid had frozen must return, so frozen cash ends at exactly 0. Status 5 marks a
  // cancellation after a fill, and a second cancel is refused because the order is no longer
  // active.
  test('a partly filled bid gives its reserve back to the fen', () => {
    const { service, bid, take, cash, events, expectSoundBooks } = createTestMarket();
    const order = bid(10, '99.99');
    take(order, 4);
    const cancel = () => service.cancelEntrust({ fundAccount: BUYER, entrustNo: order.entrust_no });

    expect(cancel()).toMatchObject({ entrust_status: 5, remaining_amount: 0, reserved_cash: 0, charged_fee: 120 });
    expect(cash(BUYER)).toEqual({ available: 10_000_000 - 39_996 - 120, frozen: 0 });
    expect(events.at(-1)?.data).toMatchObject({ status_name: '部成已撤', cancel_reason: 'USER_REQUEST' });
    expect(refusalOf(cancel).code).toBe('ENTRUST_INACTIVE');
    expectSoundBooks();
  });

  // The refused attempt is recorded as a risk event under the order's number. The owner's cancel
  // then gives status 6, since nothing was filled, and all 100 units become available again.
  test('only the owner may cancel, and may do so while the market is closed', () => {
    const { service, offer, position } = createTestMarket();
    const entrustNo = offer(4).entrust_no;
    service.configureMarketControl({ tradingEnabled: false });

    expect(refusalOf(() => service.cancelEntrust({ fundAccount: BUYER, entrustNo })).statusCode).toBe(403);
    expect(service.listRiskEvents()).toMatchObject([{ operation: 'ENTRUST_CANCEL', reference_no: entrustNo }]);
    expect(service.cancelEntrust({ fundAccount: SELLER, entrustNo }).entrust_status).toBe(6);
    expect(position(SELLER)).toMatchObject({ enable_amount: 100, frozen_amount: 0 });
  });

  test('all of an account’s orders go at once, oldest first', () => {
    const { service, bid, offer, expectSoundBooks } = createTestMarket();
    const orders = [bid(10, '100.00', DEALER), offer(4, '105.00', DEALER)];
    // This offer belongs to another account, so it must not appear in the dealer's released
    // position of 4.
    offer(7);
    const cancelAll = () => service.cancelAllEntrustsForAccount({ fundAccount: DEALER });

    expect(cancelAll()).toMatchObject({
      already_clear: false,
      released_cash: 100_300,
      released_position: 4,
      entrust_nos: orders.map((order) => order.entrust_no),
    });
    // With nothing left to cancel the call still succeeds and reports already_clear, whereas
    // cancelling a single inactive order is refused.
    expect(cancelAll()).toMatchObject({ already_clear: true, cancelled_count: 0 });
    expectSoundBooks();
  });

  test('a restriction cancels the orders that it forbids, and repeating it writes nothing', () => {
    const { service, bid, offer, contents, events, expectSoundBooks } = createTestMarket();
    const [buying, selling] = [bid(10, '100.00', DEALER), offer(4, '105.00', DEALER)];
    const restrict = (status: string, reason = '') =>
      service.setAccountTradingStatus({ fundAccount: DEALER, status, reason });
    expect(refusalOf(() => restrict('SELL_ONLY')).code).toBe('ACCOUNT_STATUS_REASON_REQUIRED');

    // SELL_ONLY forbids buying, so the bid is cancelled and the offer stays. The cancellation
    // event comes before the status event, and the status is accepted in lower case.
    expect(restrict('sell_only', '核查')).toMatchObject({ cash_frozen: 0, cancelled_entrust_nos: [buying.entrust_no] });
    expect(events.slice(-2).map((event) => event.type)).toEqual([
      'entrust.cancelled',
      'account.trading_status_changed',
    ]);
    expect(refusalOf(() => bid(1, '100.00', DEALER)).code).toBe('ACCOUNT_TRADING_RESTRICTED');
    // The remaining offer gives a notional of 4 × 10,500 = 42,000. The one risk counted is the
    // refused bid; the earlier refusal for a missing reason is not among them.
    expect(service.accountTradingSafety({ fundAccount: DEALER })).toMatchObject({
      permissions: { buy_allowed: false, sell_allowed: true },
      account: { total_asset: 11_000_000 },
      summary: { active_notional: 42_000, frozen_position_from_orders: 4 },
      active_orders: [{ entrust_no: selling.entrust_no }],
      risk: { total_count: 1, grouped: [{ error_code: 'ACCOUNT_TRADING_RESTRICTED', count: 1 }] },
    });

    const before = contents();
    // A repeat with the same status and reason is recognisable by the absence of updated_by.
    // Returning to ACTIVE clears the reason, even when one is given.
    expect(restrict('SELL_ONLY', '核查')).not.toHaveProperty('updated_by');
    expect(contents()).toEqual(before);
    expect(restrict('ACTIVE', '解除')).toMatchObject({ status_reason: '', updated_by: 'system' });
    expectSoundBooks();
  });
});

test('the safety view exposes frozen cash that no order accounts for', () => {
  const { db, service, offer } = createTestMarket();
  offer(4);
  // The seller's order accounts for 4 of the 9 frozen units, which leaves 5 over and still counts
  // as sufficient. Cash must match exactly, and no bid explains the 100, so the view as a whole is
  // unhealthy.
  db.exec('UPDATE accounts SET cash_frozen = 100; UPDATE positions SET frozen_amount = 9');
  expect(service.accountTradingSafety({ fundAccount: SELLER }).freeze_coverage).toMatchObject({
    healthy: false,
    cash_exact: false,
    position_sufficient: true,
    position_other_frozen: 5,
  });
});
