/*
 * Pins the commission figures down to the cent on small hand-built trees, and the rules for
 * previewing and saving a scheme on the demo team. Tree rows give id, parent, turnover in cents
 * and, in the bonus tests, the turnover of the month before. Each test builds its own team, so a
 * saved scheme does not reach the next one. Refusals are compared as status and code in one
 * string.
 */
import { describe, expect, test } from 'vitest';
import { actingAs } from '../input.ts';
import { AS_EAST, AS_ROOT, createTestTeam, createTree, DEMO_RATES, refusal } from '../testing/team-fixture.ts';
import { scaleToFit } from './payout.ts';
import { normalizeDividendPlan } from './plan.ts';

describe('the ladder', () => {
  // A chain R, A, B, C, D with E beside B. D and C share the lowest rate, so C earns no
  // differential on D.
  const tree = () =>
    createTree([
      ['R', null, 0],
      ['A', 'R', 200_000],
      ['B', 'A', 100_000],
      ['E', 'A', 30_000],
      ['C', 'B', 12_345],
      ['D', 'C', 100],
    ]).team;

  test('rounds every share alone and keeps what lies above the scope as a reserve', () => {
    const { summary, members, levels, sample } = tree().dividendCenter('A');
    // The reserve is R's 1.50% on each turnover, rounded one by one: 30.00 + 15.00 + 4.50 + 1.85 +
    // 0.02 = 51.37. With the visible 154.11 that makes the pool of 205.48.
    expect(summary).toEqual({
      eligible_turnover: '3424.45',
      personal_dividend: '130.87',
      differential_dividend: '23.24',
      visible_dividend: '154.11',
      upstream_reserved: '51.37',
      full_pool: '205.48',
      visible_rate: 4.5,
      max_pool_rate: 6,
      reconciliation_difference: '0.00',
    });
    expect(members.map((member) => `${member.member_id} ${member.total_dividend}`)).toEqual([
      'A 111.37',
      'B 31.87',
      'E 9.00',
      'C 1.85',
      'D 0.02',
    ]);
    // A's own 4.50% of 2000.00 comes first, then its 1.50% gap on B, E, C and D. The last is 0.015
    // rounded up to 0.02.
    expect(members[0]?.sources.map((source) => source.dividend_amount)).toEqual([
      '90.00',
      '15.00',
      '4.50',
      '1.85',
      '0.02',
    ]);
    expect(levels.map((level) => [level.label, level.member_count, level.dividend_share])).toEqual([
      ['1级', 1, 72.3],
      ['2级', 2, 26.5],
      ['3级及以下', 2, 1.2],
    ]);
    // C stays in the chain although its share is zero, and the null at the end is the unnamed
    // upstream step.
    expect(sample?.steps.map((step) => step.member_id)).toEqual(['D', 'C', 'B', 'A', null]);
  });

  test('is shown step by step by the calculator', () => {
    const team = tree();
    const simulate = (sellerMemberId: string, amountCents: unknown) =>
      team.simulateDifferentialTransaction({ sellerMemberId, amountCents }, actingAs('A'));
    const { steps, summary } = simulate('C', 12_345);
    expect(steps.map((step) => `${step.member_name} ${step.formula} = ${step.amount}`)).toEqual([
      'C ¥123.45 × 1.50% = 1.85',
      'B ¥123.45 × (3.00% − 1.50%) = 1.85',
      'A ¥123.45 × (4.50% − 3.00%) = 1.85',
      '范围外上级留存 ¥123.45 × 范围外上级累计差额 1.50% = 1.85',
    ]);
    // 6% of 123.45 is 7.407, which rounds to 7.41, while four shares of 1.85 add up to 7.40.
    expect(summary).toMatchObject({ full_pool: '7.40', top_rate_amount: '7.41', rounding_difference: '-0.01' });
    // R lies above scope A, so A may not use it as a seller.
    expect(refusal(() => simulate('R', 100))).toBe('403 TEAM_DIVIDEND_CALCULATOR_DENIED');
    for (const amount of [0, -5, 10_000_000_001, 'much']) {
      expect(refusal(() => simulate('C', amount))).toBe('400 TEAM_DIVIDEND_CALCULATOR_INVALID');
    }
  });
});

