/*
 * Builds the body of the operating report, one function for each section. Each takes the whole
 * workspace and returns a heading followed by cards, text or tables, or undefined when its data is
 * absent. The sections share two builders, summaryBlock for cards and table for rows, and leave
 * wording and number formats to the helpers they import. REPORT_SECTIONS lists them in the order
 * in which they are printed. Nothing here changes the workspace or reads the filters on screen.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { yuan } from '../../shared/format.ts';
import { announcementCategoryLabels, labelOf } from '../../shared/labels.ts';
import { type Columns, emptyRow } from '../../shared/table.ts';
import { compactYuan, formatDateTime, ratePercent } from '../format.ts';
import {
  actionPriorityLabels,
  actionStatusLabels,
  followupStatusLabels,
  forecastStatusLabels,
  fundObservationStatusLabels,
  fundObservationTypeLabels,
  goalLabels,
  metricStatusLabels,
  riskLabels,
  riskStatusLabels,
} from '../labels.ts';
import { versionName } from '../views/dividends/payout-pieces.ts';
import {
  actionDueLabel,
  goalDisplay,
  metricTrendPreviousDisplay,
  metricTrendSymbol,
  operatingMetricDisplay,
  readStateLabel,
  shownState,
} from '../wording.ts';
import type { Workspace } from '../workspace.ts';

/**
 * Text placed in an html template goes in as a value, so headings and cells need no markup of
 * their own.
 */
const heading = (text: string) => html`<h2>${text}</h2>`;

const withSmallLine = (main: MarkupValue, small: string | undefined) => html`${main}<br><small>${small}</small>`;

/**
 * For amounts counted in fen, a hundredth of a yuan: 12,345,600 fen are 123,456 yuan. Amounts
 * already in yuan must go to yuan directly, or they would come out a hundred times too small.
 */
const fromFen = (fen: number) => yuan(fen / 100);

/**
 * The cards follow the order of the object's keys, and each value must already be formatted text.
 */
function summaryBlock(figures: Record<string, string>): Markup {
  const cards = Object.entries(figures).map(
    ([label, value]) => html`<div><small>${label}</small><strong>${value}</strong></div>`,
  );
  return html`<div class="summary">${cards}</div>`;
}

/** Without `empty`, a table of no rows is its heading row alone. */
function table<Row>(rows: readonly Row[], { columns, empty }: { columns: Columns<Row>; empty?: string }): Markup {
  // Headings and cells are both read from `columns`, so they cannot get out of step. The heading
  // count also goes to emptyRow, so the fallback row is given the table's width.
  const headings = Object.keys(columns).map((name) => html`<th>${name}</th>`);
  const body = rows.map((row) => html`<tr>${Object.values(columns).map((cell) => html`<td>${cell(row)}</td>`)}</tr>`);
  // Stays undefined when the caller gave no text. It is worked out even when there are rows, but
  // used only when there are none.
  const fallback = empty && emptyRow(headings.length, empty);
  return html`<table><thead><tr>${headings}</tr></thead><tbody>${rows.length > 0 ? body : fallback}</tbody></table>\n`;
}

/**
 * The percentages are printed as they come, so a rate of 85 must arrive as 85 and not as 0.85.
 */
function summary({ overview, fund_center, followup_center, risk_center, information_center }: Workspace): MarkupValue {
  return [
    heading('经营摘要'),
    summaryBlock({
      网体成员: `${overview.member_count} 人`,
      资金总额: compactYuan(overview.total_funds),
      '30日交易额': compactYuan(overview.turnover_30d),
      资金观察中: `${fund_center.watching} 项`,
      成员跟进覆盖: `${followup_center.coverage_30d}%`,
      风险解决率: `${risk_center.resolution_rate}%`,
      公告回执率: `${information_center.receipt_rate}%`,
    }),
  ];
}

/**
 * Returns undefined both when the metrics are absent and when their list is empty, which spares
 * the report a heading over nothing.
 */
function operatingMetrics({ operating_metrics }: Workspace): MarkupValue {
  if (!operating_metrics?.metrics.length) return undefined;
  const { metrics, summary, period_label, comparison } = operating_metrics;
  return [
    heading(`十三项团队经营指标 · ${summary.score} 分 · ${summary.grade}`),
    html`<p>趋势对比：${period_label} 本期与 ${comparison.label}；拨出比${comparison.payout_basis}。</p>`,
    table(metrics, {
      columns: {
        术语: (metric) => metric.acronym,
        指标: (metric) => metric.name,
        本期结果: operatingMetricDisplay,
        上期同期: metricTrendPreviousDisplay,
        // The change goes on the first line with its symbol, and the trend's signal in small type
        // below it.
        趋势: ({ trend }) => withSmallLine(`${metricTrendSymbol(trend)} ${trend.delta_display}`, trend.signal),
        状态: (metric) => metricStatusLabels[metric.status],
        公式: (metric) => metric.formula,
        数据依据: (metric) => metric.evidence,
        目标与行动: (metric) => withSmallLine(html`<b>${metric.target_range}</b>`, metric.decision_hint),
      },
    }),
  ];
}

