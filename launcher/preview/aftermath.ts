/** Follows what one message sets off in an app on the real clock, so that the page can be told when it is answered. */
import { AsyncLocalStorage } from 'node:async_hooks';
import { setImmediate } from 'node:timers/promises';
import type { Clock } from '../engine/clock.ts';

/** Timers that add up to more than one tick of the exchange clients' render loop are no longer part of an answer. */
const MOMENT_MS = 120;

interface Cause {
  unfinished: Promise<unknown>[];
  /** The delays of the timers that led here. They are counted, not measured, so a slow machine changes nothing. */
  waited: number;
}

const causes = new AsyncLocalStorage<Cause | undefined>();

/** Makes some work a part of the answer to the message that led to it. */
export function followed<Result>(work: Promise<Result>): Promise<Result> {
  causes.getStore()?.unfinished.push(work);
  return work;
}

export const followedClock = (clock: Clock): Clock => ({
  ...clock,
  schedule(task, delay) {
    const cause = causes.getStore();
    const waited = (cause?.waited ?? 0) + Math.max(1, delay);
    if (!cause || waited > MOMENT_MS) return causes.run(undefined, () => clock.schedule(task, delay));

    let finish = () => {};
    void followed(new Promise<void>((resolve) => (finish = resolve)));
    const cancel = clock.schedule(() => {
      finish();
      causes.run({ ...cause, waited }, task);
    }, delay);
    return () => {
      finish();
      cancel();
    };
  },
});

/**
 * Runs `act`, and settles once its followed work and short timers are over, and all that those led to. `started`
 * gives the app's latest start, since any of them may restart it.
 */
export async function withAftermath(act: () => void, started: () => Promise<void>): Promise<void> {
  const unfinished: Promise<unknown>[] = [];
  causes.run({ unfinished, waited: 0 }, act);
  do {
    await Promise.allSettled(unfinished.splice(0));
    // Whoever waited for that work goes on first, and may start more.
    await setImmediate();
    await started();
  } while (unfinished.length > 0);
}
