/*
 * Builds the explanatory text of the scorecard: for each metric its formula, target, warning rule,
 * suggested actions and the console view to open. Most of the wording is fixed, while the entries
 * for PV, ACTIVE, PRODUCTIVITY, LEGS and PAYOUT insert amounts or limits taken from the figures
 * passed in. Nothing here measures or grades a metric, so the percentages in the texts are plain
 * words that must be kept in line by hand with the code that does the grading.
 */
import type { PeriodFigures } from './period-figures.ts';
import { activeTarget, type MetricId, productivityTarget, yuan } from './readings.ts';
import type { TrendRule } from './trend.ts';

/**
 * Pairs of group id and display label. The metrics aren't returned in runs of one group: REPEAT,
 * of GROWTH, follows PRODUCTIVITY, of EFFICIENCY. Code that shows groups must therefore select by
 * the group field and not cut the list where the group changes.
 */
export const METRIC_GROUPS = [
  ['VOLUME', '业绩规模'],
  ['PEOPLE', '人员活力'],
  ['GROWTH', '增长质量'],
  ['EFFICIENCY', '经营效率'],
  ['ORGANIZATION', '组织结构'],
  ['FINANCE', '收益与成本'],
] as const;

/**
 * Takes the first element of every pair, so a pair added above extends this type without another
 * edit.
 */
type MetricGroup = (typeof METRIC_GROUPS)[number][0];

/** The views of the leader console to which a metric points. */
type RelatedView = 'performance' | 'members' | 'actions' | 'network' | 'dividends';

/** What a metric means and what a leader can do about it. */
export interface MetricGuide {
  /**
   * The type admits only known ids, but an array can't force each id to occur once. A metric added
   * to MetricId without a guide still compiles.
   */
  id: MetricId;
  group: MetricGroup;
  name: string;
  /**
   * For display only, not a key: it differs from the id in several entries, such as STRUCTURE with
   * 'WIDTH / DEPTH' and GV with 'GV / TV'.
   */
  acronym: string;
  name_en: string;
  /**
   * Words for the reader, never evaluated here. A change to a calculation has to be repeated in
   * this text.
   */
  formula: string;
  definition: string;
  /**
   * Partly dependent on the scope: the ACTIVE target is a head count from activeTarget and the
   * PRODUCTIVITY target an amount from productivityTarget, so two scopes under the same plan can
   * show different targets.
   */
  target_range: string;
  /**
   * Fixed text in every entry. Even where the target beside it follows the plan, as for PV, the
   * rule names the threshold in words and not as an amount.
   */
  trigger_rule: string;
  /**
   * A tuple, so an entry with one or three actions doesn't compile.
   */
  management_actions: [string, string];
  related_view: RelatedView;
  /**
   * Belongs to the metric and not to the view: ACTIVE and REPEAT both lead to 'members' but carry
   * different labels.
   */
  related_label: string;
  /**
   * Amounts of money use PERCENT, whole numbers COUNT and ratios POINTS. The distinction matters
   * for ratios: a rate that goes from 50% to 60% gains 10 points, yet grows by 20 percent. Only
   * PAYOUT and CONCENTRATION set higherIsBetter to false, since a rise there means more cost or
   * more dependence on a few members.
   */
  trend: TrendRule;
}

