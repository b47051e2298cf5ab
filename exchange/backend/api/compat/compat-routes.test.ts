/*
 * Tests the compatibility routes through the real application, from the paging and money helpers
 * up to trades, statements and returns. `member` sends a call as the demo member and yields the
 * answer, `memberData` yields its `data` rows, and `memberRefusal` the error code. Each test
 * creates its own application, and the exact amounts rest on the demo data it starts with. Where
 * the client has no route for a step, the test prepares it through `app.service` or directly in
 * the database.
 */
import { describe, expect, it } from 'vitest';
import { setClock } from '../../testing/clock.ts';
import { createTestApp, MEMBER } from '../testing/test-app.ts';
import { h5ImageUrl, minorMoney } from './formats.ts';
import { legacyPageWindow, pageWindow } from './paging.ts';

/**
 * A bid for 2 units at 86.00, that is 172.00 before any fee.
 */
const BID = { otc_code: 'DDD', entrust_amount: '2', entrust_price: '86.00', otc_prop: '1' };

describe('the layer', () => {
  it('reads the two kinds of page', () => {
    const sizes = { standard: 10, cap: 100 };
    // A size of 0 falls back to the standard 10, so page 3 starts at (3 − 1) × 10 = 20. An
    // unreadable page counts as the first, and 500 is cut to the cap.
    expect([pageWindow('3', '0', sizes), pageWindow('x', '500', sizes)]).toEqual([
      { limit: 10, offset: 20 },
      { limit: 100, offset: 0 },
    ]);
    // The legacy reading differs: size 0 becomes 1, an unreadable size lifts the limit altogether,
    // and just an empty one takes the standard.
    expect(['0', 'abc', ''].map((size) => legacyPageWindow('2', size, sizes))).toEqual([
      { limit: 1, offset: 1 },
      {},
      { limit: 10, offset: 10 },
    ]);
  });

  it('writes money and image addresses', () => {
    // Input is in fen, as a number or text. Half a fen rounds up, so 100.5 becomes 101 and is
    // written 1.01.
    expect([null, '', -5, '705', 100.5].map(minorMoney)).toEqual(['0.00', '0.00', '-0.05', '7.05', '1.01']);
    expect(h5ImageUrl('HTTPS://a/b.png')).toBe('HTTPS://a/b.png');
    // The bare name is trimmed and placed in the static image folder, while the complete address
    // above is left alone even with its scheme in capitals.
    expect(h5ImageUrl(' b.png')).toBe(h5ImageUrl('/h5/static/images/b.png'));
  });

  it("answers failures with HTTP 200, under a refusal's own code only", async () => {
    const { send, host, memberRefusal } = await createTestApp();
    const message = '委托价格必须大于 0';
    // A refusal by a business rule keeps its code and message; the text appears under two names
    // for the client.
    expect(await send('POST /619003.htm', { ...BID, entrust_price: '0' })).toMatchObject({
      status: 200,
      json: { is_success: 'false', error_no: 'INVALID_PRICE', error_info: message, error_msg: message },
    });
    host.fail('sqlQuery');
    // A failing database is no such refusal, so the client sees the general `-1` and not the
    // internal cause.
    expect(await memberRefusal('/619014.htm')).toBe('-1');
  });

  it('never lets the body choose the account', async () => {
    const { app, member, memberRefusal } = await createTestApp();
    const before = app.service.customerProfile('DEMOSELL1');
    const [foreign] = app.service.listDeliveryAddresses({ fundAccount: 'DEMOSELL1' });
    // Gives the member the user id `lin`, so the `user_id` sent below is the member's own while
    // `fundAccount` names someone else.
    app.service.upsertCustomerProfile({ fundAccount: MEMBER, userId: 'lin' });

    const profile = await member('/2001808208.htm', {
      user_id: 'lin',
      fundAccount: 'DEMOSELL1',
      district_code: '310101',
    });
    // The change lands on the caller's profile, and the street code that was not sent keeps its
    // value.
    expect(profile).toMatchObject({ fund_account: MEMBER, districtCode: '310101', streetCode: '310115004' });
    // An address of another account is reported as not found, the same code as for an id that does
    // not exist.
    expect(await memberRefusal('/314053.htm', { id: foreign?.id, fundAccount: 'DEMOSELL1' })).toBe('ADDRESS_NOT_FOUND');
    expect(await memberRefusal('/314054.htm', { id: foreign?.id })).toBe('ADDRESS_NOT_FOUND');
    // Compared with the snapshot from the start, this shows that none of the calls touched the
    // other profile.
    expect(app.service.customerProfile('DEMOSELL1')).toEqual(before);
  });
});

