/** The pieces of markup that the views and the drawers are made of. A tone is a class, mostly a code in lower case. */

import { html, type Markup, type MarkupValue, rowList } from '#runtime/markup.ts';
import { draw } from '../../shared/elements.ts';
import { twoDigits } from '../../shared/format.ts';
import { type Labels, labelOf } from '../../shared/labels.ts';
import type { Figure } from '../../shared/numbers.ts';
import { attributes, twoLines } from '../../shared/pieces.ts';
import { initials } from '../format.ts';

interface Named {
  member_name: string;
  avatar_color?: string;
}

export const toneOf = (code: string): string => code.toLowerCase();

export const signTone = (value: Figure): string => (Number(value) >= 0 ? 'positive' : 'negative');

export const emptyState = (text: string): Markup => html`<div class="empty-state">${text}</div>`;

export function listOr<Item>(
  items: readonly Item[],
  show: (item: Item, index: number) => Markup,
  emptyText: string,
): Markup {
  return items.length > 0 ? rowList(items.map(show)) : emptyState(emptyText);
}

export const eyebrow = (text: string): Markup => html`<span class="eyebrow">${text}</span>`;

export function badge(text: string, tone = ''): Markup {
  return html`<span class="status-pill ${tone}">${text}</span>`;
}

export const codeBadge = (labels: Labels, code: string): Markup => badge(labelOf(labels, code), toneOf(code));

export const toned = (text: string, tone: string): Markup => html`<b class="toned ${tone}">${text}</b>`;

/** A symbol or a number at the head of a row. */
export const mark = (symbol: string | number | undefined): Markup => html`<i class="row-mark">${symbol}</i>`;

export function medal(place: number): Markup {
  return html`<span class="rank-medal ${place <= 3 && 'top'}">${twoDigits(place)}</span>`;
}

export function avatar({ member_name, avatar_color }: Named): Markup {
  const style = avatar_color && `background:${avatar_color}`;
  return html`<span class="avatar"${attributes({ style })}>${initials(member_name)}</span>`;
}

export function person(member: Named, line: string, name = member.member_name): Markup {
  return html`<div class="person-cell">${avatar(member)}<div>${twoLines(name, line)}</div></div>`;
}

/** The button at the end of a table's row. */
export function openButton(label: string, data: Record<`data-${string}`, string>): Markup {
  return html`<button type="button" class="row-button" aria-label="${label}"${attributes(data)}>›</button>`;
}

export function barRow(label: string, bar: Markup, value: string | number): Markup {
  return html`<div class="bar-row"><span>${label}</span>${bar}<strong>${value}</strong></div>`;
}

export function ring(percent: number, value: number, caption: string, property = '--score'): Markup {
  return html`<div class="score-ring" style="${property}:${percent}%"><div>${twoLines(value, caption)}</div></div>`;
}

/** Small texts at the two ends of a line. */
export function splitLine(start: MarkupValue, end: MarkupValue): Markup {
  return html`<div class="split-line"><span>${start}</span><span>${end}</span></div>`;
}

interface Row {
  className?: string;
  /** With these the row is a button, and they say what it opens. */
  data?: Record<`data-${string}`, string>;
  lead?: MarkupValue;
  title: MarkupValue;
  /** Small lines under the title. */
  lines?: readonly MarkupValue[];
  trail?: MarkupValue;
  /** Runs under the whole row. */
  foot?: MarkupValue;
}

export function listRow({ className, data, lead, title, lines = [], trail, foot }: Row): Markup {
  const content = html`${lead}
    <div class="row-main"><strong>${title}</strong>${lines.map((line) => html`<small>${line}</small>`)}</div>
    ${trail && html`<div class="row-trail">${trail}</div>`}
    ${foot && html`<div class="row-foot">${foot}</div>`}`;
  if (!data) return html`<div class="list-row ${className}">${content}</div>`;
  return html`<button type="button" class="list-row ${className}"${attributes(data)}>${content}</button>`;
}

type Cell = readonly [label: string, value: MarkupValue, tone?: string];

/** A grid of captioned values. */
export function cells(entries: readonly Cell[]): Markup {
  const items = entries.map(
    ([label, value, tone]) => html`<div class="${tone}"><span>${label}</span><strong>${value}</strong></div>`,
  );
  return html`<div class="detail-grid">${items}</div>`;
}

export interface SummaryCard {
  /** One character. */
  mark?: string;
  label: string;
  value: string | number;
  unit?: string;
  note: string;
  tone?: string;
}

export const warningIf = (count: number): string | undefined => (count > 0 ? 'warning' : undefined);

export function summaryCard({ mark, label, value, unit, note, tone }: SummaryCard, className?: string): Markup {
  return html`<article class="summary-card ${className} ${tone}"${attributes({ 'data-mark': mark })}>
    <span>${label}</span>
    <strong>${value}${unit && html`<small>${unit}</small>`}</strong>
    <p>${note}</p>
  </article>`;
}

export function drawCards(id: string, cards: readonly SummaryCard[], className?: string): void {
  draw(
    id,
    cards.map((card) => summaryCard(card, className)),
  );
}

/** What an area shows in place of a result: before there is one, or when there cannot be one. */
export function placeholder(symbol: string, heading: string, text: string): Markup {
  return html`<div class="placeholder">${mark(symbol)}<strong>${heading}</strong><p>${text}</p></div>`;
}

export const waiting = (text: string): Markup =>
  html`<div class="placeholder"><i class="spinner"></i><p>${text}</p></div>`;
