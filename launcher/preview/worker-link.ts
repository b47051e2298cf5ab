/*
 * Defines the messages between the server and an app's worker, and a way to ask questions across
 * the two threads. Each question carries one end of a new channel and its asker listens on the
 * other, so answers need no ids and several questions can be open at once.
 */
import { once } from 'node:events';
import { MessageChannel, type MessagePort, type Worker } from 'node:worker_threads';
import type { LaunchConfig } from '#runtime/protocol.ts';
import type { AppName } from '../apps.ts';
import type { NetworkRequest } from '../engine/network.ts';
import type { AppMessage, PageMessage } from './messages.ts';

/** The values of the shared cell on which a worker waits for the user's answer. */
export const CONFIRMATION = { open: 0, accepted: 1, declined: 2 };

export interface WorkerSetup {
  name: AppName;
  config: LaunchConfig;
  buildFolder: string;
  storeFolder: string;
  platformOrigin: string;
  /**
   * Must lie on a `SharedArrayBuffer`: an ordinary array would be copied to the worker, which
   * would then never see the answer.
   */
  confirmation: Int32Array;
}

type Question = { to: 'network'; request: NetworkRequest } | { to: 'resource'; address: string };
type Asked<To> = Extract<Question, { to: To }> & { port: MessagePort };

export type ToWorker = { to: 'app'; message: AppMessage } | { to: 'end' } | Asked<'resource'>;
export type FromWorker = { to: 'page'; message: PageMessage } | Asked<'network'>;

/** Puts a question to the other thread, which replies with `answerOn`. */
export async function ask<Value>(other: MessagePort | Worker, question: Question): Promise<Value> {
  const { port1, port2 } = new MessageChannel();
  // A port cannot be cloned, so it must also stand in the transfer list.
  other.postMessage({ ...question, port: port2 }, [port2]);
  const [{ value, failure }] = await once(port1, 'message');
  port1.close();
  if (failure !== undefined) throw new Error(failure);
  return value;
}

export function answerOn(port: MessagePort, answer: Promise<unknown>): void {
  // Only the text of an error crosses over; `ask` throws a new `Error` made from it.
  answer.then(
    (value) => port.postMessage({ value }),
    (error: Error) => port.postMessage({ failure: error.message }),
  );
}
