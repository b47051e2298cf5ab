/*
 * Holds the server's end of an app that runs in a worker thread. Input and resource questions are
 * posted to the worker, and what the worker posts goes on to the page or the network. The user's
 * answer to a confirmation goes through a shared memory cell instead, so that it reaches a worker
 * that is waiting on that cell.
 */
import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import type { Medium } from '../engine/media-library.ts';
import type { Network } from '../engine/network.ts';
import type { AppMessage, PageMessage } from './messages.ts';
import { answerOn, ask, CONFIRMATION, type FromWorker, type ToWorker, type WorkerSetup } from './worker-link.ts';

const WORKER_FILE = new URL('./app-worker.mjs', import.meta.url);

/** The server's end of one app's worker, which is started once `turn` has come. */
export class RunningApp {
  /** Settles when the worker is gone, for whatever reason. */
  readonly ended: Promise<unknown>;
  /** Settles when the app is neither starting nor ending. */
  atRest: Promise<unknown>;
  private readonly worker: Promise<Worker>;
  private readonly confirmation = new Int32Array(new SharedArrayBuffer(Int32Array.BYTES_PER_ELEMENT));

  constructor(
    readonly setup: Omit<WorkerSetup, 'confirmation'>,
    turn: Promise<unknown>,
    network: Network,
    tellPage: (message: PageMessage) => void,
  ) {
    const workerData: WorkerSetup = { ...setup, confirmation: this.confirmation };
    let markStarted = () => {};
    const started = new Promise<void>((resolve) => (markStarted = resolve));
    function serve(request: FromWorker): void {
      if (request.to === 'page') {
        tellPage(request.message);
        // The first answer counts as the start; later ones change nothing, since a promise settles
        // once.
        if (request.message.type === 'answered') markStarted();
      } else {
        answerOn(request.port, network(request.request));
      }
    }

    this.worker = turn.then(() => new Worker(WORKER_FILE, { workerData, execArgv: [] }).on('message', serve));
    // `once` rejects if the worker emits `error` before `exit`, so an uncaught exception becomes a
    // message to the page.
    this.ended = this.worker
      .then((worker) => once(worker, 'exit'))
      .catch(({ message }: Error) => tellPage({ type: 'error', data: { message } }));
    // An app that dies before its first answer also comes to rest; otherwise those queued behind
    // it would wait forever.
    this.atRest = Promise.race([started, this.ended]);
  }

  receive(message: AppMessage): void {
    if (message.type === 'confirmed') this.answerConfirmation(message.answer);
    else this.post({ to: 'app', message });
  }

  private answerConfirmation(accepted: boolean): void {
    Atomics.store(this.confirmation, 0, accepted ? CONFIRMATION.accepted : CONFIRMATION.declined);
    Atomics.notify(this.confirmation, 0);
  }

  async readResource(address: string): Promise<Medium | undefined> {
    return ask(await this.worker, { to: 'resource', address });
  }

  end(): Promise<unknown> {
    // A worker that still waits for the user could not read the `end` message, so its question is
    // declined first.
    this.answerConfirmation(false);
    this.post({ to: 'end' });
    this.atRest = this.ended;
    return this.ended;
  }

  private post(request: ToWorker): void {
    // Messages sent before the worker exists wait for it and then go out in the order of the
    // calls.
    void this.worker.then((worker) => worker.postMessage(request));
  }
}
