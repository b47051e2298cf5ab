/*
 * Follows a channel plan from its creation to the reconciled rebate, then tests the rules that
 * hold around that path. The long test depends on its order: each command uses a record that an
 * earlier one created, and the member changes where another person has to act. The other tests
 * cover missing input, the state shared between pages, and which plan version an action picks.
 * After a step they compare the message and often the last command sent, including the order of
 * its fields.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { continueAs, DEMO, lastBody, openAt, openPage, openProjectPage, openWorkbench, refusal } from '../steps.ts';
import {
  anId,
  approveAndActivate,
  buttons,
  expectSent,
  justNow,
  MARCH,
  message,
  perform,
  rows,
  serve,
} from './desk-steps.ts';

/**
 * The partner and the authorization commands both begin with these two fields. They are spread
 * first because `expectSent` also compares the order of the keys.
 */
const filed = { planVersionId: anId('plan'), partnerPartyId: anId('party') };

/**
 * Needs an existing plan, since the page otherwise answers 请先创建渠道制度. It leaves the app on the
 * partner page.
 */
async function onboardPartner(app: AppDriver): Promise<void> {
  await openPage(app, '渠道伙伴');
  await app.fillAll({ 企业名称: '华东机电', 合同编号: 'HT-1' });
  await perform(app, '完成准入', '企业伙伴准入完成');
}