describe('bonuses', () => {
  // The turnover totals 70,000.00, so the cap of 700 basis points allows 4900.00.
  const tree = () =>
    createTree(
      [
        ['R', null, 2_000_000, 2_000_000],
        ['A', 'R', 500_000, 500_000],
        ['B', 'A', 1_500_000, 1_500_000],
        ['C', 'B', 3_000_000, 2_000_000],
      ],
      { payout_cap_bp: 700 },
    ).team;

  test('skip inactive managers and are scaled to the cap', () => {
    const { summary, members, rule_library, qualification } = tree().compensationCenter('R');
    // A, with 5000.00, is missing from the active members. Its 900.00 below is ladder income
    // alone: 225.00 on its own turnover and 675.00 of differential.
    expect(qualification).toMatchObject({ active_member_ids: ['R', 'B', 'C'], qualified_leg_count: 0 });
    expect(members.map((member) => `${member.member_id} ${member.recommended_payout}`)).toEqual([
      'R 2332.66',
      'B 1217.34',
      'A 900.00',
      'C 450.00',
    ]);
    // The ladder takes 4200.00 and the raw bonuses 750.00. Only the bonuses shrink, to 700.00, to
    // bring 4950.00 down to the cap.
    expect(summary).toMatchObject({
      full_payout: '4900.00',
      raw_full_payout: '4950.00',
      cap_adjustment: '50.00',
      payout_ratio: 7,
    });
    // These projections are not scaled to the cap, which is why some exceed 4900.00.
    expect(rule_library.map((rule) => `${rule.code} ${rule.projected_payout} ${rule.cap_status}`)).toEqual([
      'DIFFERENTIAL 4200.00 NEAR_CAP',
      'FIXED_LEVEL 5650.00 OVER_CAP',
      'GENERATION 715.00 CONTROLLED',
      'UNILEVEL 7150.00 OVER_CAP',
      'BREAKAWAY 3000.00 CONTROLLED',
      'COMPRESSION 550.00 CONTROLLED',
      'WEAK_LEG 0.00 CONTROLLED',
      'INCREMENTAL 200.00 CONTROLLED',
      'BONUS_POOL 1050.00 CONTROLLED',
    ]);
  });

  test('go to managers above the scope without a test of their turnover', () => {
    const { summary, members } = tree().compensationCenter('B');
    expect(members.map((member) => member.member_id)).toEqual(['B', 'C']);
    // The ladder's 6% of 45,000.00 is 2700.00, leaving 775.00 of raw bonuses. Part of them goes to
    // managers above B, who are absent from the member list but still count in the reconciliation.
    expect(summary).toMatchObject({ raw_full_payout: '3475.00', reconciliation_difference: '0.00' });
  });

  test('give the largest what rounding leaves over, also when that is negative', () => {
    const raw = [10_001, 20_000, 10_001, 13_000].map((amount) => ({ amount }));
    // The amounts sum to 53,002 and round to 15,094, 9811, 7548 and 7548, one cent over 40,000, so
    // the largest gives up that cent. The result comes back largest first.
    expect(scaleToFit(raw, 40_000).map(({ amount }) => amount)).toEqual([15_093, 9811, 7548, 7548]);
    // A negative limit leaves nothing to distribute instead of producing negative bonuses.
    expect(scaleToFit(raw, -3).map(({ amount }) => amount)).toEqual([0, 0, 0, 0]);
  });
});

