import { useRef, useState } from 'react';
import { failureText } from '../lib/service.ts';
import type { Actions } from './use-actions.ts';
import { useMount } from './use-mount.ts';

interface Options {
  /** Drops the answer of a load that a later one has overtaken. By default each answer counts when it arrives. */
  lastStartedWins?: boolean;
}

/** The one record that a console page shows. A failed load keeps it. */
export function useRemote<Data>(actions: Actions, read: () => Promise<Data>, { lastStartedWins }: Options = {}) {
  const [data, setData] = useState<Data>();
  const [loading, setLoading] = useState(true);
  const lastStarted = useRef(0);

  /** Clears the error like any load, but does not return to the loading state. It follows a change. */
  async function reloadQuietly(): Promise<void> {
    const run = ++lastStarted.current;
    const counts = () => !lastStartedWins || run === lastStarted.current;
    actions.setError('');
    try {
      const loaded = await read();
      if (counts()) setData(loaded);
    } catch (failure) {
      if (counts()) actions.setError(failureText(failure));
    } finally {
      setLoading(false);
    }
  }

  function reload(): Promise<void> {
    setLoading(true);
    return reloadQuietly();
  }

  useMount(reloadQuietly);
  return { data, loading, reload, reloadQuietly };
}
