/*
 * Gives operator consoles their common parts: the identity box, the search and filter bar over a
 * queue, and a row of decision history. The queue's view is owned by the page: QueueToolbar
 * receives it, reports changes through onView, and does no filtering itself. matchesSearch is the
 * text test that goes with the view's search field.
 */
import type { ReactNode } from 'react';
import { formatShortTime, initialOf } from '../lib/format.ts';
import type { Labels } from '../lib/labels.ts';
import { SectionHeading } from './blocks.tsx';
import { classes } from './classes.ts';
import { Button } from './controls.tsx';
import { TextField } from './fields.tsx';

interface IdentityBoxProps {
  label: string;
  /**
   * An empty string counts as missing too, and then the placeholder is shown.
   */
  displayName: string | undefined;
  /** Stands in for a missing name. */
  placeholder: string;
  detail: string;
  children?: ReactNode;
}

/** The signed-in operator, beside a console page's hero. */
export function IdentityBox({ label, displayName, placeholder, detail, children }: IdentityBoxProps) {
  return (
    <aside className="hero-box record-header">
      <i className="avatar">{initialOf(displayName)}</i>
      <div>
        <small>{label}</small>
        <strong>{displayName || placeholder}</strong>
        <small>{detail}</small>
      </div>
      {children}
    </aside>
  );
}

export interface QueueView {
  search: string;
  filter: string;
}

/**
 * The starting view: no search text and the filter key 'all'. The toolbar highlights a button for
 * it if the filters have that same key.
 */
export const wholeQueue: QueueView = { search: '', filter: 'all' };

/**
 * Ignores case and surrounding spaces in the search: ' Ab ' becomes 'ab' and finds 'Cab'. A blank
 * search matches any record with at least one text, because every string includes the empty one;
 * an empty list of texts never matches.
 */
export function matchesSearch(search: string, texts: string[]): boolean {
  const wanted = search.trim().toLowerCase();
  return texts.some((text) => text.toLowerCase().includes(wanted));
}

interface QueueToolbarProps {
  eyebrow: string;
  title: string;
  placeholder: string;
  /**
   * Keys are the filter values and labels the button texts; the buttons follow the order of the
   * object's entries.
   */
  filters: Labels;
  view: QueueView;
  /**
   * Receives a complete view, not a change: typing keeps the current filter, and picking a filter
   * keeps the search text.
   */
  onView(view: QueueView): void;
  loading: boolean;
  onRefresh(): void;
}

export function QueueToolbar(props: QueueToolbarProps) {
  const { eyebrow, title, placeholder, filters, view, onView, loading, onRefresh } = props;
  return (
    <section className="stack">
      <SectionHeading eyebrow={eyebrow} title={title} />
      <TextField
        label="搜索"
        placeholder={placeholder}
        value={view.search}
        onValue={(search) => onView({ ...view, search })}
      />
      <div className="row">
        {Object.entries(filters).map(([filter, label]) => (
          <button
            key={filter}
            type="button"
            className={classes('toggle', filter === view.filter && 'active')}
            onClick={() => onView({ ...view, filter })}
          >
            {label}
          </button>
        ))}
        <Button tone="quiet" disabled={loading} onClick={onRefresh}>
          {loading ? '读取中' : '刷新'}
        </Button>
      </div>
    </section>
  );
}

interface DecisionRowProps {
  title: string;
  detail: string;
  /**
   * Just the two fields the row reads, so records of different kinds can be passed.
   */
  record: { operatorEmail: string; createdAt: string };
}

/** One record of a decision history. */
export function DecisionRow({ title, detail, record }: DecisionRowProps) {
  return (
    <article className="decision-row note">
      <i className="mark">✓</i>
      <div>
        <strong>{title}</strong>
        <p>{detail}</p>
        <div className="row">
          <small>{record.operatorEmail}</small>
          <small>{formatShortTime(record.createdAt)}</small>
        </div>
      </div>
    </article>
  );
}
