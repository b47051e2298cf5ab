import { classes } from './classes.ts';
import type { Actions } from './use-actions.ts';

interface LineProps {
  text: string;
  className?: string;
}

export function NoticeLine({ text, className }: LineProps) {
  return text ? <p className={classes(className, 'notice-line')}>{`✓ ${text}`}</p> : null;
}

export function ErrorLine({ text, className }: LineProps) {
  if (!text) return null;
  return (
    <p className={classes(className, 'error-line')} role="alert">
      {text}
    </p>
  );
}

/** Both lines of a page, with the classes `<page>-notice` and `<page>-error`. */
export function Messages({ actions, page }: { actions: Actions; page: string }) {
  return (
    <>
      <NoticeLine text={actions.notice} className={`${page}-notice`} />
      <ErrorLine text={actions.error} className={`${page}-error`} />
    </>
  );
}