/** The thirteen metrics in the order of the scorecard, worded for the plan and the size of one scope. */
export function metricGuides(figures: PeriodFigures): MetricGuide[] {
  // Without a scheme the plan is the default one and capPercent is 0, so the PAYOUT target then
  // reads "≤ 0.00%" while the other thresholds come from the default plan. A cap of 45 is printed
  // as 45.00%.
  const { plan, capPercent } = figures;
  // A new array on each call, because the texts depend on the figures. Plan amounts are held in
  // cents and pass through yuan before they enter a text.
  return [
    {
      id: 'PV',
      group: 'VOLUME',
      name: '个人业绩',
      acronym: 'PV',
      name_en: 'Personal Volume',
      formula: '本人本期合格销售或采购业绩',
      definition: '观察团队长本人是否保持经营示范。',
      target_range: `≥ ${yuan(plan.active_min_pv_cents)}`,
      trigger_rule: '低于活跃门槛时关注；低于门槛一半时改善',
      management_actions: [
        '检查本人客户与采购计划，补齐未来 7 天经营动作',
        '保持负责人亲自经营，避免团队只依赖下级业绩',
      ],
      related_view: 'performance',
      related_label: '查看业绩分析',
      trend: { kind: 'PERCENT', higherIsBetter: true },
    },
    {
      id: 'GV',
      group: 'VOLUME',
      name: '团队业绩',
      acronym: 'GV / TV',
      name_en: 'Group / Team Volume',
      formula: '本人及递归下级个人业绩之和',
      definition: '用于判断团队总体经营规模。',
      target_range: '持续增长，且分散在多条真实经营线',
      trigger_rule: '结合分支贡献和集中度判断，避免只看总额',
      management_actions: ['按直属分支比较业绩贡献、订单量和增长速度', '把培训与客户资源优先投入低产但有潜力的团队线'],
      related_view: 'performance',
      related_label: '查看分支贡献',
      trend: { kind: 'PERCENT', higherIsBetter: true },
    },
    {
      id: 'ACTIVE',
      group: 'PEOPLE',
      name: '有效活跃人数',
      acronym: 'ACTIVE',
      name_en: 'Active Distributors',
      formula: `状态正常且个人业绩 ≥ ${yuan(plan.active_min_pv_cents)}`,
      definition: '达到当前方案最低经营标准的人数。',
      target_range: `≥ ${activeTarget(figures)} 人`,
      trigger_rule: '达到团队人数 70% 为稳健，50% 至 70% 为关注',
      management_actions: [
        '筛选待唤醒、暂停和临界 PV 成员，建立本周跟进名单',
        '先帮助最接近活跃门槛的成员恢复真实经营',
      ],
      related_view: 'members',
      related_label: '查看成员档案',
      trend: { kind: 'COUNT', higherIsBetter: true },
    },
    {
      id: 'ACTIVATION',
      group: 'PEOPLE',
      name: '团队活跃率',
      acronym: 'ACTIVATION',
      name_en: 'Activation Rate',
      formula: '有效活跃人数 ÷ 团队总人数',
      definition: '衡量团队是否只有少数人在经营。',
      target_range: '≥ 75%',
      trigger_rule: '55% 至 75% 为关注，低于 55% 建议立即改善',
      management_actions: ['按团队线拆分未活跃成员，明确直属负责人', '为每位未活跃成员安排下一次跟进时间和结果记录'],
      related_view: 'actions',
      related_label: '进入行动中心',
      trend: { kind: 'POINTS', higherIsBetter: true },
    },
    {
      id: 'CONVERSION',
      group: 'GROWTH',
      name: '新增转化率',
      acronym: 'CONVERSION',
      name_en: 'Recruitment Conversion',
      formula: '开始经营人数 ÷ 有效接触人数',
      definition: '衡量招募和新人启动质量。',
      target_range: '≥ 25%',
      trigger_rule: '15% 至 25% 为关注，低于 15% 需要改善',
      management_actions: [
        '把接触、加入、首次经营三个环节分别记录转化损失',
        '为新人设置加入后 72 小时启动清单和负责人',
      ],
      related_view: 'actions',
      related_label: '安排新人启动',
      trend: { kind: 'POINTS', higherIsBetter: true },
    },
    {
      id: 'RETENTION',
      group: 'GROWTH',
      name: '留存率／流失率',
      acronym: 'RETENTION',
      name_en: 'Retention / Churn',
      formula: '继续活跃人数 ÷ 上期活跃人数；流失率 = 1 − 留存率',
      definition: '衡量成员是否持续经营。',
      target_range: '留存 ≥ 85%，流失 ≤ 15%',
      trigger_rule: '留存 70% 至 85% 为关注，低于 70% 需要改善',
      management_actions: ['优先回访上期活跃但本期沉默的核心成员', '建立 7 日、30 日经营回访节奏并记录阻碍原因'],
      related_view: 'members',
      related_label: '查看成员跟进',
      trend: { kind: 'POINTS', higherIsBetter: true },
    },
    {
      id: 'PRODUCTIVITY',
      group: 'EFFICIENCY',
      name: '人均产能',
      acronym: 'PRODUCTIVITY',
      name_en: 'Productivity per Active Member',
      formula: '团队业绩 ÷ 有效活跃人数',
      definition: '区分团队规模增长与真实效率增长。',
      target_range: `≥ ${yuan(productivityTarget(figures))} / 活跃成员`,
      trigger_rule: '低于目标但仍有活跃成员时关注，无活跃成员时改善',
      management_actions: ['比较活跃成员的人均产能，识别低效经营环节', '对低产成员优先做产品、客户和成交能力带教'],
      related_view: 'performance',
      related_label: '查看个人贡献',
      trend: { kind: 'PERCENT', higherIsBetter: true },
    },
    {
      id: 'REPEAT',
      group: 'GROWTH',
      name: '复购率',
      acronym: 'REPEAT',
      name_en: 'Repeat Purchase Rate',
      formula: '本期重复经营成员 ÷ 有下单成员',
      definition: '反映经营关系与需求的持续性。',
      target_range: '≥ 60%',
      trigger_rule: '40% 至 60% 为关注，低于 40% 需要改善',
      management_actions: [
        '筛选仅经营一次的客户或成员，安排服务回访',
        '复核交付、售后和持续需求，避免只依赖一次性成交',
      ],
      related_view: 'members',
      related_label: '查看复购对象',
      trend: { kind: 'POINTS', higherIsBetter: true },
    },
    {
      id: 'STRUCTURE',
      group: 'ORGANIZATION',
      name: '组织宽度与深度',
      acronym: 'WIDTH / DEPTH',
      name_en: 'Width & Depth',
      formula: '直属有效团队数 / 最大向下层级',
      definition: '宽度看独立团队线，深度看组织延展。',
      target_range: '≥ 2 条有效直属团队线，组织深度 ≥ 2 层',
      trigger_rule: '宽度或深度只有 1 时关注，两者均不足时改善',
      management_actions: ['避免单线过深，优先培养第二、第三条独立经营线', '识别可以承担带教与复核职责的下一层负责人'],
      related_view: 'network',
      related_label: '查看组织网体',
      trend: { kind: 'COUNT', higherIsBetter: true },
    },
    {
      id: 'LEGS',
      group: 'ORGANIZATION',
      name: '有效线数',
      acronym: 'QUALIFIED LEGS',
      name_en: 'Qualified / Active Legs',
      formula: `分支 GV ≥ ${yuan(plan.qualified_leg_min_gv_cents)} 且活跃人数 ≥ ${plan.qualified_leg_min_active}`,
      definition: '衡量是否形成多条可独立经营的团队线。',
      target_range: '≥ 2 条有效团队线',
      trigger_rule: '1 条为关注，0 条需要改善',
      management_actions: ['逐线查看 GV 与活跃人数距离门槛的差额', '优先扶持最接近达标的团队线，不平均分散资源'],
      related_view: 'network',
      related_label: '查看团队线',
      trend: { kind: 'COUNT', higherIsBetter: true },
    },
    {
      id: 'RANK',
      group: 'PEOPLE',
      name: '晋级达标率',
      acronym: 'RANK ADVANCEMENT',
      name_en: 'Rank Advancement Rate',
      formula: '达到下一职级门槛人数 ÷ 非负责人有效活跃人数',
      definition: '显示当前具备晋级条件的成员比例。',
      target_range: '≥ 20%',
      trigger_rule: '10% 至 20% 为关注，低于 10% 需要改善',
      management_actions: [
        '生成临近晋级成员清单，分别列出 PV、GV 和直属活跃缺口',
        '把晋级辅导拆成可在本周期完成的具体动作',
      ],
      related_view: 'members',
      related_label: '查看晋级成员',
      trend: { kind: 'POINTS', higherIsBetter: true },
    },
    {
      id: 'PAYOUT',
      group: 'FINANCE',
      name: '拨出比',
      acronym: 'PAYOUT RATIO',
      name_en: 'Payout Ratio',
      formula: '推荐方案完整奖励 ÷ 有效销售业绩',
      definition: '控制奖励成本不突破方案封顶。',
      target_range: `≤ ${capPercent.toFixed(2)}%，并尽量保留封顶余量`,
      trigger_rule: '超过封顶立即改善，接近封顶时先执行保存前试算',
      management_actions: ['调整任何奖励比例前先比较完整奖励和封顶压缩', '核对奖励增长是否由真实销售和活跃改善支持'],
      related_view: 'dividends',
      related_label: '进入分账中心',
      trend: { kind: 'POINTS', higherIsBetter: false },
    },
    {
      id: 'CONCENTRATION',
      group: 'FINANCE',
      name: '业绩集中度',
      acronym: 'CONCENTRATION',
      name_en: 'Volume Concentration',
      formula: '业绩最高的 3 位成员 ÷ 团队业绩',
      definition: '数值越高，团队越依赖少数成员。',
      target_range: 'Top 3 ≤ 45%，最大团队线建议 ≤ 50%',
      trigger_rule: 'Top 3 为 45% 至 65% 时关注，超过 65% 需要改善',
      management_actions: ['同时查看 Top 3 成员和最大直属团队线的依赖程度', '用客户资源、培训和晋级辅导扩大中腰部贡献'],
      related_view: 'performance',
      related_label: '查看贡献分布',
      trend: { kind: 'POINTS', higherIsBetter: false },
    },
  ];
}
