import { useEffect, useRef, useState } from 'react';

export interface LoaderOptions<Data, Hint> {
  /** The ids and flags that the data depends on. It is read on mount and whenever one of them changes. */
  inputs: readonly (string | number | boolean | undefined)[];
  initial: Data;
  read: () => Promise<Data>;
  /** Before each read that the loader or `refresh` starts; not before a `reload`. */
  onStart?: () => void;
  /** When a read is applied, with the hint given to `reload` (such as the id of the record to select). */
  onLoaded?: (data: Data, hint?: Hint) => void;
  /** When a read that the loader or `refresh` started fails. The earlier data stays. */
  onFailure: (failure: unknown) => void;
}

/** Holds what a panel reads from the server. Only the newest read applies its data or its failure. */
export function useLoader<Data, Hint = string>(options: LoaderOptions<Data, Hint>) {
  const [data, setData] = useState(options.initial);
  const [loading, setLoading] = useState(true);
  const subject = JSON.stringify(options.inputs);
  const latest = useRef(options);
  latest.current = options;
  const reads = useRef({ newest: 0, subject: undefined as string | undefined }).current;

  /** Reads again, for an action: a failure is raised, and false tells that the panel shows something else by now. */
  async function reload(hint?: Hint): Promise<boolean> {
    if (reads.subject !== subject) return false;
    const sequence = ++reads.newest;
    try {
      const answer = await latest.current.read();
      if (sequence === reads.newest) {
        setData(answer);
        latest.current.onLoaded?.(answer, hint);
      }
    } catch (failure) {
      if (sequence === reads.newest) throw failure;
    } finally {
      if (sequence === reads.newest) setLoading(false);
    }
    return reads.subject === subject;
  }

  /** Reads again as on mount: with `loading` set, and a failure handed to `onFailure`. */
  function refresh(): void {
    setLoading(true);
    latest.current.onStart?.();
    reload().catch((failure) => latest.current.onFailure(failure));
  }

  useEffect(() => {
    reads.subject = subject;
    refresh();
    return () => {
      reads.subject = undefined;
      reads.newest++;
    };
  }, [subject]);

  return { data, loading, reload, refresh };
}

/** Waits for reads that were started together, and gives each answer under the name of its read. */
export async function readAll<Reads extends Record<string, Promise<unknown>>>(reads: Reads) {
  const entries = await Promise.all(Object.entries(reads).map(async ([name, read]) => [name, await read]));
  return Object.fromEntries(entries) as { [Name in keyof Reads]: Awaited<Reads[Name]> };
}
