/*
 * Renders histories as rows with a title, a time and optional details. `drawTrail` maps its
 * entries through `trailRow` in the order given and shows an empty block when there are none,
 * while the evidence card calls `trailRow` directly for its reviews.
 */
import { html, type Markup, type MarkupValue, rowList } from '#runtime/markup.ts';
import { draw, setText } from '../../../shared/elements.ts';
import { number } from '../../../shared/format.ts';
import { emptyBlock } from '../../../shared/pieces.ts';
import { dateTime } from '../../frame/format.ts';

/** One thing that happened to a record. */
export interface TrailEntry {
  title: string;
  time: string;
  /**
   * Used as a CSS class on the row, so it must be a class name and not display text.
   */
  tone?: string;
  /** One character. */
  icon?: string;
  /** Who did it, and what it changed. */
  byline?: string;
  note?: string;
  signature?: string;
}

export function trailRow({ title, time, tone, icon, byline, note, signature }: TrailEntry): Markup {
  const parts: MarkupValue = [
    byline && html`<small>${byline}</small>`,
    note && html`<p>${note}</p>`,
    signature && html`<small>${signature}</small>`,
  ];
  return html`
    <div class="trail-row ${tone}">
      ${icon && html`<i>${icon}</i>`}
      <div><header><strong>${title}</strong><time>${dateTime(time)}</time></header>${parts}</div>
    </div>`;
}

/** Fills the list "<prefix>s" and its counter "<prefix>-count". */
export function drawTrail(prefix: string, entries: readonly TrailEntry[], empty: string): void {
  // The counter is set for an empty list too, so an old number cannot remain.
  setText(`${prefix}-count`, `${number(entries.length)} 条`);
  draw(`${prefix}s`, entries.length > 0 ? rowList(entries.map(trailRow)) : emptyBlock(empty));
}
