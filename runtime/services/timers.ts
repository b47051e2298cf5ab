/*
 * Keeps the timers in a map while the host does the waiting. Arming stores a record under a new id
 * and asks the bridge for one wake-up; this arrives through `__timer`, runs the function and, for
 * an interval, leads to the next request. Clearing removes the record, so a late wake-up finds
 * nothing to run. The options settle how handles, delays and arguments behave.
 */
import { type Bridge, defineCallbacks, defineGlobals } from '../bridge.ts';

interface TimerOptions {
  bridge: Bridge;
  /** Hand out records with `unref`, as server code expects, instead of bare ids. */
  handles: boolean;
  clampsDelay: boolean;
  passesIntervalArguments: boolean;
  /** Tell the host of every clearing, even of a timer that is not armed. */
  cancelsUnarmed: boolean;
}

type TimerFunction = (...args: unknown[]) => void;

interface Timer {
  run: TimerFunction;
  args: unknown[];
  delay: number;
  repeats: boolean;
}

const FRAME_MS = 16;

class TimerHandle {
  constructor(readonly id: number) {}

  /**
   * Lets `Number(handle)` in `clear` recover the id from a record just as from a bare number.
   */
  valueOf(): number {
    return this.id;
  }

  unref(): this {
    return this;
  }
}

export function installTimers({ bridge, ...options }: TimerOptions): void {
  const timers = new Map<number, Timer>();
  let lastId = 0;

  function arm(timer: Timer): TimerHandle | number {
    const id = ++lastId;
    timers.set(id, timer);
    bridge('timer', { id, delay: timer.delay });
    return options.handles ? new TimerHandle(id) : id;
  }

  function fire(id: number): void {
    const timer = timers.get(id);
    if (!timer) return;
    const { run, args, delay, repeats } = timer;
    // Removed before the run, or the check after it would arm a one-shot timer again.
    if (!repeats) timers.delete(id);
    run(...args);
    // An interval that was cleared during its own run is gone from the map by now and gets no
    // further wake-up. The id stays the same across repeats, so the caller's handle remains valid.
    if (timers.has(id)) bridge('timer', { id, delay });
  }

  function clear(handle: unknown): void {
    const id = Number(handle);
    if (timers.delete(id) || options.cancelsUnarmed) bridge('cancelTimer', { id });
  }

  const once = (run: TimerFunction, delay = 0, ...args: unknown[]) =>
    arm({ run, args, delay: options.clampsDelay ? Math.max(0, delay) : delay, repeats: false });

  const repeatedly = (run: TimerFunction, delay = 0, ...args: unknown[]) =>
    arm({ run, args: options.passesIntervalArguments ? args : [], delay, repeats: true });

  defineCallbacks({ __timer: fire });
  defineGlobals({
    setTimeout: once,
    setInterval: repeatedly,
    clearTimeout: clear,
    clearInterval: clear,
    requestAnimationFrame: (draw: (time: number) => void) => once(() => draw(Date.now()), FRAME_MS),
    cancelAnimationFrame: clear,
    queueMicrotask: (task: () => void) => void Promise.resolve().then(() => task()),
    performance: { now: () => Date.now() },
  });
}
