import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import type { Medium } from '../engine/media-library.ts';
import type { Network } from '../engine/network.ts';
import type { AppMessage, PageMessage } from './messages.ts';
import { answerOn, ask, CONFIRMATION, type FromWorker, type ToWorker, type WorkerSetup } from './worker-link.ts';

/** The server's end of one app's worker. */
export class RunningApp {
  /** Settles when the worker is gone, for whatever reason. */
  readonly ended: Promise<unknown>;
  private readonly worker: Worker;
  private readonly confirmation = new Int32Array(new SharedArrayBuffer(Int32Array.BYTES_PER_ELEMENT));

  constructor(setup: Omit<WorkerSetup, 'confirmation'>, network: Network, tellPage: (message: PageMessage) => void) {
    const workerData: WorkerSetup = { ...setup, confirmation: this.confirmation };
    this.worker = new Worker(new URL('./app-worker.mjs', import.meta.url), { workerData, execArgv: [] });
    this.worker.on('message', (request: FromWorker) => {
      if (request.to === 'page') tellPage(request.message);
      else answerOn(request.port, network(request.request));
    });
    this.ended = once(this.worker, 'exit').catch(({ message }: Error) =>
      tellPage({ type: 'error', data: { message } }),
    );
  }

  receive(message: AppMessage): void {
    if (message.type === 'confirmed') this.answerConfirmation(message.answer);
    else this.post({ to: 'app', message });
  }

  private answerConfirmation(accepted: boolean): void {
    Atomics.store(this.confirmation, 0, accepted ? CONFIRMATION.accepted : CONFIRMATION.declined);
    Atomics.notify(this.confirmation, 0);
  }

  readResource(address: string): Promise<Medium | undefined> {
    return ask(this.worker, { to: 'resource', address });
  }

  end(): Promise<unknown> {
    this.answerConfirmation(false);
    this.post({ to: 'end' });
    return this.ended;
  }

  private post(request: ToWorker): void {
    this.worker.postMessage(request);
  }
}
