/*
 * Checks the figures that the market views derive from the order book and from trades. A test
 * builds its own market with createTestMarket, places bids and offers or takes them, then reads
 * one or more views through the service. Expected values are worked out from those orders. Where
 * dates matter, setClock runs before the market is built and again between trades, so each trade
 * falls on the day the test intends.
 */
import { describe, expect, test } from 'vitest';
import { setClock } from '../testing/clock.ts';
import { BUYER, refusalOf, SELLER, STOCK } from '../testing/exchange-fixture.ts';
import { createTestMarket, DEALER } from '../testing/market-fixture.ts';

describe('depth', () => {
  // The imbalance is the difference between the sides as a percentage of their sum: 5 against 4
  // gives 1 / 9, or 11.11, which still counts as balanced, while 20 either way is heavy. A side
  // with nothing opposite it is THIN even at 100 units. Bids and offers here share one default
  // price, so equal prices count as crossed.
  test.each([
    [0, 0, 'EMPTY', 'EMPTY', 0],
    [0, 100, 'SELL_ONLY', 'THIN', -100],
    [5, 4, 'BALANCED', 'THIN', 11.11],
    [4, 6, 'SELL_HEAVY', 'NORMAL', -20],
    [60, 40, 'BUY_HEAVY', 'DEEP', 20],
  ])('%i bid against %i offered is %s and %s', (buying, selling, pressure, liquidity, imbalance_percent) => {
    const { service, bid, offer } = createTestMarket();
    if (buying) bid(buying);
    if (selling) offer(selling);
    expect(service.marketDepthAnalytics({ fundAccount: BUYER, stockCode: STOCK })).toMatchObject({
      pressure: { code: pressure, imbalance_percent },
      liquidity: { code: liquidity },
      best: { crossed: buying > 0 && selling > 0 },
    });
  });

  // The sell notional is 5 × 10,300 + 4 × 10,400 = 93,100, although a levels value of 1.7 shows
  // just one level on each side. Of the 9 units offered, 6 are the seller's own, which leaves 3 to
  // buy.
  test('totals cover every level, and what a member can take leaves out their own orders', () => {
    const { service, bid, offer } = createTestMarket();
    offer(2, '103.00');
    offer(3, '103.00', DEALER);
    offer(4, '104.00');
    bid(1, '99.00');
    bid(6);
    expect(service.marketDepthAnalytics({ fundAccount: SELLER, stockCode: 'jade', levels: 1.7 })).toMatchObject({
      best: { bid_price: 10_000, ask_price: 10_300, spread: 300, midpoint: 10_150, spread_percent: 2.9557 },
      liquidity: { visible_level_count: 2, total_level_count: 4 },
      totals: { sell: { order_count: 3, amount: 9, notional: 93_100, own_amount: 6 } },
      executable: { buy_amount: 3, sell_amount: 7 },
      books: { sells: [{ price: 10_300, amount: 5, own_order_count: 1 }], buys: [{ price: 10_000 }] },
    });
  });
});

test('candles follow the market’s days, and the trend the UTC day', () => {
  setClock('2026-03-05T01:30:00Z');
  const { service, offer, take } = createTestMarket();
  expect(service.trend(STOCK)).toMatchObject({ times: '0930', holPrice: '100.00', minuteBusinessAmount: '0' });
  expect(service.kline(STOCK, 'week')).toMatchObject({ week_businessAmount: '[["20260305",0]]' });

  for (const price of ['101.00', '104.00', '98.00', '102.00']) take(offer(1, price), 1);
  // This is 07:50 on 6 March by the market's clock but still 5 March in UTC, so the trade opens a
  // second candle yet stays in the same trend.
  setClock('2026-03-05T23:50:00Z');
  take(offer(2, '103.00'), 2);

  // Each candle reads open, close, low, high. The first four trades share a minute, so open 101.00
  // and close 102.00 depend on the order of trading.
  expect(service.kline(STOCK)).toEqual({
    is_success: 'true',
    error_no: '0',
    day_date: '["20260305","20260306"]',
    day_businessAmount: '[["20260305",4],["20260306",2]]',
    day_hqKLineData: '[["101.00","102.00","98.00","104.00"],["103.00","103.00","103.00","103.00"]]',
  });
  expect(service.trend(STOCK).times).toBe('01:30,01:30,01:30,01:30,23:50');
  expect(service.quote(STOCK)).toMatchObject({ last_price: '103.00', change: '3.00', total_balance: '611.00' });
  expect(service.marketTrades({ stockCode: 'jade', limit: 0, entrustBs: 1 })).toMatchObject([
    { business_price: '103.00', otc_prop: '0S0', business_name: '委拍' },
  ]);
  // A new UTC day empties the trend, while the snapshot keeps its five points.
  setClock('2026-03-06T00:10:00Z');
  expect(service.trend(STOCK).minuteBusinessAmount).toBe('0');
  expect(service.marketSnapshot(STOCK).quotePoints).toHaveLength(5);
});

test('the overview counts a suspended instrument but ranks it by activity only', () => {
  setClock('2026-03-05T01:30:00Z');
  const { db, service, offer, take } = createTestMarket();
  service.createInstrument({ stockCode: 'INK', lastPrice: '50.00' });
  service.createInstrument({ stockCode: 'BELL', lastPrice: '10.00', enabled: false });
  // Writing the price directly leaves the closing prices alone: INK falls 2% from 50.00, and
  // suspended BELL would be up 390%. The average of 0.5 is (3 − 2) / 2, so BELL is left out of it.
  db.exec("UPDATE instruments SET last_price = 4900 WHERE stock_code IN ('INK', 'BELL')");
  service.setPriceAlert({ fundAccount: BUYER, stockCode: STOCK, targetPrice: '109.00' });
  take(offer(5, '103.00'), 2);

  expect(service.mobileMarketOverview({ fundAccount: BUYER, limit: 2 })).toMatchObject({
    market: { open: true, code: 'OPEN', business_date: '2026-03-05' },
    breadth: { suspended_count: 1, rising_count: 1, falling_count: 1, flat_count: 0, average_change_percent: 0.5 },
    totals: { trade_count: 1, trade_balance: 20_600, active_order_amount: 3, active_order_notional: 30_900 },
    account: { watchlist_count: 1, active_alert_count: 1 },
    rankings: {
      gainers: [{ stock_code: STOCK, change_percent: 3, favorite: true, active_sell_order_count: 1 }],
      losers: [{ stock_code: 'INK', last_trade_at: '' }],
      most_active: [{ stock_code: STOCK }, { stock_code: 'BELL' }],
    },
    recent_trades: [{ otc_name: '青玉璧', business_amount: 2 }],
  });
  expect(refusalOf(() => service.quote('BELL')).code).toBe('INSTRUMENT_SUSPENDED');
});
