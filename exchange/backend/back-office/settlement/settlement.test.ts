/*
 * Tests the asset audit, reconciliations, the close of the day and the statements through the
 * service, on a database filled by `createTradingDay`. That day has one trade of 4 units at 10500,
 * a buy order with 19100 still reserved and a sell order with 6 units left. Several cases then
 * change rows by direct SQL and expect the audits to name precisely that damage. The clock is set
 * before each test, as the business date depends on it.
 */
import { createHash } from 'node:crypto';
import { beforeEach, describe, expect, it } from 'vitest';
import { setClock } from '../../testing/clock.ts';
import { BUYER, createEmptyExchange, refusalOf, SELLER, STOCK } from '../../testing/exchange-fixture.ts';
import { createTradingDay } from '../testing/trading-day.ts';
import { isConservationIssue } from './asset-audit.ts';

// Half past midnight on 3 March in Shanghai, where the market is.
beforeEach(() => setClock('2026-03-02T16:30:00Z'));

/**
 * Closes the standard day and picks out the buyer's statement, the one that later cases damage.
 */
function closeTradingDay() {
  const day = createTradingDay();
  const settlementNo = day.service.closeBusinessDay().settlement_no;
  const [statement] = day.service.listSettlementStatementsForAccount({ fundAccount: BUYER });
  return { ...day, settlementNo, statementNo: statement?.statement_no };
}

describe('the asset audit', () => {
  // The order keeps 6 units frozen and the pickup 3 more, so the position's 9 must match the sum
  // of both.
  it('passes goods that are frozen for an order and a pickup at once', () => {
    const { service } = createTradingDay();
    const handover = {
      pickingDate: '20260305',
      pickingAddress: '孤山路',
      pickingName: '张三',
      phoneCode: '13800000000',
    };
    service.createPickupApplication({
      fundAccount: SELLER,
      stockCode: STOCK,
      amount: 3,
      pickingType: '02',
      ...handover,
    });
    expect(service.audit()).toEqual({ ok: true, issues: [] });
  });

  // Each statement breaks one rule alone. In the third, 9 traded and 6 remaining exceed the amount
  // ordered; in the last two the order leaves the book while its cash or goods stay frozen.
  it.each([
    ["UPDATE accounts SET cash_available = -1 WHERE fund_account = 'BUYER'", /^账户 BUYER 出现负资金$/],
    ["UPDATE positions SET enable_amount = 1 WHERE fund_account = 'BUYER'", /^持仓 BUYER\/JADE 数量不守恒$/],
    ["UPDATE entrusts SET business_amount = 9 WHERE side = 'SELL'", /^委托 E\d{18} 数量不守恒$/],
    ["UPDATE entrusts SET entrust_status = 6 WHERE side = 'BUY'", /^账户 BUYER 冻结资金与举牌委托不一致$/],
    [
      "UPDATE entrusts SET entrust_status = 5 WHERE side = 'SELL'",
      /^持仓 SELLER\/JADE 冻结数量与委拍\/提货申请不一致$/,
    ],
  ])('finds out %s', (damage, issue) => {
    const { db, service } = createTradingDay();
    db.exec(`PRAGMA ignore_check_constraints = ON; ${damage}`);
    // The same damage can also upset the ledger audit, so issues taken over from elsewhere are
    // filtered out.
    expect(service.audit().issues.filter(isConservationIssue)).toEqual([expect.stringMatching(issue)]);
  });

  it('takes over the issues of the other audits under their prefixes', () => {
    const { db, service, businessNo } = createTradingDay();
    const returned = service.returnPurchasedTrade({ fundAccount: BUYER, buyId: businessNo, amount: 4 });
    const window = { startAt: '2026-03-01', endAt: '2026-03-09' };
    service.upsertAuctionActivity({ activityId: 'A', stockCode: STOCK, sharePrice: '1', shareNum: 5, ...window });
    db.exec(`
      UPDATE auction_activities SET trade_success_num = 2;
      UPDATE trade_returns SET original_price = 1;
      UPDATE asset_ledger_entries SET reference_no = 'forged' WHERE id = 1`);
    // The whole list is compared, which also fixes the order: auctions, then returns, then the
    // ledger, with no finding of the asset audit's own.
    expect(service.audit().issues).toEqual([
      '拍卖活动：活动 A 已预拍数量 2 与有效预约合计 0 不一致',
      `成交退货：RETURN_TRADE_MISMATCH ${returned.return_no}`,
      '账务流水：流水 #1 内容哈希不一致',
    ]);
  });
});

