/** The blocks that a drawer's body is made of. */

import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { type Labels, labelOf } from '../../shared/labels.ts';
import { formatDateTime } from '../format.ts';
import { badge, emptyState, toneOf } from './pieces.ts';

interface Hero {
  tone?: string;
  caption: string;
  /**
   * Shown as a badge without a tone of its own; `tone` colours the whole block.
   */
  tag?: string;
  headline: string;
  text: string;
  foot?: string;
}

export function hero({ tone, caption, tag, headline, text, foot }: Hero): Markup {
  return html`<section class="drawer-hero ${tone}">
    <header><span>${caption}</span>${tag && badge(tag)}</header>
    <h3>${headline}</h3>
    <p>${text}</p>
    ${foot && html`<small>${foot}</small>`}
  </section>`;
}

/**
 * `aside` is a small text beside the heading, and its element is left out when none is given.
 */
export function section(heading: string, content: MarkupValue, aside?: string): Markup {
  return html`<section class="drawer-section">
    <header><h3>${heading}</h3>${aside && html`<small>${aside}</small>`}</header>
    ${content}
  </section>`;
}

export const note = (text: string): Markup => html`<p class="drawer-note">${text}</p>`;

export function formula(text: string): Markup {
  return html`<div class="formula"><span class="eyebrow">FORMULA</span><strong>${text}</strong></div>`;
}

/**
 * An entry carries its time unformatted, because `timeline` formats it; a time that cannot be read
 * appears as a dash.
 */
export interface TimelineEntry {
  tone: string;
  title: string;
  texts: readonly string[];
  time: string;
}

export function timeline(entries: readonly TimelineEntry[], emptyText?: string): MarkupValue {
  // Without entries the result is the empty state, or `undefined` if the caller gave no text. That
  // is why the return type is `MarkupValue` and not `Markup`.
  if (entries.length === 0) return emptyText && emptyState(emptyText);
  const items = entries.map(
    ({ tone, title, texts, time }) => html`<div class="timeline-item ${tone}">
      <strong>${title}</strong>${texts.map((text) => html`<p>${text}</p>`)}<small>${formatDateTime(time)}</small>
    </div>`,
  );
  return html`<div class="timeline">${items}</div>`;
}

interface StatusEvent {
  to_status: string;
  actor_name: string;
  /**
   * May be empty; `statusEntry` then puts a standard sentence in its place.
   */
  note: string;
  created_at: string;
}

/** One change in the history of a task, an alert or a fund observation. */
export function statusEntry(labels: Labels, event: StatusEvent): TimelineEntry {
  // The status code serves twice: looked up in `labels` for the title, and in lower case as the
  // class, so IN_PROGRESS becomes `in_progress`. The caller must pass the table that belongs to
  // the kind of record.
  return {
    tone: toneOf(event.to_status),
    title: `${labelOf(labels, event.to_status)} · ${event.actor_name}`,
    texts: [event.note || '状态已更新'],
    time: event.created_at,
  };
}
