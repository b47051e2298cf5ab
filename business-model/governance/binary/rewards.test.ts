/*
 * Tests the validation of ladder entries and the step from form to terms. The drafts come from the
 * same factories that the form uses, and nothing is mocked. Messages are compared in full, so a
 * reworded one breaks these tests.
 */
import { expect, test } from 'vitest';
import { binaryPlanTerms, creationObstacle, initialPlanForm } from './plan-form.ts';
import { createCultivationRateDrafts, createRankDraft, rateDraft } from './reward-drafts.ts';
import { validateBinaryRewardDraft } from './reward-validation.ts';

test.each([
  [['0', '0.07', '12.5', '100', '1e1'], undefined],
  [['12.345'], '第 1 培育代比例最多保留两位小数'],
  [['100.01', '-1', ' ', 'abc'], '第 1 培育代比例必须是 0% 至 100% 的数字'],
])('the percentages %j give %s', (texts, issue) => {
  // Each text is a ladder of its own, which is why the label names generation 1 for all of them;
  // undefined means that no issue was found.
  for (const text of texts) expect(validateBinaryRewardDraft([rateDraft(text)], [])[0]).toBe(issue);
});

test('a rank is compared with the last one whose thresholds are valid, and a repeated code is named once', () => {
  // The second rank has two invalid thresholds, so the third is measured against the first, and 99
  // is below 100. The fourth equals the third and passes, although the third was refused.
  const ranks = [
    { code: 'M1', personalPvMin: '100' },
    { code: ' M1 ', personalPvMin: '', directQualifiedMin: '1000001' },
    { code: 'M1', personalPvMin: '99', name: ' ', generationRates: ['101'] },
    { code: '', personalPvMin: '99' },
  ].map((values, index) => createRankDraft(index, values));
  expect(validateBinaryRewardDraft([], ranks)).toEqual([
    '管理职级代码 M1 重复',
    '第 2 管理职级个人 PV必须是 0 至 1,000,000,000 的整数',
    '第 2 管理职级有效直推数必须是 0 至 1,000,000 的整数',
    '第 3 管理职级名称不能为空',
    '第 3 管理职级第 1 管理代比例必须是 0% 至 100% 的数字',
    '第 3 管理职级的资格门槛不能低于上一职级',
    '第 4 管理职级代码不能为空',
  ]);
});

test('a ladder starts with 0 to 20 drafts', () => {
  expect([25, 2.9, -1, Number.NaN].map((count) => createCultivationRateDrafts(count).length)).toEqual([20, 2, 0, 0]);
});

test('features that are off send nothing, and only an active version can hand its volume on', () => {
  // cultivationEnabled is absent, so the two drafts made for cultivationDepth stay out of the
  // terms. The payout rate is absent too, and the default of 35% gives 3500.
  const config = {
    pairingEnabled: false,
    pairingRatio: '2:1',
    pairingRate: 10,
    carryForward: true,
    periodCap: 900,
    cultivationDepth: 2,
    carryTransitionPolicy: 'MIGRATE',
  };
  const form = initialPlanForm(config);
  expect(binaryPlanTerms(form, config, false)).toMatchObject({
    leftRatioUnits: 2,
    rightRatioUnits: 1,
    pairingRateBps: 0,
    carryForward: false,
    positionPeriodCapMinor: 0,
    cultivationGenerationRatesBps: [],
    maximumPayoutBps: 3500,
    carryTransitionPolicy: 'RESET',
  });
  expect(binaryPlanTerms(form, config, true).carryTransitionPolicy).toBe('MIGRATE');
  // 1:3 has a side above 2, 0:1 has one below 1, and 1 lacks its right side. They are refused
  // although pairing is off in this form.
  for (const pairingRatio of ['1:3', '0:1', '1']) {
    expect(creationObstacle(form, { pairingRatio })).toBe('模型配置中的左右匹配比例无效');
  }
});
