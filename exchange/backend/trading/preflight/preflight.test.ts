/*
 * Checks that a preflight predicts a trade's cost and lists the reasons against it without
 * changing anything. Single trades and sweeps are tried in turn, each against a market built for
 * the test. The order of the codes is part of what is checked, because reasons are collected in
 * the order the rules run. The legacy maximum is covered as the contrast, since it throws where a
 * preflight would report.
 */
import { describe, expect, test } from 'vitest';
import { BUYER, refusalOf, SELLER, STOCK } from '../../testing/exchange-fixture.ts';
import { createTestMarket, DEALER } from '../../testing/market-fixture.ts';
import type { BlockingReason } from './rules.ts';

const codesOf = ({ blocking }: { blocking: BlockingReason[] }) => blocking.map((reason) => reason.code);

describe('a single trade', () => {
  const terms = { fundAccount: BUYER, stockCode: STOCK, side: 'buy', amount: 5, price: '100.00' };

  // The fee is 0.3% of 50,000, or 150. Cash of 10,000,000 buys 997 units, costing 9,999,910 with
  // the fee, while 998 would cost 10,009,940; the listing then caps the buy at 8. The seller has
  // 100 units with 8 frozen by that listing, hence a maximum of 92.
  test('is estimated as it would be charged, and writes nothing', () => {
    const { service, offer, contents } = createTestMarket();
    const entrustNo = offer(8).entrust_no;
    const before = contents();

    expect(service.tradePreflight({ ...terms, entrustNo })).toMatchObject({
      allowed: true,
      instrument: { lower_price: 9000, upper_price: 11_000 },
      order: { entrust_no: entrustNo, remaining_amount: 8, status: 2 },
      estimate: { notional: 50_000, fee: 150, cash_required: 50_150, net_proceeds: 0 },
      limits: { max_quantity: 8, max_cash_quantity: 997 },
    });
    expect(service.tradePreflight({ ...terms, fundAccount: SELLER, side: 'SELL' })).toMatchObject({
      allowed: true,
      order: null,
      estimate: { cash_required: 0, net_proceeds: 49_850 },
      limits: { max_quantity: 92 },
    });
    expect(contents()).toEqual(before);
  });

  // An unreadable field gives one reason and no follow-on ones: a quantity or price that fails
  // becomes 0, which the later comparisons let through. In the same way 2 ** 52 units overflow the
  // notional, which becomes 0, so MONEY_OVERFLOW appears without INSUFFICIENT_FUNDS. At 10,001
  // units the product is still valid and the funds are tested.
  test.each([
    [{ entrustNo: '' }, ['MISSING_ENTRUST_NO']],
    [{ entrustNo: 'E0' }, ['ENTRUST_NOT_FOUND']],
    [{ amount: 'x', price: '1.234' }, ['INVALID_INTEGER', 'INVALID_MONEY']],
    [{ price: '0' }, ['INVALID_PRICE']],
    [{ fundAccount: SELLER, price: '120' }, ['PRICE_OUT_OF_RANGE', 'SELF_TRADE', 'PRICE_CHANGED']],
    [{ amount: 10_001 }, ['ORDER_AMOUNT_LIMIT', 'OVERFILL', 'INSUFFICIENT_FUNDS']],
    [{ amount: 2 ** 52 }, ['ORDER_AMOUNT_LIMIT', 'OVERFILL', 'MONEY_OVERFLOW']],
    [{ side: 'SELL' }, ['INSUFFICIENT_POSITION']],
  ])('with %o is blocked by %j', (change, codes) => {
    const { service, offer } = createTestMarket();
    const preflight = service.tradePreflight({ ...terms, entrustNo: offer(8).entrust_no, ...change });
    expect(codesOf(preflight)).toEqual(codes);
    expect(preflight.allowed).toBe(false);
  });

  test('reports a closed market, a restricted account and a suspended instrument instead of failing', () => {
    const { service, relist } = createTestMarket();
    service.configureMarketControl({ tradingEnabled: false });
    service.setAccountTradingStatus({ fundAccount: SELLER, status: 'BUY_ONLY', reason: '核查' });
    relist('100.00', { enabled: false });

    const preflight = service.tradePreflight({ ...terms, fundAccount: SELLER, side: 'SELL' });
    expect(preflight.market.open).toBe(false);
    // Strict equality also proves that a reason without details has no details key at all, not one
    // set to undefined.
    expect(preflight.blocking).toStrictEqual([
      { code: 'TRADING_DISABLED', message: '市场当前已休市' },
      {
        code: 'ACCOUNT_TRADING_RESTRICTED',
        message: '账户当前状态 BUY_ONLY，不允许卖出',
        details: { trading_status: 'BUY_ONLY', reason: '核查' },
      },
      { code: 'INSTRUMENT_SUSPENDED', message: '该拍品当前已停牌' },
    ]);
  });

  test('the legacy maximum refuses where a preflight would block', () => {
    const { service } = createTestMarket();
    expect(service.maxCanBuy(terms)).toBe(997);
    // The lower end of the band is 90.00, so this price misses it by one fen.
    expect(refusalOf(() => service.maxCanBuy({ ...terms, price: '89.99' })).code).toBe('PRICE_OUT_OF_RANGE');
  });
});

