/** The console's vocabulary. Where a table fills a select, its order is the order of the options. */

export const viewTitles = {
  overview: '综合总览',
  network: '组织网体',
  members: '成员档案',
  funds: '资金中心',
  performance: '业绩分析',
  metrics: '经营指标',
  dividends: '分账中心',
  diagnostics: '经营诊断',
  actions: '行动中心',
  information: '信息中心',
  risks: '风险中心',
  security: '安全与权限',
};

/**
 * Derived from the table, which `isViewKey` also tests at run time: `switchView` ignores a view
 * that has no title here.
 */
export type ViewKey = keyof typeof viewTitles;

/**
 * The header counts all of these but ACTIVE as pending, from its own list of codes in
 * `frame/identity.ts`.
 */
export const statusLabels = { ACTIVE: '正常', PENDING: '待完善', DORMANT: '待唤醒', SUSPENDED: '已限制' };

export const riskLabels = { LOW: '正常', MEDIUM: '需关注', HIGH: '高风险' };

export const riskStatusLabels = { OPEN: '待研判', ACKNOWLEDGED: '已知悉', RESOLVED: '已解决' };

/**
 * PENDING also occurs among the member statuses with another wording, so the two tables are not
 * interchangeable.
 */
export const kycLabels = { VERIFIED: '已实名', PENDING: '待实名', REJECTED: '已驳回' };

export const alertTypeLabels = {
  FUND: '资金异动',
  ACCOUNT: '账户安全',
  KYC: '实名资料',
  ACTIVITY: '成员活跃',
  CONCENTRATION: '集中度',
};

export const goalLabels = {
  TURNOVER: '团队交易额',
  COMMISSION: '佣金贡献',
  NEW_MEMBER: '新增成员',
  ACTIVE_RATE: '成员活跃率',
};

/**
 * REACTIVATE reads the same as DORMANT among the member statuses, though the codes differ; compare
 * codes, not labels.
 */
export const talentSegmentLabels = {
  CORE: '核心骨干',
  GROWTH: '成长潜力',
  STABLE: '稳定贡献',
  REACTIVATE: '待唤醒',
  ATTENTION: '风险关注',
};

export const actionStatusLabels = { TODO: '待处理', IN_PROGRESS: '进行中', COMPLETED: '已完成' };

/**
 * The same three codes as `riskLabels`, but here they rank urgency: LOW is routine work, not a
 * normal state.
 */
export const actionPriorityLabels = { HIGH: '高优先', MEDIUM: '中优先', LOW: '常规' };

export const actionSourceLabels = {
  METRIC: '经营指标',
  GOAL: '经营目标',
  RISK: '风险提醒',
  PEOPLE: '人员经营',
  DIAGNOSTIC: '经营诊断',
  OPERATIONS: '运营事项',
};

export const forecastStatusLabels = { ON_TRACK: '预计达标', AT_RISK: '存在风险', OFF_TRACK: '预计偏离' };

/**
 * Mixes codes for when a follow-up is due with codes for how it ended, and NONE stands for having
 * none at all.
 */
export const followupStatusLabels = {
  OVERDUE: '跟进逾期',
  DUE_TODAY: '今日跟进',
  PLANNED: '已安排',
  COMPLETED: '近期已跟进',
  NONE: '尚未安排',
  CANCELLED: '已取消',
};

export const followupTypeLabels = {
  BUSINESS: '经营沟通',
  TRAINING: '培训带教',
  REACTIVATION: '唤醒回访',
  KYC: '实名跟进',
  RISK_REVIEW: '风险复核',
  CARE: '成员关怀',
};

export const fundObservationTypeLabels = {
  FLOW: '资金流向',
  FREEZE: '冻结占比',
  CONCENTRATION: '资金集中度',
  SETTLEMENT: '待结算',
  ROUTINE: '例行观察',
};

/**
 * Shares OVERDUE, DUE_TODAY, CANCELLED and NONE with the follow-ups, but most are worded for
 * observations.
 */
export const fundObservationStatusLabels = {
  WATCHING: '观察中',
  OVERDUE: '观察逾期',
  DUE_TODAY: '今日复核',
  RESOLVED: '已结案',
  CANCELLED: '已取消',
  NONE: '尚未观察',
};

/**
 * Symbols in place of words. Money in and money out share one, so the symbol alone does not tell
 * the direction.
 */
export const eventSymbols = {
  JOIN: '+',
  ACTIVE: '·',
  TRADE: '↗',
  FUND_IN: '¥',
  FUND_OUT: '¥',
  KYC: '✓',
  RISK: '!',
  TEAM_UPDATE: '⌘',
};

export const accessActionLabels = {
  LOGIN_SUCCESS: '身份登录成功',
  SCOPE_VIEW: '切换查看网体',
  ACCESS_DENIED: '越权访问已拦截',
};

export const metricStatusLabels = { HEALTHY: '稳健', WATCH: '关注', ACTION: '改善' };
