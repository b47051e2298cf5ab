/*
 * Runs the order list, the trade list and the combined timeline against one shared market history.
 * A helper moves the clock over two days and leaves the buyer with one filled bid, one open bid
 * and a sweep of two offers. Each test builds that history anew, so the ledger entries deleted in
 * the last one affect no other.
 */
import { expect, test } from 'vitest';
import { setClock } from '../testing/clock.ts';
import { BUYER, SELLER } from '../testing/exchange-fixture.ts';
import { createTestMarket, DEALER } from '../testing/market-fixture.ts';

/** The buyer's bid of 5 March was filled; on 6 March they listed another and swept two offers. */
function twoDaysOfTrading() {
  setClock('2026-03-05T01:30:00Z');
  const market = createTestMarket();
  market.take(market.bid(1), 1);
  setClock('2026-03-06T01:30:00Z');
  market.bid(2, '95.00');
  market.offer(2);
  market.offer(3, '105.00', DEALER);
  return { ...market, swept: market.sweep(5) };
}

// Status 2 is the open bid of 6 March and 8 the filled one of 5 March, newest first. Unknown parts
// of a status list are dropped, and a list with nothing else in it filters nothing.
test.each([
  [{}, [2, 8]],
  [{ activeOnly: true }, [2]],
  [{ todayOnly: true }, [2]],
  [{ endDate: '2026-03-05' }, [8]],
  [{ status: '8, 7,x,' }, [8]],
  [{ status: 'x' }, [2, 8]],
  [{ limit: 1, offset: 1 }, [8]],
])('the order list with %o has the statuses %j', (filters, statuses) => {
  const orders = twoDaysOfTrading().service.listEntrusts({ fundAccount: BUYER, ...filters });
  expect(orders.map((order) => order.entrust_status)).toEqual(statuses);
});

test('only the taker sees that a fill was part of a sweep', () => {
  const { service, swept } = twoDaysOfTrading();
  const today = (fundAccount: string) => service.listTrades({ fundAccount, startDate: '20260306' });
  expect(today(BUYER)).toMatchObject([{ execution_no: swept.execution_no, business_name: '举牌' }, { side: 'BUY' }]);
  expect(today(SELLER)).toMatchObject([{ execution_no: '', business_name: '委拍', otc_name: '青玉璧' }]);
  expect(service.tradingRecordsForAccount({ fundAccount: SELLER }).execution_batches).toEqual([]);
});

test('the timeline joins orders, trades and sweeps, and counts which can be proved', () => {
  const { db, service, swept } = twoDaysOfTrading();
  const records = (input = {}) => service.tradingRecordsForAccount({ fundAccount: BUYER, ...input });
  const types = records().timeline.map((item) => item.type);
  // Items of the same moment fall in descending order of id, so TRADE comes before EXECUTION_BATCH
  // and that before ENTRUST.
  expect(types).toEqual(['TRADE', 'TRADE', 'EXECUTION_BATCH', 'ENTRUST', 'TRADE', 'ENTRUST']);
  // The balance is 1 × 10,000 for the first fill plus 2 × 10,000 and 3 × 10,500 for the sweep.
  // Five receipts and one verified sweep make 6.
  expect(records().summary).toMatchObject({
    buy_trade_balance: 61_500,
    proof_ready_count: 6,
    receipt_coverage_rate: 1,
  });
  // The limit leaves one order and one trade, yet the sweep still reports both of its fills.
  expect(records({ limit: 1, startDate: '2026-03-06' })).toMatchObject({
    period: { start_date: '20260306', end_date: '' },
    summary: { timeline_count: 3 },
    execution_batches: [{ trade_count: 2, settlement_amount: 51_700, best_price: 10_000, plan_status: 'VERIFIED' }],
  });

  // Without its entries one of five records loses its receipt, and the sweep turns invalid
  // although its plan still verifies.
  db.exec(`DELETE FROM asset_ledger_entries WHERE reference_no = '${swept.business_no}'`);
  expect(records().timeline[2]).toMatchObject({ status: 'INVALID', status_name: '核验异常', plan_verified: true });
  expect(records().summary).toMatchObject({
    proof_ready_count: 4,
    proof_pending_count: 1,
    proof_attention_count: 1,
    receipt_coverage_rate: 0.8,
  });
});
