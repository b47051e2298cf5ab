import type { Clock } from '../engine/clock.ts';

/** A Wednesday, ten in the morning in Shanghai. */
const DEFAULT_START = '2026-03-11T02:00:00.000Z';

interface Scheduled {
  due: number;
  task: () => void;
}

/** A clock that moves only when a test moves it. */
export class VirtualClock implements Clock {
  private time: number;
  private readonly scheduled = new Set<Scheduled>();

  constructor(start = DEFAULT_START) {
    this.time = Date.parse(start);
  }

  readonly now = () => this.time;

  schedule(task: () => void, delay: number): () => void {
    const entry = { due: this.time + delay, task };
    this.scheduled.add(entry);
    return () => void this.scheduled.delete(entry);
  }

  /** Runs the earliest task due by `limit`; with none, moves on to `limit` and answers false. */
  runNext(limit: number): boolean {
    let next: Scheduled | undefined;
    for (const entry of this.scheduled) if (entry.due <= limit && (!next || entry.due < next.due)) next = entry;
    this.time = Math.max(this.time, next?.due ?? limit);
    if (!next) return false;
    this.scheduled.delete(next);
    next.task();
    return true;
  }

  /** Moves on as a sleeping phone does: what fell due meanwhile runs once, late. */
  jump(milliseconds: number): void {
    this.time += milliseconds;
  }
}
