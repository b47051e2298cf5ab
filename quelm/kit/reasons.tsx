import { type ReactNode, useState } from 'react';
import { failureText } from '../lib/service.ts';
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

export type Reasons = ReturnType<typeof useReasons>;

/** Operator decisions of one kind: the reason typed for each record, the open panel, and the record being written. */
export function useReasons(actions: Actions, reload: () => Promise<void>) {
  const [notes, setNotes] = useState<Record<string, string>>({});
  const [openId, setOpenId] = useState('');
  const [writingId, setWritingId] = useState('');

  const noteOf = (id: string) => notes[id] ?? '';
  const setNote = (id: string, note: string) => setNotes((typed) => ({ ...typed, [id]: note }));

  function togglePanel(id: string): void {
    setOpenId(openId === id ? '' : id);
    actions.setError('');
  }

  async function decide(id: string, { tooShort, send }: Decision): Promise<void> {
    const note = noteOf(id).trim();
    if (note.length < SHORTEST_REASON) {
      setOpenId(id);
      return actions.setError(tooShort);
    }
    setWritingId(id);
    actions.clearMessages();
    try {
      actions.setNotice(await send(note));
      setNote(id, '');
      setOpenId('');
      await reload();
    } catch (failure) {
      actions.setError(failureText(failure));
    } finally {
      setWritingId('');
    }
  }

  return { openId, writingId, noteOf, setNote, togglePanel, decide };
}

interface ReasonPanelProps {
  reasons: Reasons;
  id: string;
  label: string;
  placeholder: string;
  /** What follows the field: a hint and the decision's buttons. */
  children: ReactNode;
}

export function ReasonPanel({ reasons, id, label, placeholder, children }: ReasonPanelProps) {
  return (
    <div className="reason-panel">
      <TextAreaField
        label={label}
        placeholder={placeholder}
        maxLength={LONGEST_REASON}
        value={reasons.noteOf(id)}
        onValue={(note) => reasons.setNote(id, note)}
      />
      {children}
    </div>
  );
}
