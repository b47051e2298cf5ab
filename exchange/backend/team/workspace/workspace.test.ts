/*
 * Exercises the team service through its public calls: the workspace, the talent segments, the
 * goal forecast, the scorecard and the mobile access of linked accounts. Every test builds its own
 * team with `createTestTeam` or `createTree`, and some write rows by SQL first to reach a
 * boundary. The expected figures follow from those rows, so a change to a fixture moves them.
 */
import { expect, test } from 'vitest';
import { execute } from '../../db/query.ts';
import { actingAs } from '../input.ts';
import { AS_ROOT, createTestTeam, createTree, DEMO_RATES, refusal } from '../testing/team-fixture.ts';

test('the workspace of the whole demo network', () => {
  const { team } = createTestTeam();
  const identity = { identity_id: 'TEAM-ROOT', display_name: '总团队长', access_role: 'TEAM_LEADER' } as const;
  const workspace = team.bootstrap('TL1000', { identity });
  // The active rate is 13 of 16 members, 81.25 %, shown with one decimal as 81.3.
  expect(workspace).toMatchObject({
    overview: {
      member_count: 16,
      active_member_count: 13,
      active_rate: 81.3,
      max_network_level: 3,
      new_member_count: 1,
      open_alert_count: 4,
      unread_announcement_count: 2,
    },
    risk_center: { active: 5, high_active: 2, linked_action_count: 4 },
    action_center: { total: 13, completed: 4, overdue: 1, next_due: { task_id: 'ACT-ROOT-002' } },
    followup_center: { planned: 4, overdue: 1, completed_30d: 3, uncovered_members: 13 },
    fund_center: { watching: 2, resolved_30d: 1, next_review: { observation_no: 'FOBS-NORTH-001' } },
    dividend_center: { can_edit_scheme: true, summary: { upstream_reserved: '0.00' } },
  });
  expect(
    workspace.people_insights.attention_members.map((member) => `${member.member_id} ${member.followup_state}`),
  ).toEqual(['M1320 OVERDUE', 'M1311 DUE_TODAY', 'M1130 DUE_TODAY', 'M1230 PLANNED']);
  expect(workspace.diagnostics.branches[0]).toMatchObject({
    member_id: 'TL1300',
    top_issue: '优先复核 2 项高风险提醒',
  });
  // With the same leader identity, a look into a branch still offers four scopes but no longer
  // allows editing the dividend scheme.
  expect(team.bootstrap('TL1100', { viewerId: 'TL1000', identity })).toMatchObject({
    scope_options: { length: 4 },
    dividend_center: { can_edit_scheme: false },
  });
});

test("a branch's workspace names nobody of the other branches", () => {
  const { team } = createTestTeam();
  // Searching the serialised workspace catches a foreign member number at any depth, not just in
  // the member list.
  expect(JSON.stringify(team.mobileWorkspace('DEMOSELL1'))).not.toMatch(/TL1[23]00|M1[23]\d\d/);
});

test('members are segmented by standing, then by contribution, then by momentum and seniority', () => {
  const { team, db } = createTestTeam();
  // M1220's last 15 days double, which moves it from the stable into the core and pushes M1310 out.
  execute(
    db,
    "UPDATE team_daily_metrics SET turnover = turnover * 2 WHERE member_id = 'M1220' AND stat_date > ?",
    '2026-08-11',
  );
  // A daily 102 after the cut-off against 100 before it is a momentum of exactly 2 %, which shows
  // that the growth limit includes its own value.
  execute(
    db,
    "UPDATE team_daily_metrics SET turnover = IIF(stat_date > ?, 102, 100) WHERE member_id = 'M1120'",
    '2026-08-11',
  );
  const { members, people_insights } = team.bootstrap();
  const talents = members.map((member) => `${member.member_id} ${member.talent_segment} ${member.talent_reason}`);
  expect(people_insights.core_members.map((member) => member.member_id)).toEqual(['M1220', 'M1211', 'M1112', 'M1111']);
  // M1110 shows the newcomer rule, as 152 days are within the 180, and M1310 the fallback, as +1.6
  // % stays below the growth limit.
  expect(talents).toEqual(
    expect.arrayContaining([
      'TL1000 STABLE 当前网体负责人，重点观察整体带队与分支经营表现',
      'M1110 GROWTH 加入团队 152 天，仍处于成长观察期',
      'M1120 GROWTH 近 15 日交易动能提升 2%',
      'M1310 STABLE 近 15 日动能 +1.6%，当前经营表现稳定',
      'M1230 REACTIVATE 成员近期活跃状态需要恢复',
      'M1320 ATTENTION 成员风险等级较高，需要持续关注资金与账户状态',
    ]),
  );
});

test('goals are projected to the end of the month and split over the branches', () => {
  const { team, db } = createTree([
    ['R', null, 26_000],
    ['A', 'R', 0],
    ['B', 'R', 0],
    ['C', 'R', 0],
  ]);
  execute(db, "INSERT INTO team_goals VALUES ('G', 'R', 'TURNOVER', '2026-08', 100000, 'ACTIVE', '2026-08-01')");
  const { goal_forecast, diagnostics } = team.bootstrap('R');
  // On day 26 of 31, a turnover of 26,000 means 1,000 a day and 31,000 by the end of the month.
  // The missing 74,000 spread over 5 days need 14,800 a day, and 31,000 is 31 % of the goal.
  expect(goal_forecast.goals).toMatchObject([
    { progress: 26, projected_value: 31_000, required_daily: 14_800, pace_index: 31, forecast_status: 'OFF_TRACK' },
  ]);
  // 100,000 does not divide by three; the odd unit goes to one branch, so that the targets still
  // add up to the goal: 33,334 + 33,333 + 33,333.
  expect(goal_forecast.branch_targets.map((branch) => `${branch.member_id} ${branch.target_value}`)).toEqual([
    'C 33334',
    'A 33333',
    'B 33333',
  ]);
  expect(diagnostics.overall).toMatchObject({
    score: 97,
    grade: 'A',
    attention_count: 0,
    recommendations: [{ priority: 'LOW' }],
  });
});

