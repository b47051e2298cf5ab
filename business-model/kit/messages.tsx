import { CircleAlert, CircleCheck } from 'lucide-react';
import type { ReactNode } from 'react';

/** Nothing while the text is empty. */
export function ErrorLine({ text }: { text: string }) {
  if (!text) return null;
  return (
    <div className="form-error" role="alert">
      <CircleAlert size={16} />
      {text}
    </div>
  );
}

/** Nothing while the text is empty. */
export function NoticeLine({ text }: { text: string }) {
  if (!text) return null;
  return (
    <div className="form-notice" role="status">
      <CircleCheck size={16} />
      {text}
    </div>
  );
}

/** What a `useAction` has done, and below it what went wrong since: often only the reading of the new state. */
export function Messages({ of }: { of: { error: string; notice: string } }) {
  if (!of.notice && !of.error) return null;
  return (
    <div className="messages">
      <NoticeLine text={of.notice} />
      <ErrorLine text={of.error} />
    </div>
  );
}

export function EmptyState({ children }: { children: ReactNode }) {
  return <div className="empty-state">{children}</div>;
}
