/*
 * Drives branch moves, the admin centre and the administrator commands through the methods of a
 * team that the fixture builds. The move tests take a preview first, because applying a move needs
 * the token that the preview returns, and then compare what was previewed with what the team
 * reports afterwards. Small trees made by createTree pin down the risk grades, while the demo team
 * supplies sessions, alerts and tasks for the wider effects. Refusals are compared as one string
 * of status and code.
 */
import { describe, expect, test, vi } from 'vitest';
import { queryOne } from '../../db/query.ts';
import type { TeamNetwork } from '../team-network.ts';
import { createTestTeam, createTree, NOW, refusal, type TreeMember } from '../testing/team-fixture.ts';

/**
 * The callback is hoisted above the imports, so the global is in place before the imported modules
 * are evaluated. A plain stubGlobal call here would run after them.
 */
const EAST_KEY = vi.hoisted(() => {
  vi.stubGlobal('IXU_TEAM_EAST_KEY', 'the east key');
  return 'the east key';
});

const previewMove = (team: TeamNetwork, memberId: string, newParentId: string) =>
  team.adminPreviewNetworkAdjustment({ memberId, newParentId });

/**
 * The token comes from a preview taken at the moment of the call, so the request is good only
 * while the team stays as it is now. The reason has nine characters; the seven-character one
 * further down is refused.
 */
function moveRequest(team: TeamNetwork, member_id: string, new_parent_id: string) {
  const { preview_token } = previewMove(team, member_id, new_parent_id);
  return { member_id, new_parent_id, preview_token, reason: '按区域重新划分分支', acknowledge_risk: true };
}

