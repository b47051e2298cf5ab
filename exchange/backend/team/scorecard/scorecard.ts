/*
 * Rates a scope's month: each metric is measured for the current and the previous period, given a
 * limited score and a trend, and then summed up. The entry point finds the scope, reads its
 * commission month and passes both month and payout to the view; the workspace calls that view
 * directly with a month it has already read. Summary, priorities and groups are all derived from
 * one list of metrics, so they cannot disagree.
 */
import { ascending, countBy, pick, sorted } from '../../../shared/lists.ts';
import { money, sumOf } from '../../domain/money.ts';
import { elapsedDays, periodOf, previousMonthToDate } from '../calendar.ts';
import { type CommissionMonth, readCommissionMonth } from '../commission/month.ts';
import { type Payout, payoutInForce } from '../commission/payout.ts';
import type { TeamContext } from '../context.ts';
import { limitedScore } from '../figures.ts';
import { DEFAULT_ROOT_ID, findScope } from '../scope.ts';
import { METRIC_GROUPS, type MetricGuide, metricGuides } from './guides.ts';
import { currentFigures, type PeriodFigures, previousFigures } from './period-figures.ts';
import { type MetricStatus, READINGS, type Reading } from './readings.ts';
import { comparisonLabel, metricTrend } from './trend.ts';

function metricView(guide: MetricGuide, current: PeriodFigures, previous: PeriodFigures, previousPeriod: string) {
  // What is not named here stays in "advice" and is spread into the result, so a field added to
  // the guide reaches the output unless it is taken out here. The guide's "trend" is the rule for
  // comparing; the "trend" returned below is the outcome.
  const { id, group, name, acronym, name_en, formula, definition, trend, ...advice } = guide;
  const reading: Reading = READINGS[id](current);
  return {
    id,
    group,
    name,
    acronym,
    name_en,
    value: reading.value,
    display_value: reading.display,
    formula,
    definition,
    status: reading.status,
    score: limitedScore(reading.score),
    evidence: reading.evidence,
    ...advice,
    decision_hint:
      reading.status === 'HEALTHY' ? `保持当前做法，并按周复核${name}趋势。` : advice.management_actions[0],
    trend: metricTrend(reading, READINGS[id](previous), trend, previousPeriod),
  };
}

export type ScorecardMetric = ReturnType<typeof metricView>;

/**
 * Expects the rounded score: an average of 84.5 becomes 85 and reaches the top grade.
 */
function gradeOf(score: number) {
  if (score >= 85) return '稳健';
  return score >= 70 ? '关注' : '改善';
}

/**
 * The score is the plain mean of the limited metric scores, without weights: 88, 70 and 55 give
 * 71. The list must not be empty, since its length is the divisor.
 */
function summaryView(metrics: ScorecardMetric[]) {
  const score = Math.round(sumOf(metrics, (metric) => metric.score) / metrics.length);
  const withStatus = (status: MetricStatus) => countBy(metrics, (metric) => metric.status === status);
  return {
    score,
    grade: gradeOf(score),
    healthy_count: withStatus('HEALTHY'),
    watch_count: withStatus('WATCH'),
    action_count: withStatus('ACTION'),
  };
}

/**
 * Ranks by score alone. Status plays no part, so a HEALTHY metric can appear here when few others
 * score lower.
 */
function priorityViews(metrics: ScorecardMetric[]) {
  const weakestFirst = sorted(
    metrics,
    ascending((metric) => metric.score),
  );
  return weakestFirst
    .slice(0, 3)
    .map((metric) =>
      pick(metric, 'id', 'name', 'status', 'evidence', 'decision_hint', 'related_view', 'related_label', 'trend'),
    );
}

/** Rates a scope's month against the same part of the month before. `payout` is that of the month's own scheme. */
export function scorecardView(team: TeamContext, month: CommissionMonth, payout: Payout | undefined) {
  const { period, previousPeriod } = month;
  const current = currentFigures(team, month, payout);
  const previous = previousFigures(team, month);
  // The guides come from the current figures, and one guide then serves both periods of its
  // metric.
  const metrics = metricGuides(current).map((guide) => metricView(guide, current, previous, previousPeriod));
  const { plan } = current;
  return {
    period_label: period,
    comparison: {
      period_label: previousPeriod,
      label: comparisonLabel(previousPeriod),
      cutoff_date: previousMonthToDate(period).to,
      elapsed_days: elapsedDays(period),
      payout_basis: '按当前有效分账方案回算上期',
    },
    summary: summaryView(metrics),
    thresholds: {
      active_min_pv: money(plan.active_min_pv_cents),
      qualified_leg_min_gv: money(plan.qualified_leg_min_gv_cents),
      qualified_leg_min_active: plan.qualified_leg_min_active,
      rank_min_pv: money(plan.rank_min_pv_cents),
      rank_min_gv: money(plan.rank_min_gv_cents),
      rank_min_active_directs: plan.rank_min_active_directs,
    },
    priorities: priorityViews(metrics),
    groups: METRIC_GROUPS.map(([group, name]) => ({
      group,
      name,
      metrics: metrics.filter((metric) => metric.group === group),
    })),
    metrics,
  };
}

type OperatingScorecard = ReturnType<typeof scorecardView>;

/** What is left of a scorecard when its scope names no member. */
interface EmptyScorecard extends Pick<OperatingScorecard, 'groups' | 'metrics'> {
  summary: Partial<OperatingScorecard['summary']>;
}

export function operatingScorecard(
  team: TeamContext,
  scopeId = DEFAULT_ROOT_ID,
  period = periodOf(),
): OperatingScorecard | EmptyScorecard {
  const scope = findScope(team, scopeId);
  // An unknown scope gives an empty scorecard instead of an error, and no month is read for it.
  if (!scope) return { summary: {}, groups: [], metrics: [] };
  const month = readCommissionMonth(team, scope, period);
  return scorecardView(team, month, payoutInForce(month));
}
