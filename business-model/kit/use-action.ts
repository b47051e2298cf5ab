import { useContext, useEffect, useRef, useState } from 'react';
import { session } from '../api/session.ts';
import { useFollowTap } from './double-taps.ts';
import { failureText } from './failure.ts';
import { LastOutcome } from './fault-boundary.tsx';

interface ActionSteps<Result> {
  /** Names the running action, for screens that label its button; see `isRunning`. */
  key?: string;
  task: () => Promise<Result>;
  /**
   * Runs after a successful task. False means that the screen has moved on, and nothing more is shown. A failure to
   * read again is the loader's to show: what the task did is reported beside it.
   */
  reload?: (result: Result) => Promise<boolean>;
  /** In place of `reload`: has the panel's loader read again and select the record with this id. */
  selects?: (result: Result) => string | undefined;
  /** Runs after the reload, before the notice is set. */
  onDone?: (result: Result) => void;
  success?: string | ((result: Result) => string);
  /** Runs once the notice is set, for a screen that reports first and reads afterwards. It is still busy then. */
  followUp?: () => Promise<unknown>;
  /** Shown for a failure without a message of its own. */
  fallback?: string;
  /** The task changes nothing on the server, so a panel that is opened again need not wait for it. */
  readOnly?: boolean;
}

interface Command {
  /** The user, the panel, and what that is about. */
  sender: string;
  key: string;
  fallback: string;
  answer: Promise<{ report: string; selected?: string }>;
}

/** Those that await their answers, and those that have failed while their panel was closed. */
const unseen = new Set<Command>();

/** For a panel without a loader. */
const readNothing = async () => true;

export type Action = ReturnType<typeof useAction>;

/**
 * Runs a screen's server actions: busy, send, reload, notice. It also holds the screen's error and notice. A panel that
 * is left and opened again finds its unanswered commands still running, or the user would send them twice.
 */
export function useAction(panel: string, subject: { id: string }, defaultFallback = '操作失败') {
  const sender = `${session.activeUserId} ${panel} ${subject.id}`;
  const [left] = useState(() => [...unseen].filter((command) => command.sender === sender));
  const [running, setRunning] = useState(() => left.map(({ key }) => key));
  const [error, setError] = useState('');
  const [notice, setNotice] = useState('');
  const followTap = useFollowTap();
  const outcome = useContext(LastOutcome);
  const isOpen = useRef(false);
  /** Reads the panel's records again, and selects one. Its loader sets this. */
  const reread = useRef<(selected?: string) => Promise<boolean>>(readNothing);

  useEffect(() => {
    isOpen.current = true;
    for (const command of left) {
      unseen.delete(command);
      const { key, fallback, answer } = command;
      void run({
        key,
        // What the panel is reading meanwhile would take the message away.
        task: () => answer.catch((failure) => reread.current().then(() => Promise.reject(failure))),
        selects: ({ selected }) => selected,
        success: ({ report }) => report,
        fallback,
      });
    }
    return () => {
      isOpen.current = false;
    };
  }, []);

  /** Shows a failure in place of any notice. */
  function fail(failure: unknown, fallback = defaultFallback): void {
    setNotice('');
    setError(failureText(failure, fallback));
  }

  /** Never fails: a failure of any step becomes the error line. */
  async function run<Result>(steps: ActionSteps<Result>): Promise<void> {
    const { key = 'action', task, selects, onDone, success = '', followUp, fallback = defaultFallback } = steps;
    const reload = steps.reload ?? (selects && ((result: Result) => reread.current(selects(result))));

    async function send() {
      const result = await task();
      const report = typeof success === 'string' ? success : success(result);
      return { result, report, selected: selects?.(result) };
    }

    const noteDone = followTap();
    setRunning((keys) => [...keys, key]);
    setError('');
    setNotice('');
    outcome.notice = '';
    const command = { sender, key, fallback, answer: send() };
    if (!steps.readOnly) unseen.add(command);
    try {
      const { result, report } = await command.answer;
      unseen.delete(command);
      outcome.notice = report;
      // A read that failed meanwhile is either repeated now, or no longer matters. Without reads, another command failed.
      if (reread.current !== readNothing) setError('');
      if (reload && !(await reload(result))) return;
      onDone?.(result);
      setNotice(report);
      if (followUp) await followUp();
      noteDone();
    } catch (failure) {
      if (isOpen.current) unseen.delete(command);
      fail(failure, fallback);
    } finally {
      setRunning((keys) => keys.filter((other) => other !== key));
    }
  }

  const isRunning = (key: string) => running.includes(key);
  return { busy: running.length > 0, isRunning, error, notice, run, fail, setError, reread };
}
