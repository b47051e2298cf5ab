/*
 * Takes a plan through its whole life: draft, freezing, validation, budget preflight, sandbox,
 * coverage acceptance, approval by two people, activation, shadow run and limited rollout. The
 * helpers press the buttons in the order the gates demand, and the tests check both the request
 * bodies and what the page offers next. Other tests cover quality snapshots and attributions,
 * where a save and the reads around it may finish in an awkward order. Several steps require
 * different people, so the signed-in user changes along the way.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import {
  approveByTwo,
  currentSteps,
  errorOf,
  noticeOf,
  offers,
  openPlans,
  reopenPlansAs,
  submit,
} from './plan-steps.ts';
import { API_ROOT, clickInTurn, DEMO, lastBody, openPage, openProjectPage, openWorkbench, refusal } from './steps.ts';

/**
 * The end anchor keeps out requests below a version, such as its simulation, so the last match is
 * the freezing itself.
 */
const FREEZING = new RegExp(`^POST .*${API_ROOT}/model-policy/versions$`);
const SCOPE = { tenantId: 'tenant_demo', projectId: 'project_demo' };
/**
 * The sandbox period as it is sent. The tests type only the start; 12 March is the end that the
 * form offers by itself.
 */
const MARCH = { periodStart: '2026-03-01T00:00:00.000Z', periodEnd: '2026-03-12T00:00:00.000Z' };
const DAY_MS = 86_400_000;

async function freezeAndPreflight(app: AppDriver): Promise<void> {
  await clickInTurn(app, '创建冻结版本', '验证 Schema', '运行预算预检');
}

const runSandbox = (app: AppDriver) => submit(app, { 订单沙箱周期开始: '2026-03-01' }, '运行订单沙箱');
/**
 * The blank and trailing entries are deliberate: the request must carry just QA-1 and QA-2.
 */
const acceptCoverage = (app: AppDriver) => submit(app, { 专属算子覆盖验收证据: 'QA-1, ,QA-2,' }, '确认覆盖验收');

/** Leaves the operator signed in, at the shadow panel of an active version. */
async function activatePolicy(): Promise<AppDriver> {
  const app = await openPlans(DEMO.experience);
  // The order is fixed by the gates: the sandbox needs a frozen version, and going to approval
  // needs an acceptance made after the latest sandbox run.
  await freezeAndPreflight(app);
  await runSandbox(app);
  await acceptCoverage(app);
  await app.click('提交双审');
  await approveByTwo(app, DEMO.experience);
  await app.click({ css: '.selected-version button' });
  return app;
}

test('the designer validates hidden fields too, and a refused save keeps the draft', async () => {
  const app = await openPlans(DEMO.experience);
  await app.fill('门店服务费上限', '101');
  await app.fill('客户保护期', '');
  // Switching the feature off hides the field that holds 101 but keeps its value. The footer
  // therefore counts two errors, the empty protection period and this hidden one, while the total
  // of 20.00% leaves the hidden rate out.
  await app.click('#plan-field-storeServiceEnabled');
  expect(app.has('#plan-field-storeServiceRate')).toBe(false);
  expect(app.text('.metrics')).toContain('直接比例上限合计20.00%');
  expect(app.text('.draft-footer')).toContain('客户保护期不能低于 1，另有 1 项');
  expect(app.text('.change-preview')).toContain('门店服务收益功能启用 → 关闭');
  expect(app.isDisabled('保存草稿并编译') && app.isDisabled('创建冻结版本')).toBe(true);

  await app.click('撤销变更');
  const restore = app.network.intercept('/compile', () => refusal('编译服务繁忙'));
  await submit(app, { 个人与级差最高比例: '35.2' }, '保存草稿并编译');
  expect(errorOf(app)).toBe('编译服务繁忙');
  restore();
  // Nothing is typed again before this second attempt, so the 35.2 found below proves that the
  // draft survived the refusal.
  await app.click('保存草稿并编译');
  expect(noticeOf(app)).toBe('模型草稿已保存并编译为修订 3；未激活任何结算制度');
  // Nobody typed this budget or the rate of level 5; both follow from the one change to 35.2.
  expect(app.field('最高直接比例预算').value).toBe('41');
  expect(app.field('等级 5个人比例').value).toBe('35.2');
});

