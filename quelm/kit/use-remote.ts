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

  /** Loads without returning to the loading state, as after a change. */
  async function reload(): Promise<void> {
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

  function refresh(): Promise<void> {
    setLoading(true);
    return reload();
  }

  useMount(reload);
  return { data, loading, reload, refresh };
}