describe('trading', () => {
  it('lists once under a key, hides anonymous makers, and cancels with a receipt', async () => {
    const { member, memberData, memberRefusal } = await createTestApp();
    const { entrust_no } = await member('/619003.htm', { ...BID, client_request_id: 'k' });
    // The same `client_request_id` returns the first order again; a second listing would have a
    // new number and show up in the book below.
    expect((await member('/619003.htm', { ...BID, client_request_id: 'k' })).buy_id).toBe(entrust_no);
    const book = await memberData('/310979.htm', { stock_code: 'DDD', entrust_bs: '1' });
    // The anonymous maker's account is blanked but the order stays visible, while the caller's own
    // account is shown.
    expect(book.map((order) => order.fund_account)).toEqual(['', MEMBER]);

    const cancel = '/api/mobile/entrusts/cancel';
    // The bid froze 173.00: 2 × 86.00 = 172.00 plus 1.00 on top. No position is frozen, since a
    // bid ties up cash.
    expect(await member(cancel, { entrust_no })).toMatchObject({
      already_cancelled: false,
      order: { entrust_status: 6, otc_name: '长城' },
      receipt: { order: { price: '86.00', initial_frozen_cash: '173.00', initial_frozen_position: '0' } },
    });
    // Repeating the cancellation succeeds here and merely says so, whereas the older route on the
    // next line refuses an inactive order.
    expect((await member(cancel, { entrust_no })).already_cancelled).toBe(true);
    expect(await memberRefusal('/619004.htm', { entrust_no })).toBe('ENTRUST_INACTIVE');
    // The first order in the book belongs to the anonymous maker, so the member gets no receipt
    // for it.
    expect(await memberRefusal(cancel, { entrust_no: book[0]?.entrust_no })).toBe('ENTRUST_RECEIPT_NOT_FOUND');
    // The single order is cancelled already, so there is nothing left to release and the amounts
    // are zero.
    expect(await member('/api/mobile/entrusts/cancel-all')).toMatchObject({
      released_cash: '0.00',
      released_position: '0',
    });
  });

  it('sweeps under a confirmed plan and serves its receipts in yuan', async () => {
    const { app, member, memberRefusal } = await createTestApp();
    // Places the best bid, 3 units at 66.00. The sweep of 5 takes these first and finds the other
    // 2 at 64.68.
    const bid = app.service.placeEntrust({
      fundAccount: 'DEMOBUY2',
      stockCode: 'KVTC',
      amount: 3,
      price: '66.00',
      otcProp: 1,
    });
    // The blanks around `sell` check that the side is trimmed.
    const sweep = { side: ' sell ', stock_code: 'KVTC', amount: '5', min_price: '64.50' };
    const { preflight } = await member('/api/mobile/trade/continuous/preflight', sweep);
    // 3 × 66.00 = 198.00 and 2 × 64.68 = 129.36 make 327.36; less 2.00 in fees, 325.36 remain.
    expect(preflight).toMatchObject({
      instrument: { commission_rate: '0.300' },
      range: { min_price: '64.50' },
      estimate: { notional: '327.36', net_proceeds: '325.36' },
    });
    // Without the hash from the preflight the sweep is refused, so the order of the two calls
    // matters.
    expect(await memberRefusal('/api/mobile/trade/continuous', sweep)).toBe('MISSING_PLAN_HASH');

    const { execution } = await member('/api/mobile/trade/continuous', { ...sweep, plan_hash: preflight.plan_hash });
    // The average is 327.36 / 5 = 65.472, written 65.47. The worst price is the lowest one
    // actually met, 64.68, and the boundary the 64.50 asked for. The first fill settles at 198.00
    // − 1.00 = 197.00.
    expect(execution).toMatchObject({
      amount: 5,
      balance: '327.36',
      fee: '2.00',
      settlement_amount: '325.36',
      average_price: '65.47',
      best_price: '66.00',
      worst_price: '64.68',
      boundary_price: '64.50',
      fills: [{ matched_entrust_no: bid.entrust_no, settlement_amount: '197.00' }, { amount: 2 }],
    });
    const { execution_no, business_no } = execution;
    const stored = await member('/api/mobile/trades/execution-receipt', { execution_no });
    // The stored receipt must equal the immediate answer in all fields, with the name of the goods
    // added.
    expect(stored.execution).toEqual({ ...execution, stock_name: '衡拍纪念册' });

    const { receipt } = await member('/api/mobile/trades/receipt', { business_no });
    // This business number leads to the second fill: 129.36 − 1.00 = 128.36 in cash against 2
    // units given up.
    expect(receipt.trade).toMatchObject({ cash_effect: '128.36', position_effect: '-2' });
    // The ledger entries are turned into an object keyed by asset type, so the check does not
    // depend on their order. They must show the same movements as the trade.
    expect(Object.fromEntries(receipt.ledger.entries.map((entry) => [entry.asset_type, entry.delta]))).toMatchObject({
      CASH_AVAILABLE: '128.36',
      POSITION_CURRENT: '-2',
    });
    const { records } = await member('/api/mobile/trading-records');
    expect(records.timeline.find(({ type }) => type === 'EXECUTION_BATCH')).toMatchObject({
      price: '65.47',
      fee: '2.00',
    });
  });
});

