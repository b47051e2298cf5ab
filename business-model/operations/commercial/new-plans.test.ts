/*
 * Checks the request bodies that the channel and merchant plan builders produce from a project's
 * configuration. Each body goes through JSON first, so the expectations see nulls and absent keys
 * as a server would.
 */
import { expect, test } from 'vitest';
import type { ModelConfig, Project } from '../../domain/project.ts';
import { defaultTiers, newChannelPlan } from '../channel/plan.ts';
import { newMerchantPlan } from '../merchant/plan.ts';

/** The body as it travels. */
function sent(build: typeof newChannelPlan | typeof newMerchantPlan, config: ModelConfig) {
  // Only these three fields exist behind the cast; a builder that read another one would get
  // undefined.
  const project = { id: 'p', tenantId: 't', config } as Project;
  // The round trip drops keys whose value is undefined and turns NaN into null.
  return JSON.parse(JSON.stringify(build(project, '制度', '2026-03-01T00:00:00.000Z')));
}

test('a channel plan divides its pool among the tiers, and sends a missing number as null', () => {
  const plan = sent(newChannelPlan, { rebatePoolRate: 8, mdfRate: 2, partnerTierCount: 3 });
  // The 8% and 2% rates add up to 1000 basis points.
  expect(plan).toMatchObject({ maximumPayoutBps: 1000, dealProtectionDays: null, sellOutRequired: false });
  expect(plan.tiers).toMatchObject([
    { code: 'TIER_1', name: '注册伙伴', eligibleRevenueMinMinor: 0, volumeRebateBps: 440, certificationRebateBps: 40 },
    { code: 'TIER_2', name: '授权伙伴', eligibleRevenueMinMinor: 500_000, volumeRebateBps: 465, growthRebateBps: 80 },
    { code: 'TIER_3', name: '金牌伙伴', eligibleRevenueMinMinor: 1_000_000, volumeRebateBps: 490, order: 3 },
  ]);
  expect(sent(newChannelPlan, { partnerTierCount: 9 }).tiers[8]).not.toHaveProperty('name');
  // A fractional count is cut, so 2.9 gives two tiers; zero, negative and NaN counts give none.
  expect([2.9, 0, -1, Number.NaN].map((count) => defaultTiers(count, 800).length)).toEqual([2, 0, 0, 0]);
});

test('a merchant plan rounds rates half up and the retention reward down', () => {
  const plan = sent(newMerchantPlan, {
    merchantConcessionRate: 7.125,
    regionalShareRate: 15,
    bdActivationReward: 5001,
  });
  // 7.125% is 712.5 basis points and becomes 713, while half of 5001 is 2500.5 and becomes 2500.
  expect(plan).toMatchObject({
    merchantConcessionRateBps: 713,
    pointIssueRateBps: 713,
    maximumPayoutBps: 3500,
    bdRetentionRewardMinor: 2500,
    pointLiabilityCoverageBps: null,
  });
  expect(plan).not.toHaveProperty('settlementCycle');
});
