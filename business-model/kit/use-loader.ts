import { useEffect, useRef, useState } from 'react';
import { failureText } from './failure.ts';
import type { Action } from './use-action.ts';

interface LoaderOptions<Data> {
  /** The ids and flags that the data depends on. It is read on mount and whenever one of them changes. */
  inputs: readonly (string | number | boolean | undefined)[];
  /** A change of it reads again too, but the panel still shows the same thing: a running action may finish. */
  revision?: number;
  initial: Data;
  read: () => Promise<Data>;
  /** Before each read that the loader or `refresh` starts; not before a `reload`. */
  onStart?: () => void;
  /** When a read is applied, with the hint given to `reload` (such as the id of the record to select). */
  onLoaded?: (data: Data, hint?: string) => void;
  /** A further read that depends on the data. Its failure is that of the whole read, but the data stays applied. */
  readMore?: (data: Data, isCurrent: () => boolean) => Promise<void>;
  /** The panel's. Its error line shows a failed read; the earlier data stays. */
  action: Action;
  /** Shown for a failed read without a message of its own. */
  loadFailure: string;
}

type ReadKind = 'refresh' | 'reload';

/** The reads of one loader, numbered as they start. */
interface Reads {
  /** The inputs that they are for; none once the panel is gone. */
  subject?: string;
  newest: number;
  newestOutcome: Promise<boolean>;
  /** The answers of earlier reloads are out of date. */
  oldestCurrent: number;
}

/**
 * Holds what a panel reads from the server. Only the newest read applies its data or its failure, with one exception:
 * an action's reload that a refresh has overtaken still shows its data if it answers first, as that refresh may fail.
 */
export function useLoader<Data>(options: LoaderOptions<Data>) {
  const [data, setData] = useState(options.initial);
  const [loading, setLoading] = useState(true);
  const subject = JSON.stringify(options.inputs);
  const latest = useRef(options);
  latest.current = options;
  const reads = useRef<Reads>({ newest: 0, oldestCurrent: 0, newestOutcome: Promise.resolve(true) }).current;

  /** False tells that the read was overtaken, and that a later one has the last word. */
  async function readAndApply(sequence: number, kind: ReadKind, hint?: string): Promise<boolean> {
    const isCurrent = () => sequence >= (kind === 'reload' ? reads.oldestCurrent : reads.newest);
    try {
      const answer = await latest.current.read();
      if (!isCurrent()) return false;
      reads.oldestCurrent = sequence;
      setData(answer);
      latest.current.onLoaded?.(answer, hint);
      if (latest.current.readMore) await latest.current.readMore(answer, isCurrent);
      return isCurrent();
    } catch (failure) {
      if (sequence === reads.newest) throw failure;
      return false;
    } finally {
      if (sequence === reads.newest) setLoading(false);
    }
  }

  function load(kind: ReadKind, hint?: string): Promise<boolean> {
    reads.newestOutcome = readAndApply(++reads.newest, kind, hint);
    return reads.newestOutcome;
  }

  function showFailure(failure: unknown): void {
    latest.current.action.setError(failureText(failure, latest.current.loadFailure));
  }

  function dropReadsUnderWay(): void {
    reads.oldestCurrent = ++reads.newest;
  }

  /**
   * Reads again, for an action, and ends once data read after it is shown: its own or a later read's. It never fails,
   * as the action is done all the same: a failure is shown. False tells that the panel shows something else by now.
   */
  async function reload(hint?: string): Promise<boolean> {
    if (reads.subject !== subject) return false;
    dropReadsUnderWay();
    try {
      let applied = await load('reload', hint);
      while (!applied && reads.subject === subject) applied = await reads.newestOutcome;
    } catch (failure) {
      showFailure(failure);
    }
    return reads.subject === subject;
  }

  /** Reads what the panel shows by now as on mount: with `loading` set, and a failure shown. */
  async function refresh(): Promise<void> {
    if (reads.subject === undefined) return;
    setLoading(true);
    latest.current.onStart?.();
    await load('refresh').catch(showFailure);
  }

  options.action.reread.current = reload;

  useEffect(() => {
    reads.subject = subject;
    void refresh();
    return () => {
      reads.subject = undefined;
      dropReadsUnderWay();
    };
  }, [subject, options.revision]);

  return { data, loading, reload, refresh };
}

/** Waits for reads that were started together, and gives each answer under the name of its read. */
export async function readAll<Named extends object>(reads: Named) {
  const entries = await Promise.all(Object.entries(reads).map(async ([name, read]) => [name, await read]));
  return Object.fromEntries(entries) as { [Name in keyof Named]: Awaited<Named[Name]> };
}
