import { useEffect, useRef, useState } from 'react';

interface LoaderOptions<Data, Hint> {
  /** The ids and flags that the data depends on. It is read on mount and whenever one of them changes. */
  inputs: readonly (string | number | boolean | undefined)[];
  /** A change of it reads again too, but the panel still shows the same thing: a running action may finish. */
  revision?: number;
  initial: Data;
  read: () => Promise<Data>;
  /** Before each read that the loader or `refresh` starts; not before a `reload`. */
  onStart?: () => void;
  /** When a read is applied, with the hint given to `reload` (such as the id of the record to select). */
  onLoaded?: (data: Data, hint?: Hint) => void;
  /** A further read that depends on the data. Its failure is that of the whole read, but the data stays applied. */
  readMore?: (data: Data, isNewest: () => boolean) => Promise<void>;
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

  async function load(hint?: Hint): Promise<void> {
    const sequence = ++reads.newest;
    const isNewest = () => sequence === reads.newest;
    try {
      const answer = await latest.current.read();
      if (!isNewest()) return;
      setData(answer);
      latest.current.onLoaded?.(answer, hint);
      if (latest.current.readMore) await latest.current.readMore(answer, isNewest);
    } catch (failure) {
      if (isNewest()) throw failure;
    } finally {
      if (isNewest()) setLoading(false);
    }
  }

  /** Reads again, for an action: a failure is raised, and false tells that the panel shows something else by now. */
  async function reload(hint?: Hint): Promise<boolean> {
    if (reads.subject !== subject) return false;
    await load(hint);
    return reads.subject === subject;
  }

  /** Reads again for an action that counts as done even when the read fails: the failure goes to `onFailure`. */
  function reloadOrReport(hint?: Hint): Promise<boolean> {
    return reload(hint).catch((failure) => {
      latest.current.onFailure(failure);
      return true;
    });
  }

  /** Reads what the panel shows by now as on mount: with `loading` set, and a failure handed to `onFailure`. */
  async function refresh(): Promise<void> {
    if (reads.subject === undefined) return;
    setLoading(true);
    latest.current.onStart?.();
    await load().catch((failure) => latest.current.onFailure(failure));
  }

  useEffect(() => {
    reads.subject = subject;
    void refresh();
    return () => {
      reads.subject = undefined;
      reads.newest++;
    };
  }, [subject, options.revision]);

  return { data, loading, reload, reloadOrReport, refresh };
}

/** Waits for reads that were started together, and gives each answer under the name of its read. */
export async function readAll<Reads extends object>(reads: Reads) {
  const entries = await Promise.all(Object.entries(reads).map(async ([name, read]) => [name, await read]));
  return Object.fromEntries(entries) as { [Name in keyof Reads]: Awaited<Reads[Name]> };
}