describe('moving a branch', () => {
  // Builds a single line from R down to E. For R, ids[-1] is undefined and becomes null, which
  // makes it a root; counting R as 0, E sits at depth 5.
  const chain: TreeMember[] = ['R', 'A', 'B', 'C', 'D', 'E'].map((id, index, ids) => [id, ids[index - 1] ?? null, 0]);

  // Depths explain the rows around E. Y alone under E lands at depth 6, which is still allowed but
  // graded HIGH, while X brings Y along and would push it to 7. X under X gives two codes because
  // a subtree contains its own head.
  test.each([
    ['R', 'Z', 'BLOCKED', ['ROOT_MOVE_BLOCKED', 'CROSS_ROOT_MOVE_BLOCKED']],
    ['X', 'X', 'BLOCKED', ['SELF_PARENT_BLOCKED', 'NETWORK_CYCLE_BLOCKED']],
    ['X', 'R', 'BLOCKED', ['NETWORK_UNCHANGED']],
    ['X', 'E', 'BLOCKED', ['NETWORK_TOO_DEEP']],
    ['Y', 'E', 'HIGH', ['DEPTH_INCREASE']],
    ['C', 'A', 'MEDIUM', ['MULTI_MEMBER_SUBTREE']],
    ['Y', 'A', 'LOW', ['STRUCTURE_STABLE']],
  ])('%s under %s is %s', (member, parent, level, codes) => {
    const { team } = createTree([...chain, ['X', 'R', 0], ['Y', 'X', 0], ['Z', null, 0]]);
    const preview = previewMove(team, member, parent);
    expect([preview.risk_level, preview.risks.map(({ code }) => code)]).toEqual([level, codes]);
    // A blocked move gets no payout calculation, and a move that is not blocked must have one.
    expect(preview.payout_impact === null).toBe(level === 'BLOCKED');
  });

  // X sells 100,000.00, so 50 basis points are the +500.00 of the first row. The +480.00 that
  // equals 8% implies 6,000.00 paid before; the first row also pays 80 points, or 800.00, before
  // the move, and 500 of 6,800 is about 7.4%, below the lowest grade.
  test.each([
    // The move adds a second generation above the seller; the last two rows change the payout by exactly 8 and 20%.
    [[80, 50, 0], '+500.00', []],
    [[0, 48, 0], '+480.00', ['MEDIUM']],
    [[0, 120, 0], '+1200.00', ['HIGH']],
  ])('grades the payout change under the generation rates %j', (rates, delta, severities) => {
    const { team } = createTree(
      [
        ['R', null, 0],
        ['A', 'R', 0],
        ['X', 'R', 10_000_000],
      ],
      { active_min_pv_cents: 0, incremental_rate_bp: 0, generation_rates_bp: rates },
    );
    const { risks, guidance } = previewMove(team, 'X', 'A');
    expect(guidance[2]?.description).toContain(`本期完整奖励变化 ${delta} 元`);
    expect(risks.filter(({ code }) => code === 'PAYOUT_IMPACT').map(({ severity }) => severity)).toEqual(severities);
  });

  test('changes levels, scopes and the payout as previewed, and makes older previews stale', () => {
    const { team, db } = createTestTeam();
    const { token } = team.createSession(EAST_KEY);
    // Leaves the session looking at M1110, inside the branch about to move, so that the reset of
    // its scope can be seen later.
    team.authenticateSession(token, { scopeId: 'M1110' });
    const before = team.scopedMembers();
    // Must be built before the move is applied: its token describes the old structure and has to
    // be refused at the end.
    const older = moveRequest(team, 'M1211', 'M1220');
    const { dependency, payout_impact } = previewMove(team, 'TL1100', 'TL1200');
    expect(team.scopedMembers()).toEqual(before);
    expect(dependency).toMatchObject({ open_alert_count: 1, reassignment_count: 5, active_session_count: 1 });

    // The refused attempts below carry the same key as the successful one, so a refusal must not
    // use the key up.
    const request = { ...moveRequest(team, 'TL1100', 'TL1200'), idempotencyKey: 'once' };
    const apply = (change = {}) => team.adminApplyNetworkAdjustment({ ...request, ...change }, '王主管');
    expect(refusal(() => apply({ reason: '理由只有七个字' }))).toBe('400 TEAM_NETWORK_REASON_REQUIRED');
    // The refusal names the block although the token was issued for TL1200.
    expect(refusal(() => apply({ new_parent_id: 'M1110' }))).toBe('409 TEAM_NETWORK_ADJUSTMENT_BLOCKED');
    // The string 'true' does not count as an acknowledgement.
    expect(refusal(() => apply({ acknowledge_risk: 'true' }))).toBe('409 TEAM_NETWORK_RISK_ACK_REQUIRED');
    const result = apply();
    expect(result).toMatchObject({ risk_level: 'HIGH', reassigned_record_count: 1, member: { network_level: 2 } });
    // The structure has changed by now, so the token alone would be stale; the repeated key
    // returns the first result instead.
    expect(apply()).toEqual(result);

    expect(team.scopedMembers('TL1200').at(-1)).toMatchObject({ member_id: 'M1112', network_level: 4 });
    expect(team.actionTasks().find(({ task_id }) => task_id === 'ACT-ROOT-001')?.scope_root_id).toBe('TL1100');
    expect(queryOne(db, 'SELECT * FROM team_access_sessions')).toMatchObject({ last_scope_member_id: 'TL1100' });
    // Ties the preview to the real calculation: the payout after the move must equal the figure
    // promised before it.
    expect(team.compensationCenter().summary.full_payout).toBe(payout_impact?.after_payout);
    expect(refusal(() => team.adminApplyNetworkAdjustment(older))).toBe('409 TEAM_NETWORK_PREVIEW_STALE');
    expect(team.adminCenter('TL1200').network_changes).toMatchObject([{ changed_by: '王主管' }]);
    expect(team.adminCenter('TL1300').network_changes).toEqual([]);
  });

  test("takes its members out of their former leader's reach at once", () => {
    const { team } = createTestTeam();
    const { token } = team.createSession(EAST_KEY);
    team.adminApplyNetworkAdjustment(moveRequest(team, 'M1110', 'TL1200'));
    // The session was created before the move, so its reach has to be worked out from the current
    // tree and not from the one at sign-in.
    expect(refusal(() => team.authenticateSession(token, { scopeId: 'M1111' }))).toBe('403 TEAM_SCOPE_DENIED');
  });
});

