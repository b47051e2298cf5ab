import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { onClick, onSubmit } from '../../../shared/events.ts';
import type { Choice } from '../../../shared/select.ts';
import { DAY_MS, HOUR_MS } from '../../../shared/time.ts';
import { toDateTimeLocal, toIsoTime } from '../../format.ts';
import { showDrawer } from '../../frame/drawer.ts';
import { leaveForView } from '../../frame/navigation.ts';
import { formFields } from '../../kit/controls.ts';
import { dateTimeField, drawerForm, ownerChoices, selectField } from '../../kit/fields.ts';
import { cells, listRow, mark, toneOf } from '../../kit/pieces.ts';
import { formula, hero, note, section } from '../../kit/sections.ts';
import { actionPriorityLabels } from '../../labels.ts';
import { runCommand } from '../../session/commands.ts';
import { scorecard, workspace } from '../../state.ts';
import {
  byMemberName,
  metricTrendClass,
  metricTrendPreviousDisplay,
  metricTrendSymbol,
  operatingMetricDisplay,
  trendImpact,
} from '../../wording.ts';
import type { OperatingMetric, Scorecard } from '../../workspace.ts';
import { openAction } from '../actions/action-drawer.ts';

const BY_STATUS = {
  HEALTHY: { label: '当前稳健', taskPriority: 'LOW' },
  WATCH: { label: '需要关注', taskPriority: 'MEDIUM' },
  ACTION: { label: '建议改善', taskPriority: 'HIGH' },
};

const TREND_DETAILS = {
  IMPROVING: '方向正在改善，继续验证变化是否来自真实经营。',
  DECLINING: '方向正在走弱，建议结合数据依据决定是否派单。',
  BASELINE: '上期没有可比基础，本期作为后续趋势起点。',
  STABLE: '变化处于稳定区间，无需因轻微波动频繁调整。',
};
const CONSECUTIVE_WEAK_DETAIL = '当前与上期均未达到稳健门槛，建议保留本期行动并持续复核。';

const GUIDE =
  '先比较状态与门槛，再观察连续趋势；只有当指标持续偏弱时，才调整人员跟进、组织结构或奖励比例。' +
  '指标用于经营管理，不代替正式财务、客户或合规判断。';

function targetSection({ target_range, trigger_rule, evidence }: OperatingMetric): Markup {
  return section('目标区间与触发规则', [
    cells([
      ['建议目标', target_range, 'wide'],
      ['状态规则', trigger_rule, 'wide'],
    ]),
    note(`本期依据：${evidence}`),
  ]);
}

function trendSection(metric: OperatingMetric, { label, elapsed_days, payout_basis }: Scorecard['comparison']): Markup {
  const { trend } = metric;
  const symbol = metricTrendSymbol(trend);
  const tone = metricTrendClass(trend);
  const detail = trend.consecutive_weak ? CONSECUTIVE_WEAK_DETAIL : TREND_DETAILS[trendImpact(trend)];
  const content = [
    cells([
      ['本期', operatingMetricDisplay(metric)],
      ['上期同期', metricTrendPreviousDisplay(metric)],
      ['变化', `${symbol} ${trend.delta_display}`, tone],
    ]),
    listRow({ className: tone, lead: mark(symbol), title: trend.signal, lines: [detail] }),
    note(`按当前自然月截至第 ${elapsed_days} 天与上期同期比较；拨出比${payout_basis}。`),
  ];
  return section('趋势判断', content, label);
}

function taskForm({ management_actions, status }: OperatingMetric): Markup {
  const { members, scope } = workspace();
  const actions = management_actions.map((action, index): Choice => [String(index), `${index + 1}. ${action}`]);
  const owners = [...members].sort((one, other) => one.network_level - other.network_level || byMemberName(one, other));
  const priorities = Object.entries(actionPriorityLabels);
  const fields = [
    selectField('执行动作', { name: 'action_index', required: true }, actions),
    selectField('责任人', { name: 'owner_member_id', required: true }, ownerChoices(owners), scope.member_id),
    selectField('优先级', { name: 'priority', required: true }, priorities, BY_STATUS[status].taskPriority),
    dateTimeField('完成时限', {
      name: 'due_at',
      value: toDateTimeLocal(Date.now() + 7 * DAY_MS),
      min: toDateTimeLocal(Date.now() + HOUR_MS),
      required: true,
    }),
  ];
  const hint = '任务将进入当前网体行动中心；相同负责人、指标和动作存在未完成任务时不会重复创建。';
  return drawerForm('metric-action-form', fields, '创建任务并进入行动中心', hint);
}

function adviceSection(metric: OperatingMetric): Markup {
  return section('团队长行动建议', [
    metric.management_actions.map((action, index) =>
      listRow({ className: 'advice', lead: mark(index + 1), title: action }),
    ),
    html`<button type="button" id="metric-related-view">${metric.related_label} →</button>
      <details><summary>＋ 派发为行动任务</summary>${taskForm(metric)}</details>`,
  ]);
}

function metricExplanation(metric: OperatingMetric, { period_label, comparison }: Scorecard): MarkupValue {
  return [
    hero({
      tone: toneOf(metric.status),
      caption: BY_STATUS[metric.status].label,
      tag: `${metric.score} / 100`,
      headline: operatingMetricDisplay(metric),
      text: metric.definition,
      foot: `${period_label} · 当前授权网体`,
    }),
    section('怎么计算', formula(metric.formula)),
    targetSection(metric),
    trendSection(metric, comparison),
    adviceSection(metric),
    note(GUIDE),
  ];
}

function createMetricAction(form: HTMLFormElement, metricId: string): Promise<void> {
  const { owner_member_id, action_index, priority, due_at = '' } = formFields(form);
  return runCommand('POST /api/team/metric-actions', {
    form,
    body: {
      metric_id: metricId,
      owner_member_id,
      action_index: Number(action_index),
      priority,
      due_at: toIsoTime(due_at),
    },
    fallback: '经营指标任务创建失败',
    reopen: ({ task }) => {
      leaveForView('actions');
      openAction(task.task_id);
    },
    notice: '经营指标任务已创建并进入行动中心',
  });
}

export function openOperatingMetric(metricId: string): void {
  const card = scorecard();
  const metric = card?.metrics.find(({ id }) => id === metricId);
  if (!card || !metric) return;
  showDrawer({
    eyebrow: `${metric.acronym} · ${metric.name_en}`,
    title: metric.name,
    body: metricExplanation(metric, card),
  });
  onClick('metric-related-view', () => leaveForView(metric.related_view));
  onSubmit('metric-action-form', (form) => createMetricAction(form, metricId));
}
