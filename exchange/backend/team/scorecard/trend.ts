/*
 * Compares a metric's reading with that of the previous period and puts the outcome into display
 * texts. The rule's kind selects the relative or the absolute change, and the impact is judged on
 * that one alone.
 */
import { oneDecimal, percentage, signed } from '../figures.ts';
import type { Reading } from './readings.ts';

export interface TrendRule {
  /** Amounts compare in percent, rates in percentage points, counts as they are. */
  kind: 'PERCENT' | 'POINTS' | 'COUNT';
  higherIsBetter: boolean;
}

const SIGNALS = {
  IMPROVING: '较上期改善',
  DECLINING: '较上期走弱',
  STABLE: '与上期基本持平',
  BASELINE: '首次建立基线',
};

type TrendImpact = keyof typeof SIGNALS;

const UNITS = { PERCENT: '%', POINTS: ' 个百分点', COUNT: '' };

export const comparisonLabel = (period: string) => `${period} 同期`;

function impactOf(change: number | null, { kind, higherIsBetter }: TrendRule): TrendImpact {
  if (change === null) return 'BASELINE';
  // Amounts that move by less than 1 percent count as unchanged; points and counts must be exactly
  // equal.
  if (kind === 'PERCENT' ? Math.abs(change) < 1 : change === 0) return 'STABLE';
  // A payout ratio falling by 4 points, where higher is not better, is IMPROVING.
  return change > 0 === higherIsBetter ? 'IMPROVING' : 'DECLINING';
}

export function metricTrend(current: Reading, previous: Reading, rule: TrendRule, previousPeriod: string) {
  const delta = oneDecimal(current.value - previous.value);
  // Nothing can be relative to zero, so an amount that starts from 0 is a BASELINE. Points and
  // counts still use the plain difference.
  const relative = previous.value === 0 ? null : percentage(delta, Math.abs(previous.value));
  const change = rule.kind === 'PERCENT' ? relative : delta;
  const impact = impactOf(change, rule);
  // Two weak periods in a row replace the signal text even when the metric improved.
  const consecutiveWeak = current.status !== 'HEALTHY' && previous.status !== 'HEALTHY';
  return {
    comparison_period: previousPeriod,
    comparison_label: comparisonLabel(previousPeriod),
    previous_value: previous.value,
    previous_display: previous.display,
    previous_status: previous.status,
    delta,
    delta_percent: relative,
    delta_display: change === null ? SIGNALS.BASELINE : `${change && signed(change)}${UNITS[rule.kind]}`,
    impact,
    higher_is_better: rule.higherIsBetter,
    consecutive_weak: consecutiveWeak,
    signal: consecutiveWeak ? '连续两期偏弱' : SIGNALS[impact],
  };
}
