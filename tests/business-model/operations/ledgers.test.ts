/*
 * Checks the pages that show or change orders, parties, positions, wallets and reconciliations,
 * across several demo projects. Some tests act against the test server and then read the ledgers
 * that result; others serve fixed data where a rare state is needed. A recurring concern is the
 * reload that follows an action: it may be slow, fail or be overtaken by a refresh, and neither
 * the success message nor the fresh rows may get lost. Rows are compared by position, so the order
 * of columns and entries is part of what is tested.
 */
import { expect, test } from 'vitest';
import { DEMO, lastBody, openAt, openPage, openProjectPage, openWorkbench, refusal } from '../steps.ts';
import { anId, buttons, expectSent, message, perform, rows, serve } from './desk-steps.ts';

test('an order is created, confirmed and refunded, and the volume ledger follows', async () => {
  const app = await openAt(DEMO.experience, '订单');
  await app.click('创建订单');
  // The inputs need converting: "eur" is sent as EUR, 19.99 as 1999 minor units, and the emptied
  // PV as 0.
  await app.fillAll({ 订单号: 'SO-1001', 币种: 'eur', 数量: '2', 单价: '19.99', 'PV / 件': '' });
  await perform(app, '保存订单', '订单号已存在');
  // The form stays open with its other entries after the refusal, so a new number is all it needs.
  await app.fill('订单号', 'A-1');
  await perform(app, '保存订单', '订单已经创建');
  expectSent(app, '/commerce/orders', {
    orderNo: 'A-1',
    buyerPartyId: anId('party'),
    volumeOwnerPartyId: anId('party'),
    currency: 'EUR',
    lines: [{ sku: 'SKU-001', quantity: 2, unitPriceMinor: 1999, unitVolumes: { RV: 100, PV: 0, BV: 100 } }],
  });
  expect(rows(app)[0]?.slice(1)).toEqual(['王悦业绩：王悦', 'SKU-001 × 2', '€39.98', '待支付', '确认支付']);
  // This project's orders name parties only, so the page must not ask for binary positions.
  expect(app.network.requests('binary/positions')).toEqual([]);

  // The order matters: each step is offered only in the state that the one before it leaves. The
  // label is quoted in the message.
  for (const step of ['确认支付', '确认交付', '确认有效', '退款剩余']) await perform(app, step, `A-1 已完成“${step}”`);
  expectSent(app, '/commerce/orders/*/refund', {
    reason: '后台操作员发起剩余数量退款',
    idempotencyKey: expect.stringMatching(/^runtime-refund:order_\d+:2026-03-11T/),
    lines: [{ orderLineId: anId('line'), quantity: 2 }],
  });
  expect(rows(app)[0]?.slice(4)).toEqual(['已退款', '—']);

  await openPage(app, '业绩账本');
  // Two units at 100 RV give 200. The refund does not delete that entry but adds its negative, and
  // the newer entry stands first.
  expect([0, 3].map((index) => rows(app)[index]?.slice(3, 6))).toEqual([
    ['RV', '冲回', '-200'],
    ['RV', '正向', '200'],
  ]);
  await openPage(app, '收益账本');
  expect(rows(app)[0]?.slice(1, 4)).toEqual(['王悦', 'DIRECT_SPONSOR', '3,200']);
  await openPage(app, '订单');
  await app.click('创建订单');
  // A new form gets a fresh generated number of 13 digits after its prefix, and here the currency
  // of the order just saved.
  expect([app.field('订单号').value, app.field('币种').value]).toEqual([expect.stringMatching(/^IXU-\d{13}$/), 'EUR']);
});