test('the scorecard compares with last month up to the same day', () => {
  const { team, db } = createTree([
    ['R', null, 600_000, 400_000],
    ['A', 'R', 2_000_000, 0],
  ]);
  // This day lies just past the cut-off of 26 July. If its 9,000,000 were counted, the growth
  // figures below would collapse.
  execute(db, "INSERT INTO team_daily_metrics (member_id, stat_date, turnover) VALUES ('R', '2026-07-27', 9000000)");
  const scorecard = team.operatingScorecard('R');
  expect(scorecard).toMatchObject({ comparison: { cutoff_date: '2026-07-26', label: '2026-07 同期' } });
  // PV sets R's own 600,000 against 400,000, hence +50 %. GV adds the 2,000,000 of A, and
  // 2,600,000 against 400,000 is +550 %. The amounts are in cents, so 600,000 reads ¥6000.00.
  expect(
    scorecard.metrics.map(({ id, display_value, status, score, trend }) =>
      [id, display_value, status, score, trend.delta_display, trend.signal].join(' | '),
    ),
  ).toEqual([
    'PV | ¥6000.00 | WATCH | 60 | +50% | 连续两期偏弱',
    'GV | ¥26000.00 | HEALTHY | 88 | +550% | 较上期改善',
    'ACTIVE | 1 人 | WATCH | 50 | +1 | 连续两期偏弱',
    'ACTIVATION | 50% | ACTION | 50 | +50 个百分点 | 连续两期偏弱',
    'CONVERSION | 25% | HEALTHY | 75 | +25 个百分点 | 较上期改善',
    'RETENTION | 0% / 100% | ACTION | 0 | 0 个百分点 | 连续两期偏弱',
    'PRODUCTIVITY | ¥26000.00 | WATCH | 87 | 首次建立基线 | 连续两期偏弱',
    'REPEAT | 0% | ACTION | 0 | 0 个百分点 | 连续两期偏弱',
    'STRUCTURE | 1 条 / 1 层 | WATCH | 45 | +1 | 连续两期偏弱',
    'LEGS | 0 条 | ACTION | 0 | 0 | 连续两期偏弱',
    'RANK | 0% | ACTION | 0 | 0 个百分点 | 连续两期偏弱',
    'PAYOUT | 6% | HEALTHY | 82 | -1 个百分点 | 较上期改善',
    'CONCENTRATION | 100% | ACTION | 0 | 0 个百分点 | 连续两期偏弱',
  ]);
  team.updateDividendScheme(
    { rates: DEMO_RATES, config: { active_min_pv_cents: 100 }, reason: '降低门槛' },
    actingAs('R'),
  );
  // Index 2 is the ACTIVE row. With the minimum lowered to 100 cents, both members count as active
  // instead of one.
  expect(team.operatingScorecard('R').metrics[2]).toMatchObject({ display_value: '2 人', status: 'HEALTHY' });
  // An unknown member gets an empty scorecard, not a refusal.
  expect(team.operatingScorecard('NOBODY')).toEqual({ summary: {}, groups: [], metrics: [] });
});

test('a member acts through their linked account, in their own network only', () => {
  const { team } = createTestTeam();
  // Reading with an unlinked account gives a polite answer, while the update further down refuses
  // the same account with a 403.
  expect(team.mobileWorkspace('OTHER')).toEqual({
    available: false,
    fund_account: 'OTHER',
    message: '当前账户尚未关联团队身份',
  });
  // The spaces around the account are deliberate: the lookup has to find the link all the same.
  expect(team.mobileWorkspace(' DEMOSELL1 ')).toMatchObject({
    link_type: 'DEMO_ALIAS',
    workspace: { identity: { identity_id: 'MOBILE-TL1100', access_role: 'BRANCH_LEADER' }, session: null },
  });
  const note = { status: 'IN_PROGRESS' };
  const goal = { targetValue: 7, reason: '提高目标' };
  expect(refusal(() => team.mobileUpdateActionTask('OTHER', 'ACT-EAST-002', note))).toBe('403 TEAM_ACCOUNT_NOT_LINKED');
  // The account is linked here, but the task belongs to another branch, so the refusal has a
  // different code from the one above.
  expect(refusal(() => team.mobileUpdateActionTask('DEMOSELL1', 'ACT-SOUTH-001', note))).toBe('403 TEAM_ACTION_DENIED');
  expect(refusal(() => team.mobileUpdateGoal('DEMOSELL1', 'GOAL-2026-08-NEW_MEMBER', goal))).toBe(
    '403 TEAM_GOAL_DENIED',
  );
  // For an inherited announcement the member's reply says read, yet the count stays 0. The root's
  // own acknowledgement then brings it to 1, not 2.
  expect(team.mobileAcknowledgeAnnouncement('TLA-1111', 'ANN-001')).toMatchObject({
    is_read: true,
    is_inherited: true,
    read_count: 0,
  });
  expect(team.acknowledgeAnnouncement('ANN-001', AS_ROOT).read_count).toBe(1);
});
