/*
 * Scores the health of a scope and of its direct branches and turns the findings into
 * recommendations. For a head member, groupFacts narrows the volumes and alerts to the head's
 * branch and condenses them into one facts object. The weighted dimensions and the concern rules
 * read nothing but that object, and diagnoseScope joins both into a single result. diagnosticsView
 * runs this same path for the scope head and then for its children, so their scores can be
 * compared.
 */
import { ascending, countBy, descending, pick, sorted } from '../../../shared/lists.ts';
import { sumOf } from '../../domain/money.ts';
import { limitedScore, momentum, percentage, signed } from '../figures.ts';
import { isUnresolved } from '../records/alerts.ts';
import type { Severity, TeamMemberRow } from '../schema/members.ts';
import type { TeamAlertRow } from '../schema/records.ts';
import { hasActiveStatus, type Scope } from '../scope.ts';
import type { Volumes } from '../volumes.ts';
import { totalBalance } from './profiles.ts';

/**
 * Alerts and daily rows are matched to the group by member id, so rows of members outside it never
 * reach the counts. The result mixes plain numbers with two functions, membersAt and alertsOf,
 * which count afresh on each call for the severity asked for.
 */
function groupFacts(group: TeamMemberRow[], recent: Volumes, alerts: TeamAlertRow[]) {
  const ids = new Set(group.map((member) => member.member_id));
  const inGroup = ({ member_id }: { member_id: string }) => ids.has(member_id);
  const openAlerts = alerts.filter(inGroup).filter(isUnresolved);
  // Days on which nobody in the group has a row are dropped, so momentum is worked out from days
  // with figures and not from zeros. The days stay in the order of the recent.days map.
  const days = [...recent.days.values()].map((rows) => rows.filter(inGroup)).filter((rows) => rows.length > 0);
  const active = countBy(group, hasActiveStatus);
  const verified = countBy(group, (member) => member.kyc_status === 'VERIFIED');
  return {
    size: group.length,
    active,
    activeRate: percentage(active, group.length),
    verified,
    verifiedRate: percentage(verified, group.length),
    frozenRate: percentage(
      sumOf(group, (member) => member.frozen_balance),
      sumOf(group, totalBalance),
    ),
    membersAt: (level: Severity) => countBy(group, (member) => member.risk_level === level),
    openAlerts: openAlerts.length,
    // Counts within the unresolved alerts alone, so resolving an alert raises the risk score
    // again.
    alertsOf: (severity: Severity) => countBy(openAlerts, (alert) => alert.severity === severity),
    momentum: momentum(days.map((rows) => sumOf(rows, (row) => row.turnover))),
  };
}

type GroupFacts = ReturnType<typeof groupFacts>;

/**
 * One aspect of the score. A new dimension needs its key added here and an entry in DIMENSIONS;
 * the scoring loop then picks it up by itself.
 */
interface Dimension {
  key: 'activity' | 'verification' | 'fund_safety' | 'risk_control' | 'momentum';
  name: string;
  /** In percent of the overall score. */
  weight: number;
  /**
   * The raw value may fall below 0 or rise above 100, so callers must pass it through
   * limitedScore, as diagnoseScope does.
   */
  score(facts: GroupFacts): number;
  evidence(facts: GroupFacts): string;
}

/**
 * The weights add up to 100 (25 + 20 + 20 + 25 + 10), and diagnoseScope divides by 100. Raise one
 * weight and another has to drop by as much, or the overall score is no longer a weighted average.
 */
const DIMENSIONS: Dimension[] = [
  {
    key: 'activity',
    name: '成员活跃',
    weight: 25,
    score: ({ activeRate }) => activeRate,
    evidence: ({ active, size }) => `${active}/${size} 位成员状态正常`,
  },
  {
    key: 'verification',
    name: '实名完整',
    weight: 20,
    score: ({ verifiedRate }) => verifiedRate,
    evidence: ({ verified, size }) => `${verified}/${size} 位成员已实名`,
  },
  {
    key: 'fund_safety',
    name: '资金稳健',
    weight: 20,
    // With a frozen rate of 10, one HIGH and two MEDIUM members, this gives 100 - 8 - 12 - 8 = 72.
    score: ({ frozenRate, membersAt }) => 100 - 0.8 * frozenRate - 12 * membersAt('HIGH') - 4 * membersAt('MEDIUM'),
    evidence: ({ frozenRate, membersAt }) => `冻结率 ${frozenRate}% · ${membersAt('HIGH')} 位高风险成员`,
  },
  {
    key: 'risk_control',
    name: '风险控制',
    weight: 25,
    // One HIGH, two MEDIUM and three LOW alerts give 100 - 18 - 14 - 6 = 62. The evidence beneath
    // shows the unresolved total without regard to severity.
    score: ({ alertsOf }) => 100 - 18 * alertsOf('HIGH') - 7 * alertsOf('MEDIUM') - 2 * alertsOf('LOW'),
    evidence: ({ openAlerts }) => `${openAlerts} 项待处理提醒`,
  },
  {
    key: 'momentum',
    name: '业绩动能',
    weight: 10,
    // Flat momentum earns 70 and not full marks: growth of 20 reaches 100, while a drop of 10
    // gives 55.
    score: (facts) => 70 + 1.5 * facts.momentum,
    evidence: (facts) => `近 15 日环比 ${signed(facts.momentum)}%`,
  },
];

/**
 * Must stay ordered from the highest bound down, because the lookup takes the first entry whose
 * bound the score reaches. With 70 in front, a score of 95 would be graded C.
 */
