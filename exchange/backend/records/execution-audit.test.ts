/*
 * Sweeps a small test market, then checks what the batch audit and the taker's receipt say about
 * it. Most tests first alter the stored rows with plain SQL, to show which kind of damage leads to
 * which status, issue code or refusal. Every test builds its own market, so the damage done in one
 * does not reach another. The clock is fixed, which lets the dates and the CSV text be compared
 * exactly.
 */
import { expect, test } from 'vitest';
import { setClock } from '../testing/clock.ts';
import { BUYER, refusalOf, SELLER } from '../testing/exchange-fixture.ts';
import { createTestMarket, DEALER } from '../testing/market-fixture.ts';

/** The buyer has swept 2 at 100.00 and 3 at 105.00. */
function sweptMarket() {
  // The clock is set before the market is made, so that the rows written from here on carry this
  // time.
  setClock('2026-03-05T01:30:00Z');
  const market = createTestMarket();
  market.offer(2);
  market.offer(5, '105.00', DEALER);
  // The limit of 106.00 admits both offers. The sweep takes all 2 of the first and 3 of the
  // dealer's 5, and the limit is kept as the plan's boundary price.
  const result = market.sweep(5, { maxPrice: '106.00' });
  const mine = { fundAccount: BUYER, executionNo: result.execution_no };
  return {
    ...market,
    result,
    // Both readers are functions, so that a test can change the rows first and read afterwards.
    detail: () => market.service.executionBatchAuditDetail(result.execution_no),
    receipt: () => market.service.continuousExecutionReceiptForAccount(mine),
  };
}

test('an untouched batch verifies, in the evidence and in the export', () => {
  const { service, result, detail } = sweptMarket();
  const hash = result.plan_hash;
  // The average is (2 × 10000 + 3 × 10500) / 5 = 10300. The platform fee of 400 adds up both
  // parties' fees, of which the taker paid 200. The first fill cost the buyer 20000 plus a fee of
  // 100, hence the cash delta of -20100.
  expect(detail()).toMatchObject({
    batch: { plan_status: 'VERIFIED', issue_codes: [], average_price: 10_300, platform_fee: 400 },
    evidence: { hash_match: true, canonical_plan: { stock_code: 'jade', amount: 5, boundary_price: 10_600 } },
    fills: [
      { counterparty_account: SELLER, settlement_amount: 20_100, ledger: { hash_valid: true, cash_delta: -20_100 } },
      { counterparty_account: DEALER, row_side: 'BUY' },
    ],
  });
  // The heading line is dropped, and no empty last line follows because the export leaves out the
  // final line end. The settlement is 515.00 + 2.00 = 517.00, and the empty last field means no
  // issue codes.
  expect(service.executionBatchAuditCsv().split('\r\n').slice(1)).toEqual([
    `${result.execution_no},2026-03-05T01:30:00.000Z,BUYER,JADE,青玉璧,买入,5,5,2,2,515.00,2.00,517.00,` +
      `100.00,105.00,106.00,1,指纹有效,${hash},${hash},完整,`,
  ]);
});

// Each statement changes one value and leaves the fills in agreement on goods, taker and side, so
// the fingerprint is the single issue. The boundary price is not compared directly: the stored one
// goes into the recomputed hash, which then differs from the stored hash.
test.each([
  "UPDATE trade_execution_batches SET plan_hash = printf('%064d', 0)",
  'UPDATE trade_execution_batches SET boundary_price = 10700',
  'UPDATE trade_execution_batches SET requested_amount = 6',
  'UPDATE trade_execution_batches SET plan_version = 2',
  "UPDATE trade_execution_batches SET side = 'SELL'",
  `UPDATE trade_execution_batches SET taker_account = '${DEALER}'`,
  'UPDATE trades SET business_price = 10400 WHERE business_amount = 3',
])('%s is exposed', (sql) => {
  const { db, detail, receipt } = sweptMarket();
  db.exec(sql);
  expect(detail().batch).toMatchObject({ plan_status: 'INVALID', issue_codes: ['PLAN_FINGERPRINT_INVALID'] });
  expect(receipt().plan.verified).toBe(false);
});