it('snapshots the exchange with what each account can still return', () => {
  const snapshot = createTradingDay().service.state();
  expect(snapshot.accounts).toMatchObject([{ fund_account: BUYER }, { fund_account: SELLER }]);
  expect([snapshot.entrusts.length, snapshot.trades.length, snapshot.returnEligibility.length]).toEqual([2, 1, 1]);
});

describe('a reconciliation', () => {
  it('passes on an empty exchange, and checks only the form of its date', () => {
    const { service } = createEmptyExchange();
    expect(service.runDailyReconciliation({ businessDate: '20260230' })).toMatchObject({
      status: 'PASSED',
      total_cash: 0,
      ledger_head_hash: '0'.repeat(64),
    });
    const refusal = refusalOf(() => service.runDailyReconciliation({ businessDate: '2026-02-28' }));
    expect(refusal.message).toBe('业务日期必须使用 YYYYMMDD 格式');
  });

  it('is stored when it fails, too', () => {
    const { db, service } = createTradingDay();
    service.runDailyReconciliation();
    // One cent appears without a ledger entry. The asset audit fails as well, because it takes
    // over the ledger's issues.
    db.exec("UPDATE accounts SET cash_available = cash_available + 1 WHERE fund_account = 'BUYER'");
    service.runDailyReconciliation();
    // Newest first. Total cash is 20000000 less a fee of 126 on each side of the trade; the market
    // value is 100 units at 10500.
    expect(service.listReconciliations()).toMatchObject([
      { status: 'FAILED', audit: { assetAudit: { ok: false }, ledger: { ok: false } } },
      {
        status: 'PASSED',
        business_date: '20260303',
        trade_count: 1,
        total_cash: 19999748,
        total_market_value: 1050000,
      },
    ]);
  });
});

describe('the close of the business day', () => {
  it('expires the live orders, rolls the prices and ends trading', () => {
    const { service, events, orderNos } = createTradingDay();
    // Drops the events of the trading day itself, so that the close's event is the only one
    // expected below.
    events.length = 0;
    const settlement = service.closeBusinessDay({ businessDate: '2026-03-03', requestedBy: 'operator' });
    // The released amounts are what the two open orders still held, and 42000 is the day's trade
    // of 4 units at 10500.
    expect(settlement).toMatchObject({
      business_date: '20260303',
      released_cash: 19100,
      released_position: 6,
      trade_balance: 42000,
      requested_by: 'operator',
      reviewed_by: 'system',
      summary: { cancelled_entrusts: orderNos, ledger_change_count: 4, statement_count: 2 },
    });
    // The seller gets the 6 unsold units back: 90 available and 6 frozen become 96 and 0.
    expect(service.state()).toMatchObject({
      entrusts: [{ entrust_status: 5 }, { entrust_status: 6, remaining_amount: 0, reserved_cash: 0 }],
      instruments: [{ last_close_price: 10500, open_price: 10500 }],
      positions: [{ today_buy_amount: 0 }, { today_sell_amount: 0, enable_amount: 96, frozen_amount: 0 }],
    });
    // Exactly one event: the expired orders raise none of their own.
    expect(events).toMatchObject([{ type: 'business_day.closed', data: settlement }]);
    expect(service.listOutbox()[0]).toMatchObject({ topic: 'business_day.closed', hash_valid: true });
    expect(service.audit().issues).toEqual([]);

    const listing = { fundAccount: BUYER, stockCode: STOCK, amount: 1, price: '100', otcProp: 'BUY' };
    expect(refusalOf(() => service.placeEntrust(listing)).code).toBe('BUSINESS_DAY_CLOSED');
    expect(refusalOf(() => service.closeBusinessDay())).toMatchObject({
      code: 'BUSINESS_DAY_ALREADY_CLOSED',
      details: { settlement_no: settlement.settlement_no },
    });
  });

  it('is for the market’s today only', () => {
    const { service } = createTradingDay();
    // By UTC it is still 2 March, but the market's date has moved on to the 3rd, so the UTC date
    // is refused.
    expect(refusalOf(() => service.closeBusinessDay({ businessDate: '20260302' }))).toMatchObject({
      code: 'SETTLEMENT_DATE_MISMATCH',
      details: { current_business_date: '20260303' },
    });
  });

  it('changes nothing when a balance was tampered with', () => {
    const { db, service, countRows } = createTradingDay();
    db.exec("UPDATE accounts SET cash_available = cash_available + 1 WHERE fund_account = 'SELLER'");
    const tables = ['asset_ledger_entries', 'daily_reconciliations', 'settlement_statements', 'integration_outbox'];
    // The failing close gets as far as expiring the orders, rolling the prices and storing a
    // reconciliation. The row counts show that its inserts were undone as well.
    const books = () => [service.state(), tables.map(countRows)];
    const before = books();
    expect(refusalOf(() => service.closeBusinessDay())).toMatchObject({
      code: 'SETTLEMENT_RECONCILIATION_FAILED',
      details: { issues: { ledger: { issues: ['流水余额与账本不一致：SELLER/现金/CASH_AVAILABLE'] } } },
    });
    expect(books()).toEqual(before);
  });
});

