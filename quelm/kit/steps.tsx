/*
 * Draws an ordered sequence as one article per step, leaving out an absent note or tag; with
 * `arrows`, three steps get two arrows, since none precedes the first.
 */
import { Fragment } from 'react';
import { classes } from './classes.ts';

export interface Step {
  /**
   * Shown above the title and also used as the React key, so it must be unique within one
   * sequence.
   */
  number: string;
  title: string;
  note?: string;
  tag?: string;
  className?: string;
}

/** A short sequence, down the page on a phone and across it where there is room. */
export function Steps({ steps, arrows }: { steps: readonly Step[]; arrows?: boolean }) {
  return (
    <div className="steps">
      {steps.map(({ number, title, note, tag, className }, index) => (
        <Fragment key={number}>
          {arrows && index > 0 && <i className="step-arrow">→</i>}
          <article className={classes(className, 'step')}>
            <span className="eyebrow">{number}</span>
            <div>
              <strong>{title}</strong>
              {note && <small>{note}</small>}
            </div>
            {tag && <span className="chip">{tag}</span>}
          </article>
        </Fragment>
      ))}
    </div>
  );
}
