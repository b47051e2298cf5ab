/*
 * Draws one or two series of daily figures as an SVG line chart with grid, dates and a dot on the
 * latest value. `lineChart` turns the rows into number series and hands them to `plotOf`, which
 * fixes one scale for both. The grid, the date labels and the lines then take their positions from
 * that plot, so they agree with each other. Without rows an empty state is returned instead.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { number } from '../../shared/format.ts';
import { asNumber, type Figure } from '../../shared/numbers.ts';
import { areaGradient, chartLabel } from '../../shared/pieces.ts';
import { formatDate, formatMoney } from '../format.ts';
import { emptyState } from './pieces.ts';

export const COLORS = { red: '#a9473e', teal: '#2f7a70', gold: '#ba8a42', navy: '#496f88' };

/**
 * Sizes here are units of the view box, not screen pixels.
 */
const WIDTH = 760;
const MARGIN = { left: 42, right: 18, top: 22, bottom: 32 };
/** How far the labels reach beyond the drawing. */
const OVERHANG = { left: 82, right: 34, bottom: 22 };
/**
 * Counted from the top: ratio 0 is the line of the highest value, 1 that of the lowest.
 */
const GRID_RATIOS = [0, 0.25, 0.5, 0.75, 1];
const DATE_LABELS = 7;
/**
 * The least distance that a date must keep from the last one to be shown.
 */
const DATE_LABEL_WIDTH = 95;
const LAST_DATE_SHIFT = 12;

interface ChartOptions<Field> {
  primary: Field;
  secondary?: Field;
  compact?: boolean;
  valueType?: 'money' | 'count';
  primaryColor?: string;
  secondaryColor?: string;
}

/** Places values in the picture. The range always holds zero, so that the area has a base. */
function plotOf(values: number[], rowCount: number, height: number) {
  // The floor of 1 keeps the range above zero, so `y` never divides by zero, even when all values
  // are 0. Values 200 and -50 give max 200 and range 250, with grid lines at 200, 137.5, 75, 12.5
  // and -50.
  const max = Math.max(1, ...values);
  const range = max - Math.min(0, ...values);
  const plotHeight = height - MARGIN.top - MARGIN.bottom;
  // A single row would make this 0 / 0; the floor of 1 puts it at the left margin, 42. Two rows
  // lie at 42 and 742.
  const x = (index: number) => MARGIN.left + (index / Math.max(1, rowCount - 1)) * (WIDTH - MARGIN.left - MARGIN.right);
  const y = (value: number) => MARGIN.top + ((max - value) / range) * plotHeight;
  return {
    height,
    x,
    y,
    // The position in the series is the x index, so a series needs one value for each row.
    points: (series: number[]) =>
      series.map((value, index) => `${x(index).toFixed(1)},${y(value).toFixed(1)}`).join(' '),
    levels: GRID_RATIOS.map((ratio) => ({ y: MARGIN.top + ratio * plotHeight, value: max - ratio * range })),
  };
}

type Plot = ReturnType<typeof plotOf>;

function gridLines({ levels }: Plot, isCount: boolean): Markup[] {
  return levels.map(({ y, value }) => {
    const label = isCount ? number(Math.round(value)) : formatMoney(value, true);
    return html`<line class="chart-grid" x1="${MARGIN.left}" y1="${y}" x2="${WIDTH - MARGIN.right}" y2="${y}"></line>
      ${chartLabel(MARGIN.left - 7, y + 10, 'end', label)}`;
  });
}

function dateLabels({ x, height }: Plot, dates: string[]): Markup[] {
  // 30 dates give a step of 5, so indexes 0, 5, 10, 15, 20 and 25 are candidates beside the last.
  const step = Math.ceil(dates.length / DATE_LABELS);
  const last = dates.length - 1;
  return dates.flatMap((date, index) => {
    // The last date is always shown. It leans outward, and one that would run into it is left out.
    if (index === last) return chartLabel(x(last) + LAST_DATE_SHIFT, height + 15, 'middle', formatDate(date));
    // With 14 dates the step is 2 and neighbours lie about 54 apart, so index 12 is dropped before
    // the last one, 13, while index 10 stays.
    if (index % step !== 0 || x(last) - x(index) < DATE_LABEL_WIDTH) return [];
    return chartLabel(x(index), height + 15, 'middle', formatDate(date));
  });
}

/**
 * `NoInfer` lets the field names be inferred from the options alone; the rows are then checked for
 * having them.
 */
export function lineChart<Field extends string>(
  rows: readonly ({ stat_date: string } & Record<NoInfer<Field>, Figure>)[],
  options: ChartOptions<Field>,
): Markup {
  const { primary, secondary, compact, valueType, primaryColor = COLORS.red, secondaryColor = COLORS.teal } = options;
  if (rows.length === 0) return emptyState('暂无趋势数据');

  const seriesOf = (field: Field) => rows.map((row) => asNumber(row[field]));
  const first = seriesOf(primary);
  const second = secondary && seriesOf(secondary);
  const dates = rows.map((row) => row.stat_date);
  // Both series share this scale, so a small one looks flat beside a large one.
  const plot = plotOf([...first, ...(second ?? [])], rows.length, compact ? 245 : 300);
  const { x, y, points } = plot;
  const last = rows.length - 1;
  const latest = first[last] ?? 0;
  const isCount = valueType === 'count';
  // Widens the picture so that the outer labels are not cut off: a height of 300 gives "-82 0 876
  // 322".
  const viewBox = [-OVERHANG.left, 0, OVERHANG.left + WIDTH + OVERHANG.right, plot.height + OVERHANG.bottom];

  // The area starts and ends at `y(0)`, not at the lower edge, so negative values fill downward
  // from the zero line.
  return html`<svg xmlns="http://www.w3.org/2000/svg" viewBox="${viewBox.join(' ')}" role="img" aria-label="经营趋势图">
    ${areaGradient(primaryColor, 0.18)}
    ${gridLines(plot, isCount)}
    <polygon class="chart-area" points="${x(0)},${y(0)} ${points(first)} ${x(last)},${y(0)}"></polygon>
    <polyline class="chart-line" stroke="${primaryColor}" points="${points(first)}"></polyline>
    ${second && html`<polyline class="chart-line secondary" stroke="${secondaryColor}" points="${points(second)}"></polyline>`}
    <circle class="chart-dot" cx="${x(last)}" cy="${y(latest)}" r="3.5">
      <title>${dates[last]} · ${formatMoney(latest, !isCount)}</title>
    </circle>
    ${dateLabels(plot, dates)}
  </svg>`;
}