describe('statements', () => {
  it('verify, add up to the settlement, and are shown to their own account only', () => {
    const { service, settlementNo, statementNo } = closeTradingDay();
    const statement = service.settlementStatementForAccount({ statementNo, fundAccount: BUYER });
    // The hash covers exactly this text: keys in alphabetical order, and the payload inserted as
    // the stored text, not parsed and written again. A change to this form would make statements
    // that are already stored fail their check.
    const hashed = `{"businessDate":"20260303","fundAccount":"BUYER","payload":${statement.payload_json},"settlementNo":"${settlementNo}"}`;
    const hash = createHash('sha256').update(hashed).digest('hex');
    expect(service.verifySettlementStatement(statementNo)).toMatchObject({ hash_valid: true, stored_hash: hash });
    // Index 1 is the row after the header. Amounts in cents appear with two decimals, and 99578.74
    // in cash plus 420.00 in goods gives 99998.74.
    expect(service.settlementStatementsCsv(settlementNo).split('\r\n')[1]).toBe(
      `20260303,${settlementNo},${statementNo},BUYER,买家,99578.74,0.00,99578.74,1,4,420.00,1.26,0,0,0.00,0.00,1,4,420.00,99998.74,${hash},Y`,
    );
    // The fees are 126 from each side, and the 100 units are 4 with the buyer and 96 with the
    // seller.
    expect(service.settlementCenter({ settlementNo })).toMatchObject({
      mode: 'CLOSED',
      summary: { validStatementCount: 2, totalFee: 252, positionAmount: 100 },
      audit: { ok: true },
    });
    const foreign = refusalOf(() => service.settlementStatementForAccount({ statementNo, fundAccount: SELLER }));
    expect(foreign.message).toBe('客户日结单不存在或不属于当前账户');
  });

  // An unreadable payload counts as zero throughout. Its own totals then agree, but the buyer's
  // part is missing from the buy sums; the sell sums come from the seller's statement and still
  // match.
  const UNREADABLE = [
    'SETTLEMENT_BUY_COUNT_MISMATCH',
    'SETTLEMENT_BUY_BALANCE_MISMATCH',
    'SETTLEMENT_BUY_FEE_MISMATCH',
  ];

  // In the second case the asset check stays quiet, because the market value of the position was
  // left as it was.
  it.each([
    ["json_set(payload_json, '$.account.cash_frozen', 1)", ['STATEMENT_CASH_MISMATCH', 'STATEMENT_ASSET_MISMATCH']],
    ["json_set(payload_json, '$.positions[0].current_amount', 5)", ['STATEMENT_POSITION_MISMATCH']],
    ["'not JSON'", UNREADABLE],
    ['\'{"positions":7}\'', UNREADABLE],
  ])('are exposed when their payload becomes %s', (payload, furtherIssues) => {
    const { db, service, settlementNo, statementNo } = closeTradingDay();
    db.exec(`UPDATE settlement_statements SET payload_json = ${payload} WHERE fund_account = 'BUYER'`);
    expect(service.verifySettlementStatement(statementNo).hash_valid).toBe(false);
    const { summary, audit } = service.settlementCenter({ settlementNo });
    expect(summary.invalidStatementCount).toBe(1);
    expect(audit.issues.map(({ code }) => code)).toEqual(['STATEMENT_HASH_INVALID', ...furtherIssues]);
    expect(service.settlementStatementsCsv(settlementNo)).toContain(',N\r\n');
  });

  it('are previewed for the open day without being stored', () => {
    const { service, countRows } = createTradingDay();
    const centre = service.settlementCenter({ settlementNo: ' preview ' });
    expect(centre).toMatchObject({
      mode: 'PREVIEW',
      settlement: { status: 'OPEN', trade_count: 1 },
      summary: { validStatementCount: 2, cashFrozen: 19100 },
      audit: { ok: true },
    });
    // The account's own preview must equal its entry in the centre. Its hash verdict is null,
    // neither valid nor invalid, as no statement was stored.
    const preview = service.settlementPreviewForAccount({ fundAccount: BUYER });
    expect(preview).toMatchObject({ statement_no: 'PREVIEW-20260303-BUYER', hash_valid: null });
    expect(centre.statements[0]).toEqual(preview);
    expect(countRows('settlement_statements')).toBe(0);
  });
});