describe('a scheme', () => {
  // Out-of-range or malformed values are normalised, not refused: a cap of 2500 becomes 1000, a
  // generation rate of 600 falls back to the default 50 for its place, and a fourth rate is
  // dropped. The label follows the strategy code, not the input.
  test.each([
    [{ payout_cap_bp: 2500 }, { payout_cap_bp: 1000 }],
    [
      { active_min_pv_cents: null, incremental_rate_bp: '120.5' },
      { active_min_pv_cents: 0, incremental_rate_bp: 121 },
    ],
    [{ generation_rates_bp: [120, 600, 10, 7] }, { generation_rates_bp: [120, 50, 10] }],
    [{ generation_rates_bp: '120' }, { generation_rates_bp: [80, 50, 30] }],
    [{ strategy_code: 'growth' }, { strategy_code: 'BALANCED' }],
    [{ strategy_code: 'GROWTH', strategy_label: 'x' }, { strategy_label: '增长激励' }],
  ])('reads the plan %o', (input, plan) => {
    expect(normalizeDividendPlan(input)).toMatchObject(plan);
  });

  test('with higher rates under a tight cap previews with scaled bonuses and saves once', () => {
    const { team } = createTestTeam();
    // Rates may be keyed by level name or bare number, and given as numeric strings.
    const change = { rates: { level_0: 700, level_1: 500, 2: 300, 3: '150' }, config: { payout_cap_bp: 750 } };
    const preview = team.previewDividendScheme(change, AS_ROOT);
    expect(preview).toMatchObject({ base_version: 1, can_save: true, summary: { proposed_payout_ratio: 7.5 } });
    expect(preview.warnings.map(({ code }) => code)).toEqual(['CAP_APPLIED', 'CAP_NEAR']);

    const save = (reason: string, idempotencyKey = 'once') =>
      team.updateDividendScheme({ ...change, reason, idempotencyKey }, AS_ROOT);
    const saved = save('提高费率');
    // The key is trimmed, so this is a replay that returns the first result without saving again.
    expect(save('提高费率', ' once ')).toEqual(saved);
    // The same key with another reason counts as a different request.
    expect(refusal(() => save('另一依据'))).toBe('409 IDEMPOTENCY_CONFLICT');
    // Without a key there is no replay, and the change now equals the scheme in force.
    expect(refusal(() => save('提高费率', ''))).toBe('400 TEAM_DIVIDEND_SCHEME_UNCHANGED');
    expect(team.dividendSchemeRecords('TL1000')).toMatchObject([
      { scheme_version: 2, status: 'ACTIVE' },
      { status: 'ARCHIVED' },
    ]);
    expect(team.compensationCenter()).toEqual(preview.proposed_compensation);
    // The config is left out, yet nothing counts as changed: a missing part is taken from the
    // saved scheme.
    expect(team.previewDividendScheme({ rates: change.rates }, AS_ROOT)).toMatchObject({
      unchanged: true,
      summary: { changed_member_count: 0 },
    });
  });

  // Covers a branch leader, the head acting from a lower scope, rates that rise down the levels,
  // all-zero or missing rates, a 5% cap with the demo rates, a reason of three characters after
  // trimming, and a key of 201 characters.
  test.each([
    [{}, AS_EAST, '403 TEAM_DIVIDEND_SCHEME_DENIED'],
    [{}, { scopeId: 'TL1100', actorId: 'TL1000' }, '403 TEAM_DIVIDEND_SCHEME_DENIED'],
    [{ rates: [600, 650, 300, 150] }, AS_ROOT, '400 TEAM_DIVIDEND_SCHEME_INVALID'],
    [{ rates: [0, 0, 0, 0] }, AS_ROOT, '400 TEAM_DIVIDEND_SCHEME_INVALID'],
    [{ rates: [600, 450, 300] }, AS_ROOT, '400 TEAM_DIVIDEND_SCHEME_INVALID'],
    [{ config: { payout_cap_bp: 500 } }, AS_ROOT, '400 TEAM_DIVIDEND_SCHEME_INVALID'],
    [{ reason: ' 三个字 ' }, AS_ROOT, '400 TEAM_DIVIDEND_SCHEME_REASON_REQUIRED'],
    [{ idempotencyKey: 'k'.repeat(201) }, AS_ROOT, '400 INVALID_IDEMPOTENCY_KEY'],
  ])('refuses save %#', (change, context, expected) => {
    const { team } = createTestTeam();
    // The row is spread last, so it overrides one field of an otherwise complete request.
    expect(
      refusal(() => team.updateDividendScheme({ rates: DEMO_RATES, reason: '调整方案', ...change }, context)),
    ).toBe(expected);
  });
});
