/*
 * Tests both reports through the service of an exchange fixture, with the clock set by hand. The
 * cases on date ranges run against each report in turn, since both share the same handling of
 * periods. The rest play out a small story across midnight in Shanghai and compare the rows,
 * totals and ratings with exact figures. Order matters in those stories, because each action is
 * dated by the clock at that moment.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { setClock } from '../../testing/clock.ts';
import { BUYER, createEmptyExchange, refusalOf, SELLER, STOCK } from '../../testing/exchange-fixture.ts';
import { createTradingDay } from '../testing/trading-day.ts';

// The market is in Shanghai, where these are the last minute of 2 March and the first of 3 March.
const BEFORE_MIDNIGHT = '2026-03-02T15:59:59.000Z';
const AFTER_MIDNIGHT = '2026-03-02T16:00:00.000Z';

// The stories move the clock past midnight, so each test has to start from the same instant again.
beforeEach(() => setClock(BEFORE_MIDNIGHT));

describe.each([
  ['operatingReport', 'INVALID_REPORT_RANGE', 'REPORT_RANGE_TOO_LARGE'],
  ['riskDashboard', 'INVALID_RISK_RANGE', 'RISK_RANGE_TOO_LARGE'],
] as const)('%s', (name, reversed, tooLong) => {
  it('covers the last 30 days unless told otherwise, and is all zeros on an empty exchange', () => {
    const { range, days, summary, audit } = createEmptyExchange().service[name]();
    expect(range).toEqual({ startDate: '2026-02-01', endDate: '2026-03-02', dayCount: 30, timezone: 'Asia/Shanghai' });
    // Days come newest first, so the last of the thirty is the start date.
    expect([days[0]?.business_date, days[29]?.business_date]).toEqual(['2026-03-02', '2026-02-01']);
    // Collapsing the values into a set proves that each is 0, the ratios included, though nothing
    // is there to divide by.
    expect(new Set(Object.values(summary))).toEqual(new Set([0]));
    expect(audit.ok).toBe(true);
  });

  it('covers 366 days at most', () => {
    const report = createEmptyExchange().service[name];
    // The end defaults to 2 March 2026, which is 365 days after this start, and counting both ends
    // makes 366. The compact form of the date is accepted too.
    expect(report({ startDate: '20250302' }).days).toHaveLength(366);
    // One day earlier makes 367 days.
    expect(refusalOf(() => report({ startDate: '2025-03-01' })).code).toBe(tooLong);
    // This start is the day after the default end, so the count of days comes to 0.
    expect(refusalOf(() => report({ startDate: '2026-03-03' })).code).toBe(reversed);
  });
});

describe('the operating report', () => {
  // The trade and the seller's deposit fall on 2 March; the return and the withdrawal fall on 3
  // March, once the clock has moved.
  function twoDaysOfBusiness() {
    const { db, service, businessNo } = createTradingDay();
    service.transferFunds({ fundAccount: SELLER, direction: 'DEPOSIT', amount: '1000' });
    setClock(AFTER_MIDNIGHT);
    service.returnPurchasedTrade({ fundAccount: BUYER, buyId: businessNo, amount: 4 });
    service.transferFunds({ fundAccount: BUYER, direction: 'WITHDRAWAL', amount: '50' });
    service.transferFunds({ fundAccount: SELLER, direction: 'DEPOSIT', amount: '7', remark: 'unfinished' });
    // Only transfers with status 2 are reported, so this one must vanish from the deposits of 3
    // March.
    db.exec("UPDATE fund_transfers SET inbktrans_status = 1 WHERE remark = 'unfinished'");
    return service;
  }

  it('counts each piece of business on its day in the market’s time zone', () => {
    const service = twoDaysOfBusiness();
    // The header is cut off, and the final empty string comes from the line break that ends the
    // CSV. On 3 March the refund is 420.00 less the fee of 1.26, which is 418.74, and the net
    // transaction amount is negative because the trade itself belongs to the day before.
    expect(service.operatingReportCsv({ startDate: '2026-03-02' }).split('\r\n').slice(1)).toEqual([
      '2026-03-03,0,0,0.00,0.00,0.00,0.00,1,4,420.00,1.26,418.74,0,0.00,1,50.00,-50.00,0,1,1.26,-420.00',
      '2026-03-02,1,4,420.00,1.26,1.26,2.52,0,0,0.00,0.00,0.00,1,1000.00,0,0.00,1000.00,2,2,2.52,420.00',
      '',
    ]);
    // On 3 March alone the seller has nothing but the unfinished deposit, so only the buyer is
    // active.
    expect(service.operatingReport({ startDate: '2026-03-03' }).accounts).toMatchObject([{ fund_account: BUYER }]);
  });

  it('adds the period up by product and by account', () => {
    // The platform fee of 378 is 126 from each side of the trade plus 126 for the return. All that
    // was traded was returned, so the return rate is 10000 basis points and the product's net
    // amount is 0.
    expect(twoDaysOfBusiness().operatingReport()).toMatchObject({
      summary: { activeAccountCount: 2, platformFee: 378, averageTradePrice: 10500, returnRateBps: 10000 },
      products: [{ stock_code: STOCK, otc_name: '青玉璧', net_transaction_amount: 0, platform_fee: 378 }],
      accounts: [
        { fund_account: SELLER, sell_count: 1, trade_fee: 126, gross_activity: 142000 },
        { fund_account: BUYER, buy_count: 1, trade_fee: 126, gross_activity: 88874 },
      ],
      audit: { ok: true },
    });
  });
});

describe('the risk dashboard', () => {
  // One refusal falls on 2 March and two on 3 March. Each order is a valid bid with one thing
  // wrong, so the first two fail for lack of funds and the third for an unknown stock.
  function threeRefusals() {
    const fixture = createTradingDay();
    const bid = { fundAccount: BUYER, stockCode: STOCK, otcProp: 'BUY', amount: 1, price: '100' };
    const refuse = (fault: object) => refusalOf(() => fixture.service.placeEntrust({ ...bid, ...fault }));
    refuse({ amount: 5000 });
    setClock(AFTER_MIDNIGHT);
    refuse({ amount: 6000 });
    refuse({ stockCode: '=cmd()' });
    return fixture;
  }

  it('groups refusals by day, code and operation', () => {
    const { service } = threeRefusals();
    // The unknown stock code counts as an affected product, because the events are counted by the
    // code they carry, whether or not such an instrument exists.
    expect(service.riskDashboard({ startDate: '2026-03-02' })).toMatchObject({
      summary: { eventCount: 3, highEventCount: 2, lowEventCount: 1, affectedAccountCount: 1, affectedProductCount: 2 },
      days: [
        { business_date: '2026-03-03', event_count: 2, high_count: 1, low_count: 1, unique_account_count: 1 },
        { business_date: '2026-03-02', event_count: 1 },
      ],
      codes: [
        { error_code: 'INSUFFICIENT_FUNDS', count: 2, level: 'HIGH', last_seen_at: AFTER_MIDNIGHT },
        { error_code: 'STOCK_NOT_FOUND', count: 1 },
      ],
      operations: [{ operation: 'ENTRUST_CREATE', count: 3, high_count: 2 }],
    });
    const [, newest, ...rest] = service.riskEventsCsv({ startDate: '2026-03-03' }).trim().split('\r\n');
    // The quote before =cmd() keeps a spreadsheet from reading the cell as a formula. The message
    // needs none, as it begins with other text.
    expect(newest).toBe(
      `2026-03-03,${AFTER_MIDNIGHT},LOW,ENTRUST_CREATE,BUYER,'=cmd(),,STOCK_NOT_FOUND,藏品 =cmd() 不存在`,
    );
    expect(rest).toHaveLength(1);
  });

  it('rates every account and instrument by its share and its status', () => {
    const { db, service } = threeRefusals();
    service.createInstrument({ stockCode: 'HALTED', lastPrice: '1', enabled: false });
    service.createInstrument({ stockCode: 'QUIET', lastPrice: '1' });
    service.createAccount({ fundAccount: 'LIMITED' });
    // Any status but ACTIVE makes an account restricted, which gives the warning its count of 1.
    db.exec("UPDATE accounts SET trading_status = 'BUY_ONLY' WHERE fund_account = 'LIMITED'");
    // The order of the rows is part of the expectation: the highest concentration comes first, and
    // the warnings name those first rows. Warnings leave audit.ok true.
    expect(service.riskDashboard()).toMatchObject({
      accounts: [
        { fund_account: SELLER, asset_concentration_bps: 5249, required_position_reserve: 6, risk_level: 'HIGH' },
        { fund_account: BUYER, frozen_cash_ratio_bps: 19, risk_event_count: 3, risk_level: 'MEDIUM' },
        { fund_account: 'LIMITED', total_asset: 0, risk_level: 'MEDIUM' },
      ],
      products: [
        { stock_code: STOCK, holder_count: 2, market_value: 1050000, buy_order_count: 1, risk_level: 'HIGH' },
        { stock_code: 'HALTED', enabled: false, risk_level: 'HIGH' },
        { stock_code: 'QUIET', risk_level: 'LOW' },
      ],
      audit: {
        ok: true,
        cashReserveMatched: true,
        positionReserveCovered: true,
        warnings: [
          { code: 'ACCOUNT_ASSET_CONCENTRATION', target: SELLER, valueBps: 5249 },
          { code: 'PRODUCT_MARKET_CONCENTRATION', target: STOCK, valueBps: 10000 },
          { code: 'RESTRICTED_ACCOUNTS', count: 1 },
          { code: 'HALTED_PRODUCTS', count: 1 },
        ],
      },
    });
  });
});
