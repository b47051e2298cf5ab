/*
 * Holds the demo network's working records: tasks, announcements, follow-ups and observations.
 * Members and alerts are referred to by the ids in the network data, so a record only makes sense
 * while that id exists there. Since times are offsets and not dates, the records keep the same mix
 * of recent, upcoming and overdue whenever the demo is first started. Only the tasks depend on an
 * argument, the period, because some of their references contain it.
 */
import type { Severity } from '../schema/members.ts';
import type { FollowupType, ObservationType, TaskSource, TaskStatus, TeamAnnouncementRow } from '../schema/records.ts';

// Times in this file are days from the first start: negative ones lie in the past.

export interface DemoTask {
  id: string;
  /**
   * The member whose branch the task belongs to. The owner is that member or someone below:
   * ACT-EAST-001 lies in scope TL1100 and is owned by M1110.
   */
  scope: string;
  owner: string;
  /**
   * The type decides what the reference means. RISK carries an alert number, PEOPLE a member id
   * and GOAL a goal reference with the period inside. Goals of a branch also name its leader, as
   * in GOAL-TL1200, while those of the root do not.
   */
  source: [type: TaskSource, reference: string];
  title: string;
  description: string;
  priority: Severity;
  status: TaskStatus;
  /**
   * Fractions are parts of a day, so a due of 0.6 falls 14.4 hours after the first start. A
   * negative due on an unfinished task makes it overdue from the beginning, as with ACT-NORTH-001
   * at -0.15, or 3.6 hours earlier.
   */
  days: { created: number; due: number };
  /**
   * Present on the COMPLETED tasks and absent from the others. The type does not enforce this, so
   * keep status and note in step.
   */
  completionNote?: string;
}

/**
 * A function because goal and report references include the period and have to match the month the
 * demo is set up in. The remaining content is the same for any period.
 */
export const demoTasks = (period: string): DemoTask[] => [
  {
    id: 'ACT-ROOT-001',
    scope: 'TL1000',
    owner: 'TL1100',
    source: ['GOAL', `GOAL-${period}-ACTIVE_RATE`],
    title: '补齐各分支活跃率缺口',
    description: '按成员建立回访名单，逐一确认未达标原因并补齐各分支的活跃率缺口。',
    priority: 'HIGH',
    status: 'IN_PROGRESS',
    days: { created: -2, due: 2 },
  },
  {
    id: 'ACT-ROOT-002',
    scope: 'TL1000',
    owner: 'TL1300',
    source: ['RISK', 'TA-20260829-001'],
    title: '升级复核华北分支资金异动',
    description: '对华北分支的异常资金变动进行升级复核，并向总团队长提交处理意见。',
    priority: 'HIGH',
    status: 'TODO',
    days: { created: -1.2, due: 0.6 },
  },
  {
    id: 'ACT-ROOT-003',
    scope: 'TL1000',
    owner: 'TL1200',
    source: ['GOAL', `GOAL-${period}-TURNOVER`],
    title: '制定华南重点客户转化冲刺计划',
    description: '梳理华南分支重点客户的成交意向，形成本月转化冲刺安排。',
    priority: 'MEDIUM',
    status: 'TODO',
    days: { created: -1, due: 4 },
  },
  {
    id: 'ACT-ROOT-004',
    scope: 'TL1000',
    owner: 'TL1000',
    source: ['OPERATIONS', `REPORT-${period}`],
    title: '完成月度经营复盘材料',
    description: '汇总各分支的业绩、人员与风险情况，形成月度经营复盘材料。',
    priority: 'LOW',
    status: 'COMPLETED',
    days: { created: -5, due: -0.5 },
    completionNote: '复盘材料已完成并同步给三位区域负责人。',
  },
  {
    id: 'ACT-EAST-001',
    scope: 'TL1100',
    owner: 'M1110',
    source: ['RISK', 'TA-20260829-003'],
    title: '跟进叶知秋实名资料补充',
    description: '联系叶知秋补齐缺失的实名资料，并记录提交进度。',
    priority: 'HIGH',
    status: 'IN_PROGRESS',
    days: { created: -1.5, due: 1.2 },
  },
  {
    id: 'ACT-EAST-002',
    scope: 'TL1100',
    owner: 'M1110',
    source: ['PEOPLE', 'M1130'],
    title: '安排新成员基础业务培训',
    description: '为叶知秋安排竞买流程、客户沟通与风险红线的基础培训。',
    priority: 'MEDIUM',
    status: 'TODO',
    days: { created: -0.8, due: 3 },
  },
  {
    id: 'ACT-EAST-003',
    scope: 'TL1100',
    owner: 'TL1100',
    source: ['DIAGNOSTIC', 'DIAG-TL1100'],
    title: '复盘华东分支客户结构',
    description: '按客户规模与活跃程度复盘华东分支的客户结构。',
    priority: 'LOW',
    status: 'COMPLETED',
    days: { created: -6, due: -1 },
    completionNote: '客户分层已完成，重点客户名单已分配到各组。',
  },
  {
    id: 'ACT-SOUTH-001',
    scope: 'TL1200',
    owner: 'M1210',
    source: ['PEOPLE', 'M1230'],
    title: '完成何思源唤醒回访',
    description: '回访何思源，确认沉默原因和下一步参与计划。',
    priority: 'HIGH',
    status: 'TODO',
    days: { created: -1.1, due: 1 },
  },
  {
    id: 'ACT-SOUTH-002',
    scope: 'TL1200',
    owner: 'TL1200',
    source: ['GOAL', `GOAL-TL1200-${period}-TURNOVER`],
    title: '确认重点客户专场意向',
    description: '逐一确认重点客户参加专场拍卖的意向与预算。',
    priority: 'MEDIUM',
    status: 'IN_PROGRESS',
    days: { created: -2.3, due: 3.5 },
  },
  {
    id: 'ACT-SOUTH-003',
    scope: 'TL1200',
    owner: 'M1210',
    source: ['OPERATIONS', 'TRAINING-SOUTH'],
    title: '组织梁嘉树小组经营数据培训',
    description: '带领梁嘉树小组学习业绩、资金与活跃指标的查看方法。',
    priority: 'LOW',
    status: 'COMPLETED',
    days: { created: -7, due: -1.5 },
    completionNote: '培训已完成，小组成员均能独立查看经营数据。',
  },
  {
    id: 'ACT-NORTH-001',
    scope: 'TL1300',
    owner: 'TL1300',
    source: ['RISK', 'TA-20260829-001'],
    title: '核验赵启航大额流出凭证',
    description: '核对赵启航大额资金流出的用途与凭证是否一致。',
    priority: 'HIGH',
    status: 'IN_PROGRESS',
    days: { created: -1.8, due: -0.15 },
  },
  {
    id: 'ACT-NORTH-002',
    scope: 'TL1300',
    owner: 'M1310',
    source: ['RISK', 'TA-20260829-002'],
    title: '复核孟怀远账户限制',
    description: '收集孟怀远的登录记录与身份材料，复核账户限制是否可以解除。',
    priority: 'HIGH',
    status: 'TODO',
    days: { created: -1.4, due: 0.8 },
  },
  {
    id: 'ACT-NORTH-003',
    scope: 'TL1300',
    owner: 'TL1300',
    source: ['DIAGNOSTIC', 'DIAG-TL1300'],
    title: '分析华北分支资金集中度',
    description: '分析华北分支各组的资金占比，评估集中度风险。',
    priority: 'MEDIUM',
    status: 'COMPLETED',
    days: { created: -8, due: -2 },
    completionNote: '分析已完成，集中度列入每周观察。',
  },
];