test.each([
  { reload: 'answered', refresh: 'answered' },
  { reload: 'answered', refresh: 'refused' },
  { reload: 'refused', refresh: 'answered' },
])('a step never ends over the old row: its reload $reload, a later refresh $refresh', async ({ reload, refresh }) => {
  const app = await openAt(DEMO.experience, '订单');
  await app.click('创建订单');
  await perform(app, '保存订单', '订单已经创建');

  /** Presses a button whose read of the orders stays under way until the returned function is called. */
  async function readSlowly(button: string, outcome: string) {
    // Each call sets its hold before its own click, so the reload and the refresh can later be
    // answered one at a time.
    const release = app.network.hold(
      /GET .*commerce\/orders/,
      outcome === 'refused' ? () => refusal('账本维护中') : undefined,
    );
    await app.click(button);
    return release;
  }
  const answerReload = await readSlowly('确认支付', reload);
  const answerRefresh = await readSlowly('刷新', refresh);
  // Cell 5 holds the row's next step, or the busy label while one is running.
  const shown = () => [message(app), rows(app)[0]?.[5]];
  const done = [expect.stringMatching(/已完成“确认支付”$/), '确认交付'];
  const doneButUnread = [expect.stringMatching(/已完成“确认支付”\n账本维护中$/), '确认交付'];

  answerReload();
  await app.settle();
  // With its own reload refused, the action waits for the refresh still under way. Ending now
  // would offer 确认支付 again for an order that is already paid.
  expect(shown()).toEqual(reload === 'answered' ? done : ['', '处理中…']);
  answerRefresh();
  await app.settle();
  // A refused refresh adds its error below the success, but the row from the answered reload
  // stays. An answered refresh makes up for the refused reload, so no error is left.
  expect(shown()).toEqual(refresh === 'answered' ? done : doneButUnread);
});

test('parties and relationships are added and ended; the forms keep the defaults of the first page', async () => {
  const app = await openAt(DEMO.merchant, '商户主体');
  await app.click('新增主体');
  // The name is sent without its outer spaces, and an external number of nothing but spaces is
  // left out of the command.
  await app.fillAll({ 显示名称: ' 梧桐咖啡 ', 外部编号: ' ' });
  await perform(app, '保存主体', '业务主体已创建');
  expectSent(app, '/parties', { type: 'merchant', displayName: '梧桐咖啡' });
  expect(buttons(app)).not.toContain('建立关系');
  await app.fillAll({ 主体类型: '个人', 显示名称: '韩梅', 外部编号: 'BD-7' });
  await perform(app, '保存主体', '业务主体已创建');
  expect(app.texts('.party-cards .record')[1]).toBe('韩韩梅个人 · BD-7有效');

  await openPage(app, '区域主体');
  // No field is filled on this page: the type BD_MERCHANT and both parties are the form's
  // defaults.
  await perform(app, '建立关系', '业务关系已生效');
  expectSent(app, '/relationships', {
    type: 'BD_MERCHANT',
    fromPartyId: anId('party'),
    toPartyId: anId('party'),
    reason: '经授权的后台业务配置',
  });
  // The new relationship is not of a type that this page lists, so the list stays empty even
  // though the command succeeded.
  expect(app.text('.empty-state')).toBe('尚无该类型的正式关系记录。');
  // The source is already 梧桐咖啡, and a party cannot be related to itself.
  await app.fill('目标主体', '梧桐咖啡');
  expect(app.isDisabled('建立关系')).toBe(true);

  await openPage(app, '商户主体');
  expect(app.text('.desk-header small')).toBe('2 个主体 · 1 条有效关系');
  await perform(app, '结束关系', '关系已按历史方式结束');
  expect(app.text('.desk-header small')).toBe('2 个主体 · 0 条有效关系');
  // Ending keeps the row and fills in its end time. Both times are equal because start and end
  // fall within the same minute.
  expect(rows(app)).toEqual([
    ['BD 商户', '梧桐咖啡', '韩梅', '2026/03/11 10:00', '2026/03/11 10:00', '经授权的后台业务配置', '—'],
  ]);
});

test('a position spills down its leg, a root carries no side, and an order names a position', async () => {
  const app = await openAt(DEMO.binary, '安置关系');
  await app.fillAll({ 实名主体: '郑岚', 上级位置: '主位置 · 王悦', 左右区: '右区' });
  await perform(app, '创建并安置', '经营位置已创建并完成不可变安置');
  // 王悦 was chosen as the parent, but the new position hangs below 赵敏: it went down the right leg
  // to a free place.
  expect(rows(app).at(-1)?.slice(0, 5)).toEqual(['经营位置 · 郑岚', '郑岚', '主位置 · 赵敏', '右区', '1']);
  await app.fill('上级位置', '根位置');
  await app.click('创建并安置');
  // A root sends its position alone, with no parent and no side, and the exact comparison would
  // notice either.
  expectSent(app, '/binary/placements', { positionId: anId('position') });
  expect(rows(app).at(-1)?.slice(2, 4)).toEqual(['根位置', '—']);

  await openPage(app, '订单');
  await app.click('创建订单');
  await perform(app, '保存订单', '订单已经创建');
  expect(lastBody(app, /POST .*orders/)).toMatchObject({ volumeOwnerPositionId: anId('position') });
});