test('a plan is edited, frozen, simulated, approved by two people and activated', async () => {
  const app = await openPlans(DEMO.experience);
  await submit(app, { 事业伙伴等级数: '2' }, '保存草稿并编译');
  await app.fill('等级 2合格代比例', '4, 3, 2, 1');
  expect(app.text('.profile-designer')).toContain('合格代不能超过 3 代');
  // Just above the limit of 1000, so freezing is refused; the generation rates typed here stay and
  // are sent with the next attempt.
  await submit(app, { '等级 2合格代比例': '4,1.5', 最高直接比例预算: '1000.01' }, '创建冻结版本');
  expect(errorOf(app)).toBe('最高直接比例预算必须在 0% 至 1000% 之间');
  await app.fill('最高直接比例预算', '30');
  await freezeAndPreflight(app);
  // Percentages are sent as basis points: 30 becomes 3000, and "4,1.5" becomes 400 and 150. The
  // list must match in length, so this also shows that exactly two levels are sent.
  expect(lastBody(app, FREEZING)).toMatchObject({
    ...SCOPE,
    name: '体验零售与事业伙伴制度治理制度',
    validFrom: '2026-03-11T00:00:00.000Z',
    maximumPayoutBps: 3000,
    executionProfile: { ranks: [{ personalRateBps: 1000 }, { generationRatesBps: [400, 150] }] },
  });
  expect(app.text('.gate')).toContain('预算闸门通过25.00%门槛 30.00%');

  await submit(app, { 客户归因客户主体: '郑岚', 客户归因经营者: '王悦', 客户归因生效日期: '2026-03-01' }, '冻结归因');
  // The default protection of 180 days, counted from 1 March, ends on 28 August.
  expect(noticeOf(app)).toContain('归因已冻结，保护至 2026/08/28');
  await runSandbox(app);
  expect(lastBody(app, '/simulate')).toEqual({ ...SCOPE, ...MARCH });
  expect(app.text('.order-sandbox .gate')).toContain('归因订单1 笔');
  await acceptCoverage(app);
  expect(lastBody(app, '/accept-coverage')).toEqual({ ...SCOPE, evidenceRefs: ['QA-1', 'QA-2'] });

  // Running the sandbox again voids the acceptance given for the earlier run, so that step is
  // current once more and approval is not offered.
  await app.click('运行订单沙箱');
  expect([currentSteps(app), offers(app, '提交双审')]).toEqual([['算子覆盖验收'], false]);
  await app.click('确认覆盖验收');
  await app.click('提交双审');
  expect(offers(app, '冻结归因')).toBe(false);
  // The signed-in user has just accepted the coverage and is therefore barred from either
  // approval.
  await submit(app, { 财务审批审批意见: '同意' }, '批准');
  expect(errorOf(app)).toBe('覆盖验收人不能参与财务或合规审批');

  await approveByTwo(app, DEMO.experience);
  expect(app.text('.approval-stage.approved')).toContain('user-chen · 2026/03/11符合规定');
  await app.click({ css: '.selected-version button' });
  expect(noticeOf(app)).toBe('制度已治理激活；仍未接入收益结算');
  // With a sandbox there are seven steps; a version without one has five.
  expect(app.all('.progress-step.done')).toHaveLength(7);
});

test.each<[when: string, time: string, zone?: string]>([
  ['in the middle of a month', '2026-03-11T02:00:00.000Z'],
  ['on the 1st, while it is still last month in UTC', '2026-02-28T16:30:00.000Z'],
  ['in the evening, while it is tomorrow in UTC', '2026-03-12T04:00:00.000Z', 'America/Los_Angeles'],
])('with every value as offered, a plan gets from its freezing to its activation %s', async (_when, time, zone) => {
  // The zone has to be set before the app computes its first date. 04:00 UTC on 12 March is still
  // 21:00 on 11 March in Los Angeles, so local and UTC days differ there.
  vi.stubEnv('TZ', zone ?? process.env.TZ);
  // Restores the zone even when the test fails, so later tests keep their own.
  onTestFinished(() => void vi.unstubAllEnvs());
  const app = await openWorkbench({ time, prepare: ({ platform }) => platform.signIn('user-xu') });
  await openProjectPage(app, DEMO.health, '制度版本');
  await freezeAndPreflight(app);
  await app.click('运行订单沙箱');
  await acceptCoverage(app);
  await app.click('提交双审');
  await approveByTwo(app, DEMO.health);
  await app.click('治理激活');
  expect(noticeOf(app)).toBe('制度已治理激活；仍未接入收益结算');
});

