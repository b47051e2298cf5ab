/*
 * Turns a series of prices into an SVG chart: points scales the values into the plot, and
 * lineChart joins them into a line and a closed area.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { areaGradient } from '../../../shared/pieces.ts';

const PLOT = { left: 6, width: 328, bottom: 126, height: 102 };
const AREA_FLOOR = 132;
const GRID_LINES = [30, 80, 130];
const COLOUR = '#b23a32';

function points(values: readonly number[]): string[] {
  const [only = 0] = values;
  // An empty series becomes 0, 0 and a single value is doubled, so series.length - 1 is at least 1
  // and there is a line to draw.
  const series = values.length > 1 ? values : [only, only];
  const lowest = Math.min(...series);
  // A flat series has a range of 0; using 1 instead avoids 0 / 0.
  const range = Math.max(...series) - lowest || 1;
  return series.map((value, index) => {
    const x = PLOT.left + (index / (series.length - 1)) * PLOT.width;
    // SVG y grows downward, so the height is subtracted. For 1, 2, 3 the middle value gives 126 -
    // 0.5 * 102 = 75.
    const y = PLOT.bottom - ((value - lowest) / range) * PLOT.height;
    return `${x.toFixed(1)},${y.toFixed(1)}`;
  });
}

/** A price line over a fading area. A flat series lies along the bottom. */
export function lineChart(values: readonly number[]): Markup {
  const line = `M${points(values).join(' L')}`;
  const corner = (x: number) => `L${x.toFixed(1)},${AREA_FLOOR}`;
  // Continues the line down to the floor at its right end, runs back to the left edge and closes.
  const area = `${line} ${corner(PLOT.left + PLOT.width)} ${corner(PLOT.left)} Z`;
  return html`
    <svg class="price-chart" xmlns="http://www.w3.org/2000/svg" viewBox="0 0 340 140" preserveAspectRatio="none"
      role="img" aria-label="价格走势">
      ${areaGradient(COLOUR, 0.25)}
      ${GRID_LINES.map((y) => html`<line class="chart-grid" x1="5" y1="${y}" x2="335" y2="${y}"></line>`)}
      <path class="chart-area" d="${area}"></path>
      <path class="chart-line" d="${line}" stroke="${COLOUR}"></path>
    </svg>`;
}
