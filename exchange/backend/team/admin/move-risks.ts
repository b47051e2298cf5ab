/*
 * Decides what speaks against moving a member's branch under another parent and words it for the
 * administrator. blockingRisks finds the reasons that forbid a move; gradedRisks weighs one that
 * is allowed, using its size, open responsibilities, shape and money. The rule functions list
 * candidates with a condition, and raised keeps those that apply, in the order listed.
 * moveGuidance turns the same move into a checklist. Nothing here reads or writes the database.
 */
import { centsOf, signed } from '../figures.ts';
import type { Severity } from '../schema/members.ts';
import { depthOf } from '../scope.ts';
import type { Move, MoveDependencies } from './move.ts';

/**
 * Depth counts the levels below the root, which itself is 0, and exactly 6 is still allowed. The
 * number is also written out in the text of NETWORK_TOO_DEEP, so the two have to change together.
 */
const MAX_DEPTH = 6;
const COMFORTABLE_DEPTH = 4;
const COMFORTABLE_WIDTH = 6;

/**
 * The code is what callers can compare; the same code may appear with different severities, as
 * PAYOUT_IMPACT does. The other texts are for display.
 */
export interface MoveRisk {
  severity: 'BLOCK' | Severity;
  code: string;
  title: string;
  message: string;
  suggestion: string;
  blocking: boolean;
}

/** How a move would change this month's payout of the whole network. */
export interface PayoutImpact {
  period_label: string;
  before_payout: string;
  after_payout: string;
  payout_delta: string;
  before_ratio: string;
  after_ratio: string;
  changed_member_count: number;
}

/** A risk with the condition under which it is raised. */
type RiskRule = Omit<MoveRisk, 'blocking'> & { when: boolean };

/**
 * Drops the condition from the result and derives blocking from the severity, so the two cannot
 * contradict each other.
 */
function raised(rules: RiskRule[]): MoveRisk[] {
  return rules.flatMap(({ when, ...risk }) => (when ? [{ ...risk, blocking: risk.severity === 'BLOCK' }] : []));
}

/**
 * The rules are independent and several may apply at once: a member placed under itself is
 * reported as its own parent and also as a cycle, since the subtree includes the member. Members
 * are compared by reference, so all of them must come from the same tree.
 */
export function blockingRisks({ network, member, oldParent, newParent, root, subtree, depthAfter }: Move): MoveRisk[] {
  return raised([
    {
      when: !oldParent,
      severity: 'BLOCK',
      code: 'ROOT_MOVE_BLOCKED',
      title: '根网体不能直接迁移',
      message: '根团队长承载分账方案、权限和全局口径，不能作为普通分支改挂上级。',
      suggestion: '如需合并根网体，请先完成独立的数据迁移、方案归档与双人复核流程。',
    },
    {
      when: newParent === member,
      severity: 'BLOCK',
      code: 'SELF_PARENT_BLOCKED',
      title: '不能把成员设为自己的上级',
      message: '成员与直属上级不能是同一节点。',
      suggestion: '请选择当前网体内、不属于该成员下级链路的负责人。',
    },
    {
      when: subtree.includes(newParent),
      severity: 'BLOCK',
      code: 'NETWORK_CYCLE_BLOCKED',
      title: '调整会形成组织循环',
      message: `${newParent.member_name}位于${member.member_name}的下级网体中，改挂后组织将无法递归计算。`,
      suggestion: '请改选该成员当前下级链路以外的负责人。',
    },
    {
      when: newParent === oldParent,
      severity: 'BLOCK',
      code: 'NETWORK_UNCHANGED',
      title: '上下级关系没有变化',
      message: `${newParent.member_name}已经是当前直属上级。`,
      suggestion: '若需要调整经营方式，请使用成员管控、目标或分账方案功能。',
    },
    {
      when: network.resolveRoot(newParent) !== root,
      severity: 'BLOCK',
      code: 'CROSS_ROOT_MOVE_BLOCKED',
      title: '暂不允许跨根网体直接迁移',
      message: '跨根网体会同时改变分账方案、负责人权限、目标口径和历史责任链。',
      suggestion: '先导出双方网体报告并建立专项迁移审批；当前向导仅执行同一根网体内调整。',
    },
    {
      when: depthAfter > MAX_DEPTH,
      severity: 'BLOCK',
      code: 'NETWORK_TOO_DEEP',
      title: '调整后的网体层级过深',
      message: `预计网体深度将达到 ${depthAfter} 层，超过系统允许的 6 层安全边界。`,
      suggestion: '选择更靠近根网体的负责人，或先拆分中间管理层。',
    },
  ]);
}

/**
 * The size includes the moved member, so a branch of 3 is described as having 2 members below. One
 * or two members raise nothing, and 5 or more replace the medium entry by the high one.
 */
