import type { ComponentProps } from 'react';
import { classes } from './classes.ts';

interface Look {
  tone?: 'primary' | 'secondary' | 'quiet' | 'danger';
  /** A bold sign after the text, such as "→". */
  mark?: string;
}

/** Inside a form it does not submit; `SubmitButton` does. */
export function Button({ tone = 'secondary', mark, className, children, ...props }: Look & ComponentProps<'button'>) {
  return (
    <button type="button" {...props} className={classes(className, 'button', tone)}>
      {children}
      {mark && <b>{mark}</b>}
    </button>
  );
}

/** A link that looks like a button. */
export function ButtonLink({ tone = 'secondary', mark, className, children, ...props }: Look & ComponentProps<'a'>) {
  return (
    <a {...props} className={classes(className, 'button', tone)}>
      {children}
      {mark && <b>{mark}</b>}
    </a>
  );
}

/** A link to a public page outside the app. */
export function SourceLink(props: ComponentProps<'a'>) {
  return <a className="source-link" target="_blank" rel="noreferrer" {...props} />;
}