test('a version without a sandbox goes to review on its preflight, and a rejection ends it', async () => {
  const app = await openPlans(DEMO.health);
  // The sandbox is on by default, so this click turns it off; the frozen version then carries no
  // execution profile.
  await app.click('启用订单级沙箱配置');
  await freezeAndPreflight(app);
  expect(lastBody(app, FREEZING)).not.toHaveProperty('executionProfile');
  expect([app.all('.progress-step').length, app.has('.order-sandbox')]).toEqual([5, false]);

  const restore = app.network.intercept('/model-policy/approvals', () => refusal('审批记录暂不可用'));
  await app.click('重新运行预检');
  // The preflight succeeded and only the reading of the approvals failed, so both messages stand
  // side by side.
  expect([errorOf(app), noticeOf(app)]).toEqual(['审批记录暂不可用', '预算预检已重新运行']);
  restore();

  await app.click('提交双审');
  await submit(app, { 财务审批审批意见: '预算过高' }, '拒绝');
  expect(app.text('.selected-version')).toContain('已验证 · 已拒绝');
  expect(app.has('.selected-version button')).toBe(false);
  // One rejection settles the matter: the other approver can no longer write an opinion.
  expect(app.field('合规审批审批意见').attrs).toHaveProperty('disabled');
});

test('quality snapshots are kept by period, superseded by a re-review, and weigh on the pool', async () => {
  const app = await openPlans(DEMO.health);
  await freezeAndPreflight(app);
  // The period now starts on the day it ends, which leaves it empty, and no snapshot can be made
  // for it.
  await app.fill('订单沙箱周期开始', '2026-03-12');
  expect(app.text()).toContain('请先选择有效的沙箱周期。');
  await app.fill('订单沙箱周期开始', '2026-03-01');

  const signature = { 质量快照复核人: '质检组', 质量快照证据引用: 'R-1' };
  await submit(app, { 零售质量: '95.5', ...signature }, '冻结快照');
  // A party that has its snapshot is no longer offered as new; it can only be taken up again from
  // the list.
  expect(app.field('质量快照主体').options?.map(({ label }) => label)).not.toContain('王悦');
  await app.click('重新复核');
  expect(app.field('零售质量').value).toBe('95.5');
  await submit(app, { 服务质量: '250', ...signature }, '冻结新版本');
  // 250 % would be 25000 basis points, but the factor is capped at 20000. With the retail factor
  // of 95.5 % that gives the 191.00% shown below.
  expect(lastBody(app, /POST .*quality-snapshots/)).toMatchObject({
    ...MARCH,
    serviceFactorBps: 20_000,
    supersedesSnapshotId: expect.any(String),
  });
  const manager = app.text('[aria-label="模型B质量系数快照"]');
  // The second version replaces the first, so the count stays at one party out of six.
  expect(manager).toContain('1 / 6 已复核');
  expect(manager).toContain('王悦v2 · 质检组 · 留存 0/0（0.00%）191.00%');

  await app.click('运行订单沙箱');
  expect(app.text('.order-sandbox .gate')).toMatch(/实际拨出率闸门通过8\.00%.*质量快照1 份/);
});

test('an attribution is reported before the list is read again, and stays reported when that fails', async () => {
  const app = await openPlans(DEMO.experience);
  await freezeAndPreflight(app);
  // Holding the reload separates the two moments: the notice is already there, while the button
  // stays busy until the list has been read.
  const release = app.network.hold(/GET .*\/relationships/);
  await submit(app, { 客户归因客户主体: '郑岚', 客户归因经营者: '王悦' }, '冻结归因');
  expect([noticeOf(app), app.isDisabled('冻结中…')]).toEqual([expect.stringContaining('归因已冻结'), true]);
  release();
  await app.settle();

  app.network.intercept('/parties', () => refusal('主体目录暂不可用'));
  await submit(app, { 客户归因客户主体: '王悦', 客户归因经营者: '郑岚' }, '冻结归因');
  expect([errorOf(app), noticeOf(app)]).toEqual(['主体目录暂不可用', expect.stringContaining('归因已冻结')]);
});