/**
 * Fixed text, not built from plan_config. It has to be edited by hand if the way payouts are
 * worked out changes.
 */
const PAYOUT_METHOD =
  '推荐组合采用个人佣金＋职级级差＋有限三代管理奖＋增量激励＋总拨出封顶。' +
  '每项按分计算，超出封顶的管理奖和增量奖按比例压缩；结果仅用于经营测算。';

/**
 * Needs both the scheme and its calculated compensation: the heading takes its version from the
 * scheme, and the figures come from the compensation. If either is missing, the section is left
 * out.
 */
function payouts({ dividend_center: center }: Workspace): MarkupValue {
  if (!center?.scheme || !center.compensation) return undefined;
  const { summary, members, plan_config } = center.compensation;
  return [
    heading(`分账与激励测算 · ${center.period_label} · ${versionName(plan_config, center.scheme.scheme_version)}`),
    summaryBlock({
      有效销售业绩: compactYuan(summary.eligible_turnover),
      当前范围分账: compactYuan(summary.visible_payout),
      范围外上级留存: compactYuan(summary.upstream_reserved),
      完整奖励: compactYuan(summary.full_payout),
      '拨出比 / 封顶': `${summary.payout_ratio}% / ${ratePercent(summary.payout_cap_percent)}`,
      对账差额: yuan(summary.reconciliation_difference),
    }),
    html`<p>${PAYOUT_METHOD}</p>`,
    table(members, {
      columns: {
        成员: (member) => member.member_name,
        层级: (member) => `${member.network_level}级`,
        // The payout amounts are already in yuan, so they skip fromFen, unlike the branch targets
        // further down.
        个人有效业绩: (member) => yuan(member.eligible_turnover),
        '个人＋级差': (member) => yuan(member.ladder_dividend),
        代数管理奖: (member) => yuan(member.generation_bonus),
        增量激励: (member) => yuan(member.incremental_bonus),
        推荐分账: (member) => yuan(member.recommended_payout),
      },
      empty: '当前范围暂无分账数据',
    }),
  ];
}

/**
 * A goal's values have no unit of their own; goalDisplay picks one from the goal's type. A
 * turnover of 12,345,600 reads ¥12.3万, while an active rate of 8550 reads 85.5%.
 */
function goals(data: Workspace): MarkupValue {
  return [
    heading('自然月目标与预测'),
    table(data.goals, {
      columns: {
        目标: (goal) => goalLabels[goal.goal_type],
        当前: (goal) => goalDisplay(goal, goal.current_value),
        目标值: (goal) => goalDisplay(goal, goal.target_value),
        月末预测: (goal) => goalDisplay(goal, goal.projected_value),
        判断: (goal) =>
          withSmallLine(
            `${forecastStatusLabels[goal.forecast_status]} · ${goal.version_count} 个版本`,
            `更新 ${formatDateTime(goal.updated_at)}`,
          ),
      },
    }),
  ];
}

/**
 * All four amounts of a branch are in fen, including the daily amount still required.
 */
function branchTargets(data: Workspace): MarkupValue {
  return [
    heading('直属分支目标拆解'),
    table(data.goal_forecast.branch_targets, {
      columns: {
        分支: (branch) => `${branch.member_name}网体`,
        目标: (branch) => fromFen(branch.target_value),
        当前: (branch) => fromFen(branch.current_value),
        月末预测: (branch) => fromFen(branch.projected_value),
        剩余日均: (branch) => fromFen(branch.required_daily),
        判断: (branch) => forecastStatusLabels[branch.forecast_status],
      },
      empty: '当前范围无直属分支',
    }),
  ];
}

/**
 * One section with two tables. Neither has a text for no rows, so an empty list leaves just the
 * headings.
 */
function diagnosis({ diagnostics }: Workspace): MarkupValue {
  return [
    heading('五维经营诊断'),
    table(diagnostics.overall.dimensions, {
      columns: { 维度: (row) => row.name, 分数: (row) => row.score, 证据: (row) => row.evidence },
    }),
    heading('诊断建议'),
    table(diagnostics.recommendations, {
      columns: { 类别: (row) => row.category, 事项: (row) => row.title, 建议动作: (row) => row.action },
    }),
  ];
}

