/*
 * Calls the sandbox's helpers directly and compares them with literal results: the baseline
 * profile of a model, the readers of typed entries, the product of the quality factors and the
 * parsing of a period. Rates go in as percent and are expected in basis points, so 10 becomes
 * 1000.
 */
import { expect, test } from 'vitest';
import { createDefaultExecutionProfile, readGenerationRates, readWholeNumber } from './execution-profile.ts';
import { exactPeriod, factorsOf, finalFactorBps, initialForm } from './quality.ts';

test('the baseline profile follows the configuration of its model', () => {
  const config = { rankCount: 5, personalRetailRate: 10, managementDepth: 3, poolRate: 5, generationEnabled: false };
  const modelA = createDefaultExecutionProfile({ modelType: 'experience_partner', config });
  expect(modelA).toMatchObject({
    qualifiedLeaderRankOrder: 3,
    poolRateBps: 0,
    personalTierEnabled: true,
    generationEnabled: false,
  });
  // The 10 percent are spread evenly over five ranks, 200 basis points a step. The group minimum
  // is 2500 times the square of the ranks below: 2500 × 9 = 22,500 for the fourth. Generation
  // rates gain one entry per rank until the management depth of 3 stops them.
  expect(modelA?.ranks.map((rank) => [rank.personalRateBps, rank.groupPvMin, rank.generationRatesBps])).toEqual([
    [200, 0, []],
    [400, 2500, [300]],
    [600, 10_000, [300, 250]],
    [800, 22_500, [300, 250, 200]],
    [1000, 40_000, [300, 250, 200]],
  ]);

  const modelB = createDefaultExecutionProfile({ modelType: 'health_community', config: { ...config, rankCount: 2 } });
  expect(modelB).toMatchObject({ poolRateBps: 500, poolEnabled: true, compression: true, personalTierEnabled: false });
  expect(modelB?.ranks).toMatchObject([
    { name: '健康顾问', retentionRateMinBps: 0, poolWeight: 1 },
    { name: '等级 2', retentionRateMinBps: 1000, poolWeight: 2, personalRateBps: 0, generationRatesBps: [] },
  ]);
  expect(createDefaultExecutionProfile({ modelType: 'binary_network', config })).toBeUndefined();
});

test('entries of the profile are read leniently', () => {
  expect(['-5', '2.6', 'x'].map(readWholeNumber)).toEqual([0, 3, 0]);
  // An empty entry counts as 0 and keeps its place, while "x" and "-3" drop out and shorten the
  // list.
  expect(['1,,2', '1, x, -3, 2.5', ''].map(readGenerationRates)).toEqual([[100, 0, 200], [100, 250], [0]]);
});

test.each([
  [{ retailFactorBps: '90', retentionFactorBps: '95', refundFactorBps: '98', serviceFactorBps: '110' }, 9216],
  [{ retailFactorBps: '99.99', retentionFactorBps: '99.99', serviceFactorBps: '250' }, 19_996],
  [{ complianceFactorBps: 'abc' }, 0],
])('the quality factors %j multiply to %i, rounded down at every step', (typed, product) => {
  // First row: 9000 × 0.95 = 8550, × 0.98 = 8379, × 1.1 = 9216.9, cut to 9216. In the second, 250
  // percent counts as 200: 9998 × 2 = 19,996.
  expect(finalFactorBps(factorsOf({ ...initialForm, ...typed }))).toBe(product);
});

test('an empty, reversed or impossible range is no period', () => {
  for (const end of ['2026-02-01', '2026-01-31', '2026-02-30', ''])
    expect(exactPeriod('2026-02-01', end)).toBeUndefined();
});