test('a snapshot that is saved while the period changes still moves the form on to a party', async () => {
  const app = await openPlans(DEMO.health);
  await freezeAndPreflight(app);
  const release = app.network.hold(/POST .*quality-snapshots/);
  await submit(app, { 质量快照复核人: '质检组', 质量快照证据引用: 'R-1' }, '冻结快照');
  // Changes the period while the save is out, so its answer returns to a form that has meanwhile
  // moved to other dates.
  await app.fill('订单沙箱周期开始', '2026-03-01');
  expect(app.isDisabled('保存中…')).toBe(true);
  release();
  await app.settle();
  expect(noticeOf(app)).toContain('不可变质量快照已保存');
  expect(app.field('质量快照主体').value).not.toBe('');
});

test('a read from before a snapshot was saved is dropped, even when it answers first', async () => {
  const app = await openPlans(DEMO.health);
  await freezeAndPreflight(app);
  const offered = app.field('质量快照主体').options;
  const answerSave = app.network.hold(/POST .*quality-snapshots/);
  await submit(app, { 质量快照复核人: '质检组', 质量快照证据引用: 'R-1' }, '冻结快照');
  // Catches the read started by the period change below, which is older than the saved snapshot.
  // Its made-up list would be visible at once if it were taken.
  const answerOlder = app.network.hold(/GET .*\/parties/, () =>
    Response.json({ data: [{ id: 'old', type: 'individual', status: 'active', displayName: '旧名单' }] }),
  );
  await app.fill('订单沙箱周期开始', '2026-03-01');
  // Set after that change, so it catches the next read, the one that follows the save. It is
  // refused, so the options must stay as they were: neither the old answer nor the failure may
  // replace them.
  const answerNewer = app.network.hold(/GET .*\/parties/, () => refusal('主体目录暂不可用'));
  for (const answer of [answerSave, answerOlder, answerNewer]) {
    answer();
    await app.settle();
  }
  expect([errorOf(app), app.field('质量快照主体').options]).toEqual(['主体目录暂不可用', offered]);
});

test('a shadow run is held against the production plan, or against the approved sandbox', async () => {
  const app = await activatePolicy();
  await submit(app, { 影子总额差异阈值: '-1' }, '运行影子对账');
  expect(errorOf(app)).toBe('差异阈值必须是非负数');

  const entries = {
    影子对账基准: 'ACTIVE_PLAN',
    影子周期开始: '2026-02-01',
    影子总额差异阈值: '2.5',
    影子单人差异阈值: '12.34',
  };
  await submit(app, entries, '运行影子对账');
  // 2.5 % is sent as 250 basis points and 12.34 as 1234 minor units.
  expect(lastBody(app, /POST .*shadow-runs/)).toMatchObject({
    baselinePlanVersionId: 'plan_legacy',
    maximumTotalDeltaBps: 250,
    maximumAllowedBeneficiaryDeltaMinor: 1234,
  });
  expect(app.all('.gate.failed .record')).toHaveLength(8);
  expect(offers(app, '接受对账')).toBe(false);

  await submit(app, { 影子对账基准: 'APPROVED_SIMULATION' }, '运行影子对账');
  // The typed start of 1 February no longer counts: against the approved sandbox, the run uses the
  // sandbox's own period.
  expect(lastBody(app, /POST .*shadow-runs/)).toMatchObject(MARCH);
  expect(lastBody(app, /POST .*shadow-runs/)).not.toHaveProperty('baselinePlanVersionId');
  expect([app.text().includes('最大差异明细'), offers(app, '接受对账')]).toEqual([false, true]);
});

const rolloutOf = (app: AppDriver) => app.text('[aria-label="灰度执行与钱包门禁"]');
const PAYOUT_REVIEW = { 灰度放款复核意见: '已核对金额', 灰度放款复核证据: 'PAY-1' };

/** Leaves the administrator signed in, at the form of the first authorization. */
async function acceptShadowRun(app: AppDriver): Promise<void> {
  // The run is accepted by someone other than the person who started it, and a third user then
  // signs in to authorize the rollout.
  await app.click('运行影子对账');
  await reopenPlansAs(app, 'user-he', DEMO.experience);
  await submit(app, { 影子对账复核意见: '无差异', 影子对账证据: 'REC-1' }, '接受对账');
  await reopenPlansAs(app, 'user-lin', DEMO.experience);
}