function sizeRules({ subtree: { length: size } }: Move): RiskRule[] {
  return [
    {
      when: size >= 5,
      severity: 'HIGH',
      code: 'LARGE_SUBTREE',
      title: '本次会迁移较大分支',
      message: `共有 ${size} 位成员将随组织关系一起调整。`,
      suggestion: '先通知原负责人和新负责人，并在低峰期执行后核对人员总数。',
    },
    {
      when: size >= 3 && size < 5,
      severity: 'MEDIUM',
      code: 'MULTI_MEMBER_SUBTREE',
      title: '多位成员会随分支迁移',
      message: `该节点包含 ${size - 1} 位下级，不能只移动负责人本人。`,
      suggestion: '确认下级成员均应跟随，并在执行后复核组织树。',
    },
  ];
}

/**
 * Open and high alerts are alternatives: as soon as one high alert exists, the medium entry is
 * left out, even if other alerts are open. The entries for reassignment and leader access are
 * added regardless of that.
 */
function responsibilityRules(dependency: MoveDependencies): RiskRule[] {
  const { open_alert_count: openAlerts, high_alert_count: highAlerts } = dependency;
  const { active_identity_count: identities, active_session_count: sessions } = dependency;
  return [
    {
      when: highAlerts > 0,
      severity: 'HIGH',
      code: 'OPEN_HIGH_RISK',
      title: '分支存在未解决的高风险事项',
      message: `${highAlerts} 项高风险仍未闭环，调整后责任人会发生变化。`,
      suggestion: '优先解决高风险；如必须调整，请在新负责人处重新确认责任。',
    },
    {
      when: highAlerts === 0 && openAlerts > 0,
      severity: 'MEDIUM',
      code: 'OPEN_RISK',
      title: '分支存在待处理风险',
      message: `${openAlerts} 项风险会跟随成员进入新管理链路。`,
      suggestion: '执行后由新负责人逐项确认风险状态与处理计划。',
    },
    {
      when: dependency.reassignment_count > 0,
      severity: 'MEDIUM',
      code: 'RESPONSIBILITY_REASSIGNMENT',
      title: '未完成事项需要重新归属',
      message: `${dependency.reassignment_count} 项行动、跟进或资金观察仍在处理中，系统会将其可见范围迁到该分支。`,
      suggestion: '执行后由新负责人检查责任人、截止时间和处理记录。',
    },
    {
      when: identities > 0,
      severity: 'HIGH',
      code: 'LEADER_ACCESS_IMPACT',
      title: '涉及团队长访问身份',
      message: `${identities} 个团队长身份和 ${sessions} 个活动会话位于迁移分支内。`,
      suggestion: '提前通知相关团队长；系统会把活动会话查看范围重置到本人网体。',
    },
  ];
}

function shapeRules({ network, member, newParent, root, newLevel, depthBefore, depthAfter }: Move): RiskRule[] {
  // The depth that the bottom of the moved branch reaches, counted from the root. In the chain R
  // to E, moving C under A puts C at 2 with two levels below it, which gives 4 and is not yet too
  // much.
  const branchBottom = newLevel + depthOf(network, member) - root.network_level;
  // The tree still shows the state before the move. The member is not among these children,
  // because a move to the present parent has been blocked already, so one is added.
  const widthAfter = network.children(newParent).length + 1;
  // The second half of the depth condition catches a branch that lands at level 5 in a network
  // already that deep, where the overall depth does not grow. A growth from 2 to 3 levels is
  // MEDIUM; anything that ends above 4 is HIGH.
  return [
    {
      when: depthAfter > depthBefore || branchBottom > COMFORTABLE_DEPTH,
      severity: depthAfter > COMFORTABLE_DEPTH ? 'HIGH' : 'MEDIUM',
      code: 'DEPTH_INCREASE',
      title: '组织管理深度增加',
      message: `当前深度 ${depthBefore} 层，调整后预计 ${depthAfter} 层。`,
      suggestion: '确认新增层级仍有清晰负责人，并观察有效线和人均产能变化。',
    },
    {
      when: widthAfter > COMFORTABLE_WIDTH,
      severity: 'MEDIUM',
      code: 'MANAGEMENT_WIDTH',
      title: '新上级管理宽度偏高',
      message: `${newParent.member_name}调整后将直接管理 ${widthAfter} 条分支。`,
      suggestion: '建议配置协同组长，避免直属线过多导致跟进覆盖下降。',
    },
  ];
}

/**
 * Frozen or pending funds give a LOW entry whatever their amount. The two payout entries exclude
 * each other: from 8% up to but not including 20% is MEDIUM, from 20% HIGH.
 */
