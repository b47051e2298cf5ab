/*
 * Takes a merchant plan through payment, settlement, point redemption and refund, and checks the
 * amounts at each stage against one another. The long test uses a single payment of US$1,000, so
 * each later figure can be worked out from the earlier ones, and moving a step changes the sums
 * after it. The shorter tests cover the dependencies between the forms, the choice of refundable
 * payments, and a slow first load that fails during an action.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { DEMO, openAt, openPage, openProjectPage, openWorkbench } from '../steps.ts';
import { anId, approveAndActivate, expectSent, justNow, MARCH, message, perform, serve } from './desk-steps.ts';

/**
 * The cards of this page share labels such as 所属区域, so a field has to be looked up inside its own
 * card.
 */
const BD_CARD = '.card:nth-of-type(2)';
const MERCHANT_CARD = '.card:nth-of-type(3)';

/**
 * Must run on the 商户拓展 page with a plan in place. The territory is also part of the agreement
 * number, so two regions differ in both.
 */
async function createRegion(app: AppDriver, territory: string): Promise<void> {
  await app.fillAll({ 区域运营商: '浦江运营', 区域代码: territory, 合同编号: `QY-${territory}` });
  await perform(app, '批准区域', '区域合约已批准');
}

/**
 * The territory must belong to a region created before, because it is picked from a list.
 */
async function createBd(app: AppDriver, territory: string): Promise<void> {
  await app.fillAll({ 'BD 姓名': '韩梅', 所属区域: territory, 服务合同: 'BD-1' }, BD_CARD);
  await perform(app, '创建 BD', 'BD 服务关系已建立');
}

