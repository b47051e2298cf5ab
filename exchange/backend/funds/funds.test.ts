/*
 * Exercises transfers and fund flows through the service, with a new exchange for each test. The
 * transfer tests cover idempotency, refusals, market dates and the CSV export; the flow tests
 * check how ledger batches split into lines and how far back lists and receipts reach. Inputs are
 * in yuan, while flow and receipt amounts are in fen, so '100.00' comes back as 10,000.
 */
import { describe, expect, test } from 'vitest';
import { moveCash } from '../accounts/accounts.ts';
import { withLedger } from '../ledger/asset-ledger.ts';
import { setClock } from '../testing/clock.ts';
import { BUYER, createTestExchange, refusalOf, SELLER, STOCK } from '../testing/exchange-fixture.ts';

/**
 * It carries no idempotency key, so repeated calls with it are separate transfers.
 */
const DEPOSIT = { fundAccount: BUYER, direction: 'recharge', amount: '100.00' };

describe('transfers', () => {
  test('a deposit happens once and shows in the flows with a receipt that verifies', () => {
    const { db, service, events } = createTestExchange();
    const transfer = service.transferFunds({ ...DEPOSIT, idempotencyKey: 'key' });
    // The same key returns the first transfer again. The balance below proves that money moved
    // once: 100,000.00 plus a single 100.00.
    expect(service.transferFunds({ ...DEPOSIT, idempotencyKey: 'key' })).toEqual(transfer);
    expect(service.funds(BUYER).available_balance).toBe('100100.00');
    expect(events.map(({ type }) => type)).toEqual(['fund.transfer.completed']);
    expect(service.listOutbox()).toMatchObject([{ topic: 'fund.deposit.completed', hash_valid: true }]);

    // Newest first, so the deposit precedes the opening balance, whose reference is the account
    // itself.
    const [deposit, opening] = service.listFundTransactions({ fundAccount: BUYER });
    expect([deposit?.entrust_no, opening?.entrust_no]).toEqual([transfer.transfer_no, BUYER]);
    const receipt = (fundAccount: string) => service.fundFlowReceipt({ fundAccount, flowNo: deposit?.flow_no });
    expect(receipt(BUYER).ledger).toMatchObject({ balance_before: 10_000_000, cash_delta: 10_000, hash_valid: true });
    expect(refusalOf(() => receipt(SELLER)).code).toBe('FUND_FLOW_NOT_FOUND');

    // Edits the row behind the service's back, leaving the stored hash as it was.
    db.exec("UPDATE asset_ledger_entries SET delta = 1 WHERE event_type = 'FUND_DEPOSIT'");
    // The entry's own hash no longer fits, yet its link to the previous entry still does, so the
    // two checks are told apart.
    expect(receipt(BUYER).ledger).toMatchObject({ hash_valid: false, entries: [{ previous_link_valid: true }] });
  });

  // Each case spoils the valid deposit in one respect; the withdrawal also changes the direction
  // and asks for one fen more than the opening 100,000.00.
  test.each([
    [{ direction: 'X' }, 'INVALID_TRANSFER_DIRECTION'],
    [{ amount: '0' }, 'INVALID_TRANSFER_AMOUNT'],
    [{ amount: '30000.01' }, 'DEPOSIT_LIMIT_EXCEEDED'],
    [{ direction: 2, amount: '100000.01' }, 'INSUFFICIENT_WITHDRAWABLE_FUNDS'],
    [{ fundAccount: 'NOBODY' }, 'ACCOUNT_NOT_FOUND'],
  ])('%j is refused with %s and writes nothing', (input, code) => {
    const { service, countRows } = createTestExchange();
    expect(refusalOf(() => service.transferFunds({ ...DEPOSIT, ...input })).code).toBe(code);
    // A refusal must leave no trace, not even a queued message or a risk event.
    expect(['fund_transfers', 'integration_outbox', 'risk_events'].map(countRows)).toEqual([0, 0, 0]);
  });

  test('date filters go by the market date, not the UTC one', () => {
    const { service } = createTestExchange();
    // In market time these are 23:59:59 on the 17th, midnight on the 18th and midnight on the
    // 19th, so only the middle one belongs to the 18th.
    for (const instant of ['2001-08-17T15:59:59Z', '2001-08-17T16:00:00Z', '2001-08-18T16:00:00Z']) {
      setClock(instant);
      service.transferFunds(DEPOSIT);
    }
    // Dashes and slashes are both stripped, so the two spellings name the same day.
    const day = { startDate: '2001-08-18', endDate: '2001/08/18' };
    expect(service.listFundTransfers(day)).toMatchObject([{ occur_time: '2001-08-18 00:00:00' }]);
    expect(service.listFundFlows(day)).toMatchObject([{ business_date: '20010818' }]);
    // 00000000 has eight digits but is no calendar date; as a bound it must still let all three
    // transfers through.
    expect(service.listFundTransfers({ startDate: '00000000', endDate: '99991231' })).toHaveLength(3);
    expect(refusalOf(() => service.listFundFlows({ ...day, startDate: '20010819' })).code).toBe('INVALID_DATE_RANGE');
    expect(refusalOf(() => service.listFundTransfers({ status: 6 })).code).toBe('INVALID_TRANSFER_STATUS');
  });

  test("the export follows the filters and defuses a member's formula", () => {
    const { service } = createTestExchange();
    service.transferFunds(DEPOSIT);
    // Withdraws the whole balance, the opening 100,000 plus the deposit of 100.
    service.transferFunds({ ...DEPOSIT, direction: 'out', amount: '100100', remark: '=Cmd(1,2)' });
    const [, ...lines] = service.fundTransfersCsv({ query: 'CMD', status: '2' }).split('\r\n');
    // The leading apostrophe makes a spreadsheet treat the remark as text, and the quotes protect
    // its comma. The final empty string comes from the closing line break.
    expect(lines).toEqual([expect.stringMatching(/,买家,提现,100100\.00,成功,.*,"'=Cmd\(1,2\)"$/), '']);
  });
});

