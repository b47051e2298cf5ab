import { useState } from 'react';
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

  /** Holds the marker, a row's id or an action's key, while the action runs, and shows what it throws. */
  async function run(marker: string, action: () => Promise<unknown>): Promise<void> {
    setBusy(marker);
    clearMessages();
    try {
      await action();
    } catch (failure) {
      setError(failureText(failure));
    } finally {
      setBusy('');
    }
  }

  return { busy, notice, error, run, setBusy, setNotice, setError, clearMessages };
}
