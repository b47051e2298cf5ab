/*
 * Exercises returning a purchase, from the listing of eligible trades through the refund, message
 * and receipt to the audit. A shared setup makes one purchase of 10 and hands back a helper that
 * returns it, with fields a test may override. The tests then cover the normal path and its
 * repetition, the refusals, a fee equal to the refund, and an audit over rows changed behind the
 * service's back. Amounts are in hundredths, so 66.00 appears as 6600.
 */
import { expect, test } from 'vitest';
import { BUYER, refusalOf, SELLER } from '../testing/exchange-fixture.ts';
import { createTestMarket } from '../testing/market-fixture.ts';
import type { ReturnInput } from './returns.ts';

/** The buyer has bought 10 at 66.00. */
function afterPurchase() {
  const market = createTestMarket();
  market.relist('66.00');
  const buyId = market.take(market.offer(10, '66.00'), 10).business_no;
  // Input is spread last, so a test can replace the buyer or the trade number as well as add
  // fields.
  const giveBack = (input: ReturnInput = {}) =>
    market.service.returnPurchasedTrade({ fundAccount: BUYER, buyId, ...input });
  return { ...market, buyId, giveBack };
}

// The refund is 66_000 less a fee of 198, so the buyer's cash rises by 65_802. The seller's cash
// is compared before and after because the proceeds stay with the seller.
test('a return refunds once, and touches only the buyer', () => {
  const { service, buyId, giveBack, cash, position, contents, expectSoundBooks } = afterPurchase();
  const [buyerBefore, sellerBefore] = [cash(BUYER).available, cash(SELLER)];
  expect(service.returnEligibility({ fundAccount: BUYER })).toMatchObject([{ buy_id: buyId, net_refund: 65_802 }]);
  // Trading is switched off before the return is asked for, to show that a return does not depend
  // on it.
  service.configureMarketControl({ tradingEnabled: false });

  // A lower-case stock code and an actor with spaces around it are both accepted, and the actor is
  // stored trimmed.
  const view = giveBack({ stockCode: 'jade', actor: ' h5-customer ' });
  expect(view).toMatchObject({ buy_fund: 66_000, fee: 198, net_refund: 65_802, returned_by: 'h5-customer' });
  expect(cash(SELLER)).toEqual(sellerBefore);
  // Emptying the position leaves its cost price at 6600, since a return takes amounts away and
  // does not touch the cost.
  expect(position(BUYER)).toMatchObject({ current_amount: 0, enable_amount: 0, cost_price: 6600 });
  expect(service.listAdminMessages({ type: 'PERSONAL_MESSAGE' })[0]?.message_text).toBe(
    `<p>退货单号：${view.return_no}</p>` +
      '<p>已退回 青玉璧（JADE）10 份，退款总额 660.00 元，服务费 1.98 元，实际到账 658.02 元。</p>',
  );
  expect(service.tradeReturnReceiptForAccount({ fundAccount: BUYER, returnNo: view.return_no }).ledger).toMatchObject({
    hash_valid: true,
    cash_before: buyerBefore,
    cash_after: buyerBefore + 65_802,
    position_before: 10,
    position_after: 0,
    fund_flows: [{ occur_balance: 66_000 }, { occur_balance: 198 }],
  });

  const before = contents();
  // The goods are already gone at this point, so a repeat succeeds only because the earlier return
  // is found before the position is checked.
  expect(giveBack({ amount: '10' })).toEqual(view);
  expect(contents()).toEqual(before);
  expect(service.returnEligibility({ fundAccount: BUYER })).toEqual([]);
  expect(service.listTradeReturns({ stockCode: 'jade', query: '买家' })).toEqual([view]);
  expect(service.tradeReceiptForAccount({ fundAccount: BUYER, businessNo: buyId }).after_sales.returned).toBe(true);
  expectSoundBooks();
});

// Each row gives the expected code, the change to the request and a statement run beforehand. The
// two position cases stop at different places: too few free goods fail the check while drafting,
// whereas a low current amount passes it and is caught by the guarded update. A minimum fee of
// 66_001 makes the refund -1.
test.each([
  ['TRADE_NOT_FOUND', { buyId: 'B0' }, ''],
  ['NOT_TRADE_BUYER', { fundAccount: SELLER }, ''],
  ['RETURN_STOCK_MISMATCH', { stockCode: 'INK' }, ''],
  ['INVALID_INTEGER', { amount: -1 }, ''],
  ['PARTIAL_RETURN_NOT_SUPPORTED', { amount: 9 }, ''],
  ['INSUFFICIENT_RETURN_POSITION', {}, 'UPDATE positions SET enable_amount = 9'],
  ['INSUFFICIENT_RETURN_POSITION', {}, 'UPDATE positions SET current_amount = 9'],
  ['INVALID_RETURN_REFUND', {}, 'UPDATE instruments SET min_fee = 66001'],
])('a return refused with %s leaves only a risk event', (code, change, sql) => {
  const { db, service, giveBack, contents } = afterPurchase();
  db.exec(sql);
  const before = contents();
  expect(refusalOf(() => giveBack(change)).code).toBe(code);
  // The tables must be as they were, and the refusal still has to show up among the risk events.
  expect(contents()).toEqual(before);
  expect(service.listRiskEvents()).toMatchObject([{ operation: 'GOODS_RETURN', error_code: code }]);
});

// A minimum fee of 660.00 equals the whole 66_000, so the net refund is 0. That is accepted,
// unlike a negative one, and with no cash entry in the ledger the receipt has null for both cash
// balances.
test('a fee that takes the whole refund moves no cash', () => {
  const { service, relist, giveBack } = afterPurchase();
  relist('66.00', { minFee: '660.00' });
  const { ledger } = service.tradeReturnReceiptForAccount({ fundAccount: BUYER, returnNo: giveBack().return_no });
  expect(ledger).toMatchObject({ entry_count: 2, cash_before: null, cash_after: null, fund_flows: [] });
});

test('the audit exposes a return that disagrees with its trade or has no ledger entries', () => {
  const { db, service, buyId, giveBack } = afterPurchase();
  expect(service.returnAudit()).toMatchObject({ ok: true, returnCount: 0, netRefund: 0 });
  const returnNo = giveBack().return_no;
  expect(service.returnAudit()).toMatchObject({ ok: true, returnedAmount: 10, serviceFee: 198 });

  // One return is given both problems at once: a price that differs from the trade's 6600, and no
  // entries under its number. The audit is expected to name it twice.
  db.exec(
    "UPDATE trade_returns SET original_price = 1; DELETE FROM asset_ledger_entries WHERE event_type = 'GOODS_RETURN'",
  );
  expect(service.returnAudit().issues).toEqual([
    { code: 'RETURN_TRADE_MISMATCH', returnNo, businessNo: buyId },
    { code: 'RETURN_LEDGER_MISSING', returnNo },
  ]);
});
