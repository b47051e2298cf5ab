/*
 * Pairs a controller with a signal that is itself an event target, which is how `fetch` learns of
 * a cancellation.
 */
import { Events } from './events.ts';

export class HostAbortSignal extends Events {
  aborted = false;

  static timeout(milliseconds: number): HostAbortSignal {
    const controller = new HostAbortController();
    setTimeout(() => controller.abort(), milliseconds);
    return controller.signal;
  }
}

export class HostAbortController {
  readonly signal = new HostAbortSignal();

  abort(): void {
    // Set before the dispatch, so that a listener reading `aborted` finds it true.
    this.signal.aborted = true;
    this.signal.dispatchEvent({ type: 'abort' });
  }
}
