/*
 * Trades as a member through the form and the asset views, and compares what the screen says with
 * the cash, the holdings and the receipts. The form checks its input after a pause, so enter and
 * choose let CHECK_MS pass before the next step. Other parties act behind the client through
 * listAs, callAs and asMember, and POLL_MS gives the client time to notice. Each test opens its
 * own client, and cash is compared as a difference from a reading taken just before the trade.
 */
import { describe, expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { toastOf } from '../journeys.ts';
import { asMember, callAs } from '../requests.ts';
import {
  CHECK_MS,
  cashOf,
  confirmSheet,
  isSheetOpen,
  listAs,
  openClient,
  POLL_MS,
  requestCount,
  sheetRows,
} from './member.ts';

const openForm = () => openClient('#/trade?code=wuhu1');

/**
 * Types and then waits out the pause after which the form is checked. Without the wait the submit
 * button would still be blocked and the estimate would belong to the former value.
 */
async function enter(app: AppDriver, field: string, value: string): Promise<void> {
  await app.type(field, value);
  await app.advance(CHECK_MS);
}

async function choose(app: AppDriver, control: string): Promise<void> {
  await app.click(control);
  await app.advance(CHECK_MS);
}

describe('a single buy', () => {
  test('is previewed with its fee and ends in a verified receipt', async () => {
    const app = await openForm();
    const cashBefore = cashOf(app);
    await enter(app, '[data-trade-amount]', '5');
    // 5 × 100.00 = 500.00, and a fee of 0.3 % adds 1.50.
    expect(app.text('#trade-estimate')).toBe('需付 ¥501.50');

    await app.click('确认买入');
    expect(sheetRows(app)).toMatchObject({ 成交价格: '¥100.00 / 份', 预计手续费: '¥1.50', 实际需付: '¥501.50' });
    await confirmSheet(app);

    expect(toastOf(app)).toBe('买入成交已完成');
    expect(app.text('#sheet-title')).toBe('买入 · 华山五图');
    expect(app.text('.receipt-status')).toContain('成交账本校验通过');
    expect(app.texts('.receipt-effects strong')).toEqual(['-¥501.50', '+5 份']);
    expect(cashBefore - cashOf(app)).toBeCloseTo(501.5);
  });

  test('is checked once per pause, and cannot be submitted meanwhile or when refused', async () => {
    const app = await openForm();
    // Kept to show at the end of the typing that the checks have not replaced the field, which
    // would take the focus from the member.
    const field = app.field('[data-trade-amount]').id;
    const isBlocked = () => 'disabled' in app.node('[data-submit-trade]').attrs;

    // The form starts with 1 share, and a step down must not go below that.
    await app.click('[data-step="-1"]');
    expect(app.field('[data-trade-amount]').value).toBe('1');
    // Typed without a pause in between, so neither value has been checked yet: the button is
    // blocked and the estimate is still the one for 1 share.
    for (const typed of ['abc', '2.7']) await app.type('[data-trade-amount]', typed);
    expect([isBlocked(), app.text('#trade-estimate')]).toEqual([true, '需付 ¥101.00']);
    await app.advance(CHECK_MS);
    // 2.7 counts as 2 whole shares. The fee is 1.00 here as it was for 1 share, since 0.3 % of so
    // small a sum would be less than that.
    expect([isBlocked(), app.text('#trade-estimate')]).toEqual([false, '需付 ¥201.00']);
    // Shows that the two values typed in a row did not cost a request each.
    expect(requestCount(app, '/api/mobile/trade/preflight')).toBe(2);
    expect(app.field('[data-trade-amount]').id).toBe(field);

    // One more than the 37 shares that the first fill of the sweep below takes from its lot.
    await enter(app, '[data-trade-amount]', '38');
    expect(isBlocked()).toBe(true);
    expect(app.texts('.preflight-checks .blocked b')).toEqual(['资产']);

    // Makes the check itself fail. An amount of 1 was accepted before, so the form must not fall
    // back on that earlier result.
    app.host.fail('sqlQuery', ({ sql }) => sql.includes('market_control'));
    await enter(app, '[data-trade-amount]', '1');
    expect(isBlocked()).toBe(true);
    expect(app.texts('.preflight-checks .blocked b')).toEqual(['市场', '账户', '价格']);
  });

  test('can be retried after a refusal, but never repeated after a failed reload or a double tap', async () => {
    const app = await openForm();
    const cashBefore = cashOf(app);
    await app.click('确认买入');
    // Trading stops while the sheet is open, so the refusal comes from the server after the client
    // has let the order through. The sheet then offers a retry.
    callAs(app, 'SUPER_ADMIN', 'POST /api/admin/market-control', { body: { tradingEnabled: false } });
    await confirmSheet(app);
    expect([app.text('#sheet-confirm'), app.has('#toast.error')]).toEqual(['重试', true]);

    callAs(app, 'SUPER_ADMIN', 'POST /api/admin/market-control', { body: { tradingEnabled: true } });
    // Hits the reload that follows the trade, not the trade itself: the money is gone although an
    // error is shown. The sheet therefore has to close, because a retry would buy twice.
    app.host.fail('sqlQuery', ({ sql }) => sql.includes('auction_activities'));
    const confirm = app.node('#sheet-confirm').id;
    // Both taps go to the same node before anything has settled, as with a quick double tap.
    for (const _tap of [1, 2]) app.session.call('__event', confirm, 'click', {});
    await app.settle();
    expect([isSheetOpen(app), app.has('#toast.error'), app.has('.loading-mask')]).toEqual([false, true, false]);
    // The price of one purchase of 1 share, fee included: neither the refused attempt nor the
    // second tap has bought another.
    expect(cashBefore - cashOf(app)).toBeCloseTo(101);
  });
});

describe('a sweep', () => {
  test('is refused when the book has moved, then fills three price levels', async () => {
    const app = await openForm();
    await choose(app, '多档连续');
    await choose(app, '≤ ¥102.00');
    await enter(app, '[data-sweep-amount]', '80');
    await app.click('预览并连续摘牌');
    await confirmSheet(app);
    expect(toastOf(app)).toBe('请先确认多档连续摘牌的原子成交范围');

    // The refresh behind the sheet finds the new plan; the sheet must still send the one that it shows.
    listAs(app, 'DEMOSELL1', 'SELL', 20, '101.00');
    await app.advance(POLL_MS);
    await app.check('#sweep-confirm-check');
    const cashBefore = cashOf(app);
    await confirmSheet(app);
    // The plan on the sheet no longer fits the book, so it is refused as a whole and the sheet
    // closes. The cash must be untouched, with no part of the sweep filled.
    expect([toastOf(app), isSheetOpen(app)]).toEqual(['盘口已变化，成交计划已重新生成，请再次确认', false]);
    expect(cashOf(app)).toBe(cashBefore);

    // 90 = 37 + 30 + 20 + 3. The 20 shares listed meanwhile at 101.00 come before those at 102.00,
    // and the two lots at 100.00 stay separate fills, which makes 4 fills at 3 prices.
    await enter(app, '[data-sweep-amount]', '90');
    await app.click('预览并连续摘牌');
    await app.check('#sweep-confirm-check');
    await confirmSheet(app);
    expect(toastOf(app)).toBe('连续摘牌已完成，共成交 4 笔');
    expect(app.text('.receipt-status')).toContain('成交账本与计划指纹均已核验');
    expect(app.text('.receipt-hero h3')).toBe('华山五图');
    expect(app.texts('.execution-fill span')).toEqual([
      '37 份 × ¥100.00',
      '30 份 × ¥100.00',
      '20 份 × ¥101.00',
      '3 份 × ¥102.00',
    ]);

    await app.click('.execution-fill');
    expect(app.text('#sheet-kicker')).toBe('成交账本凭证');
  });

  test('sells no more than is bid for, and its receipts show later tampering', async () => {
    const app = await openForm();
    await choose(app, '[data-trade-mode="SELL"]');
    await choose(app, '多档即时');
    await choose(app, '全部');
    // The member has far more than this free to sell (201 in the listing tests below), so 20 is
    // the amount that is bid for.
    expect(app.field('[data-sell-sweep-amount]').value).toBe('20');
    // 20 × 98.00 = 1,960.00, less the fee of 5.88.
    expect(app.text('#sweep-estimate')).toBe('净得 ¥1,954.12');

    await app.click('预览并即时卖出');
    expect(sheetRows(app)).toMatchObject({ 预计卖方手续费: '¥5.88', 最低接受价: '¥98.00' });
    await app.check('#sweep-confirm-check');
    await confirmSheet(app);
    expect(app.text('.receipt-hero')).toContain('+¥1,954.12');
    await confirmSheet(app);

    const database = openExchangeDatabase(app);
    // Alters the recorded prices after the receipt has been shown as valid. The receipt opened
    // next has to work out the fingerprint again from the records to notice it.
    database.exec("UPDATE trades SET business_price = business_price + 1 WHERE execution_no <> ''");
    await app.click('[data-nav="asset"]');
    await app.click('[data-asset-tab="TRADES"]');
    await app.click('原子批次');
    expect(app.text('.receipt-status.invalid')).toContain('成交计划指纹复验未通过');
    expect(app.text('.plan-audit')).toContain('复验异常');
  });
});

describe('a sell listing', () => {
  const holding = (app: AppDriver) => app.texts('.position-card').find((card) => card.includes('华山五图'));

  // Leaves the client in the asset view with 10 shares listed. The card reads free / frozen: 201 /
  // 4 becomes 191 / 14, so 4 were frozen before.
  async function listTen(): Promise<AppDriver> {
    const app = await openClient('#/asset');
    await app.click('[data-open-trade][data-code="wuhu1"]');
    await enter(app, '[data-sell-price]', '101.5');
    await enter(app, '[data-sell-amount]', '10');
    await app.click('确认挂牌');
    await confirmSheet(app);
    expect(toastOf(app)).toBe('卖出挂牌已提交');
    await app.click('[data-nav="asset"]');
    expect(holding(app)).toContain('191 / 14');
    return app;
  }

  test('freezes the goods until it is cancelled', async () => {
    const app = await listTen();
    await app.click('[data-position-detail="wuhu1"]');
    expect(app.text('#sheet-body')).toContain('持仓账本校验通过');
    await app.click('查看委托');
    expect(sheetRows(app)).toMatchObject({ 委托状态: '已报 · 活动中', 提交时冻结: '10 份持仓' });
    await confirmSheet(app);

    await app.click('当日委托');
    expect(app.text('.order-card')).toContain('¥101.50 × 10 份');
    await app.click('撤单');
    await confirmSheet(app);
    // The first confirmation is refused because the box has not been ticked; the sheet stays open
    // for the second.
    expect(toastOf(app)).toBe('请先确认撤销剩余委托');
    await app.check('#entrust-cancel-check');
    await confirmSheet(app);
    expect(toastOf(app)).toBe('委托已撤销，10 份冻结持仓已释放');
    expect(app.texts('.ledger-event header strong')).toEqual(['委托资金冻结', '撤单资金解冻']);
    expect(app.text('#app')).toContain('暂无活动委托');
  });

  test('is released with all other orders from the safety centre', async () => {
    const app = await listTen();
    // Adds a buy order beside the sell listing, so that both kinds are cancelled together. It
    // freezes 2 × 99.00 and the fee of 1.00, which is the 199.00 shown below.
    asMember(app, '/619003.htm', { otc_code: 'wuhu1', otc_prop: 1, entrust_amount: 2, entrust_price: '99.00' });
    await app.click('[data-nav="profile"]');
    await app.click('[data-quick="SAFETY"]');
    await app.click('[data-cancel-all-orders]');
    expect(sheetRows(app)).toEqual({
      买入委托: '1 笔',
      卖出委托: '1 笔',
      预计释放资金: '¥199.00',
      预计释放持仓: '10 份',
    });
    await app.check('#cancel-all-check');
    await confirmSheet(app);
    expect(toastOf(app)).toBe('已撤销 2 笔委托，冻结资产已释放');
    expect(app.has('[data-cancel-all-orders]')).toBe(false);

    await app.click('[data-nav="asset"]');
    // The 10 listed shares are free again, and the 4 that were frozen before the listing remain
    // so.
    expect(holding(app)).toContain('201 / 4');
  });
});

describe('a refresh leaves alone what the member is typing:', () => {
  // Each row holds a field, an unfinished value and the controls that bring the field up, in the
  // order in which they must be used. The values are ones that a redraw from a parsed number could
  // change, such as 05 into 5.
  const fields = [
    ['[data-trade-amount]', '0', []],
    ['[data-sweep-amount]', '', ['多档连续']],
    ['[data-sweep-max-price]', '', ['多档连续']],
    ['[data-sell-amount]', '0', ['[data-trade-mode="SELL"]']],
    ['[data-sell-price]', '', ['[data-trade-mode="SELL"]']],
    ['[data-sell-sweep-amount]', '05', ['[data-trade-mode="SELL"]', '多档即时']],
    ['[data-sell-sweep-min-price]', '', ['[data-trade-mode="SELL"]', '多档即时']],
  ] as const;

  test.each(fields)('%s', async (field, typed, controls) => {
    const app = await openForm();
    for (const control of controls) await choose(app, control);
    await enter(app, field, typed);
    const { id } = app.field(field);

    // Changes the book, so that the poll has something new to draw around the field.
    listAs(app, 'DEMOSELL1', 'SELL', 3, '101.00');
    await app.advance(POLL_MS);
    // The same id shows that the field itself was kept, not replaced by one with the same value.
    expect(app.field(field)).toMatchObject({ id, value: typed });
  });

  test('an emptied price is not taken for its default', async () => {
    const app = await openForm();
    await choose(app, '[data-trade-mode="SELL"]');
    await enter(app, '[data-sell-price]', '');
    await app.advance(POLL_MS);
    await app.click('确认挂牌');
    expect(toastOf(app)).toBe('请输入有效的挂牌价格');
  });
});

// 4 of 10 shares are filled while the sheet is open, which leaves 6. The sell order gives back 6
// shares. The buy order gives back 6 × 99.00 = 594.00 and the 0.3 % fee on it, 1.78, together
// 595.78.
test.each([
  ['sell', 2, '102.00', '6 份冻结持仓'],
  ['buy', 1, '99.00', '¥595.78 冻结资金'],
])('a %s order that was filled further behind the sheet gives back what was left', async (_, side, price, left) => {
  const app = await openClient('#/asset');
  const order = { otc_code: 'wuhu1', otc_prop: side, entrust_amount: 10, entrust_price: price };
  const { entrust_no } = asMember(app, '/619003.htm', order);
  await app.advance(POLL_MS);
  await app.click('当日委托');
  await app.click('撤单');
  const fill = { fundAccount: 'DEMOSELL1', stockCode: 'wuhu1', entrustNo: entrust_no, amount: 4, entrustBs: side };
  // Comes after the sheet was opened for all 10 shares, so the message must go by what the server
  // released and not by what the sheet showed.
  callAs(app, 'SUPER_ADMIN', 'POST /api/admin/delist', { body: fill });
  await app.check('#entrust-cancel-check');
  await confirmSheet(app);
  expect(toastOf(app)).toBe(`委托已撤销，${left}已释放`);
});

test('hidden totals stay hidden on the home view', async () => {
  const app = await openClient('#/asset');
  await app.click('[data-toggle-asset]');
  expect(app.texts('.asset-total strong')).toEqual(Array(4).fill('****'));
  await app.click('[data-nav="home"]');
  expect(app.texts('.asset-strip strong')).toEqual(Array(3).fill('****'));
});
