import { useContext, useState } from 'react';
import { useFollowTap } from './double-taps.ts';
import { failureText } from './failure.ts';
import { LastOutcome } from './fault-boundary.tsx';

interface ActionSteps<Result> {
  /** Names the running action, for screens that label its button; see `busyKey`. */
  key?: string;
  task: () => Promise<Result>;
  /**
   * Runs after a successful task. False means that the screen has moved on, and nothing more is shown. A failure to
   * read again is the loader's to show: what the task did is reported beside it.
   */
  reload?: (result: Result) => Promise<boolean>;
  /** Runs after the reload, before the notice is set. */
  onDone?: (result: Result) => void;
  success?: string | ((result: Result) => string);
  /** Runs once the notice is set, for a screen that reports first and reads afterwards. It is still busy then. */
  followUp?: () => Promise<unknown>;
  /** Shown for a failure without a message of its own. */
  fallback?: string;
}

export type Action = ReturnType<typeof useAction>;

/** Runs a screen's server actions: busy, send, reload, notice. It also holds the screen's error and notice. */
export function useAction(defaultFallback = '操作失败') {
  const [busyKey, setBusyKey] = useState('');
  const [error, setError] = useState('');
  const [notice, setNotice] = useState('');
  const followTap = useFollowTap();
  const outcome = useContext(LastOutcome);

  /** Shows a failure in place of any notice. */
  function fail(failure: unknown, fallback = defaultFallback): void {
    setNotice('');
    setError(failureText(failure, fallback));
  }

  /** Never fails: a failure of any step becomes the error line. */
  async function run<Result>(steps: ActionSteps<Result>): Promise<void> {
    const { key = 'action', task, reload, onDone, success = '', followUp, fallback } = steps;
    const noteDone = followTap();
    setBusyKey(key);
    setError('');
    setNotice('');
    outcome.notice = '';
    try {
      const result = await task();
      const report = typeof success === 'string' ? success : success(result);
      outcome.notice = report;
      // A read that failed meanwhile is either repeated now, or no longer matters.
      setError('');
      if (reload && !(await reload(result))) return;
      onDone?.(result);
      setNotice(report);
      if (followUp) await followUp();
      noteDone();
    } catch (failure) {
      fail(failure, fallback);
    } finally {
      setBusyKey('');
    }
  }

  return { busy: busyKey !== '', busyKey, error, notice, run, fail, setError };
}