describe('a sweep', () => {
  test('that the book cannot fill is planned as far as it goes, without a hash or a test of funds', () => {
    const { service, offer } = createTestMarket();
    // With 505.00, five units fit: 300.00 + 202.00 plus a minimum fee of 1.00 on each of two fills
    // is 504.00. Six come to 603.00 + 2.00 = 605.00, the figure in the refusal below.
    service.createAccount({ fundAccount: BUYER, balance: '505.00' });
    offer(3);
    offer(27, '101.00');
    const preview = (amount: number, maxPrice = '200') =>
      service.continuousBuyPreflight({ fundAccount: BUYER, stockCode: STOCK, amount, maxPrice });

    // Thirty units cost far more than 505.00, yet the short book is the sole reason given.
    expect(preview(50)).toMatchObject({
      plan_hash: '',
      blocking: [{ code: 'INSUFFICIENT_BOOK_AMOUNT', details: { requested_amount: 50, available_amount: 30 } }],
      estimate: { filled_amount: 30, unfilled_amount: 20 },
      limits: { max_book_quantity: 30, max_affordable_quantity: 5 },
    });
    expect(preview(5).allowed).toBe(true);
    expect(preview(6).blocking).toEqual([{ code: 'INSUFFICIENT_FUNDS', message: '可用资金不足，预计需要 605.00 元' }]);
    expect(codesOf(preview(1, '1.234'))).toEqual(['INVALID_MONEY', 'INSUFFICIENT_BOOK_AMOUNT']);
  });

  test('names the first maker who could not go through with it, once for each reason', () => {
    const { db, service, bid } = createTestMarket();
    const [first] = [bid(2, '101.00'), bid(2, '100.00', DEALER)];
    // The bids stay listed while the frozen cash behind them is gone and their owners may no
    // longer buy. The seller is SELL_ONLY too, which still permits this sale.
    db.exec(`UPDATE accounts SET trading_status = 'SELL_ONLY', cash_frozen = 0; DELETE FROM positions`);

    const preflight = service.continuousSellPreflight({
      fundAccount: SELLER,
      stockCode: STOCK,
      amount: 4,
      minPrice: 1,
    });
    // Both makers fail for both reasons, but a code is kept only the first time it is added, so
    // the better-priced bid is the one named. Both fills remain in the plan.
    expect(preflight.blocking).toMatchObject([
      { code: 'INSUFFICIENT_POSITION', details: { requested_amount: 4, available_position: 0 } },
      { code: 'COUNTERPARTY_TRADING_RESTRICTED', details: { entrust_no: first.entrust_no } },
      { code: 'COUNTERPARTY_INSUFFICIENT_FUNDS', details: { entrust_no: first.entrust_no } },
    ]);
    expect(preflight.fills).toHaveLength(2);
  });
});