test('finance totals each currency apart, and still reports a posting once a refresh has mended its failed reload', async () => {
  const app = await openWorkbench();
  const balances = [
    ['USD', 1000],
    ['EUR', 250],
    ['USD', 500],
  ];
  serve(
    app,
    '/wallet-balances',
    balances.map(([currency, availableMinor]) => ({ currency, availableMinor })),
  );
  await openProjectPage(app, DEMO.health, '结算与对账');
  // The dollars add up to 1000 + 500 = 1500, the euros stay at 250, and the count is of balances,
  // not currencies. The 3 belongs to that count, not to €2.50.
  expect(app.texts('.metric')[2]).toBe('经营者钱包US$15.00 / €2.503 个币种/主体余额');
  // An end on the day the period starts leaves it empty, so it cannot be reconciled.
  await app.fill('结束日期', '2026-03-01');
  expect(app.isDisabled('运行独立对账')).toBe(true);

  const mend = app.network.intercept(/GET .*settlement-runs/, () => refusal('账本维护中'));
  // Holding the overview keeps one read pending, so the loading text can be seen while the refresh
  // runs.
  const release = app.network.hold('operations/overview');
  await perform(app, '复核并入账', '结算已发布到钱包\n账本维护中');
  mend();
  await app.click('刷新');
  expect(app.text('.runtime-main > .empty-state')).toBe('正在读取结算和钱包账本…');
  release();
  await app.settle();
  // The mended refresh removes only the error. The news of the posting and the chosen end date
  // must survive it.
  expect([message(app), app.field('结束日期').value]).toEqual(['结算已发布到钱包', '2026-03-01']);
  expect(rows(app).map((row) => row[4])).toEqual(['已入账', '已入账']);
});

// A wallet without a currency is counted in the page's own, and an empty list gives a zero amount
// and not a blank.
test.each([
  [[{ currency: 'EUR', availableMinor: 250 }], '€2.50'],
  [[{ availableMinor: 250 }], 'US$2.50'],
  [[], 'US$0.00'],
])('on a page in dollars the wallets %j total %s', async (wallets, total) => {
  const app = await openWorkbench();
  serve(app, '/wallet-balances', wallets);
  await openProjectPage(app, DEMO.health, '结算与对账');
  expect(app.texts('.metric strong')[2]).toBe(total);
});

test('a reconciliation shows exactly its own checks, also after one that repeated a code', async () => {
  const app = await openAt(DEMO.health, '结算与对账');
  // Two checks with the same code must both appear, and neither may remain once the next run has
  // only POINTS.
  for (const codes of [['WALLET', 'WALLET'], ['POINTS']]) {
    serve(app, '/finance/reconciliation-runs', [{ checks: codes.map((code) => ({ code, message: '' })) }]);
    await app.click('刷新');
    expect(app.texts('.check-line')).toEqual(codes);
  }
});

test('the dashboard shows the ledgers, scales its bars and recovers from a failed read', async () => {
  const app = await openAt(DEMO.experience, '运营总览');
  expect(app.texts('.stack > .metrics > .metric')).toEqual([
    '有效主体7共 7 个主体',
    '有效交易18累计交易 US$10,800.00',
    '累计收益US$432.001/2 个批次已入账',
    '待处理事项11 项审批 · 0 项风险',
  ]);
  expect([0, 1].map((index) => app.node({ css: '.run-bar', index }).attrs.title)).toEqual([
    '2026-01-01 · 17600',
    '2026-02-01 · 25600',
  ]);
  // January is the posted run, since February's US$256.00 is still waiting. 17600 / 25600 is
  // 0.6875, and 77 px is that share of 112 px.
  expect(app.node('.run-bar.posted').attrs.style).toMatch(/height: ?77px/);
  expect(app.text('.check-line.open')).toBe('ACTIVE_PLAN尚无生效制度，正式结算入口将保持关闭');

  const reconnect = app.network.cut('operations/overview');
  await perform(app, '刷新', '网络连接失败');
  // A failed read must not leave old figures standing as if they were current.
  expect(app.has('.metric')).toBe(false);
  reconnect();
  await app.click('重试');
  expect(rows(app)[0]).toEqual(['2026-02-01 → 2026-03-01', 'experience_partner', 'US$256.00', 'US$0.00', '待复核']);
});