/**
 * The audience and the publication time are left out of the type, since they are known only when
 * the demo is set up; `at` gives the offset for the time. Entries run from newest to oldest, with
 * the first two unread. is_read is 0 or 1 rather than a boolean, as in the stored row.
 */
export const DEMO_ANNOUNCEMENTS: (Omit<TeamAnnouncementRow, 'audience_root_id' | 'published_at'> & { at: number })[] = [
  {
    announcement_no: 'ANN-001',
    category: 'CAMPAIGN',
    priority: 'PINNED',
    title: '九月精品拍卖季团队行动安排',
    summary: '请各分支在本周内完成重点客户分层与专场意向回访，区域负责人于周五前反馈进度。',
    published_by: '运营中心',
    is_read: 0,
    at: -0.15,
  },
  {
    announcement_no: 'ANN-002',
    category: 'POLICY',
    priority: 'NORMAL',
    title: '团队资金异常复核口径更新',
    summary: '大额流出、重复冻结和跨区域登录须按最新复核清单留存凭证。团队长仅可查看处理状态。',
    published_by: '风险合规部',
    is_read: 0,
    at: -1.1,
  },
  {
    announcement_no: 'ANN-003',
    category: 'TRAINING',
    priority: 'NORMAL',
    title: '新成员业务训练营开放报名',
    summary: '课程包括拍卖流程、客户沟通、风险红线和系统操作，加入 30 天内的成员可优先报名。',
    published_by: '培训中心',
    is_read: 1,
    at: -2.2,
  },
  {
    announcement_no: 'ANN-004',
    category: 'NOTICE',
    priority: 'NORMAL',
    title: '本月团队结算日历',
    summary: '月末结算试算将于本月最后一个工作日 18:00 进行，最终结果以平台日结单为准。',
    published_by: '结算中心',
    is_read: 1,
    at: -3.4,
  },
];

/**
 * The part that follow-ups and observations share. The type parameter limits each kind to its own
 * set of types, so an observation type cannot end up on a follow-up.
 */
interface DemoCare<Type> {
  no: string;
  /**
   * Decides the branch. The number is no guide to it: FUP-ROOT-001 belongs to scope TL1300.
   */
  scope: string;
  member: string;
  /**
   * Need not be the member's direct parent, and can be the member itself. M1110 looks after M1130,
   * whose parent is TL1100, and TL1300 owns the observation about TL1300.
   */
  owner: string;
  type: Type;
  objective: string;
  note: string;
}