test('a 5 % rollout is authorized, calculated, paused, resumed, approved and posted', async () => {
  const app = await activatePolicy();
  await acceptShadowRun(app);
  expect(app.text()).toContain('对账复核：已接受user-he · 无差异 · 1 项证据');
  await submit(app, { 放量授权证据: 'AUTH-1' }, '冻结首批授权');
  // Apart from the evidence these are the form's own values: 500 basis points are 5 %, and the
  // window lasts seven days from tomorrow. That is why the rollout is still outside its window
  // until the clock is moved.
  expect(lastBody(app, /POST .*rollout-authorizations/)).toMatchObject({
    trafficBps: 500,
    exposureCapMinor: 100_000,
    startsAt: '2026-03-12T00:00:00.000Z',
    endsAt: '2026-03-19T00:00:00.000Z',
  });
  expect(rolloutOf(app)).toContain('当前不在授权时间窗内');

  app.clock.jump(DAY_MS);
  await submit(app, { 停机控制原因: '例行核查', 停机控制证据: 'RISK-1', 灰度执行证据: 'RUN-1' }, '计算并预占敞口');
  expect(lastBody(app, /POST .*\/executions/)).toEqual({ ...SCOPE, ...MARCH, evidenceRefs: ['RUN-1'] });
  expect(rolloutOf(app)).toMatch(/最近执行：草稿已对账.*入选受益人1 \/ 6.*PERSONAL_TIER/);
  await app.click('暂停');
  // The second half of a double tap undoes nothing.
  await clickInTurn(app, '恢复');
  // While paused, the panel offers neither a new draft nor the payout decision.
  expect(rolloutOf(app)).not.toMatch(/创建灰度结算草稿|独立放款复核/);
  await app.click('恢复');

  // This user authorized and calculated the rollout, so the approval has to come from somebody
  // else.
  await submit(app, PAYOUT_REVIEW, '批准');
  expect(errorOf(app)).toBe('放款复核人必须与治理、授权、执行人员分离');
  await reopenPlansAs(app, 'user-he', DEMO.experience);
  await submit(app, PAYOUT_REVIEW, '批准');
  await reopenPlansAs(app, 'user-xu', DEMO.experience);
  await submit(app, { 灰度钱包发布证据: 'POST-1' }, '发布正式结算与钱包');
  // The amount is taken from the posted settlement and must equal both the reserved and the
  // consumed exposure.
  const [, paid = ''] = /灰度钱包已入账正式结算 run_\d+ · (\S+) · 发布人 user-xu/.exec(rolloutOf(app)) ?? [];
  expect(rolloutOf(app)).toContain(`已预占/消耗${paid} / ${paid}`);

  await app.click('运行影子对账');
  // A newer shadow run has no authorization yet, so the rollout panel disappears, while the posted
  // entries remain in the ledger.
  expect(rolloutOf(app)).toBe('');
  await openPage(app, '收益账本');
  expect(app.text()).toContain('PERSONAL_TIER');
});

test('an execution beyond the cap reserves nothing, a rejection releases its exposure, and a stop is final', async () => {
  const app = await activatePolicy();
  await acceptShadowRun(app);
  // Starting today avoids moving the clock. The cap of 45 lies between what the two periods below
  // would pay.
  await submit(app, { 放量开始: '2026-03-11', 放量风险敞口: '45', 放量授权证据: 'AUTH-1' }, '冻结首批授权');
  await submit(app, { 灰度周期开始: '2026-01-01', 灰度执行证据: 'RUN-1' }, '计算并预占敞口');
  expect(rolloutOf(app)).toMatch(/自动对账失败.*入选收益超过剩余风险敞口/);
  // The failed run leaves the exposure untouched, so the shorter period can still be tried under
  // the same authorization.
  expect(app.text('.exposure')).toBe('0.0%');

  await submit(app, { 灰度周期开始: '2026-03-01' }, '计算并预占敞口');
  expect(app.text('.exposure')).not.toBe('0.0%');
  await reopenPlansAs(app, 'user-he', DEMO.experience);
  await submit(app, PAYOUT_REVIEW, '拒绝');
  expect([noticeOf(app), app.text('.exposure')]).toEqual(['灰度草稿已拒绝并释放风险敞口', '0.0%']);

  await reopenPlansAs(app, 'user-chen', DEMO.experience);
  await submit(app, { 停机控制原因: '暂不放量', 停机控制证据: 'RISK-1' }, '终止');
  expect(rolloutOf(app)).toMatch(/永久终止.*放款复核：已拒绝/);
  expect(app.has('[aria-label="灰度执行与钱包门禁"] button')).toBe(false);
});