describe('the market', () => {
  it('steps over weekends and closed days to the next trading day', async () => {
    const { app, memberData } = await createTestApp();
    app.service.configureMarketControl({ allowWeekends: false });
    app.service.configureTradingDay({ businessDate: '2026-03-16', isOpen: false, name: '休市', updatedBy: 'test' });
    // 13 March 2026 is a Friday. The weekend is skipped by the first setting and Monday the 16th
    // by the second, which leaves Tuesday the 17th.
    expect(await memberData('/310982.htm')).toMatchObject([
      { current_trade_day: '20260313', next_trade_day: '20260317' },
    ]);
  });

  // Adding 24 hours would fail on both dates. From 23:30 on 7 March it would land at 00:30 on the
  // 9th, as the 8th has 23 hours; from 00:30 on 1 November it would reach 23:30 the same day,
  // which has 25.
  it.each([
    ['2026-03-07T23:30:00-05:00', '20260307', '20260308'],
    ['2026-11-01T00:30:00-04:00', '20261101', '20261102'],
  ])('names the day after %s, although the clock changes in between', async (instant, today, next) => {
    const { app, memberData } = await createTestApp();
    // Both dates fall on a weekend, so weekends must be allowed for the following calendar day to
    // count as the next trading day.
    app.service.configureMarketControl({ allowWeekends: true, timezone: 'America/New_York' });
    setClock(instant);
    expect(await memberData('/310982.htm')).toMatchObject([{ current_trade_day: today, next_trade_day: next }]);
  });

  it('keeps the legacy mix of fen and yuan, and the nulls of an empty book', async () => {
    const { app, member, memberData } = await createTestApp();
    // `match_price`, `low_price` and `market_value` are numbers in fen, while `last_price` is text
    // in yuan: 8976 against `89.76`.
    expect((await memberData('/310981.htm'))[0]).toMatchObject({
      otc_code: 'DDD',
      match_price: 8976,
      last_price: '89.76',
      low_price: 8800,
      market_value: 8_976_000,
    });
    app.service.createInstrument({ stockCode: 'NEW', name: '新品', lastPrice: '1.00' });
    const { depth } = await member('/api/mobile/market-depth', { stock_code: 'NEW' });
    // A new instrument has no orders, and its missing prices stay null instead of being written as
    // 0.00, which would read as a price.
    expect(depth.best).toMatchObject({ bid_price: null, ask_price: null, spread: null, midpoint: null });
    // The text `'0'` has to switch the favourite off, although it is truthy as a string.
    expect((await member('/api/mobile/watchlist/toggle', { stock_code: 'NEW', favorite: '0' })).favorite).toBe(false);
    const { alert } = await member('/api/mobile/price-alerts/set', { stock_code: 'NEW', target_price: '2' });
    expect(alert).toMatchObject({ target_price: '2.00', triggered_price: null });
  });
});

