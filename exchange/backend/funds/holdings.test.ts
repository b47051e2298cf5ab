/*
 * Checks price alerts, the watchlist, portfolio figures and position details through the service.
 * Alerts and details are driven by real fills from `fillAt`, while the portfolio cases set
 * positions directly so that the shares of the total are exact.
 */
import { describe, expect, test } from 'vitest';
import type { ExchangeService } from '../exchange-service.ts';
import { BUYER, createTestExchange, refusalOf, SELLER, STOCK } from '../testing/exchange-fixture.ts';

const ALERT = { fundAccount: BUYER, stockCode: STOCK };

/** The seller lists ten, and the buyer takes four of them. */
function fillAt(service: ExchangeService, price: string) {
  // The order must come first, because the buyer's call needs its number. Six pieces stay listed
  // after each fill.
  const { entrust_no } = service.placeEntrust({ fundAccount: SELLER, stockCode: STOCK, amount: 10, price, otcProp: 2 });
  return service.delist({ fundAccount: BUYER, stockCode: STOCK, entrustNo: entrust_no, amount: 4, entrustBs: 2 });
}

describe('price alerts', () => {
  test('a fill that reaches the target triggers the alert once', () => {
    const { service, events } = createTestExchange();
    const { alert_no } = service.setPriceAlert({ ...ALERT, targetPrice: '108' });
    // A second target for the same account, instrument and direction replaces the first and keeps
    // the alert number; the opposite direction below adds a second alert.
    expect(service.setPriceAlert({ ...ALERT, targetPrice: '105' }).alert_no).toBe(alert_no);
    service.setPriceAlert({ ...ALERT, direction: 'below', targetPrice: '90' });
    expect(service.watchlistForAccount(ALERT).items).toMatchObject([{ stock_code: STOCK, active_alert_count: 2 }]);

    // 104.99 is one fen short, 105 meets the target exactly, and 106 finds the alert already
    // triggered, so the recorded price stays 10,500 and one event is sent.
    for (const price of ['104.99', '105', '106']) fillAt(service, price);
    expect(service.listPriceAlerts(ALERT)).toMatchObject([
      { status: 'ACTIVE', direction: 'BELOW' },
      { status: 'TRIGGERED', triggered_price: 10_500 },
    ]);
    expect(events.filter(({ type }) => type === 'price_alert.triggered')).toHaveLength(1);
    expect(service.listAdminMessages({ query: alert_no })).toMatchObject([
      {
        subject: '价格提醒 · 青玉璧',
        message_text: expect.stringContaining('青玉璧（JADE）已涨至您的目标价 105.00 元'),
      },
    ]);
  });

  test('a target that is already met triggers at once, however long or odd the name', () => {
    const { service } = createTestExchange();
    // The name is 203 characters long and holds markup, so the subject has to be cut to 160 and
    // the body has to escape the tag.
    service.createInstrument({ stockCode: STOCK, name: `<b>${'玉'.repeat(200)}`, lastPrice: '100' });
    // The last price equals the target, and equality counts as met without waiting for a fill.
    expect(service.setPriceAlert({ ...ALERT, targetPrice: '100' }).status).toBe('TRIGGERED');
    const [message] = service.listAdminMessages();
    expect(message?.subject).toHaveLength(160);
    expect(message?.message_text).toContain('<p>&lt;b&gt;玉');
  });

  test('only its owner cancels an alert, and its instrument stays watched until removed', () => {
    const { service } = createTestExchange();
    const alertNo = service.setPriceAlert({ ...ALERT, targetPrice: '108' }).alert_no;
    const cancel = (fundAccount: string) => service.cancelPriceAlert({ fundAccount, alertNo });
    // Another account is told that the alert does not exist, not that it belongs to someone else.
    expect(refusalOf(() => cancel(SELLER)).code).toBe('PRICE_ALERT_NOT_FOUND');
    expect(cancel(BUYER)).toMatchObject({ status: 'CANCELLED', already_cancelled: false });
    // Cancelling again succeeds and only reports that it was done before.
    expect(cancel(BUYER).already_cancelled).toBe(true);

    // Setting the alert put the instrument on the watchlist, and cancelling does not take it off.
    expect(service.watchlistForAccount(ALERT).total).toBe(1);
    const toggle = service.setWatchlist({ fundAccount: BUYER, stockCode: 'jade', favorite: 'off' });
    expect(toggle).toMatchObject({ stock_code: STOCK, favorite: false, created_at: null });
  });
});

describe('portfolio', () => {
  // All instruments share one price, so amounts stand in for value: 60 of 100 is a share of 0.6,
  // 40 is 0.4 and 25 is 0.25.
  test.each([
    [[], 'BALANCED'],
    [[40, 60, 0], 'HIGH'],
    [[30, 40, 30], 'MEDIUM'],
    [[25, 25, 25, 25], 'BALANCED'],
  ])('holdings of %j are %s', (amounts, level) => {
    const { service } = createTestExchange();
    for (const [index, amount] of amounts.entries()) {
      const { stock_code } = service.createInstrument({ stockCode: `S${index}`, lastPrice: '12' });
      service.setPosition({ fundAccount: BUYER, stockCode: stock_code, amount, costPrice: '10' });
    }
    // A price of 12 against a cost of 10 gives (12 − 10) / 10 = 0.2. The position of zero is not
    // counted here, though the legacy list below still returns it.
    expect(service.portfolioForAccount({ fundAccount: BUYER }).summary).toMatchObject({
      position_count: amounts.filter(Boolean).length,
      unrealized_rate: amounts.length ? 0.2 : 0,
      concentration_level: level,
    });
    expect(service.positions(BUYER)).toHaveLength(amounts.length);
  });

  test('the detail shows trades, open orders and a ledger that exposes an edit', () => {
    const { db, service } = createTestExchange();
    const detail = (fundAccount: string) => service.positionDetailForAccount({ fundAccount, stockCode: ' jade ' });
    expect(refusalOf(() => detail(BUYER)).code).toBe('POSITION_NOT_FOUND');
    fillAt(service, '100');

    // The buyer pays 40,000 plus a fee of 120; the seller receives 40,000 less 120, which is
    // 39,880.
    expect(detail(BUYER).trades).toMatchObject([{ side: 'BUY', cash_effect: -40_120, position_effect: 4 }]);
    // Listing ten left 90 available, and the four sold leave six on offer.
    expect(detail(SELLER)).toMatchObject({
      liquidity: { available_quantity: 90, active_sell_quantity: 6 },
      trading: { sell_quantity: 4, total_fee: 120 },
      trades: [{ cash_effect: 39_880, position_effect: -4, receipt_available: true }],
      ledger: { event_count: 3, hash_valid: true },
    });

    db.exec("UPDATE asset_ledger_entries SET delta = 1 WHERE event_type = 'ENTRUST_CREATE'");
    const { ledger } = detail(SELLER);
    // Only the edited entry in the middle fails, which locates the change, while one bad entry is
    // enough to fail the whole ledger.
    expect([ledger.hash_valid, ...ledger.events.map((event) => event.hash_valid)]).toEqual([false, true, false, true]);
  });
});
