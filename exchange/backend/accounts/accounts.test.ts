/*
 * Checks accounts, cash limits, instruments and positions through the service of a test exchange,
 * built afresh in each test. Some tests write to the database directly first, to set up values
 * that the service call under test must keep. Refusals are caught with `refusalOf` and compared by
 * code, status or message.
 */
import { describe, expect, test } from 'vitest';
import { money } from '../domain/money.ts';
import { BUYER, createTestExchange, refusalOf, SELLER, STOCK } from '../testing/exchange-fixture.ts';
import { createTestMarket, DEALER, type TestMarket } from '../testing/market-fixture.ts';

describe('accounts', () => {
  test('a reset replaces name and cash through the ledger, and keeps the restriction', () => {
    const { db, service } = createTestExchange();
    // Without a WHERE this restricts all accounts. The odd creation date makes it visible if a
    // reset replaced it.
    db.exec("UPDATE accounts SET trading_status = 'BUY_ONLY', status_reason = '核查', created_at = '2020'");
    // The id is trimmed and no name is given, so the name falls back to the id.
    const reset = service.createAccount({ fundAccount: ` ${BUYER} `, balance: '1.50' });

    expect(reset).toMatchObject({ user_name: BUYER, cash_available: 150, created_at: '2020' });
    // The ledger holds the difference: 150 minus the opening 10,000,000 minor units is -9,999,850.
    expect(service.listAssetLedger({ limit: 1 })).toMatchObject([{ delta: -9_999_850, reference_no: BUYER }]);
    // The first call passes an id and a lower-case side, the next one the row itself; both forms
    // are accepted.
    expect(service.ensureAccountCanTrade(BUYER, 'buy')).toEqual(reset);
    expect(refusalOf(() => service.ensureAccountCanTrade(reset, 'SELL'))).toMatchObject({
      statusCode: 409,
      message: '账户 BUYER 当前状态 BUY_ONLY，不允许卖出',
      details: { requested_side: 'SELL', reason: '核查' },
    });
  });

  test('a platform user id resolves to its account', () => {
    const { service } = createTestExchange();
    service.upsertCustomerProfile({ fundAccount: BUYER, userId: 'user-7' });
    // In order: a user id found through its profile after trimming, an account id, a text that is
    // neither, and a blank that becomes empty.
    expect([' user-7 ', SELLER, 'nobody', ' '].map(service.resolveFundAccount)).toEqual([BUYER, SELLER, 'nobody', '']);
  });
});

describe('the most cash that an account can hold', () => {
  /** Each readies a credit to the dealer, of the amount beside it. */
  const credits: [string, number, (market: TestMarket) => () => unknown][] = [
    [
      'a deposit',
      1,
      ({ service }) =>
        () =>
          service.transferFunds({ fundAccount: DEALER, direction: 'IN', amount: '0.01' }),
    ],
    [
      'an offer that is taken',
      9900,
      ({ offer, take }) => {
        const listing = offer(1, '100.00', DEALER);
        return () => take(listing, 1);
      },
    ],
    [
      'a sweep of the bids',
      19_800,
      ({ bid, sweep }) => {
        // Two bids of one unit make the sweep credit 9,900 twice. The first credit alone would fit
        // below the limit, so the refusal must leave nothing of either behind.
        bid(1);
        bid(1);
        return () => sweep(2, { fundAccount: DEALER, entrustBs: '1' });
      },
    ],
    [
      'a return',
      9900,
      ({ service, offer, take }) => {
        // The purchase is made before the test resets the dealer's cash, so what it cost does not
        // affect the limit.
        const buyId = take(offer(1), 1, { fundAccount: DEALER }).business_no;
        return () => service.returnPurchasedTrade({ fundAccount: DEALER, buyId });
      },
    ],
  ];

  // Preparation comes before the reset, which then sets the cash so that the credit overshoots the
  // maximum by exactly one minor unit. For the deposit of 1 the balance is the maximum itself; for
  // 9,900 it is 9,899 below.
  test.each(credits)('is reached, and never passed, by %s', (_, amount, prepare) => {
    const market = createTestMarket();
    const { service } = market;
    const credit = prepare(market);
    service.createAccount({ fundAccount: DEALER, balance: money(Number.MAX_SAFE_INTEGER - amount + 1) });
    // Freezes at least 90,000 minor units, more than any of the credits. Available cash alone
    // would now have room, so the refusal proves that frozen cash is counted.
    const { entrust_no: entrustNo } = market.bid(10, '90.00', DEALER);

    const before = market.contents();
    expect(refusalOf(credit)).toMatchObject({ statusCode: 400, code: 'MONEY_OVERFLOW' });
    expect(market.contents()).toEqual(before);

    // Taking out one minor unit makes the same credit fit exactly. It can be run again because the
    // refusal changed nothing.
    service.transferFunds({ fundAccount: DEALER, direction: 'OUT', amount: '0.01' });
    credit();
    service.cancelEntrust({ fundAccount: DEALER, entrustNo });
    expect(market.cash(DEALER)).toEqual({ available: Number.MAX_SAFE_INTEGER, frozen: 0 });
    expect(service.ledgerAudit().issues).toEqual([]);
  });
});

describe('instruments', () => {
  test('an overwrite in another letter case keeps the code and the totals', () => {
    const { db, service, events } = createTestExchange();
    // Set directly, so that an overwrite which recomputed or cleared the total would show.
    db.exec('UPDATE instruments SET total_amount = 9');
    const row = service.createInstrument({ stockCode: 'jade', lastPrice: 5, commissionRate: 0.0025, enabled: 'false' });

    expect(row).toMatchObject({ stock_code: STOCK, total_amount: 9, last_close_price: 500, commission_rate_ppm: 2500 });
    expect(events).toMatchObject([{ type: 'instrument.updated', data: { stock_code: STOCK, enabled: false } }]);
    expect(refusalOf(() => service.commission('Jade')).message).toBe('藏品 Jade 已停牌');
  });

  // Where two values are wrong, the expected code fixes the order of the checks: order amount,
  // then commission, then OTC percent, then minimum fee.
  test.each([
    [{ stockCode: ' ' }, 'MISSING_STOCK_CODE'],
    [{ commissionRate: 'x', maxOrderAmount: 0 }, 'INVALID_INTEGER'],
    [{ commissionRate: 'x', otcPercent: 2 }, 'INVALID_COMMISSION'],
    [{ otcPercent: 1.5, minFee: 'x' }, 'INVALID_OTC_PERCENT'],
    [{ minFee: '0.001' }, 'INVALID_MONEY'],
  ])('%j is refused with %s', (input, code) => {
    const { service } = createTestExchange();
    expect(refusalOf(() => service.createInstrument({ stockCode: 'NEW', lastPrice: '1', ...input })).code).toBe(code);
  });
});

test('a position is overwritten at the last price, but not while part of it is frozen', () => {
  const { service } = createTestExchange();
  const overwrite = () => service.setPosition({ fundAccount: SELLER, stockCode: 'jade', amount: '40' });
  expect(overwrite()).toMatchObject({ stock_code: STOCK, current_amount: 40, enable_amount: 40, cost_price: 10_000 });
  expect(service.ledgerAudit().ok).toBe(true);

  // The sell order freezes one unit, and the same overwrite that passed above is now refused.
  service.placeEntrust({ fundAccount: SELLER, stockCode: STOCK, amount: 1, price: '100', otcProp: 2 });
  expect(refusalOf(overwrite).code).toBe('POSITION_HAS_FROZEN_BALANCE');
});