describe('fund flows', () => {
  test('tell a reserve, a fill with its fee, a release and a return apart', () => {
    const { service } = createTestExchange();
    const order = { fundAccount: BUYER, stockCode: STOCK, amount: 10, price: '100', otcProp: 1 };
    // Reserves 10 × 100.00 plus a fee of 3.00, which is 100,300 fen.
    const entrustNo = service.placeEntrust(order).entrust_no;
    const trade = service.delist({ fundAccount: SELLER, stockCode: STOCK, entrustNo, amount: 4, entrustBs: 1 });
    service.cancelEntrust({ fundAccount: BUYER, entrustNo });
    // Cash of 100,000.00 + 400.00 − 1.20 fee, plus 96 remaining pieces at 100.00, makes
    // 109,998.80.
    expect(service.funds(SELLER)).toMatchObject({ trade_in_balance: '400.00', total_asset: '109998.80' });
    const refund = service.returnPurchasedTrade({
      fundAccount: BUYER,
      buyId: trade.business_no,
      stockCode: STOCK,
      amount: 4,
    });

    const flows = service.listFundFlows({ fundAccount: BUYER });
    // Skips the two return flows, checked separately below. The fill uses 40,000 + 120 of the
    // reserve, so cancelling releases 100,300 − 40,120 = 60,180.
    expect(
      flows.slice(2).map((flow) => [flow.flow_no.slice(-2), flow.detail, flow.occur_balance, flow.post_balance]),
    ).toEqual([
      ['01', '委托资金解冻', 60_180, 9_959_880],
      ['01', '买入 JADE', 40_000, 9_959_880],
      ['02', '买方手续费 JADE', 120, 9_959_880],
      ['01', '委托资金冻结', 100_300, 10_000_000],
      ['01', '账户资金调整', 10_000_000, 10_000_000],
    ]);
    expect(flows.slice(0, 2)).toMatchObject([
      { detail: '退货退款 JADE', reference_no: refund.return_no },
      { detail: '退货服务费 JADE', post_balance: service.account(BUYER).cash_available },
    ]);
    // No account is given, so the keyword alone singles out the seller, and the space after the
    // comma must not matter.
    expect(service.listFundFlows({ transCode: '07, 01', query: 'seller' }).map((flow) => flow.detail)).toEqual([
      '卖出 JADE',
      '卖方手续费 JADE',
    ]);
  });

  test('an unknown event still gets its line, and a page deep in the ledger is found', () => {
    const { exchange, service } = createTestExchange();
    // Each amount is used once and so identifies its batch: newest first, offset 599 lands on 700
    // − 599 = 101.
    for (let amount = 1; amount <= 700; amount++) {
      withLedger(exchange, { eventType: 'HOLD', accounts: [BUYER] }, () =>
        moveCash(exchange, BUYER, { available: -amount, frozen: amount }),
      );
    }
    // Moving cash from available to frozen leaves the total at 10,000,000, and an event with no
    // name of its own shows its type as the detail.
    expect(service.listFundFlows({ limit: 2, offset: 599 })).toMatchObject([
      { direction: 'FREEZE', detail: 'HOLD', occur_balance: 101, post_balance: 10_000_000 },
      { occur_balance: 100 },
    ]);
  });

  test('have receipts as far back as the newest 1,000', () => {
    const { service } = createTestExchange();
    // With the opening balance this makes 1,001 flows, so offset 999 returns the last one within a
    // receipt's reach and the first one beyond it.
    for (let count = 0; count < 1000; count++) service.transferFunds(DEPOSIT);
    const [last, beyond] = service.listFundFlows({ fundAccount: BUYER, offset: 999 });
    const receipt = (flowNo: unknown) => service.fundFlowReceipt({ fundAccount: BUYER, flowNo });
    expect(receipt(last?.flow_no).flow).toEqual(last);
    expect(beyond?.event_type).toBe('ACCOUNT_ADJUSTMENT');
    expect(refusalOf(() => receipt(beyond?.flow_no)).code).toBe('FUND_FLOW_NOT_FOUND');
  });
});
