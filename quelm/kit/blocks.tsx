/*
 * Supplies the presentational blocks that pages are built from: headings, lists, label-value
 * grids, progress figures, notes and empty states. None of them keeps state; what they show comes
 * from props. Titles of the headings and empty states pass through TitleLines, and outer class
 * names are joined by classes, with the caller's class put before the block's own.
 */
import { Fragment, type ReactNode } from 'react';
import { classes } from './classes.ts';
import { ButtonLink } from './controls.tsx';

/** One line, or several, of which the last may be emphasised. */
export type Title = string | readonly string[];

/**
 * A plain string comes back unchanged, so emphasis applies to the array form alone. With two lines
 * and emphasised set, the result is the first line, a break, then the second line inside an em
 * element.
 */
export function TitleLines({ title, emphasised }: { title: Title; emphasised?: boolean }) {
  if (typeof title === 'string') return title;
  // The text of a line is its key, so the lines within one title must differ.
  return title.map((line, index) => (
    <Fragment key={line}>
      {index > 0 && <br />}
      {emphasised && index === title.length - 1 ? <em>{line}</em> : line}
    </Fragment>
  ));
}

interface HeadingProps {
  eyebrow: string;
  title: Title;
  text?: string;
  className?: string;
  /** What stands beside the heading, or below it on a phone. */
  children?: ReactNode;
}

/**
 * Renders the page's h1 and emphasises its last title line without being asked, whereas
 * SectionHeading leaves that to the caller. The children follow the copy as a sibling, not inside
 * it.
 */
export function Hero({ eyebrow, title, text, points, className, children }: HeadingProps & { points?: string[] }) {
  return (
    <section className={classes(className, 'hero')}>
      <div className="hero-copy">
        <span className="eyebrow">{eyebrow}</span>
        <h1>
          <TitleLines title={title} emphasised />
        </h1>
        <p>{text}</p>
        {points && <MarkedList items={points} />}
      </div>
      {children}
    </section>
  );
}

export function SectionHeading(props: HeadingProps & { emphasised?: boolean }) {
  const { eyebrow, title, text, emphasised, className, children } = props;
  return (
    <header className={classes(className, 'section-heading')}>
      <div>
        <span className="eyebrow">{eyebrow}</span>
        <h2>
          <TitleLines title={title} emphasised={emphasised} />
        </h2>
        {text && <p>{text}</p>}
      </div>
      {children}
    </header>
  );
}

/**
 * Keys are positions, so the same text may occur twice; the items hold no state that a reorder
 * could mix up. The mark is drawn even in an ordered list.
 */
export function MarkedList({ items, mark = '✓', ordered }: { items: string[]; mark?: string; ordered?: boolean }) {
  const List = ordered ? 'ol' : 'ul';
  return (
    <List className="marked-list">
      {items.map((item, place) => (
        <li key={place}>
          <i>{mark}</i>
          <span>{item}</span>
        </li>
      ))}
    </List>
  );
}

/**
 * The label doubles as the React key in Facts, so labels within one list must be unique. The value
 * may be any node, not just text.
 */
export type Fact = readonly [label: string, value: ReactNode];

/** Labels over their values, in as many columns as fit. */
export function Facts({ items, className }: { items: readonly Fact[]; className?: string }) {
  return (
    <dl className={classes(className, 'facts')}>
      {items.map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

/**
 * The last element may be false, so a caller can write a condition such as "late && 'warning'" in
 * place.
 */
export type Metric = readonly [label: string, value: ReactNode, note: string, className?: string | false];

/**
 * The label prop names the whole section for assistive technology and is not drawn; the label in
 * each tuple is the visible one and also the key.
 */
export function Metrics(props: { items: readonly Metric[]; className?: string; label?: string }) {
  return (
    <section className={classes(props.className, 'metrics')} aria-label={props.label}>
      {props.items.map(([label, value, note, className]) => (
        <article key={label} className={classes(className)}>
          <span>{label}</span>
          <strong>{value}</strong>
          <small>{note}</small>
        </article>
      ))}
    </section>
  );
}

/**
 * The number goes straight into the CSS width, so callers pass 0 to 100: 40 fills two fifths of
 * the track.
 */
export function ProgressBar({ percent }: { percent: number }) {
  return (
    <div className="progress">
      <i style={{ width: `${percent}%` }} />
    </div>
  );
}

/** The percentage beside a hero. */
export function ReadinessBox({ label, percent, caption }: { label: string; percent: number; caption: string }) {
  // One percent value feeds both the figure and the bar, so the two cannot disagree. It is printed
  // as given, so rounding is up to the caller.
  return (
    <aside className="hero-box">
      <span className="eyebrow">{label}</span>
      <strong className="figure">{`${percent}%`}</strong>
      <ProgressBar percent={percent} />
      <small>{caption}</small>
    </aside>
  );
}

interface NoteProps {
  mark: string;
  title?: string;
  className?: string;
  children?: ReactNode;
}

/** A round mark beside a bold line and what explains it. */
export function Note({ mark, title, className, children }: NoteProps) {
  return (
    <div className={classes(className, 'note')}>
      <i className="mark">{mark}</i>
      <div>
        {title && <strong>{title}</strong>}
        {children && <p>{children}</p>}
      </div>
    </div>
  );
}

/**
 * False, null, undefined and empty strings are dropped before mapping, so callers can list
 * conditional chips inline: ['A', false, 'B'] gives two chips with keys 0 and 1.
 */
export function Chips({ items }: { items: (string | false | null | undefined)[] }) {
  return (
    <div className="row">
      {items.filter(Boolean).map((item, place) => (
        <span key={place} className="chip">
          {item}
        </span>
      ))}
    </div>
  );
}

/**
 * Partial makes the inherited heading fields optional, and title is then declared again to keep it
 * required.
 */
interface EmptyStateProps extends Partial<HeadingProps> {
  mark: string;
  title: Title;
}

export function EmptyState({ mark, eyebrow, title, text, className, children }: EmptyStateProps) {
  return (
    <section className={classes(className, 'empty-state')}>
      <i className="mark">{mark}</i>
      {eyebrow && <span className="eyebrow">{eyebrow}</span>}
      <h2>
        <TitleLines title={title} />
      </h2>
      {text && <p>{text}</p>}
      {children}
    </section>
  );
}

/** What a provider page shows to someone who has no application yet. */
export function NoApplication({ title, text }: { title: string; text: string }) {
  return (
    <EmptyState className="sandbox-empty" mark="01" title={title} text={text}>
      <ButtonLink tone="primary" href="/quelm/provider">
        前往卡商接入工作台 →
      </ButtonLink>
    </EmptyState>
  );
}