test('a plan goes active, a partner sells under it, and finance posts and reconciles the rebate', async () => {
  const app = await openAt(DEMO.channel, '制度版本');
  await perform(app, '创建版本', '渠道制度已创建并验证');
  expect(app.text('.record')).toBe('v1 · 渠道返利制度USD · 返利池 6% · MDF 2%validated / not_submitted');
  await perform(app, '运行沙箱试算', '渠道沙箱试算完成');
  // `expectSent` looks at the latest POST, so it has to follow its step before another command
  // goes out.
  expectSent(app, '/channel/plan-versions/*/simulations', MARCH);
  expect(app.text('.verdict')).toBe('试算通过收入 US$0 · 返利 US$0 · MDF US$0 · 拨出 0.00%');
  // The helper changes members on the way and ends as user-lin, who carries out the steps from
  // here to the settlement.
  await approveAndActivate(app, DEMO.channel, '渠道制度已激活');
  // Finance reviews before compliance, so the last review sent is the compliance one.
  expect(lastBody(app, '/reviews')).toMatchObject({
    stage: 'COMPLIANCE',
    decision: 'APPROVED',
    comment: '授权、价格和返利边界通过',
  });

  await onboardPartner(app);
  expectSent(app, '/channel/partners', {
    ...filed,
    tierCode: 'TIER_1',
    agreementRef: 'HT-1',
    agreementStartsAt: '2026-03-11T00:00:00.000Z',
    agreementEndsAt: '2028-12-31T23:59:59.000Z',
    certificationExpiresAt: '2028-12-31T23:59:59.000Z',
    evidenceRefs: ['kyc://approved', 'credit://approved', 'training://passed'],
  });

  await openPage(app, '区域授权');
  await app.fillAll({ 渠道伙伴: '华东机电', 区域代码: 'EAST', 产品线代码: 'PUMP' });
  await app.check('独家授权');
  await perform(app, '批准授权', '渠道授权已生效');
  expectSent(app, '/channel/authorizations', {
    ...filed,
    territoryCode: 'EAST',
    productLineCode: 'PUMP',
    exclusive: true,
    evidence: 'authorization://approval',
    validFrom: '2026-03-11T00:00:00.000Z',
    validUntil: '2027-12-31T23:59:59.000Z',
    evidenceRefs: ['authorization://approval'],
  });
  expect(app.text('.record')).toBe('华东机电EAST · PUMP · 独家ACTIVE');

  await openPage(app, '项目报备');
  await app.fillAll({
    报备伙伴: '华东机电',
    终端客户: '临港水务',
    项目名称: '泵站改造',
    区域: 'EAST',
    产品线: 'PUMP',
  });
  await perform(app, '提交报备', '项目报备已提交查重');
  await perform(app, '批准保护', '项目保护已批准');
  expectSent(app, '/channel/deals/*/approve', { planVersionId: anId('plan'), comment: '客户接触、授权与查重证据通过' });
  // The same project is filed a second time on purpose. It is accepted but marked as a duplicate,
  // and it can still be approved, while the first filing stays protected.
  await perform(app, '提交报备', '项目报备已提交查重');
  expect(app.texts('.record')).toEqual([
    '泵站改造EAST · PUMPPROTECTED',
    '泵站改造EAST · PUMP · 检测到重复SUBMITTED批准保护',
  ]);

  await openPage(app, '项目报价');
  expect(app.field('受保护项目').options).toHaveLength(2);
  // Amounts are typed in minor units and discounts in basis points: 10,000,000 is US$100,000, and
  // 700 takes off 7%, leaving US$93,000. The emptied project discount counts as none.
  await app.fillAll({ 受保护项目: '泵站改造', 目录价: '10000000', 基础折扣: '700', 项目折扣: '' });
  await perform(app, '批准报价', '项目报价已批准');
  expect(app.text('.record')).toBe('泵站改造目录 US$100,000 · 发票 US$93,000 · 底价 US$700标准价格');

  await openPage(app, '返利与 MDF');
  await app.fill('已批准报价', '泵站改造 · US$93,000');
  await perform(app, '记录终端销售', 'Sell-out 与回款已入账');
  // The form asks only for the quote. Partner, deal, product line and territory come along with
  // it, and the quoted US$93,000 is sent as both net revenue and collected amount.
  expectSent(app, '/channel/sales', {
    planVersionId: anId('plan'),
    externalRef: expect.stringMatching(/^SELL-OUT-\d{13}$/),
    kind: 'SELL_OUT',
    partnerPartyId: anId('party'),
    dealId: anId('deal'),
    quoteId: anId('quote'),
    productLineCode: 'PUMP',
    territoryCode: 'EAST',
    currency: 'USD',
    netRevenueMinor: 9_300_000,
    collectedMinor: 9_300_000,
    strategicProductRevenueMinor: 0,
    bookedAt: justNow,
    acceptedAt: justNow,
    evidenceRefs: ['invoice://verified', 'acceptance://verified', 'collection://verified'],
  });

  // Moves the start of the settlement period. The MDF claim below still starts on 1 March, so its
  // dates do not follow this field, while the settlement does.
  await app.fill('.period input', '2026-03-05');
  await app.fillAll({ 'MDF 伙伴': '华东机电', 活动名称: '春季展会', 申请金额: '50000' });
  await perform(app, '提交 MDF', 'MDF 申请已提交');
  expect(lastBody(app, /POST .*mdf-claims/)).toMatchObject({
    campaignStartsAt: MARCH.periodStart,
    campaignEndsAt: '2026-04-01T23:59:59.000Z',
  });
  await perform(app, '正式结算', '渠道返利结算完成');
  // Overriding `periodStart` after the spread keeps it ahead of `periodEnd`, as the comparison of
  // key order requires.
  expectSent(app, '/channel/plan-versions/*/settlements', { ...MARCH, periodStart: '2026-03-05T00:00:00.000Z' });
  // Both filings count as deals, the duplicate too. The pool is 6% of US$93,000, or US$5,580, and
  // the rebate of US$3,906 is 70% of that; both amounts return in the settlement row below.
  expect(app.texts('.figure')).toEqual(['1有效伙伴', '2项目报备', 'US$93,000渠道净收入', 'US$3,906已算返利']);

  await continueAs(app, 'user-xu', DEMO.channel, '结算与对账');
  await perform(app, '复核并入账', '结算已发布到钱包');
  expect(rows(app)).toEqual([
    ['2026-03-05 → 2026-04-01', 'channel_project', 'US$3,906.00', 'US$5,580.00', '已入账', '—'],
  ]);
  await continueAs(app, 'user-zhou', DEMO.channel, '结算与对账');
  await perform(app, '运行独立对账', '跨账本对账已完成');
  expectSent(app, '/finance/reconciliation-runs', { ...MARCH, evidenceRefs: ['evidence://daily-ledger-export'] });
  // `slice(2)` skips the first two tiles. Joined texts make "US$3,906.00" and "1 个币种" look like
  // one number.
  expect(app.texts('.metric').slice(2)).toEqual(['经营者钱包US$3,906.001 个币种/主体余额', '最近对账一致0 项异常']);
  expect(app.all('.check-line.passed')).toHaveLength(9);
});