// The change hits the second fill alone. The first fill defines the batch's goods, taker and side,
// so the second is the one that departs from them.
test.each([
  ["stock_code = 'jade'", '原子执行批次包含不同拍品'],
  [`buyer_account = '${SELLER}'`, '原子执行批次主动交易账户不一致'],
  ['sell_entrust_no = NULL', '原子执行批次方向不一致'],
])('a fill with %s corrupts its batch', (change, message) => {
  const { db, detail, receipt } = sweptMarket();
  db.exec(`UPDATE trades SET ${change} WHERE business_amount = 3`);
  // No hash is computed for fills that do not belong together. The ledger counts as incomplete
  // too, although its entries were not touched.
  expect(detail().batch).toMatchObject({
    plan_status: 'INVALID',
    computed_plan_hash: '',
    issue_codes: ['EXECUTION_BATCH_CORRUPTED', 'TAKER_LEDGER_INCOMPLETE'],
  });
  // The audit reports the damage as a finding, whereas the receipt refuses to be issued.
  expect(refusalOf(receipt)).toMatchObject({ code: 'EXECUTION_BATCH_CORRUPTED', message });
});

test('a missing plan and a gap in the taker’s ledger are told apart', () => {
  const { db, result, detail, receipt } = sweptMarket();
  // Deleting the buyer's entries for one fill leaves the other fill and the counterparties'
  // entries intact.
  db.exec(`
    DELETE FROM trade_execution_batches;
    DELETE FROM asset_ledger_entries WHERE fund_account = '${BUYER}' AND reference_no = '${result.business_no}'`);
  expect(detail()).toMatchObject({
    batch: {
      plan_status: 'LEGACY',
      plan_verified: null,
      issue_codes: ['PLAN_METADATA_MISSING', 'TAKER_LEDGER_INCOMPLETE'],
    },
    evidence: { canonical_plan: { plan_version: 0, boundary_price: null } },
    fills: [{ ledger: { available: true } }, { ledger: { error_code: 'TRADE_RECEIPT_LEDGER_MISSING' } }],
  });
  // With no stored plan, the requested amount falls back to what was filled, 2 + 3 = 5.
  expect(receipt()).toMatchObject({
    ledger_complete: false,
    plan: { available: false, verified: null, requested_amount: 5 },
    trades: [{ receipt_available: 1 }, { receipt_available: 0 }],
  });
});

test('the list is filtered and paged, newest first, with totals over all that matches', () => {
  const { service, result, bid, sweep } = sweptMarket();
  setClock('2026-03-06T01:30:00Z');
  bid(1, '99.00');
  bid(1, '101.00');
  const sold = sweep(2, { fundAccount: SELLER, entrustBs: '1' });
  const found = (filters: object) => service.executionBatchAudit(filters).batches.map((batch) => batch.execution_no);

  // The limit cuts the page to one batch but not the summary. The balance is 51500 from the first
  // sweep plus 10100 + 9900 from the second. For a seller the highest price is the best, and the
  // fees are taken off: 20000 - 200 = 19800.
  expect(service.executionBatchAudit({ status: 'verified', limit: 1 })).toMatchObject({
    summary: { total: 2, verified: 2, exception_count: 0, trade_count: 4, balance: 71_500 },
    batches: [{ execution_no: sold.execution_no, best_price: 10_100, worst_price: 9900, settlement_amount: 19_800 }],
  });
  expect(found({ side: 'buy' })).toEqual([result.execution_no]);
  expect(found({ endDate: '2026-03-05' })).toEqual([result.execution_no]);
  expect(found({ query: sold.business_no.toLowerCase() })).toEqual([sold.execution_no]);
  expect(refusalOf(() => found({ status: 'OK' })).code).toBe('INVALID_EXECUTION_AUDIT_STATUS');
  expect(refusalOf(() => service.executionBatchAuditDetail('EXE')).code).toBe('EXECUTION_BATCH_NOT_FOUND');
});