function moneyRules({ frozen_funds, pending_settlement }: MoveDependencies, impact: PayoutImpact): RiskRule[] {
  const before = centsOf(impact.before_payout);
  // Works on cents and on the absolute difference, so a loss weighs as much as a gain. A change of
  // 1,200.00 on 6,000.00 gives 120000 * 100 / 600000 = 20. If nothing was paid before, there is no
  // ratio and the result stays 0.
  const changePercent = before ? (Math.abs(centsOf(impact.payout_delta)) * 100) / before : 0;
  const payoutMessage = `完整奖励预计变化 ${signed(impact.payout_delta)} 元，影响 ${impact.changed_member_count} 位成员。`;
  return [
    {
      when: centsOf(frozen_funds) > 0 || centsOf(pending_settlement) > 0,
      severity: 'LOW',
      code: 'FUNDS_READ_ONLY',
      title: '分支存在冻结或待结算资金',
      message: `冻结资金 ${frozen_funds} 元，待结算 ${pending_settlement} 元；组织调整不会改写资金账本。`,
      suggestion: '调整前后分别核对资金汇总，确认只改变归属口径。',
    },
    {
      when: changePercent >= 20,
      severity: 'HIGH',
      code: 'PAYOUT_IMPACT',
      title: '预计分账变化较大',
      message: payoutMessage,
      suggestion: '先导出分账明细并通知受影响负责人，必要时选择下个结算周期生效。',
    },
    {
      when: changePercent >= 8 && changePercent < 20,
      severity: 'MEDIUM',
      code: 'PAYOUT_IMPACT',
      title: '预计分账会发生变化',
      message: payoutMessage,
      suggestion: '执行前核对级差来源，执行后重新进行本期分账试算。',
    },
  ];
}

/**
 * Stands in when no rule applies, so the list shown to the administrator is not empty. It skips
 * raised and therefore sets blocking itself.
 */
const STRUCTURE_STABLE: MoveRisk = {
  severity: 'LOW',
  code: 'STRUCTURE_STABLE',
  title: '未发现明显结构风险',
  message: '本次为同根网体内的小范围调整，层级、责任和分账影响可控。',
  suggestion: '填写调整依据后执行，并由新负责人完成组织确认。',
  blocking: false,
};

/** The risks of a move that nothing blocks; there is always at least one entry. */
export function gradedRisks(move: Move, dependency: MoveDependencies, impact: PayoutImpact): MoveRisk[] {
  // Expects a move that has passed blockingRisks, because the width count and the payout impact
  // rely on it. The order of the groups is the order of the list; it is not sorted by severity.
  const risks = raised([
    ...sizeRules(move),
    ...responsibilityRules(dependency),
    ...shapeRules(move),
    ...moneyRules(dependency, impact),
  ]);
  return risks.length > 0 ? risks : [STRUCTURE_STABLE];
}

interface GuidanceStep {
  step: number;
  title: string;
  description: string;
  status: 'READY' | 'ATTENTION' | 'PENDING' | 'BLOCKED';
}

/** The administrator's checklist. Only a move that can be executed has a payout impact. */
export function moveGuidance(move: Move, dependency: MoveDependencies, impact: PayoutImpact | null): GuidanceStep[] {
  // A null impact stands for a blocked move and drives three of the steps: the first and the
  // fourth become BLOCKED, the payout step ATTENTION. The second depends only on the dependencies,
  // and the last is PENDING in either case.
  const steps: Omit<GuidanceStep, 'step'>[] = [
    {
      title: '确认组织范围',
      description: `核对 ${move.member.member_name} 及其 ${move.subtree.length - 1} 位下级是否应整体迁移。`,
      status: impact ? 'READY' : 'BLOCKED',
    },
    {
      title: '处理风险与责任',
      description: dependency.reassignment_count
        ? `复核 ${dependency.reassignment_count} 项未完成事项及 ${dependency.open_alert_count} 项风险。`
        : '当前没有需要迁移的未完成责任事项。',
      status: dependency.high_alert_count ? 'ATTENTION' : 'READY',
    },
    {
      title: '核对分账影响',
      description: impact
        ? `本期完整奖励变化 ${signed(impact.payout_delta)} 元，影响 ${impact.changed_member_count} 人。`
        : '当前方案不执行分账影响计算。',
      status: impact ? 'READY' : 'ATTENTION',
    },
    {
      title: '填写依据并确认执行',
      description: '执行会更新组织层级、迁移未完成事项范围，并写入不可覆盖的管理审计。',
      status: impact ? 'PENDING' : 'BLOCKED',
    },
    {
      title: '调整后复核',
      description: '由新负责人确认人员、风险、任务和分账试算，建议观察 7 天经营指标。',
      status: 'PENDING',
    },
  ];
  // Numbers follow from the position, starting at 1, so inserting a step renumbers those after it
  // and shifts the index by which callers find them.
  return steps.map((step, index) => ({ step: index + 1, ...step }));
}
