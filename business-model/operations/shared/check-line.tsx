/*
 * Draws one check as a line with an icon, a code and a message; open and failed share the alert
 * icon and differ only in the class name set from the outcome.
 */
import { CircleAlert, CircleCheck } from 'lucide-react';
import type { ReactNode } from 'react';

interface Props {
  outcome: 'passed' | 'open' | 'failed';
  check: { code: string; message: string };
  /** Shown at the end of the line. */
  children?: ReactNode;
}

export function CheckLine({ outcome, check, children }: Props) {
  return (
    <div className={`check-line ${outcome}`}>
      {outcome === 'passed' ? <CircleCheck size={18} /> : <CircleAlert size={18} />}
      <div className="record-text">
        <strong>{check.code}</strong>
        <small>{check.message}</small>
      </div>
      {children}
    </div>
  );
}