describe('member services', () => {
  it('moves funds and lists them', async () => {
    const { member, memberData } = await createTestApp();
    // The end date lies before the member's transfers, and an empty list leaves `data` out
    // altogether.
    expect(await member('/332250.htm', { end_date: '20260101' })).not.toHaveProperty('data');
    const deposit = await member('/333000.htm', { transfer_direction: '1', occur_balance: '28.44' });
    expect(deposit).toMatchObject({ inbktrans_status: '2', occur_balance: '28.44' });
    // 995771.56 + 28.44 = 995800.00. `fetch_balance` is the same sum in fen, so the two fields
    // differ by a factor of 100.
    expect(await member('/310984.htm')).toMatchObject({ available_balance: '995800.00', fetch_balance: '99580000' });
    const [transfer] = await memberData('/332250.htm');
    // The transfer number from the deposit appears in the list as `entrust_no`; the row's
    // `flow_no` then opens the receipt.
    expect(transfer).toMatchObject({ entrust_no: deposit.transfer_no, trans_name: '充值', occur_balance: '28.44' });
    const { receipt } = await member('/api/mobile/fund-flows/receipt', { flow_no: transfer?.flow_no });
    expect(receipt.ledger).toMatchObject({ balance_before: '995771.56', cash_delta: '28.44' });
  });

  it('keeps the mobile number when no new one is given', async () => {
    const { member } = await createTestApp();
    // The first round sets the number. Empty, blank, null and absent values must then each leave
    // it as it is.
    for (const mobile of ['13900000001', '', ' ', null, undefined]) {
      expect(await member('/2001808428.htm', { mobile })).toMatchObject({ mobile: '13900000001' });
    }
  });

  it('shows a damaged statement as empty and unverified', async () => {
    const { app, member } = await createTestApp();
    app.service.closeBusinessDay({ businessDate: '20260313', requestedBy: 'a', reviewedBy: 'b', executedBy: 'b' });
    // Overwrites the stored payload and leaves the rest of the row, so the content no longer fits
    // its hash.
    app.db.exec("UPDATE settlement_statements SET payload_json = '{}'");
    const { preview, statements } = await member('/api/mobile/statements');
    // The preview has nothing stored to be checked against, hence null and not false, and it is
    // computed without the damaged statement. That one still comes back, with empty lists and zero
    // totals.
    expect(preview).toMatchObject({ hash_valid: null, account: { cash_available: '995771.56' } });
    expect(statements).toMatchObject([{ hash_valid: false, positions: [], totals: { total_asset: '0.00' } }]);
  });

  it('pages activities and goods', async () => {
    const { member, memberData } = await createTestApp();
    expect(await memberData('/319220.htm', { pageNo: '2', pageSize: '3' })).toMatchObject([{ total_num: 4 }]);
    // Without a size the standard 5 applies, so page 2 starts behind the 4 activities and has no
    // rows.
    expect(await member('/319220.htm', { pageNo: '2' })).not.toHaveProperty('data');
    // The fragment `#top` is cut from the id before the lookup.
    expect(await member('/319221.htm', { activity_id: 'ACT-DEMO-001#top' })).toMatchObject({
      stock_name: '华山五图',
      share_price: 100,
      gmt_start: '2026-03-12 10:00:00',
      rate: '0.003',
    });
    const goods = { session_info_id: 'SESSION-DEMO-001', order_str: 'apply_price desc', page_size: '1' };
    // The list holds one row because of the page size, while the count covers all 3 goods;
    // descending order puts the dearest first.
    expect(await memberData('/314004.htm', goods)).toMatchObject([
      { total_count: 3, list: [{ apply_price: '198.00' }] },
    ]);
    expect((await member('/314022.htm', { id: 'HALL-DEMO-001' })).session_list).toMatchObject([{ reserved: true }]);
  });

  it("tracks the member's own shipment and hides any other", async () => {
    const { app, member, memberData, memberRefusal } = await createTestApp();
    const [pickup] = await memberData('/619503.htm');
    expect(pickup).toMatchObject({ picking_type: '02', sdcpropapply_status: '3', logistic: '本地顺丰演示' });
    // Lower case on purpose: the lookup must find the shipment whatever the case of the number.
    const courier_no = pickup?.courier_no.toLowerCase();
    expect((await member('/314055.htm', { courier_no })).list[0]?.status).toBe(
      '快件已到达上海转运中心 · 上海市浦东新区',
    );

    // The shipments now belong to another account, so the same number, found a moment ago, has to
    // look as if it did not exist.
    app.db.exec("UPDATE logistics_shipments SET fund_account = 'DEMOSELL1'");
    expect(await memberRefusal('/314055.htm', { courier_no })).toBe('LOGISTICS_NOT_FOUND');
  });

  it('returns a whole purchase, in fen', async () => {
    const { member, memberData } = await createTestApp();
    const [purchase] = await memberData('/331106.htm');
    const { return_no, ...returned } = await member('/331107.htm', { buy_id: purchase?.buy_id });
    // 77,400 − 232 = 77,168 fen; the legacy route answers in fen as numbers, and the receipt gives
    // the same refund in yuan as `771.68`.
    expect(returned).toMatchObject({ buy_fund: 77_400, fee: 232, net_refund: 77_168, error_msg: '退货成功' });
    expect((await member('/api/mobile/returns/receipt', { return_no })).receipt.refund.net_refund).toBe('771.68');
  });
});
