/** The pieces that views and sheets are put together from. */
import { html, type Markup, type MarkupValue, rowList } from '#runtime/markup.ts';
import { clamp } from '../../shared/numbers.ts';
import { ICONS } from './icons.ts';
import type { StatusLabel } from './vocabulary.ts';

export type Choice = readonly [value: string, label: MarkupValue];
export type Row = readonly [label: MarkupValue, value: MarkupValue, tone?: string];

export interface FigureCell {
  label: MarkupValue;
  value: MarkupValue;
  note?: MarkupValue;
  tone?: string;
}

export function emptyState(mark: string, title: string, note: string): Markup {
  return html`<div class="empty-state"><i>${mark}</i><strong>${title}</strong><small>${note}</small></div>`;
}

export function cardsOr(cards: readonly Markup[], empty: Markup): Markup {
  return cards.length > 0 ? html`<div class="card-list">${rowList(cards)}</div>` : empty;
}

/** Says in one line that a list inside a card is empty. */
export const emptyLine = (text: string) => html`<p class="empty-line">${text}</p>`;

export function sectionHeading(title: MarkupValue, note?: MarkupValue, aside?: MarkupValue): Markup {
  return html`
    <header class="section-heading">
      <div><h2>${title}</h2>${note && html`<p>${note}</p>`}</div>
      ${aside}
    </header>`;
}

/** The heading of a block inside a card or a sheet, with a count or a verdict at its right. */
export function blockHeading(title: MarkupValue, aside: MarkupValue): Markup {
  return html`<header class="block-heading"><h3>${title}</h3><small>${aside}</small></header>`;
}

function choices(className: string, attribute: string, options: readonly Choice[], current?: string): Markup {
  const buttons = options.map(
    ([value, label]) =>
      html`<button class="${value === current ? 'active' : ''}" ${attribute}="${value}">${label}</button>`,
  );
  return html`<div class="${className}">${buttons}</div>`;
}

/** A full-width switch. Each button carries the data attribute with its value. */
export const tabs = (attribute: string, options: readonly Choice[], current: string) =>
  choices('tabs', attribute, options, current);

/** As `tabs`, but small and wrapping. */
export const chips = (attribute: string, options: readonly Choice[], current?: string) =>
  choices('filter-chips', attribute, options, current);

/** Figures side by side, each under its label. */
export function figures(items: readonly FigureCell[], className = ''): Markup {
  const cells = items.map(
    ({ label, value, note, tone }) => html`
      <div><span>${label}</span><strong class="${tone}">${value}</strong>${note && html`<small>${note}</small>`}</div>`,
  );
  return html`<div class="figures ${className}">${cells}</div>`;
}

/** Labels at the left, values at the right. A row that is `false` is left out. */
export function rows(items: readonly (Row | false)[]): Markup {
  const lines = items
    .filter((item) => item !== false)
    .map(
      ([label, value, tone]) =>
        html`<div class="confirm-row"><span>${label}</span><strong class="${tone}">${value}</strong></div>`,
    );
  return html`<div class="confirm-list">${lines}</div>`;
}

export const statusChip = ({ label, tone }: StatusLabel) => html`<span class="status-chip ${tone}">${label}</span>`;

/** One character on a tinted tile. */
export const mark = (character: string, tone = '') => html`<i class="mark ${tone}">${character}</i>`;

/** The small red button that takes a card's subject back. */
export function cancelButton(attribute: string, subject: string | number, label: string): Markup {
  return html`<button class="small-button danger" ${attribute}="${subject}">${label}</button>`;
}

export const warning = (text: MarkupValue) => html`<p class="sheet-warning">${text}</p>`;

export function progressBar(percent: number): Markup {
  return html`<div class="bar"><i style="width:${clamp(percent, 0, 100).toFixed(1)}%"></i></div>`;
}

/** A ring filled clockwise from the top. It is a picture, so that the host can draw it. */
export function ring(percent: number, colour = '#b23a32', rest = '#e3c58e'): Markup {
  // The radius makes the circumference 100, so the dash is the percentage.
  return html`
    <svg class="ring" xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40" width="64" height="64" fill="none"
      stroke-width="6" aria-hidden="true">
      <circle cx="20" cy="20" r="15.915" stroke="${rest}"></circle>
      <circle cx="20" cy="20" r="15.915" stroke="${colour}" transform="rotate(-90 20 20)"
        stroke-dasharray="${clamp(percent, 0, 100).toFixed(1)} 100"></circle>
    </svg>`;
}

/** `attribute` marks the field and `clearAttribute` the control that empties it. */
export function searchBox(attribute: string, clearAttribute: string, value: string, placeholder: string): Markup {
  return html`
    <div class="search-box">
      ${ICONS.search}
      <input type="search" ${attribute} value="${value}" placeholder="${placeholder}" aria-label="${placeholder}">
      <button ${clearAttribute} aria-label="清除搜索">${value && '×'}</button>
    </div>`;
}

/** A message body that may hold markup, as plain text with its line breaks. */
export function plainMessage(body: string | null | undefined): Markup {
  const parsed = new DOMParser().parseFromString(`<html><body>${body ?? ''}</body></html>`, 'text/html');
  const lines = (parsed.body.textContent?.trim() || '暂无正文').split('\n');
  return html`${lines.map((line, index) => html`${index > 0 && html`<br>`}${line}`)}`;
}
