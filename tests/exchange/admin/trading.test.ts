/*
 * Plays the work of an operator and an auditor on the trading side of the admin console, from the
 * market desk to returns, and checks what the views then show. Each test launches its own console,
 * drives it through the page's controls, and reads toasts, tables and downloads. Within a test the
 * order of steps matters, because later amounts and counts build on earlier orders. Some tests
 * also act past the console, as a member, as a reviewer or on the database itself, and expect the
 * views to follow.
 */
import { expect, test } from 'vitest';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { lastDownload, toastOf } from '../journeys.ts';
import { asMember, callAs } from '../requests.ts';
import { answerLate, confirm, formField, launchAs, openView, rowsOf, submitForm } from './console.ts';

test('an operator fills, lists and cancels from the desk, and trades, accounts and flows follow', async () => {
  const app = await launchAs('OPERATOR', 'market');
  await app.fill('#market-product', 'wuhu1');
  expect(toastOf(app)).toBe('wuhu1 行情已更新');

  await app.click('#sell-book [data-book-order]');
  expect(app.text('.order-preview strong')).toBe('举牌买入 · 华山五图');
  // DEMOSELL1 placed this offer, as the trade table shows further down, so it must not be offered
  // as the buyer of its own goods.
  expect(formField(app, 'fundAccount').options?.map(({ value }) => value)).not.toContain('DEMOSELL1');
  expect(await submitForm(app, { fundAccount: 'DEMO1001', amount: '5' })).toBe('主动摘牌成交成功');
  // The texts of a row's cells run together without a separator: price ¥100.00, quantity 5, amount
  // ¥500.00.
  expect(rowsOf(app, 'market-trades')[0]).toContain('¥100.005¥500.00');
  expect(app.text('#price-chart-caption')).toBe('3 个真实成交点');

  await app.click('新建委托');
  const order = { fundAccount: 'DEMO1001', stockCode: 'wuhu1', otcProp: '1', price: '99', amount: '10' };
  expect(await submitForm(app, order)).toBe('新建交易委托成功');
  await openView(app, 'accounts');
  // A bid freezes its amount and its fee: 10 × 99 = 990.00, and 0.3% of that, 2.97, make 992.97.
  expect(app.texts('#account-table [data-label="冻结资金"]')[0]).toBe('¥992.97');

  await openView(app, 'entrusts');
  // The search is typed in lower case to show that it finds DEMO1001 regardless of case.
  await app.type('#entrust-search', 'demo1001');
  await app.click('撤单');
  expect(app.text('#operation-confirmation-objects')).toContain('DEMO1001拍品wuhu1 · wuhu1未成交数量10 份');
  // Leaving the confirmation must cancel nothing, so the order still has its button for the second
  // try.
  await app.back();
  expect(app.has('[data-cancel-order]')).toBe(true);
  await app.click('撤单');
  expect(await confirm(app)).toBe('委托已撤销，冻结资产已释放');
  await app.fill('#entrust-status', 'active');
  expect(rowsOf(app, 'entrust-table')).toEqual(['没有匹配的委托']);

  await openView(app, 'trades');
  expect(rowsOf(app, 'trade-table')[0]).toContain('wuhu1DEMO1001DEMOSELL1¥100.005¥500.00¥3.00');
  await openView(app, 'accounts');
  // The purchase took 500.00 and a fee of 1.50 from 995,771.56. The 992.97 of the cancelled bid
  // has to be back in full, or this would read ¥994,277.09.
  expect(app.texts('#account-table [data-label="可用资金"]')[0]).toBe('¥995,270.06');
  await app.fill('#fund-flow-account', 'DEMO1001');
  await app.fill('#fund-flow-type', '04');
  expect(rowsOf(app, 'fund-flow-table')).toEqual([expect.stringContaining('解冻¥992.97')]);
  await app.click('导出流水 CSV');
  expect(lastDownload(app).name).toBe('账户资金流水-2026-03-11.csv');
  // One header and one record: the export holds what the two filters leave, not the whole flow of
  // the account.
  expect(lastDownload(app).text.trim().split('\n')).toHaveLength(2);
});

test('a suspended instrument leaves the desk empty, with the reason', async () => {
  const app = await launchAs('OPERATOR', 'instruments');
  await app.click('新增拍品');
  const terms = { lastPrice: '10', commissionRate: '0.003', minFee: '1', otcPercent: '0.05', maxOrderAmount: '2000' };
  // The markup in the name must reach the table as text. If it were inserted as HTML, the tags
  // would be missing from the row matched below.
  await submitForm(app, { stockCode: 'NEW1', name: '<b>新品</b>', ...terms, enabled: 'false' });
  await app.type('#instrument-search', 'new1');
  // The rate 0.003 reads as 0.30%, the limit 0.05 as ±5.00%, and 2000 gets a separator.
  expect(rowsOf(app, 'instrument-table')).toEqual([
    expect.stringMatching(/^<b>新品<\/b>NEW1.*0\.30% \/ 最低 ¥1\.00±5\.00% \/ 单笔 ≤ 2,000停牌$/),
  ]);

  await openView(app, 'market');
  await app.fill('#market-product', 'NEW1');
  expect(toastOf(app)).toBe('藏品 NEW1 已停牌');
  expect(app.text('#quote-strip')).toContain('请选择拍品');
  expect(app.has('[data-book-order]')).toBe(false);
});