/**
 * Lists all the tasks in the workspace, whatever their status. The deadline is put into words by
 * actionDueLabel, which needs the whole task and not only its date.
 */
function actions(data: Workspace): MarkupValue {
  return [
    heading('行动执行'),
    table(data.actions, {
      columns: {
        状态: (task) => actionStatusLabels[task.status],
        任务: (task) => task.title,
        责任人: (task) => task.owner_name,
        优先级: (task) => actionPriorityLabels[task.priority],
        时限: (task) => actionDueLabel(task),
      },
      empty: '暂无行动任务',
    }),
  ];
}

/**
 * The last column prefers the conclusion, then the latest note, then a dash. An empty string
 * counts as missing at each step.
 */
function fundObservations(data: Workspace): MarkupValue {
  return [
    heading('资金观察台账'),
    table(data.fund_observations, {
      columns: {
        // The label depends on what shownState makes of the whole record, not on a status field
        // read here. The follow-ups below do the same.
        状态: (observation) => labelOf(fundObservationStatusLabels, shownState(observation)),
        '成员 / 账号': (observation) => `${observation.member_name} · ${observation.fund_account}`,
        类型: (observation) => fundObservationTypeLabels[observation.observation_type],
        观察目标: (observation) => observation.objective,
        负责人: (observation) => observation.owner_name,
        复核时间: (observation) => formatDateTime(observation.review_at),
        '最近进展 / 结论': (observation) => observation.conclusion || observation.latest_note || '—',
      },
      empty: '暂无资金观察记录',
    }),
  ];
}

function followups(data: Workspace): MarkupValue {
  return [
    heading('成员跟进台账'),
    table(data.followups, {
      columns: {
        状态: (followup) => labelOf(followupStatusLabels, shownState(followup)),
        成员: (followup) => followup.member_name,
        跟进目标: (followup) => followup.objective,
        负责人: (followup) => followup.owner_name,
        计划时间: (followup) => formatDateTime(followup.scheduled_at),
      },
      empty: '暂无成员跟进记录',
    }),
  ];
}

function announcements(data: Workspace): MarkupValue {
  return [
    heading('信息触达与负责人回执'),
    table(data.announcements, {
      columns: {
        当前状态: readStateLabel,
        类型: (notice) => labelOf(announcementCategoryLabels, notice.category),
        通知: (notice) => notice.title,
        目标网体: (notice) => `${notice.audience_name}网体`,
        发布人: (notice) => notice.published_by,
        // Read count, number of recipients and rate all come from the notice; the rate is not
        // worked out again here.
        回执: (notice) => `${notice.read_count}/${notice.recipient_count} · ${notice.receipt_rate}%`,
      },
      empty: '暂无团队通知',
    }),
  ];
}

/**
 * Funds and turnover are in yuan here, while the same branches' targets are in fen.
 */
function branchContributions(data: Workspace): MarkupValue {
  return [
    heading('分支贡献'),
    table(data.performance.branches, {
      columns: {
        分支: (branch) => `${branch.member_name}团队`,
        成员: (branch) => branch.member_count,
        资金: (branch) => yuan(branch.total_funds),
        交易额: (branch) => yuan(branch.turnover),
        贡献占比: (branch) => `${branch.contribution_rate}%`,
      },
    }),
  ];
}

function risks(data: Workspace): MarkupValue {
  // Only alerts marked RESOLVED are dropped, so any other status stays in the report. If all are
  // resolved, the table shows its text for no rows.
  const unresolved = data.alerts.filter((alert) => alert.status !== 'RESOLVED');
  return [
    heading('风险处置台账'),
    table(unresolved, {
      columns: {
        等级: (alert) => riskLabels[alert.severity],
        状态: (alert) => labelOf(riskStatusLabels, alert.status),
        事项: (alert) => alert.title,
        成员: (alert) => alert.member_name,
        最近结论: (alert) => alert.latest_note || '尚无处理结论',
        更新时间: (alert) => formatDateTime(alert.updated_at),
      },
      empty: '暂无待处置风险',
    }),
  ];
}

/**
 * The order here is the order in the report, and a section missing from this list is not printed.
 * Each entry must accept the workspace as its only argument.
 */
export const REPORT_SECTIONS = [
  summary,
  operatingMetrics,
  payouts,
  goals,
  branchTargets,
  diagnosis,
  actions,
  fundObservations,
  followups,
  announcements,
  branchContributions,
  risks,
];
