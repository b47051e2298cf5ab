/*
 * Checks the receipts of orders, trades, executions and returns against a test market. The tests
 * trade through the service, read a receipt back and compare its figures with the ledger evidence
 * inside it. One test edits and deletes ledger rows directly to see which flags change, and the
 * last asks for records on behalf of accounts that have no claim to them. Each test builds its own
 * market, so their order does not matter.
 */
import { expect, test } from 'vitest';
import { BUYER, refusalOf, SELLER } from '../testing/exchange-fixture.ts';
import { createTestMarket, DEALER } from '../testing/market-fixture.ts';

// The bid for 10 is filled for 4 and then cancelled, which leaves 6 unfilled. The 4 cost 40_000
// and were charged 120, while the frozen cash still shows the 100_300 set aside for all 10.
test('an order’s receipt tells its whole life from the ledger', () => {
  const { service, bid, take } = createTestMarket();
  const order = bid(10);
  const mine = { fundAccount: BUYER, entrustNo: order.entrust_no };
  take(order, 4);
  // A second bid is filled in between, so the single trade and the 7 entries below also show that
  // other orders stay out of this receipt.
  take(bid(1), 1);
  service.cancelEntrust(mine);

  const receipt = service.entrustReceiptForAccount(mine);
  expect(receipt).toMatchObject({
    status: '部成已撤',
    order: { fill_rate: 0.4, unfilled_amount: 6, charged_fee: 120, initial_frozen_cash: 100_300 },
    trades: [{ side: 'BUY', business_balance: 40_000 }],
    ledger: { entry_count: 7, hash_valid: true },
  });
  expect(receipt.ledger.events.map((event) => event.event_type)).toEqual([
    'ENTRUST_CREATE',
    'TRADE_SETTLEMENT',
    'ENTRUST_CANCEL',
  ]);
  // Pins the exact fields of an entry and their order, so adding, dropping or moving one in the
  // evidence fails here.
  expect(Object.keys(receipt.ledger.events[0]?.entries[0] ?? {}).join(' ')).toBe(
    'ledger_id batch_no event_type reference_no asset_type stock_code delta balance_after ' +
      'previous_hash entry_hash hash_valid previous_link_valid created_at',
  );
});

// For 5 at 100.00 the trade is worth 50_000 and each side pays a fee of 150. The buyer therefore
// parts with 50_150 and the seller receives 49_850, and the ledger sums have to come to the same
// amounts.
test('each party’s receipt of a trade agrees with the ledger', () => {
  const { service, offer, take } = createTestMarket();
  const businessNo = take(offer(10), 5).business_no;
  expect(service.tradeReceiptForAccount({ fundAccount: BUYER, businessNo })).toMatchObject({
    trade: { side_name: '买入', maker_side: 'SELL', cash_effect: -50_150, position_effect: 5 },
    after_sales: { returned: false, return_no: '' },
    ledger: {
      hash_valid: true,
      cash_delta: -50_150,
      position_delta: 5,
      fund_flows: [{ occur_balance: 50_000 }, { occur_balance: 150 }],
    },
  });
  expect(service.tradeReceiptForAccount({ fundAccount: SELLER, businessNo })).toMatchObject({
    trade: { side_name: '卖出', cash_effect: 49_850, position_effect: -5 },
    ledger: { cash_delta: 49_850, position_delta: -5 },
  });
});

test('an edited, unlinked or missing ledger entry is exposed', () => {
  const { db, service, offer, take } = createTestMarket();
  const businessNo = take(offer(10), 5).business_no;
  const ledgerOf = (fundAccount: string) => service.tradeReceiptForAccount({ fundAccount, businessNo }).ledger;
  const flags = (fundAccount: string) =>
    ledgerOf(fundAccount).entries.map((entry) => [entry.hash_valid, entry.previous_link_valid]);
  const buyersCash = ledgerOf(BUYER).entries[0]?.ledger_id;

  // The stored hash is left alone while the amount changes, so the entry no longer matches its own
  // hash, yet its link to the entry before it still holds.
  db.exec(`UPDATE asset_ledger_entries SET delta = delta + 1 WHERE id = ${buyersCash}`);
  expect(flags(BUYER)[0]).toEqual([false, true]);
  expect([ledgerOf(BUYER).hash_valid, ledgerOf(SELLER).hash_valid]).toEqual([false, true]);

  // The seller's first entry follows one of the buyer's in the chain. With that gone, the seller's
  // entry still matches its own hash but its previous link fails.
  db.exec(`DELETE FROM asset_ledger_entries WHERE fund_account = '${BUYER}'`);
  expect(flags(SELLER)[0]).toEqual([true, false]);
  expect(refusalOf(() => ledgerOf(BUYER)).code).toBe('TRADE_RECEIPT_LEDGER_MISSING');
});

// Each number belongs to a real record, but the account asking is not the one it is kept for. A
// 404 instead of a 403 avoids telling the caller that the record exists.
test('another account’s record looks like a missing one', () => {
  const { service, offer, sweep } = createTestMarket();
  const entrustNo = offer(10).entrust_no;
  const { business_no: businessNo, execution_no: executionNo } = sweep(5);
  const returnNo = service.returnPurchasedTrade({ fundAccount: BUYER, buyId: businessNo }).return_no;
  const reads = [
    () => service.entrustReceiptForAccount({ fundAccount: BUYER, entrustNo }),
    () => service.tradeReceiptForAccount({ fundAccount: DEALER, businessNo }),
    () => service.continuousExecutionReceiptForAccount({ fundAccount: SELLER, executionNo }),
    () => service.tradeReturnReceiptForAccount({ fundAccount: SELLER, returnNo }),
  ];
  expect(reads.map((read) => refusalOf(read).statusCode)).toEqual([404, 404, 404, 404]);
});