test('an action that lacks a plan or a date fails before its first request', async () => {
  const app = await openAt(DEMO.channel, '渠道伙伴');
  await app.fillAll({ 企业名称: '华东机电', 合同编号: 'HT-1' });
  await perform(app, '完成准入', '请先创建渠道制度');
  await openPage(app, '制度版本');
  // The message outlives the change of page, so the hint is still there where the plan can be
  // created.
  expect(message(app)).toBe('请先创建渠道制度');
  // 30 February has the right form but does not exist, so it must be refused and not roll over
  // into March.
  await app.fill('.period input', '2026-02-30');
  await perform(app, '创建版本', '日期无效，请重新选择');
  // Both checks run before the first request, so no party is left behind without its partner
  // record.
  expect(app.network.requests('POST')).toEqual([]);

  await app.fill('.period input', '2026-03-01');
  await perform(app, '创建版本', '渠道制度已创建并验证');
  await onboardPartner(app);
  await openPage(app, '项目报备');
  await app.fillAll({ 报备伙伴: '华东机电', 终端客户: '临港水务', 项目名称: '泵站改造', 预计采购: '' });
  await perform(app, '提交报备', '日期无效，请重新选择');
  // The one party is the partner's company. Had the empty date been noticed later, the end
  // customer would already have been created as a second one.
  expect(app.network.requests(/POST .*parties/)).toHaveLength(1);
});

test('the pages share one snapshot and one running action; a refusal keeps the form and reloads nothing', async () => {
  const app = await openAt(DEMO.channel, '制度版本');
  // A load of the snapshot reads the deals once, so this count stands for the number of loads.
  const loads = () => app.network.requests(/GET .*channel\/deals/).length;
  const release = app.network.hold(/POST .*validate/);
  await app.click('创建版本');
  await openPage(app, '渠道伙伴');
  await app.fillAll({ 企业名称: '华东机电', 合同编号: 'HT-1' });
  // The form is complete, so only the action still running on the other page can disable the
  // button. Opening this page has not loaded anything again.
  expect([app.isDisabled('完成准入'), loads()]).toEqual([true, 1]);
  release();
  await app.settle();

  const accept = app.network.intercept(/POST .*partners/, () => refusal('信用审核未通过'));
  await perform(app, '完成准入', '信用审核未通过');
  // The first load and the one after the plan's creation make two; the refused command adds none
  // and leaves the entries in place.
  expect([app.field('企业名称').value, loads()]).toEqual(['华东机电', 2]);
  accept();
  // Now the command succeeds and one read of the following reload fails. Both outcomes are
  // reported, and no record is shown from the incomplete load.
  app.network.intercept(/GET .*clawbacks/, () => refusal('账本维护中'));
  await perform(app, '完成准入', '企业伙伴准入完成\n账本维护中');
  expect(app.has('.record')).toBe(false);
});

test('governance acts on the highest version, settlement on the active one', async () => {
  const app = await openWorkbench();
  const plan = { name: '制度', currency: 'USD', rebatePoolRateBps: 1250, mdfRateBps: 0 };
  // The highest version is served first but listed last, which shows that the page sorts for
  // itself. The slash in `new/3` tests that an id is encoded before it goes into a path.
  serve(app, '/channel/plan-versions', [
    { ...plan, id: 'new/3', version: 3, status: 'validated', approvalStatus: 'not_submitted' },
    { ...plan, id: 'old', version: 1, status: 'active', approvalStatus: 'approved' },
  ]);
  const figures = {
    planVersionId: 'new/3',
    eligibleRevenueMinor: 0,
    payableRebateMinor: 0,
    payableMdfMinor: 0,
    payoutBps: 0,
  };
  // The passed run comes first and the failed one second. The page judges by the second, so it
  // shows the failure and offers no submission for approval.
  serve(
    app,
    '/channel/plan-simulations',
    [true, false].map((passed) => ({ ...figures, passed })),
  );
  await openProjectPage(app, DEMO.channel, '制度版本');
  expect(app.texts('.record strong')).toEqual(['v1 · 制度', 'v3 · 制度']);
  expect([app.text('.verdict strong'), buttons(app)]).toEqual(['试算未通过', ['创建版本', '运行沙箱试算']]);
  // A plain click is enough here, because only the path and body of the command are of interest
  // and not its outcome.
  await app.click('运行沙箱试算');
  expectSent(app, '/channel/plan-versions/new%2F3/simulations', MARCH);

  await openPage(app, '返利与 MDF');
  expect(buttons(app)).toEqual(['记录终端销售', '提交 MDF', '正式结算']);
  await app.click('正式结算');
  // Version 3 is newer but merely validated, so the settlement must name the active version 1.
  expectSent(app, '/channel/plan-versions/old/settlements', MARCH);
});
