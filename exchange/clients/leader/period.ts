import { sumOf } from '../shared/numbers.ts';
import { state, workspace } from './state.ts';
import type { TrendRow } from './workspace.ts';

/** Days without figures have no row, so the period is the last rows and not the last calendar days. */
export const periodTrends = (): TrendRow[] => workspace().performance.trends.slice(-state.days);

export function periodTotals() {
  const rows = periodTrends();
  const total = (field: keyof TrendRow) => sumOf(rows, (row) => row[field]);
  return {
    turnover: total('turnover'),
    inflow: total('inflow'),
    outflow: total('outflow'),
    commission: total('commission'),
    orderCount: total('order_count'),
    activeCount: total('active_count'),
  };
}