test('a late answer for another instrument leaves the desk alone', async () => {
  const app = await launchAs('OPERATOR', 'market');
  await answerLate(app, '/api/admin/market/LTX', () => app.fill('#market-product', 'LTX'));
  await app.fill('#market-product', 'wuhu1');
  // The last routed request is the one for LTX, which proves that its answer really came after
  // that for wuhu1. Without this check the test could pass with the answers in their usual order.
  expect(app.host.sent('route').at(-1)).toMatchObject({ path: '/api/admin/market/LTX', status: 200 });
  expect(app.text('#quote-strip')).toContain('华山五图 · wuhu1');
});

test('a sweep is audited: its evidence, its fills, a filter that outlives a reload, and tampering', async () => {
  const app = await launchAs('AUDITOR', 'trades');
  const sweep = { stock_code: 'KVTC', entrust_bs: '2', max_level_price: '67.32', entrust_amount: '125' };
  asMember(app, '/310973.htm', sweep);
  await app.click('查询批次');
  expect(rowsOf(app, 'execution-audit-table')).toEqual([expect.stringContaining('125 份 · 3 笔2 个对手方')]);

  await app.click('证据详情');
  expect(app.text('#execution-batch-hash-result')).toBe('双向核验一致');
  expect(rowsOf(app, 'execution-batch-fills')).toHaveLength(3);
  await app.back();
  await app.click('#refresh-button');
  await app.click('成交下钻');
  expect(app.text('#trade-count')).toBe('3 笔成交');

  // The answer for VERIFIED is held back until INVALID has been chosen. Once it arrives, it must
  // not fill the table with the batch that the new filter excludes.
  await answerLate(app, '/api/admin/execution-batches', () => app.click('[data-execution-status="VERIFIED"]'));
  await app.click('[data-execution-status="INVALID"]');
  await app.advance(200);
  await app.click('#refresh-button');
  expect(rowsOf(app, 'execution-audit-table')).toEqual(['当前筛选范围没有原子执行批次']);

  // Changes the fills behind the backend's back, so their prices no longer agree with the evidence
  // of the batch. The batch then shows up under the INVALID filter, which is still set, and can be
  // opened there.
  openExchangeDatabase(app).exec("UPDATE trades SET business_price = 1 WHERE stock_code = 'KVTC'");
  await app.click('#refresh-button');
  await app.click('证据详情');
  expect(app.text('#execution-batch-hash-result')).toBe('双向核验不一致');
  await app.click('完成查证');

  await app.click('导出 CSV');
  expect(lastDownload(app).name).toBe('原子执行审计-2026-03-11.csv');
  await app.click('重置');
  expect(app.field('#execution-audit-status').value).toBe('');
});

test('a new account and a position become pending requests, and change nothing yet', async () => {
  const app = await launchAs('OPERATOR', 'accounts');
  await app.click('新增账户');
  const filed = await submitForm(app, { fundAccount: 'TESTBUY01', userName: '测试买方', balance: '500' });
  // The count is still that from before the request, because an account exists only after its
  // approval.
  expect(app.text('#account-count')).toBe('4 个账户');

  await openView(app, 'positions');
  await app.click('设置持仓');
  await submitForm(app, { fundAccount: 'DEMOBUY2', amount: '7', costPrice: '1' });
  await app.type('#position-search', 'DEMOBUY2');
  expect(rowsOf(app, 'position-table')).toEqual(['没有匹配的持仓']);

  // The newest request comes first, so the position, which was filed last, precedes the account.
  const [position, account] = callAs(app, 'REVIEWER', 'GET /api/admin/approvals');
  expect(filed).toBe(`复核申请已提交：${account?.request_no}`);
  expect(position).toMatchObject({ action: 'POSITION_SET', status: 'PENDING' });
});

test('an account that may only sell loses its bids and is no longer offered as a buyer', async () => {
  const app = await launchAs('OPERATOR', 'accounts');
  await app.click('[data-account-status="DEMOBUY2"]');
  expect(await submitForm(app, { status: 'SELL_ONLY', reason: '风险排查' })).toBe('账户状态已更新，自动撤销 12 笔委托');

  await openView(app, 'market');
  expect(app.text('#buy-book')).toBe('暂无买盘');
  await app.click('#sell-book [data-book-order]');
  // DEMOBUY2 is missing here: its new status takes away its open bids and also its place among the
  // buyers.
  expect(formField(app, 'fundAccount').options?.map(({ value }) => value)).toEqual(['DEMO1001', 'DEMOSELL2']);
});

test('a purchase is returned for its customer', async () => {
  const app = await launchAs('OPERATOR', 'returns');
  await app.type('#return-search', 'LTX');
  await app.click('代客户退货');
  expect(await confirm(app)).toMatch(/^退货退款已完成：\w+，实际到账 ¥771\.68$/);
  // The fill that was returned cannot be returned again, so the search for LTX now finds nothing.
  expect(rowsOf(app, 'return-eligibility-table')).toEqual(['没有符合条件的可退货成交']);
  expect(rowsOf(app, 'return-history-table')[0]).toContain('¥771.68local-operator');
  expect(app.text('#return-audit-status')).toBe('账务审计一致');
});
