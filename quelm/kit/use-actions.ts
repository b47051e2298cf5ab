import { useState } from 'react';
import { followTap } from '#runtime/display/document/double-taps.ts';
import { failureText } from '../lib/service.ts';

export type Actions = ReturnType<typeof useActions>;

/** A page's one busy marker and its two message lines. */
export function useActions() {
  const [busy, setBusy] = useState('');
  const [notice, setNotice] = useState('');
  const [error, setError] = useState('');

  function clearMessages(): void {
    setNotice('');
    setError('');
  }

  /** Like `run`, for an action that leaves the page: after a success the marker stays. */
  async function runAndLeave(marker: string, action: () => Promise<unknown>): Promise<void> {
    const noteDone = followTap();
    setBusy(marker);
    clearMessages();
    try {
      await action();
      noteDone();
    } catch (failure) {
      setError(failureText(failure));
      setBusy('');
    }
  }

  /** Holds the marker, a row's id or an action's key, while the action runs, and shows what it throws. */
  function run(marker: string, action: () => Promise<unknown>): Promise<void> {
    return runAndLeave(marker, async () => {
      await action();
      setBusy('');
    });
  }

  return { busy, notice, error, run, runAndLeave, setBusy, setNotice, setError, clearMessages };
}