test('a merchant takes a payment, a redemption and refunds; coverage, point debt and wallets follow', async () => {
  const app = await openAt(DEMO.merchant, '制度版本');
  await perform(app, '创建版本', '商户积分制度已创建并验证');
  await perform(app, '运行沙箱试算', '商户积分沙箱试算完成');
  await approveAndActivate(app, DEMO.merchant, '商户积分制度已激活');
  expect(app.text('.record')).toBe('v1 · 区域商户积分制度让利 10% · 覆盖率 ≥ 100% · 区域上限 15%active / approved');

  await openPage(app, '商户拓展');
  await createRegion(app, 'SH');
  expectSent(app, '/merchant/regions', {
    planVersionId: anId('plan'),
    regionPartyId: anId('party'),
    territoryCode: 'SH',
    exclusive: true,
    shareRateBps: 3000,
    serviceRequirements: ['商户拓展', '客诉与合规服务'],
    depositMinor: 0,
    agreementRef: 'QY-SH',
    validFrom: justNow,
    validUntil: '2028-12-31T23:59:59.000Z',
    evidenceRefs: ['evidence://region-agreement'],
  });
  await createBd(app, 'SH');
  await app.fillAll(
    { 商户法定名称: '梧桐咖啡', 所属区域: 'SH', '服务 BD': '韩梅', 经营地址: '武康路 1 号', 商户协议: 'SH-9' },
    MERCHANT_CARD,
  );
  await perform(app, '批准商户', '商户 KYC 与结算账户审批完成');
  expect(app.texts('.record')).toEqual([
    '浦江运营SH · 净收入 30% · 独家ACTIVE',
    '韩梅SH · BD-1ACTIVE',
    '梧桐咖啡武康路 1 号 · 让利 10% · BD 韩梅APPROVED',
  ]);

  await openPage(app, '交易分账');
  await app.fillAll({ 商户: '梧桐咖啡', 消费者实名: '高远', 交易金额: '0' });
  // A complete form with an amount of zero still cannot be sent.
  expect(app.isDisabled('记录交易')).toBe(true);
  await app.fill('交易金额', '100000');
  await perform(app, '记录交易', '支付交易、分账和积分发行已入账');
  expectSent(app, '/merchant/transactions', {
    planVersionId: anId('plan'),
    externalRef: expect.stringMatching(/^PAY-\d{13}$/),
    merchantPartyId: anId('party'),
    consumerPartyId: anId('party'),
    currency: 'USD',
    grossAmountMinor: 100_000,
    deviceHash: anId('device-party'),
    paymentInstrumentHash: expect.stringMatching(/^instrument-\d{13}$/),
    evidenceRefs: ['evidence://payment-gateway', 'evidence://merchant-receipt'],
    occurredAt: justNow,
  });
  expect(app.texts('.figure')).toEqual(['1活跃商户', 'US$1,000有效交易额', '110%积分覆盖率', 'US$800商户净应付']);
  await perform(app, '正式结算', '区域与 BD 结算完成');
  expectSent(app, '/merchant/plan-versions/*/settlements', MARCH);
  // The base is the platform's net income of US$60. The region's contract grants 30%, but the plan
  // caps it at 15%, hence US$9; the BD gets 5%, US$3, and a fixed US$50. Together that is US$62.
  expect(app.texts('.record')).toEqual([
    '梧桐咖啡 · US$1,000商户应付 US$800 · 平台净收入 US$60 · 积分 10000EFFECTIVE',
    '浦江运营 · REGION_SHARE计提基础 US$60 · 15%US$9',
    '韩梅 · BD_SERVICE计提基础 US$60 · 5%US$3',
    '韩梅 · BD_ACTIVATION计提基础 US$60 · 固定激励US$50',
  ]);
  await openPage(app, '结算与对账');
  await perform(app, '复核并入账', '结算已发布到钱包');

  await openPage(app, '积分负债');
  await app.fillAll({ 消费者: '高远', 承兑商户: '梧桐咖啡', 抵扣积分: '8000' });
  // 8,000 points are worth US$80, too much for the purchase the form proposes. Raising the
  // purchase to US$400 below makes the same points acceptable.
  await perform(app, '核销积分', '抵扣积分超过本次消费的抵扣上限');
  await app.fill('本次消费', '40000');
  await perform(app, '核销积分', '积分已按 FIFO 核销并进入商户应付');
  // The payment issued 10,000 points worth US$100 and funded them at 110%. Spending US$80 leaves
  // 110 - 80 = 30 against 100 - 80 = 20, a coverage of 150%.
  expect(app.texts('.metric')).toEqual(['可用专项资金US$30', '未履约负债US$20', '实时覆盖率150%']);
  expect(app.texts('.record .chip')).toEqual(['2027/03/11', '-8000 / -US$80', '+10000 / US$100']);
  // The points expire a year later, so this run has nothing due and only its command is of
  // interest.
  await perform(app, '运行到期批次', '到期积分批次处理完成');
  expectSent(app, '/merchant/point-expirations', { asOf: justNow });

  await openPage(app, '运营总览');
  expect(app.text('.toolbar.divided')).toBe('积分未履约负债 US$20.00覆盖率 150.00%');

  await openPage(app, '风控与退款');
  await app.fillAll({ 有效交易: '梧桐咖啡 · US$1,000', 退款金额: '50000' });
  await perform(app, '执行退款', '退款、积分与收益冲回完成');
  expectSent(app, '/merchant/transactions/*/refunds', {
    amountMinor: 50_000,
    reason: '消费者退款',
    evidenceRefs: ['evidence://payment-gateway-refund'],
  });
  // Refunding half takes back 5,000 points, or US$50. Only US$20 worth is left, so the consumer
  // owes US$30. Half of the US$62 in earnings is US$31.
  expect(app.texts('.metric')).toEqual(['退款笔数1', '消费者积分债务US$30', '收益追缴US$31']);
  // With no points outstanding there is nothing to divide by, so a text replaces the ratio. The
  // merchant is owed half of US$800 plus the US$80 of redeemed points.
  expect(app.texts('.figure').slice(1)).toEqual(['US$500有效交易额', '无未履约负债积分覆盖率', 'US$480商户净应付']);
  await perform(app, '执行退款', '退款、积分与收益冲回完成');
  expect(app.field('有效交易').options).toHaveLength(1);
  // The two refunds of 50,000 have used up the 100,000, so a third is refused.
  await perform(app, '执行退款', '退款金额超过交易的剩余金额');

  // The spent points were funded by a payment that has gone back, so the fund is short by their worth.
  await openPage(app, '结算与对账');
  await perform(app, '运行独立对账', '跨账本对账已完成');
  expect(app.texts('.metric').slice(2)).toEqual(['经营者钱包US$0.002 个币种/主体余额', '最近对账异常1 项异常']);
  // The US$110 fund paid out US$80 for points and then gave back US$110 with the refunds, which
  // leaves -US$80, or -8,000 in minor units.
  expect(app.text('.check-line.failed')).toBe('POINT_FUNDING积分专项资金覆盖未履约负债差异 -8,000');
});

