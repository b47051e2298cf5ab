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

/** The error and the notice of a `useAction`. */
export function Messages({ of }: { of: { error: string; notice: string } }) {
  return (
    <>
      <ErrorLine text={of.error} />
      <NoticeLine text={of.notice} />
    </>
  );
}

export function EmptyState({ children }: { children: ReactNode }) {
  return <div className="empty-state">{children}</div>;
}