export interface DemoFollowup extends DemoCare<FollowupType> {
  /**
   * A scheduled time in the past without a completion is an overdue follow-up: FUP-ROOT-001 at
   * -0.2 was due 4.8 hours before the first start.
   */
  days: { created: number; scheduled: number };
  /**
   * There is no separate status, so the presence of this object is what marks a follow-up as done.
   * Both numbers count from the first start, not from each other: at -1.15 and next 6 lie 7.15
   * days apart.
   */
  completed?: { at: number; next: number; result: string };
}

/**
 * Four open entries, one of them overdue, come before three completed ones. Each completed entry
 * was finished shortly after its scheduled time, such as -1.15 against -1.2, so keep created,
 * scheduled and at in rising order.
 */
export const DEMO_FOLLOWUPS: DemoFollowup[] = [
  {
    no: 'FUP-ROOT-001',
    scope: 'TL1300',
    member: 'M1320',
    owner: 'TL1300',
    type: 'RISK_REVIEW',
    objective: '核实大额流出用途与凭证',
    note: '请成员说明资金用途并提供对应凭证。',
    days: { created: -2, scheduled: -0.2 },
  },
  {
    no: 'FUP-EAST-001',
    scope: 'TL1100',
    member: 'M1130',
    owner: 'M1110',
    type: 'KYC',
    objective: '确认实名资料补充进度',
    note: '核对缺失字段，协助成员完成提交。',
    days: { created: -1.5, scheduled: 0.5 },
  },
  {
    no: 'FUP-SOUTH-001',
    scope: 'TL1200',
    member: 'M1230',
    owner: 'M1210',
    type: 'REACTIVATION',
    objective: '回访沉默成员',
    note: '了解近期未参与的原因，约定下一步安排。',
    days: { created: -1.1, scheduled: 1.1 },
  },
  {
    no: 'FUP-NORTH-001',
    scope: 'TL1300',
    member: 'M1311',
    owner: 'M1310',
    type: 'RISK_REVIEW',
    objective: '收集账户限制复核材料',
    note: '整理登录记录与身份材料，提交风险复核。',
    days: { created: -1.4, scheduled: 0.25 },
  },
  {
    no: 'FUP-EAST-002',
    scope: 'TL1100',
    member: 'M1111',
    owner: 'M1110',
    type: 'TRAINING',
    objective: '新成员首月经营复盘',
    note: '回顾首月的成交与学习情况。',
    days: { created: -3, scheduled: -1.2 },
    completed: { at: -1.15, next: 6, result: '成员已掌握基础流程，下一阶段重点提升客户沟通。' },
  },
  {
    no: 'FUP-SOUTH-002',
    scope: 'TL1200',
    member: 'M1210',
    owner: 'TL1200',
    type: 'BUSINESS',
    objective: '复盘小组重点客户转化',
    note: '逐一核对重点客户的意向与跟进节奏。',
    days: { created: -5, scheduled: -2.3 },
    completed: { at: -2.2, next: 4, result: '已确定三位重点客户的专场参与安排。' },
  },
  {
    no: 'FUP-NORTH-002',
    scope: 'TL1300',
    member: 'M1310',
    owner: 'TL1300',
    type: 'CARE',
    objective: '沟通组长工作负荷',
    note: '了解带组与风险复核并行的压力。',
    days: { created: -6, scheduled: -3.1 },
    completed: { at: -3, next: 7, result: '已调整组内分工，下周再次确认效果。' },
  },
];

export interface DemoObservation extends DemoCare<ObservationType> {
  /**
   * The review is the day the observation is to be looked at again, and it comes after created.
   */
  days: { created: number; review: number };
  /**
   * As with follow-ups, its presence alone tells a closed observation from an open one.
   */
  resolved?: { at: number; conclusion: string };
}

/**
 * The two open entries have their review ahead of the first start. The resolved one was due at -4
 * and closed at -3.5, half a day later.
 */
export const DEMO_OBSERVATIONS: DemoObservation[] = [
  {
    no: 'FOBS-NORTH-001',
    scope: 'TL1300',
    member: 'M1320',
    owner: 'TL1300',
    type: 'FLOW',
    objective: '核对大额流出的用途、凭证与节奏',
    note: '持续记录每日流出金额，发现异常及时提交风险复核。',
    days: { created: -2, review: 0.7 },
  },
  {
    no: 'FOBS-EAST-001',
    scope: 'TL1100',
    member: 'M1130',
    owner: 'TL1100',
    type: 'FREEZE',
    objective: '观察资料补充期间的冻结占比与可用资金',
    note: '仅作只读观察，不调整成员资金。',
    days: { created: -1.4, review: 2.2 },
  },
  {
    no: 'FOBS-ROOT-001',
    scope: 'TL1000',
    member: 'TL1300',
    owner: 'TL1300',
    type: 'CONCENTRATION',
    objective: '观察华北分支的资金集中度',
    note: '按周比较各组资金在分支中的占比。',
    days: { created: -8, review: -4 },
    resolved: { at: -3.5, conclusion: '资金来源与业务规模相符，转入常规经营观察。' },
  },
];
