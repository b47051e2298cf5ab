/** The small pieces of markup that the consoles' views are made of. */

import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { draw, elementAt, type Place, setText } from './elements.ts';
import { clamp } from './numbers.ts';

export type Tone = 'success' | 'active' | 'pending' | 'rejected' | 'denied' | 'danger' | 'done' | 'buy' | 'sell' | '';

export type Status = readonly [label: string, tone: Tone];

export type ButtonLook = 'approve' | 'danger' | 'invalid';

export type Tile = readonly [caption: string, figure: MarkupValue, note?: string];

export type Attributes = Record<string, string | number | boolean | null | undefined>;

export interface Metric {
  label: string;
  value: string;
  note: string;
  /** One character. */
  icon?: string;
  attention?: boolean;
}

/** Attributes from a record. True writes the bare name; false, null and undefined write nothing. */
export function attributes(values: Attributes): MarkupValue {
  return Object.entries(values).map(([name, value]) => {
    if (value === true) return html` ${name}`;
    return value !== false && value !== null && value !== undefined && html` ${name}="${value}"`;
  });
}

export function pill(label: MarkupValue, tone: Tone = ''): Markup {
  return html`<span class="status-pill ${tone}">${label}</span>`;
}

/** The pill of a status code. A code that the table lacks is shown as it is. */
export function statusPill(statuses: Partial<Record<string, Status>>, code: string, otherTone: Tone = 'done'): Markup {
  const [label, tone] = statuses[code] ?? [code, otherTone];
  return pill(label, tone);
}

/** Rewrites a pill that the page holds. */
export function setPill(place: Place, label: string, tone: Tone): void {
  setText(place, label);
  elementAt(place).className = `status-pill ${tone}`;
}

/** A bold line over a smaller one, which may have a tooltip. */
export function twoLines(main: MarkupValue, second: MarkupValue, tooltip?: string | null): Markup {
  return html`<strong>${main}</strong><small${attributes({ title: tooltip })}>${second}</small>`;
}

/** Free text that may be cut short or missing. */
export function longText(text: string | null | undefined): Markup {
  return html`<span class="long-text" title="${text}">${text || '—'}</span>`;
}

/** The start of a hash, with the whole as its tooltip. */
export function shortHash(hash: string, length: number): Markup {
  return html`<code title="${hash}">${hash.slice(0, length)}…</code>`;
}

/** A change, coloured by its direction. Zero counts as a rise. */
export function tonedChange(change: number, text: string): Markup {
  return html`<span class="${change < 0 ? 'negative' : 'positive'}">${text}</span>`;
}

/** A row's control. Its data attributes say what it does and to which record. */
export function rowButton(label: string, data: Record<`data-${string}`, string | number>, look?: ButtonLook): Markup {
  return html`<button type="button" class="row-button ${look}"${attributes(data)}>${label}</button>`;
}

export function metricContent({ label, value, note, icon }: Metric): Markup {
  const mark = icon && html`<i class="metric-icon">${icon}</i>`;
  return html`<span class="metric-label">${label}</span><strong>${value}</strong><small>${note}</small>${mark}`;
}

function metricCard(metric: Metric): Markup {
  return html`<article class="metric-card ${metric.attention && 'attention'}">${metricContent(metric)}</article>`;
}

export function drawMetrics(grid: Place, metrics: readonly Metric[]): void {
  draw(grid, metrics.map(metricCard));
}

/** Captions beside their values, for a container of the class `facts`. */
export function facts(pairs: readonly (readonly [caption: string, value: string | number])[]): MarkupValue {
  return pairs.map(
    ([caption, value]) => html`<div><span>${caption}</span><strong title="${value}">${value}</strong></div>`,
  );
}

/** Figures under their captions, for a container of the class `figure-tiles`. */
export function figureTiles(tiles: readonly Tile[]): MarkupValue {
  return tiles.map(
    ([caption, figure, note]) =>
      html`<div><span>${caption}</span><strong>${figure}</strong>${note && html`<small>${note}</small>`}</div>`,
  );
}

export function bar(percent: number, tone: Tone | 'trade' | 'inflow' | 'outflow' = ''): Markup {
  const width = clamp(percent, 0, 100);
  return html`<div class="bar ${tone}"><i style="width:${Number(width.toFixed(2))}%"></i></div>`;
}

export function emptyBlock(text: string): Markup {
  return html`<div class="muted">${text}</div>`;
}

export function chartEmpty(text: string): Markup {
  return html`<div class="chart-empty">${text}</div>`;
}

/** The fading fill under a chart's line, for a shape of the class `chart-area`. */
export function areaGradient(colour: string, topOpacity: number): Markup {
  return html`<defs>
    <linearGradient id="chart-area" x1="0" y1="0" x2="0" y2="1">
      <stop offset="0" stop-color="${colour}" stop-opacity="${topOpacity}"></stop>
      <stop offset="1" stop-color="${colour}" stop-opacity="0"></stop>
    </linearGradient>
  </defs>`;
}

/** A chart is drawn at over twice a phone's width, so its labels are drawn as much larger. They follow the font size. */
export function chartLabel(x: number | string, y: number | string, anchor: string, text: string): Markup {
  return html`<text class="chart-label" style="font-size:1.95rem" x="${x}" y="${y}" text-anchor="${anchor}">${text}</text>`;
}