const GRADES = [
  { from: 90, grade: 'A', label: '健康' },
  { from: 80, grade: 'B', label: '稳健' },
  { from: 70, grade: 'C', label: '关注' },
] as const;
const LOWEST_GRADE = { grade: 'D', label: '优先改善' } as const;

interface Recommendation {
  priority: Severity;
  category: string;
  title: string;
  evidence: string;
  action: string;
}

/**
 * Stands in when no rule is met, so that a diagnosis has at least one recommendation to show.
 */
const ALL_IS_WELL: Recommendation = {
  priority: 'LOW',
  category: '经营',
  title: '当前结构运行平稳',
  evidence: '成员、资金、实名和风险指标均未命中重点关注规则。',
  action: '建议保持现有节奏，并持续观察分支贡献和资金集中度。',
};

/**
 * Checks the facts against fixed rules, independently of the dimension scores. The order of the
 * rules is the order of the result, and the first hit becomes a branch's top issue, so the HIGH
 * rule has to stay in front.
 */
function concernsOf(facts: GroupFacts): Recommendation[] {
  const highAlerts = facts.alertsOf('HIGH');
  // A rule that is not met leaves false in its place. The bounds differ: a frozen rate of exactly
  // 15 counts as a concern, but momentum of exactly -5 does not.
  const concerns: (Recommendation | false)[] = [
    highAlerts > 0 && {
      priority: 'HIGH',
      category: '风险',
      title: `优先复核 ${highAlerts} 项高风险提醒`,
      evidence: `当前网体存在 ${highAlerts} 项高风险待办，涉及资金或账户安全。`,
      action: '建议先核对成员身份、资金凭证与账户登录记录，再按流程跟进。',
    },
    facts.verified < facts.size && {
      priority: 'MEDIUM',
      category: '人员',
      title: `完善 ${facts.size - facts.verified} 位成员实名资料`,
      evidence: `实名完整率为 ${facts.verifiedRate}%。`,
      action: '建议由直属负责人逐一确认缺失字段，并记录补充进度。',
    },
    facts.active < facts.size && {
      priority: 'MEDIUM',
      category: '活跃',
      title: `跟进 ${facts.size - facts.active} 位非正常活跃成员`,
      evidence: `当前活跃率为 ${facts.activeRate}%。`,
      action: '建议按待完善、待唤醒和已限制三类分别制定回访动作。',
    },
    facts.frozenRate >= 15 && {
      priority: 'MEDIUM',
      category: '资金',
      title: '关注网体冻结资金占比',
      evidence: `当前冻结率为 ${facts.frozenRate}%，高于诊断关注线 15%。`,
      action: '建议核对冻结对应的活动委托、审核事项和预计释放时间。',
    },
    facts.momentum < -5 && {
      priority: 'MEDIUM',
      category: '业绩',
      title: '近期交易动能回落',
      evidence: `近 15 日交易额较前 15 日变化 ${facts.momentum}%。`,
      action: '建议结合重点客户回访和分支订单结构分析回落原因。',
    },
  ];
  // The explicit comparison lets TypeScript infer that false is gone from the element type, which
  // filter(Boolean) would not do.
  return concerns.filter((concern) => concern !== false);
}

function diagnoseScope(head: TeamMemberRow, facts: GroupFacts) {
  const scoreOf = (dimension: Dimension) => limitedScore(dimension.score(facts));
  // Dimensions are limited one by one before weighting, so a strongly negative raw score does not
  // enter the sum as it is. Scores of 80, 50, 90, 100 and 70 give (2000 + 1000 + 1800 + 2500 +
  // 700) / 100 = 80, which just reaches grade B.
  const score = limitedScore(sumOf(DIMENSIONS, (dimension) => dimension.weight * scoreOf(dimension)) / 100);
  const { grade, label } = GRADES.find(({ from }) => score >= from) ?? LOWEST_GRADE;
  const concerns = concernsOf(facts);
  // The default applies when there are no concerns. The concerns list itself stays empty, so
  // attention_count is then 0 although one recommendation is shown.
  const [first = ALL_IS_WELL, ...others] = concerns;
  // The tuple type records that there is a first element, which lets diagnosticsView read
  // recommendations[0].title without a check.
  const recommendations: [Recommendation, ...Recommendation[]] = [first, ...others];
  return {
    ...pick(head, 'member_id', 'member_name', 'region', 'city'),
    member_count: facts.size,
    score,
    grade,
    grade_label: label,
    momentum_growth: facts.momentum,
    open_alert_count: facts.openAlerts,
    attention_count: concerns.length,
    dimensions: DIMENSIONS.map((dimension) => ({
      key: dimension.key,
      name: dimension.name,
      score: scoreOf(dimension),
      evidence: dimension.evidence(facts),
    })),
    recommendations,
  };
}

type ScopeDiagnostic = ReturnType<typeof diagnoseScope>;
type BranchDiagnostic = ScopeDiagnostic & { top_issue: string };

/** The health of a scope, and of each of its direct branches with the weakest first. */
export function diagnosticsView(scope: Scope, recent: Volumes, alerts: TeamAlertRow[]) {
  const diagnose = (head: TeamMemberRow) => diagnoseScope(head, groupFacts(scope.branch(head), recent, alerts));
  const overall = diagnose(scope.head);
  const branches = scope
    .children(scope.head)
    .map(diagnose)
    .map((branch): BranchDiagnostic => ({ ...branch, top_issue: branch.recommendations[0].title }));
  // Among branches with equal scores the larger one comes first. The recommendations beside them
  // are those of the overall scope, repeated from its diagnosis.
  return {
    overall,
    branches: sorted(
      branches,
      ascending((branch) => branch.score),
      descending((branch) => branch.member_count),
    ),
    recommendations: overall.recommendations,
  };
}
