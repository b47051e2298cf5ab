import { type ReactNode, useState, useSyncExternalStore } from 'react';
import { followTap } from '#runtime/display/document/double-taps.ts';
import { failureText } from '../lib/service.ts';
import { emptiedIfSent } from './emptied-if-sent.ts';
import { TextAreaField } from './fields.tsx';
import type { Actions } from './use-actions.ts';

const SHORTEST_REASON = 4;
const LONGEST_REASON = 500;

interface Decision {
  /** The error for a reason that is too short. */
  tooShort: string;
  /** Sends the decision with the trimmed reason, and gives the notice. */
  send(note: string): Promise<string>;
}

/** The reason typed for each record. It is no state of the page, so that a letter draws only its own field again. */
class Notes {
  private readonly typed = new Map<string, string>();
  private readonly listeners = new Set<() => void>();

  readonly subscribe = (listener: () => void) => {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  };

  of(id: string): string {
    return this.typed.get(id) ?? '';
  }

  set(id: string, note: string): void {
    this.typed.set(id, note);
    for (const listener of this.listeners) listener();
  }
}

export type Reasons = ReturnType<typeof useReasons>;

/** Operator decisions of one kind: the reasons typed, the record whose panel is open, and the one being written. */
export function useReasons(actions: Actions, reload: () => Promise<void>) {
  const [notes] = useState(() => new Notes());
  const [openId, setOpenId] = useState('');
  const [writingId, setWritingId] = useState('');

  function togglePanel(id: string): void {
    setOpenId(openId === id ? '' : id);
    actions.setError('');
  }

  async function decide(id: string, { tooShort, send }: Decision): Promise<void> {
    const typed = notes.of(id);
    const note = typed.trim();
    if (note.length < SHORTEST_REASON) {
      setOpenId(id);
      return actions.setError(tooShort);
    }
    const noteDone = followTap();
    setWritingId(id);
    actions.clearMessages();
    try {
      actions.setNotice(await send(note));
      notes.set(id, emptiedIfSent(notes.of(id), typed, ''));
      setOpenId((open) => (open === id ? '' : open));
      await reload();
      noteDone();
    } catch (failure) {
      actions.setError(failureText(failure));
    } finally {
      setWritingId('');
    }
  }

  return { notes, openId, writingId, togglePanel, decide };
}

interface ReasonPanelProps {
  reasons: Reasons;
  id: string;
  label: string;
  placeholder: string;
  /** What follows the field: a hint and the decision's buttons. */
  children: ReactNode;
}

function ReasonField({ reasons: { notes }, id, label, placeholder }: Omit<ReasonPanelProps, 'children'>) {
  return (
    <TextAreaField
      label={label}
      placeholder={placeholder}
      maxLength={LONGEST_REASON}
      value={useSyncExternalStore(notes.subscribe, () => notes.of(id))}
      onValue={(note) => notes.set(id, note)}
    />
  );
}

export function ReasonPanel({ children, ...field }: ReasonPanelProps) {
  return (
    <div className="reason-panel">
      <ReasonField {...field} />
      {children}
    </div>
  );
}
