/** How records are put into words wherever more than one view, or the report, shows them. */

import { yuan } from '../shared/format.ts';
import { labelOf } from '../shared/labels.ts';
import { compactYuan, formatDateTime } from './format.ts';
import { actionSourceLabels } from './labels.ts';
import { compareNames } from './name-order.ts';
import type {
  ActionTask,
  Announcement,
  Followup,
  FundObservation,
  Goal,
  Member,
  OperatingMetric,
} from './workspace.ts';

type MetricTrend = OperatingMetric['trend'];

const MONEY_METRICS = ['PV', 'GV', 'PRODUCTIVITY'];
const TREND_SYMBOLS = { IMPROVING: '↗', DECLINING: '↘', BASELINE: '·', STABLE: '→' };

export const levelName = (level: number): string => (level === 0 ? '核心层' : `${level} 级成员`);

export const roleAndLevel = (member: Pick<Member, 'member_role' | 'network_level'>): string =>
  `${member.member_role} · ${member.network_level}级`;

export const byMemberName = (one: Member, other: Member): number => compareNames(one.member_name, other.member_name);

/** A follow-up or an observation that is still open is shown by how pressing it is. */
export function shownState(record: Followup | FundObservation): string {
  if (record.status !== 'PLANNED' && record.status !== 'WATCHING') return record.status;
  if (record.is_overdue) return 'OVERDUE';
  return record.is_due_today ? 'DUE_TODAY' : record.status;
}

/** Money goals count in fen, the activity goal in hundredths of a percent, and the others in people. */
export function goalDisplay({ goal_type }: Pick<Goal, 'goal_type'>, value: number): string {
  if (goal_type === 'TURNOVER' || goal_type === 'COMMISSION') return compactYuan(value / 100);
  return goal_type === 'ACTIVE_RATE' ? `${(value / 100).toFixed(1)}%` : `${value} 人`;
}

/** A rate does not add up day by day, so its `required_daily` is the whole gap. */
export const requiredDailyLabel = (goal: Goal): string => (goal.goal_type === 'ACTIVE_RATE' ? '目标差距' : '剩余日均');

export const actionSourceKey = (task: ActionTask): string =>
  task.source_ref?.startsWith('METRIC-') ? 'METRIC' : task.source_type;

export const actionSourceLabel = (task: ActionTask): string => labelOf(actionSourceLabels, actionSourceKey(task));

export function actionDueLabel(task: Pick<ActionTask, 'status' | 'completed_at' | 'is_overdue' | 'days_remaining'>) {
  if (task.status === 'COMPLETED') return task.completed_at ? `完成于 ${formatDateTime(task.completed_at)}` : '已完成';
  if (task.is_overdue) return `已逾期 ${Math.max(1, Math.ceil(Math.abs(task.days_remaining)))} 天`;
  return task.days_remaining <= 1 ? '今日到期' : `${Math.ceil(task.days_remaining)} 天后到期`;
}

export const trendImpact = (trend: Partial<MetricTrend>) => trend.impact ?? 'STABLE';

export const metricTrendSymbol = (trend: MetricTrend): string => TREND_SYMBOLS[trendImpact(trend)];

export const metricTrendClass = (trend: MetricTrend): string => trendImpact(trend).toLowerCase();

/** The server writes the money metrics without grouping. */
function metricText(metric: OperatingMetric, text: string): string {
  const amount = Number(text.replace(/[^\d.-]/g, ''));
  return MONEY_METRICS.includes(metric.id) && Number.isFinite(amount) ? yuan(amount) : text;
}

export const operatingMetricDisplay = (metric: OperatingMetric): string => metricText(metric, metric.display_value);

export const metricTrendPreviousDisplay = (metric: OperatingMetric): string =>
  metricText(metric, metric.trend.previous_display);

export const readStateLabel = ({ is_read }: Announcement): string => (is_read ? '已确认' : '待确认');
