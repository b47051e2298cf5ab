/*
 * Turns a series of trade prices into an SVG line chart with a filled area, a grid, price labels
 * and time labels. The scales are derived once from the points and passed to each drawing step, so
 * that grid, trace and labels share the same coordinates. Prices stay in hundredths until a label
 * is written, and points are spaced evenly by index, whatever time lies between them.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { areaGradient, chartLabel } from '../../../shared/pieces.ts';
import { timeOfDay } from '../../../shared/time.ts';
import { dateTime, money } from '../../frame/format.ts';
import type { MarketSnapshot } from '../../frame/store.ts';

type QuotePoint = Pick<MarketSnapshot['quotePoints'][number], 'price' | 'amount' | 'occurred_at'>;

/** The left edge moves in for prices that are too long for the margin. */
const PLOT = { left: 58, right: 702, top: 18, bottom: 226 };
const COLOUR = '#2f7a70';
const GRID_STEPS = 4;
const MARGIN_START = -70;
const LABEL_GAP = 8;
/** In the largest font. */
const DIGIT_WIDTH = 20;
const LEAST_HEADROOM = 100;
const HEADROOM_SHARE = 0.18;

const priceLabel = (price: number) => (price / 100).toFixed(2);

/**
 * The headroom keeps the range from collapsing when all prices are equal: a single 8800 gives 8700
 * to 8900, so y never divides by zero.
 */
function scalesOf(points: readonly QuotePoint[]) {
  const lowest = points.reduce((least, { price }) => Math.min(least, price), Number.POSITIVE_INFINITY);
  const highest = points.reduce((most, { price }) => Math.max(most, price), 0);
  const headroom = Math.max(LEAST_HEADROOM, (highest - lowest) * HEADROOM_SHARE);
  const low = Math.max(0, lowest - headroom);
  const high = highest + headroom;
  // The edge is set by the length of the highest label. Six characters need -70 + 120 + 8 = 58,
  // which is the default; eight characters move it to 98.
  const left = Math.max(PLOT.left, MARGIN_START + priceLabel(high).length * DIGIT_WIDTH + LABEL_GAP);
  // With one point the division would be 0 / 0, so the point is placed halfway.
  const shareOf = (index: number) => (points.length === 1 ? 0.5 : index / (points.length - 1));
  return {
    low,
    high,
    left,
    x: (index: number) => left + shareOf(index) * (PLOT.right - left),
    y: (price: number) => PLOT.top + ((high - price) / (high - low)) * (PLOT.bottom - PLOT.top),
  };
}

type Scales = ReturnType<typeof scalesOf>;

const coordinate = (value: number) => value.toFixed(1);

function gridLines({ low, high, left, y }: Scales): Markup[] {
  return Array.from({ length: GRID_STEPS + 1 }, (_, step) => {
    const price = high - ((high - low) * step) / GRID_STEPS;
    const level = coordinate(y(price));
    return html`<line class="chart-grid" x1="${left}" y1="${level}" x2="${PLOT.right}" y2="${level}"></line>
      ${chartLabel(left - LABEL_GAP, coordinate(y(price) + 10), 'end', priceLabel(price))}`;
  });
}

function trace(points: readonly QuotePoint[], { x, y }: Scales): Markup {
  const line = points.map(({ price }, index) => `${coordinate(x(index))},${coordinate(y(price))}`).join(' ');
  // Runs from the last point back to the first along the bottom edge, which closes the area under
  // the line.
  const baseline = `${coordinate(x(points.length - 1))},${PLOT.bottom} ${coordinate(x(0))},${PLOT.bottom}`;
  const dots = points.map(({ price, amount, occurred_at }, index) => {
    const tooltip = html`<title>${money(price)} · ${amount} 份 · ${dateTime(occurred_at)}</title>`;
    return html`<circle class="chart-dot" cx="${coordinate(x(index))}" cy="${coordinate(y(price))}" r="4">${tooltip}</circle>`;
  });
  return html`<polygon class="chart-area" points="${line} ${baseline}"></polygon>
    <polyline class="chart-line" stroke="${COLOUR}" points="${line}"></polyline>${dots}`;
}

/**
 * Labels at most three points: the first, the middle and the last. Two points have their middle
 * index at 1, where the end anchor replaces it; a single point has all three at 0 and keeps the
 * start anchor.
 */
function timeLabels(points: readonly QuotePoint[], { x }: Scales): MarkupValue {
  // Where indexes coincide, the later entry holds.
  const anchors = new Map([
    [Math.floor(points.length / 2), 'middle'],
    [points.length - 1, 'end'],
    [0, 'start'],
  ]);
  return points.map(({ occurred_at }, index) => {
    const anchor = anchors.get(index);
    if (!anchor) return undefined;
    return chartLabel(coordinate(x(index)), 248, anchor, timeOfDay(occurred_at));
  });
}

/** The trace of an instrument's trade prices. It needs at least one point. */
export function priceChart(points: readonly QuotePoint[], instrumentName: string): Markup {
  const scales = scalesOf(points);
  return html`<svg xmlns="http://www.w3.org/2000/svg" viewBox="${MARGIN_START} -32 790 292" role="img"
    aria-label="${instrumentName}成交价格走势图">
    ${areaGradient(COLOUR, 0.28)}
    ${gridLines(scales)}${trace(points, scales)}${timeLabels(points, scales)}
    ${chartLabel(scales.left, -8, 'start', '价格（元）')}
  </svg>`;
}
