/*
 * Sorts a team member into one of five segments and words the reason and the advised action.
 * `talentOf` asks about the member's standing first and turns to the figures only when standing
 * yields nothing. The facts arrive ready-made, with the comparison against `coreThreshold` already
 * done by the caller.
 */
import { signed } from '../figures.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import { hasActiveStatus } from '../scope.ts';
import type { Volumes } from '../volumes.ts';

export const TALENT_SEGMENTS = ['CORE', 'GROWTH', 'STABLE', 'REACTIVATE', 'ATTENTION'] as const;
export type TalentSegment = (typeof TALENT_SEGMENTS)[number];

const CORE_SHARE = 0.3;
const GROWTH_MOMENTUM = 2;
const NEWCOMER_DAYS = 180;

interface Talent {
  talent_segment: TalentSegment;
  talent_reason: string;
  talent_action: string;
}

interface TalentFacts {
  /** Reaches the scope's `coreThreshold`. */
  isTopContributor: boolean;
  isScopeHead: boolean;
  leadsOthers: boolean;
  momentum: number;
  joinedDays: number;
}

/** The 30-day turnover that puts a member in good standing into the top 30 %; out of reach when there is none. */
export function coreThreshold(members: TeamMemberRow[], recent: Volumes): number {
  const turnovers = members
    .filter((member) => hasActiveStatus(member) && member.kyc_status === 'VERIFIED' && member.risk_level !== 'HIGH')
    .map((member) => recent.own(member).turnover)
    .sort((a, b) => b - a);
  // The list runs from high to low, so the index points at the last member inside the share: 10
  // turnovers give ceil(3) - 1 = 2, the third highest, and 4 give ceil(1.2) - 1 = 1. An empty list
  // gives index -1, hence the fallback.
  return turnovers[Math.ceil(CORE_SHARE * turnovers.length) - 1] ?? Number.POSITIVE_INFINITY;
}

const talent = (segment: TalentSegment, reason: string, action: string): Talent => ({
  talent_segment: segment,
  talent_reason: reason,
  talent_action: action,
});

/** The segment of a member whose standing needs care before their figures matter. */
function talentByStanding(member: TeamMemberRow): Talent | undefined {
  const checkRiskFirst = '先核对风险提醒与账户状态，再决定后续经营跟进。';
  // The first match wins, so an unverified member of high risk lands in ATTENTION, not in
  // REACTIVATE.
  if (member.member_status === 'SUSPENDED') {
    return talent('ATTENTION', '账户状态已限制，需要优先完成风险复核', checkRiskFirst);
  }
  if (member.risk_level === 'HIGH') {
    return talent('ATTENTION', '成员风险等级较高，需要持续关注资金与账户状态', checkRiskFirst);
  }
  if (member.kyc_status !== 'VERIFIED') {
    return talent('REACTIVATE', '实名资料尚未完整', '由直属负责人跟进资料补充并记录进度。');
  }
  if (!hasActiveStatus(member)) {
    return talent('REACTIVATE', '成员近期活跃状态需要恢复', '安排回访，确认沉默原因和下一步参与计划。');
  }
  return undefined;
}

function talentByFigures(facts: TalentFacts): Talent {
  if (facts.isTopContributor) {
    const action = facts.leadsOthers
      ? '建议作为分支带教与重点客户经营骨干持续培养。'
      : '建议维护核心客户关系并观察带队潜力。';
    return talent('CORE', '近 30 日交易贡献处于当前网体前 30%', action);
  }
  // Tested after the contribution, so a head who is also a top contributor counts as CORE.
  if (facts.isScopeHead) {
    return talent(
      'STABLE',
      '当前网体负责人，重点观察整体带队与分支经营表现',
      '建议结合分支健康度和目标完成度持续复盘带队质量。',
    );
  }
  const coach = '建议配置阶段目标、训练计划和固定复盘节奏。';
  // Momentum goes before seniority: a newcomer at exactly 2 % gets the momentum reason.
  if (facts.momentum >= GROWTH_MOMENTUM) return talent('GROWTH', `近 15 日交易动能提升 ${facts.momentum}%`, coach);
  if (facts.joinedDays <= NEWCOMER_DAYS) {
    return talent('GROWTH', `加入团队 ${facts.joinedDays} 天，仍处于成长观察期`, coach);
  }
  // Momentum is below 2 here and may be negative, which is why it is shown with its sign.
  const reason = `近 15 日动能 ${signed(facts.momentum)}%，当前经营表现稳定`;
  return talent('STABLE', reason, '建议保持经营节奏，并通过客户结构优化寻找增量。');
}

export function talentOf(member: TeamMemberRow, facts: TalentFacts): Talent {
  return talentByStanding(member) ?? talentByFigures(facts);
}