describe('the admin centre', () => {
  test('is cached until anything is written', () => {
    const { team } = createTestTeam();
    const [miss, hit] = [team.adminCenterPayload(), team.adminCenterPayload()];
    expect([miss.cache_hit, hit.cache_hit]).toEqual([0, 1]);
    // Apart from the flag both texts are identical, including the generation time, which shows
    // that the content was not built twice.
    expect(hit.body).toBe(miss.body.replace('"cache_hit":0', '"cache_hit":1'));
    // A preview leaves the members as they were but still raises the connection's change counter,
    // and that is enough to miss the cache.
    previewMove(team, 'M1211', 'M1220');
    expect(team.adminCenterPayload().cache_hit).toBe(0);
  });

  test('copes without a team, and bounds its cache', () => {
    const { team } = createTestTeam({ seedDemo: false });
    // The 33rd scope exceeds the limit of 32 and cuts the cache back to the newest 16 entries, 18
    // to 33. So 18 is a hit and 17 has to be built again.
    for (let scope = 1; scope <= 33; scope++) team.adminCenter(scope);
    expect([18, 17].map((scope) => team.adminCenter(scope).performance.cache_hit)).toEqual([1, 0]);
    expect(team.adminCenter()).toMatchObject({ summary: {}, selected: null });
    expect(team.adminCenterCsv()).toBe('\uFEFF');
  });

  test('shows and exports the selected branch', () => {
    const { team } = createTestTeam();
    expect(team.adminCenter('TL1300')).toMatchObject({
      summary: { network_count: 1, team_scope_count: 7, member_count: 16 },
      selected_root_id: 'TL1000',
      selected: { overview: { member_count: 4 }, dividend_center: { can_edit_scheme: false } },
    });
    // The title starts like a spreadsheet formula and the summary contains a line break, the two
    // things the cell writer has to alter.
    team.publishAnnouncement(
      { category: 'NOTICE', title: '=SUM(A1)', summary: '第一行内容\n第二行内容' },
      { actorId: 'TL1300' },
    );
    const lines = team.adminCenterCsv('TL1300').split('\r\n');
    // The header, the overview, the metrics, members, alerts, announcements, the scheme and the final line end.
    expect(lines).toHaveLength(1 + 3 + 13 + 4 + 3 + 5 + 1 + 1);
    expect(lines.find((line) => line.includes('SUM'))).toMatch(/,"'=SUM\(A1\)",.*"第一行内容 第二行内容"/);
    // The text ends with a line end, so the last element is empty and the scheme row is the one
    // before it.
    expect(lines.at(-2)).toContain('"0级 6%；1级 4.5%；2级 3%；3级及以下 1.5%"');
  });
});

test("an administrator's commands act as the root leader and carry their name", () => {
  const { team } = createTestTeam();
  expect(team.adminUpdateRiskAlert('TA-20260829-002', { status: 'RESOLVED' }, '王主管').latest_note).toBe(
    '管理端 王主管：',
  );
  expect(refusal(() => team.adminUpdateRiskAlert('MISSING', {}))).toBe('404 TEAM_ALERT_NOT_FOUND');

  const scheme = { rootMemberId: 'M1311', rates: [650, 450, 300, 150], reason: '统一上调' };
  expect(team.adminUpdateDividendScheme(scheme, '王主管')).toMatchObject({
    created_by: 'TL1000',
    change_reason: '管理端 王主管：统一上调',
  });
  // Without a member id there is no network to act for, so the rates are not even looked at.
  expect(refusal(() => team.adminPreviewDividendScheme({ rates: scheme.rates }))).toBe('404 TEAM_SCOPE_NOT_FOUND');

  const control = (member_status: string) =>
    team.adminUpdateMemberControl('M1311', { member_status, reason: '复核通过' });
  // Surrounding spaces are not trimmed from a status, whereas the lower-case 'active' below is
  // accepted.
  for (const status of ['GONE', ' ACTIVE '])
    expect(refusal(() => control(status))).toBe('400 TEAM_MEMBER_CONTROL_INVALID');
  expect(refusal(() => control('SUSPENDED'))).toBe('400 TEAM_MEMBER_CONTROL_UNCHANGED');
  const member = control('active');
  // Only the status was sent, so HIGH is the level the member already had; the activity time moves
  // because the new status is ACTIVE.
  expect(member).toMatchObject({ member_status: 'ACTIVE', risk_level: 'HIGH', last_active_at: NOW });
  expect(team.scopedMembers('M1311')).toEqual([member]);
});