test('a region needs a plan, and choosing one narrows the BDs and drops the chosen one', async () => {
  const app = await openAt(DEMO.merchant, '商户拓展');
  await app.fillAll({ 区域运营商: '浦江运营', 区域代码: 'SH', 合同编号: 'QY-1' });
  await perform(app, '批准区域', '请先创建制度');
  // The missing plan is noticed before the operator's party is created, so nothing is left half
  // done.
  expect(app.network.requests('POST')).toEqual([]);
  await openPage(app, '制度版本');
  await app.fill('新制度名称', '');
  expect(app.isDisabled('创建版本')).toBe(true);
  await app.fill('新制度名称', '试点');
  await app.click('创建版本');

  await openPage(app, '商户拓展');
  // The code typed before the visit to the plan page is gone, so `createRegion` starts from an
  // empty form.
  expect(app.field('区域代码').value).toBe('');
  await createRegion(app, 'SH');
  await createRegion(app, 'HZ');
  await createBd(app, 'SH');
  // The BD is picked first and the region second. 韩梅 serves SH, so the change to HZ must clear
  // her; otherwise the merchant could be filed with a BD of another region.
  await app.fillAll({ '服务 BD': '韩梅', 所属区域: 'HZ' }, MERCHANT_CARD);
  expect(app.field('服务 BD')).toMatchObject({ value: '', options: [{ label: '请选择' }] });
});

test('a payment that is held back or used up is listed, but only one with a remainder can be refunded', async () => {
  const app = await openWorkbench();
  const payment = (id: string, status: string, refundedMinor: number) => ({
    id,
    status,
    refundedMinor,
    externalRef: id,
    grossAmountMinor: 10_000,
    merchantPartyId: 'shop',
    consumerPartyId: 'buyer',
    deviceHash: 'device-0123456789abcdef',
    paymentInstrumentHash: 'card',
  });
  // One payment per case: held back with nothing refunded, fully refunded, and partly refunded
  // with 10,000 - 2,500 = 7,500 left.
  const payments = [
    payment('held', 'RISK_REVIEW', 0),
    payment('spent', 'REFUNDED', 10_000),
    payment('open', 'PAID', 2500),
  ];
  serve(app, '/merchant/transactions', payments);
  await openProjectPage(app, DEMO.merchant, '风控与退款');
  // The list shows the payments in the reverse of the served order.
  expect(app.texts('.record .chip')).toEqual(['PAID', 'REFUNDED', 'RISK_REVIEW']);
  // The device hash is cut to 16 characters.
  expect(app.text('.record small')).toContain('设备 device-012345678 · 支付工具 card · 已退 US$25');
  expect(app.field('有效交易').options).toMatchObject([{ label: '请选择' }, { label: 'open · shop · US$75' }]);

  await app.fill('有效交易', 'open');
  // Choosing a payment proposes its whole remainder; going back to the blank choice resets the
  // amount to 0, which disables the refund.
  expect(app.field('退款金额').value).toBe('7500');
  await app.fill('有效交易', '请选择');
  expect([app.field('退款金额').value, app.isDisabled('执行退款')]).toEqual(['0', true]);
});

test('a success takes the place of a first load that failed while the action ran', async () => {
  const app = await openWorkbench();
  const mend = app.network.hold(/GET .*clawbacks/);
  await openProjectPage(app, DEMO.merchant, '制度版本');
  // The load gets a head start of 100 seconds. After 30 more it has waited 130 and times out,
  // while the action has waited only 30 and is still running.
  await app.advance(100_000);
  const release = app.network.hold(/POST .*validate/);
  await app.click('创建版本');
  await app.advance(30_000);
  expect(message(app)).toContain('服务端长时间没有响应');

  mend();
  release();
  await app.settle();
  // The action's reload has brought the data that the first load failed to get, so its error must
  // go and not stand beside the success.
  expect([message(app), app.has('[role=alert]')]).toEqual(['商户积分制度已创建并验证', false]);
});
