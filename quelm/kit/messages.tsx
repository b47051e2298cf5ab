/*
 * Shows the outcome of a page's actions as a notice line, an error line or both. Each line renders
 * nothing for an empty text. The roles differ so that screen readers announce a notice politely
 * and an error at once.
 */
import { classes } from './classes.ts';
import type { Actions } from './use-actions.ts';

interface LineProps {
  text: string;
  className?: string;
}

export function NoticeLine({ text, className }: LineProps) {
  if (!text) return null;
  return (
    <p className={classes(className, 'notice-line')} role="status">
      {`✓ ${text}`}
    </p>
  );
}

export function ErrorLine({ text, className }: LineProps) {
  if (!text) return null;
  return (
    <p className={classes(className, 'error-line')} role="alert">
      {text}
    </p>
  );
}

interface MessagesProps {
  actions: Actions;
  /**
   * A class prefix: 'start' yields 'start-notice' and 'start-error'.
   */
  page: string;
  errorClassName?: string;
}

/** Both lines of a page, with the classes `<page>-notice` and `<page>-error`. They are kept in sight together. */
export function Messages({ actions: { notice, error }, page, errorClassName }: MessagesProps) {
  // Without this check an empty wrapper would remain on the page.
  if (!notice && !error) return null;
  return (
    <div className="page-messages">
      <NoticeLine text={notice} className={`${page}-notice`} />
      <ErrorLine text={error} className={classes(errorClassName, `${page}-error`)} />
    </div>
  );
}
